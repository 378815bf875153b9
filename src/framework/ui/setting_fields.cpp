#include "framework/ui/setting_fields.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QMetaProperty>

#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

static const QString KDATA = "dd/MM/yyyy";  // a date as the text of its column

bool refuseField(Form& form, QWidget& field, const QString& message) {
    APRESENTA_KMENS(message, form.windowTitle());
    form.showField(field);
    return false;
}

// A check box has two codes as well.
static QString codeOf(bool isChecked, const SettingRules& rules) {
    return rules.codes.value(isChecked, isChecked ? "S" : "N");
}

static void showText(QWidget& control, const QString& text, const SettingRules& rules) {
    if (auto* button = qobject_cast<QAbstractButton*>(&control)) {
        const QString on = codeOf(true, rules);
        button->setChecked((text == on || text == codeOf(false, rules) ? text : rules.whenNotSet) == on);
    } else if (!rules.codes.isEmpty()) {
        const int index = int(rules.codes.indexOf(rules.codes.contains(text) ? text : rules.whenNotSet));
        if (auto* group = qobject_cast<RadioGroup*>(&control)) group->setIndex(index);
        if (auto* list = qobject_cast<QComboBox*>(&control)) list->setCurrentIndex(index);
    } else {
        const QMetaProperty property = control.metaObject()->userProperty();
        if (property.typeId() == QMetaType::QString) {
            property.write(&control, text.isEmpty() ? rules.whenNotSet : text);
        } else if (property.typeId() == QMetaType::QDate) {
            property.write(&control, QDate::fromString(text, KDATA));
        } else {
            const double number = text.toDouble();
            property.write(&control, number != 0 ? number : rules.whenNotSet.toDouble());
        }
    }
}

// Whole numbers fill a width with zeros in front.
static QString textOf(const QWidget& control, const SettingRules& rules, int width) {
    if (auto* button = qobject_cast<const QAbstractButton*>(&control))
        return codeOf(button->isChecked(), rules);
    if (auto* group = qobject_cast<const RadioGroup*>(&control)) return rules.codes.value(group->index());
    if (auto* list = qobject_cast<const QComboBox*>(&control)) return rules.codes.value(list->currentIndex());
    const QVariant value = control.metaObject()->userProperty().read(&control);
    const auto* masked = qobject_cast<const MaskedEdit*>(&control);
    if (masked && masked->isBlank() && value.typeId() == QMetaType::QString) return {};  // its marks alone
    if (value.typeId() == QMetaType::QDate) return value.toDate().toString(KDATA);
    if (value.typeId() != QMetaType::Int || width == 0) return value.toString();
    return TznOBRVCL::INTtoSTR_ZEROS(value.toInt(), width);
}

QString SettingFields::read(const Setting& setting) const {
    if (setting.column.isEmpty()) return TiniTRATA(m_file).LEITURA_INI(setting.key.section, setting.key.key);
    const QString text = m_record.text(setting.column);
    return setting.flag ? flagOf(text, setting.flag) : text;
}

bool SettingFields::write(const Setting& setting, const QString& text) {
    const auto& [section, key] = setting.key;
    if (setting.column.isEmpty()) return TiniTRATA(m_file).GRAVACAO_INI(section, key, text);
    if (setting.flag)
        m_record.set(setting.column, withFlag(m_record.text(setting.column), setting.flag, text));
    else
        m_record.set(setting.column, QVariant(text));
    return true;
}

void SettingFields::show() {
    for (Setting& setting : m_settings) {
        setting.stored = read(setting);
        showText(*setting.control, setting.stored, setting.rules);
        setting.shown = textOf(*setting.control, setting.rules, flagWidth(setting.flag));
    }
    m_isShown = true;
}

bool SettingFields::store() {
    if (!m_isShown) return true;
    const bool isPartOfAnEdit = m_record.isEditing();
    if (!isPartOfAnEdit && !LOCK_REG(m_record)) return false;
    bool isWritten = true;
    for (const Setting& setting : m_settings) {
        const QString text = textOf(*setting.control, setting.rules, flagWidth(setting.flag));
        const bool isOthers = text == setting.shown && read(setting) != setting.stored;
        if (!isOthers) isWritten = isWritten && write(setting, text);
    }
    if (!isPartOfAnEdit) m_record.post();
    return isWritten;
}
