#include "platform/pages/preview_window.h"

#include <QDir>
#include <QHBoxLayout>
#include <QLabel>
#include <QPrinter>
#include <QRegularExpression>
#include <QShortcut>
#include <QStandardPaths>
#include <QToolButton>

#include "platform/files/stored_path.h"
#include "platform/pages/output_progress.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"
#include "platform/pages/preview_pages.h"
#include "platform/ui/controls.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/style.h"

namespace {

class PreviewWindow : public QDialog {
  public:
    PreviewWindow(const PageDocument& document, const PreviewOptions& options)
        : m_document(document),
          m_options(options),
          m_pages(*new PreviewPages(document, options.stripedPaper, options.pinFeedStrips)) {
        setObjectName("preview");
        setWindowTitle(options.caption.isEmpty() ? document.title() : options.caption);
        setWindowFlag(Qt::WindowMaximizeButtonHint);
        setWindowState(Qt::WindowMaximized);
        resize(1100, 700);

        auto* tools = new QHBoxLayout;
        tools->setContentsMargins(8, 6, 8, 6);
        tools->setSpacing(4);
        addPageTools(*tools);
        tools->addSpacing(16);
        addZoomTools(*tools);
        tools->addSpacing(16);
        addOutputTools(*tools);

        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->setSpacing(0);
        layout->addLayout(tools);
        layout->addWidget(&m_pages);

        connect(&m_pages, &PreviewPages::viewChanged, this, [this] { showPlace(); });
        m_pages.setZoom(options.zoom);
        m_pages.setFocus();
        showPlace();
    }

    bool hasIssued() const { return m_hasIssued; }

  private:
    using Action = std::function<void()>;

    QToolButton& addButton(QHBoxLayout& tools, const char* name, const char* iconName, const QString& hint,
                           const QKeySequence& key, Action action, const QString& caption = {}) {
        auto* button = new QToolButton;
        button->setObjectName(name);
        button->setIcon(icon(iconName));
        button->setText(caption);
        button->setToolButtonStyle(caption.isEmpty() ? Qt::ToolButtonIconOnly : Qt::ToolButtonTextBesideIcon);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus);  // the keyboard stays with the pages
        button->setToolTip(key.isEmpty() ? hint : hint + " (" + key.toString(QKeySequence::NativeText) + ")");
        connect(button, &QToolButton::clicked, this, action);
        if (!key.isEmpty())
            connect(new QShortcut(key, this), &QShortcut::activated, button, &QToolButton::click);
        tools.addWidget(button);
        return *button;
    }

    void addPageTools(QHBoxLayout& tools) {
        const int last = m_document.pageCount() - 1;
        addButton(tools, "firstPage", "go-first", "Primeira página", {}, [this] { m_pages.showPage(0); });
        addButton(tools, "previousPage", "go-previous", "Página anterior", QKeySequence("Ctrl+PgUp"),
                  [this] { m_pages.showPage(m_pages.currentPage() - 1); });
        tools.addWidget(new QLabel("Página"));
        m_page.setObjectName("page");
        m_page.setLength(std::max(int(QString::number(last + 1).size()), 3));
        m_page.setFixedWidth(m_page.sizeHint().width());
        m_page.setAlignment(Qt::AlignRight);
        connect(&m_page, &QLineEdit::returnPressed, this, [this] {
            if (const int page = m_page.text().toInt()) m_pages.showPage(page - 1);
            m_pages.setFocus();
            showPlace();
        });
        tools.addWidget(&m_page);
        tools.addWidget(new QLabel("de " + QString::number(last + 1)));
        addButton(tools, "nextPage", "go-next", "Próxima página", QKeySequence("Ctrl+PgDown"),
                  [this] { m_pages.showPage(m_pages.currentPage() + 1); });
        addButton(tools, "lastPage", "go-last", "Última página", {},
                  [this, last] { m_pages.showPage(last); });
    }

    void addZoomTools(QHBoxLayout& tools) {
        addButton(tools, "zoomOut", "list-remove", "Diminuir", QKeySequence("Ctrl+-"),
                  [this] { m_pages.setZoom(m_pages.zoom() - 10); });
        m_zoom.setObjectName("zoom");
        m_zoom.setAlignment(Qt::AlignCenter);
        m_zoom.setMinimumWidth(m_zoom.fontMetrics().horizontalAdvance("400%") + 4);
        tools.addWidget(&m_zoom);
        addButton(tools, "zoomIn", "list-add", "Aumentar", QKeySequence("Ctrl++"),
                  [this] { m_pages.setZoom(m_pages.zoom() + 10); });
        addButton(
            tools, "fitWidth", "zoom-fit-width", "Página na largura da janela", {},
            [this] { m_pages.setFit(PreviewPages::Fit::Width); }, "Largura");
        addButton(
            tools, "fitPage", "zoom-fit-page", "Página inteira na janela", {},
            [this] { m_pages.setFit(PreviewPages::Fit::Page); }, "Inteira");
    }

    void addOutputTools(QHBoxLayout& tools) {
        addButton(
            tools, "print", "document-print", "Imprimir", QKeySequence("Ctrl+P"), [this] { print(); },
            "Imprimir");
        addButton(
            tools, "savePdf", "document-save-as", "Salvar como PDF", QKeySequence("Ctrl+S"),
            [this] { savePdf(); }, "Salvar PDF");
        if (m_options.sendMail)
            addButton(
                tools, "sendMail", "mail-send", "Enviar por e-mail como anexo PDF", {},
                [this] { m_hasIssued |= m_options.sendMail(m_document); }, "E-mail");
        tools.addStretch();
        addButton(
            tools, "close", "window-close", "Fechar", QKeySequence(Qt::Key_Escape), [this] { accept(); },
            "Fechar");
    }

    void showPlace() {
        m_page.setText(QString::number(m_pages.currentPage() + 1));
        m_zoom.setText(QString::number(m_pages.zoom()) + "%");
    }

    void print() {
        if (installedPrinters().isEmpty()) {
            dialogs::message(
                "Não há nenhuma impressora instalada neste computador.\r\n"
                "Salve o documento como PDF para imprimi-lo em outro.",
                "Impressão", dialogs::Kind::Warning);
            return;
        }
        QPrinter printer(QPrinter::HighResolution);
        // An empty name would turn the printer into a PDF file.
        if (const QString name = defaultPrinter(); !name.isEmpty()) printer.setPrinterName(name);
        preparePrinter(printer, m_document);
        if (!dialogs::setUpPrinter(printer)) return;
        const OutputResult result = printWithProgress(m_document, printer);
        m_hasIssued |= result == OutputResult::Done;
        if (result == OutputResult::Failed)
            dialogs::message("A impressora \"" + printer.printerName() +
                                 "\" não aceitou o documento.\r\n"
                                 "Verifique se ela está ligada e conectada e tente de novo.",
                             "Impressão", dialogs::Kind::Warning);
    }

    void savePdf() {
        QString name = (m_options.fileName.isEmpty() ? m_document.title() : m_options.fileName).trimmed();
        name.replace(QRegularExpression("[\\\\/:*?\"<>|]"), "-");
        if (name.isEmpty()) name = "RELATORIO";
        static QString folder = ownFolder();  // then the one chosen last
        const auto path =
            dialogs::saveFile("Salvar como PDF", folder + "\\" + name + ".PDF", {"Arquivo PDF (*.pdf)"});
        if (!path) return;
        const OutputResult result = writePdfWithProgress(m_document, *path);
        if (result == OutputResult::Failed)
            dialogs::message("Não foi possível gravar o arquivo " + *path +
                                 ".\r\n"
                                 "Escolha outra pasta ou outro nome.",
                             "Salvar como PDF", dialogs::Kind::Warning);
        if (result != OutputResult::Done) return;
        m_hasIssued = true;
        folder = path->section('\\', 0, -2);
        if (m_options.saved) m_options.saved(*path);
    }

    // Where the user keeps files of his own; they don't belong among the tables.
    static QString ownFolder() {
        const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
        return files::storedPath(QDir(documents).exists() ? documents : QDir::homePath());
    }

    const PageDocument& m_document;
    const PreviewOptions& m_options;
    PreviewPages& m_pages;
    LineEdit& m_page = *new LineEdit;
    QLabel& m_zoom = *new QLabel;
    bool m_hasIssued = false;
};

}  // namespace

bool showPreview(const PageDocument& document, const PreviewOptions& options) {
    if (document.pageCount() == 0) return false;
    PreviewWindow window(document, options);
    dialogs::run(window);
    return window.hasIssued();
}
