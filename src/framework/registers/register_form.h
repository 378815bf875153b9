// The form of a register's record. A class says which fields stand where; everything else is here: controls
// of the right kind and width, F8 and names for codes, loading, checking, writing, and the cursor in the
// faulty field. The same form shows a record in the query, where nothing can be changed.
//
//   struct TFRMCONTAAREINCALT : RegisterForm {
//       TFRMCONTAAREINCALT(TmanCONTAARE& area, TfmINCALT mode) : RegisterForm(area, mode) {
//           Panel page = body();
//           page.row("Código da Área", field(area.campCODIGOARE));
//           page.row("Responsável", field(area.campCODVENARE), nameOf(area.campCODVENARE));
//       }
//   };
//
// A control is called as its column, TXTCODIGOARE or RADTIPOARE; a last argument gives it another name, which
// those of flags need. Classes that have more to do with one keep it as a member:
//
//   LineEdit& TXTCIDADEMUN = field(m_municipality.campCIDADEMUN);
#pragma once

#include <QMetaProperty>

#include "framework/codes/code_decoder.h"
#include "framework/registers/register_record.h"
#include "framework/tables/opening.h"
#include "framework/ui/input_controls.h"
#include "platform/ui/form.h"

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
};

class RegisterForm : public Form {
    Q_OBJECT
  public:
    RegisterForm(RegisterRecord& record, TfmINCALT mode);
    int exec() override;

  protected:
    // Whether the form only shows the record. It then ends in who has made and changed it.
    bool isDisplay() const { return m_mode == fmSEMALTERACAO; }
    bool isNew() const { return RegisterRecord::isNew(m_mode); }

    // Controls for working fields, with the length of their columns. Keys can be typed in new records only.
    LineEdit& field(QString& value, const char* name = nullptr);
    // Of a column that is longer than what is typed into it; a longer text that it holds stays whole.
    LineEdit& field(QString& value, int length, const char* name = nullptr);
    TZNGETFLOAT& field(double& value, const char* name = nullptr);
    // Columns of type F do not tell their digits; without them they have 10 and 2.
    TZNGETFLOAT& field(double& value, int integers, int decimals, const char* name = nullptr);
    TZNGETINTEGER& field(int& value, const char* name = nullptr);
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

    // What the code in a field is called in its register, following what is typed.
    QLabel& nameOf(QString& value, const char* name = nullptr);
    // The same for a field in which more than the codes of a register may stand.
    QLabel& nameOf(QString& value, const Register& codes);

    // In the query: shows another text in a field than the record has.
    void showAs(LineEdit& edit, const QString& text);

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

    bool confirm() override;

  private:
    struct Binding {
        QWidget* control;
        const void* value;
        std::function<void()> show, take;
    };
    template <class Control, class Value>
    Control& add(Control& control, const char* prefix, const char* name, Value& value);
    void prepare(QWidget& control, const RegisterRecord::Field& field);
    void prepareChecks(QLineEdit& edit, const RegisterRecord::Field& field);
    int placeOf(const QString& value, const CodeChoice& codes) const;
    void takeFields();
    void followCodes();
    void addAuditRows();
    QString caption() const;

    RegisterRecord& m_record;
    const Register& m_register;
    const TfmINCALT m_mode;
    std::vector<Binding> m_bindings;
    struct Name {
        QLabel* label;
        const void* value;
        const Register* codesOf;
    };
    std::vector<Name> m_names;
};

// The `form` of a register's description.
template <class Record, class FormClass>
bool openRegisterForm(TfmINCALT mode) {
    Record record;
    const OpenTables tables(record.table(), record.tablesOfCodes());
    if (!tables) return false;
    record.PREPVAR(mode);
    FormClass form(record, mode);
    return form.exec() == QDialog::Accepted;
}
