// Controls that show settings, each with the place where its value is kept: a column of an installation
// record, a switch of a packed column, or a key of a settings file. A form names the place where it lays the
// control out:
//
//   page.row("Prazo em dias", m_fields.add(TXTPERDEVINS, "PERDEVINS"));
//   page.add(m_fields.add(CHKEMPTEMVEN, "FLAG_FAT", flg16EMPTEMVEN));  // "S" or "N"
//   page.add(m_fields.add(CHKPAGZEBRADA, "FLAG_INS", flg29PAGZEBRADA, {.whenNotSet = "S"}));
//   page.add(m_fields.add(RADBASCALVEN, "FLAG_FAT", flg12BASCALVEN, {{"B", "P"}, "P"}));
//   page.row("Server:", m_fields.add(TXTMSSERVER, IniKey{"CONEXAO", "MS_SERVER"}));
//   ...
//   m_fields.show();
//   ...
//   if (!m_fields.store()) return false;
#pragma once

#include <QStringList>
#include <vector>

#include "framework/state/ini.h"
#include "framework/tables/packed_flags.h"

class Form;
class QWidget;

// What a check of a form has against a field; without a message everything is fine.
struct Fault {
    Fault() = default;
    Fault(QWidget& faulty, const QString& text) : message(text), field(&faulty) {}
    explicit operator bool() const { return !message.isEmpty(); }
    QString message;
    QWidget* field = nullptr;
};

// Shows what is wrong and brings the field to the front, with the cursor in it. Always false.
bool refuseField(Form& form, QWidget& field, const QString& message);

struct IniKey {
    QString section, key;
};

struct SettingRules {
    QStringList codes = {};   // of the items of a choice, in their order; of a check box: off, on
    QString whenNotSet = {};  // what a value stands for that was never set, or is none of the codes
};

class SettingFields {
  public:
    SettingFields(Table& record, TiniARQUIVOS file) : m_record(record), m_file(file) {}

    QWidget& add(QWidget& control, const char* column, const SettingRules& rules = {}) {
        return add({&control, column, 0, {}, rules});
    }
    template <class Flag>
    requires std::is_enum_v<Flag> QWidget& add(QWidget& control, const char* column, Flag flag,
                                               const SettingRules& rules = {}) {
        return add({&control, column, int(flag), {}, rules});
    }
    QWidget& add(QWidget& control, const IniKey& key, const SettingRules& rules = {}) {
        return add({&control, {}, 0, key, rules});
    }

    // The record is open.
    void show();
    bool isShown() const { return m_isShown; }

    // Writes everything back under one lock. What was never shown stays as it is; so does what another
    // station has changed meanwhile, unless the user has changed it too. False, after the user was told: the
    // record is in use, or the file can't be written. A record that is being changed already takes the values
    // along, and its editor posts it.
    [[nodiscard]] bool store();

  private:
    struct Setting {
        QWidget* control;
        QString column;
        int flag;
        IniKey key;
        SettingRules rules;
        QString stored = {},
                shown = {};  // when the form opened: the value, and how the control gives it back
    };
    QWidget& add(const Setting& setting) {
        m_settings.push_back(setting);
        return *setting.control;
    }
    QString read(const Setting& setting) const;
    bool write(const Setting& setting, const QString& text);

    Table& m_record;
    TiniARQUIVOS m_file;
    std::vector<Setting> m_settings;
    bool m_isShown = false;
};
