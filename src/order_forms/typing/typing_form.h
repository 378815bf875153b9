// What the forms of orders, of quotes and of their items have in common.
#pragma once

#include "framework/registers/value_form.h"
#include "orders/record/order_items.h"

class TypingForm : public ValueForm {
  protected:
    using ValueForm::ValueForm;

    // With F8. The form checks it when it is left.
    MaskedEdit& cfop(QString& value, const char* name);

    // These two must exist when they are left.
    MaskedEdit& apportionment(QString& value, const char* name);
    LineEdit& project(QString& value, const char* name);
    // Lines of 40 characters; blank ones are dropped.
    TZNEDITGRID& filledLines(QStringList& value, int shownLines, const char* name);
    // One text that is stored in pieces of 40 characters.
    MemoEdit& runningText(QStringList& pieces, int length, const char* name);

    ChoiceBox& paymentMeans(QString& value, const char* name);
    ChoiceBox& freightMode(QString& value, const char* name);
    void addWithholdings(Panel page, TTKTBPEMSERePRO& service);
    static bool mayDropUnconfirmedItem();  // asks
    // Beside the quantity of a product that has a line already: a customer may have asked for it twice.
    void tellOfLine(const QWidget& quantity, const TTKTBPEMSERePRO& line);

    // F8 in the code of a product. Chosen again it counts as typed anew, for its register may have been
    // corrected from there. Only its quantity stays, or all of what was typed over the values that
    // `isAsShown` compares.
    void chooseProduct(QLineEdit& code, TTKTBPEMSERePRO& line, TTKTBPEMSERePRO& shown,
                       const std::function<bool()>& isAsShown, const std::function<bool()>& follow);

    // Puts the cursor where saving has found the fault. False: it names no field that can be typed into.
    bool showFaultyField();

    // The field and its label can be used, or not.
    void setUsable(QWidget& control, bool isUsable);
    // A field that applies must be filled.
    void setApplies(QWidget& control, bool applies);

    // Also by its Alt key the button first takes the cursor, so that the field that is left is checked.
    void whenPressed(QPushButton& button, std::function<void()> work);
    // The first thing in the body keeps its height, and what is left goes to the items below it.
    void keepHeightOfFields();

    // Whether it is Enter, in the last field of the tab that is in front.
    bool leavesTab(const QKeyEvent& event) const;

    // Here Enter does more than lead to the next field, and clerks type without looking: one that is held too long
    // counts once.
    bool event(QEvent* event) override;
};

template <class Control>
Control& mandatory(Control& control) {
    setMandatory(control);
    return control;
}

// A code that is none of these shows as the one in that place.
CodeChoice orElse(CodeChoice codes, int place);

// A value that the form has filled in follows the code that it came from; one that was typed stays.
template <class Value>
class Proposal {
  public:
    explicit Proposal(Value proposed = {}) : m_proposed(std::move(proposed)) {}
    void offer(Value& value, const Value& proposed) {
        if (value == Value{} || value == m_proposed) value = m_proposed = proposed;
    }

  private:
    Value m_proposed;
};

// The item number to propose for a new service.
int freeServiceNumber(TKTBPEMSERePRO& lines);
