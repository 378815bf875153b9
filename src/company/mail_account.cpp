#include "company/mail_account.h"

#include "framework/net/mail_settings.h"

template <class Control>
static Control& adopted(const MailAccountFields::Adopt& adopt, const char* name, Control* control) {
    adopt(*control, name);
    return *control;
}

MailAccountFields::MailAccountFields(const Adopt& adopt)
    : TXTEMAILEMPRESA(adopted(adopt, "TXTEMAILEMPRESA", new LineEdit(60))),
      TXTEMAILSUPORTE(adopted(adopt, "TXTEMAILSUPORTE", new LineEdit(60))),
      TXTHOSTSMTP(adopted(adopt, "TXTHOSTSMTP", new LineEdit(60))),
      TXTUSERNAMESMTP(adopted(adopt, "TXTUSERNAMESMTP", new LineEdit(60))),
      TXTSENHASMTP(adopted(adopt, "TXTSENHASMTP", new LineEdit(60))),
      TXTPORTASMTP(adopted(adopt, "TXTPORTASMTP", new TZNGETINTEGER(5))),
      CMBPROTOCOLOSMTP(adopted(adopt, "CMBPROTOCOLOSMTP", new ChoiceBox({"0 - SSL", "1 - TLS"}))),
      CHKSMTPAUTENTICA(
          adopted(adopt, "CHKSMTPAUTENTICA", new QCheckBox("Servidor SMTP requer autenticação ?"))),
      CHKSMTPPORTASEGURA(
          adopted(adopt, "CHKSMTPPORTASEGURA", new QCheckBox("Servidor SMTP utiliza Porta Segura ?"))) {
    TXTSENHASMTP.setEchoMode(QLineEdit::Password);
}

void MailAccountFields::keepIn(SettingFields& settings, const char* securePortKey) {
    const auto key = [](const char* name) { return IniKey{"SERVIDOREMAIL", name}; };
    settings.add(TXTEMAILEMPRESA, key("EMAILEMPRESA"));
    settings.add(TXTEMAILSUPORTE, key("EMAILSUPORTE"));
    settings.add(TXTHOSTSMTP, key("HOST"));
    settings.add(TXTUSERNAMESMTP, key("USERNAME"));
    settings.add(TXTSENHASMTP, key("PASSWORD"));
    settings.add(TXTPORTASMTP, key("PORTASMTP"));
    settings.add(CMBPROTOCOLOSMTP, key("SMTPPROTOCOLO"), {.codes = {"0", "1"}, .whenNotSet = "0"});
    settings.add(CHKSMTPAUTENTICA, key("SMTPAUTENTICA"), {.whenNotSet = "S"});
    settings.add(CHKSMTPPORTASEGURA, key(securePortKey));
}

void MailAccountFields::addServer(Panel page) {
    Panel server = page.group("Servidor SMTP");
    server.row("Host - Endereço do Servidor SMTP", TXTHOSTSMTP);
    server.row("UserName - Nome do usuário", TXTUSERNAMESMTP);
    server.row("Senha", TXTSENHASMTP);
    server.row("Porta SMTP", TXTPORTASMTP, "Protocolo da Porta Segura", CMBPROTOCOLOSMTP);
    server.row("", CHKSMTPAUTENTICA);
    server.row("", CHKSMTPPORTASEGURA);
}

Fault MailAccountFields::check() const {
    const auto isBlank = [](const LineEdit& field) { return field.text().trimmed().isEmpty(); };
    if (isBlank(TXTEMAILEMPRESA) && isBlank(TXTHOSTSMTP) && isBlank(TXTUSERNAMESMTP) && isBlank(TXTSENHASMTP))
        return {};
    if (isBlank(TXTEMAILEMPRESA))
        return {TXTEMAILEMPRESA, "NÃO FOI INFORMADO O E-MAIL DA EMPRESA (REMETENTE)."};
    for (LineEdit* address : {&TXTEMAILEMPRESA, &TXTEMAILSUPORTE})
        if (!VALIDA_CAMPOdeEMAIL(address->text(), tpinfOPCIONAL)) return {*address, KMENS_GERAL};
    if (isBlank(TXTHOSTSMTP)) return {TXTHOSTSMTP, "NÃO FOI INFORMADO O HOST - ENDEREÇO DO SERVIDOR SMTP."};
    if (TXTPORTASMTP.ASINTEGER() == 0) return {TXTPORTASMTP, "NÃO FOI INFORMADA PORTA DO SERVIDOR SMTP."};
    if (!CHKSMTPAUTENTICA.isChecked()) return {};
    if (isBlank(TXTUSERNAMESMTP))
        return {TXTUSERNAMESMTP, "NÃO FOI INFORMADO O USER NAME PARA LOGIN NO SERVIDOR SMTP."};
    if (isBlank(TXTSENHASMTP))
        return {TXTSENHASMTP, "NÃO FOI INFORMADA A SENHA PARA LOGIN NO SERVIDOR SMTP."};
    return {};
}
