// PIS, COFINS and CSLL, which are withheld from each instalment.

#include "finance/registers/bank_accounts.h"
#include "framework/tables/table_groups.h"
#include "orders/order_scan.h"
#include "orders/record/order_instalments.h"
#include "orders/usual_ranges.h"
#include "platform/files/ansi_text.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/withholding/withholding_reports.h"

using namespace fiscalReports;

namespace {

constexpr const char* kTax = "@E 9,999,999.99";
const AmountColumns kColumns = {{0}, {1}, {1}, {1, kTax}, {1}, {1, kTax}, {1}, {1, kTax}, {2}};

QList<double> columnsOf(const TKTBFATURA& part) {
    return {part.PAR_VALLIQPAR,
            part.PAR_VALTOTPAR,
            part.PAR_VALBASPIS,
            part.PAR_VRETPISPAR,
            part.PAR_VALBASFIN,
            part.PAR_VRETFINPAR,
            part.PAR_VALBASCSO,
            part.PAR_VRETCSOPAR,
            part.PAR_VRETPISPAR + part.PAR_VRETFINPAR + part.PAR_VRETCSOPAR};
}

struct CustomerInstalments {
    TmanCONTAAFI customer;
    Totals withheld, free;
};

struct TFRMRELRETENCAOPISFINCSO : Report {
    TFRMRELRETENCAOPISFINCSO()
        : Report(
              {.routine = "REL_RETENCAOPISFINCSO",
               .title = "FATURAMENTO - RELATÓRIO MENSAL DE RETENÇÃO DO PIS/COFINS/CSLL",
               .caption = "Parâmetros para o Relatório de Retenção do Pis/Cofins/Csll",
               .width = 129,
               .explanation = {"   Esta função irá emitir um Relatório considerando as Notas com vecto",
                               "ou emissão no período selecionado, sem as canceladas.",
                               "   Somente serão listados os Clientes com PIS/COFINS/CSLL retido,",
                               "calculado pelo sistema.",
                               "   Quando o período exigir, o Cadastro Histórico de Pedidos será lido",
                               "junto com o Cadastro de Pedidos."},
               .waitMessage = "Aguarde. Emitindo o Relatório de Retenção do PIS/COFINS/CSLL...",
               .headings =
                   {"      Total da       Valor do   ---------- PIS ----------   --------- COFINS --------   ---------- CSLL ---------        Total da",
                    "       Parcela        Serviço   Base cálculo     Retenção   Base cálculo     Retenção   Base cálculo     Retenção        Retenção",
                    "       --------       -------   ------------     --------   ------------     --------   ------------     --------        --------"},
               .tables = FATURPED_ARQUIVOS()
                         << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &DMFATURA.TBFATURPAR}) {}

    DateRange& period = dates(rangeOfDays("DATAGER", "Data para seleção", {}));
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    RadioGroup& RADDATASELECAO =
        choice("RADDATASELECAO", "Seleção por", {"Data Emissão da nota", "Data de Vecto da Fatura"});

    CustomersOfNotes customersOfNotes;
    QMap<QByteArray, CustomerInstalments> customers;

    bool isByIssue() const { return RADDATASELECAO.index() == 0; }

    void add(const Table& note) {
        if (REL_NAOeBASEFATURAMENTO(note) || !isOfAccount(note, TXTCODCCCPED)) return;
        TmanCONTAAFI of;
        for (const TKTBFATURA& part :
             FATURPAR_LEITEM(note.integer("NUMEROPED"), note.integer("TOTPARCPED"))) {
            if (!isByIssue() && !period.contains(part.PAR_VECTOPAR)) continue;
            if (of.campCLIFORAFI.isEmpty()) of = customersOfNotes.of(note);
            CustomerInstalments& customer =
                customers[files::toAnsi(note.rawText("CODCLIPED") + of.campCGCCPFAFI)];
            customer.customer = of;
            const QList<double> amounts = columnsOf(part);
            (amounts.last() != 0 ? customer.withheld : customer.free).add(amounts);
        }
    }

    void printTotal(const char* caption, const Totals& totals) {
        printColumns(oPRINT.LINHA(2).COLUNA(0, caption).LINHA(1), kColumns, totals);
    }

    void list() override {
        oPRINT.TITESQ_MONTA_GERAL(isByIssue() ? "Data emissão da Nota" : "Data do vencimento", period.from,
                                  period.to);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        // A note that is in the history already may still have instalments due.
        OrdersOfPeriod orders =
            isByIssue() ? OrdersOfPeriod(period.from, within("DATCONTPED", period)) : OrdersOfPeriod(QDate());
        if (!forEach(orders, [this](const Table& note) { add(note); })) return;
        Totals withheld, free;
        const auto print = [&](const CustomerInstalments& customer) {
            withheld += customer.withheld;
            free += customer.free;
            if (customer.withheld.count == 0) return;
            printCustomerAndCnpj(oPRINT.LINHA(1), customer.customer);
            printColumns(oPRINT.LINHA(1), kColumns, customer.withheld);
        };
        if (!forEach(customers, print)) return;
        printTotal("Total COM RETENÇÃO do período: ", withheld);
        if (free.count > 0) {
            printTotal("Total SEM RETENÇÃO do período: ", free);
            printTotal("Total GERAL do período: ", free += withheld);
        }
        // No note has such a balance; the line belongs to the report's layout.
        oPRINT.LINHA(2).COLUNA(0, "Total do SALDO DE RETENÇÃO (Taxa de administração) do período: ");
        printColumns(oPRINT.LINHA(1), {{30}, {1, kTax}, {1}, {1, kTax}, {30}}, Totals());
    }
};

}  // namespace

void REL_RETENCAOPISFINCSO() {
    TFRMRELRETENCAOPISFINCSO().run();
}
