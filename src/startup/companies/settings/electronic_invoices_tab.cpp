#include <QSpinBox>

#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

// The CNPJ or CPF that may obtain the company's XML, in one column.
enum class Obtainer {
    first = flagAt(1, 14),
    second = flagAt(15, 14),
    third = flagAt(29, 14),
    fourth = flagAt(43, 14),
    fifth = flagAt(57, 14)
};

struct ElectronicInvoicesTab : SettingsTab {
    const SettingRules environments =
        rulesOf(TznADM::NFe_TRAMBNFeXEMP, trambzunoCODIGOZUNOtoNUMERICO, trambzunoNUMERICOtoCODIGOZUNO, 3);
    RadioGroup& RADNFEmAMBIENTE =
        choice(flg08NFEmAMBIENTE, "RADNFEmAMBIENTE", "Ambiente SEFAZ",
               {"Não se aplica", "Homologação", "Produção"}, environments, RadioGroup::Across);
    RadioGroup& RADNFEsAMBIENTE =
        choice(flg19NFEsAMBIENTE, "RADNFEsAMBIENTE", "Ambiente Serviço",
               {"Não se aplica", "Homologação", "Produção"}, environments, RadioGroup::Across);
    RadioGroup& RADNFEmVERSAO =
        choice(flg14NFEmVERSAO, "RADNFEmVERSAO", "LayOut da NFeM", {"Versão 3.10", "Versão 4.00"},
               {.codes = {"3", "4"}, .whenNotSet = "3"}, RadioGroup::Across);
    std::vector<LineEdit*> obtainers;

    explicit ElectronicInvoicesTab(SettingsForm& owner) : SettingsTab(owner) {
        form.RADNFEmAMBIENTE = &RADNFEmAMBIENTE;
        RADNFEmVERSAO.setEnabled(false);
        auto& UPDNUMVIASDANFE = adopt(*new QSpinBox, "TXTNUMVIASDANFE");
        UPDNUMVIASDANFE.setRange(1, 9);
        form.fields.add(UPDNUMVIASDANFE, "FLAG_EMP", flg17NUMVIASDANFE, {.whenNotSet = "1"});
        auto& CHKIMPHRSAIDA = adopt(*new QCheckBox("Imprime Hora da Saida no DANFE ?"), "CHKIMPHRSAIDA");
        form.fields.add(CHKIMPHRSAIDA, IniKey{"INSTEMPRESA", "IMPRIMEHORA"}, {.whenNotSet = "N"});

        Panel page = form.body().tab("&NF-eletrônica");
        Panel danfe = page.group("Impressão do DANFE");
        danfe.row("Formato",
                  choice(flg09TPIMPDANFE, "RADTPIMPDANFE", "", {"Retrato", "Paisagem"},
                         rulesOf(EMP_TRTPIMPDANFE, trtpdanfeCODIGOtoNUMERICO, trtpdanfeNUMERICOtoCODIGO, 2),
                         RadioGroup::Across),
                  "No. de Vias", UPDNUMVIASDANFE, CHKIMPHRSAIDA);

        auto [left, right] = page.columns<2>();
        Panel products = left.group("Parâmetros para Nota Fiscal Eletrônica de Produtos - NFeM");
        products.row("No. do Lote XML: ", number("NUMLOTNFEI", 6), "[último utilizado]");
        products.add(RADNFEmAMBIENTE);
        products.add(RADNFEmVERSAO);
        Panel services = right.group("Parâmetros para Nota Fiscal Eletrônica de Serviços - NFeS");
        services.row("No. do Lote XML: ", number("NUMLOTRPSI", 6), "[último utilizado]");
        services.add(RADNFEsAMBIENTE);
        services.add(choice(flg22NFEsVERSAO, "RADNFEsVERSAO", "LayOut da NFeS", {"Versão 001", "Versão 002"},
                            {.codes = {"1", "2"}, .whenNotSet = "2"}, RadioGroup::Across));
        page.row("URL do WebService para acesso da Prefeitura",
                 setting("INSTEMPRESA", "URLdeSERVICO", "TXTURLdaPREFEITURA", 200));

        Panel allowed =
            page.group("Autorizados a obter XML da empresa - Informar o CNPJ ou o CPF autorizado:");
        for (const auto& [place, name] :
             std::initializer_list<std::pair<Obtainer, const char*>>{{Obtainer::first, "TXTOBTERXML1"},
                                                                     {Obtainer::second, "TXTOBTERXML2"},
                                                                     {Obtainer::third, "TXTOBTERXML3"},
                                                                     {Obtainer::fourth, "TXTOBTERXML4"},
                                                                     {Obtainer::fifth, "TXTOBTERXML5"}}) {
            LineEdit& obtainer = adopt(*new LineEdit(14), name);
            form.fields.add(obtainer, "AUTOBTEXML", place);
            obtainers.push_back(&obtainer);
            checkCnpjOrCpf(obtainer);
        }
        allowed.row("1o.:", *obtainers[0], "2o.:", *obtainers[1], "3o.:", *obtainers[2],
                    "4o.:", *obtainers[3], "5o.:", *obtainers[4]);
        page.add(
            yesNo(flg12BACKUPZUNO, "CHKBACKUPZUNO", "Empresa utiliza serviço de BackUp da Zuno Software ?"));
    }

    Fault check() override {
        const auto turnsOn = [this](const RadioGroup& environment, TflgFLAGEMP stored) {
            const QString chosen = environments.codes.value(environment.index());
            return chosen != "N" && chosen != ABREFLAG(stored);
        };
        if (turnsOn(RADNFEmAMBIENTE, flg08NFEmAMBIENTE) && !form.CHKTEMMATEMP->isChecked()) {
            return {RADNFEmAMBIENTE,
                    "EMPRESA NÃO TEM NOTA FISCAL DE PRODUTO. NÃO PODE ALTERAR O AMBIENTE SEFAZ."};
        }
        if (turnsOn(RADNFEsAMBIENTE, flg19NFEsAMBIENTE) && !form.CHKTEMSEREMP->isChecked()) {
            return {RADNFEsAMBIENTE,
                    "EMPRESA NÃO TEM NOTA FISCAL DE SERVIÇO. NÃO PODE ALTERAR O AMBIENTE DE SERVIÇO."};
        }
        for (size_t i = 0; i < obtainers.size(); ++i) {
            if (!TzncnpjieTRATA::CGC_VALIDA(obtainers[i]->text(), tpinfOPCIONAL, msgSEM_MENSAGEM))
                return {*obtainers[i], KMENS_GERAL + QString(" - %1o. Autorizado").arg(i + 1)};
        }
        return {};
    }
};

}  // namespace

void addElectronicInvoicesTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<ElectronicInvoicesTab>(form));
}
