#include "framework/net/mail_settings.h"
#include "startup/companies/form/company_tab.h"

namespace {

constexpr const char* section = "SERVIDOREMAIL";

struct MailTab : CompanyTab {
    LineEdit& TXTEMAILEMPRESA = setting(section, "EMAILEMPRESA", "TXTEMAILEMPRESA");
    LineEdit& TXTEMAILSUPORTE = setting(section, "EMAILSUPORTE", "TXTEMAILSUPORTE");
    LineEdit& TXTHOSTSMTP = setting(section, "HOST", "TXTHOSTSMTP");
    LineEdit& TXTUSERNAMESMTP = setting(section, "USERNAME", "TXTUSERNAMESMTP");
    LineEdit& TXTSENHASMTP = setting(section, "PASSWORD", "TXTSENHASMTP");
    TZNGETINTEGER& TXTPORTASMTP = adopt(*new TZNGETINTEGER(5), "TXTPORTASMTP");
    QCheckBox& CHKSMTPAUTENTICA =
        adopt(*new QCheckBox("Servidor SMTP requer autenticação ?"), "CHKSMTPAUTENTICA");
    QCheckBox& CHKSMTPPORTASEGURA =
        adopt(*new QCheckBox("Servidor SMTP utiliza Porta Segura ?"), "CHKSMTPPORTASEGURA");
    ChoiceBox& CMBPROTOCOLOSMTP =
        adopt(*new ChoiceBox(QStringList{"0 - SSL", "1 - TLS"}), "CMBPROTOCOLOSMTP");

    explicit MailTab(CompanyForm& owner) : CompanyTab(owner) {
        // The secure port has another key here than in the installation's settings.
        form.fields.add(TXTPORTASMTP, IniKey{section, "PORTASMTP"}, {.whenNotSet = "0"});
        form.fields.add(CHKSMTPAUTENTICA, IniKey{section, "SMTPAUTENTICA"}, {.whenNotSet = "S"});
        form.fields.add(CHKSMTPPORTASEGURA, IniKey{section, "SMTPAPTSEGURA"}, {.whenNotSet = "N"});
        form.fields.add(CMBPROTOCOLOSMTP, IniKey{section, "SMTPPROTOCOLO"},
                        {.codes = {"0", "1"}, .whenNotSet = "0"});
        TXTSENHASMTP.setEchoMode(QLineEdit::Password);

        Panel page = form.body().tab("&E-mail");
        page.row("E-mail da Empresa [Remetente/único]", TXTEMAILEMPRESA);
        page.row("E-mail de Suporte da Empresa", TXTEMAILSUPORTE);
        page.row("", *new QLabel("(somente para as ocorrências geradas pelo Sistema)"));
        Panel server = page.group("Servidor SMTP");
        server.row("Host - Endereço do Servidor SMTP", TXTHOSTSMTP);
        server.row("UserName - Nome do usuário", TXTUSERNAMESMTP);
        server.row("Senha", TXTSENHASMTP);
        server.row("Porta SMTP", TXTPORTASMTP, "Protocolo da Porta Segura", CMBPROTOCOLOSMTP);
        server.row("", CHKSMTPAUTENTICA);
        server.row("", CHKSMTPPORTASEGURA);
        for (const char* hint : {"[ Tecle F6 para copiar os dados do E-mail Geral do Sistema Zuno ]",
                                 "Essa definição de E-mail da empresa  irá prevalecer caso haja uma "
                                 "definição de E-mail Geral na "
                                 "Instalação do Sistema."})
            page.add(*new QLabel(hint));
        form.onKey(TXTEMAILEMPRESA, Qt::Key_F6, [this] { copyGeneralSettings(); });
    }

    void copyGeneralSettings() {
        TiniTRATA general(iniZUNOINST);
        const auto read = [&](const char* key, const char* missing = "") {
            return general.LEITURA_INI(section, key, missing);
        };
        TXTEMAILEMPRESA.setText(read("EMAILEMPRESA"));
        TXTEMAILSUPORTE.setText(read("EMAILSUPORTE"));
        TXTHOSTSMTP.setText(read("HOST"));
        TXTPORTASMTP.SetASINTEGER(read("PORTASMTP", "0").toInt());
        TXTUSERNAMESMTP.setText(read("USERNAME"));
        TXTSENHASMTP.setText(read("PASSWORD"));
        CHKSMTPAUTENTICA.setChecked(read("SMTPAUTENTICA", "S") == "S");
        CHKSMTPPORTASEGURA.setChecked(read("SMTPPTSEGURA", "N") == "S");
        CMBPROTOCOLOSMTP.setCurrentIndex(read("SMTPPROTOCOLO", "0").toInt());
    }

    Fault check() override {
        const auto isBlank = [](const LineEdit& field) { return field.text().trimmed().isEmpty(); };
        if (isBlank(TXTEMAILEMPRESA) && isBlank(TXTHOSTSMTP) && isBlank(TXTUSERNAMESMTP) &&
            isBlank(TXTSENHASMTP))
            return {};
        if (isBlank(TXTEMAILEMPRESA))
            return {TXTEMAILEMPRESA, "NÃO FOI INFORMADO O E-MAIL DA EMPRESA (REMETENTE)."};
        for (LineEdit* address : {&TXTEMAILEMPRESA, &TXTEMAILSUPORTE})
            if (!VALIDA_CAMPOdeEMAIL(address->text(), tpinfOPCIONAL)) return {*address, KMENS_GERAL};
        if (isBlank(TXTHOSTSMTP))
            return {TXTHOSTSMTP, "NÃO FOI INFORMADO O HOST - ENDEREÇO DO SERVIDOR SMTP."};
        if (TXTPORTASMTP.ASINTEGER() == 0) return {TXTPORTASMTP, "NÃO FOI INFORMADA PORTA DO SERVIDOR SMTP."};
        if (CHKSMTPAUTENTICA.isChecked() && isBlank(TXTUSERNAMESMTP))
            return {TXTUSERNAMESMTP, "NÃO FOI INFORMADO O USER NAME PARA LOGIN NO SERVIDOR SMTP."};
        if (CHKSMTPAUTENTICA.isChecked() && isBlank(TXTSENHASMTP))
            return {TXTSENHASMTP, "NÃO FOI INFORMADA A SENHA PARA LOGIN NO SERVIDOR SMTP."};
        return {};
    }
};

}  // namespace

void addMailTab(CompanyForm& form, CompanyTabs& tabs) {
    tabs.push_back(std::make_unique<MailTab>(form));
}
