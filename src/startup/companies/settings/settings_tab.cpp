#include "startup/companies/settings/settings_tab.h"

#include "framework/codes/registration_numbers.h"
#include "framework/text/conversions.h"
#include "parties/places/municipalities.h"
#include "startup/companies/settings/qualification_fields.h"

static QByteArray named(const char* prefix, const char* column) {
    return QByteArray(prefix) + column;
}

LineEdit& SettingsTab::text(const char* column, int length, const char* name) {
    LineEdit& edit = adopt(*new LineEdit(length), name ? QByteArray(name) : named("TXT", column));
    form.fields.add(edit, column);
    return edit;
}

MaskedEdit& SettingsTab::masked(const char* column, const char* mask) {
    MaskedEdit& edit = adopt(*new MaskedEdit(mask), named("TXT", column));
    form.fields.add(edit, column);
    return edit;
}

TZNGETINTEGER& SettingsTab::number(const char* column, int digits) {
    TZNGETINTEGER& edit = adopt(*new TZNGETINTEGER(digits), named("TXT", column));
    form.fields.add(edit, column);
    return edit;
}

TZNGETFLOAT& SettingsTab::amount(const char* column, int digits) {
    TZNGETFLOAT& edit = adopt(*new TZNGETFLOAT(digits, 2), named("TXT", column));
    form.fields.add(edit, column);
    return edit;
}

TZNGETDATA& SettingsTab::date(const char* column) {
    TZNGETDATA& edit = adopt(*new TZNGETDATA, named("TXT", column));
    form.fields.add(edit, column);
    return edit;
}

QCheckBox& SettingsTab::yesNo(const char* column, const char* caption) {
    QCheckBox& box = adopt(*new QCheckBox(caption), named("CHK", column));
    form.fields.add(box, column);
    return box;
}

RadioGroup& SettingsTab::choice(const char* column, const char* caption, const QStringList& items,
                                const SettingRules& rules) {
    RadioGroup& group = adopt(*new RadioGroup(caption, items, RadioGroup::Across), named("RAD", column));
    form.fields.add(group, column, rules);
    return group;
}

QCheckBox& SettingsTab::yesNo(TflgFLAGEMP flag, const char* name, const char* caption,
                              const char* whenNotSet) {
    QCheckBox& box = adopt(*new QCheckBox(caption), name);
    form.fields.add(box, "FLAG_EMP", flag, {.whenNotSet = whenNotSet});
    return box;
}

RadioGroup& SettingsTab::choice(TflgFLAGEMP flag, const char* name, const char* caption,
                                const QStringList& items, const SettingRules& rules,
                                RadioGroup::Direction direction) {
    RadioGroup& group = adopt(*new RadioGroup(caption, items, direction), name);
    form.fields.add(group, "FLAG_EMP", flag, rules);
    return group;
}

LineEdit& SettingsTab::setting(const char* section, const char* key, const char* name, int length) {
    LineEdit& edit = adopt(*new LineEdit(length), name);
    form.fields.add(edit, IniKey{section, key});
    return edit;
}

QualificationFields SettingsTab::qualification(const char* list, const char* ownWords, const char* column) {
    return {adopt(*new ChoiceBox, list), adopt(*new LineEdit(29), ownWords), column};
}

QString typedIn(const QLineEdit& field) {
    return TznOBRVCL::ISSTREMPTY(field.text()) ? QString() : field.text().trimmed();
}

void SettingsTab::checkTyped(QLineEdit& field, std::function<bool(const QString& text)> check) {
    const auto seen = std::make_shared<QString>();
    form.whenLeft(field, [&field, check = std::move(check), seen] {
        const QString text = typedIn(field);
        return std::exchange(*seen, text) == text || text.isEmpty() || check(text);
    });
}

void SettingsTab::checkCnpjOrCpf(LineEdit& field) {
    field.dropMarks();
    checkTyped(field, [](const QString& number) {
        return TzncnpjieTRATA::CGC_VALIDA(number, tpinfOPCIONAL, msgCOM_MENSAGEM);
    });
}

void SettingsTab::completeAddress(QLineEdit& cep, const AddressFields& fields) {
    QLineEdit &city = *fields.city, &state = *fields.state;
    form.lookUp(cep, PESQUISA_CEPnaINTERNET);
    form.lookUp(city, [&] { ESCOLHE_MUNICIPIO(city, state); });
    checkTyped(cep, [fields](const QString& code) { return VALIDA_PESQUISA_CEP(code, fields); });
    form.whenLeft(city, [&] { return TES_QUALESTADO(city, state, cep.text()); });
}
