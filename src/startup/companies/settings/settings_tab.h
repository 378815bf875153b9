// The company's settings are a row of tabs, each in a source file of its own: its fields with the places where
// they are kept, how they stand on the tab, and what must be true of them.
#pragma once

#include <memory>

#include "company/company_record.h"
#include "framework/tables/data_modules.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "parties/places/postal_codes.h"
#include "platform/ui/form.h"

// The form as its tabs see it.
class SettingsForm : public Form {
  public:
    using Form::adopt, Form::body, Form::whenLeft, Form::lookUp, Form::onKey;

    SettingFields fields{DMARQUIVOS.TBEMPREINS, iniCONFIG_EMPRESA};

    // Fields of one tab that the checks of others ask for.
    LineEdit *TXTCGCINS = nullptr, *TXTESTADOINS = nullptr, *TXTINSSUFEMP = nullptr;
    QCheckBox *CHKTEMSEREMP = nullptr, *CHKTEMMATEMP = nullptr;
    RadioGroup* RADNFEmAMBIENTE = nullptr;
};

struct QualificationFields;

class SettingsTab {
  public:
    virtual ~SettingsTab() = default;

    // Beyond the fields that show and store themselves.
    virtual void show() {}
    virtual void store(Table&) {}  // into the record that is being changed

    virtual Fault check() { return {}; }

  protected:
    explicit SettingsTab(SettingsForm& owner) : form(owner) {}

    // Fields that stand for a column of the company's record, and are called after it unless they get a name.
    LineEdit& text(const char* column, int length, const char* name = nullptr);
    MaskedEdit& masked(const char* column, const char* mask);
    TZNGETINTEGER& number(const char* column, int digits);
    TZNGETFLOAT& amount(const char* column, int digits);
    TZNGETDATA& date(const char* column);
    QCheckBox& yesNo(const char* column, const char* caption);
    RadioGroup& choice(const char* column, const char* caption, const QStringList& items,
                       const SettingRules& rules);

    // The company's switches.
    QCheckBox& yesNo(TflgFLAGEMP flag, const char* name, const char* caption, const char* whenNotSet = "N");
    RadioGroup& choice(TflgFLAGEMP flag, const char* name, const char* caption, const QStringList& items,
                       const SettingRules& rules, RadioGroup::Direction direction = RadioGroup::Down);

    // So many buttons for the codes of a decoder. What was never set is shown as the decoder takes it
    // everywhere else, or saving the form would change it.
    template <class Direction>
    static SettingRules rulesOf(const CodeDecoder<Direction>& decoder, Direction toNumber, Direction toCode,
                                int buttons) {
        SettingRules rules;
        for (int button = 0; button < buttons; ++button)
            rules.codes << decoder(toCode, {}, button).toString();
        rules.whenNotSet = rules.codes[decoder(toNumber, {}).toInt()];
        return rules;
    }

    // The company's settings file.
    LineEdit& setting(const char* section, const char* key, const char* name, int length = 60);

    // A list of qualifications with the field for one's own words.
    QualificationFields qualification(const char* list, const char* ownWords, const char* column);

    template <class T>
    T& adopt(T& control, const char* name) {
        return form.adopt(control, name);
    }

    // Complains once about each text that was typed; the user may well want to put another field right first.
    void checkTyped(QLineEdit& field, std::function<bool(const QString& text)> check);
    void checkCnpjOrCpf(LineEdit& field);

    // The postal code fills an empty address, the municipality tells its state, and F8 finds them.
    void completeAddress(QLineEdit& cep, const AddressFields& fields);

    SettingsForm& form;
};

// The text of a field, empty when nothing was typed between the marks of its mask.
QString typedIn(const QLineEdit& field);

using SettingsTabs = std::vector<std::unique_ptr<SettingsTab>>;
// Each adds its tab to the form.
void addGeneralTab(SettingsForm& form, SettingsTabs& tabs);
void addIdentificationTab(SettingsForm& form, SettingsTabs& tabs);
void addRegistrationTab(SettingsForm& form, SettingsTabs& tabs);
void addTaxesTab(SettingsForm& form, SettingsTabs& tabs);
void addRepresentativesTab(SettingsForm& form, SettingsTabs& tabs);
void addElectronicInvoicesTab(SettingsForm& form, SettingsTabs& tabs);
void addMailTab(SettingsForm& form, SettingsTabs& tabs);
void addDocumentsTab(SettingsForm& form, SettingsTabs& tabs);
void addAccountantTab(SettingsForm& form, SettingsTabs& tabs);
void addFtpTab(SettingsForm& form, SettingsTabs& tabs);
