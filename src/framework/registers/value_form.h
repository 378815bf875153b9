// A form whose controls are bound to plain values: the members of an order, of one of its lines, of a
// report's options. It shows them when it opens and takes them back when OK is pressed, so it works on a copy
// of whatever Cancel has to leave alone.
//
//   struct TFRMFRETE : ValueForm {
//       explicit TFRMFRETE(TmanFATURPED& order) : ValueForm("FATURPED"), m_order(order) {
//           Panel page = body();
//           page.row("Transportadora", code(order.campCODTRANPED, FATURTRA, "TXTCODTRANPED"));
//           page.row("Frete", field(order.campVALFREPED, "TXTVALFREPED"));
//       }
//       bool confirmValues() override {
//           return m_order.campVALFREPED >= 0 || refuse(m_order.campVALFREPED, "FRETE NEGATIVO.");
//       }
//       TmanFATURPED& m_order;
//   };
//
// A control whose name, behind its first three letters, is a column of the form's table has that column's
// size.
#pragma once

#include <QMetaProperty>

#include "framework/codes/code_decoder.h"
#include "framework/state/options.h"
#include "framework/ui/input_controls.h"
#include "platform/tables/structure.h"
#include "platform/ui/form.h"

struct Register;
class Table;
class TZNEDITGRID;

// Codes with their captions: those of a decoder, or {{"N", "Não"}, {"A", "Ambos"}}, where an unknown code
// shows as that of new records.
struct CodeChoice {
    struct Option {
        const char *code, *caption;
    };
    CodeChoice(const CodeDecoder<TtrgerTRADUZ>& codes);
    CodeChoice(std::initializer_list<Option> options);

    QStringList captions;
    std::function<int(const QString& code)> placeOf;  // -1: unknown
    std::function<QString(int place)> codeAt;
    std::function<QString(const QString& code)> textOf;  // for displays: also of codes that can't be chosen
};

class ValueForm : public Form {
    Q_OBJECT
  public:
    // fmSEMALTERACAO only shows the values.
    explicit ValueForm(const char* table = "", TfmINCALT mode = fmALTERACAO);
    int exec() override;

  protected:
    TfmINCALT formMode() const { return m_formMode; }
    bool isDisplay() const { return m_formMode == fmSEMALTERACAO; }

    // Controls for values. Only the forms of registers can tell their names by themselves.
    LineEdit& field(QString& value, const char* name = nullptr);
    // With another length than its column's; a longer text that it holds stays whole.
    LineEdit& field(QString& value, int length, const char* name = nullptr);
    TZNGETFLOAT& field(double& value, const char* name = nullptr);
    // Columns of type F do not tell their digits; without them they have 10 and 2.
    TZNGETFLOAT& field(double& value, int integers, int decimals, const char* name = nullptr);
    TZNGETINTEGER& field(int& value, const char* name = nullptr);
    TZNGETINTEGER& field(int& value, int digits, const char* name = nullptr);
    TZNGETDATA& field(QDate& value, const char* name = nullptr);
    QCheckBox& field(bool& value, const QString& caption, const char* name = nullptr);
    // For two letters that mean yes and no.
    QCheckBox& field(QString& value, const QString& caption, const char* name, const char* on,
                     const char* off);
    // A text that does not fit into the mask is edited without it.
    MaskedEdit& masked(QString& value, const QString& mask, const char* name = nullptr);
    TZNGETMES& month(QString& value, const char* name = nullptr);  // "mm/yyyy"
    MemoEdit& memo(QString& value, int lines = 4, const char* name = nullptr);
    // The codes among which the user chooses, on radio buttons or in a drop-down list.
    RadioGroup& choice(QString& value, const QString& title, const CodeChoice& codes,
                       const char* name = nullptr, RadioGroup::Direction direction = RadioGroup::Across);
    ChoiceBox& list(QString& value, const CodeChoice& codes, const char* name = nullptr);

    // Lines of text in a grid: TZNEDITGRID& lines = textLines(order.TBOBS, *new TZNEDITGRID(99, 60),
    // "GRDOBS");
    TZNEDITGRID& textLines(QStringList& value, TZNEDITGRID& grid, const char* name);
    // A code of a register, with F8, which must exist when the field is left.
    LineEdit& code(QString& value, const Register& of, const char* name);

    // What the code in a field is called in its register, following what is typed.
    QLabel& nameOf(QString& value, const char* name = nullptr);
    // The same for a field in which more than the codes of a register may stand.
    QLabel& nameOf(QString& value, const Register& codes);

    // For display: shows another text in a field than its value has.
    void showAs(LineEdit& edit, const QString& text);

    // For display: who has made and changed the current record, and which one it is.
    void addAuditRows(const Table& table);

    // Binds any other control to a variable of the type of its value.
    template <class Value>
    void bind(QWidget& control, Value& value) {
        const QMetaProperty property = control.metaObject()->userProperty();
        bind(
            control, value, [&, property] { property.write(&control, QVariant::fromValue(value)); },
            [&, property] { value = property.read(&control).template value<Value>(); });
    }
    // The same with routines of its own that show the value in the control and take it from there.
    template <class Value>
    void bind(QWidget& control, Value& value, std::function<void()> show, std::function<void()> take) {
        m_bindings.push_back({&control, &value, std::move(show), std::move(take)});
    }

    // From the values to the controls and back, for forms that compute while the user types.
    void showValues();
    void takeValues();
    // Runs when the user leaves the field, between takeValues() and showValues(). False: the cursor stays.
    void whenChanged(QWidget& control, std::function<bool()> follow);

    // What OK does once the values are taken. False keeps the form open.
    virtual bool confirmValues() { return true; }
    bool confirm() override;

    // By the value's address; null when it has none.
    QWidget* controlOf(const void* value) const;
    // Puts the cursor into it when it can be typed into.
    void showFieldOf(const void* value);
    // Shows the message first. Always false.
    template <class Value>
    bool refuse(const Value& value, const QString& message) {
        return refuseAt(&value, message);
    }

    // What a form knows about a value.
    struct Source {
        Column column = {};  // without a name: it is stored in none
        const Register* codesOf = nullptr;
        QString whenUnknown = {};  // the code that a choice shows in place of an unknown one
        bool needsName = true;
    };
    virtual Source sourceOf(const void* value, const char* name) const;
    // Further behaviour of a control that was just made for a value.
    virtual void prepare(QWidget&, const void*) {}
    // F8, and no typing where the module lacks the register.
    void offerCodes(QLineEdit& edit, const Register& codes);

  private:
    struct Binding {
        QWidget* control;
        const void* value;
        std::function<void()> show, take;
    };
    struct Name {
        QLabel* label;
        const void* value;
        const Register* codesOf;
    };
    template <class Control>
    Control& add(Control& control, const char* prefix, const char* name, const void* value);
    bool refuseAt(const void* value, const QString& message);
    void followCodes();

    const Structure* m_structure;
    const TfmINCALT m_formMode;
    std::vector<Binding> m_bindings;
    std::vector<Name> m_names;
    QHash<const void*, const Register*> m_registers;
};
