#include "billing_tables/services/month_report.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/usual_ranges.h"
#include "parties/areas.h"
#include "platform/files/ansi_text.h"
#include "reports_fiscal/note_columns.h"
#include "reports_fiscal/services/service_reports.h"

using namespace fiscalReports;

namespace {

const AmountColumns kColumns = {{0}, {3}, {3}};
constexpr const char *kSection = "GRAVACAOSERVICOS", *kOnlyDivergent = "LISTASODIVERG";

struct CustomerMonth {
    QString code;
    double TPREVISTO = 0, TFATURADO = 0;
};

struct TFRMRELDIVERGENCIASFATURAMENTO : ServicesOfAMonth {
    TFRMRELDIVERGENCIASFATURAMENTO()
        : ServicesOfAMonth(
              {.routine = "REL_DIVERGENCIASFATURAMENTO",
               .title = "RELATÓRIO DE DIVEREGÊNCIAS DO FATURAMENTO",
               .caption = "Emissão do Relatório de Divergências do Faturamento",
               .width = 122,
               .explanation = {"   Esta função irá confrontar as Notas fiscais do último faturamento",
                               "de contratos (realizado) com os Serviços hoje cadastrados para os",
                               "Clientes (previsto).", "   Clientes inativos não são considerados."},
               .waitMessage = "Aguarde. Emitindo o relatório de divergências do faturamento...",
               .headings =
                   {"Cliente    Grupo      Area       Razão Social                             Total Previsto   Total Faturado        Diferença",
                    "-------    -----      ----       ------------                             --------------   --------------        ---------"},
               .tables = tablesOfServices()}) {
        CHKLISTASODIVERGENTES.setChecked(settings.LEITURA_INI(kSection, kOnlyDivergent) == "S");
    }

    TextRange& areas = codes(rangeOfAreas(), CONTAARE);
    QCheckBox& CHKLISTASODIVERGENTES =
        option("CHKLISTASODIVERGENTES", "Lista somente os Clientes divergentes ?");

    TiniTRATA settings{iniFATURAINI};
    QMap<QByteArray, CustomerMonth> customers;
    Totals totals;

    bool isInAreas(const QString& code) const {
        return areas.isOpen() || (CONTACLI.seek({code}) && areas.contains(customer.text("CODARECLI")));
    }

    CustomerMonth& monthOf(const QString& code) {
        CustomerMonth& found = customers[files::toAnsi(code)];
        found.code = code;
        return found;
    }

    void printCustomer(const CustomerMonth& row) {
        const QList<double> amounts = {row.TPREVISTO, row.TFATURADO,
                                       FLOAT_ROUND(row.TFATURADO - row.TPREVISTO, 2)};
        totals.add(amounts);
        if (amounts.last() == 0 && CHKLISTASODIVERGENTES.isChecked()) return;
        const bool isKnown = CONTACLI.seek({row.code});
        oPRINT.LINHA(1)
            .COLUNA(0, row.code, 10)
            .COLUNA(1, isKnown ? customer.text("GRUPOCLI") : "", 10)
            .COLUNA(1, isKnown ? customer.text("CODARECLI") : "", 10)
            .COLUNA(1, CONTACLI.PESQNOME(row.code, sdaSEM_CODIGO), 40)
            .COLUNA(0, " ");
        printColumns(oPRINT, kColumns, amounts);
    }

    void list() override {
        showSelection("Mês Referência: " + month(), areas);
        forEach(services, [this] {
            if (isOfBilledCustomer() && isInAreas(services.text("CODCLICON")) &&
                SELECIONA_SERVICOparaFATURAMENTO({.month = month()}))
                monthOf(services.text("CODCLICON")).TPREVISTO += billOfService(month());
        });
        // A month may be billed on any day.
        const bool isRead = forEach(OrdersOfPeriod(QDate()), [this](const Table& order) {
            if (order.text("MESREFFAT") == month() && order.text("SITUAPED") == "S" &&
                order.text("EMITENFPED") == "S" && isInAreas(order.text("CODCLIPED")))
                monthOf(order.text("CODCLIPED")).TFATURADO += order.number("VALCONTPED");
        });
        if (isRead && forEach(customers, [this](const CustomerMonth& row) { printCustomer(row); }))
            printColumns(oPRINT.LINHA(2).COLUNA(61, "Total Geral: "), kColumns, totals);
    }

    void whenPrinted() override {
        settings.GRAVACAO_INI(kSection, kOnlyDivergent, CHKLISTASODIVERGENTES.isChecked() ? "S" : "N");
    }
};

}  // namespace

void REL_DIVERGENCIASFATURAMENTO() {
    TFRMRELDIVERGENCIASFATURAMENTO().run();
}
