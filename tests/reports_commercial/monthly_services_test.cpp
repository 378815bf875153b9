#include <QCheckBox>

#include "framework/state/state.h"
#include "reports_commercial/services/service_listings.h"
#include "sold_company.h"

using testing::ElementsAre;

namespace {

struct MonthlyServices : SoldCompany {
    MonthlyServices() {
        company.create({"CONTASER", "CONTADSC", "CONTAETC", "FATURTSE", "CONTAADM", "CONTACON"});
        company.change("FATURINS", {{"MESREFFAT", "03/2024"}});
        company.add("CONTAADM", {{"CODIGOADM", "AD1"}, {"NOMEADM", "PREDIAL"}});
        company.add("CONTACLI", {{"CODIGOCLI", "D1"}, {"RAZSOCCLI", "EDIFÍCIO"}, {"CODADMCLI", "AD1"}});
        company.add(
            "CONTACLI",
            {{"CODIGOCLI", "D2"}, {"RAZSOCCLI", "FECHADO"}, {"CODADMCLI", "AD1"}, {"SITUATICLI", "N"}});
        addService("C1", "01", "10", 100);
        addService("C2", "01", "99", 7000);
        addService("D1", "", "10", 20);
        addService("D1", "01", "15", 3);
        addService("D1", "02", "99", 7000);
        addService("D2", "01", "10", 7000);
    }
    void addService(const char* customer, const char* biller, const char* day, double cost,
                    const Installation::Values& more = {}) {
        company.add("CONTASER", Installation::Values{{"CODCLICON", customer},
                                                     {"CODEMPSER", biller},
                                                     {"DIAVECTO", day},
                                                     {"QTDITESER", 1.0},
                                                     {"CUSUNICON", cost},
                                                     {"DESCRSER", "PORTARIA"}} +
                                    more);
    }
};

}  // namespace

TEST_F(MonthlyServices, ForecastHasAColumnForEachCompanyAndWhatIsDueInTheMonth) {
    addService("C1", "01", "10", 7000, {{"DATFINSER", QDate(2024, 2, 29)}});
    addService("C1", "01", "10", 7000, {{"DATINISER", QDate(2024, 4, 1)}});
    company.add("CONTACLI", {{"CODIGOCLI", "T1"},
                             {"RAZSOCCLI", "TRIMESTRAL"},
                             {"FLAG_CLI", "     T"},
                             {"ULTMESSCLI", "12/2023"}});
    addService("T1", "01", "10", 2);
    const QStringList lines = report(REL_PREVISAOARECEBER, "TFRMRELPREVISAOARECEBER");
    EXPECT_EQ(lines.filter("Razão Social").value(0).mid(73), "     Empresa 01     Empresa --");
    EXPECT_THAT(having(lines, ",00"), ElementsAre("C1 PADARIA SÃO JOÃO C1 100,00 0,00",
                                                  "D1 EDIFÍCIO 3,00 20,00", "T1 TRIMESTRAL 6,00 0,00",
                                                  "Total da Empresa: 109,00 20,00", "Total Geral: 129,00"));
    // In months to come only once in each quarter.
    const auto totalIn = [&](const char* month) {
        return having(report(REL_PREVISAOARECEBER, "TFRMRELPREVISAOARECEBER",
                             [&] { user.type("TXTMESREFERENCIA", month); }),
                      "Total Geral");
    };
    EXPECT_THAT(totalIn("05/2024"), ElementsAre("Total Geral: 7.123,00"));
    EXPECT_THAT(totalIn("07/2024"), ElementsAre("Total Geral: 7.129,00"));
    // The first run of a company bills all that is due, whenever it has begun.
    company.change("FATURINS", {{"MESREFFAT", ""}});
    addService("T1", "01", "10", 10, {{"DATINISER", QDate(2024, 2, 1)}});
    EXPECT_THAT(totalIn("03/2024"), ElementsAre("Total Geral: 159,00"));
}

// A month of it was billed again by mistake, and that was deleted.
TEST_F(MonthlyServices, ForecastLeavesOutWhatAQuartersBillCovers) {
    company.add("CONTACLI", {{"CODIGOCLI", "M1"}, {"FLAG_CLI", "     M"}, {"ULTMESSCLI", "01/2024"}});
    addService("M1", "01", "10", 2, {{"NUMSEQSER", 7}, {"FLAG_SER", "S01/2024       0"}});
    addNote(8'000'001, "M1", QDate(2024, 1, 10), 6, {{"ORIGEMPED", "T"}, {"MESREFFAT", "01/2024"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 8'000'001}, {"TIPODOCPEM", "S"}, {"CODMATVIN", "7/202401/3"}});
    for (const auto& [month, total] : {std::pair{"03/2024", "0,00"}, {"04/2024", "2,00"}}) {
        const QStringList lines = report(REL_PREVISAOARECEBER, "TFRMRELPREVISAOARECEBER",
                                         [&] { user.type("TXTMESREFERENCIA", month); });
        EXPECT_THAT(having(lines, "M1"), ElementsAre(QString("M1 %1 0,00").arg(total))) << month;
    }
}

TEST_F(MonthlyServices, EachCompanyHasBilledItsOwnServices) {
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    company.add("CONTACLI", {{"CODIGOCLI", "T1"}, {"FLAG_CLI", "     T"}, {"ULTMESSCLI", "03/2024"}});
    addService("T1", "01", "10", 2, {{"FLAG_SER", " 03/2024"}});
    addService("T1", "02", "10", 5);
    EXPECT_THAT(having(report(REL_PREVISAOARECEBER, "TFRMRELPREVISAOARECEBER",
                              [&] { user.type("TXTMESREFERENCIA", "04/2024"); }),
                       "T1 "),
                ElementsAre("T1 0,00 0,00 15,00"));
}

TEST_F(MonthlyServices, WithoutAQuotationOnesInOtherCurrenciesAreNamedAndNotAddedUp) {
    // As whoever counts something at each customer has them: one question is enough.
    for (const auto& [customer, currency] : {std::pair{"C1", "USD"}, {"C3", "K3"}}) {
        company.add("CONTAMOE", {{"CODMOE", currency}, {"TIPOMOE", "M"}});
        addService(customer, "01", "10", 7000, {{"CODMOESER", currency}, {"CODSERCON", "LIMP"}});
    }
    const QStringList lines = printedOnce(user, REL_PREVISAOARECEBER, [&] {
        select("TFRMRELPREVISAOARECEBER", [] {});
        user.answer("COTAÇÃO INEXISTENTE", "Não");
    });
    EXPECT_THAT(having(lines, "Total Geral"), ElementsAre("Total Geral: 123,00"));
    EXPECT_TRUE(lines.join(' ').simplified().contains(
        "Serviço LIMP do Cliente C1 (USD), Serviço LIMP do Cliente C3 (K3)"));
}

TEST_F(MonthlyServices, AdministratorsAddUpWhatIsCharged) {
    addService("C1", "01", "10", 900, {{"DATFINSER", QDate(2024, 2, 29)}});
    const QStringList lines = report(REL_CLIENTEPORADM, "TFRMRELCLIENTEPORADM", [&] {
        for (const char* box : {"CHKLISTAindivSERVICOS", "CHKLISTACLIENTEsemADM"})
            user.find<QCheckBox>(box).setChecked(true);
    });
    EXPECT_THAT(
        having(lines, "Clientes: "),
        ElementsAre("Total da administradora -------------- - Clientes: 3 100,00",
                    "Total da administradora AD1 - Clientes: 1 23,00", "Total Geral - Clientes: 4 123,00"));
    EXPECT_THAT(having(lines, "7.000,00"),
                ElementsAre("Serviço: PORTARIA 99 01 7.000,00", "Serviço: PORTARIA 99 02 7.000,00"));
    EXPECT_EQ(lines.filter(",00+").size(), 3);
}

TEST_F(MonthlyServices, ContractsAreChosenByRescissionAndCountedByDueDate) {
    const QDate today = znGERAL.DATADIA = QDate(2024, 3, 5);
    const auto addContract = [&](const char* customer, const char* code, QDate due, QDate rescinded = {}) {
        company.add("CONTACON", {{"CODCLICON", customer},
                                 {"CODIGOCON", code},
                                 {"DESCRCON", "LIMPEZA"},
                                 {"DATVENCON", due},
                                 {"DATRESCON", rescinded},
                                 {"FLAG_CNT", "N-"}});
    };
    addContract("C1", "01", today);
    addContract("C1", "02", today.addDays(400), today);
    addContract("C1", "03", today, today.addDays(-1));
    addContract("D2", "01", today);
    addContract("GONE", "01", today);
    const QStringList lines = report(REL_VENCIMENTOCONTRATO, "TFRMRELVENCIMENTOCONTRATO",
                                     [&] { user.type("TXTDATVENCONINI", "05/03/2024"); });
    EXPECT_THAT(having(lines, "LIMPEZA"),
                ElementsAre("01 LIMPEZA / / 05/03/2024 / / Não se aplica ----",
                            "02 LIMPEZA / / 09/04/2025 05/03/2024 Não se aplica 400"));
    QString counts;
    for (const QString& line : lines.filter("..: ")) counts += line.back();
    EXPECT_EQ(counts, "53122011220");
}
