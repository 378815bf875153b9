// The one place through which everything opens that waits for the user: messages, questions, forms, the
// dialogs for files and printers. Paths are stored paths ("C:\EMPRESA\NOTA.XML").
#pragma once

#include <QStringList>
#include <optional>

class QDialog;
class QPrinter;
class QWidget;

namespace dialogs {

enum class Kind { Information, Warning };
enum class Answer { Yes, No };

// Shows a text with the button OK.
void message(const QString& text, const QString& caption = "Aviso...", Kind kind = Kind::Information);

// Asks with the buttons "Sim" and "Não". Enter gives the proposed answer, Esc is "Não".
bool ask(const QString& text, const QString& caption = "Confirme", Answer proposed = Answer::Yes);

// Asks with a button for each choice; returns the place of the one pressed, -1 for "Cancela" and Esc. Without a
// proposal, -1, Enter and a blank that is still being typed choose nothing.
int choose(const QString& text, const QString& caption, const QStringList& choices, int proposed = 0);

// Asks for one line of text; nothing after Cancel. A secret text is not shown while it is typed.
struct TextQuestion {
    QString caption;
    QString label;
    QString proposed = {};
    int length = 60;
    bool secret = false;
};
std::optional<QString> askText(const TextQuestion& question);

// The file dialogs start at the given file or folder. Filters are written as "Arquivo XML (*.xml)".
std::optional<QString> openFile(const QString& caption, const QString& start, const QStringList& filters);
std::optional<QString> saveFile(const QString& caption, const QString& start, const QStringList& filters);
std::optional<QString> chooseFolder(const QString& caption, const QString& start);

// Lets the user choose printer, paper and pages; false after Cancel, and when there is no printer at all.
bool setUpPrinter(QPrinter& printer);

// Opens a window, waits until it closes and returns QDialog::Accepted or QDialog::Rejected. Forms do this
// themselves: form.exec().
int run(QDialog& dialog);
// The same with a small window that opens below a field, or above it where the screen ends.
int runBelow(QDialog& dialog, const QWidget& field);

// Whoever answers in place of the person at the screen; tests install one (see TestUser).
class User {
  public:
    virtual ~User() = default;
    // Must leave the dialog closed and returns its result.
    virtual int answer(QDialog& dialog) = 0;
};
// Puts the user in charge of all windows from now on and returns the one before; null: the person.
User* setUser(User* user);

}  // namespace dialogs
