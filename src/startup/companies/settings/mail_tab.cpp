#include "company/mail_account.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

struct MailTab : SettingsTab {
    MailAccountFields account{[this](QWidget& control, const char* name) { adopt(control, name); }};

    explicit MailTab(SettingsForm& owner) : SettingsTab(owner) {
        account.keepIn(form.fields, "SMTPAPTSEGURA");
        Panel page = form.body().tab("&E-mail");
        page.row("E-mail da Empresa [Remetente/único]", account.TXTEMAILEMPRESA);
        page.row("E-mail de Suporte da Empresa", account.TXTEMAILSUPORTE);
        page.row("", "(somente para as ocorrências geradas pelo Sistema)");
        account.addServer(page);
        for (
            const char* hint :
            {"[ Tecle F6 para copiar os dados do E-mail Geral do Sistema Zuno ]",
             "Essa definição de E-mail da empresa  irá prevalecer caso haja uma definição de E-mail Geral na Instalação do Sistema."})
            page.add(*new QLabel(hint));
        form.onKey(account.TXTEMAILEMPRESA, Qt::Key_F6, [this] { copyGeneralSettings(); });
    }

    void copyGeneralSettings() {
        SettingFields general{DMARQUIVOS.TBEMPREINS, iniZUNOINST};
        account.keepIn(general, "SMTPPTSEGURA");
        general.show();
    }

    Fault check() override { return account.check(); }
};

}  // namespace

void addMailTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<MailTab>(form));
}
