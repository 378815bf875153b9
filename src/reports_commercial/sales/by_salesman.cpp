#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/sales/billed_sales.h"
#include "reports_commercial/sales/sales_reports.h"

namespace {

constexpr const char* kValue = "@E 9999,999.99";
constexpr AmountColumn kInstalmentColumns[] = {{1, kValue}, {1, kValue}, {1, "@E 99.99"}, {1, kValue}};
// Notes, instalments, base, commission.
constexpr AmountColumn kTotalColumns[] = {
    {1, "@E 9,999,999.99"}, {18, "@E 9,999,999.99"}, {1, kValue}, {6, "@E 9,999,999.99"}};
constexpr int kInstalmentMargin = 80;

QString shortDate(const QDate& date) {
    return date.isNull() ? "  /  /  " : date.toString("dd/MM/yy");
}

QString salesmanTitle(const QString& code) {
    const Table& salesman = FATURVEN.table;
    return "Vendedor: " + code + " - " +
           (FATURVEN.seek({code}) ? salesman.text("NOMEVEN") +
                                        "-Comissao: " + TRANSF(salesman.number("COMISVEN"), "@E 99.99") + "%"
                                  : "VENDEDOR INEXISTENTE NO CADASTRO");
}

struct TFRMRELVENDASVENDEDOR : Report {
    TFRMRELVENDASVENDEDOR()
        : Report(
              {.routine = "REL_VENDASVENDEDOR",
               .title = "RELATÓRIO DE VENDAS POR VENDEDOR",
               .caption = "Relatórios de Vendas por Vendedor",
               .width = 130,
               .explanation =
                   explainSales({"   Esta função irá emitir um Relatório com as notas emitidas no período",
                                 "selecionado, separadas e totalizadas por vendedor. Em seguida poderão",
                                 "ser selecionados os vendedores desejados."}),
               .waitMessage = "Aguarde. Emitindo o Relatório de Vendas por vendedor...",
               .headings =
                   {"No. do   No.da                                             Valor Total ----- Data ------    Valor da  Base da comissão    Valor da",
                    "Pedido    Nota  Código/Razão Social                           da Nota  Emissão     Vecto     parcela       Valor    %     comissão",
                    "------    ----  -------------------                           -------  -------     -----     -------       -----    -     --------"},
               .tables = salesTables() << &CONTACLI.table << &DMFATURA.TBFATURPAR}) {}

    DateRange& period = dates(rangeOfIssueDays("Data da emissão"));
    DateRange& dueDays =
        dates({"VECTOPAR", "Data Vecto da parcela",
               "DATA DO VENCIMENTO DA PARCELA INICIAL MAIOR QUE DATA FINAL.", "Data do Vecto"});
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);

    void beginPage(const QString& title) {
        beginTitledPage(oPRINT, title);
        showSelection(period, dueDays);
    }

    // A note without an instalment that is due in the range has no line, but counts with its total.
    QList<double> printNote(const Table& note) {
        Totals due;
        for (const TKTBFATURA& instalment :
             FATURPAR_LEITEM(note.integer("NUMEROPED"), note.integer("TOTPARCPED"))) {
            if (instalment.PAR_VECTOPAR.isNull() || !dueDays.contains(instalment.PAR_VECTOPAR)) continue;
            oPRINT.LINHA(1);
            if (due.count == 0)
                oPRINT.COLUNA(0, note.number("NUMEROPED"), "9999999")
                    .COLUNA(1, note.number("NUMNFPED"), "999999")
                    .COLUNA(1, CONTACLI.PESQNOME(note.text("CODCLIPED")), 43)
                    .COLUNA(1, note.number("VALCONTPED"), kValue)
                    .COLUNA(1, shortDate(note.date("DATCONTPED")));
            const double base = commissionBase(instalment);
            oPRINT.COLUNA(due.count == 0 ? 1 : kInstalmentMargin, shortDate(instalment.PAR_VECTOPAR));
            printColumns(
                oPRINT, kInstalmentColumns,
                {instalment.PAR_VALLIQPAR, base, note.number("COMIVENPED"), instalment.PAR_VALCOMIPAR});
            due.add({instalment.PAR_VALLIQPAR, base, instalment.PAR_VALCOMIPAR});
        }
        return {note.number("VALCONTPED"), due[0], due[1], due[2]};
    }

    void list() override {
        SortedRecords notes;
        const bool isRead = forEach(BilledNotes(period), [&](Table& note) {
            if (salesmen.contains(note.text("CODVENPED")))
                notes.add(note, note.evaluate("CODVENPED+CODCLIPED+STR( NUMNFPED, 9 )"));
        });
        if (!isRead) return;
        int salesmenListed = 0;
        GroupBreaks bySalesman({[&](const QString&, const Totals& totals) {
            printColumns(oPRINT.LINHA(2).COLUNA(38, "Total do Vendedor: "), kTotalColumns, totals);
            ++salesmenListed;
        }});
        if (!forEach(notes, [&](const Table& note) {
                if (bySalesman.enter({note.text("CODVENPED")}))
                    beginPage(salesmanTitle(note.text("CODVENPED")));
                bySalesman.add(printNote(note));
            }))
            return;
        end(bySalesman);
        if (salesmenListed > 1) beginPage({});
        oPRINT.LINHA(2)
            .COLUNA(0, "Total de Notas: " + TRANSF(bySalesman.total().count, kCountPicture), 39)
            .COLUNA(0, "Total do Período: ");
        printColumns(oPRINT, kTotalColumns, bySalesman.total());
    }
};

}  // namespace

void REL_VENDASVENDEDOR() {
    TFRMRELVENDASVENDEDOR().run();
}
