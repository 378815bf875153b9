#include "billing_tables/services/month_report.h"
#include "framework/reports/amount_columns.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/usual_ranges.h"
#include "parties/areas.h"
#include "parties/customers.h"
#include "reports_commercial/services/service_listings.h"
#include "reports_commercial/services/service_scan.h"

namespace {

constexpr int kCustomerWidth = 73, kCompanyWidth = 15;

struct Forecast {
    QString customer, group, area, name;
    Totals byCompany = {};
};

struct TFRMRELPREVISAOARECEBER : ServicesOfAMonth {
    TFRMRELPREVISAOARECEBER()
        : ServicesOfAMonth(
              {.routine = "REL_PREVISAOARECEBER",
               .title = "RELATÓRIO DE PREVISÃO A RECEBER - SERVIÇOS",
               .caption = "Emissão do Relatório de Previsão a Receber",
               .explanation = {"   Esta função irá emitir uma previsão dos valores a receber,",
                               "considerando somente os serviços cadastrados para os clientes,",
                               "com os totais por empresa.",
                               "   Os clientes inativos não serão considerados."},
               .waitMessage = "Aguarde. Emitindo a previsão do contas a receber por cliente...",
               .headings = {SIS_LEFTF("Cliente    Grupo      Area       Razão Social", kCustomerWidth),
                            SIS_LEFTF("-------    -----      ----       ------------", kCustomerWidth)},
               .tables = contractedServiceTables()}) {}

    TextRange& areas = codes(rangeOfAreas(), CONTAARE);

    QStringList companies;  // one column each, in the order in which they were met

    Forecast forecastOfCustomer() {
        Forecast forecast{customer.text("CODIGOCLI"), customer.text("GRUPOCLI"), customer.text("CODARECLI"),
                          customer.text("RAZSOCCLI")};
        walkServicesOf(forecast.customer, [&](const Table& service) {
            if (service.text("DIAVECTO") == "99" || !isChargedIn(month())) return;
            const QString company = service.isEmpty("CODEMPSER") ? "--" : service.text("CODEMPSER");
            if (!companies.contains(company)) companies << company;
            QList<double> amounts(companies.indexOf(company), 0.0);
            forecast.byCompany.add(amounts << billOfService(month()));
        });
        return forecast;
    }

    QList<Forecast> gather() {
        QList<Forecast> forecasts;
        forEach(CONTACLI.table, [&] {
            if (!areas.contains(customer.text("CODARECLI")) || !isCustomerBilled()) return;
            if (const Forecast forecast = forecastOfCustomer(); forecast.byCompany.count > 0)
                forecasts << forecast;
        });
        return forecasts;
    }

    void list() override {
        showSelection(areas, "Mês Referência: " + month());
        const QList<Forecast> forecasts = gather();
        oPRINT.QTDCOLUNAS = kCustomerWidth + kCompanyWidth * int(companies.size());
        for (const QString& company : companies) {
            oPRINT.COMPLEMENTA_TBCABEC(1, "     Empresa " + company.leftJustified(2));
            oPRINT.COMPLEMENTA_TBCABEC(2, "     ----------");
        }
        const std::vector<AmountColumn> columns(companies.size(), {1, kMoneyPicture});
        Totals all;
        if (!forEach(forecasts, [&](const Forecast& one) {
                oPRINT.LINHA(1)
                    .COLUNA(0, one.customer, 10)
                    .COLUNA(1, one.group, 10)
                    .COLUNA(1, one.area, 10)
                    .COLUNA(1, one.name, 40);
                printColumns(oPRINT, columns, one.byCompany);
                all += one.byCompany;
            }))
            return;
        printColumns(oPRINT.LINHA(2).COLUNA(56, "Total da Empresa:"), columns, all);
        double total = 0;
        for (int i = 0; i < companies.size(); ++i) total += all[i];
        oPRINT.LINHA(2).COLUNA(61, "Total Geral: " + numberInColumn(total, kMoneyPicture));
    }
};

}  // namespace

void REL_PREVISAOARECEBER() {
    TFRMRELPREVISAOARECEBER().run();
}
