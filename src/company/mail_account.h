// The account that mail is sent from. The installation has one, and each company may have its own: both forms
// ask for it in the same fields.
#pragma once

#include "framework/ui/input_controls.h"
#include "framework/ui/setting_fields.h"
#include "platform/ui/form.h"

struct MailAccountFields {
    using Adopt = std::function<void(QWidget& control, const char* name)>;  // into the form
    explicit MailAccountFields(const Adopt& adopt);

    // The settings that the fields stand for. The files of the installation and of the companies have always
    // had different names for the secure port.
    void keepIn(SettingFields& settings, const char* securePortKey);
    void addServer(Panel page);
    // All of it or nothing at all.
    Fault check() const;

    LineEdit &TXTEMAILEMPRESA, &TXTEMAILSUPORTE, &TXTHOSTSMTP, &TXTUSERNAMESMTP, &TXTSENHASMTP;
    TZNGETINTEGER& TXTPORTASMTP;
    ChoiceBox& CMBPROTOCOLOSMTP;
    QCheckBox &CHKSMTPAUTENTICA, &CHKSMTPPORTASEGURA;
};
