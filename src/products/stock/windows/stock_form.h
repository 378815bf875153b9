// What the windows of the stock have in common: figures that are only shown, and the possessor of the goods.
#pragma once

#include "framework/registers/register.h"
#include "framework/registers/value_form.h"

class StockForm : public ValueForm {
  protected:
    // With fmSEMALTERACAO it can only be closed.
    explicit StockForm(const QString& title, TfmINCALT mode = fmALTERACAO, const char* table = "");

    // A text that is only shown; a number that stands right-aligned below others; one that the form keeps up
    // to date beside its fields.
    QLabel& shown(const char* name, const QString& text = {});
    QLabel& figure(const char* name, const QString& text = {});
    QLineEdit& amount(const char* name);

    // The action finds the values as they are typed, and what it makes of them is shown.
    Button& button(const char* name, const QString& caption, const QString& icon,
                   std::function<void()> action);
    std::function<void()> withValues(std::function<void()> action);
    void whenEdited(QWidget& control, std::function<void()> follow);
    // For what is proposed elsewhere and may be typed over there: passing through the field again leaves that alone.
    void whenTyped(QLineEdit& edit, std::function<void()> propose);
    // Shows the fault and puts the cursor into the field of the value; true when there is none.
    template <class Value>
    bool passes(const QString& fault, const Value& value) {
        return fault.isEmpty() || refuse(value, fault);
    }

    template <class Control>
    static Control& mandatory(Control& control) {
        setMandatory(control);
        return control;
    }
    MaskedEdit& costCentre(QString& value, const char* name);
    // A customer or supplier; `changed` runs when his code is left.
    void addPossessor(Panel group, QString& kind, QString& code, std::function<void()> changed);
};

// The texts of a possession, "E-Da empresa e em seu poder", and of a kind of possessor, "Cliente".
QString possessionText(const QString& possession);
QString possessorKindText(const QString& kind);
