#include "billing_tables/form_authorisations.h"

#include "fiscal_books/document_models.h"
#include "framework/codes/dates.h"
#include "framework/registers/register_form.h"
#include "parties/suppliers.h"

namespace {

class TmanLIVROAID : public RegisterRecord {
  public:
    TmanLIVROAID() : RegisterRecord(LIVROAID) {}
    QString& CODIGOAID = text("CODIGOAID");
    QString& NUMAUTAID = text("NUMAUTAID", {.mandatory = "NÚMERO DA AUTORIZAÇÃO (AIDF) NÃO FOI INFORMADO."});
    QString& PERAUTAID = text("PERAUTAID", {.mandatory = "PERÍODO DA AUTORIZAÇÃO NÃO FOI INFORMADO."});
    QString& MUNAUTAID = text("MUNAUTAID");
    QString& ESPECIEAID = text("ESPECIEAID", {.isNeeded = true});
    QString& SERIEAID = text("SERIEAID");
    int& FORINIAID = integer("FORINIAID", {.isNeeded = true});
    int& FORFINAID = integer("FORFINAID", {.isNeeded = true});
    int& NUMVIAAID = integer("NUMVIAAID", {.isNeeded = true});
    QString& OBSAUTAID = text("OBSAUTAID");
    QDate& DATCOMAID = date("DATCOMAID");
    QString& CODFORAID = text("CODFORAID");
    double& VALCOMAID = number("VALCOMAID");

  private:
    bool check(TfmINCALT) override {
        if (!TznDATAS::STRING_TO_BOOLEAN(dtCONSISTE_MES, PERAUTAID, tpinfOBRIGATORIO))
            return refuse(PERAUTAID, "PERÍODO DA AUTORIZAÇÃO INVÁLIDO.");
        if (FORINIAID <= 0) return refuse(FORINIAID, "NÚMERO INICIAL DO FORMULÁRIO NÃO FOI INFORMADO.");
        if (FORFINAID <= 0) return refuse(FORFINAID, "NÚMERO FINAL DO FORMULÁRIO NÃO FOI INFORMADO.");
        if (FORINIAID >= FORFINAID)
            return refuse(FORFINAID, "NÚMERO FINAL DO FORMULÁRIO DEVERÁ SER MAIOR QUE O NÚMERO INICIAL.");
        if (NUMVIAAID == 0) return refuse(NUMVIAAID, "NÚMERO DE VIAS DO FORMULÁRIO NÃO FOI INFORMADO.");
        return VALIDA_MODELOeSERIE(ESPECIEAID, SERIEAID, true) || refuse(ESPECIEAID);
    }
};

class TFRMLIVROAIDINCALT : public RegisterForm {
  public:
    TFRMLIVROAIDINCALT(TmanLIVROAID& batch, TfmINCALT mode) : RegisterForm(batch, mode) {
        LineEdit &model = field(batch.ESPECIEAID), &supplier = field(batch.CODFORAID);
        Panel page = body();
        page.row("Código da AIDF", field(batch.CODIGOAID));
        page.row("Número da Autorização (AIDF)", field(batch.NUMAUTAID));
        page.row("Período da Autorização", masked(batch.PERAUTAID, "99/9999;1; "));
        page.row("Número da Autorização Municipal", field(batch.MUNAUTAID));
        page.row("Modelo Docto", model, "Série Docto", field(batch.SERIEAID));
        page.row("Observações sobre a autorização", field(batch.OBSAUTAID));
        page.group("Formulário")
            .row("Inicial", field(batch.FORINIAID, 7), "Final", field(batch.FORFINAID, 7), "No. Vias",
                 field(batch.NUMVIAAID, 1));
        Panel purchase = page.group("Dados da compra");
        purchase.row("Fornecedor", supplier, nameOf(batch.CODFORAID, CONTAFOR));
        purchase.row("Data", field(batch.DATCOMAID), "Valor (R$)", field(batch.VALCOMAID, 7, 2));
        if (isDisplay()) return;
        lookUp(model, [&model] { SELECIONA_MODELOdoDOCUMENTO(model); });
        CONTAFOR.offerIn(*this, supplier);
    }
};

}  // namespace

const Register LIVROAID{
    .table = DMLIVROS.TBLIVROaid,
    .nameColumn = "OBSAUTAID",
    .notInformed = "CÓDIGO DA AIDF NÃO FOI INFORMADO.",
    .alreadyExists = "INCLUSÃO DE AIDF JÁ EXISTENTE NA TABELA DE AIDFs.",
    .form = openRegisterForm<TmanLIVROAID, TFRMLIVROAIDINCALT>,
    .columns = {{"Código AIDF", "CODIGOAID", 95},
                {"No. da AIDF", "NUMAUTAID", 110},
                {"Período", "PERAUTAID", 85},
                {"Inicial", "FORINIAID", 85},
                {"Final", "FORFINAID", 85},
                {"Obs sobre autorização", "OBSAUTAID", 220}},
    .relatedTables = {&DMCONTAS.TBCONTAFOR},
    .deletionLog = "Exc.: {CODIGOAID}",
};
