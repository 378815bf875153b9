#include "platform/ui/form.h"
#include "platform/ui/text_grid.h"
#include "support/ui/test_user.h"

namespace {

// One of the big forms in small: every kind of control, groups, columns and cells.
class CompanyForm : public Form {
  public:
    CompanyForm() {
        setWindowTitle("Instalação da Empresa (válido para todos os módulos somente para esta empresa)");
        makeIdentification(body().tab("&Identificação"));
        makeTaxes(body().tab("&Fiscal"));
        makeForms(body().tab("F&ormulário"));
        for (const char* title :
             {"&Registro", "Responsáveis", "&NF-eletrônica", "&E-mail", "Contador", "FTP"})
            body().tab(title).row("Nada");
        setMandatory(TXTRAZAOSOC);
        setMandatory(TXTCGCINS);
        lookUp(TXTCEPINS, [] {});
        lookUp(TXTCIDADEINS, [] {});
        TXTESTADOINS.setReadOnly(true);
        TXTESTADOINS.setText("SP");
        TXTRAZAOSOC.setText("COMERCIAL BOA VISTA DE AUTO PEÇAS LTDA");
        TXTCEPINS.setText("04567000");
        LBLCIDADE.setText("3550308 - SÃO PAULO");
        GRDPARCELAS.setRows({{"1", "10/01/2027", "1.250,00"}, {"2", "10/02/2027", "1.250,00"}});
        GRDPARCELAS.setMostRows(12);
    }

    CONTROL(LineEdit, TXTRAZAOSOC, 50);
    CONTROL(LineEdit, TXTNOMEFANINS, 50);
    CONTROL(LineEdit, TXTENDEREINS, 40);
    CONTROL(LineEdit, TXTNUMEROINS, 20);
    CONTROL(LineEdit, TXTCOMPLEINS, 20);
    CONTROL(MaskedEdit, TXTCEPINS, "!99999-999;1; ");
    CONTROL(LineEdit, TXTBAIRROINS, 25);
    CONTROL(LineEdit, TXTCIDADEINS, 25);
    CONTROL(LineEdit, TXTESTADOINS, 2);
    CONTROL(QLabel, LBLCIDADE);
    CONTROL(LineEdit, TXTCGCINS, 14);
    CONTROL(LineEdit, TXTINSCRINS, 16);
    CONTROL(LineEdit, TXTTELEMPINS, 20);
    CONTROL(LineEdit, TXTFAXINS, 20);
    CONTROL(Button, BTNCARIMCGC, "Carimbo do CNPJ", "document-print");
    CONTROL(MemoEdit, TXTOBS, 4);

    CONTROL(RadioGroup, RADTIPOEMPICM, "Empresa Contribuinte de ICMS ?", {"Não", "Mensal", "Decendial"});
    CONTROL(RadioGroup, RADTIPOEMPSIM, "Empresa no Simples Nacional ?", {"Não", "Micro", "Pequena"});
    CONTROL(RadioGroup, RADTIPOEMPIPI, "Empresa Contribuinte de IPI ? ",
            {"Não", "Mensal", "Decendial", "Quinzenal"});
    CONTROL(RadioGroup, RADTEMSUBTRI, "Substituto tributário ?", {"Sim", "Não"}, RadioGroup::Across);
    CONTROL(QCheckBox, CHKEMPISEPIS, "PIS ?");
    CONTROL(QCheckBox, CHKEMPISEFIN, "COFINS ?");
    CONTROL(QCheckBox, CHKEMPISECSO, "CSLL ?");
    CONTROL(QCheckBox, CHKEMPISEISS, "ISS ?");
    CONTROL(MaskedEdit, TXTALIQCSOCAL, "!999;1; ");
    CONTROL(MaskedEdit, TXTALIQPISCAL, "!999;1; ");
    CONTROL(ChoiceBox, CMBPROTOCOLO, {"0 - SSL", "1 - TLS"});
    CONTROL(QCheckBox, CHKCESTehOBRIG, "Código Especificador da S.T. (CEST) é obrigatório para a empresa ?");

    CONTROL(LineEdit, TXTMODNFNEMP, 5);
    CONTROL(LineEdit, TXTSERNFNEMP, 3);
    CONTROL(MaskedEdit, TXTNUMNFNEMP, "!999999;1; ");
    CONTROL(LineEdit, TXTMODRPSEMP, 5);
    CONTROL(LineEdit, TXTSERRPSEMP, 3);
    CONTROL(MaskedEdit, TXTNUMRPSEMP, "!999999;1; ");
    CONTROL(TextGrid, GRDPARCELAS,
            {{"Parcela", 60, 2}, {"Vencimento", 100, 10}, {"Valor (R$)", 110, 12, true, Qt::AlignRight}});

  private:
    void makeIdentification(Panel page) {
        page.row("Razão Social da Empresa", TXTRAZAOSOC);
        page.row("Nome de Fantasia da Empresa", TXTNOMEFANINS);
        page.row("Logradouro", TXTENDEREINS, "Número", TXTNUMEROINS);
        page.row("Complemento", TXTCOMPLEINS, "Bairro da Empresa", TXTBAIRROINS, "Cep", TXTCEPINS);
        page.row("Município", TXTCIDADEINS, "Estado", TXTESTADOINS, LBLCIDADE);
        auto [left, right] = page.columns<2>();
        auto documents = left.group("Documentos");
        documents.row("CNPJ", TXTCGCINS, BTNCARIMCGC);
        documents.row("Inscrição Estadual", TXTINSCRINS);
        auto phones = right.group("Telefones");
        phones.row("Telefone da empresa", TXTTELEMPINS);
        phones.row("Fax da empresa", TXTFAXINS);
        page.group("Observações").add(TXTOBS);
    }

    void makeTaxes(Panel page) {
        auto [first, second, third] = page.columns<3>();
        first.add(RADTIPOEMPICM);
        second.add(RADTIPOEMPSIM);
        third.add(RADTIPOEMPIPI);
        page.group("Empresa Isenta de Retenção do")
            .row(CHKEMPISEPIS, CHKEMPISEFIN, CHKEMPISECSO, CHKEMPISEISS);
        auto [rates, others] = page.columns<2>();
        auto group = rates.group("Alíquotas para cálculos de impostos");
        group.row("CSLL", TXTALIQCSOCAL, "%");
        group.row("PIS", TXTALIQPISCAL, "%");
        others.add(RADTEMSUBTRI);
        others.row("Protocolo", CMBPROTOCOLO);
        page.row(CHKCESTehOBRIG);
    }

    void makeForms(Panel page) {
        auto models = page.group("Modelo do documento e formulários");
        models.headings("", "Modelo documento:", "Série documento:", "Formulário Inicial:");
        models.cells("N.F. de Produto", TXTMODNFNEMP, TXTSERNFNEMP, TXTNUMNFNEMP);
        models.cells("N.F. de Serviço", TXTMODRPSEMP, TXTSERRPSEMP, TXTNUMRPSEMP);
        page.group("Parcelas").add(GRDPARCELAS);
    }
};

}  // namespace

TEST(Layout, DemoOfAllControls) {
    TestUser user;
    CompanyForm form;
    user.inForm("CompanyForm", [&] {
        user.picture("company-1");
        user.showTab("Fiscal");
        user.picture("company-2");
        user.showTab("Formulário");
        user.picture("company-3");
        user.press("BTNCANCELA");
    });
    form.exec();
}
