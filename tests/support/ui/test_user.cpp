#include "support/ui/test_user.h"

#include <cxxabi.h>
#include <gtest/gtest.h>

#include <QAbstractEventDispatcher>
#include <QAbstractItemView>
#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QFileDialog>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QTabWidget>
#include <QTest>
#include <QTreeWidget>

#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/ui/style.h"
#include "support/paths.h"

namespace {

// "&Sim" and "Sim" are the same button.
QString plain(QString text) {
    return text.remove('&');
}

QString className(const QDialog& dialog) {
    int status = 0;
    char* name = abi::__cxa_demangle(typeid(dialog).name(), nullptr, nullptr, &status);
    const QString result = QString::fromUtf8(name).section("::", -1);
    std::free(name);
    return result == "QDialog" ? dialog.objectName() : result;
}

QString describe(const QDialog& dialog) {
    QString text = className(dialog) + " \"" + dialog.windowTitle() + "\"";
    if (const auto* box = qobject_cast<const QMessageBox*>(&dialog)) text += ": " + box->text();
    return text;
}

// Lets everything happen that follows from what was done, up to the point where the program waits for the
// user.
void settle() {
    QApplication::processEvents();
    emit QAbstractEventDispatcher::instance()->aboutToBlock();
    QApplication::processEvents();
}

void keepPicture(QDialog& dialog, const QString& name) {
    const QDir folder(testOutputFolder());
    folder.mkpath("forms");
    dialog.grab().save(folder.filePath("forms/" + name + ".png"));
}

// In charge while no TestUser lives: nobody would ever close the window.
class Nobody : public dialogs::User {
  public:
    int answer(QDialog& dialog) override {
        refuse(dialog, "A window opened that no test expected: " + describe(dialog));
        return QDialog::Rejected;
    }

    // A routine that asks again and again must not hang the test.
    static void refuse(QDialog& dialog, const QString& reason) {
        static int refused = 0;
        ADD_FAILURE() << reason.toStdString();
        if (++refused > 50) qFatal("%s (again and again)", qPrintable(reason));
        dialog.done(QDialog::Rejected);
    }
};

Nobody nobody;
const bool installed = (dialogs::setUser(&nobody), true);

}  // namespace

TestUser::TestUser() : m_before(dialogs::setUser(this)) {
    applyStyle();
    (void)installed;
}

TestUser::~TestUser() {
    dialogs::setUser(m_before);
    for (const Expected& expected : m_expected)
        ADD_FAILURE() << "This window never opened: " << expected.text.toStdString();
}

void TestUser::answer(const QString& text, const QString& button) {
    m_expected.push_back({Expected::Message, text, button, {}});
}

void TestUser::choosePath(const QString& storedPath) {
    m_expected.push_back({Expected::Path, storedPath, {}, {}});
}

void TestUser::inForm(const QString& name, std::function<void()> work) {
    m_expected.push_back({Expected::Window, name, {}, std::move(work)});
}

int TestUser::answer(QDialog& dialog) {
    QWidget* below = QApplication::activeWindow();
    dialog.setAttribute(Qt::WA_ShowModal);
    dialog.setResult(QDialog::Rejected);
    dialog.show();
    dialog.activateWindow();
    settle();
    m_windows << &dialog;
    auto* box = qobject_cast<QMessageBox*>(&dialog);
    auto* fileDialog = qobject_cast<QFileDialog*>(&dialog);
    if (box) m_messages << box->text();
    // Drawing takes longer than most of what the user does there, so one picture of each window has to do.
    static QSet<QString> pictured;
    if (!pictured.contains(className(dialog))) keepPicture(dialog, className(dialog));
    pictured << className(dialog);
    EXPECT_FALSE(ChangeGroup::holdsRecords())
        << "Other stations wait while the user reads " << describe(dialog).toStdString();

    const auto kind = box ? Expected::Message : fileDialog ? Expected::Path : Expected::Window;
    const bool right =
        !m_expected.empty() && m_expected.front().kind == kind &&
        (kind == Expected::Path || (box && box->text().contains(m_expected.front().text)) ||
         className(dialog) == m_expected.front().text || dialog.objectName() == m_expected.front().text);
    if (!right) {
        const QString wanted = m_expected.empty() ? "nothing" : m_expected.front().text;
        Nobody::refuse(dialog, "Expected was " + wanted + ", but there came " + describe(dialog));
    } else {
        const Expected expected = std::move(m_expected.front());
        m_expected.pop_front();
        if (box) {
            expected.button.isEmpty() ? key(Qt::Key_Return) : press(expected.button);
        } else if (fileDialog) {
            fileDialog->setFocus();  // a name under the cursor would not be replaced
            if (!expected.text.isEmpty()) fileDialog->selectFile(files::hostPath(expected.text));
            dialog.done(expected.text.isEmpty() ? QDialog::Rejected : QDialog::Accepted);
        } else {
            // An exception must not travel through the event handlers that opened the window.
            try {
                expected.work();
            } catch (const std::exception& error) {
                ADD_FAILURE() << error.what();
            }
        }
        settle();
        if (dialog.isVisible()) Nobody::refuse(dialog, "The window is still open: " + describe(dialog));
    }
    m_windows.removeLast();
    if (below) below->activateWindow();
    settle();
    return dialog.result();
}

QWidget& TestUser::findWidget(const QString& control) const {
    QWidget* window = m_windows.isEmpty() ? QApplication::activeWindow() : m_windows.last();
    if (!window) throw std::runtime_error("there is no window to find " + control.toStdString() + " in");
    if (auto* found = window->findChild<QWidget*>(control)) return *found;
    for (auto* button : window->findChildren<QAbstractButton*>())
        if (plain(button->text()) == plain(control)) return *button;
    throw std::runtime_error(
        (describe(*qobject_cast<QDialog*>(window)) + " has no control " + control).toStdString());
}

void TestUser::focus(const QString& control) {
    QWidget& widget = findWidget(control);
    if (!widget.isEnabled()) ADD_FAILURE() << control.toStdString() << " is disabled";
    if (!widget.isVisible()) ADD_FAILURE() << control.toStdString() << " cannot be seen";
    widget.setFocus(Qt::TabFocusReason);
    settle();
}

void TestUser::type(const QString& control, const QString& text) {
    focus(control);
    QWidget& widget = findWidget(control);
    if (auto* edit = qobject_cast<QLineEdit*>(&widget)) edit->selectAll();
    if (auto* edit = qobject_cast<QPlainTextEdit*>(&widget)) edit->selectAll();
    if (text.isEmpty()) key(Qt::Key_Delete);
    typeHere(text);
}

void TestUser::typeHere(const QString& text) {
    for (const char32_t character : text.toUcs4()) {
        QWidget* target = QApplication::focusWidget();
        if (!target) break;
        const QString letter = QString::fromUcs4(&character, 1);
        const int code = letter.toUpper()[0].unicode();
        QKeyEvent down(QEvent::KeyPress, code < 128 ? code : 0, Qt::NoModifier, letter);
        QKeyEvent up(QEvent::KeyRelease, code < 128 ? code : 0, Qt::NoModifier, letter);
        QApplication::sendEvent(target, &down);
        QApplication::sendEvent(target, &up);
    }
    settle();
}

void TestUser::press(const QString& name) {
    auto* button = qobject_cast<QAbstractButton*>(&findWidget(name));
    if (!button) throw std::runtime_error(name.toStdString() + " is not a button");
    if (!button->isEnabled()) ADD_FAILURE() << name.toStdString() << " is disabled";
    if (!button->isVisible()) ADD_FAILURE() << name.toStdString() << " cannot be seen";
    const QPoint place(qMin(10, button->width() / 2), button->height() / 2);
    QTest::mouseClick(button->window()->windowHandle(), Qt::LeftButton, {},
                      button->mapTo(button->window(), place));
    settle();
}

void TestUser::key(int key, Qt::KeyboardModifiers modifiers) {
    QWidget* target = QApplication::focusWidget();
    if (!target) target = m_windows.isEmpty() ? QApplication::activeWindow() : m_windows.last();
    QTest::keyClick(target, Qt::Key(key), modifiers);
    settle();
}

void TestUser::choose(const QString& control, const QString& item) {
    focus(control);
    QWidget& widget = findWidget(control);
    bool found = false;
    if (auto* combo = qobject_cast<QComboBox*>(&widget)) {
        const int index = combo->findText(item);
        if ((found = index >= 0)) {
            combo->setCurrentIndex(index);
            emit combo->activated(index);
        }
    } else if (auto* list = qobject_cast<QListWidget*>(&widget)) {
        const auto items = list->findItems(item, Qt::MatchExactly);
        if ((found = !items.isEmpty())) list->setCurrentItem(items.first());
    } else if (auto* tree = qobject_cast<QTreeWidget*>(&widget)) {
        const auto items = tree->findItems(item, Qt::MatchExactly | Qt::MatchRecursive);
        if ((found = !items.isEmpty())) tree->setCurrentItem(items.first());
    } else {
        for (auto* button : widget.findChildren<QAbstractButton*>())
            if (plain(button->text()) == plain(item)) {
                button->click();
                found = true;
            }
    }
    if (!found) ADD_FAILURE() << control.toStdString() << " does not offer " << item.toStdString();
    settle();
}

void TestUser::showTab(const QString& title) {
    for (auto* tabs : m_windows.last()->findChildren<QTabWidget*>())
        for (int i = 0; i < tabs->count(); ++i)
            if (plain(tabs->tabText(i)) == plain(title)) {
                tabs->setCurrentIndex(i);
                settle();
                return;
            }
    ADD_FAILURE() << "There is no tab " << title.toStdString();
}

QString TestUser::text(const QString& control) const {
    QWidget& widget = findWidget(control);
    if (auto* combo = qobject_cast<QComboBox*>(&widget)) return combo->currentText();
    if (auto* memo = qobject_cast<QPlainTextEdit*>(&widget)) return memo->toPlainText();
    if (auto* grid = qobject_cast<QAbstractItemView*>(&widget))
        return grid->model()->index(0, 0).data().toString();
    for (auto* button : widget.findChildren<QRadioButton*>())
        if (button->isChecked()) return plain(button->text());
    return widget.property("text").toString();
}

void TestUser::picture(const QString& name) const {
    keepPicture(*m_windows.last(), name);
}

QString TestUser::focused() const {
    const QWidget* widget = QApplication::focusWidget();
    while (widget && (widget->objectName().isEmpty() || widget->objectName().startsWith("qt_")))
        widget = widget->parentWidget();
    return widget ? widget->objectName() : QString();
}
