#include "framework/state/session_end.h"
#include "framework/ui/messages.h"
#include "startup/companies/company_code.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

struct GeneralTab : SettingsTab {
    LineEdit& TXTCODEMPINS = text("CODEMPINS", 2);
    MaskedEdit& TXTCODEANINS = masked("CODEANINS", "999999999999;1; ");
    LineEdit& TXTLOCALBACK = text("LOCALBACK", 50);
    TZNGETINTEGER& TXTDIASBACK = number("DIASBACK", 2);
    Button& BTNOPENDIR = adopt(*new Button("Escolhe...", "folder-open"), "BTNOPENDIR");

    explicit GeneralTab(SettingsForm& owner) : SettingsTab(owner) {
        Panel page = form.body().tab("&Geral");
        page.row("Código da Empresa :", TXTCODEMPINS);
        Panel backup = page.group("Dados para BackUp");
        backup.row("Local do BackUp  ( Drive e a pasta completa ) :", TXTLOCALBACK, BTNOPENDIR);
        backup.row("Período para cobrança do BackUp : ", TXTDIASBACK, "[em dias]");
        page.group("Código de barras - Padrão EAN13").row("Código do fabricante", TXTCODEANINS);
        Panel rules = page.group("Regras da empresa");
        const auto yesNoRow = [&](TflgFLAGEMP flag, const char* name, const char* caption) {
            rules.add(yesNo(flag, name, caption));
        };
        yesNoRow(flg01VALICNPJCLI, "CHKVALICNPJCLI", "CNPJ do cliente - Valida duplicidade no Cadastro ?");
        yesNoRow(flg02VALICNPJFOR, "CHKVALICNPJFOR", "CNPJ do fornecedor - Valida duplicidade no Cadastro ?");
        yesNoRow(flg10CODTCCOBR, "CHKCODTCCOBR", "Código de Apropriação é Obrigatório para a Empresa ?");
        yesNoRow(flg20CODPRJOBR, "CHKCODPRJOBR", "Código de Projeto é Obrigatório para a Empresa ?");
        yesNoRow(flg23NOMEdeFANINS, "CHKNOMEdeFANINS",
                 "Utiliza Nome da Fantasia da empresa nos Relatórios ?");
        yesNoRow(flg15DATCONTOBR, "CHKDATCONTOBR",
                 "Data da Emissão do documento (contábil) é Obrigatória para a Empresa ?");
        for (QWidget* field : {(QWidget*)&TXTCODEMPINS, (QWidget*)&TXTLOCALBACK, (QWidget*)&TXTDIASBACK})
            setMandatory(*field);
        QObject::connect(&BTNOPENDIR, &QPushButton::clicked, &form, [this] {
            const QString folder =
                DIALOGO_ESCOLHER_DIRETORIO(TXTLOCALBACK.text(), "Selecione um diretório para o Backup");
            if (!folder.isEmpty()) TXTLOCALBACK.setText(folder.left(50));
        });
    }

    // A drive alone is completed; "A:" stands for a disk that is put in.
    void show() override {
        const QString folder = TXTLOCALBACK.text().trimmed();
        if (folder.isEmpty()) TXTLOCALBACK.setText("A:");
        if (folder.size() == 1) TXTLOCALBACK.setText(folder + ":");
    }

    Fault check() override {
        const QString code = TXTCODEMPINS.text().trimmed(), maker = typedIn(TXTCODEANINS);
        if (code.isEmpty()) return {TXTCODEMPINS, "CÓDIGO DA EMPRESA NÃO FOI INFORMADO."};
        if (code.size() != 2)
            return {TXTCODEMPINS, "CÓDIGO DA EMPRESA PRECISA TER 2 DÍGITOS OU 2 CARACTERES."};
        if (code == "ZZ") {
            return {
                TXTCODEMPINS,
                "CÓDIGO DA EMPRESA NÃO PODERÁ SER \"ZZ\" QUE É UTILIZADO COMO CURINGA PARA INDICAR \"TODAS AS EMPRESAS\"."};
        }
        if (const QString other = companyWithSameCode(code); !other.isEmpty()) {
            return {
                TXTCODEMPINS,
                "CÓDIGO DA EMPRESA JÁ É DE OUTRA, QUE UTILIZA ALGUNS DOS MESMOS ARQUIVOS. INFORME OUTRO CÓDIGO.\r\nEmpresa: " +
                    other};
        }
        if (!maker.isEmpty() && maker.size() != 12) {
            return {TXTCODEANINS,
                    "CÓDIGO DO FABRICANTE EAN PARA O CÓDIGO DE BARRAS SE INFORMADO PRECISA TER 12 DÍGITOS."};
        }
        if (!maker.isEmpty() && maker[0] != '2' && maker[0] != '7') {
            return {
                TXTCODEANINS,
                "CÓDIGO DO FABRICANTE EAN PARA O CÓDIGO DE BARRAS SE INFORMADO PRECISA COMEÇAR COM \"2\" OU \"7\"."};
        }
        if (!INS_LOCALBACKKMENS(TXTLOCALBACK.text().trimmed())) return {TXTLOCALBACK, KMENS_GERAL};
        if (TXTDIASBACK.ASINTEGER() == 0) {
            return {
                TXTDIASBACK,
                "PERÍODO DE COBRANÇA DO BACKUP (EM DIAS) NÃO FOI INFORMADO.\r\nSE A EMPRESA NÃO FOR TIRAR BACKUP INFORME \"99\""};
        }
        return {};
    }
};

}  // namespace

void addGeneralTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<GeneralTab>(form));
}
