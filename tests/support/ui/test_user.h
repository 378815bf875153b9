// The person at the screen, in tests.
#pragma once

#include <QDialog>
#include <deque>
#include <functional>
#include <optional>

#include "platform/ui/dialogs.h"

// While it lives, it answers every window that opens, in the order in which the answers were given
// beforehand:
//
//   TestUser user;
//   user.inForm("TFRMBANCO", [&] {
//       user.type("TXTCODIGO", "237");
//       user.press("BTNOK");
//   });
//   user.answer("CONFIRMA A GRAVAÇÃO ?", "Sim");
//   BANCO_INCLUI();
//
// A window that nobody expected fails the test with its text and is cancelled; so does an answer that was
// never asked for. Nothing sleeps: when type() or press() returns, all that follows from it has happened.
// Each form leaves a picture in the test output folder.
class TestUser : public dialogs::User {
  public:
    TestUser();
    ~TestUser() override;

    // A message or question whose text contains this one; the button by its text without "&", or Enter when
    // that is empty.
    void answer(const QString& text, const QString& button = "OK");
    // A dialog for a file or folder, answered with a stored path; an empty one cancels.
    void choosePath(const QString& storedPath);
    // Any other window, by the name of its class (or its object name). It must be closed when the function
    // ends.
    void inForm(const QString& name, std::function<void()> work);

    // In the window on top, by object name.
    void type(const QString& control, const QString& text);  // in place of what is there
    void typeHere(const QString& text);                      // where the cursor is
    void press(const QString& button);  // also check boxes and radio buttons (by their text)
    void key(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier);  // where the cursor is
    void focus(const QString& control);
    void choose(const QString& control,
                const QString& item);  // in lists, drop-down lists, trees, radio groups
    void showTab(const QString& title);
    QString text(const QString& control) const;  // what the control shows
    QString focused() const;                     // the name of the control with the cursor
    template <class T>
    T& find(const QString& control) const {
        auto* found = dynamic_cast<T*>(&findWidget(control));
        if (!found) throw std::runtime_error((control + " is of another class").toStdString());
        return *found;
    }
    QWidget& findWidget(const QString& control) const;

    // Leaves a picture of the window on top, for a person to look at.
    void picture(const QString& name) const;

    // The texts of all messages and questions so far.
    const QStringList& messages() const { return m_messages; }

    int answer(QDialog& dialog) override;

  private:
    struct Expected {
        enum Kind { Message, Path, Window } kind;
        QString text, button;
        std::function<void()> work;
    };
    std::deque<Expected> m_expected;
    QList<QDialog*> m_windows;
    QStringList m_messages;
    dialogs::User* m_before;
};
