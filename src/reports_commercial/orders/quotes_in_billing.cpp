#include "framework/reports/report.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/orders/order_listings.h"
#include "reports_commercial/orders/quote_values.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;

struct TFRMRELCOTBAIXADAS : Report {
    TFRMRELCOTBAIXADAS()
        : Report(
              {.routine = "REL_COTBAIXADAS",
               .title = "LISTAGEM DAS COTAÇÕES EM FATURAMENTO",
               .caption = "Parâmetros para listagem das cotações em faturamento",
               .width = 121,
               .explanation = {"   Esta função irá emitir uma Listagem contendo todas as Cotações",
                               "de Vendas já aprovadas e liberadas para o faturamento.",
                               "   Poderá haver seleção por período em relação a data da aprovação,",
                               "por cliente, ou por vendedor."},
               .waitMessage = "Aguarde. Emitindo a Listagem das Cotações já liberadas para faturamento...",
               .headings =
                   {"No. da       Solicitação    Código do                                                               Valor da     Data da",
                    "Cotação    Data      Hora    Cliente     Razão Social                             Vendedor           Cotação    Aprovação",
                    "-------    ----      ----   ---------    ------------                             --------          --------    ---------"},
               .tables = {&CONTACLI.table, &DMFATURA.TBFATUROPE, &quotes, &FATURVEN.table}}) {}

    DateRange& approval = dates(
        {"DATAPRCTV", "Data da Aprovação", "DATA DA APROVAÇÃO INICIAL MAIOR QUE DATA FINAL.", "Aprovação"});
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENCTV"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLICTV"), CONTACLI);

    bool isSelected() const {
        const QString situation = quotes.text("SITUACTV");
        return (situation == "D" || situation == "F") && approval.contains(quotes.date("DATAPRCTV")) &&
               customers.contains(quotes.text("CODCLICTV")) && salesmen.contains(quotes.text("CODVENCTV"));
    }

    void list() override {
        showSelection(approval, salesmen, customers);
        QuoteValues total;
        forEach(quotes, [&] {
            if (!isSelected()) return;
            oPRINT.LINHA(1)
                .COLUNA(0, quotes.number("NUMCOTCTV"), "@E 999999")
                .COLUNA(2, quotes.date("DATSOLCTV"))
                .COLUNA(2, quotes.text("HORSOLCTV"), 5)
                .COLUNA(3, quotes.text("CODCLICTV"), 10)
                .COLUNA(3, CONTACLI.PESQNOME(quotes.text("CODCLICTV"), sdaSEM_CODIGO), 40)
                .COLUNA(1, quotes.text("CODVENCTV"), 11)
                .COLUNA(1, quotes.number("TOTALCTV"), "@E 999,999,999.99")
                .COLUNA(3, quotes.date("DATAPRCTV"));
            printQuoteRemarks(oPRINT);
            total.add(quotes);
        });
        oPRINT.LINHA(2)
            .COLUNA(57, "Total de Cotações faturadas: " + numberInColumn(total.count, "@E 99,999"))
            .COLUNA(1, total.inReais, "@E 999,999,999.99");
        total.printOtherCurrencies(oPRINT, "@E 999,999,999.99", oPRINT.COLATU);
    }
};

}  // namespace

void REL_COTBAIXADAS() {
    TFRMRELCOTBAIXADAS().run();
}

void printQuoteRemarks(TznPRINT& print) {
    const auto printText = [&](const char* caption, TextType type, int lines) {
        if (lines > 0)
            print.TEXTO_COM_CRLF(
                1, print.COLESQ,
                caption +
                    FATUROPE_LEITEM({quotes.integer("NUMCOTCTV"), type}, lines).join("").left(120).trimmed());
    };
    if (!quotes.isEmpty("CODMOECTV"))
        print.CHARsemCABEC(1, print.COLESQ, "Valores em: " + quotes.text("CODMOECTV"));
    printText("Obs.: ", opeCTV_OBSERVACAOdaEMPRESA, quotes.integer("TOTOBSCTV"));
    printText("Comentário: ", opeCTV_COMENTARIOdoSTATUS, quotes.integer("TOTHISCTV"));
}
