#include "startup/companies/settings/settings_tab.h"

namespace {

constexpr const char* section = "SERVIDORFTP";

struct FtpTab : SettingsTab {
    LineEdit& TXTHOSTFTP = setting(section, "HOSTFTP", "TXTHOSTFTP");
    LineEdit& TXTUSERNAMEFTP = setting(section, "USERNAMEFTP", "TXTUSERNAMEFTP");
    LineEdit& TXTSENHAFTP = setting(section, "PASSWORDFTP", "TXTSENHAFTP");
    TZNGETINTEGER& TXTPORTAFTP = adopt(*new TZNGETINTEGER(5), "TXTPORTAFTP");
    LineEdit& TXTHOMEPGFTP = setting(section, "HOMEPGFTP", "TXTHOMEPGFTP");
    LineEdit& TXTPASTAFTP = setting(section, "PASTAFTP", "TXTPASTAFTP");

    explicit FtpTab(SettingsForm& owner) : SettingsTab(owner) {
        form.fields.add(TXTPORTAFTP, IniKey{section, "PORTAFTP"}, {.whenNotSet = "0"});
        TXTSENHAFTP.setEchoMode(QLineEdit::Password);
        Panel page = form.body().tab("FTP");
        page.row("Host - Endereço do Servidor FTP", TXTHOSTFTP);
        page.row("UserName - Nome do usuário", TXTUSERNAMEFTP);
        page.row("Senha", TXTSENHAFTP);
        page.row("Porta FTP", TXTPORTAFTP);
        page.row("Home Page para apresentação ao usuário", TXTHOMEPGFTP);
        page.row("Pasta a ser utilizada no Servidor FTP", TXTPASTAFTP);
    }

    // All of them or none.
    Fault check() override {
        const auto isBlank = [](const LineEdit* field) { return field->text().trimmed().isEmpty(); };
        const std::pair<LineEdit*, const char*> needed[] = {
            {&TXTHOMEPGFTP, "NÃO FOI INFORMADO A HOME PAGE PARA APRESENTAÇÃO AO USUÁRIO DO SERVIDOR FTP."},
            {&TXTHOSTFTP, "NÃO FOI INFORMADO O HOST - ENDEREÇO DO SERVIDOR FTP."},
            {&TXTPASTAFTP, "NÃO FOI INFORMADA A PASTA A SER UTILIZADA NO SERVIDOR FTP."},
            {&TXTUSERNAMEFTP, "NÃO FOI INFORMADO O USER NAME PARA LOGIN NO SERVIDOR FTP."},
            {&TXTSENHAFTP, "NÃO FOI INFORMADA A SENHA PARA LOGIN NO SERVIDOR FTP."}};
        if (std::all_of(std::begin(needed), std::end(needed),
                        [&](const auto& n) { return isBlank(n.first); }))
            return {};
        for (const auto& [field, message] : needed) {
            if (field == &TXTUSERNAMEFTP && TXTPORTAFTP.ASINTEGER() == 0)
                return {TXTPORTAFTP, "NÃO FOI INFORMADA PORTA DO SERVIDOR FTP."};
            if (isBlank(field)) return {*field, message};
        }
        return {};
    }
};

}  // namespace

void addFtpTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<FtpTab>(form));
}
