// What the windows of the stock have in common: figures that are only shown, codes with their names, and the
// possessor of the goods.
#pragma once

#include "framework/registers/register.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"

class StockForm : public Form {
  protected:
    explicit StockForm(const QString& title, Buttons buttons = OkCancel);

    // A text that is only shown; a number that stands right-aligned below others.
    QLabel& shown(const char* name, const QString& text = {});
    QLabel& figure(const char* name, const QString& text = {});
    // A figure that the form keeps up to date beside its fields.
    QLabel& amount(const char* name);
    // Who has made and changed the current record, and which one it is.
    void addAuditRows(const Table& table);

    void whenPressed(QPushButton& button, std::function<void()> action);
    // F8 offers the register; a code that is typed must be in it, and its name goes into the label.
    void takesCodesOf(const Register& codes, QLineEdit& field, QLabel* name = nullptr,
                      std::function<bool()> alsoWhenLeft = {});
    // Shows the message and puts the cursor into the field; true when there is none.
    bool passes(const QString& message, QWidget& field);
};

// A form in which a customer or supplier is named.
class PossessorForm : public StockForm {
  protected:
    using StockForm::StockForm;

    // `changed` runs when the code is left.
    void addPossessor(Panel group, std::function<void()> changed);
    QString possessorKind() const;  // "C", "F" or "N"
    void showPossessor(const QString& kind, const QString& code);

    CONTROL(TZNRADIOGROUP, RADTIPCOD, QString(), {"Cliente", "Fornecedor", "Não se aplica"},
            RadioGroup::Across);
    CONTROL(LineEdit, TXTCLIFOR, 10);

  private:
    void showPossessorName();

    CONTROL(QLabel, LBLCLIFOR);
};

// The texts of a possession, "E-Da empresa e em seu poder", and of a kind of possessor, "Cliente".
QString possessionText(const QString& possession);
QString possessorKindText(const QString& kind);
