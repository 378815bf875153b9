#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_codes.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/settlement.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "framework/state/other_modules.h"
#include "framework/state/state.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/billed_sales.h"

namespace {

constexpr const char* kLarge = "@E 999,999,999,999.99";
constexpr AmountColumn kColumns[] = {{2, kLarge}, {3, kMoneyPicture}, {3, kLarge}};

// The net value, interest and fine, and what is due, if it is paid on the working day.
QList<double> amountsOf(const Table& title) {
    TmanCONTACOM commitment;
    commitment.campPRELIQCOM = znGERAL.DATADIA;
    commitment.campVALMULCZ = title.number("VALMULCZ");
    commitment.campJURTITCZ = title.number("JURTITCZ");
    commitment.campVALLIQCZ = title.number("VALLIQCZ");
    const SettlementValue due = commitment.CALCULA_VALORdaLIQUIDACAO(title.date("VECTOCOM"));
    return {commitment.campVALLIQCZ, due.vtTOTJURCZCalculado + due.vtTOTMULTACalculado,
            due.vtVALTOTCZCalculado};
}

struct TFRMR03VENPAGPEN : Report {
    TFRMR03VENPAGPEN()
        : Report(
              {.routine = "VEN_RECTOSPENDENTES",
               .title = "RECEBIMENTOS PENDENTES POR VENDEDOR",
               .caption = "Recebimentos Pendentes por Vendedor",
               .width = 130,
               .explanation = {"   Esta função irá emitir um relatório a partir do Cadastro de",
                               "Compromissos, apresentando todos os recebimentos pendentes, em ",
                               "aberto, separados pelo código do vendedor. Poderá ser total,",
                               "considerando todos os vendedores ou parcial, com a seleção dos",
                               "mesmos, através de um intervalo a ser solicitado em seguida.",
                               "   Os recebimentos também poderão ser selecionados, independente",
                               "dos vendedores, através de um intervalo de datas pela data prevista",
                               "de liquidação. Se esta não for informada, serão considerados todos",
                               "os recebimentos ainda não liquidados."},
               .waitMessage = "Aguarde. Imprimindo o Relatório de Recebimentos pendentes por Vendedor...",
               .headings =
                   {"Cliente      Referência         Emissão    Vecto          Valor Líquido     Juros/atraso         Valor devido   Obs.:",
                    "-------      ----------         -------    -----          -------------     ------------         ------------   -----"},
               .tables = {&DMCONTAS.TBCONTACOM, &CONTACLI.table, &FATURVEN.table}}) {}

    DateRange& period =
        dates({"PRELIQCOM", "Data Prevista Liquidação",
               "DATA PREVISTA DE LIQUIDAÇÃO INICIAL MAIOR QUE DATA FINAL.", "Prevista liquidação"});
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENCOM"), FATURVEN);
    RadioGroup& RADLISTACLIENTE =
        choice("RADLISTACLIENTE", "Cadastro de clientes", {"Lista dados do cliente", "Não lista cliente"});

    GroupBreaks groups{{[this](const QString& salesman, const Totals& totals) {
                            printTotal(2, "Total do Vendedor " + salesman + ": ", totals);
                        },
                        [this](const QString& customer, const Totals& totals) {
                            if (totals.count > 1)
                                printTotal(1, "Total do Cliente " + customer + ": ", totals);
                        }}};
    QString customerHeaded;

    int exec() override { return TznADM::VERIFICA_INTEGRACAOcomMODULO(znCONTAS) ? Report::exec() : Rejected; }

    bool isSelected(const Table& title) const {
        return title.text("SITUACOM") == "A" && title.text("TIPOCOMCOM") == "R" && isListedHere(title) &&
               !title.isEmpty("CODVENCOM") && salesmen.contains(title.text("CODVENCOM")) &&
               period.contains(title.date("PRELIQCOM"));
    }

    void printTotal(int lines, const QString& caption, const Totals& totals) {
        oPRINT.LINHA(lines).COLUNA(0, caption, 44).COLUNA(0, numberInColumn(totals.count, "@E 99,999") + " ");
        printColumns(oPRINT, kColumns, totals);
    }

    void printCustomer(const QString& code) {
        if (std::exchange(customerHeaded, code) == code || !CONTACLI.seek({code})) return;
        const Table& customer = CONTACLI.table;
        const QString heading = customer.text("RAZSOCCLI") + " / " + customer.text("NOMECONCLI") + " / " +
                                customer.text("CIDADECLI") + " / Tel: " + customer.text("TELEFOCLI");
        oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ, heading);
        oPRINT.LINHA(1);
    }

    void printTitle(const Table& title) {
        const QString salesman = title.text("CODVENCOM"), customer = title.text("CLIFORCOM");
        if (groups.enter({salesman, customer})) {
            if (groups.begins(0)) {
                beginTitledPage(oPRINT, "Vendedor: " + FATURVEN.PESQNOME(salesman));
                showSelection(period);
            }
            oPRINT.LINHA(1);
        }
        if (RADLISTACLIENTE.index() == 0) printCustomer(customer);
        const QList<double> amounts = amountsOf(title);
        oPRINT.LINHA(1)
            .COLUNA(0, customer, 10)
            .COLUNA(3, title.text("REFECOM"), 15)
            .COLUNA(2, title.date("DATCONTCOM"))
            .COLUNA(1, title.date("VECTOCOM"));
        printColumns(oPRINT, kColumns, amounts);
        const Delay delay = delayOf(title);
        oPRINT.COLUNA(3, CONTACOM_TRATRFLAGCO(delay.isLate ? "S" : "N", delay.days));
        groups.add(amounts);
    }

    void list() override {
        Table& titles = DMCONTAS.TBCONTACOM;
        SortedRecords pending;
        forEach(titles, [&] {
            if (isSelected(titles))
                pending.add(titles, titles.evaluate("CODVENCOM+CLIFORCOM+DTOS(VECTOCOM)+REFECOM"));
        });
        if (!forEach(pending, [this](const Table& title) { printTitle(title); })) return;
        end(groups);
        beginTitledPage(oPRINT, "TOTAL GERAL DAS PENDÊNCIAS");
        oPRINT.TITESQ_MONTA_GERAL("Vendedor", salesmen.from, salesmen.to);
        oPRINT.TITESQ_MONTA_GERAL("Data prevista liquidação", period.from, period.to);
        printTotal(2, "Total Geral: ", groups.total());
    }
};

}  // namespace

void VEN_RECTOSPENDENTES() {
    TFRMR03VENPAGPEN().run();
}
