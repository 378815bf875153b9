#include "platform/ui/dialogs.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinterInfo>
#include <QPushButton>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QTextLayout>
#include <QWindow>
#include <algorithm>

#include "platform/files/stored_path.h"
#include "platform/ui/form.h"
#include "platform/ui/shortcuts.h"
#include "platform/ui/sounds.h"

namespace dialogs {

namespace {

User* currentUser = nullptr;

// Rows of a message, which ends with what is asked about a list. The rest stands in its details.
constexpr int MostRows = 25, LastRows = 3;

// A window must not open below the hourglass of the work that it interrupts.
class NormalCursor {
  public:
    NormalCursor() {
        while (const QCursor* cursor = QGuiApplication::overrideCursor()) {
            m_cursors.prepend(*cursor);
            QGuiApplication::restoreOverrideCursor();
        }
    }
    ~NormalCursor() {
        for (const QCursor& cursor : m_cursors) QGuiApplication::setOverrideCursor(cursor);
    }

  private:
    QList<QCursor> m_cursors;
};

constexpr int Slack = 12;  // of a row's width

// Beside the box Qt keeps 480 pixels free on all but small screens, and cuts off what is wider.
int widestText(const QMessageBox& box) {
    const int screen = box.screen()->availableGeometry().width();
    return screen > 1024 ? qMin(620, screen - 600) : 620;
}

// The lines as the box would break them, and at most so many rows of each.
QStringList rowsOf(const QStringList& lines, const QMessageBox& box, int most = INT_MAX) {
    QStringList all;
    for (const QString& line : lines) {
        QStringList rows;
        QTextLayout layout(line, box.font());
        layout.beginLayout();
        for (QTextLine row = layout.createLine(); row.isValid(); row = layout.createLine()) {
            row.setLineWidth(widestText(box) - Slack);
            rows << line.mid(row.textStart(), row.textLength());
        }
        layout.endLayout();
        all << (rows.size() > most ? rows.first(most - 1) + QStringList("...") : rows);
    }
    return all;
}

// Many messages bring their own line ends; a box of the usual width would break those lines once more.
void widenFor(QMessageBox& box, const QStringList& lines) {
    auto* label = box.findChild<QLabel*>("qt_msgbox_label");
    if (!label) return;
    int widest = 0;
    for (const QString& line : lines) widest = qMax(widest, label->fontMetrics().horizontalAdvance(line));
    label->setMinimumWidth(qMin(widest + Slack, widestText(box)));
}

// Who types on without looking has not read the box. The code of the next product, and the Enters behind it, would
// answer its question, end the order and save it; so would the blanks of a name. So they do nothing until he pauses.
class TypedOn : public QObject {
  public:
    explicit TypedOn(QMessageBox& box) : QObject(&box), m_box(box) {
        for (QAbstractButton* button : box.buttons()) button->installEventFilter(this);
    }

    bool eventFilter(QObject* watched, QEvent* event) override {
        constexpr quint64 Pause = 1000;
        if (event->type() != QEvent::KeyPress) return QObject::eventFilter(watched, event);
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (key.key() == Qt::Key_Escape) return false;
        const bool isText = !key.text().trimmed().isEmpty() && key.text()[0].isPrint() && !isAnswer(key) &&
                            !(key.modifiers() & (Qt::AltModifier | Qt::ControlModifier));
        const bool isTypedOn = isText || (m_lastTyped && key.timestamp() - *m_lastTyped < Pause);
        if (isTypedOn) m_lastTyped = key.timestamp();
        if (isTypedOn && !isText) playSound(Sound::Error);
        return isTypedOn || key.isAutoRepeat();
    }

  private:
    bool isAnswer(const QKeyEvent& key) const {
        return std::ranges::any_of(m_box.buttons(), [&key](const QAbstractButton* button) {
            return !button->shortcut().isEmpty() && button->shortcut()[0].key() == key.key();
        });
    }

    const QMessageBox& m_box;
    std::optional<quint64> m_lastTyped;
};

// The text as it is: names and answers of servers may contain what looks like HTML.
int runBox(QMessageBox& box, const QString& text, const QString& caption, const QStringList& buttons,
           int proposed, int onEscape) {
    box.setWindowTitle(caption);
    box.setTextFormat(Qt::PlainText);
    QStringList lines = QString(text).remove('\r').split('\n');
    if (const QStringList rows = rowsOf(lines, box); rows.size() > MostRows) {
        box.setDetailedText(lines.join('\n'));
        // What is said beside a list of products stays, if a part of that is enough.
        QStringList shorter = rows;
        for (int most = MostRows; shorter.size() > MostRows && most >= LastRows; --most)
            shorter = rowsOf(lines, box, most);
        lines = shorter.size() <= MostRows
                    ? shorter
                    : rows.first(MostRows - LastRows) + QStringList("...") + rows.last(LastRows);
    }
    box.setText(lines.join('\n'));
    widenFor(box, lines);
    QList<QAbstractButton*> made;
    for (const QString& button : buttons) made << box.addButton(button, QMessageBox::AcceptRole);
    if (proposed >= 0 && proposed < made.size())
        box.setDefaultButton(qobject_cast<QPushButton*>(made[proposed]));
    if (onEscape >= 0) box.setEscapeButton(made[onEscape]);
    new TypedOn(box);
    run(box);
    return int(made.indexOf(box.clickedButton()));
}

// Qt takes whatever follows a dot for an ending: "ACME S.A" and "Vendas 12.2026" would get none.
class PathDialog : public QFileDialog {
    void accept() override {
        static const QRegularExpression ending(R"(\.[A-Za-z]\w{1,3}$)");
        auto* edit = findChild<QLineEdit*>("fileNameEdit");
        const QString name = edit ? edit->text() : QString();
        if (name.contains('.') && !defaultSuffix().isEmpty() && !name.contains(ending) &&
            !QFileInfo(directory(), name).isDir())
            edit->setText(name + (name.endsWith('.') ? "" : ".") + defaultSuffix());
        QFileDialog::accept();
    }
};

std::optional<QString> choosePath(QFileDialog::FileMode mode, const QString& caption, const QString& start,
                                  const QStringList& filters = {}) {
    PathDialog dialog;
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setWindowTitle(caption);
    dialog.setFileMode(mode);
    if (mode == QFileDialog::AnyFile) dialog.setAcceptMode(QFileDialog::AcceptSave);
    if (mode == QFileDialog::Directory) dialog.setOption(QFileDialog::ShowDirsOnly);
    if (!filters.isEmpty()) dialog.setNameFilters(filters);
    // "Arquivo PDF (*.pdf)": a name typed without an ending gets this one, before it is looked for.
    if (mode == QFileDialog::AnyFile)
        dialog.setDefaultSuffix(
            filters.value(0).section("(*.", 1, 1).section(QRegularExpression("[ )]"), 0, 0).toUpper());
    QList<QUrl> places{QUrl::fromLocalFile(QDir::homePath())};
    for (const QString& root : files::roots()) places << QUrl::fromLocalFile(root);
    dialog.setSidebarUrls(places);
    dialog.resize(800, 480);  // the names of the places are whole
    if (auto* parts = dialog.findChild<QSplitter*>()) parts->setSizes({150, 650});
    if (auto* columns = dialog.findChild<QHeaderView*>()) {  // their titles are longer in Portuguese
        columns->setResizeContentsPrecision(0);              // a folder may hold thousands of notes
        columns->setSectionResizeMode(QHeaderView::ResizeToContents);
        columns->setSectionResizeMode(0, QHeaderView::Stretch);
        columns->setStretchLastSection(false);
    }
    const QString folder = files::hostPath(start.isEmpty() ? files::currentFolder() : start);
    const QFileInfo proposed(folder.isEmpty() ? QDir::homePath() : folder);  // no such drive here
    if (proposed.isDir()) {
        dialog.setDirectory(proposed.filePath());
    } else {
        dialog.setDirectory(proposed.path());
        dialog.selectFile(proposed.fileName());
    }
    if (!run(dialog)) return {};
    const QString chosen = dialog.selectedFiles().value(0);
    const QString result = chosen.isEmpty() ? QString() : files::storedPath(chosen);
    if (result.isEmpty()) {
        message("ESTA PASTA NÃO PODE SER USADA PELO SISTEMA. ESCOLHA OUTRA.", caption, Kind::Warning);
        return {};
    }
    return result;
}

}  // namespace

void message(const QString& text, const QString& caption, Kind kind) {
    QMessageBox box;
    box.setIcon(kind == Kind::Warning ? QMessageBox::Warning : QMessageBox::Information);
    runBox(box, text, caption, {"&OK"}, 0, 0);
}

bool ask(const QString& text, const QString& caption, Answer proposed) {
    QMessageBox box;
    box.setIcon(QMessageBox::Question);
    return runBox(box, text, caption, {"&Sim", "&Não"}, proposed == Answer::Yes ? 0 : 1, 1) == 0;
}

int choose(const QString& text, const QString& caption, const QStringList& choices, int proposed) {
    QMessageBox box;
    box.setIcon(QMessageBox::Question);
    const int pressed = runBox(box, text, caption, choices + QStringList{"&Cancela"},
                               proposed < 0 ? int(choices.size()) : proposed, int(choices.size()));
    return pressed == choices.size() ? -1 : pressed;
}

std::optional<QString> askText(const TextQuestion& question) {
    class TextForm : public Form {
      public:
        explicit TextForm(const TextQuestion& question) {
            setWindowTitle(question.caption);
            TXTTEXTO.setLength(question.length);
            TXTTEXTO.setText(question.proposed);
            if (question.secret) TXTTEXTO.setEchoMode(QLineEdit::Password);
            body().row(question.label, TXTTEXTO);
            setEnterButton(BTNOK);
        }
        CONTROL(LineEdit, TXTTEXTO);
    };
    TextForm form(question);
    if (!form.exec()) return {};
    return form.TXTTEXTO.text();
}

std::optional<QString> openFile(const QString& caption, const QString& start, const QStringList& filters) {
    return choosePath(QFileDialog::ExistingFile, caption, start, filters);
}

std::optional<QString> saveFile(const QString& caption, const QString& start, const QStringList& filters) {
    return choosePath(QFileDialog::AnyFile, caption, start, filters);
}

std::optional<QString> chooseFolder(const QString& caption, const QString& start) {
    return choosePath(QFileDialog::Directory, caption, start);
}

bool setUpPrinter(QPrinter& printer) {
    if (QPrinterInfo::availablePrinterNames().isEmpty()) return false;
    QPrintDialog dialog(&printer);
    return run(dialog) == QDialog::Accepted;
}

int run(QDialog& dialog) {
    while (QWidget* popup = QApplication::activePopupWidget()) popup->close();
    const NormalCursor cursor;
    separateShortcuts(dialog);
    if (currentUser) return currentUser->answer(dialog);
    // Forms have no parent; the window that they came from must still stay behind them.
    const QPointer<QWidget> below = QApplication::activeWindow();
    if (below && below != &dialog && !dialog.parentWidget()) {
        dialog.winId();
        dialog.windowHandle()->setTransientParent(below->windowHandle());
    }
    const int result = dialog.QDialog::exec();
    // Where two windows close at once, some window managers leave the keyboard with neither of those below.
    if (below && below->isVisible()) below->activateWindow();
    return result;
}

int runBelow(QDialog& dialog, const QWidget& field) {
    const QRect screen = field.screen()->availableGeometry();
    const QSize size = dialog.sizeHint();
    QPoint place = field.mapToGlobal(QPoint(0, field.height()));
    if (place.y() + size.height() > screen.bottom()) place.ry() -= field.height() + size.height();
    place.setX(qMax(screen.left(), qMin(place.x(), screen.right() - size.width())));
    dialog.move(place);
    return run(dialog);
}

User* setUser(User* user) {
    return std::exchange(currentUser, user);
}

}  // namespace dialogs
