// What all forms have in common: how they are laid out, how the keyboard walks through them, when fields are
// checked, and what OK and Cancel do.
//
//   class TFRMBANCO : public Form {
//     public:
//       TFRMBANCO() {
//           setWindowTitle("Bancos");
//           auto page = body().tab("&Geral");
//           page.row("Código", TXTCODIGO, LBLNOME);
//           page.row("Endereço", TXTENDERECO, "Número", TXTNUMERO);
//           auto account = page.group("Conta");
//           account.row("Agência", TXTAGENCIA);
//           setMandatory(TXTCODIGO);
//           whenLeft(TXTCODIGO, [this] { return CODIGO_VALIDA(TXTCODIGO.text()); });
//           lookUp(TXTCODIGO, [this] { BANCO_MANUT(&TXTCODIGO); });
//       }
//
//     protected:
//       bool confirm() override { return VALIDA() && GRAVA(); }
//
//     private:
//       CONTROL(LineEdit, TXTCODIGO, 3);
//       CONTROL(QLabel, LBLNOME);
//       ...
//   };
//   TFRMBANCO form;
//   if (form.exec()) ...
#pragma once

#include <QCheckBox>
#include <QDialog>
#include <QLabel>
#include <functional>
#include <memory>
#include <type_traits>

#include "platform/ui/controls.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/masked_edit.h"
#include "platform/ui/panel.h"
#include "platform/ui/style.h"

class QHBoxLayout;
class QTabWidget;

// Declares a control of a form as a member and gives it its own name: CONTROL(LineEdit, TXTNOME, 40) is a
// LineEdit& TXTNOME, made with the arguments that follow the name. It shows where the form puts it in a row.
#define CONTROL(Type, NAME, ...) Type& NAME = adopt(*new Type(__VA_ARGS__), #NAME)

class Form : public QDialog {
    Q_OBJECT
  public:
    // OkCancel: BTNOK and BTNCANCELA. Close: BTNSAIDA alone. All of them stand below the body on the right.
    enum Buttons { OkCancel, Close };
    explicit Form(Buttons buttons = OkCancel);
    ~Form() override;

    // Opens the form and waits; QDialog::Accepted after OK.
    int exec() override;
    void reject() override;

    // Brings a field's tab to the front and puts the cursor into it.
    void showField(QWidget& field);
    // The tabs of the form, to disable some of them; null without tabs.
    QTabWidget* tabs() const;
    // Brings a tab to the front, counted from 0, with the cursor in its first field.
    void showTab(int index);

    // F8 in the field opens a list to choose from; so does the small button that the field gets.
    void lookUp(QWidget& field, std::function<void()> open);

  protected:
    Panel body() { return m_body; }

    // Further buttons in the row of OK, on its left side.
    template <class... B>
    void actions(B&... buttons) {
        (addAction(buttons), ...);
    }

    // Runs when the user goes on from the field to another one of the form: not when Cancel, Esc or a look-up
    // is on its way. OK runs it too. A check that returns false gets the cursor back into its field, and OK
    // or any other button that was being pressed is forgotten.
    void whenLeft(QWidget& field, std::function<bool()> check);
    template <class Handler>
    requires std::is_void_v<std::invoke_result_t<Handler>>
    void whenLeft(QWidget& field, Handler handler) {
        whenLeft(field, std::function<bool()>([handler] {
                     handler();
                     return true;
                 }));
    }

    // Any other key in a field, or in the whole form.
    void onKey(QWidget& field, int key, std::function<void()> handler);

    // Enter goes from this field to this button. Behind it comes a list, where Enter would put another line in the place
    // of what was typed.
    void endAt(QWidget& field, QPushButton& button);

    // Enter goes to the next field. In small forms it presses this button instead.
    void setEnterButton(QPushButton& button);

    // Esc and the window's cross ask before they throw away what was typed, except in small forms with an
    // Enter button.
    void noteChange();      // for what is not typed here: a line that another form has added
    void noteSaved();       // in forms that write and stay open for more
    void letEscapeClose();  // where nothing of worth is typed

    // What OK does: checks and writes. False keeps the form open with all that was typed.
    virtual bool confirm() { return true; }

    // Names a new control, which belongs to the form from now on (see CONTROL).
    template <class T>
    T& adopt(T& control, const char* name) {
        adoptWidget(control, name);
        return control;
    }

  public:
    QPushButton& BTNOK;
    QPushButton& BTNCANCELA;  // named BTNSAIDA in forms that only close

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool focusNextPrevChild(bool forward) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    // For checks: whether the user leaves the field backwards, by Shift+Tab.
    bool isGoingBack() const;

  private:
    void adoptWidget(QWidget& control, const char* name);
    void addAction(QPushButton& button);
    void prepareFields();
    void focusMoved(QWidget* from, QWidget* to);
    bool checkLeftFields();
    bool leaveField();
    void turnPageByKey(const std::function<void()>& turn);
    bool handleKey(const QWidget& target, QKeyEvent& event);
    void turnPage(int step);
    void pressOk();
    bool mayEscape() const;
    void goToNextField();

    struct State;
    std::unique_ptr<State> d;
    Panel m_body;
};
