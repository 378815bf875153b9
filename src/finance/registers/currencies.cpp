#include "finance/registers/currencies.h"

#include "finance/registers/uses.h"
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"

namespace {

Table& currencies = DMCONTAS.TBCONTAMOE;

QString kindOfQuotations() {
    return isQuotedMonthly() ? "Mensal" : "Diária";
}

struct TmanCONTAMOE : RegisterRecord {
    TmanCONTAMOE() : RegisterRecord(CONTAMOE) {}
    QString& campCODMOE = text("CODMOE");
    QString& campNOMEMOE = text("NOMEMOE", {.mandatory = "NOME DA MOEDA NÃO FOI INFORMADO."});
    QString& campTIPOMOE = text("TIPOMOE", {.whenNew = "D"});
};

struct TFRMCONTAMOEINCALT : RegisterForm {
    TFRMCONTAMOEINCALT(TmanCONTAMOE& currency, TfmINCALT mode) : RegisterForm(currency, mode) {
        body().row("Código da Moeda", field(currency.campCODMOE));
        body().row("Nome da Moeda", field(currency.campNOMEMOE));
        body().row("Cotação", choice(currency.campTIPOMOE, {}, {{"D", "Diária"}, {"M", "Mensal"}}));
    }
};

void printCurrency(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, currencies.text("CODMOE"), 5)
        .COLUNA(2, currencies.text("NOMEMOE"), 40)
        .COLUNA(2, kindOfQuotations());
}

}  // namespace

const Register CONTAMOE{
    .table = currencies,
    .nameColumn = "NOMEMOE",
    .notInformed = "CÓDIGO DA MOEDA NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DA MOEDA INEXISTENTE NA TABELA DE MOEDAS: %1",
    .alreadyExists = "INCLUSÃO DE MOEDA JÁ EXISTENTE NA TABELA DE MOEDAS.",
    .right = 129,
    .form = openRegisterForm<TmanCONTAMOE, TFRMCONTAMOEINCALT>,
    .columns = {{"Moeda", "CODMOE", 70},
                {"Tipo", "TIPOMOE", 70, [](GridCell& cell) { cell.text = kindOfQuotations(); }},
                {"Nome da Moeda", "NOMEMOE", 350}},
    .criteria = {{"Código da Moeda", "CODMOE"}, {"Nome da Moeda", "NOMEMOE"}},
    .usedBy = usesInCommitmentsAnd("CODMOECOM", {useIn(DMCONTAS.TBCONTACOT, "CODMOE")}),
    .showsFirstUseOnly = true,
    .deletionLog = "Moeda: {CODMOE}",
    .listing = {.title = "TABELA DE MOEDAS",
                .explanation = {"   Esta função irá emitir uma listagem contendo todas as moedas",
                                "que já foram informadas ao sistema."},
                .headings = {"Moeda  Nome da Moeda                             Cotação",
                             "-----  -------------                             -------"},
                .record = printCurrency,
                .total = "Total de Moedas listadas: "},
};

bool isQuotedMonthly() {
    return currencies.text("TIPOMOE") == u"M";
}
