#include "framework/ui/dialogs/manual.h"

#include <QScrollBar>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>

#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/files.h"
#include "framework/text/conversions.h"
#include "framework/text/texts.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"

namespace {

// As the forges' web pages name a heading, so that the same links lead to it here and there.
QString anchorOf(const QString& heading) {
    static const QRegularExpression sign("[^\\w -]", QRegularExpression::UseUnicodePropertiesOption);
    return heading.toLower().remove(sign).replace(' ', '-');
}

// Markdown from the program's own resources; wide pictures shrink to the page.
class Page : public QTextBrowser {
  public:
    void open(const QString& file) {
        setSource(QUrl("qrc:/" + file), QTextDocument::MarkdownResource);
        const QSignalBlocker untouched(document());  // or the first link would read it again, as it was
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next()) {
            const QTextBlockFormat format = block.blockFormat();
            if (format.headingLevel()) arrangeHeading(block);
            if (!format.hasProperty(QTextFormat::BlockQuoteLevel)) continue;
            QTextBlockFormat warning;
            warning.setBackground(colors::Mandatory);
            QTextCursor(block).mergeBlockFormat(warning);
        }
        for (QTextFrame* frame : document()->rootFrame()->childFrames())
            if (auto* table = qobject_cast<QTextTable*>(frame)) drawLines(*table);
    }

    QVariant loadResource(int type, const QUrl& name) override {
        constexpr int kWidth = 880;
        const QVariant found = QTextBrowser::loadResource(type, name);
        if (type != QTextDocument::ImageResource) return found;
        const QImage picture = QImage::fromData(found.toByteArray());
        return picture.width() > kWidth ? picture.scaledToWidth(kWidth, Qt::SmoothTransformation) : picture;
    }

  private:
    static void arrangeHeading(const QTextBlock& heading) {
        QTextBlockFormat format;
        format.setTopMargin(heading.blockFormat().headingLevel() < 3 ? 28 : 14);
        format.setBottomMargin(6);
        QTextCharFormat name;
        name.setAnchor(true);
        name.setAnchorNames({anchorOf(heading.text())});
        QTextCursor cursor(heading);
        cursor.mergeBlockFormat(format);
        cursor.mergeBlockCharFormat(name);
    }

    static void drawLines(QTextTable& table) {
        QTextTableFormat format = table.format();
        format.setBorderCollapse(true);
        format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
        format.setBorderBrush(Qt::lightGray);
        format.setCellSpacing(0);
        format.setCellPadding(4);
        format.setTopMargin(6);
        format.setBottomMargin(6);
        table.setFormat(format);
    }
};

// The manual, which every program carries within itself.
class TFRMPRIMEIROSPASSOS : public Form {
  public:
    TFRMPRIMEIROSPASSOS() : Form(Close) {
        setWindowTitle("Manual do Sistema");
        body().row("Procurar", TXTPROCURA);
        body().add(TXTMANUAL);
        actions(BTNVOLTA);
        TXTMANUAL.setOpenExternalLinks(true);
        TXTMANUAL.open("docs/primeiros-passos.md");
        TXTMANUAL.setMinimumSize(960, 600);
        letEscapeClose();

        BTNVOLTA.setEnabled(false);
        connect(&TXTMANUAL, &QTextBrowser::backwardAvailable, &BTNVOLTA, &QWidget::setEnabled);
        connect(&BTNVOLTA, &QPushButton::clicked, &TXTMANUAL, &QTextBrowser::backward);
        for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
            onKey(TXTPROCURA, enter, [this] { search(); });
        for (const auto& [key, step] : {std::pair{Qt::Key_PageDown, QScrollBar::SliderPageStepAdd},
                                        {Qt::Key_PageUp, QScrollBar::SliderPageStepSub}})
            onKey(TXTPROCURA, key, [this, step] { TXTMANUAL.verticalScrollBar()->triggerAction(step); });
    }

  private:
    // Goes on behind what was found last, and after the end from the beginning.
    void search() {
        const auto plain = [](const QString& text) { return withoutAccents(text).toLower(); };
        const QString sought = plain(TXTPROCURA.text()), text = plain(TXTMANUAL.toPlainText());
        if (sought.isEmpty()) return;
        QTextCursor found = TXTMANUAL.textCursor();
        qsizetype place = text.indexOf(sought, found.selectionEnd());
        if (place < 0) place = text.indexOf(sought);
        if (place < 0) return TznOBRVCL::MENSAGEM("O MANUAL NÃO TEM ESTE TEXTO.", somERRO);
        found.setPosition(int(place));
        found.setPosition(int(place + sought.size()), QTextCursor::KeepAnchor);
        TXTMANUAL.setTextCursor(found);
        // What it says of it stands below.
        QScrollBar& bar = *TXTMANUAL.verticalScrollBar();
        bar.setValue(bar.value() + TXTMANUAL.cursorRect().top() - TXTMANUAL.height() / 4);
    }

    CONTROL(LineEdit, TXTPROCURA, 40);
    CONTROL(Page, TXTMANUAL);
    CONTROL(Button, BTNVOLTA, "&Voltar");
};

}  // namespace

// Viewers refuse help files on the network, so they are read from a copy on this computer.
void OBR_ABRHLPWIN(ThelpQUALTEXTO manual) {
    const QString folder = znGERAL.KDIR_RAIZCOMDRIVE + "\\", local = prDIR_TEMPORARIO() + "\\";
    QStringList names{LEITURA_PARAMETRO("AJUDA", "MANUAL"), LEITURA_PARAMETRO("AJUDA", "GERAL")};
    if (manual == helpMANUALdoWINDOWS) names = QStringList(LEITURA_PARAMETRO("AJUDA", "WINDOWS"));
    if (manual == helpMANUALdoSISTEMA && !files::fileExists(folder + names.first())) {
        TFRMPRIMEIROSPASSOS().exec();
        return;
    }
    for (const QString& name : names) {
        if (!files::fileExists(folder + name)) {
            TznOBRVCL::MENSAGEM("ESTE MANUAL NÃO ESTÁ INSTALADO.\r\nArquivo procurado: " + folder + name,
                                somERRO);
            return;
        }
        if (!OBR_COPIAARQ(folder + name, local + name, msgCOM_MENSAGEM)) return;
    }
    SHELL_EXECUTA(local + names.first());
}
