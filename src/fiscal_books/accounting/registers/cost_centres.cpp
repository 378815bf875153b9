#include "fiscal_books/accounting/registers/cost_centres.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "framework/registers/register_form.h"

namespace {

struct TmanCONTBCEN : RegisterRecord {
    TmanCONTBCEN() : RegisterRecord(CONTBCEN) {}
    QString& campCODCEN = text("CODCEN", {.mandatory = "CÓDIGO DO CENTRO DE CUSTO NÃO FOI INFORMADO."});
    QString& campNOMECEN = text("NOMECEN", {.mandatory = "DESCRIÇÃO DO CENTRO NÃO FOI INFORMADA."});
};

struct TFRMCONTBCENINCALT : RegisterForm {
    TFRMCONTBCENINCALT(TmanCONTBCEN& centre, TfmINCALT mode) : RegisterForm(centre, mode) {
        body().row("Centro de Custo", field(centre.campCODCEN));
        body().row("Descrição do Centro de Custo", field(centre.campNOMECEN));
    }
};

Register::Use useInEntries(const char* column, const QString& side) {
    return {DMCTGERAL.TBCONTBLXX,
            {column},
            "CENTRO DE CUSTO DE " + side +
                " AINDA UTILIZADO EM LANÇAMENTO CONTÁBIL. NÃO PODE SER EXCLUÍDO.\r\nLançamento: {CHAVELAN}"};
}

// Entries would go on having it.
const char* const kNamed = "CENTRO DE CUSTO UTILIZADO EM: {}.\r\nNÃO PODE SER EXCLUÍDO.";

}  // namespace

const Register CONTBCEN{
    .table = DMCTGERAL.TBCONTBCEN,
    .nameColumn = "NOMECEN",
    .notInformed = "CENTRO DE CUSTO NÃO FOI INFORMADO.",
    .notFound = "CENTRO DE CUSTO INFORMADO INEXISTENTE NA TABELA DE CENTRO DE CUSTO: %1",
    .alreadyExists = "INCLUSÃO DE CENTRO DE CUSTO JÁ EXISTENTE NA TABELA DE CENTRO DE CUSTO.",
    .right = 69,
    .form = openRegisterForm<TmanCONTBCEN, TFRMCONTBCENINCALT>,
    .columns = {{"Código", "CODCEN", 70}, {"Descrição do centro", "NOMECEN", 350}},
    .criteria = {{"Centro de Custo", "CODCEN"}, {"Descrição do Centro", "NOMECEN"}},
    .usedBy =
        {{DMCTGERAL.TBCONTBRAT,
          {"CODCEN"},
          "CENTRO DE CUSTO COM RATEIO AINDA DEFINIDO. NÃO PODE SER EXCLUÍDO.\r\nConta do Rateio: {CONTARAT}"},
         useInEntries("CODCENCRE", "CRÉDITO"),
         useInEntries("CODCENDEB", "DÉBITO"),
         {DMCTGERAL.TBCONTBDET, {"CENDEBDET"}, kNamed},
         {DMCTGERAL.TBCONTBDET, {"CENCREDET"}, kNamed},
         {DMCONTAS.TBCONTACLI, {"CENCUSCLI"}, kNamed},
         {DMCONTAS.TBCONTAFOR, {"CENCUSFOR"}, kNamed},
         {DMCONTAS.TBCONTATCC, {"CENCUSTCC"}, kNamed}},
    .deletionQuestion = "Confirma EXCLUSÃO do Centro de custo ? ",
    .deletionLog = "C.Custo: {CODCEN}",
};

QString CONTBCEN_PESQNOME(const QString& code, TsdaGERAL output) {
    if (!CONTABILIDADEehLOCAL()) return code;
    const OpenTables opened(CONTBCEN.table);
    return opened ? CONTBCEN.PESQNOME(code, output) : code;
}
