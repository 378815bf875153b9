#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "startup/companies/settings/settings_tab.h"

namespace {

struct TaxesTab : SettingsTab {
    RadioGroup& RADTIPOEMPICM =
        choice("TIPOEMPICM", "Empresa Contribuinte de ICMS ?", {"Não", "Mensal", "Decendial"},
               rulesOf(TznADM::ADM_TRTIPOEMPICM, trgerCODIGOtoNUMERICO, trgerNUMERICOtoCODIGO, 3));
    RadioGroup& RADTIPOEMPIPI =
        choice("TIPOEMPIPI", "Empresa Contribuinte de IPI ? ", {"Não", "Mensal", "Decendial", "Quinzenal"},
               rulesOf(TznADM::ADM_TRTIPOEMPIPI, saiipiCODIGOZUNOtoNUMERICO, saiipiNUMERICOtoCODIGOZUNO, 4));
    // Whose regime was never set is in the Simples for its notes and taxes.
    RadioGroup& RADTIPOEMPSIM =
        choice("TIPOEMPSIM", "Empresa no Simples Nacional ?", {"Não", "Micro", "Pequena"},
               {.codes = {"N", "M", "P"}, .whenNotSet = "M"});
    RadioGroup& RADTIPOEMPSER =
        choice("TIPOEMPSER", "Empresa Prestadora de Serviços ?", {"Não", "Modelo 51", "Modelo 53"},
               rulesOf(TznADM::ADM_TRTIPOEMPSER, trgerCODIGOtoNUMERICO, trgerNUMERICOtoCODIGO, 3));
    RadioGroup& RADPERPRESUM = choice(
        "PERPRESUM", "Periodicidade do IRPJ/CSLL", {"Anual", "Trimestral"},
        rulesOf(TznADM::ADM_TRPERPRESUM, trperpreCODIGOZUNOtoNUMERICO, trperpreNUMERICOtoCODIGOZUNO, 2));
    RadioGroup& RADTEMSUBTRI = choice("TEMSUBTRI", "Substituto tributário ?", {"Sim", "Não"},
                                      {.codes = {"S", "N"}, .whenNotSet = "S"});

    explicit TaxesTab(SettingsForm& owner) : SettingsTab(owner) {
        Panel page = form.body().tab("&Fiscal");
        auto [left, right] = page.columns<2>();
        left.add(RADTIPOEMPICM);
        right.add(RADTIPOEMPIPI);
        left.add(RADTIPOEMPSIM);
        right.add(RADTIPOEMPSER);
        left.add(RADPERPRESUM);
        right.add(RADTEMSUBTRI);

        auto [belowLeft, belowRight] = page.columns<2>();
        belowLeft.group("Empresa Isenta de Retenção do")
            .row(yesNo("EMPISEPIS", "PIS ?"), yesNo("EMPISEFIN", "COFINS ?"), yesNo("EMPISECSO", "CSLL ?"),
                 yesNo("EMPISEISS", "ISS ?"));
        belowLeft.group("Limite").row("Enquadramento IRPJ (R$)", amount("LIMENQIRJ", 11));
        belowRight.group("Apuração do Custo Unitário do Estoque (Entrada)")
            .row(yesNo(flg18SUBICMENTR, "CHKSUBICMENTR", "Subtrae o ICMS ?"),
                 yesNo(flg21SOMIPIENTR, "CHKSOMIPIENTR", "Soma o IPI ?", "S"));
        Panel rates = belowRight.group("Alíquotas para cálculos de impostos");
        rates.cells("CSLL", amount("ALIQCSOCAL", 2), "Simples", amount("ALIQSIMCAL", 2));
        rates.cells("PIS", amount("ALIQPISCAL", 2), "COFINS", amount("ALIQFINCAL", 2));

        page.add(choice(flg25EMPESCRELEV, "RADEMPESCRELEV",
                        "Indicador Produção em escala relevante (Convênio ICMS 52/2017)",
                        {"Não de aplica", "em escala Relevante", "em escala NÃO relevante"},
                        rulesOf(EMP_TREMPESCRELEV, trgerCODIGOtoNUMERICO, trgerNUMERICOtoCODIGO, 3),
                        RadioGroup::Across));
        page.add(yesNo(flg24CESTehOBRIG, "CHKCESTehOBRIG",
                       "Código Especificador da S.T. (CEST) é obrigatório para a empresa ?"));
    }

    // Who sells no goods has no IPI, also where that was never set.
    void show() override {
        if (RADTIPOEMPICM.index() == 0 && DMARQUIVOS.TBEMPREINS.isEmpty("TIPOEMPIPI"))
            RADTIPOEMPIPI.setIndex(0);
    }

    Fault check() override {
        if (!TzncnpjieTRATA::SUFRAMA_VALIDA(form.TXTINSSUFEMP->text(), tpinfOPCIONAL, msgSEM_MENSAGEM))
            return {*form.TXTINSSUFEMP, KMENS_GERAL};
        const bool noGoods = RADTIPOEMPICM.index() == 0, noIpi = RADTIPOEMPIPI.index() == 0;
        if (noGoods && !noIpi) return {RADTIPOEMPICM, "EMPRESA NÃO PODE TER IPI SEM SER COMÉRCIO (ICMS)."};
        if (noGoods && noIpi && RADTIPOEMPSER.index() == 0)
            return {RADTIPOEMPICM, "NÃO PODE CADASTRAR UMA EMPRESA SEM COMÉRCIO, IPI E SERVIÇO."};
        return {};
    }
};

}  // namespace

void addTaxesTab(SettingsForm& form, SettingsTabs& tabs) {
    tabs.push_back(std::make_unique<TaxesTab>(form));
}
