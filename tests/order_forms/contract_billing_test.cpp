#include "orders/contract_billing/contract_billing.h"

#include <gmock/gmock.h>

#include <QScopedValueRollback>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_service_record.h"
#include "documents/services/service_issue.h"
#include "finance/registers/quotations.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "order_forms/contract_billing/billing_run.h"
#include "order_forms/typing/order_entry.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/advances.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/shared_stock.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/returns_of_note.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/order_remarks.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"
#include "platform/tables/host_file.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"
#include "utilities/services/readjustment.h"

using testing::Contains;

namespace {

using Values = Installation::Values;

struct MonthlyBilling : testing::Test, OrderCompany {
    MonthlyBilling() {
        company.create({"CONTACON", "CONTADSC", "CONTAETC"});
        company.open({"CONTACON", "CONTADSC", "CONTAETC"});
        znGERAL.DATADIA = QDate(2024, 1, 2);
        company.add("FATURTSE", {{"CODSERCON", "00015"},
                                 {"DESCRTSE", "VIGIA %"},
                                 {"TOTDESTSE", 1},
                                 {"CODSERTSE", "1401"},
                                 {"CUSUNITSE", 100},
                                 {"FLAG_TSE", "NNSN"}});
        company.add("CONTAETC", {{"CODIGOETC", "UTEIS"}, {"CALENDETC", "S"}, {"FLAG_ETC", "NSSSSSN"}});
        company.add("CONTAETC", {{"CODIGOETC", "NAO"}, {"CALENDETC", "N"}});
        company.add("CONTAETC", {{"CODIGOETC", "SDOM"}, {"CALENDETC", "M"}, {"FLAG_ETC", "S"}});
        company.add("CONTATCO", {{"CODIGOTCO", "BOL"}, {"NOMECOMTCO", "BOLETO"}, {"TIPOLANTCO", "R"}});
        for (const char* customer : {"C1", "C2"}) setPeriod(customer, "M");
    }

    static void setPeriod(const QString& customer, const QString& period, const QString& more = {}) {
        change("CONTACLI", {customer}, {{"FLAG_CLI", ("     " + period).leftJustified(15) + "S" + more}});
    }
    static void addService(const char* customer, const Values& values = {}) {
        static int sequence = 0;
        Installation::add("CONTASER", Values{{"CODCLICON", customer},
                                             {"NUMSEQSER", ++sequence % 10'000},
                                             {"CODSERCON", "00015"},
                                             {"TIPOSERSER", "S"},
                                             {"DIAVECTO", "10"},
                                             {"QTDITESER", 1}} +
                                          values);
    }
    static ContractRun runOf(const QString& month, const QString& kind = "S") {
        return {.services = {month, "01", "98", kind},
                .issueDate = QDate::fromString("10/" + month, "dd/MM/yyyy"),
                .isPreview = false};
    }
    // One for each customer.
    static QList<CustomerBilling> bill(const ContractRun& run) {
        ContractBilling billing(run, {});
        QList<CustomerBilling> results;
        Table& customers = DMCONTAS.TBCONTACLI;
        for (bool found = customers.first(); found; found = customers.next())
            results << billing.billCustomer();
        billing.finish();
        return results;
    }
    static QString noteOfWaiting(int order) {
        return QString(
                   "PEDIDOS DO TIPO CONTRATO QUE CONTINUAM SEM FATURAR: %1. PARA COBRÁ-LOS SEM O CONTRATO, MUDE O TIPO DO PEDIDO PARA \"EMITE NF\".")
            .arg(order);
    }
    static double reserved() { return qAbs(figure("ESTOQMAT", {"A7"}, "QTDEPED")); }
    static TmanFATURPED pending(TmanFATURPED order) {
        order.campEMITENFPED = "M";
        order.campMESREFFAT = "03/2024";
        return saved(order);
    }

    TestUser user;
};

}  // namespace

TEST_F(MonthlyBilling, PricesServicesAndFindsTheirDueDates) {
    const struct {
        Values service;
        double total;
        QDate due = {2024, 4, 10};
    } cases[] = {
        {{{"INICORSER", "01/2024"}, {"FINCORSER", "12/2024"}, {"PERCORSER", 2}, {"CUSINICOR", 100}}, 106},
        {{{"CODETCSER", "SDOM"}, {"DIASCON", 26}, {"DATINISER", QDate(2024, 3, 15)}}, 1400},
        {{{"CODETCSER", "SDOM"}, {"CUSUNICON", 100.01}, {"QTDITESER", 13}, {"DATINISER", QDate(2024, 3, 30)}},
         50},
        {{{"CODETCSER", "UTEIS"}, {"DIASCON", 22}, {"DATINISER", QDate(2024, 3, 30)}}, 0},
        {{{"CODETCSER", "UTEIS"}, {"CUSUNICON", 2100}, {"DATINISER", QDate(2024, 3, 28)}}, 200},
        {{{"CODETCSER", "NAO"}, {"CUSUNICON", 2100}, {"DATFINSER", QDate(2024, 3, 4)}}, 2100},
        {{{"DIAVECTO", "99"}}, 0},
        {{{"CUSUNICON", 33.333}, {"QTDITESER", 3}, {"DIAVECTO", "31"}}, 100, {2024, 4, 30}},
        {{{"MESVECTO", "S"}}, 100, {2024, 3, 10}},
        {{{"MESVECTO", "S"}, {"DIAVECTO", "05"}}, 100, {2024, 4, 5}},
        {{{"CODTCPSER", "1X"}}, 100, {2024, 4, 9}},
    };
    ContractRun run = runOf("03/2024");
    run.isPreview = true;
    for (const auto& [service, total, due] : cases) {
        addService("C1", service);
        ASSERT_TRUE(DMCONTAS.TBCONTACLI.first() && DMCONTAS.TBCONTASER.first());
        const double forecast = billOfService("03/2024");
        const QList<TmanFATURPED> orders = bill(run).first().orders;
        EXPECT_EQ(orders.isEmpty() ? 0 : orders.first().campVALCONTPED, total);
        if (!orders.isEmpty()) EXPECT_EQ(forecast, total);
        if (!orders.isEmpty())
            EXPECT_EQ(orders.first().KTBFATURA.first().PAR_VECPARTXT, due.toString("dd/MM/yyyy"));
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
        if (!orders.isEmpty()) EXPECT_EQ(FLOAT_ROUND(CALCULA_CUSTO_TOTALdoSERVICO("03/2024"), 2), total);
        ASSERT_TRUE(removeRecord(DMCONTAS.TBCONTASER));
    }
}

// April 2024 has 26 days that are no Sundays, and 22 from Monday to Friday.
TEST_F(MonthlyBilling, PartOfAMonthReducesThePriceOfThatMonthOnly) {
    const QDate april16(2024, 4, 16), april2(2024, 4, 2);
    const struct {
        const char* period;
        Values service;
        double total;
    } cases[] = {
        {"T", {{"CODETCSER", "SDOM"}, {"CUSUNICON", 2600}, {"DATINISER", april16}}, 1300 + 2 * 2600},
        {"A", {{"CODETCSER", "SDOM"}, {"CUSUNICON", 2600}, {"DATINISER", april16}}, 1300 + 11 * 2600},
        {"T", {{"CODETCSER", "SDOM"}, {"CUSUNICON", 2600}, {"DATFINSER", april16.addDays(-1)}}, 1300},
        {"T", {{"CODETCSER", "UTEIS"}, {"DIASCON", 22}, {"DATINISER", april16}}, 1100 + 2 * 2200},
        {"T", {{"CODETCSER", "UTEIS"}, {"DIASCON", 22}, {"DATFINSER", april16}}, 1200},
        {"T", {{"CODETCSER", "NAO"}, {"DATINISER", april16}}, 300},
        {"M", {{"CODETCSER", "UTEIS"}, {"DIASCON", 20}, {"DATINISER", april2}}, 2000},
        {"T", {{"CODETCSER", "UTEIS"}, {"DIASCON", 20}, {"DATINISER", april2}}, 6000},
    };
    ContractRun run = runOf("04/2024");
    run.isPreview = true;
    for (const auto& [period, service, total] : cases) {
        setPeriod("C1", period);
        addService("C1", service);
        const QList<TmanFATURPED> orders = bill(run).first().orders;
        EXPECT_EQ(orders.isEmpty() ? 0 : orders.first().campVALCONTPED, total) << period;
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
    }
}

// A machine that is returned on 15/05 is charged for April and half of May, whatever the quarter.
TEST_F(MonthlyBilling, ABillOfSeveralMonthsChargesThoseThatTheServiceHas) {
    company.add("CONTAETC", {{"CODIGOETC", "DIAS"}, {"CALENDETC", "M"}});
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2024, 5, 15)}});
    const Values returned{{"DATINISER", QDate(2023, 1, 1)}, {"DATFINSER", QDate(2024, 5, 15)}},
        daily{{"CODETCSER", "DIAS"}, {"CUSUNICON", 3100}}, rescinded{{"CODCONCLI", "01"}};
    const struct {
        const char *period, *month;
        Values service;
        double total;
    } cases[] = {
        {"T", "04/2024", returned, 200},
        {"T", "04/2024", returned + daily, 3100 + 1500},
        {"T", "04/2024", returned + daily + Values{{"DIASCON", 30}}, 30 * (3100 + 1550)},
        {"T", "04/2024", rescinded + daily, 3100 + 1500},
        {"A", "01/2024", rescinded, 500},
        {"M", "05/2024", rescinded + daily, 1500},
        {"M", "05/2024", rescinded, 100},
    };
    for (const auto& [period, month, service, total] : cases) {
        ContractRun run = runOf(month);
        run.isPreview = true;
        setPeriod("C1", period);
        addService("C1", service);
        const QList<TmanFATURPED> orders = bill(run).first().orders;
        EXPECT_EQ(orders.isEmpty() ? 0 : orders.first().campVALCONTPED, total) << period << month;
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
    }
}

// Also when it begins in the month of the bill, which was made on its first day.
TEST_F(MonthlyBilling, AServiceThatBeginsWithinAQuarterIsBilledFromThenOn) {
    for (const char* customer : {"C1", "C2"}) {
        setPeriod(customer, "T");
        addService(customer);
    }
    bill(runOf("04/2024"));
    addService("C1", {{"CUSUNICON", 1000}, {"DATINISER", QDate(2024, 5, 1)}});
    addService("C2", {{"CUSUNICON", 1000}, {"DATINISER", QDate(2024, 4, 15)}});
    for (const char* month : {"05/2024", "06/2024", "07/2024", "08/2024"}) bill(runOf(month));
    for (const QString customer : {"C1", "C2"}) {
        QStringList bills = rows("FATURPED", "CODCLIPED MESREFFAT VALCONTPED").split(';').filter(customer);
        EXPECT_EQ(bills.replaceInStrings(customer + "|", "").join(';'),
                  "04/2024|300;05/2024|3000;07/2024|300;08/2024|3000");
    }

    // One without a first day goes with the next of them: it waited for a quarter without any bill. What was
    // typed late doesn't, for each month more would have to be charged apart. A bonus for September alone would
    // have no bill at all.
    addService("C1", {{"CUSUNICON", 7}});
    addService("C1", {{"CUSUNICON", 500}, {"DATFINSER", QDate(2024, 9, 30)}});
    addService("C2", {{"CUSUNICON", 5}, {"DATINISER", QDate(2024, 7, 1)}});
    EXPECT_EQ(
        bill(runOf("09/2024")).first().notes,
        (QStringList{
            "O SERVIÇO 00015 SERÁ FATURADO EM 10/2024, COM OS OUTROS DO CLIENTE. PARA COBRÁ-LO JÁ, INFORME 01/09/2024 COMO INÍCIO DA COBRANÇA.",
            "O SERVIÇO 00015 TERMINA ANTES DA PRÓXIMA NOTA DO CLIENTE, DE 10/2024. PARA COBRÁ-LO, INFORME 01/09/2024 COMO INÍCIO DA COBRANÇA."}));
    bill(runOf("10/2024"));
    EXPECT_TRUE(rows("FATURPED", "CODCLIPED MESREFFAT VALCONTPED").contains("C2|09/2024|15"));
    EXPECT_TRUE(rows("FATURPED", "CODCLIPED MESREFFAT VALCONTPED").contains("C1|10/2024|321"));
}

// Those without a first day wait for the others, not for one that has begun on a day of its own.
TEST_F(MonthlyBilling, AServiceThatBeginsWithinAQuarterTakesNoOthersAlong) {
    setPeriod("C1", "T");
    addService("C1");
    bill(runOf("01/2024"));
    addService("C1", {{"CUSUNICON", 1000}, {"DIAVECTO", "20"}});
    addService("C1", {{"CUSUNICON", 7}, {"DATINISER", QDate(2024, 2, 1)}});
    ContractRun run = runOf("02/2024");
    run.services.lastDay = "15";
    const TmanFATURPED february = bill(run).first().orders.value(0);
    EXPECT_EQ(february.campVALCONTPED, 21);
    run.services.lastDay = "98";
    EXPECT_TRUE(bill(run).first().orders.isEmpty());
    ASSERT_TRUE(deleteOpenOrder(loaded(february.campNUMEROPED)));
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 21);
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALCONTPED, 3300);
}

TEST_F(MonthlyBilling, AnotherPeriodBeginsWhereTheLastBillEnds) {
    addService("C1");
    QList<double> totals;
    for (const auto& [month, period] : {std::pair{"03/2024", "M"},
                                        {"04/2024", "T"},
                                        {"05/2024", "M"},
                                        {"06/2024", "M"},
                                        {"07/2024", "M"}}) {
        setPeriod("C1", period);
        const QList<TmanFATURPED> orders = bill(runOf(month)).first().orders;
        totals << (orders.isEmpty() ? 0 : orders.first().campVALCONTPED);
    }
    EXPECT_EQ(totals, QList<double>({100, 300, 0, 0, 100}));

    // What is typed now begins there, too.
    addService("C1", {{"CUSUNICON", 1000}});
    setPeriod("C1", "T");
    EXPECT_EQ(bill(runOf("08/2024")).first().orders.value(0).campVALCONTPED, 3300);
    addService("C1", {{"CUSUNICON", 7}});
    setPeriod("C1", "M");
    EXPECT_EQ(bill(runOf("09/2024")).first().orders.value(0).campVALCONTPED, 7);
}

TEST_F(MonthlyBilling, AServiceThatIsTypedAgainWaitsForTheDayThatItsDeletionNames) {
    Table& services = DMCONTAS.TBCONTASER;
    const auto billed = [](const char* month) {
        const QList<TmanFATURPED> orders = bill(runOf(month)).first().orders;
        return orders.isEmpty() ? 0 : orders.first().KTBPEDSERVICOS.size();
    };
    setPeriod("C1", "A");
    for (int service = 0; service < 2; ++service) addService("C1");
    EXPECT_EQ(billed("01/2024"), 2);
    // The order was wrong, and is made again. He is to pay by the month once this year is over.
    ASSERT_TRUE(deleteOpenOrder(loaded(8'000'001)));
    ContractRun again = runOf("01/2024");
    again.firstCustomer = again.lastCustomer = "C1";
    ASSERT_EQ(bill(again).first().orders.size(), 1);
    setPeriod("C1", "M");
    ASSERT_TRUE(services.first());
    const QDate next = firstDayWithoutBill();
    EXPECT_EQ(next, QDate(2025, 1, 1));
    setPeriod("C1", "A");
    ASSERT_TRUE(takeBackLatestMonth() && removeRecord(services));
    addService("C1", {{"DATINISER", next}});
    ASSERT_TRUE(services.locate({"DATINISER"}, {next}));
    EXPECT_EQ(firstDayWithoutBill(), QDate());
    EXPECT_EQ(billed("08/2024"), 0);
    EXPECT_EQ(billed("01/2025"), 2);

    // What waits for next year is told once.
    addService("C1", {{"DATAINC", QDate(2025, 1, 12)}});
    EXPECT_EQ(bill(runOf("02/2025")).first().notes.size(), 1);
    EXPECT_EQ(bill(runOf("03/2025")).first().notes, QStringList());
}

TEST_F(MonthlyBilling, ARentalThatBecomesAServiceKeepsItsBilledMonths) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}});
    setPeriod("C1", "T");
    addService("C1", {{"NUMSEQSER", 1}, {"CODCONCLI", "01"}});
    bill(runOf("01/2024"));
    addService("C1", {{"NUMSEQSER", 2}, {"CODCONCLI", "01"}, {"TIPOSERSER", "L"}, {"CUSUNICON", 1000}});
    bill(runOf("02/2024", "L"));
    const auto become = [](int record, const char* kind) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.goTo(quint32(record)));
        TmanCONTASER service;
        service.PREPVAR(fmALTERACAO);
        service.TIPOSERSER = kind;
        ASSERT_TRUE(service.MANUT_KMENS(fmALTERACAO));
    };
    become(2, "S");
    for (const char* month : {"04/2024", "05/2024"}) bill(runOf(month));
    EXPECT_EQ(rows("FATURPED", "MESREFFAT VALCONTPED"), "01/2024|300;02/2024|3000;04/2024|300;05/2024|3000");

    // The next rental is not billed with one that is none any more.
    for (const char* kind : {"L", "S"}) become(2, kind);
    become(1, "L");
    EXPECT_EQ(bill(runOf("07/2024", "L")).first().orders.value(0).campVALCONTPED, 300);

    // Nor is what was billed later billed again since the others are behind.
    bill(runOf("08/2024"));
    change("CONTACLI", {"C1"}, {{"ULTMESLCLI", "06/2024"}});
    become(2, "L");
    EXPECT_TRUE(bill(runOf("09/2024", "L")).first().orders.isEmpty());
}

// By a yearly percentage, or by hand.
TEST_F(MonthlyBilling, APriceThatIsAgreedAnewGoesOnBeingCorrected) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}});
    for (const bool isByHand : {false, true}) {
        addService("C1", {{"CODCONCLI", "01"},
                          {"CUSUNICON", 100},
                          {"DATPRXREA", "05/2024"},
                          {"INICORSER", "01/2024"},
                          {"FINCORSER", "12/2024"},
                          {"PERCORSER", 2},
                          {"CUSINICOR", 100}});
        EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 106);
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
        if (isByHand) {
            TmanCONTASER service;
            service.PREPVAR(fmALTERACAO);
            service.CUSUNICON = 212;
            user.answer("CONTINUAM COM O SERVIÇO COMO ERA ANTES");
            EXPECT_TRUE(service.MANUT_KMENS(fmALTERACAO));
        } else {
            bool needsNotice = false;
            const Readjustment readjustment{
                .nextMonth = "05/2024", .newNextMonth = "05/2025", .firstPercent = 100};
            EXPECT_TRUE(readjustment.applyToService(needsNotice));
        }
        EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALCONTPED, 216);
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
        change("CONTACLI", {"C1"}, {{"ULTMESSCLI", ""}});
    }
}

// A hotel has counted its linen, too, and the laundry corrects the kilos. The dollar of a month is that of
// its last day: what others pay on the 15th is in no bill.
TEST_F(MonthlyBilling, WhoCorrectsAQuotationReadsWhichBillsStillHaveTheFormerOne) {
    company.add("CONTAMOE", {{"CODMOE", "KG"}, {"TIPOMOE", "M"}});
    company.add("CONTAMOE", {{"CODMOE", "USD"}, {"TIPOMOE", "D"}});
    for (const auto& [currency, day, value] : {std::tuple{"KG", 1, 421}, {"USD", 15, 5}, {"USD", 31, 5}})
        company.add("CONTACOT", {{"CODMOE", currency},
                                 {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2024, 3, day))},
                                 {"VALORCOT", value}});
    change("FATURTSE", {"00015"}, {{"CODMOETSE", "USD"}});  // of a common price
    addService("C1", {{"CUSUNICON", 5}, {"CODMOESER", "KG"}, {"DTMOEDA", "99/9999"}});
    addService("C2");
    bill(runOf("03/2024"));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "2105;500");
    const auto correct = [&](int place, const char* order) {
        user.inForm("TFRMZNMANUT", [&] {
            for (int row = 0; row < place; ++row) user.key(Qt::Key_Down);
            user.inForm("TFRMCONTACOTINCALT", [&] {
                user.type("TXTVALORCOT", "4");
                user.press("BTNOK");
            });
            if (order)
                user.answer(
                    QString(
                        "CONTINUAM COM O SERVIÇO COMO ERA ANTES. SE ESTAVA ERRADO, EXCLUA-OS E GERE-OS DE NOVO: %1")
                        .arg(order));
            user.press("BTNALTERA");
            user.press("BTNSAIDA");
        });
        CONTACOT.MANUT();
    };
    correct(0, "8000001");
    correct(1, nullptr);
    correct(2, "8000002");
}

TEST_F(MonthlyBilling, TheLastStepsOfACorrectionFollowAfterAQuarter) {
    setPeriod("C1", "T");
    addService("C1", {{"CUSUNICON", 100},
                      {"INICORSER", "01/2024"},
                      {"FINCORSER", "06/2024"},
                      {"PERCORSER", 2},
                      {"CUSINICOR", 100}});
    for (const char* month : {"01/2024", "04/2024", "07/2024", "10/2024"}) bill(runOf(month));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"CUSUNICON", 90}});  // agreed anew
    bill(runOf("01/2025"));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "306;324;336;336;270");
}

TEST_F(MonthlyBilling, APriceThatIsTypedAfterTheLastStepsIsChargedAsItIs) {
    setPeriod("C1", "T");
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}});
    addService("C1", {{"CODCONCLI", "01"},
                      {"CUSUNICON", 100},
                      {"INICORSER", "02/2024"},
                      {"FINCORSER", "03/2024"},
                      {"PERCORSER", 2},
                      {"CUSINICOR", 100}});
    bill(runOf("01/2024"));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    TmanCONTASER service;
    service.PREPVAR(fmALTERACAO);
    service.CUSUNICON = 110;
    user.answer("CONTINUAM COM O SERVIÇO COMO ERA ANTES");
    EXPECT_TRUE(service.MANUT_KMENS(fmALTERACAO));
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALCONTPED, 330);
}

TEST_F(MonthlyBilling, OrdersThatAreLostAreDueAgainFromTheFirstOn) {
    for (const auto& [period, month, next] :
         {std::tuple{"M", "03/2024", "04/2024"}, {"T", "03/2024", "06/2024"}}) {
        setPeriod("C1", period);
        addService("C1");
        bill(runOf(month));
        const TmanFATURPED first = loaded(bill(runOf(next)).first().orders.value(0).campNUMEROPED - 1),
                           second = loaded(first.campNUMEROPED + 1);
        for (const TmanFATURPED& order : {first, second})
            ASSERT_TRUE(DMFATURA.TBFATURPED.seek(order.campNUMEROPED) && removeRecord(DMFATURA.TBFATURPED));
        EXPECT_TRUE(BilledMonths::recount(second) && BilledMonths::recount(first));
        EXPECT_EQ(bill(runOf(month)).first().orders.value(0).campVALCONTPED, first.campVALCONTPED) << period;
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
        change("CONTACLI", {"C1"}, {{"ULTMESSCLI", ""}});
    }
}

// March is wrong in one of its notes, which is seen after April was billed.
TEST_F(MonthlyBilling, OfAnEarlierMonthOnlyTheOrderThatWasDeletedIsBilledAgain) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    addService("C1", {{"CUSUNICON", 1000}});
    addService("C1", {{"CUSUNICON", 600}, {"MUNPRESER", "CURIT"}});
    for (const auto& [period, next] : {std::pair{"M", "04/2024"}, {"T", "06/2024"}}) {
        setPeriod("C1", period);
        const QList<TmanFATURPED> march = bill(runOf("03/2024")).first().orders;
        bill(runOf(next));
        ASSERT_TRUE(deleteOpenOrder(loaded(march.value(1).campNUMEROPED)));
        ContractRun run = runOf("03/2024");
        run.firstCustomer = run.lastCustomer = "C1";
        user.answer("NOVAMENTE", "Não");
        const QList<TmanFATURPED> again = bill(run).first().orders;
        EXPECT_EQ(again.size(), 1);
        EXPECT_EQ(again.value(0).campVALCONTPED, march.value(1).campVALCONTPED);
        change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "01/2023"}});
        for (const QString& number : rows("FATURPED", "NUMEROPED").split(';'))
            ASSERT_TRUE(deleteOpenOrder(loaded(number.toInt())));
    }

    // The other way round: the latest month's order is known although an earlier one was made after it.
    change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "01/2023"}});
    setPeriod("C1", "M");
    ContractRun later = runOf("03/2024");
    later.firstCustomer = later.lastCustomer = "C1";
    bill(runOf("02/2024"));
    const int latest = bill(later).first().orders.value(0).campNUMEROPED;
    ContractRun earlier = later;
    earlier.services.month = "02/2024";
    bill(earlier);
    ASSERT_TRUE(deleteOpenOrder(loaded(latest)));
    user.answer("NOVAMENTE", "Não");
    EXPECT_EQ(bill(later).first().orders.value(0).campVALCONTPED, 1000);
}

// Its note of January, the first one that was made here, is found to be wrong in March.
TEST_F(MonthlyBilling, WhatHasEndedIsBilledAgainAfterItsOnlyBillWasCancelledOrDeleted) {
    addService("C1");
    addService("C1",
               {{"CUSUNICON", 600}, {"DATINISER", QDate(2023, 6, 1)}, {"DATFINSER", QDate(2024, 1, 31)}});
    for (const char* month : {"01/2024", "02/2024", "03/2024"}) bill(runOf(month));
    ContractRun again = runOf("01/2024");
    again.firstCustomer = again.lastCustomer = "C1";
    TmanFATURPED note = issued(loaded(8'000'001), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const TmanFATURPED second = bill(again).first().orders.value(0);
    EXPECT_EQ(second.campVALCONTPED, 700);
    ASSERT_TRUE(deleteOpenOrder(loaded(second.campNUMEROPED)));
    EXPECT_EQ(bill(again).first().orders.value(0).campVALCONTPED, 700);
}

// A building is cleaned after a party, between the quarters' bills. Its first quarter had a wrong text, too.
TEST_F(MonthlyBilling, TheOnlyBillOfAServiceIsMadeAgainForItsMonthsWhateverElseWasBilledSince) {
    setPeriod("C1", "T");
    addService("C1");
    addService("C1",
               {{"CUSUNICON", 600}, {"DATINISER", QDate(2024, 2, 1)}, {"DATFINSER", QDate(2024, 3, 31)}});
    const auto madeAgain = [](int number, const char* month, bool isIssued = true) {
        TmanFATURPED note = loaded(number);
        if (isIssued) note = issued(note, number);
        EXPECT_TRUE(isIssued ? cancelIssuedOrder(note) : deleteOpenOrder(note));
        ContractRun run = runOf(month);
        run.firstCustomer = run.lastCustomer = "C1";
        return bill(run).first().orders.value(0).campVALCONTPED;
    };
    for (const char* month : {"01/2024", "02/2024"}) bill(runOf(month));
    EXPECT_EQ(madeAgain(8'000'001, "01/2024", false), 300);
    EXPECT_EQ(madeAgain(8'000'003, "01/2024"), 300);
    for (const char* month : {"04/2024", "07/2024"}) bill(runOf(month));
    EXPECT_EQ(madeAgain(8'000'002, "02/2024"), 1200);
}

// Of a site in Curitiba, whose other months were billed before the office had this program.
TEST_F(MonthlyBilling, NamesWhatWasBilledOnceWhenNobodyHasMadeItAgain) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    addService("C1");
    addService("C1", {{"CUSUNICON", 600}, {"MUNPRESER", "CURIT"}, {"DATINISER", QDate(2023, 1, 1)}});
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(1), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(
        bill(runOf("04/2024")).first().notes.value(0),
        "SERVIÇO PREVISTO PARA 01/03/2024 NÃO FOI FATURADO ATÉ 03/2024: 00015. COBRE-O COM UM PEDIDO, SE FOI PRESTADO.");
}

TEST_F(MonthlyBilling, OfManyCustomersTheBillsThatWereDeletedAreMadeAgain) {
    for (const char* customer : {"C1", "C2"}) addService(customer);
    ContractRun run = runOf("03/2024");
    ASSERT_TRUE(deleteOpenOrder(bill(run).first().orders.value(0)));
    run.firstCustomer = "C1";
    user.answer("NOVAMENTE", "Não");
    bill(run);
    EXPECT_EQ(rows("FATURPED", "CODCLIPED"), "C2;C1");

    // They aren't to pay for April, as their records say.
    run.services.month = "04/2024";
    for (const char* customer : {"C1", "C2"}) change("CONTACLI", {customer}, {{"ULTMESSCLI", "04/2024"}});
    user.answer("NOVAMENTE", "Não");
    bill(run);
    EXPECT_EQ(rows("FATURPED", "CODCLIPED"), "C2;C1");
}

// Of two alike with bills of their own one was cancelled and copied, the other deleted.
TEST_F(MonthlyBilling, OfSeveralServicesAlikeTheOneWithoutABillIsBilledAgain) {
    for (const char* day : {"10", "20"}) addService("C1", {{"CUSUNICON", day}, {"DIAVECTO", day}});
    ContractRun run = runOf("03/2024");
    run.services.lastDay = "15";
    TmanFATURPED first = issued(bill(run).first().orders.value(0), 1);
    const TmanFATURPED second = bill(runOf("03/2024")).first().orders.value(0);
    bill(runOf("04/2024"));
    ASSERT_TRUE(cancelIssuedOrder(first) && seekOrder(DMFATURA.TBFATURPED, first.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0) && deleteOpenOrder(loaded(second.campNUMEROPED)));
    run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    user.answer("NOVAMENTE", "Não");
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 20);
}

TEST_F(MonthlyBilling, ALostBillIsMadeAgainForItsOwnMonthsWhateverPeriodTheCustomerHasNow) {
    const auto billed = [](const char* month) {
        ContractRun run = runOf(month);
        run.firstCustomer = run.lastCustomer = "C1";
        return bill(run).first().orders.value(0);
    };
    addService("C1");
    for (const char* month : {"03/2024", "04/2024", "05/2024"}) bill(runOf(month));
    setPeriod("C1", "T");
    bill(runOf("06/2024"));
    ASSERT_TRUE(deleteOpenOrder(loaded(8'000'002)));
    const TmanFATURPED april = billed("04/2024");
    EXPECT_EQ(april.campVALCONTPED, 100);
    EXPECT_EQ(april.KTBPEDSERVICOS.value(0).PEM_TBDESCRMATSER, QStringList{"VIGIA 04/2024"});

    setPeriod("C1", "M");
    bill(runOf("09/2024"));
    EXPECT_EQ(billed("07/2024").campVALCONTPED, 0) << "is in the quarter's";
    TmanFATURPED quarter = issued(loaded(8'000'004), 1);
    ASSERT_TRUE(cancelIssuedOrder(quarter));
    EXPECT_EQ(billed("06/2024").campVALCONTPED, 300);
}

TEST_F(MonthlyBilling, TellsWhatADeletedQuartersBillLeavesWhenTheCustomerIsMonthlySince) {
    addService("C1");
    setPeriod("C1", "T");
    const int quarter = bill(runOf("01/2024")).first().orders.value(0).campNUMEROPED;
    setPeriod("C1", "M");
    bill(runOf("04/2024"));
    ASSERT_TRUE(deleteOpenOrder(loaded(quarter)));
    ContractRun run = runOf("01/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(
        bill(run).first().notes,
        QStringList{"O SERVIÇO 00015 TAMBÉM NÃO FOI FATURADO EM 02/2024. GERE AQUELE MÊS, SE FOI PRESTADO."});
}

// Nobody would miss them later: what has ended is not billed any more.
TEST_F(MonthlyBilling, TellsWhatACancelledQuartersBillLeavesOfAServiceThatHasEnded) {
    addService("C1", {{"DATFINSER", QDate(2024, 2, 29)}});
    addService("C2");
    setPeriod("C1", "T");
    TmanFATURPED quarter = issued(bill(runOf("01/2024")).first().orders.value(0), 1);
    setPeriod("C1", "M");
    bill(runOf("04/2024"));
    ASSERT_TRUE(cancelIssuedOrder(quarter));
    ContractRun run = runOf("01/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(
        bill(run).first().notes,
        QStringList{"O SERVIÇO 00015 TAMBÉM NÃO FOI FATURADO EM 02/2024. GERE AQUELE MÊS, SE FOI PRESTADO."});
}

TEST_F(MonthlyBilling, MissesNoServicesInAMonthForWhichOnlyRentWasBilledYet) {
    addService("C1");
    addService("C1", {{"NUMSEQSER", 2}, {"TIPOSERSER", "L"}});
    const int march = bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED;
    bill(runOf("04/2024", "L"));
    ASSERT_TRUE(deleteOpenOrder(loaded(march)));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 100);
    EXPECT_EQ(again.notes, QStringList());
}

// The family had asked for another period, or has one since.
TEST_F(MonthlyBilling, AMistakenBillOfAnotherPeriodLeavesTheMonthsOfTheRightOne) {
    const struct {
        const char *right, *mistaken;
        QString billed;
    } cases[] = {{"T", "M", "03/2024|300;06/2024|100"},
                 {"M", "A", "03/2024|100;04/2024|100;05/2024|100;06/2024|100"},
                 {nullptr, "A", "04/2024|100;05/2024|100;06/2024|100"}};
    for (const auto& [right, mistaken, billed] : cases) {
        setPeriod("C1", right);
        addService("C1");
        if (right) bill(runOf("03/2024"));
        setPeriod("C1", mistaken);
        ContractRun again = runOf("03/2024");
        again.firstCustomer = again.lastCustomer = "C1";
        ASSERT_TRUE(deleteOpenOrder(bill(again).first().orders.value(0)));
        setPeriod("C1", "M");
        for (const char* month : {"04/2024", "05/2024", "06/2024"}) bill(runOf(month));
        EXPECT_EQ(rows("FATURPED", "MESREFFAT VALCONTPED"), billed);
        for (const QString& number : rows("FATURPED", "NUMEROPED").split(';'))
            ASSERT_TRUE(deleteOpenOrder(loaded(number.toInt())));
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
        change("CONTACLI", {"C1"}, {{"ULTMESSCLI", ""}});
    }
}

// May was typed for March. Another service begins in April.
TEST_F(MonthlyBilling, ADeletedBillForALaterMonthLeavesTheMonthsOfTheRightOne) {
    for (const auto& [period, billed] : {std::pair{"M", "03/2024|100;04/2024|107;05/2024|107;06/2024|107"},
                                         {"T", "03/2024|300;04/2024|21;06/2024|300"}}) {
        setPeriod("C1", period);
        addService("C1");
        addService("C1", {{"CUSUNICON", 7}, {"DATINISER", QDate(2024, 4, 1)}});
        ASSERT_TRUE(deleteOpenOrder(bill(runOf("05/2024")).first().orders.value(0)));
        ContractRun right = runOf("03/2024");
        right.firstCustomer = right.lastCustomer = "C1";
        EXPECT_EQ(bill(right).first().notes, QStringList());
        for (const char* month : {"04/2024", "05/2024", "06/2024"}) bill(runOf(month));
        EXPECT_EQ(rows("FATURPED", "MESREFFAT VALCONTPED").toStdString(), billed);
        for (const QString& number : rows("FATURPED", "NUMEROPED").split(';'))
            ASSERT_TRUE(deleteOpenOrder(loaded(number.toInt())));
        while (DMCONTAS.TBCONTASER.first()) ASSERT_TRUE(removeRecord(DMCONTAS.TBCONTASER));
        change("CONTACLI", {"C1"}, {{"ULTMESSCLI", ""}});
    }
}

// He had agreed on March.
TEST_F(MonthlyBilling, WhoseOnlyBillWasDeletedIsBilledWithTheNextRun) {
    setPeriod("C1", "A");
    addService("C1");
    ASSERT_TRUE(deleteOpenOrder(bill(runOf("02/2024")).first().orders.value(0)));
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 1200);
    EXPECT_TRUE(bill(runOf("04/2024")).first().orders.isEmpty());
}

// The month's other note may have been made without it, unless it is for another pay day.
TEST_F(MonthlyBilling, WhatWasTakenOutOfABillIsBilledAgainOnceThatIsDeleted) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    for (const double price : {1000, 600}) addService("C1", {{"CUSUNICON", price}});
    addService("C1", {{"CUSUNICON", 50}, {"MUNPRESER", "CURIT"}});
    addService("C1", {{"CUSUNICON", 7}, {"TIPOSERSER", "L"}});
    bill(runOf("03/2024", "L"));
    for (const auto& [month, dayOfOther, total] :
         {std::tuple{"03/2024", "20", 1600}, {"04/2024", "10", 1000}}) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"MUNPRESER"}, {"CURIT"}));
        company.change(DMCONTAS.TBCONTASER, {{"DIAVECTO", dayOfOther}});
        TmanFATURPED order = loaded(bill(runOf(month)).first().orders.value(0).campNUMEROPED);
        order.campCODTCPPED = "1X";
        order.KTBPEDSERVICOS[1].PEM_FLAGALT = fmEXCLUSAO;
        ASSERT_TRUE(deleteOpenOrder(saved(order)));
        EXPECT_EQ(bill(runOf(month)).first().orders.value(0).campVALCONTPED, total);
    }
}

// The run was made for 2025 in place of 2024, when neither had anything to pay.
TEST_F(MonthlyBilling, ABillForAWrongYearLeavesNothingOnceItIsDeletedOrCancelled) {
    for (const char* customer : {"C1", "C2"}) {
        setPeriod(customer, "T");
        addService(customer);
    }
    bill(runOf("03/2024"));
    const QList<CustomerBilling> wrong = bill(runOf("04/2025"));
    ASSERT_TRUE(deleteOpenOrder(wrong.first().orders.value(0)));
    TmanFATURPED note = issued(wrong.last().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(rows("CONTACLI", "ULTMESSCLI"), "03/2024;03/2024");
    for (const auto& [month, isDue] : {std::pair{"04/2024", false}, {"05/2024", false}, {"06/2024", true}})
        for (const CustomerBilling& result : bill(runOf(month)))
            EXPECT_EQ(result.orders.size(), isDue) << month;
}

// A child came to the family's plan in July, and June's bill is made again.
TEST_F(MonthlyBilling, TellsThatAServiceWithoutAFirstDayWasTypedAfterTheMonth) {
    addService("C1");
    const int june = bill(runOf("06/2024")).first().orders.value(0).campNUMEROPED;
    addService("C1", {{"CUSUNICON", 7}, {"DATAINC", QDate(2024, 7, 3)}});
    ASSERT_TRUE(deleteOpenOrder(loaded(june)));
    ContractRun run = runOf("06/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(
        bill(run).first().notes,
        QStringList{
            "O SERVIÇO 00015 FOI CADASTRADO EM 03/07/2024 SEM INÍCIO DA COBRANÇA. INFORME-O E REFAÇA ESTE PEDIDO, SE NÃO FOI PRESTADO EM 06/2024."});
}

// March's bill had been made before the second one was typed.
TEST_F(MonthlyBilling, AServiceWithoutAFirstDayBeganWithItsFirstBill) {
    addService("C1");
    const int march = bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED;
    addService("C1", {{"CUSUNICON", 7}, {"DATAINC", QDate(2024, 3, 20)}});
    const int april = bill(runOf("04/2024")).first().orders.value(0).campNUMEROPED;
    ASSERT_TRUE(deleteOpenOrder(loaded(march)));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    run.isPreview = true;
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 100);
    EXPECT_EQ(
        again.notes,
        QStringList{
            "O SERVIÇO 00015 É FATURADO DESDE 04/2024. INFORME O INÍCIO DA COBRANÇA, SE FOI PRESTADO EM 03/2024."});
    ASSERT_TRUE(deleteOpenOrder(loaded(april)));
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 107) << "that was for a wrong month";

    run.isPreview = false;
    const int right = bill(run).first().orders.value(0).campNUMEROPED;
    bill(runOf("04/2024"));
    ASSERT_TRUE(deleteOpenOrder(loaded(right)));
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 107) << "both have begun in March";
}

TEST_F(MonthlyBilling, ACancelledNoteOfWhatHadEndedBringsNoOtherOne) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});
    addService("C1", {{"CUSUNICON", 1000}});
    addService("C1", {{"CUSUNICON", 600}, {"MUNPRESER", "CURIT"}});
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    TmanFATURPED note = issued(loaded(bill(run).first().orders.value(1).campNUMEROPED), 1);
    ASSERT_TRUE(cancelIssuedOrder(note) && DMCONTAS.TBCONTASER.locate({"MUNPRESER"}, {"CURIT"}));
    Installation::change(DMCONTAS.TBCONTASER, {{"DATFINSER", QDate(2024, 2, 29)}});
    user.answer("NOVAMENTE", "Não");
    EXPECT_TRUE(bill(run).first().orders.isEmpty());
}

TEST_F(MonthlyBilling, WhatWasBilledInAnEarlierMonthMayStandInTheHistory) {
    company.add("LIVROSER", {{"CODSERSMU", "0702"}, {"NOMESMU", "OBRAS"}, {"ALIQISSSMU", 5}});
    company.add("FATURTSE", {{"CODSERCON", "OBRA"}, {"CODSERTSE", "0702"}, {"CUSUNITSE", 900}});
    addService("C1");
    addService("C1", {{"CODSERCON", "OBRA"}});
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    const QList<TmanFATURPED> march = bill(run).first().orders;
    bill(runOf("04/2024"));
    moveToHistory(issued(loaded(march.value(0).campNUMEROPED), 1).campNUMEROPED);
    ASSERT_TRUE(deleteOpenOrder(loaded(march.value(1).campNUMEROPED)));
    user.answer("NOVAMENTE", "Não");
    const QList<TmanFATURPED> again = bill(run).first().orders;
    EXPECT_EQ(again.size(), 1);
    EXPECT_EQ(again.value(0).campVALCONTPED, 900);

    // Nor does it count for less when the machine was moved since.
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"MUNPRESER", "CURIT"}});
    ASSERT_TRUE(deleteOpenOrder(loaded(again.value(0).campNUMEROPED)));
    user.answer("NOVAMENTE", "Não");
    EXPECT_EQ(bill(run).first().orders.size(), 1);
}

TEST_F(MonthlyBilling, BillingAnEarlierMonthAgainLeavesTheCorrectedPrice) {
    addService("C1",
               {{"INICORSER", "01/2024"}, {"FINCORSER", "03/2024"}, {"PERCORSER", 2}, {"CUSINICOR", 100}});
    ContractRun again = runOf("01/2024");
    again.firstCustomer = again.lastCustomer = "C1";
    for (const ContractRun& run : {runOf("03/2024"), again, runOf("04/2024")}) bill(run);
    EXPECT_EQ(rows("FATURPED", "MESREFFAT VALCONTPED"), "03/2024|106;01/2024|102;04/2024|106");
}

// The order of February is found to be wrong when the rent is the new one already. A contract that has only
// begun has one price.
TEST_F(MonthlyBilling, TellsThatADeletedBillIsMadeAgainAtTheReadjustedPrice) {
    addService("C1", {{"CUSUNICON", 1000}, {"DATPRXREA", "03/2024"}});
    addService("C2", {{"DATINISER", QDate(2024, 2, 15)}, {"DATPRXREA", "03/2025"}});
    const QList<CustomerBilling> february = bill(runOf("02/2024"));
    change("CONTASER", {"C1"}, {{"CUSUNICON", 1050}, {"DATPRXREA", "03/2025"}});
    EXPECT_EQ(bill(runOf("03/2024")).first().notes, QStringList());
    const auto notesOfAnother = [&](int customer) {
        const TmanFATURPED& order = february[customer].orders.first();
        EXPECT_TRUE(deleteOpenOrder(loaded(order.campNUMEROPED)));
        ContractRun again = runOf("02/2024");
        again.firstCustomer = again.lastCustomer = order.campCODCLIPED;
        return bill(again)[customer].notes;
    };
    EXPECT_EQ(
        notesOfAnother(0),
        QStringList{"O SERVIÇO 00015 FOI REAJUSTADO EM 03/2024. ACERTE NESTE PEDIDO O VALOR DE 02/2024."});
    EXPECT_EQ(notesOfAnother(1), QStringList());
}

TEST_F(MonthlyBilling, APreviewOfTheNextMonthLeavesThisOneItsPrice) {
    addService("C1", {{"CUSUNICON", 100},
                      {"INICORSER", "04/2024"},
                      {"FINCORSER", "12/2024"},
                      {"PERCORSER", 2},
                      {"CUSINICOR", 100}});
    ContractRun preview = runOf("04/2024");
    preview.isPreview = true;
    bill(preview);
    for (const char* month : {"03/2024", "04/2024"}) bill(runOf(month));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "100;102");
}

TEST_F(MonthlyBilling, BillsAQuarterAtOnceAndOnlyOnce) {
    setPeriod("C1", "T");
    change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "01/2024"}, {"HISTMANCLI", "CONTRATO 4711 - %"}});
    addService("C1");
    EXPECT_TRUE(bill(runOf("03/2024")).first().orders.isEmpty());
    EXPECT_EQ(rows("FATURINS", "MESREFFAT"), "");
    EXPECT_FALSE(bill(runOf("04/2024")).first().orders.isEmpty());
    EXPECT_EQ(bill(runOf("04/2024")).first().exclusion, Exclusion::AlreadyBilled);

    EXPECT_EQ(rows("FATURPED", "NUMEROPED ORIGEMPED MESREFFAT GRANFEPED CONTEUDPED CODSERPED"),
              "8000001|T|04/2024|N|S|1401");
    const TmanFATURPED order = loaded(8'000'001);
    EXPECT_EQ(order.campVALCONTPED, 300);
    EXPECT_EQ(order.KTBPEDSERVICOS.first().PEM_CODMATPEM, "001-00015");
    EXPECT_EQ(order.KTBPEDSERVICOS.first().PEM_TBDESCRMATSER,
              QStringList({"VIGIA 04/2024 (TRIMESTRAL)", "CONTRATO 4711 - 04/2024"}));
    EXPECT_EQ(rows("FATURINS", "MESREFFAT DIAMENINS"), "04/2024|0198");

    // Without that bill he is due again, in whichever month it is made.
    ASSERT_TRUE(deleteOpenOrder(order));
    EXPECT_EQ(bill(runOf("05/2024")).first().orders.value(0).campVALCONTPED, 300);
    EXPECT_TRUE(bill(runOf("07/2024")).first().orders.isEmpty());
}

TEST_F(MonthlyBilling, AnEarlierMonthOfOneCustomerIsNotThatOfTheCompany) {
    for (const char* customer : {"C1", "C2"}) addService(customer);
    bill(runOf("03/2024"));
    ContractRun again = runOf("01/2024");
    again.firstCustomer = "C1";
    user.answer("NOVAMENTE", "Sim");
    for (const auto& [last, month] : {std::pair{"C1", "03/2024"}, {"C2", "01/2024"}}) {
        again.lastCustomer = last;
        bill(again);
        EXPECT_EQ(rows("FATURINS", "MESREFFAT"), month);
    }
}

TEST_F(MonthlyBilling, APreviewWithholdsAsItsRunAfterTheCompanyHasGotAnotherCnpj) {
    ContractRun run = runOf("03/2024");
    znGERAL.DATADIA = run.issueDate;
    addService("C1");
    pending(serviceOrder(4000));
    company.change("EMPREINS", {{"CGCINS", "60746948000112"}});
    saved(serviceOrder(3000));
    for (const bool isPreview : {true, false}) {
        run.isPreview = isPreview;
        EXPECT_EQ(bill(run).first().orders.value(0).VRETCSOPED, 71) << isPreview;
    }
}

TEST_F(MonthlyBilling, GivesTheSalesmanHisCommission) {
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}});
    addService("C1");
    bill(runOf("01/2024"));
    EXPECT_EQ(rows("FATURPED", "CODVENPED COMIVENPED VALCOMIPED"), "V1|5|5");
}

// A note has one rate. One that was typed for the work was agreed on.
TEST_F(MonthlyBilling, ExtraWorkGoesWithTheContractThoughItsSalesmansRateHasChanged) {
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}});
    addService("C1");
    for (const double rate : {5, 7}) {
        TmanFATURPED work = serviceOrder(50);
        work.campCODVENPED = "V1";
        work.campCOMIVENPED = rate;
        pending(work);
    }
    change("FATURVEN", {"V1"}, {{"COMISVEN", 6}});
    bill(runOf("03/2024"));
    EXPECT_EQ(rows("FATURPED", "COMIVENPED VALCONTPED VALCOMIPED").section(';', 2), "6|150|9;7|50|3.5");
}

// A note has one municipal service, one place, one rate, and one mark for the ISS that is withheld.
TEST_F(MonthlyBilling, WhatACityTaxesOtherwiseGetsItsOwnNote) {
    company.add("LIVROSER", {{"CODSERSMU", "0702"}, {"NOMESMU", "OBRAS"}, {"ALIQISSSMU", 5}});
    company.add("FATURTSE", {{"CODSERCON", "OBRA"}, {"CODSERTSE", "0702"}, {"CUSUNITSE", 900}});
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "NNNS"}});
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    addService("C1", {{"CUSUNICON", 1000}});
    addService("C1", {{"CODSERCON", "OBRA"}});
    addService("C1", {{"CUSUNICON", 600}, {"MUNPRESER", "CURIT"}});
    addService("C1", {{"CUSUNICON", 75}});
    pending(serviceOrder(50));
    for (const double value : {30, 20}) {
        TmanFATURPED other = serviceOrder(value);
        other.KTBPEDSERVICOS[0].PEM_ISCODBASISS = true;
        other.ALIQISSPED = 3;
        pending(other);
    }
    ContractRun run = runOf("03/2024");
    for (const bool isPreview : {true, false}) {
        run.isPreview = isPreview;
        const CustomerBilling result = bill(run).first();
        EXPECT_EQ(result.orders.size(), 4);
        EXPECT_EQ(result.notes.value(0).endsWith(": 4 NOTAS."), isPreview);
    }
    EXPECT_EQ(
        rows("FATURPED", "NUMEROPED CODSERPED MUNPREPED VALSERPED VALISSCPED VALISSRPED").section(';', 3),
        "8000001|1401|SPAUL|1125|22.5|0;8000002|0702|SPAUL|900|45|0;8000003|1401|CURIT|600|12|12;"
        "8000004|1401|SPAUL|50|1.5|1.5");
    EXPECT_EQ(loaded(8'000'004).campVECTOPED, loaded(8'000'001).campVECTOPED);
    for (const int order : {8'000'001, 8'000'004}) EXPECT_EQ(faultOfWaitingContent(loaded(order)), "");

    // What goes beside the contract's note can be corrected alone, and the others stand.
    ASSERT_TRUE(deleteOpenOrder(loaded(8'000'004)));
    TmanFATURPED wrong = loaded(3);
    wrong.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 25;
    saved(wrong);
    pending(serviceOrder(40));
    run.firstCustomer = run.lastCustomer = "C1";
    user.answer("NOVAMENTE", "Não");
    const CustomerBilling beside = bill(run).first();
    EXPECT_EQ(beside.orders.size(), 1);
    EXPECT_EQ(beside.orders.value(0).campVALSERPED, 55);
    EXPECT_EQ(beside.notes, QStringList{noteOfWaiting(4)});
    ASSERT_TRUE(deleteOpenOrder(loaded(4)));
    run = runOf("03/2024");

    // One was wrong. The others stand.
    ASSERT_TRUE(deleteOpenOrder(loaded(8'000'002)));
    const QList<TmanFATURPED> again = bill(run).first().orders;
    EXPECT_EQ(again.size(), 1);
    EXPECT_EQ(again.value(0).campVALSERPED, 900);
}

TEST_F(MonthlyBilling, ExtraWorkIsBilledThoughTheBillingServiceOfABilledContractIsGone) {
    addService("C1");
    ContractRun run = runOf("03/2024");
    bill(run);
    pending(serviceOrder(50));
    ASSERT_TRUE(FATURTSE.seek({"00015"}) && removeRecord(FATURTSE.table));
    run.firstCustomer = run.lastCustomer = "C1";
    user.answer("NOVAMENTE", "Não");
    const int number = bill(run).first().orders.value(0).campNUMEROPED;
    EXPECT_EQ(loaded(number).campVALSERPED, 50);

    // It stays in its city when a wrong customer is typed there, and the right one again.
    user.inForm("TFRMPEDINCALTSERVICOS", [&] {
        for (const char* customer : {"C2", "C1"}) {
            user.type("TXTCODCLIPED", customer);
            user.key(Qt::Key_Return);
        }
        user.press("BTNOK");
    });
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    EXPECT_EQ(loaded(number).campMUNPREPED, "SPAUL");
}

TEST_F(MonthlyBilling, ARepairGoesWithTheContractOfACustomerWhoHasMoved) {
    addService("C1");
    pending(serviceOrder(50));
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    ContractRun run = runOf("03/2024");
    run.isPreview = true;
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 150);
    addService("C1", {{"MUNPRESER", "SPAUL"}});
    EXPECT_EQ(bill(run).first().orders.value(1).campVALCONTPED, 150) << "has a note for its own city";
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 100);
}

TEST_F(MonthlyBilling, EachActivityOfTheCityHasItsOwnNoteAndSoHasEachRateOfIrrf) {
    for (const auto& [code, activity, irrf] :
         {std::tuple{"SUP", "SUP", 0}, {"DEV", "DEV", 0}, {"LIMP", "DEV", 1}}) {
        company.add("FATURTSE", {{"CODSERCON", code}, {"CODSERTSE", "1401"}, {"CUSUNITSE", 100}});
        company.add("LIVROSER", {{"CODSERSMU", "1401"},
                                 {"CODMUNSMU", "SPAUL"},
                                 {"CODFATSMU", code},
                                 {"CODATIVSMU", activity},
                                 {"ALIQIRFSER", irrf}});
        for (int count = 0; count < 2; ++count) addService("C1", {{"CODSERCON", code}});
    }
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.size(), 3);

    // Typed work goes under that of the contract, and has its IRRF.
    for (int count = 0; count < 4; ++count)
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
    change("LIVROSER", {"1401"}, {{"ALIQIRFSER", 1.5}});
    TmanFATURPED work = serviceOrder(50);
    work.KTBPEDSERVICOS.first().PEM_ISCODBASIRF = true;
    pending(work);
    const TmanFATURPED order = bill(runOf("04/2024")).first().orders.value(0);
    EXPECT_EQ(order.campVALCONTPED, 250);
    EXPECT_EQ(billingServiceOf(order), "LIMP");
}

TEST_F(MonthlyBilling, EachServiceIsBilledOnceAMonthOnItsDayAndByItsCompany) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO);
    const auto billed = [&](const char* month, const char* firstDay, const char* lastDay, const char* by) {
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = by;
        ContractRun run = runOf(month);
        run.services.firstDay = firstDay;
        run.services.lastDay = lastDay;
        const QList<TmanFATURPED> orders = bill(run).first().orders;
        return orders.isEmpty() ? 0 : orders.first().campVALCONTPED;
    };
    change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "02/2024"}});  // by a version without months of services
    addService("C1", {{"CUSUNICON", 1}, {"CODEMPSER", "01"}});
    addService("C1", {{"CUSUNICON", 20}, {"DIAVECTO", "20"}});
    addService("C1", {{"CUSUNICON", 300}, {"CODEMPSER", "02"}});
    EXPECT_EQ(billed("02/2024", "01", "98", "02"), 0);
    EXPECT_EQ(billed("03/2024", "01", "15", "01"), 1);
    EXPECT_EQ(billed("03/2024", "01", "15", "01"), 0);
    EXPECT_EQ(billed("03/2024", "01", "98", "02"), 320);
    EXPECT_EQ(billed("03/2024", "01", "98", "01"), 0);
    addService("C1", {{"CUSUNICON", 4000}});
    EXPECT_EQ(billed("03/2024", "01", "98", "01"), 4000);
    EXPECT_EQ(billed("04/2024", "01", "98", "01"), 4021);
    EXPECT_EQ(billed("04/2024", "01", "98", "02"), 300);

    change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "03/2024"}});  // corrected by hand, to bill all of them again
    EXPECT_EQ(billed("04/2024", "01", "15", "01"), 4001);
    EXPECT_EQ(billed("04/2024", "01", "98", "01"), 20);
}

// A bus costs 1000.00 a month, paid in advance on the 5th, and what it has driven is charged on the 15th.
TEST_F(MonthlyBilling, WhatIsMeasuredIsBilledAfterTheNextMonthsRent) {
    addService("C1", {{"CUSUNICON", 1000}, {"DIAVECTO", "05"}});
    addService("C1", {{"CUSUNICON", 70}, {"DIAVECTO", "15"}, {"DATAINC", QDate(2024, 1, 31)}});
    QStringList notes;
    const auto billed = [&](const QDate& day, const char* month, const char* firstDay, const char* lastDay) {
        znGERAL.DATADIA = day;
        ContractRun run = runOf(month);
        run.services.firstDay = firstDay;
        run.services.lastDay = lastDay;
        const CustomerBilling result = bill(run).first();
        notes = result.notes;
        return result.orders.isEmpty() ? 0 : result.orders.first().campVALCONTPED;
    };
    for (const auto& [day, rented, measured] :
         {std::tuple{QDate(2024, 1, 25), "02/2024", "01/2024"}, {QDate(2024, 2, 25), "03/2024", "02/2024"}}) {
        EXPECT_EQ(billed(day, rented, "01", "05"), 1000);
        addService("C1", {{"CUSUNICON", 8}, {"DIAVECTO", "15"}, {"DATAINC", QDate(2024, 5, 2)}});
        EXPECT_EQ(billed(day.addDays(8), measured, "06", "98"), 70) << "was typed later";
        ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"CUSUNICON"}, {8.0}) && removeRecord(DMCONTAS.TBCONTASER));
    }

    // A bus has another meter, which was typed after the others were billed.
    addService("C1", {{"CUSUNICON", 9}, {"DIAVECTO", "15"}, {"DATINISER", QDate(2024, 2, 1)}});
    EXPECT_EQ(billed({2024, 3, 5}, "02/2024", "06", "98"), 9);

    // Another bus came after the rent of its first month was billed.
    addService("C1", {{"CUSUNICON", 500}, {"DIAVECTO", "05"}, {"DATINISER", QDate(2024, 3, 1)}});
    EXPECT_EQ(billed({2024, 3, 25}, "04/2024", "01", "05"), 1500);
    EXPECT_TRUE(notes.value(0).startsWith("SERVIÇO INICIADO EM 01/03/2024 NÃO FOI FATURADO ATÉ 03/2024"));
}

// On 28 January, when February's rent has been billed.
TEST_F(MonthlyBilling, ExtraWorkGoesWithWhatIsStillToBeMeasuredThisMonth) {
    addService("C1", {{"CUSUNICON", 1000}, {"DIAVECTO", "05"}});
    addService("C1", {{"CUSUNICON", 70}, {"DIAVECTO", "15"}, {"DATINISER", QDate(2024, 1, 1)}});
    ContractRun run = runOf("02/2024");
    run.services.lastDay = "05";
    bill(run);
    znGERAL.DATADIA = QDate(2024, 1, 28);
    EXPECT_EQ(contractMonthFor(false), "03/2024");
    TmanFATURPED trip = serviceOrder(50);
    trip.campEMITENFPED = "M";
    trip.campMESREFFAT = contractMonthFor(true);
    saved(trip);
    run = runOf("01/2024");
    run.services.firstDay = "06";
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 120);
}

// A laboratory bills packages on the first day of a month, and samples once they are counted.
TEST_F(MonthlyBilling, ExtraWorkGoesWithThisMonthsSamplesThoughItsPackagesAreBilled) {
    ASSERT_TRUE(GRAVAFLAG(flg48EMPTEMCON, "S"));
    znGERAL.KISTEMNFdePRODUTO = false;
    addService("C1", {{"DIAVECTO", "05"}});
    addService("C2", {{"DIAVECTO", "20"}});
    TmanFATURPED trip = serviceOrder(50);
    const int ofMarch = pending(trip).campNUMEROPED;
    trip.campNUMEROPED = ofMarch + 1;
    trip.campCODCLIPED = "C2";
    pending(trip);
    znGERAL.DATADIA = QDate(2024, 4, 1);
    ContractRun run = runOf("04/2024");
    run.services.lastDay = "05";
    bill(run);

    for (const auto& [customer, number, month] :
         {std::tuple{"C1", ofMarch, "05/2024"}, {"C2", ofMarch + 1, "04/2024"}}) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        user.answer("Confirma Duplicação", "Sim");
        ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_EQ(loaded(number + 2).campMESREFFAT, month) << "copied for " << customer;
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", customer);
            user.choose("RADEMITENFPED", "Contrato");
            EXPECT_EQ(user.text("TXTMESREFFAT"), month) << "typed for " << customer;
            user.answer("o que foi digitado", "Sim");
            user.press("BTNCANCELA");
        });
        EXPECT_FALSE(OrderEntry().FATURPED_INCALT(fmINCLUSAO));
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", QString(customer) == "C1" ? "C2" : "C1");
            user.key(Qt::Key_Return);
            EXPECT_NE(user.text("TXTMESREFFAT"), month) << "the copy is for another than " << customer;
            user.answer("o que foi digitado", "Sim");
            user.press("BTNCANCELA");
        });
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number + 2));
        EXPECT_FALSE(OrderEntry().FATURPED_INCALT(fmALTERACAO));
    }
    run = runOf("04/2024");
    run.services.firstDay = "06";
    EXPECT_EQ(bill(run).last().orders.value(0).campVALCONTPED, 200);
}

// On 6 March, when March's rent has been billed, and later its services.
TEST_F(MonthlyBilling, ExtraWorkGoesWithThisMonthsServicesThoughItsRentIsBilled) {
    addService("C1");
    addService("C1", {{"NUMSEQSER", 2}, {"TIPOSERSER", "L"}});
    znGERAL.DATADIA = QDate(2024, 3, 6);
    bill(runOf("03/2024", "L"));
    EXPECT_EQ(contractMonthFor(true), "03/2024");
    bill(runOf("03/2024"));
    EXPECT_EQ(contractMonthFor(true), "04/2024");
}

// On 2 April, when April's rent has been billed, and March's services have not.
TEST_F(MonthlyBilling, ExtraWorkGoesWithLastMonthsServicesThoughThisMonthsRentIsBilled) {
    addService("C1");
    addService("C1", {{"NUMSEQSER", 2}, {"TIPOSERSER", "L"}});
    znGERAL.DATADIA = QDate(2024, 3, 5);
    bill(runOf("02/2024"));
    znGERAL.DATADIA = QDate(2024, 4, 2);
    bill(runOf("04/2024", "L"));
    TmanFATURPED visit = serviceOrder(50);
    visit.campEMITENFPED = "M";
    visit.campMESREFFAT = contractMonthFor(true);
    saved(visit);
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 150);
}

// Its month is proposed while somebody waits, and over a slow network.
TEST_F(MonthlyBilling, TheMonthOfExtraWorkIsKnownWithoutAllOrdersOfTheLastRuns) {
    for (int i = 0; i < 300; ++i)
        company.add("FATURPED", {{"NUMEROPED", kFirstContractOrder + i},
                                 {"MESREFFAT", "03/2024"},
                                 {"TIPOSERPED", "S"},
                                 {"DATAPED", QDate(2024, 3, 1)}});
    Installation::change("FATURINS", {{"MESREFFAT", "03/2024"}});
    znGERAL.DATADIA = QDate(2024, 3, 6);
    for (const bool hasServicesOnly : {true, false}) {
        size_t read = 0;
        const QScopedValueRollback counting(HostFile::onRead,
                                            {[&](const std::string&, size_t bytes) { read += bytes; }});
        EXPECT_EQ(contractMonthFor(hasServicesOnly), "04/2024");
        EXPECT_LT(read, 200'000U);
    }
}

// 30.00 less for the second child, on the 20th. What is billed on that day may have its own discounts.
TEST_F(MonthlyBilling, ADiscountIsTakenOffWhatIsBilledOnAnotherDayWhereItsOwnCannotBearIt) {
    const auto billed = [](const char* month, const char* firstDay, const char* lastDay) {
        ContractRun run = runOf(month);
        run.services.firstDay = firstDay;
        run.services.lastDay = lastDay;
        run.firstCustomer = "C1";  // he would be asked about if anything was billed twice
        const TmanFATURPED order = bill(run).first().orders.value(0);
        return std::pair(order.campVALCONTPED, order.campVECTOPED.day());
    };
    addService("C1", {{"CUSUNICON", 20}, {"DIAVECTO", "05"}});
    addService("C1");
    addService("C1", {{"CUSUNICON", -30}, {"DIAVECTO", "20"}});
    for (const auto& [month, onThe20th] : {std::pair{"03/2024", 0.0}, {"04/2024", 20.0}}) {
        if (onThe20th != 0) addService("C1", {{"CUSUNICON", onThe20th}, {"DIAVECTO", "20"}});
        EXPECT_EQ(billed(month, "01", "05"), std::pair(20.0, 5));
        EXPECT_EQ(billed(month, "06", "15"), std::pair(70.0, 10));
        EXPECT_EQ(billed(month, "16", "31").first, onThe20th);
    }
    addService("C1", {{"CUSUNICON", 50}, {"DIAVECTO", "20"}});
    EXPECT_EQ(billed("05/2024", "06", "15"), std::pair(100.0, 10));
    EXPECT_EQ(billed("05/2024", "16", "31"), std::pair(40.0, 20));
}

// 30.00 off a licence, entered under another code of the city.
TEST_F(MonthlyBilling, ADiscountThatWouldMakeANoteOfItsOwnIsToldWithItsCure) {
    company.add("LIVROSER", {{"CODSERSMU", "1402"}, {"ALIQISSSMU", 5}});
    company.add("FATURTSE", {{"CODSERCON", "MENOS"}, {"CODSERTSE", "1402"}, {"CUSUNITSE", -30}});
    addService("C1", {{"CODSERCON", "MENOS"}});
    addService("C1");
    const CustomerBilling refused = bill(runOf("03/2024")).first();
    EXPECT_TRUE(refused.orders.isEmpty());
    EXPECT_TRUE(refused.notes.value(0).endsWith("QUE O SERVIÇO QUE ELE REDUZ: MENOS."));
    change("FATURTSE", {"MENOS"}, {{"CODSERTSE", "1401"}});
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 70);
}

// A pupil who pays by the quarter changes his class in the midst of one: the new class has bills of its own.
TEST_F(MonthlyBilling, ADiscountWithoutAnythingToReduceIsGivenWithTheNextBill) {
    setPeriod("C1", "T");
    addService("C1", {{"CUSUNICON", -45}});
    addService("C1", {{"DATFINSER", QDate(2024, 4, 30)}});
    bill(runOf("03/2024"));
    addService("C1", {{"CUSUNICON", 400}, {"DATINISER", QDate(2024, 5, 1)}});
    bill(runOf("05/2024"));
    for (const char* month : {"06/2024", "07/2024"}) {
        const CustomerBilling left = bill(runOf(month)).first();
        EXPECT_TRUE(left.orders.isEmpty());
        EXPECT_THAT(left.notes.join('|').toStdString(), testing::HasSubstr("DÊ OS DE " + std::string(month)));
        TmanFATURPED credit = serviceOrder(-45);
        credit.campEMITENFPED = "M";
        credit.campMESREFFAT = month;
        saved(credit);
    }
    EXPECT_EQ(bill(runOf("08/2024")).first().orders.value(0).campVALCONTPED, 3 * (400 - 45) - 2 * 45);
}

TEST_F(MonthlyBilling, NothingFallsDueBeforeItsIssue) {
    company.add("FATURTCP", {{"CODIGOTCP", "F10"},
                             {"NOMETCP", "DIA 10"},
                             {"TIPOTCP", "F"},
                             {"TOTPARCTCP", 1},
                             {"CONDTCP", packDays({10})}});
    const struct {
        Values service;
        QDate issue, due;
    } cases[] = {
        {{{"CODTCPSER", "F10"}}, {2024, 1, 5}, {2024, 1, 10}},
        {{{"CODTCPSER", "F10"}}, {2024, 1, 11}, {2024, 2, 10}},
        {{{"CODTCPSER", "F10"}}, {2023, 12, 10}, {2023, 12, 10}},
        {{{"CODTCPSER", "F10"}}, {2023, 11, 28}, {2023, 12, 10}},
        {{{"CODTCPSER", "1X"}}, {2024, 1, 20}, {2024, 2, 19}},
        {{{"MESVECTO", "S"}}, {2024, 1, 15}, {2024, 2, 10}},
        {{}, {2024, 1, 15}, {2024, 2, 10}},
        {{}, {2023, 12, 5}, {2024, 1, 10}},
    };
    znGERAL.DATADIA = QDate(2023, 11, 28);
    ContractRun run = runOf("12/2023");
    run.isPreview = true;
    for (const auto& [service, issue, due] : cases) {
        addService("C1", service);
        run.issueDate = issue;
        EXPECT_EQ(bill(run).first().orders.value(0).campVECTOPED, due) << issue.toString().toStdString();
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
    }

    // The city has refused the note until the contract's day was over.
    addService("C1");
    run.isPreview = false;
    bill(run);
    znGERAL.DATADIA = QDate(2024, 1, 11);
    issued(loaded(8'000'001), 1);
    EXPECT_EQ(rows("CONTACOM", "VECTOCOM"), "10/02/2024");
}

// March is billed on 5 February. The copy of its cancelled note belongs to it, too.
TEST_F(MonthlyBilling, ABillIsDueInItsMonthAlsoWhenItIsAlteredOrCopiedBefore) {
    company.add("FATURTCP", {{"CODIGOTCP", "F10"},
                             {"NOMETCP", "DIA 10"},
                             {"TIPOTCP", "F"},
                             {"TOTPARCTCP", 1},
                             {"CONDTCP", packDays({10})}});
    addService("C1", {{"CODTCPSER", "F10"}});
    ContractRun run = runOf("03/2024");
    run.issueDate = znGERAL.DATADIA = QDate(2024, 2, 5);
    const int number = bill(run).first().orders.value(0).campNUMEROPED;
    for (const QDate& day : {QDate(2024, 2, 6), QDate(2024, 3, 10)}) {
        znGERAL.DATADIA = day;
        EXPECT_EQ(saved(loaded(number)).campVECTOPED, QDate(2024, 3, 10));
    }
    znGERAL.DATADIA = run.issueDate;
    TmanFATURPED note = issued(loaded(number), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(rows("FATURPED", "VECTOPED"), "10/03/2024;10/03/2024");
}

TEST_F(MonthlyBilling, WhatIsPaidOnThe31stIsDueOnThatDayAgainAfterFebruary) {
    addService("C1", {{"DIAVECTO", "31"}});
    ContractRun run = runOf("01/2024");
    run.issueDate = znGERAL.DATADIA = QDate(2024, 1, 31);
    TmanFATURPED note = issued(bill(run).first().orders.value(0), 1);
    EXPECT_EQ(note.campVECTOPED, QDate(2024, 2, 29));
    ASSERT_TRUE(cancelIssuedOrder(note));
    znGERAL.DATADIA = QDate(2024, 3, 4);
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(1).campVECTOPED, QDate(2024, 3, 31));
    znGERAL.DATADIA = QDate(2024, 5, 2);
    EXPECT_EQ(issued(loaded(1), 2).campVECTOPED, QDate(2024, 5, 31));
}

// As meals beyond a number, or the coffees of a machine that stood still.
TEST_F(MonthlyBilling, WhatWasWorthNothingInAMonthIsntMissedInTheNext) {
    company.add("CONTAMOE", {{"CODMOE", "CAFE"}, {"TIPOMOE", "M"}});
    const auto count = [&](int month, double coffees) {
        company.add("CONTACOT",
                    {{"CODMOE", "CAFE"},
                     {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2024, month, 1))},
                     {"VALORCOT", coffees}});
    };
    addService("C1");
    addService("C1", {{"CODMOESER", "CAFE"}, {"DTMOEDA", kBilledMonth}, {"CUSUNICON", 2}});
    for (const int month : {1, 3}) count(month, 50);
    count(2, 0.000001);
    bill(runOf("01/2024"));
    const CustomerBilling february = bill(runOf("02/2024")).first();
    EXPECT_EQ(february.orders.value(0).campVALCONTPED, 100);
    EXPECT_EQ(february.notes, QStringList());
    const CustomerBilling march = bill(runOf("03/2024")).first();
    EXPECT_EQ(march.orders.value(0).campVALCONTPED, 200);
    EXPECT_EQ(march.notes, QStringList());
}

TEST_F(MonthlyBilling, TellsWhatIsNotBilled) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2024, 2, 15)}});
    company.add("FATURTSE", {{"CODSERCON", "NOVO"}, {"CODSERTSE", "1401"}});
    for (int i = 0; i < 2; ++i) addService("C1", {{"CODCONCLI", "01"}});
    addService("C1", {{"CODSERCON", "NOVO"}});
    const TmanFATURPED waiting = pending(serviceOrder(50));
    EXPECT_EQ(bill(runOf("02/2024")).first().notes, QStringList{"SERVIÇO SEM VALOR, NÃO FOI FATURADO: NOVO"});
    CustomerBilling result = bill(runOf("03/2024")).first();
    EXPECT_EQ(result.exclusion, Exclusion::NoService);
    EXPECT_EQ(result.notes,
              QStringList({"SERVIÇO DE CONTRATO RESCINDIDO EM 15/02/2024, NÃO FOI FATURADO: 00015, 00015",
                           "SERVIÇO SEM VALOR, NÃO FOI FATURADO: NOVO", noteOfWaiting(1)}));
    change("FATURTSE", {"NOVO"}, {{"CUSUNITSE", 70}});
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 120);
    EXPECT_EQ(bill(runOf("04/2024")).first().notes, QStringList());
}

// Who has paid for the quarter or the year would be named in each of its months.
TEST_F(MonthlyBilling, AnEndedContractIsToldWhenItsNextBillWouldBeDue) {
    setPeriod("C1", "T");
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2024, 2, 15)}});
    addService("C1", {{"CODCONCLI", "01"}});
    QStringList told;
    for (const char* month : {"01/2024", "02/2024", "03/2024", "04/2024", "05/2024"}) {
        const CustomerBilling result = bill(runOf(month)).first();
        for (const QString& note : result.notes) told << month + (": " + note);
    }
    EXPECT_EQ(told,
              QStringList{"04/2024: SERVIÇO DE CONTRATO RESCINDIDO EM 15/02/2024, NÃO FOI FATURADO: 00015"});
}

TEST_F(MonthlyBilling, WhoGivesUpBeforeHisFirstDayOwesNothing) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2024, 3, 10)}});
    addService("C1");
    for (const int month : {3, 6})
        addService("C1", {{"CODCONCLI", "01"}, {"CUSUNICON", 260}, {"DATINISER", QDate(2024, month, 15)}});
    QStringList told;
    for (const char* month : {"02/2024", "03/2024", "04/2024", "05/2024", "06/2024", "07/2024"}) {
        const CustomerBilling result = bill(runOf(month)).first();
        EXPECT_EQ(result.orders.value(0).campVALCONTPED, 100) << month;
        for (const QString& note : result.notes) told << month + (": " + note);
    }
    const QString note = ": SERVIÇO DE CONTRATO RESCINDIDO EM 10/03/2024, NÃO FOI FATURADO: 00015";
    EXPECT_EQ(told, QStringList({"04/2024" + note, "06/2024" + note}));
}

// He has come back, and his contract still has that day.
TEST_F(MonthlyBilling, WhoAltersAServiceThatItsEndedContractChargesNoMoreIsTold) {
    company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", "01"}, {"DATRESCON", QDate(2024, 2, 10)}});
    addService("C1", {{"CODCONCLI", "01"}});
    const auto alter = [](const char* day, const QDate& start, const QDate& end = {}) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
        TmanCONTASER service;
        service.PREPVAR(fmALTERACAO);
        service.DIAVECTO = day;
        service.DATINISER = start;
        service.DATFINSER = end;
        EXPECT_TRUE(service.MANUT_KMENS(fmALTERACAO));
    };
    bill(runOf("01/2024"));
    znGERAL.DATADIA = QDate(2024, 3, 2);
    alter("15", {});  // for February, which is still to be billed
    ContractRun late = runOf("02/2024");
    late.issueDate = znGERAL.DATADIA;
    bill(late);
    znGERAL.DATADIA = QDate(2024, 2, 9);  // he is still there
    alter("16", {});
    znGERAL.DATADIA = QDate(2024, 3, 2);
    alter("99", {});
    alter("20", QDate(2024, 1, 1), QDate(2024, 2, 10));  // he has left, and so this ends, too
    for (const QDate& start : {QDate(), QDate(2024, 6, 3)}) {
        user.answer("O CONTRATO 01 VAI ATÉ 10/02/2024");
        alter("20", start);
    }
}

// Half of the month was billed under the former one, or is left out by the first day of the next.
TEST_F(MonthlyBilling, WhoStaysUnderAnotherContractReadsWhichDaysNoBillHas) {
    company.add("CONTAETC", {{"CODIGOETC", "DIAS"}, {"CALENDETC", "M"}});
    for (const auto& [contract, end] :
         {std::pair{"01", QDate(2024, 3, 15)}, {"02", QDate(2024, 4, 10)}, {"03", QDate()}, {"04", QDate()}})
        company.add("CONTACON", {{"CODCLICON", "C1"}, {"CODIGOCON", contract}, {"DATRESCON", end}});
    addService("C1", {{"CODCONCLI", "01"}, {"CODETCSER", "DIAS"}, {"CUSUNICON", 3100}});
    const auto moveTo = [](const char* contract, const QDate& start) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
        TmanCONTASER service;
        service.PREPVAR(fmALTERACAO);
        service.CODCONCLI = contract;
        service.DATINISER = start;
        EXPECT_TRUE(service.MANUT_KMENS(fmALTERACAO));
    };
    bill(runOf("02/2024"));
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 1500);
    user.answer("JÁ FOI FATURADO ATÉ 31/03/2024, COM OUTRO PERÍODO DE COBRANÇA");
    moveTo("02", {});
    moveTo("03", QDate(2024, 4, 11));
    EXPECT_EQ(
        bill(runOf("04/2024")).first().notes,
        QStringList{
            "O SERVIÇO 00015 SÓ VOLTA EM 11/04/2024, E ATÉ LÁ FICA SEM COBRANÇA. GERE O PEDIDO SEM ESSE INÍCIO, SE FOI PRESTADO."});
    EXPECT_EQ(bill(runOf("05/2024")).first().notes, QStringList());
    // Who comes back after months owes no more for May.
    change("CONTACON", {"C1", "03"}, {{"DATRESCON", QDate(2024, 5, 10)}});
    znGERAL.DATADIA = QDate(2024, 8, 1);
    moveTo("04", QDate(2024, 4, 11));
}

TEST_F(MonthlyBilling, NamesExtraWorkForWhichThereIsNoContractOfItsKind) {
    addService("C1");
    TmanFATURPED rental = serviceOrder(250);
    rental.campTIPOSERPED = "L";
    pending(rental);
    const QString note = "O PEDIDO 1 NÃO FOI FATURADO COM O CONTRATO: É DE LOCAÇÃO. EMITA-O À PARTE.";
    EXPECT_EQ(bill(runOf("03/2024")).first().notes, QStringList{note});
    addService("C1", {{"TIPOSERSER", "L"}, {"DIAVECTO", "20"}});
    ContractRun next = runOf("04/2024");
    next.services.lastDay = "15";
    EXPECT_EQ(bill(next).first().notes, QStringList());
    EXPECT_EQ(bill(runOf("04/2024", "L")).first().orders.value(0).campVALCONTPED, 350);
}

// A tent is rented for a week at the end of the month, whose bills have been made.
TEST_F(MonthlyBilling, NamesWhatBeganAfterItsMonthWasBilled) {
    company.add("CONTAETC", {{"CODIGOETC", "DIAS"}, {"CALENDETC", "M"}});
    addService("C1");
    bill(runOf("03/2024"));
    addService("C1", {{"TIPOSERSER", "L"}, {"DATINISER", QDate(2020, 1, 1)}});
    EXPECT_EQ(bill(runOf("03/2024", "L")).first().notes, QStringList()) << "the office's first month";
    addService("C2", {{"CODETCSER", "DIAS"},
                      {"CUSUNICON", 3100},
                      {"DATINISER", QDate(2024, 3, 23)},
                      {"DATFINSER", QDate(2024, 3, 29)}});
    ContractRun next = runOf("04/2024");
    next.isPreview = true;
    const auto notes = [&] { return bill(next).last().notes.join(""); };
    EXPECT_TRUE(notes().startsWith("SERVIÇO INICIADO EM 23/03/2024 NÃO FOI FATURADO ATÉ 03/2024: 00015"));
    EXPECT_EQ(bill(runOf("03/2024")).last().orders.value(0).campVALCONTPED, 700);
    EXPECT_EQ(notes(), "");

    // Typed after the bill of the month with which it has begun, beside others.
    for (const QDate& first : {QDate(2024, 3, 1), QDate(2024, 2, 1)}) {
        addService("C2", {{"DATINISER", first}});
        EXPECT_TRUE(notes().contains(
            first.toString("'SERVIÇO INICIADO EM' dd/MM/yyyy 'NÃO FOI FATURADO ATÉ 03/2024: 00015'")));
    }
    const QString former = notes();
    addService("C2", {{"DATINISER", QDate(2023, 3, 1)}});
    EXPECT_EQ(notes(), former) << "it was typed anew";
}

// A school has no lessons in July. Its pupils pay on several days, each of which has a run of its own.
TEST_F(MonthlyBilling, AMonthThatNobodyWasBilledForIsMissedByNoService) {
    for (const char* day : {"05", "15"}) addService("C1", {{"DIAVECTO", day}});
    bill(runOf("06/2024"));
    znGERAL.DATADIA = QDate(2024, 8, 2);
    ContractRun august = runOf("08/2024");
    august.services.lastDay = "10";
    bill(august);
    august.services = {"08/2024", "11", "98", "S"};
    EXPECT_EQ(bill(august).first().notes, QStringList());

    // August's bills are in the history when the second run of September misses what has begun after them.
    while (DMFATURA.TBFATURPED.first()) moveToHistory(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    addService("C2", {{"DATINISER", QDate(2024, 8, 20)}});
    ContractRun september = runOf("09/2024");
    september.services.lastDay = "08";
    bill(september);
    EXPECT_EQ(bill(runOf("09/2024")).last().notes.filter("INICIADO EM 20/08/2024 NÃO FOI FATURADO").size(),
              1);
}

// A rented machine broke down on 14/02, when that month had been charged.
TEST_F(MonthlyBilling, NamesWhatTheReplacedMachineHasChargedForItsSuccessor) {
    addService("C1", {{"TIPOSERSER", "L"}});
    for (const char* month : {"01/2024", "02/2024"}) bill(runOf(month, "L"));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"DATFINSER", QDate(2024, 2, 14)}});
    addService("C1", {{"TIPOSERSER", "L"}, {"DATINISER", QDate(2024, 2, 15)}});
    EXPECT_TRUE(
        bill(runOf("03/2024", "L"))
            .first()
            .notes.join("")
            .endsWith("COBRE-O COM UM PEDIDO. DESCONTE O QUE 00015 JÁ TIVER COBRADO DEPOIS DE 14/02/2024."));
}

// His price was to be agreed anew first.
TEST_F(MonthlyBilling, NamesWhoWasLeftOutOfAnEarlierRun) {
    setPeriod("C1", "T");
    addService("C1", {{"DATPRXREA", "04/2024"}});
    addService("C2");
    bill(runOf("01/2024"));
    user.answer("próximo reajuste", "Não");
    user.answer("também NÃO", "Sim");
    bill(runOf("04/2024"));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"DATPRXREA", "04/2025"}});
    ContractRun next = runOf("05/2024");
    next.isPreview = true;
    const auto notes = [&] { return bill(next).first().notes.join(""); };
    EXPECT_TRUE(notes().startsWith("SERVIÇO PREVISTO PARA 01/04/2024 NÃO FOI FATURADO ATÉ 04/2024: 00015"));
    TmanFATURPED quarter = bill(runOf("04/2024")).first().orders.value(0);
    EXPECT_EQ(quarter.campVALCONTPED, 300);
    EXPECT_EQ(notes(), "");

    // Its note was wrong, and is to be made again.
    ASSERT_TRUE(issueServiceOrder(quarter = loaded(quarter.campNUMEROPED)) && cancelIssuedOrder(quarter));
    EXPECT_TRUE(notes().startsWith("SERVIÇO PREVISTO PARA 01/04/2024 NÃO FOI FATURADO"));
    user.answer("", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, quarter.campNUMEROPED) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(notes(), "");
}

TEST_F(MonthlyBilling, TellsThatTheCopyOfLastMonthsNoteBillsThisOne) {
    for (int i = 0; i < 2; ++i) addService("C1");
    change("CONTACLI", {"C1"}, {{"HISTMANCLI", "CONTRATO 4711 - %"}});
    const TmanFATURPED march = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    znGERAL.DATADIA = QDate(2024, 4, 2);
    user.answer("a cobrança de 03/2024 (a cópia será de 04/2024), o vencimento em 10/04/2024.", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(1).KTBPEDSERVICOS[0].PEM_TBDESCRMATSER,
              QStringList({"VIGIA 04/2024", "CONTRATO 4711 - 04/2024"}));
    {
        const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 1);
        const Installation::Station other([](Installation::Station& station) {
            Table customers(Installation::folder() + DMCONTAS.TBCONTACLI.fileName());
            ASSERT_TRUE(customers.open() && customers.seek("C1") && customers.edit());
            station.stay();
        });
        user.answer("EM USO EM OUTRO EQUIPAMENTO");
        EXPECT_EQ(bill(runOf("04/2024")).first().notes,
                  QStringList{"O PEDIDO NÃO FOI GRAVADO: DADOS EM USO OU ALTERADOS POR OUTRA ESTAÇÃO."});
    }
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"QTDITESER", 2}});
    EXPECT_EQ(bill(runOf("04/2024")).first().notes,
              QStringList{"O PEDIDO 1 JÁ COBRA DESTE MÊS: 00015 (POR 100,00 EM VEZ DE 200,00), 00015. "
                          "EXCLUA UM DELES, SE FOR O MESMO."});
    EXPECT_EQ(bill(runOf("05/2024")).first().notes, QStringList());
}

// It is for another site, or for somebody else who pays.
TEST_F(MonthlyBilling, TakesTheCopyOfABillThatWaitsForOneOfItsMonth) {
    addService("C1");
    const TmanFATURPED march = bill(runOf("03/2024")).first().orders.value(0);
    znGERAL.DATADIA = QDate(2024, 4, 2);
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(1).campMESREFFAT, "03/2024");
    EXPECT_EQ(bill(runOf("04/2024")).first().notes, QStringList());
}

// The lines of the version before don't say which service they bill.
void forgetServices() {
    Table& items = DMFATURA.TBFATURPEM;
    for (bool found = items.first(); found; found = items.next())
        Installation::change(items, {{"CODMATVIN", ""}});
}

TEST_F(MonthlyBilling, TheBillsOfTheVersionBeforeStand) {
    for (const char* customer : {"C1", "C2"}) addService(customer);
    setPeriod("C2", "T");
    bill(runOf("03/2024"));
    forgetServices();
    setPeriod("C2", "M");
    const QList<CustomerBilling> inApril = bill(runOf("04/2024"));
    EXPECT_EQ(inApril.first().notes, QStringList());
    EXPECT_TRUE(inApril.last().orders.isEmpty()) << "has paid a quarter";

    // That of March was for one month, though the customer is quarterly since.
    setPeriod("C1", "T");
    bill(runOf("05/2024"));
    TmanFATURPED april = issued(loaded(8'000'003), 1);
    ASSERT_TRUE(cancelIssuedOrder(april));
    ContractRun run = runOf("04/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 100);
}

// That of April is for one month, whatever the customer's period is now, and that of a rental for nothing
// else.
TEST_F(MonthlyBilling, ADeletedBillOfTheVersionBeforeIsMissedInAnotherPeriod) {
    addService("C1");
    for (const char* month : {"03/2024", "04/2024"}) bill(runOf(month));
    setPeriod("C1", "T");
    addService("C1", {{"TIPOSERSER", "L"}});
    ContractRun run = runOf("05/2024");
    const int wrong = bill(run).first().orders.value(0).campNUMEROPED;
    bill(runOf("05/2024", "L"));
    forgetServices();
    ASSERT_TRUE(deleteOpenOrder(loaded(wrong)));
    ContractRun june = runOf("06/2024");
    june.isPreview = true;
    EXPECT_THAT(bill(june).first().notes.join(' ').toStdString(),
                testing::HasSubstr("PREVISTO PARA 01/05/2024"));
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 300);
}

// Extra work on the same service waits, too, and is a copy of last month's.
TEST_F(MonthlyBilling, ADeletedBillLeavesTheContractToItsOthersAlone) {
    setPeriod("C1", "T");
    addService("C1");
    bill(runOf("01/2024"));
    forgetServices();
    TmanFATURPED extra = serviceOrder(50);
    extra.campORIGEMPED = "P";
    extra.KTBPEDSERVICOS[0].PEM_CODMATPEM = loaded(8'000'001).KTBPEDSERVICOS[0].PEM_CODMATPEM;
    extra.campEMITENFPED = "M";
    extra.campMESREFFAT = "05/2024";
    saved(extra);
    ASSERT_TRUE(deleteOpenOrder(bill(runOf("07/2024")).first().orders.value(0)));
    for (const auto& [month, value] : {std::pair{"03/2024", 0}, {"04/2024", 300}, {"05/2024", 0}})
        EXPECT_EQ(bill(runOf(month)).first().orders.value(0, {}).campVALCONTPED, value) << month;
}

// Another program has billed him by the year until then, or another company of the office.
TEST_F(MonthlyBilling, WhatNoOrderHereTellsStaysBilledOnceALaterBillIsDeleted) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO);
    for (const char* customer : {"C1", "C2"}) {
        setPeriod(customer, "A");
        addService(customer);
    }
    change("CONTACLI", {"C1"}, {{"ULTMESSCLI", "03/2024"}});
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C2";
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    bill(run);
    ASSERT_TRUE(DMFATURA.TBFATURPED.first() && removeRecord(DMFATURA.TBFATURPED));
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    for (const CustomerBilling& wrong : bill(runOf("05/2025")))
        ASSERT_TRUE(deleteOpenOrder(wrong.orders.value(0)));
    for (const auto& [month, isDue] : {std::pair{"02/2025", false}, {"03/2025", true}})
        for (const CustomerBilling& result : bill(runOf(month)))
            EXPECT_EQ(result.orders.size(), isDue) << month;
}

TEST_F(MonthlyBilling, WhoTakesOverAContractReadsWhichMonthTheFormerCompanyHasLeftOut) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, QString("01"));
    addService("C1");
    bill(runOf("03/2024"));
    ASSERT_TRUE(DMFATURA.TBFATURPED.first() && removeRecord(DMFATURA.TBFATURPED));  // it has its own ones
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    EXPECT_TRUE(bill(runOf("05/2024")).first().notes.join("").startsWith("SERVIÇO PREVISTO PARA 01/04/2024"));
}

TEST_F(MonthlyBilling, WhoDeletesABillReadsThatAnotherCompanyHasItsContractNow) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, QString("01"));
    addService("C1");
    const int number = bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED;
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"CODEMPSER", "02"}});
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
    user.answer("ESTA NÃO OS COBRARÁ DE NOVO. SE O PEDIDO SÓ PRECISA SER CORRIGIDO, ALTERE-O", "Não");
    EXPECT_FALSE(FATURPED_EXCLUSAO(cadFATURPED));
}

TEST_F(MonthlyBilling, WhoDeletesABillReadsThatAPriceTypedInItIsNoneOfTheContract) {
    addService("C1", {{"CUSUNICON", 848.4}});
    addService("C1", {{"CUSUNICON", 50}});
    TmanFATURPED order = loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 424.2;
    const int number = saved(order).campNUMEROPED;
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
    user.answer("COBRARÁ O PREÇO DO CONTRATO: 00015 (848,40 EM VEZ DE 424,20)", "Não");
    EXPECT_FALSE(FATURPED_EXCLUSAO(cadFATURPED));
}

TEST_F(MonthlyBilling, WhoCopiesACancelledBillAfterTheNextRunReadsWhatIsChargedTwice) {
    setPeriod("C1", "T");
    addService("C1");
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    bill(runOf("04/2024"));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    user.answer("DE 03/2024 A 05/2024, E OUTRO PEDIDO JÁ O COBRA DE 04/2024 A 06/2024");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
}

TEST_F(MonthlyBilling, WhatACustomerWhoComesBackHasNewWasNotLeftOutWhileHeWasAway) {
    addService("C1", {{"DATFINSER", QDate(2024, 1, 31)}});
    addService("C2");
    for (const char* month : {"01/2024", "02/2024"}) bill(runOf(month));
    addService("C1");
    EXPECT_EQ(bill(runOf("03/2024")).first().notes, QStringList());
}

// The check-up takes their period from those whose services are all suspended.
TEST_F(MonthlyBilling, NamesCustomersWhoseRegisterKeepsTheirServicesFromBeingBilled) {
    setPeriod("C1", "N");
    addService("C1", {{"DIAVECTO", "99"}});
    EXPECT_EQ(bill(runOf("02/2024")).first().notes, QStringList());
    addService("C1", {{"DATINISER", QDate(2024, 3, 1)}});
    EXPECT_EQ(bill(runOf("02/2024")).first().notes, QStringList());
    const CustomerBilling result = bill(runOf("03/2024")).first();
    EXPECT_EQ(result.exclusion, Exclusion::NoContract);
    EXPECT_TRUE(result.notes.join("").startsWith("TEM SERVIÇOS NESTE MÊS"));

    change("CONTACLI", {"C1"}, {{"FLAG_CLI", "     M     R   S"}});
    EXPECT_TRUE(bill(runOf("03/2024")).first().notes.join("").contains("EMITE \"RECIBO DE SERVIÇO\""));

    // Who has just left may still owe his last month, or his only one. After that it would be told for ever.
    addService("C2");
    bill(runOf("03/2024"));
    change("CONTACLI", {"C2"}, {{"SITUATICLI", "N"}});
    addService("C1", {{"DATINISER", QDate(2024, 4, 5)}, {"TIPOSERSER", "L"}});
    setPeriod("C1", "M");
    change("CONTACLI", {"C1"}, {{"SITUATICLI", "N"}});
    const auto isTold = [](const CustomerBilling& each) {
        return each.notes.join("").contains("MAS ESTÁ INATIVO");
    };
    EXPECT_TRUE(isTold(bill(runOf("04/2024")).last()));
    EXPECT_EQ(bill(runOf("05/2024")).last().notes, QStringList());
    EXPECT_TRUE(isTold(bill(runOf("04/2024", "L")).first()));
    EXPECT_FALSE(isTold(bill(runOf("05/2024", "L")).first()));
}

TEST_F(MonthlyBilling, WhatAnotherCompanyBillsInAdvanceMakesNoOwnMonthLate) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, QString("01"));
    const auto notesOf = [&](const char* company, const char* month) {
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = company;
        return bill(runOf(month)).first().notes.join("|");
    };
    for (const char* company : {"01", "01", "02"}) addService("C1", {{"CODEMPSER", company}});
    EXPECT_EQ(notesOf("02", "02/2024"), "");
    EXPECT_EQ(notesOf("01", "01/2024"), "");
    EXPECT_EQ(notesOf("02", "03/2024"), "");
    EXPECT_EQ(notesOf("01", "02/2024"), "");
    EXPECT_EQ(notesOf("02", "04/2024"), "");
    change("CONTACLI", {"C1"}, {{"SITUATICLI", "N"}});
    EXPECT_TRUE(notesOf("01", "03/2024").contains("MAS ESTÁ INATIVO"));
    EXPECT_EQ(notesOf("01", "04/2024"), "");
}

TEST_F(MonthlyBilling, WhoLeavesAfterHisFirstFortnightStillOwesTheSecond) {
    for (const char* day : {"15", "30"}) addService("C1", {{"DIAVECTO", day}});
    const auto notesOf = [&](const char* month, const char* firstDay, const char* lastDay) {
        ContractRun run = runOf(month);
        run.services.firstDay = firstDay, run.services.lastDay = lastDay;
        return bill(run).first().notes.join("");
    };
    notesOf("03/2024", "01", "15");
    change("CONTACLI", {"C1"}, {{"SITUATICLI", "N"}});
    EXPECT_EQ(notesOf("03/2024", "01", "15"), "");
    EXPECT_TRUE(notesOf("03/2024", "16", "98").contains("MAS ESTÁ INATIVO"));
}

TEST_F(MonthlyBilling, KnowsWhatIsRenderedOnlyInTheCompanysCity) {
    addService("C2", {{"MUNPRESER", "CURIT"}});
    ContractRun run = runOf("01/2024");
    run.isPreview = true;
    for (const auto& [flags, place] : {std::pair{"", "CURIT"}, {"S", "SPAUL"}}) {
        change("LIVROSER", {"1401"}, {{"FLAG_SMU", flags}});
        EXPECT_EQ(bill(run).last().orders.value(0).campMUNPREPED, place);
    }
}

// The city that gets its ISS, and has it withheld.
TEST_F(MonthlyBilling, AnOrderStaysInItsCityWhenContractsBeginOrEnd) {
    Table& services = DMCONTAS.TBCONTASER;
    company.add("CONTAMUN", {{"CIDADEMUN", "SANTOS"}, {"ESTADOMUN", "SP"}, {"CODZUNOMUN", "SANTO"}});
    addService("C1", {{"MUNPRESER", "CURIT"}, {"DATFINSER", QDate(2024, 1, 31)}});
    addService("C1");
    TmanFATURPED extra = serviceOrder(50);
    extra.campMUNPREPED = "CURIT";
    const int numbers[] = {saved(extra).campNUMEROPED, 8'000'001, 8'000'002};
    bill(runOf("01/2024"));
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";  // it had none before
    znGERAL.DATADIA = QDate(2024, 2, 1);
    const auto places = [&] {
        QStringList found;
        for (const int number : numbers) {
            TmanFATURPED order = loaded(number);
            renewProposals(order);
            found << order.campMUNPREPED;
        }
        return found.join(' ');
    };
    for (const char* company : {"02", ""}) {  // which takes over his contract, and gives it back
        ASSERT_TRUE(services.locate({"MUNPRESER"}, {"CURIT"}));
        Installation::change(services, {{"CODEMPSER", company}});
        EXPECT_EQ(places(), "CURIT CURIT SPAUL");
    }
    addService("C1", {{"MUNPRESER", "LONGE"}});
    EXPECT_EQ(places(), "CURIT CURIT SPAUL");
    for (const int number : numbers) {  // and when somebody goes through its fields
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            for (const char* field : {"TXTCODSERPED", "TXTMUNPREPED"}) {
                user.focus(field);
                user.key(Qt::Key_Return);
            }
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    }
    EXPECT_EQ(rows("FATURPED", "MUNPREPED"), "CURIT;CURIT;SPAUL");
    ASSERT_TRUE(services.locate({"MUNPRESER"}, {"LONGE"}) && removeRecord(services));

    // What was typed wrong is corrected there, too.
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "SANTOS"}});
    EXPECT_EQ(places(), "CURIT CURIT SANTO");
    ASSERT_TRUE(services.locate({"MUNPRESER"}, {"CURIT"}));
    Installation::change(services, {{"MUNPRESER", "SPAUL"}, {"DATFINSER", {}}});
    EXPECT_EQ(places(), "SPAUL SPAUL SANTO");
    ASSERT_TRUE(removeRecord(services));
    addService("C1", {{"MUNPRESER", "CURIT"}, {"CODEMPSER", "02"}});  // another company serves him there
    EXPECT_EQ(places(), "SANTO CURIT SANTO");  // for extra work there is only his address
}

TEST_F(MonthlyBilling, TheMonthLeavesAPercentageInTheDescription) {
    for (const char* text : {"GEL DE FIPRONIL 0,05%", "DESCONTO DE 10% EM %"})
        addService("C1", {{"DESCRSER", text}, {"TOTDESSER", 1}});
    bill(runOf("03/2024"));
    QStringList texts;
    for (const auto& line : loaded(8'000'001).KTBPEDSERVICOS) texts += line.PEM_TBDESCRMATSER;
    EXPECT_EQ(texts, QStringList({"GEL DE FIPRONIL 0,05%", "DESCONTO DE 10% EM 03/2024"}));
}

TEST_F(MonthlyBilling, ContinuesWideDescriptionsOnTheNextLine) {
    addService("C1", {{"DESCRSER", "MANUTENÇÃO PREVENTIVA DOS ELEVADORES NO MÊS DE %"}, {"TOTDESSER", 1}});
    bill(runOf("01/2024"));
    EXPECT_EQ(loaded(8'000'001).KTBPEDSERVICOS.first().PEM_TBDESCRMATSER,
              QStringList({"MANUTENÇÃO PREVENTIVA DOS ELEVADORES NO", "MÊS DE 01/2024"}));
}

TEST_F(MonthlyBilling, FoldsPendingOrdersOnceWithAllTheirValues) {
    addService("C1");
    addService("C1", {{"TIPOSERSER", "L"}});
    TmanFATURPED discounted = goodsOrder({{"A7", 3}}), dearer = goodsOrder({{"M3", 1}});
    discounted.KTBPEDPRODUTOS.first().PEM_VALDCOMPEM = 30;
    discounted.campVALFREPED = 20;
    addProduct(dearer, "A7", 1, 200);
    const TmanFATURPED parts[] = {pending(discounted), pending(dearer), pending(serviceOrder(50))};
    double total = 100, net = 100;
    for (const TmanFATURPED& part : parts) total += part.campVALCONTPED, net += part.campVALLIQPED;

    bill(runOf("03/2024"));
    const TmanFATURPED order = loaded(8'000'001);
    EXPECT_EQ(order.campVALDESCPED, 30);
    EXPECT_DOUBLE_EQ(order.campVALCONTPED, total);
    EXPECT_DOUBLE_EQ(order.campVALLIQPED, net);
    ASSERT_EQ(order.KTBPEDPRODUTOS.size(), 2);
    const auto& merged = order.KTBPEDPRODUTOS.first();
    EXPECT_EQ(QList({merged.PEM_QTDITEPEM, merged.PEM_CUSUNIPEM, merged.PEM_VALITEPEM}),
              QList({4.0, 125.0, 500.0}));
    EXPECT_EQ(order.KTBPEDSERVICOS.size(), 2);
    EXPECT_EQ(bill(runOf("03/2024", "L")).first().orders.value(0).campVALCONTPED, 100);

    TmanFATURPED altered = loaded(parts[2].campNUMEROPED);
    user.answer("JÁ FOI COBRADO NO PEDIDO DE CONTRATO 8000001");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(altered, fmALTERACAO));
    user.answer("Número Pedido: 3", "Sim");
    user.answer("JÁ FOI COBRADO NO PEDIDO DE CONTRATO 8000001");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, altered.campNUMEROPED));
    EXPECT_FALSE(FATURPED_EXCLUSAO(cadFATURPED));

    EXPECT_EQ(reserved(), 4);
    ASSERT_TRUE(deleteOpenOrder(order));
    EXPECT_DOUBLE_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALCONTPED, total);
    EXPECT_EQ(bill(runOf("05/2024")).first().orders.value(0).campVALCONTPED, 100);
    ASSERT_TRUE(deleteOpenOrder(loaded(parts[0].campNUMEROPED)));
    EXPECT_EQ(reserved(), 4);
}

// A city's web service couldn't be given its part of one note. Nor could a salesman, whose work has its own.
TEST_F(MonthlyBilling, WhatNeedsANoteOfItsOwnGetsItOrIsNamed) {
    const QScopedValueRollback environment(znGERAL.KNFEsAMBIENTE, QString("P"));
    for (const auto& [code, rate] : {std::pair{"V1", 5}, {"V2", 10}})
        company.add("FATURVEN", {{"CODIGOVEN", code}, {"COMISVEN", rate}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}});
    addService("C1");
    addService("C1", {{"TIPOSERSER", "L"}, {"CUSUNICON", 1000}});
    pending(goodsOrder({{"A7", 3}}));
    for (const auto& [code, rate] : {std::pair{"V1", 5}, {"V2", 10}, {"V1", 7}, {"V1", 0}}) {
        TmanFATURPED order = serviceOrder(50);
        order.campCODVENPED = code;
        order.campCOMIVENPED = rate;
        pending(order);
    }
    TmanFATURPED taxed = serviceOrder(50);
    taxed.KTBPEDSERVICOS.first().PEM_ISCODBASIRF = true;
    taxed.ALIQIRFPEDINF = 4.8;
    pending(taxed);
    TmanFATURPED inInstalments = serviceOrder(50);
    inInstalments.campCODTCPPED = "3X";
    pending(inInstalments);
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    TmanFATURPED free = goodsOrder({{"M3", 1}});
    free.campCODFISPED1 = "5.910";
    free.campCODTCPPED = "3X";
    pending(free);
    const TmanFATURPED sale = issued(saved(goodsOrder()), 55);
    TmanFATURPED dearer = goodsOrder({});
    dearer.campFINANFEPED = "U";
    dearer.campVALMATPED = 100;
    dearer.campNFREFEPED = sale.campNUMNFPED;
    dearer.campDTREFEPED = sale.campDATCONTPED;
    pending(dearer);
    const CustomerBilling services = bill(runOf("03/2024")).first(),
                          rental = bill(runOf("03/2024", "L")).first();
    EXPECT_EQ(rows("FATURPED", "NUMEROPED CODVENPED VALCONTPED VALCOMIPED").section(';', -5, -2),
              "8000001|V1|150|7.5;8000002|V2|50|5;8000003|V1|50|3.5;8000004|V1|50|0");
    for (const auto& [index, reason] : {std::pair{0, "1 NÃO FOI FATURADO COM O CONTRATO: PRODUTOS PRECISAM"},
                                        {1, "6 NÃO"},
                                        {2, "7 NÃO FOI FATURADO COM O CONTRATO: COMBINADO EM PARCELAS"},
                                        {3, "10 NÃO FOI FATURADO COM O CONTRATO: REFERE-SE A OUTRA"}})
        EXPECT_TRUE(services.notes.value(index).startsWith(QString("O PEDIDO ") + reason));
    EXPECT_EQ(rental.orders.value(0).campVALCONTPED, 1000 + 330 + 110);
}

// They left with the contract's RPS, for which no NFS-e could be typed any more.
TEST_F(MonthlyBilling, GoodsHaveAnNfeOfTheirOwnAlsoWhereServiceNotesAreMadeElsewhere) {
    addService("C1");
    pending(goodsOrder({{"A7", 3}}));
    pending(serviceOrder(50));
    const QScopedValueRollback environment(znGERAL.KNFEmAMBIENTE, QString("P"));
    const CustomerBilling result = bill(runOf("03/2024")).first();
    EXPECT_EQ(result.orders.value(0).campCONTEUDPED, "S");
    EXPECT_EQ(result.orders.value(0).campVALCONTPED, 150);
    EXPECT_TRUE(
        result.notes.join("").startsWith("O PEDIDO 1 NÃO FOI FATURADO COM O CONTRATO: PRODUTOS PRECISAM"));

    addService("C1", {{"TIPOSERSER", "L"}});
    EXPECT_TRUE(bill(runOf("03/2024", "L"))
                    .first()
                    .notes.join("")
                    .startsWith("OS PRODUTOS DO PEDIDO 1 SAEM SEM NF-e"));
}

// The company has begun to issue NF-e since, or the order was billed before that was looked at.
TEST_F(MonthlyBilling, GoodsThatNeedAnNfeByNowKeepTheirContractOrderFromItsIssue) {
    addService("C1");
    pending(goodsOrder({{"A7", 3}}));
    const TmanFATURPED order = bill(runOf("03/2024")).first().orders.value(0);
    EXPECT_EQ(objectionToIssuing(order).toStdString(), "");
    const QScopedValueRollback environment(znGERAL.KNFEmAMBIENTE, QString("P"));
    EXPECT_TRUE(objectionToIssuing(order).endsWith("EXCLUA-O E FATURE O CONTRATO NOVAMENTE."));
}

// A fleet has sent more tyres in a month than one note takes.
TEST_F(MonthlyBilling, WhatOneNoteHasNoRoomForIsBilledWithOthers) {
    for (const char* kind : {"S", "L"}) {
        addService("C1", {{"TIPOSERSER", kind}});
        for (int count = 0; count <= 100; ++count) addService("C2", {{"TIPOSERSER", kind}});
        for (const auto& [services, remarks] : {std::pair{60, 1}, {60, 1}, {1, 99}, {39, 1}}) {
            TmanFATURPED order = serviceOrder(10);
            order.campTIPOSERPED = kind;
            order.KTBPEDSERVICOS[0].PEM_ISCODBASPCC = false;
            order.KTBOBSPEDFISCO = QStringList(remarks, "FROTA");
            for (int line = 2; line <= services; ++line) {
                order.KTBPEDSERVICOS << order.KTBPEDSERVICOS.first();
                order.KTBPEDSERVICOS.last().PEM_CODMATPEM = QString::number(line).rightJustified(10);
            }
            pending(order);
        }
        QList<double> totals;
        for (const CustomerBilling& result : bill(runOf("03/2024", kind)))
            for (const TmanFATURPED& order : result.orders) totals << order.campVALCONTPED;
        EXPECT_EQ(totals, QList<double>({100 + 600 + 390, 600, 10, 10'000, 100})) << kind;
    }
}

TEST_F(MonthlyBilling, NothingIsWithheldFromARental) {
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "SSSS"}});
    for (const char* kind : {"S", "L"}) {
        addService("C1", {{"CUSUNICON", 1000}, {"TIPOSERSER", kind}});
        bill(runOf("03/2024", kind));
    }
    EXPECT_EQ(rows("FATURPED", "TIPOSERPED VALISSCPED VALISSRPED VALLIQPED"), "S|20|20|855;L|0|0|1000");
}

TEST_F(MonthlyBilling, WhereNothingIsWithheldThereIsNoBaseEither) {
    znGERAL.TIPOEMPSIM = "M";
    addService("C1", {{"CUSUNICON", 9000}});
    bill(runOf("03/2024"));
    EXPECT_EQ(rows("FATURPAR", "VALLIQPAR VALBASPIS VALBASFIN VALBASCSO"), "9000|0|0|0");
}

// Its box is empty in a new register, which is noticed when the first month has been billed.
TEST_F(MonthlyBilling, TheInssFollowsItsServiceUntilItIsTyped) {
    addService("C1", {{"CUSUNICON", 1000}});
    bill(runOf("03/2024"));
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "NSSN"}});
    const auto corrected = [] {
        TmanFATURPED order = loaded(8'000'001);
        renewProposals(order);
        return saved(order);
    };
    TmanFATURPED order = corrected();
    EXPECT_EQ(order.VRETINSPED, 110);
    for (const auto& [price, withheld] : {std::pair{90.8, 0.0}, {90.91, 10.0}}) {  // no guide could pay 9.99
        order.KTBPEDSERVICOS.first().PEM_CUSDIGPEM = price;
        order = saved(order);
        EXPECT_EQ(order.VRETINSPED, withheld);
    }
    order.KTBPEDSERVICOS.first().PEM_ISCODBASINS = false;
    saved(order);
    EXPECT_EQ(corrected().VRETINSPED, 0);
}

// He was said to be exempt from the IRRF, which is noticed when it has been billed.
TEST_F(MonthlyBilling, WhatIsWithheldFromTypedWorkFollowsItsCustomerAlsoInTheContractsBill) {
    setPeriod("C1", "MS");
    addService("C1");
    pending(serviceOrder(1000));
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).VRETIRFPED, 0);
    setPeriod("C1", "M");
    TmanFATURPED order = loaded(8'000'001);
    renewProposals(order);
    EXPECT_EQ(saved(order).VRETIRFPED, 15);
}

TEST_F(MonthlyBilling, WhatWasTypedForWorkStaysInTheContractBillsOfTheVersionBefore) {
    addService("C1");
    pending(serviceOrder(1000));  // without the IRRF
    bill(runOf("03/2024"));
    ASSERT_TRUE(seekByKey(DMFATURA.TBFATURPEM, {8'000'001, "S", "002-         1"}));
    ASSERT_TRUE(GRAVAFLAG(flg13a15INFORMADOS, "NNN"));
    TmanFATURPED order = loaded(8'000'001);
    EXPECT_EQ(faultOfWaitingServices(order).toStdString(), "");
    renewProposals(order);
    EXPECT_EQ(saved(order).VRETIRFPED, 0);
}

// The contract comes again by itself, what was billed along with it doesn't.
TEST_F(MonthlyBilling, WhatWasCancelledWithAContractsNoteIsNamed) {
    addService("C1");
    for (const double value : {50, 20}) pending(serviceOrder(value));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    bill(run);
    issued(loaded(8'000'001), 1);
    for (const int order : {1, 8'000'001}) moveToHistory(order);  // and the other one stays
    TmanFATURPED note = loaded(8'000'001, cadFATURHPE);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 100);
    EXPECT_TRUE(again.notes.value(0).startsWith("O PEDIDO 2 FOI CANCELADO COM A NOTA"));
    EXPECT_TRUE(again.notes.value(1).startsWith("O PEDIDO 1 FOI CANCELADO COM A NOTA"));
}

// Windows were cleaned as well.
TEST_F(MonthlyBilling, WhatWasTypedIntoAContractsBillIsNamedWhenThatIsMadeAgain) {
    addService("C1");
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    const auto withTyped = [&](const CustomerBilling& result) {
        TmanFATURPED order = loaded(result.orders.value(0).campNUMEROPED);
        order.KTBPEDSERVICOS << serviceOrder(50).KTBPEDSERVICOS;
        return saved(order);
    };
    TmanFATURPED note = issued(withTyped(bill(run).first()), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 100);
    EXPECT_TRUE(again.notes.value(0).contains("DIGITADO NELA: REVISÃO DAS MÁQUINAS (50,00)."));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, withTyped(again).campNUMEROPED));
    user.answer("NÃO COBRARÁ O QUE FOI DIGITADO NELE: REVISÃO DAS MÁQUINAS (50,00)", "Não");
    EXPECT_FALSE(FATURPED_EXCLUSAO(cadFATURPED));
}

// The rest of the month is billed after the note was corrected.
TEST_F(MonthlyBilling, WhatTheCopyOfAContractsNoteChargesIsNotNamed) {
    for (const char* day : {"10", "20"}) addService("C1", {{"DIAVECTO", day}});
    pending(serviceOrder(50));
    ContractRun run = runOf("03/2024");
    run.services.lastDay = "15";
    TmanFATURPED note = issued(bill(run).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note) && seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    TmanFATURPED copy = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    EXPECT_EQ(copy.campVALCONTPED, 150);
    run = runOf("03/2024");
    run.isPreview = true;
    EXPECT_EQ(bill(run).first().notes, QStringList());
    copy.KTBPEDSERVICOS[1].PEM_FLAGALT = fmEXCLUSAO;  // to be charged apart
    saved(copy);
    EXPECT_EQ(bill(run).first().notes.size(), 1);
}

// A cancelled note leaves two cancelled orders in the list, and many a clerk copies both.
TEST_F(MonthlyBilling, WhoCopiesExtraWorkAndItsNoteReadsThatBothChargeIt) {
    addService("C1");
    const int visit = pending(serviceOrder(50)).campNUMEROPED;
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const auto copy = [&](int number, const char* remark, const QString& answer) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        user.answer(remark, answer);
        EXPECT_EQ(OrderEntry().FATURPED_DUPLICACAO(0), answer == "Sim");
    };
    copy(note.campNUMEROPED, "Sequencial\n\nConfirma", "Sim");
    copy(visit, "A cópia da nota do contrato já cobra este pedido.", "Não");
    TmanFATURPED second = issued(loaded(2), 2);
    ASSERT_TRUE(cancelIssuedOrder(second));
    copy(visit, "Sequencial\n\nConfirma", "Sim");
    copy(visit, "Este pedido já foi duplicado.", "Não");
    for (const int charged : {note.campNUMEROPED, second.campNUMEROPED})
        copy(charged, "Já foi duplicado o que a cópia também cobraria. Pedidos: 1", "Não");
}

// The visit would be charged to its customer in April, and to who pays for him in March.
TEST_F(MonthlyBilling, WhoDeletesAContractsBillHearsWhichExtraWorkIsDueAgain) {
    addService("C1");
    pending(serviceOrder(50));
    const int original = bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED;
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, original));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    TmanFATURPED copy = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    copy.campCODCLIPED = "C2";
    saved(copy);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, original));
    user.answer("SE UMA CÓPIA DELE JÁ OS COBRA, EXCLUA-OS EM SEGUIDA. Pedidos: 1\n", "Sim");
    EXPECT_TRUE(FATURPED_EXCLUSAO(cadFATURPED));
}

TEST_F(MonthlyBilling, ACustomerWhoIsCopiedWasNotBilledYet) {
    addService("C1");
    bill(runOf("03/2024"));
    ASSERT_TRUE(CONTACLI.seek({"C1"}));
    TmanCONTACLI copy;
    copy.PREPVAR(fmDUPLICACAO);
    copy.CODIGO = "C3";
    ASSERT_TRUE(copy.MANUT_KMENS(fmDUPLICACAO, msgSEM_MENSAGEM));
    addService("C3");
    EXPECT_EQ(bill(runOf("03/2024")).last().orders.size(), 1);
}

// The customer wants March and April in one note.
TEST_F(MonthlyBilling, ABillThatIsPostponedKeepsWhatWasBilledInIt) {
    addService("C1");
    pending(serviceOrder(50));
    TmanFATURPED march = loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED);
    march.campEMITENFPED = "M";
    march.campMESREFFAT = "04/2024";
    saved(march);
    ContractRun run = runOf("04/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    TmanFATURPED both = issued(bill(run).first().orders.value(0), 1);
    EXPECT_EQ(both.campVALCONTPED, 250);
    EXPECT_EQ(rows("FATURPED", "SITUAPED"), "S;S;S");
    ASSERT_TRUE(cancelIssuedOrder(both));
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 100) << "the extra work is in March's";
    EXPECT_EQ(again.notes.size(), 1);

    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED) && GRAVAFLAG(flg23a29PEDCONTRATO, ""));
    EXPECT_EQ(ordersGroupedIn(both).size(), 2) << "as earlier versions have left it";
}

TEST_F(MonthlyBilling, ExtraWorkThatAnEarlierVersionHasBilledIsNotDueAgain) {
    addService("C1");
    const int extra = pending(serviceOrder(50)).campNUMEROPED;
    const int march = bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED;
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, extra) && GRAVAFLAG(flg23a29PEDCONTRATO, ""));
    ASSERT_TRUE(GRAVAFLAG(flg77RESFALTAENT, ""));
    releaseDeliveredGoods();  // at the first start of the new one
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALCONTPED, 100);
    issued(loaded(march), 1);
    EXPECT_EQ(loaded(extra).campSITUAPED, "S");
}

TEST_F(MonthlyBilling, AContractOrderStaysItsCustomers) {
    addService("C1");
    pending(serviceOrder(50));
    bill(runOf("03/2024"));
    TmanFATURPED order = loaded(8'000'001);
    order.campCODCLIPED = "C2";
    user.answer("CONTRATO DO CLIENTE C1 NÃO PODE PASSAR");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
}

TEST_F(MonthlyBilling, ChargesWhatWasBoughtAndNotWhatWasGiven) {
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.911", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    addService("C1");
    TmanFATURPED sale = goodsOrder({{"A7", 10}});
    sale.campVALFREPED = 20;
    sale = pending(sale);
    for (const char* product : {"A7", "M3", "Z1"}) {
        TmanFATURPED bonus = goodsOrder({{product, 5}});
        bonus.campCODFISPED1 = QString(product) == "Z1" ? "5.911" : "5.910";
        renewTaxSituations(bonus);
        bonus.campVALFREPED = 10;
        pending(bonus);
    }
    const TmanFATURPED later = pending(goodsOrder({{"M3", 1}}));
    pending(serviceOrder(50));
    const CustomerBilling result = bill(runOf("03/2024")).first();
    const TmanFATURPED order = result.orders.value(0);
    EXPECT_EQ(order.campVALLIQPED, 150 + sale.campVALLIQPED + later.campVALLIQPED);
    change("ESTOQMAT", {"A7"}, {{"CODCESTMAT", "1200700"}, {"CODUNIMAT", "PC"}});
    EXPECT_EQ(faultOfWaitingContent(loaded(order.campNUMEROPED)), "");
    TmanFATURPED corrected = loaded(order.campNUMEROPED);
    renewProposals(corrected);  // as its form does
    corrected = saved(corrected);
    EXPECT_EQ(corrected.campVALLIQPED, order.campVALLIQPED);
    EXPECT_EQ(corrected.VALPISCPED, order.VALPISCPED);
    change("ESTOQCLF", {"01"}, {{"ALIIPICLF", 5}});
    EXPECT_EQ(saved(corrected).VALIPIPED, 81);
    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", QString(13, ' ') + "N"}});  // without the freight
    EXPECT_EQ(saved(loaded(order.campNUMEROPED)).VALIPIPED, 80);
    EXPECT_EQ(result.notes.size(), 2);
    EXPECT_TRUE(result.notes.value(0).startsWith("O PEDIDO 2 NÃO FOI FATURADO COM O CONTRATO: PRODUTO A7"));
}

// For linen that was spoilt. A note of -50.00 was issued, and the customer never got them.
TEST_F(MonthlyBilling, ACreditThatIsMoreThanTheBillWaitsForOneThatBearsIt) {
    addService("C1");
    TmanFATURPED credits[] = {serviceOrder(-150), serviceOrder(-30)};
    for (TmanFATURPED& credit : credits) credit = pending(credit);
    const CustomerBilling march = bill(runOf("03/2024")).first();
    EXPECT_EQ(march.orders.value(0).campVALLIQPED, 70);
    EXPECT_TRUE(march.notes.value(0).startsWith("O PEDIDO 1 NÃO FOI DESCONTADO"));
    pending(serviceOrder(80));
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALLIQPED, 30);

    addService("C1", {{"CUSUNICON", -101}});
    EXPECT_TRUE(bill(runOf("05/2024")).first().orders.isEmpty());
}

// His former one has promised it, and earns nothing from him any more: it waited for ever.
TEST_F(MonthlyBilling, ACreditComesOffTheBillOfTheCustomersNextSalesman) {
    EXPECT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    for (const char* salesman : {"V1", "V2"})
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 10}});
    addService("C1");
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V2"}});
    for (const auto& [salesman, rate] : {std::pair{"V1", 10}, {"V2", 5}}) {
        TmanFATURPED credit = serviceOrder(-30);
        credit.campCODVENPED = salesman;
        credit.campCOMIVENPED = rate;
        pending(credit);
    }
    const CustomerBilling result = bill(runOf("03/2024")).first();
    // V1 keeps his 3.00, and V2 loses them. Of what he had sold himself he gives back 3.00 for 1.50.
    ASSERT_EQ(result.notes.size(), 2);
    EXPECT_TRUE(
        result.notes[0].startsWith("O PEDIDO 1, DO VENDEDOR V1, FOI DESCONTADO DE UMA NOTA COM OUTRO"));
    EXPECT_EQ(result.orders.value(0).campVALLIQPED, 40);
    EXPECT_EQ(result.orders.value(0).campVALCOMIPED, 4);
}

// For an hour without service in Curitiba, whose contract is paid on the 20th. No note over -30.00 exists.
TEST_F(MonthlyBilling, ACreditWaitsForThePayDayOfWhatItReduces) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});  // taxed where it is rendered
    addService("C1");
    addService("C1", {{"MUNPRESER", "CURIT"}, {"DIAVECTO", "20"}});
    TmanFATURPED credit = serviceOrder(-30);
    credit.campMUNPREPED = "CURIT";
    pending(credit);
    ContractRun run = runOf("03/2024");
    run.services.lastDay = "15";
    const CustomerBilling onThe10th = bill(run).first();
    EXPECT_EQ(onThe10th.orders.value(0).campVALLIQPED, 100);
    EXPECT_TRUE(onThe10th.notes.value(0).endsWith("ELE ESPERA POR OUTRA."));
    run.services = {"03/2024", "16", "98", "S"};
    EXPECT_EQ(bill(run).first().orders.value(0).campVALLIQPED, 70);
}

// Whatever the registers said on the day when it was typed, and though nothing may be withheld from it alone.
TEST_F(MonthlyBilling, ExtraWorkHasTheWithholdingsOfTheBill) {
    addService("C1", {{"CUSUNICON", 1000}});
    change("CONTACLI", {"C1"}, {{"PERDESCLI", 5}});  // until the work is accepted
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg07PCLIISERECIRF, "S"));
    for (const double value : {-100, 600, 2000}) {
        TmanFATURPED order = serviceOrder(value);
        proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
        pending(order);
    }
    change("CONTACLI", {"C1"}, {{"PERDESCLI", 0}});
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg07PCLIISERECIRF, "N"));
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "SNSN"}});
    const TmanFATURPED note = bill(runOf("03/2024")).first().orders.value(0);
    EXPECT_EQ(note.campVALSERPED, 3500);
    EXPECT_EQ(note.VRETIRFPED, 52.5);
    EXPECT_EQ(note.campDESRETPED, 0);

    pending(serviceOrder(-100));
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "NNSS"}});
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).VRETISSPED, 18);
}

// Alone it is too little for any IRRF.
TEST_F(MonthlyBilling, ExtraWorkBesideGoodsHasTheWithholdingsOfTheBill) {
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "SNNN"}});
    addService("C1", {{"CUSUNICON", 1000}});
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg07PCLIISERECIRF, "S"));
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    const TmanFATURPED work = serviceOrder(600);
    order.campCODSERPED = work.campCODSERPED;
    order.campMUNPREPED = work.campMUNPREPED;
    order.KTBPEDSERVICOS = work.KTBPEDSERVICOS;
    proposeWithholdings(order, order.KTBPEDSERVICOS[0]);
    pending(order);
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg07PCLIISERECIRF, "N"));
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).VRETIRFPED, 24);
}

// The city has them keep back its tax since, but not from meal vouchers, which can't stand in the same note
// then.
TEST_F(MonthlyBilling, ABillWithPartlyWithheldIssIsMadeAgainAsTwo) {
    company.add("FATURTSE",
                {{"CODSERCON", "00016"}, {"CODSERTSE", "1401"}, {"CUSUNITSE", 30}, {"FLAG_TSE", "NNNS"}});
    for (const char* code : {"00015", "00016"}) addService("C1", {{"CODSERCON", code}});
    TmanFATURPED whole = loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED);
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    renewProposals(whole);
    user.answer("O contrato faturado novamente");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(whole, fmALTERACAO));
    ASSERT_TRUE(deleteOpenOrder(whole));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(bill(run).first().orders.size(), 2);
}

// A building pays for a meeting, and a fine, which is no service.
TEST_F(MonthlyBilling, WhatIsTakenOffTheIssGoesWithABillThatHasItAndCanBeAltered) {
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "NNNS"}});
    addService("C1");
    TmanFATURPED work = serviceOrder(50);
    work.KTBPEDSERVICOS[0].PEM_ISCODBASISS = true;
    work.KTBPEDSERVICOS.append(serviceOrder(30).KTBPEDSERVICOS[0]);
    work.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
    pending(work);
    const auto setExempt = [](const char* isExempt) {
        ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg19PCLIISERECISS, isExempt));
    };
    setExempt("S");  // by mistake
    TmanFATURPED note = loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED);
    EXPECT_EQ(note.VRETISSPED, 0);
    setExempt("N");
    renewProposals(note);
    EXPECT_EQ(saved(note).VRETISSPED, 3);

    pending(serviceOrder(20));  // another fine
    const QList<TmanFATURPED> april = bill(runOf("04/2024")).first().orders;
    EXPECT_EQ(april.size(), 1);
    EXPECT_EQ(april.value(0).campVALSERPED, 120);
    EXPECT_EQ(april.value(0).VRETISSPED, 2);
}

// A town hall has a newspaper, whose register says that no ISS is withheld, and an advertisement in it.
TEST_F(MonthlyBilling, WhatOwesNoIssIsInOneNoteWhicheverOfItIsMarkedAsWithheld) {
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"FLAG_SMU", "  M"}});  // immune
    change("FATURTSE", {"00015"}, {{"FLAG_TSE", "NNNN"}});
    addService("C1");
    TmanFATURPED advertisement = serviceOrder(50);
    proposeWithholdings(advertisement, advertisement.KTBPEDSERVICOS[0]);
    pending(advertisement);
    const QList<TmanFATURPED> orders = bill(runOf("03/2024")).first().orders;
    EXPECT_EQ(orders.size(), 1);
    TmanFATURPED note = loaded(orders.value(0).campNUMEROPED);
    EXPECT_EQ(saved(note).campVALSERPED, 150);
}

TEST_F(MonthlyBilling, GoodsThatWereBilledWithTheContractComeBackFromItsNote) {
    addCfop("1.202", {{"OPERAFIS", "D"}});
    addService("C1", {{"TIPOSERSER", "L"}});
    for (const char* product : {"A7", "M3"}) {
        TmanFATURPED order = goodsOrder({});
        addProduct(order, product, 3, 47);
        pending(order);
    }
    TmanFATURPED note = bill(runOf("03/2024", "L")).first().orders.value(0);
    ASSERT_TRUE(issueServiceOrder(note));
    TmanFATURPED found = goodsOrder({{"M3", 1}});
    makeReturn(found, "1.202", note.campNUMNFPED);
    found = issued(saved(found), 900);
    EXPECT_EQ(lineOf(returnedNote(found), "M3").PEM_CUSUNIPEM, 47);
    EXPECT_EQ(orderReturning(note), found.campNUMEROPED) << "keeps the note from being cancelled";
}

TEST_F(MonthlyBilling, ADiscountBeyondTheLimitIsNotChargedBeforeItsApproval) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    addService("C1");
    TmanFATURPED order = goodsOrder({});
    addProduct(order, "A7", 10, 50);
    EXPECT_EQ(pending(order).campCODDESPED, "F");
    const CustomerBilling blocked = bill(runOf("03/2024")).first();
    EXPECT_EQ(blocked.orders.value(0).campVALMATPED, 0);
    EXPECT_THAT(blocked.notes.join('|').toStdString(), testing::HasSubstr("DEPENDE DE APROVAÇÃO"));

    change("FATURPED", {1}, {{"CODDESPED", "A"}});
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.value(0).campVALMATPED, 500);
}

TEST_F(MonthlyBilling, GoodsLeaveTheDepositsThatTheyWereSoldFromAndReturnedOnesComeIn) {
    addService("C1");
    const auto sell = [](const char* deposit, bool movesStock) {
        TmanFATURPED order = goodsOrder({{"A7", 3}});
        order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = deposit;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = movesStock;
        pending(order);
    };
    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", QString(10, ' ') + "I"}});
    sell("01", true);
    sell("02", true);
    sell("01", false);
    sell("01", true);
    addCfop("1.949", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    TmanFATURPED empties = goodsOrder({{"M3", 4}});
    empties.campCODFISPED1 = "1.949";
    TTKTBPEMSERePRO& line = empties.KTBPEDPRODUTOS[0];
    line.PEM_CSTIPIPEM = "03";
    line.PEM_CSTPISPEM = line.PEM_CSTFINPEM = "98";
    pending(empties);
    const CustomerBilling result = bill(runOf("03/2024")).first();
    EXPECT_EQ(rows("ESTOQDEP", "CODMATDEP CODTDEDEP QTDEPED"), "A7|01|-6;A7|02|-3;M3|01|4");
    EXPECT_EQ(result.orders.value(0).KTBPEDPRODUTOS.value(0).PEM_QTDITEPEM, 6);
    EXPECT_EQ(result.notes.size(), 3);
}

TEST_F(MonthlyBilling, GoodsOfAFormerRegimeDontGoIntoNotesOfThisOneAndServicesHaveItsWithholdings) {
    addService("C1");
    change("CONTACLI", {"C1"}, {{"CGCCLI", "ISENTO"}});
    pending(serviceOrder(5000));
    pending(goodsOrder({{"A7", 3}}));  // has no withholdings
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED gift = goodsOrder({{"M3", 1}});
    gift.campCODFISPED1 = "5.910";
    pending(gift);
    change("CONTACLI", {"C1"}, {{"CGCCLI", "45997418000153"}});
    znGERAL.TIPOEMPSIM = "M";
    change("LIVROFIS", {"5.102"}, {{"CSOSNFIS", "102"}});
    pending(goodsOrder());
    pending(serviceOrder(10'000));
    znGERAL.TIPOEMPSIM = "N";
    const CustomerBilling result = bill(runOf("03/2024")).first();
    EXPECT_EQ(result.orders.value(0).campVALCONTPED, 430 + 110 + 15'000);
    EXPECT_EQ(result.orders.value(0).VALBASCSOP, 15'100);
    EXPECT_EQ(result.notes.size(), 1);

    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg15PCLIISEIPI, "S"));
    const TmanFATURPED withIpi = loaded(result.orders[0].campNUMEROPED);
    EXPECT_TRUE(objectionToIssuing(withIpi).startsWith("O CLIENTE PASSOU A SER ISENTO/SUSPENSO DE IPI"));
    ASSERT_TRUE(deleteOpenOrder(withIpi));
    ContractRun again = runOf("03/2024");
    again.firstCustomer = again.lastCustomer = "C1";
    EXPECT_EQ(bill(again).first().orders.value(0).campVALCONTPED, 15'100) << "the goods were sold with IPI";
}

TEST_F(MonthlyBilling, AnOrderThatIsFreedHoldsItsGoodsAndItsPlaceInTheMonthAgain) {
    setPeriod("C1", "M", "    S");
    addService("C1");
    pending(goodsOrder({{"A7", 3}}));
    pending(serviceOrder(5500));
    const auto held = [] {
        return QString::number(reserved()) + "|" + rows("CONTATOT", "FATACUMES FATBASMES").remove(";0|0");
    };
    const QString before = held();
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    for (const QString end : {"deleted", "D", "I", "cancelled"}) {
        TmanFATURPED order = bill(run).first().orders.value(0);
        ASSERT_EQ(order.KTBPEDPRODUTOS.size(), 1);
        order = loaded(order.campNUMEROPED);
        order.campNUMNFEPED = 77;  // the city was quicker than the printer
        ASSERT_TRUE(end == "deleted"     ? deleteOpenOrder(order)
                    : end == "cancelled" ? writeOrderColumns(order, {"NUMNFEPED"}) && cancelIssuedOrder(order)
                                         : CANCELAMENTOdoPEDIDOdeVENDA(order, end));
        EXPECT_EQ(held(), before) << end.toStdString();
    }
}

// While they were billed together, another order of the month has passed the limit of 5000.
TEST_F(MonthlyBilling, WhatIsWithheldFromAFreedOrderReachesItsAccounting) {
    const Accounting accounting(company);
    company.open({"CONTBLOG", "CONTBTEC", "CONTBDET", "CONTBPLA", "CONTBH00"});
    Accounting::addEventLine("RETIDO", "PISRT", Accounting::taxes, Accounting::sales, "PIS");
    setPeriod("C1", "M", "    S");
    addService("C1");
    TmanFATURPED order = serviceOrder(3000);
    order.campCODEVEPED = "RETIDO";
    order = pending(order);
    ContractRun run = runOf("03/2024");
    const TmanFATURPED contract = bill(run).first().orders.value(0);
    saved(serviceOrder(4900));
    ASSERT_TRUE(deleteOpenOrder(loaded(contract.campNUMEROPED)));
    order = loaded(order.campNUMEROPED);
    EXPECT_GT(order.VRETPISPED, 0);
    EXPECT_EQ(rows("CONTBLOG", "VALLANLOG"), QString::number(order.VRETPISPED));
}

TEST_F(MonthlyBilling, ACopyOfAContractOrderIsFoldedUnderItsOwnService) {
    addService("C1");
    TmanFATURPED copy = serviceOrder(50);
    copy.KTBPEDSERVICOS.first().PEM_CODMATPEM = "002-00015";
    pending(copy);
    bill(runOf("03/2024"));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM"), "1|002-00015;8000001|001-00015;8000001|002-00015");
}

// The customer wants another text, and changes his mind after the day has passed. The second copy is issued a month later.
TEST_F(MonthlyBilling, ACopyOfACancelledNoteFallsDueOnTheContractsDayAndIsNotBilledAgainUnasked) {
    addService("C1");
    company.change(DMARQUIVOS.TBARQINS, {{"CODTCPINS", "2X"}});
    znGERAL.DATADIA = QDate(2024, 3, 10);
    ContractRun run = runOf("03/2024");
    TmanFATURPED note = issued(bill(run).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    for (const QDate today : {QDate(2024, 4, 2), QDate(2024, 4, 11)}) {
        znGERAL.DATADIA = today;
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
        user.answer("Confirma Duplicação", "Sim");
        if (today.day() == 11) user.answer("OUTRO PEDIDO JÁ O COBRA DE 03/2024");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    }
    EXPECT_EQ(rows("FATURPED", "CODTCPPED VECTOPED"), "|10/04/2024;|10/05/2024;|10/04/2024");
    EXPECT_EQ(rows("FATURINS", "CODTCPINS"), "2X") << "the terms that are proposed next";
    znGERAL.DATADIA = QDate(2024, 5, 11);
    EXPECT_EQ(issued(loaded(2), 2).campVECTOPED, QDate(2024, 6, 10));

    run.firstCustomer = run.lastCustomer = "C1";
    user.answer("Eles deverão ser faturados NOVAMENTE", "Não");
    EXPECT_TRUE(bill(run).first().orders.isEmpty());
}

TEST_F(MonthlyBilling, WhatWasPaidOfACancelledNotePaysTheOneThatIsBilledInItsPlace) {
    company.add("FATURTSE", {{"CODSERCON", "RONDA"}, {"CODSERTSE", "1401"}, {"CUSUNITSE", 100}});
    addService("C1");
    const std::tuple<Values, const char*, double> corrections[] = {
        {{{"CODSERCON", "RONDA"}, {"CUSUNICON", 130}}, "M", 30},
        {{{"NUMSEQSER", 9999}, {"CUSUNICON", 150}}, "M", 20},  // deleted, and typed again
        {{}, "T", 300}};
    for (int month = 3, number = 1; const auto& [contracted, period, owed] : corrections) {
        ContractRun run = runOf(QString("%1/2024").arg(month++, 2, 10, QChar('0')));
        TmanFATURPED note = bill(run).first().orders.value(0);
        EXPECT_EQ(note.campPREREFEPED, "");
        note = issued(note, number++);
        change("CONTACOM", {"C1", note.KTBFATURA.value(0).PAR_REFEPAR}, {{"SITUACOM", "T"}});
        user.answer("próximo pedido com a referência");
        ASSERT_TRUE(cancelIssuedOrder(note));
        ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
        Installation::change(DMCONTAS.TBCONTASER, contracted);
        setPeriod("C1", period);
        run.firstCustomer = run.lastCustomer = "C1";
        note = issued(bill(run).first().orders.value(0), number++);
        EXPECT_EQ(figure("CONTACOM", {"C1", note.KTBFATURA.value(0).PAR_REFEPAR}, "VALTITCZ"), owed) << month;
    }
}

// No later bill asks for what he has paid too much.
TEST_F(MonthlyBilling, WhoHasPaidAWrongPriceIsNamedAndPaysLessForTheNextMonth) {
    addService("C1", {{"CUSUNICON", 150}});
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    const QString paid = note.KTBFATURA.value(0).PAR_REFEPAR;
    change("CONTACOM", {"C1", paid}, {{"SITUACOM", "T"}});
    user.answer("próximo pedido com a referência");
    ASSERT_TRUE(cancelIssuedOrder(note));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"CUSUNICON", 90}});
    const CustomerBilling right = bill(runOf("03/2024")).first();
    EXPECT_TRUE(right.notes.last().startsWith("O CLIENTE PAGOU 60,00 A MAIS"));
    issued(right.orders.value(0), 2);

    TmanFATURPED next = loaded(bill(runOf("04/2024")).first().orders.value(0).campNUMEROPED);
    next.campPREREFEPED = paid;
    next = issued(saved(next), 3);
    EXPECT_EQ(figure("CONTACOM", {"C1", next.KTBFATURA.value(0).PAR_REFEPAR}, "VALTITCZ"), 30);
}

TEST_F(MonthlyBilling, WhatWasPaidForOneSitePaysNoOtherOne) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    const Values elsewhere{{"CUSUNICON", 150}, {"MUNPRESER", "CURIT"}};
    for (const Values& site : {Values(), elsewhere}) addService("C1", site);
    ContractRun run = runOf("03/2024");
    int number = 1;
    const QList<TmanFATURPED> wrong = bill(run).first().orders;
    for (const TmanFATURPED& order : wrong) {
        TmanFATURPED note = issued(order, number++);
        change("CONTACOM", {"C1", note.KTBFATURA.value(0).PAR_REFEPAR}, {{"SITUACOM", "T"}});
        user.answer("próximo pedido com a referência");
        ASSERT_TRUE(cancelIssuedOrder(note));
    }
    run.firstCustomer = run.lastCustomer = "C1";
    run.isPreview = true;
    const auto bills = [&] {
        QMap<double, QString> references;
        const QList<TmanFATURPED> orders = bill(run).first().orders;
        for (const TmanFATURPED& order : orders) references[order.campVALCONTPED] = order.campPREREFEPED;
        return references;
    };
    const QMap<double, QString> right = bills();
    EXPECT_EQ(right.keys(), QList<double>({100, 150}));
    for (const auto& sites : {QList<Values>{Values(), elsewhere}, {elsewhere, Values()}}) {
        while (DMCONTAS.TBCONTASER.first()) ASSERT_TRUE(removeRecord(DMCONTAS.TBCONTASER));
        for (const Values& site : sites) addService("C1", site);
        for (const bool areBothPaid : {false, true}) {
            change("CONTACOM", {"C1", right[100]}, {{"SITUACOM", areBothPaid ? "T" : "N"}});
            EXPECT_EQ(bills(),
                      (QMap<double, QString>{{100, areBothPaid ? right[100] : ""}, {150, right[150]}}));
        }
    }
    run.isPreview = false;
    const QList<TmanFATURPED> billed = bill(run).first().orders;
    for (const TmanFATURPED& order : billed) {
        const TmanFATURPED note = issued(order, number++);
        EXPECT_EQ(takenFromAdvance(note), note.campVALLIQPED);
    }
}

// He is in São Paulo, and was recorded in the city of his other site. That may be found after copying.
TEST_F(MonthlyBilling, ACopyIsRenderedWhereItsContractsAre) {
    company.add("LIVROSER", {{"CODSERSMU", "1402"}, {"ALIQISSSMU", 5}});
    company.add("FATURTSE", {{"CODSERCON", "SITE"}, {"CODSERTSE", "1402"}, {"CUSUNITSE", 100}});
    company.add("LIVROSER", {{"CODSERSMU", "1401"}, {"CODMUNSMU", "CURIT"}, {"ALIQISSSMU", 5}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    addService("C1");
    addService("C1", {{"CODSERCON", "SITE"}, {"MUNPRESER", "CURIT"}});
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const auto copy = [&](std::initializer_list<const char*> remarks) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
        user.answer("Confirma Duplicação", "Sim");
        for (const char* remark : remarks) user.answer(remark);
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    };
    copy({});
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}});
    copy({"O MUNICÍPIO DA PRESTAÇÃO MUDOU", "OUTRO PEDIDO JÁ O COBRA"});
    TmanFATURPED before = loaded(1);
    renewProposals(before);
    for (const TmanFATURPED& each : {before, loaded(2)}) {
        EXPECT_EQ(each.campMUNPREPED, "SPAUL");
        EXPECT_EQ(each.ALIQISSPED, 2);
    }
}

// A camera was repaired at his other house, which has no contract of its own.
TEST_F(MonthlyBilling, ACopyOfExtraWorkIsRenderedWhereThatWasDone) {
    company.add("LIVROSER", {{"CODSERSMU", "1401"}, {"CODMUNSMU", "CURIT"}, {"ALIQISSSMU", 5}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "11.02"}});  // taxed where it is rendered
    addService("C1");
    TmanFATURPED visit = serviceOrder(50);
    visit.campMUNPREPED = "CURIT";
    pending(visit);
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(1), 1);
    ASSERT_TRUE(cancelIssuedOrder(note) && seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(2).campMUNPREPED, "CURIT");
    EXPECT_EQ(loaded(2).ALIQISSPED, 5);
}

// A lift stays in its building. C2 is in Curitiba.
TEST_F(MonthlyBilling, AContractIsRenderedInItsCityWhoeverPaysForIt) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});  // taxed where it is rendered
    addService("C1");
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note) && seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    for (const char* payer : {"C2", "C2", "C1"}) {
        user.inForm("TFRMPEDINCALTSERVICOS", [&] {
            user.type("TXTCODCLIPED", payer);
            user.press("BTNOK");
        });
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
        EXPECT_EQ(loaded(1).campMUNPREPED, "SPAUL") << payer;
    }
}

// The same was done for another customer, whose order is copied from that one.
TEST_F(MonthlyBilling, CopiedExtraWorkIsRenderedWhereItsNewCustomerIs) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});  // taxed where it is rendered
    pending(serviceOrder(50));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    user.inForm("TFRMPEDINCALTSERVICOS", [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    });
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_INCALT(fmALTERACAO));
    EXPECT_EQ(loaded(2).campMUNPREPED, "CURIT");
}

// The owner pays his tenant's year, whose note was cancelled.
TEST_F(MonthlyBilling, AnotherOnesContractIsBilledByWhoPaysForItAndHisOwnIsNot) {
    setPeriod("C1", "A");
    for (const char* customer : {"C1", "C2"}) addService(customer, {{"NUMSEQSER", 1}});
    TmanFATURPED note = issued(bill(runOf("01/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note) && seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    const auto billForTenant = [](const char* payer, const char* month) {
        TmanFATURPED copy = loaded(1);
        copy.campCODCLIPED = payer;
        saved(copy);
        return bill(runOf(month));
    };
    const QList<CustomerBilling> february = billForTenant("C2", "02/2024");
    EXPECT_EQ(february.first().notes, QStringList());
    ASSERT_TRUE(deleteOpenOrder(loaded(february.last().orders.value(0).campNUMEROPED)));
    ContractRun run = runOf("02/2024");
    run.firstCustomer = run.lastCustomer = "C2";
    EXPECT_EQ(bill(run).last().orders.size(), 1);

    EXPECT_EQ(billForTenant("C1", "03/2024").first().notes, QStringList());
    EXPECT_EQ(billForTenant("C2", "04/2024").first().notes, QStringList());

    // His note is cancelled and copied, too, and the tenant is billed by the month from now on.
    TmanFATURPED owners = issued(loaded(1), 2);
    ASSERT_TRUE(cancelIssuedOrder(owners) && seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    setPeriod("C1", "M");
    const CustomerBilling tenant = bill(runOf("05/2024")).first();
    EXPECT_TRUE(tenant.orders.isEmpty() && tenant.notes.isEmpty());
    setPeriod("C1", "A");
    ASSERT_TRUE(deleteOpenOrder(loaded(2)));
    EXPECT_TRUE(bill(runOf("06/2024"))
                    .first()
                    .notes.join("")
                    .startsWith("SERVIÇO PREVISTO PARA 01/01/2024 NÃO FOI FATURADO"));
}

// The tenant also rents from a company with the same customers, whose order of that number somebody else
// pays.
TEST_F(MonthlyBilling, ACopyOfAPayersOrderLeavesWhatAnotherCompanyHasNotedUnderItsNumber) {
    const QScopedValueRollback atWork(znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO, QString("01"));
    const auto cancelAndCopy = [this](TmanFATURPED note) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(cancelIssuedOrder(note) && seekOrder(DMFATURA.TBFATURPED, note.campNUMEROPED) &&
                    OrderEntry().FATURPED_DUPLICACAO(0));
    };
    addService("C1");
    cancelAndCopy(issued(bill(runOf("03/2024")).first().orders.value(0), 1));
    TmanFATURPED copy = loaded(1);
    copy.campCODCLIPED = "C2";
    saved(copy);
    addService("C1", {{"FLAG_SER", "S03/20241      1 02"}});
    cancelAndCopy(issued(loaded(1), 2));
    QStringList orders;
    forEachServiceOf("C1", [&](const Cursor& service) { orders << ABREFLAG(service, flg09a15PEDOUTRO); });
    EXPECT_EQ(orders, QStringList({"2", "1"}));
}

// C2 is to pay, and wants it for somebody else, whose order is copied from his before that is cancelled.
TEST_F(MonthlyBilling, AContractStaysBilledByTheCopyOfItsPayersOrder) {
    const auto copyOf = [this](int number) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
    };
    const auto payWith = [](int number, const char* payer) {
        TmanFATURPED order = loaded(number);
        order.campCODCLIPED = payer;
        saved(order);
    };
    znGERAL.DATADIA = QDate(2024, 3, 10);
    addService("C1");
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    copyOf(note.campNUMEROPED);
    payWith(1, "C2");
    for (int number = 1; const char* payer : {"C2", "C1", "C2"}) {
        copyOf(number);
        payWith(number + 1, payer);
        ASSERT_TRUE(deleteOpenOrder(loaded(number)));
        EXPECT_TRUE(bill(runOf("03/2024")).first().orders.isEmpty()) << payer;
        ++number;
    }
    copyOf(4);
    ASSERT_TRUE(deleteOpenOrder(loaded(5)));
    EXPECT_TRUE(bill(runOf("03/2024")).first().orders.isEmpty()) << "the copy was the mistake";
    // He pays for the next month with a copy of this one, in place of what the run makes.
    issued(loaded(4), 2);
    znGERAL.DATADIA = QDate(2024, 4, 10);
    const int april = bill(runOf("04/2024")).first().orders.value(0).campNUMEROPED;
    copyOf(4);
    const int copy = DMFATURA.TBFATURPED.integer("NUMEROPED");
    ASSERT_TRUE(deleteOpenOrder(loaded(april)));
    EXPECT_TRUE(bill(runOf("04/2024")).first().orders.isEmpty());
    ASSERT_TRUE(deleteOpenOrder(loaded(copy)));
    EXPECT_EQ(bill(runOf("04/2024")).first().orders.size(), 1);
}

// It may be for another site, or for who pays in his place.
TEST_F(MonthlyBilling, WhoCopiesABillThatWaitsReadsThatTheCopyIsForTheSameMonth) {
    addService("C1");
    bill(runOf("03/2024"));
    znGERAL.DATADIA = QDate(2024, 4, 10);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 8'000'001));
    user.answer("A cópia também cobrará o contrato de 03/2024.", "Não");
    EXPECT_FALSE(OrderEntry().FATURPED_DUPLICACAO(0));
}

// The copy of last month's note is for this month, and that of an older one for the month of that.
TEST_F(MonthlyBilling, WhoCopiesANoteReadsWhatItWouldChargeTwiceOrAfterItsEnd) {
    addService("C1", {{"DATINISER", QDate(2024, 1, 1)}});
    pending(serviceOrder(50));
    const TmanFATURPED march = issued(bill(runOf("03/2024")).first().orders.value(0), 1),
                       april = bill(runOf("04/2024")).first().orders.value(0);
    const auto copyOn = [&](const QDate& day, const char* remark) {
        znGERAL.DATADIA = day;
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED));
        user.answer(QString("A cópia cobra o serviço 00015 de ") + remark, "Não");
        EXPECT_FALSE(OrderEntry().FATURPED_DUPLICACAO(0));
    };
    copyOn({2024, 4, 30},
           "04/2024, e outro pedido já o cobra de 04/2024.\n"
           "A cópia cobra outra vez o que não é do contrato: REVISÃO DAS MÁQUINAS (50,00)");
    copyOn({2024, 6, 3}, "03/2024, e outro pedido já o cobra de 03/2024.");
    ASSERT_TRUE(deleteOpenOrder(loaded(april.campNUMEROPED)));
    company.change("CONTASER", {{"DATFINSER", QDate(2024, 3, 31)}});
    copyOn({2024, 4, 30}, "04/2024, mas ele já terminou.");
    company.change("CONTASER", {{"DATFINSER", QDate()}, {"DIAVECTO", "99"}});
    copyOn({2024, 4, 30}, "04/2024, mas ele tem 99 como dia.");
    // A fee of each December has the dates of the next one by now. But March was due.
    company.change("CONTASER", {{"DATINISER", QDate(2025, 3, 1)}});
    copyOn({2024, 4, 30}, "04/2024, mas ele só começa em 01/03/2025.");
    TmanFATURPED cancelled = loaded(march.campNUMEROPED);
    ASSERT_TRUE(cancelIssuedOrder(cancelled) && seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED));
    user.answer("Sequencial\n\nConfirma", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
}

// In March somebody else has paid for him.
TEST_F(MonthlyBilling, WhoCopiesAPayersNoteReadsThatTheCustomerHasABillOfHisOwn) {
    addService("C1");
    TmanFATURPED march = bill(runOf("03/2024")).first().orders.value(0);
    march = issued(march, 1);
    ASSERT_TRUE(cancelIssuedOrder(march) && seekOrder(DMFATURA.TBFATURPED, march.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    TmanFATURPED copy = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    copy.campCODCLIPED = "C2";
    copy = issued(saved(copy), 2);
    bill(runOf("04/2024"));
    znGERAL.DATADIA = QDate(2024, 4, 30);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, copy.campNUMEROPED));
    user.answer("A cópia cobra o serviço 00015 de 04/2024, e outro pedido já o cobra de 04/2024.", "Não");
    EXPECT_FALSE(OrderEntry().FATURPED_DUPLICACAO(0));
}

// The coffee that went with the first note was drunk, and one of its machines has gone back.
TEST_F(MonthlyBilling, WhoCopiesANoteReadsWhichGoodsAndDeletedServicesItWouldCharge) {
    const QScopedValueRollback ofServices(znGERAL.KNFEsAMBIENTE, QString("N")),
        ofGoods(znGERAL.KNFEmAMBIENTE, QString("N"));
    for (int machine = 0; machine < 2; ++machine) addService("C1");
    pending(goodsOrder({{"A7", 2}}));
    const int note = issued(bill(runOf("03/2024")).first().orders.value(0), 1).campNUMEROPED;
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first() && removeRecord(DMCONTAS.TBCONTASER));
    znGERAL.DATADIA = QDate(2024, 4, 30);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, note));
    user.answer(
        "A cópia cobra o serviço 00015, que não está mais no contrato.\n"
        "A cópia cobra outra vez o que não é do contrato: PARAFUSO A7 (200,00)",
        "Não");
    EXPECT_FALSE(OrderEntry().FATURPED_DUPLICACAO(0));
}

TEST_F(MonthlyBilling, ACopyForACustomerWithoutTermsHasThoseThatWereUsedLast) {
    addService("C1");
    bill(runOf("03/2024"));
    company.change(DMARQUIVOS.TBARQINS, {{"CODTCPINS", "2X"}});
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 8'000'001) && FATURTCP.seek({"3X"}));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(1).campCODTCPPED, "2X");
}

TEST_F(MonthlyBilling, TheBillOfACustomerWithoutSalesmanIsNobodysSale) {
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    addService("C1");
    bill(runOf("03/2024"));
    const auto correct = [](int number) {
        EXPECT_EQ(loaded(number).campCODVENPED, "");
        for (const char* salesman : {"", "V1", ""}) {  // a wrong one is taken out again
            TmanFATURPED order = loaded(number);
            order.campCODVENPED = salesman;
            order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM += 10;
            saved(order);
        }
    };
    correct(8'000'001);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 8'000'001) && FATURVEN.seek({"V1"}));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    correct(1);
}

// With a salesman it would need a note of its own, as with terms that were agreed on.
TEST_F(MonthlyBilling, WorkBesideTheContractOfACustomerWithoutSalesmanAndTermsGoesWithIt) {
    ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    addService("C1");
    TmanFATURPED work = serviceOrder(50);
    work.campCODTCPPED = "3X";
    work.campORIGENSPED = withOrigin({}, Brought::Terms, Origin::Usual);
    pending(work);
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 150);
}

TEST_F(MonthlyBilling, NamesWhatWasReadjustedOrMeasuredSinceItsNoteWasCancelled) {
    addService("C1", {{"CUSUNICON", 100}, {"DATPRXREA", "04/2024"}});
    addService("C1", {{"CUSUNICON", 30}});
    addService("C1", {{"CUSUNICON", 850}, {"DIASCON", 15}});
    ContractRun run = runOf("03/2024");
    TmanFATURPED note = issued(bill(run).first().orders.value(0), 1);
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    bool needsNotice = false;
    EXPECT_TRUE(Readjustment({.nextMonth = "04/2024", .newNextMonth = "04/2025", .firstPercent = 10})
                    .applyToService(needsNotice));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"DIASCON"}, {15.0}));
    Installation::change(DMCONTAS.TBCONTASER, {{"DIASCON", 20}});
    ASSERT_TRUE(cancelIssuedOrder(note));
    run.firstCustomer = run.lastCustomer = "C1";
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 17'140);
    EXPECT_EQ(again.notes.size(), 2);
    EXPECT_TRUE(
        again.notes.value(0).startsWith("O SERVIÇO 00015 CUSTAVA 100,00 NA NOTA CANCELADA, E AGORA 110,00."));
    EXPECT_TRUE(again.notes.value(1).contains("CUSTAVA 12.750,00 NA NOTA CANCELADA, E AGORA 17.000,00."));
}

TEST_F(MonthlyBilling, NamesWhatWasSuspendedOrTakenUpAgainSinceItsNoteWasCancelled) {
    company.add("FATURTSE", {{"CODSERCON", "PISC"}, {"CODSERTSE", "1401"}, {"CUSUNITSE", 30}});
    addService("C1");
    addService("C1", {{"CODSERCON", "PISC"}});
    const auto suspend = [](const char* dueDay) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"CODSERCON"}, {"PISC"}));
        Installation::change(DMCONTAS.TBCONTASER, {{"DIAVECTO", dueDay}});
    };
    const auto notesOfAnother = [](const TmanFATURPED& order, const char* lastDay = "98") {
        TmanFATURPED note = issued(order, order.campNUMEROPED);
        EXPECT_TRUE(cancelIssuedOrder(note));
        ContractRun run = runOf(note.campMESREFFAT);
        run.firstCustomer = run.lastCustomer = "C1";
        run.services.lastDay = lastDay;
        return bill(run).first().notes.join('|');
    };
    const TmanFATURPED both = bill(runOf("03/2024")).first().orders.value(0);
    suspend("99");
    EXPECT_EQ(
        notesOfAnother(both),
        "O SERVIÇO PISC DA NOTA CANCELADA NÃO ESTÁ NESTA. DUPLIQUE AQUELA EM LUGAR DESTA, SE FOI PRESTADO.");
    const TmanFATURPED one = bill(runOf("04/2024")).first().orders.value(0);
    suspend("10");
    bill(runOf("05/2024"));
    EXPECT_EQ(
        notesOfAnother(one),
        "O SERVIÇO PISC NÃO ESTAVA NA NOTA CANCELADA. DUPLIQUE-A EM LUGAR DESTA, SE ELE NÃO FOI PRESTADO.");
    suspend("20");
    EXPECT_EQ(notesOfAnother(bill(runOf("06/2024")).first().orders.value(0), "15"), "") << "has its own run";
}

// A lift stood still for April, and nobody has typed its day again.
TEST_F(MonthlyBilling, NamesOnceWhatIsStillSuspendedAfterAMonth) {
    for (const char* customer : {"C1", "C2"}) addService(customer);
    bill(runOf("03/2024"));
    ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"CODCLICON"}, {"C1"}));
    Installation::change(DMCONTAS.TBCONTASER, {{"DIAVECTO", "99"}});
    QStringList notes;
    for (const char* month : {"04/2024", "05/2024", "06/2024"})
        notes << bill(runOf(month)).first().notes.join('|');
    EXPECT_EQ(notes, QStringList({"",
                                  "O SERVIÇO 00015 NÃO É COBRADO DESDE 04/2024: TEM 99 COMO DIA. INFORME O "
                                  "DIA, SE JÁ VOLTOU.",
                                  ""}));
}

// Who calls in May to pause from June on has still to pay for May, though its bill comes in June.
TEST_F(MonthlyBilling, NamesOnceTheFirstMonthThatAPauseLeavesOut) {
    for (int pool = 0; pool < 2; ++pool) addService("C1");
    bill(runOf("02/2024"));
    const TmanFATURPED march = bill(runOf("03/2024")).first().orders.value(0);
    ASSERT_TRUE(DMCONTAS.TBCONTASER.first());
    Installation::change(DMCONTAS.TBCONTASER, {{"DATINISER", QDate(2024, 7, 1)}});
    const auto notesOf = [](const char* month) { return bill(runOf(month)).first().notes.join('|'); };
    const QString note =
        "O SERVIÇO 00015 SÓ VOLTA EM 01/07/2024, E ATÉ LÁ FICA SEM COBRANÇA. GERE O PEDIDO SEM ESSE INÍCIO, SE "
        "FOI PRESTADO.";
    ASSERT_TRUE(deleteOpenOrder(loaded(march.campNUMEROPED)));
    EXPECT_EQ(notesOf("03/2024"), note);
    EXPECT_EQ(notesOf("04/2024"), "");
    ASSERT_TRUE(DMCONTAS.TBCONTASER.last());
    Installation::change(DMCONTAS.TBCONTASER, {{"DATINISER", QDate(2024, 7, 1)}});
    EXPECT_EQ(notesOf("05/2024"), note);
    EXPECT_EQ(notesOf("06/2024"), "");
}

// The customer pays only what names his contract, and reads no prices there. Work that gets a note of its own
// has its own text.
TEST_F(MonthlyBilling, ACopyOfAContractsNoteHasItsTexts) {
    company.change("FATURINS", {{"HIST_MAN", "PAGAR COM BOLETO"}});
    change("CONTACLI", {"C1"}, {{"HISTMANCLI", "10% DO CONTRATO 4711 - %"}});
    ASSERT_TRUE(CONTACLI.seek({"C1"}) && GRAVAFLAG(flg11DETFATCLI, "N"));
    addService("C1");
    pending(serviceOrder(50));
    TmanFATURPED note = issued(bill(runOf("03/2024")).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    const auto copy = [&](int number) {
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        return loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
    };
    const auto texts = [](const TmanFATURPED& order) {
        EXPECT_TRUE(CONTACLI.seek({"C1"}));
        const QStringList lines = TnfIMPRESSAO::R04_PREPARA_SERVICOSdaDESCRICAO_GERAL(order) +
                                  PREPARA_OBSERVACOES_AUTOMATICAS(order, rotoriNAO_DEFINIDO);
        return lines.join('|').simplified().toStdString();
    };
    EXPECT_EQ(texts(note), "1 10% DO CONTRATO 4711 - 03/2024 150,00 150,00| |PAGAR COM BOLETO");
    EXPECT_EQ(texts(copy(note.campNUMEROPED)), texts(note));
    TmanFATURPED work = copy(1);
    work.campEMITENFPED = "S";
    EXPECT_EQ(texts(saved(work)), "1 REVISÃO DAS MÁQUINAS 50,00 50,00");
}

// It is billed with the month of the cancelled note, or else with the next one.
TEST_F(MonthlyBilling, ACopyOfWhatWasCancelledWithAContractsNoteIsForItsMonth) {
    addService("C1");
    pending(serviceOrder(50));
    ContractRun run = runOf("03/2024");
    TmanFATURPED note = issued(bill(run).first().orders.value(0), 1);
    ASSERT_TRUE(cancelIssuedOrder(note));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    run.firstCustomer = run.lastCustomer = "C1";
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 150);
}

// A private party has had drinks in the room that he rents.
TEST_F(MonthlyBilling, GoodsDontKeepAContractOrderFromBeingCorrectedOrCopied) {
    change("CONTACLI", {"C1"},
           {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString("     M").leftJustified(15) + "N"}});
    addService("C1", {{"TIPOSERSER", "L"}});
    TmanFATURPED drinks = goodsOrder({{"A7", 3}});
    drinks.campDESTMERPED = "S";
    drinks.campVALFREPED = 10;
    pending(drinks);
    TmanFATURPED order = loaded(bill(runOf("03/2024", "L")).first().orders.value(0).campNUMEROPED);
    EXPECT_EQ(order.campVALCONTPED, 441);
    order.KTBOBSPEDEMPRESA = {"SALA 2"};
    order = saved(order);
    ASSERT_TRUE(issueServiceOrder(order) && cancelIssuedOrder(order));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    TmanFATURPED copy = loaded(2);
    EXPECT_EQ(copy.campVALLIQPED, 441);
    EXPECT_TRUE(issueServiceOrder(copy));
}

TEST_F(MonthlyBilling, GoodsBesideTypedServicesDontLeaveWithTheReceiptOfACopy) {
    TmanFATURPED order = serviceOrder(100);
    order.campCODFISPED1 = "5.102";
    order.campCODTRANPED = "T1";
    order.campCODFRETPED = "1";
    addProduct(order, "A7", 3);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, saved(order).campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(objectionToIssuing(loaded(2)).startsWith("CONTÉM PRODUTOS"));
}

TEST_F(MonthlyBilling, ExtraWorkForACustomerAbroadIsBilledWithHisContract) {
    company.add(
        "CONTAMUN",
        {{"CIDADEMUN", "MIAMI"}, {"ESTADOMUN", "EX"}, {"CODZUNOMUN", "FORA"}, {"CODIBGEMUN", "9999999"}});
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "MIAMI"}, {"ESTADOCLI", "EX"}});
    addService("C1");
    TmanFATURPED extra = serviceOrder(50);
    extra.campMUNPREPED = "FORA";
    pending(extra);
    EXPECT_EQ(bill(runOf("03/2024")).first().orders.value(0).campVALCONTPED, 150);
}

TEST_F(MonthlyBilling, ACustomerWhoseValuesDoNotFitIsLeftOutAlone) {
    addService("C1", {{"CUSUNICON", 999'999}, {"QTDITESER", 999}, {"DIASCON", 30}});
    addService("C2");
    const QList<CustomerBilling> results = bill(runOf("03/2024"));
    EXPECT_TRUE(results[0].notes.value(0).contains("VALOR MAIOR QUE O PERMITIDO"));
    EXPECT_EQ(results[1].orders.size(), 1);
}

TEST_F(MonthlyBilling, DoesNotChargeAgainWhatIsOwedAlready) {
    addService("C1");
    TmanFATURPED advanced = serviceOrder(50);
    advanced.campPREREFEPED = "SINAL";
    pending(advanced);
    ASSERT_GT(Installation::count("CONTACOM"), 0);
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"CODCLICTV", "C1"}, {"PREREFECTV", "COT"}});
    TmanFATURPED quoted = serviceOrder(50);
    quoted.campNUMCOTPED = 7;
    quoted = pending(quoted);
    const TmanFATURPED both = loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED);
    EXPECT_EQ(both.campVALCONTPED, 150);
    EXPECT_EQ(objectionToIssuing(both).toStdString(), "");
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "COT"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALTITCZ", 30},
                             {"VALLIQCZ", 30}});
    EXPECT_TRUE(objectionToIssuing(both).contains("JÁ TEM UM ADIANTAMENTO"));
    ASSERT_TRUE(deleteOpenOrder(both));
    ContractRun again = runOf("03/2024");
    again.firstCustomer = again.lastCustomer = "C1";
    const CustomerBilling result = bill(again).first();
    EXPECT_EQ(result.orders.value(0).campVALCONTPED, 100);
    EXPECT_TRUE(
        result.notes.value(0).contains("O PEDIDO 1 NÃO FOI FATURADO COM O CONTRATO: JÁ ESTÁ NO CONTAS"));
    EXPECT_TRUE(result.notes.value(1).contains("A SUA COTAÇÃO TEM UM ADIANTAMENTO"));
    quoted = loaded(quoted.campNUMEROPED);
    quoted.campEMITENFPED = "S";
    saved(quoted);
    EXPECT_EQ(figure("CONTACOM", {"C1", "COT-01"}, "VALTITCZ"), 20);
}

TEST_F(MonthlyBilling, GoodsOfAQuoteAreDeliveredWithTheContractAndHeldOnceUntilThen) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}, {"FLAG_CTV", " S"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}});
    change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", -10}});
    addService("C1", {{"TIPOSERSER", "L"}});
    TmanFATURPED part = goodsOrder({{"A7", 4}});
    part.campNUMCOTPED = 7;
    pending(part);
    // By orders and the quote, and what has been delivered of it
    const auto held = [] {
        return QList{reserved(), -figure("ESTOQMAT", {"A7"}, "QTDEJACOT"),
                     figure("FATURPEM", {7, "C", "A7"}, "QTDENTPEM")};
    };
    const QList<double> waiting{4, 6, 0};
    EXPECT_EQ(held(), waiting);
    ContractRun run = runOf("03/2024", "L");
    run.firstCustomer = run.lastCustomer = "C1";
    ASSERT_TRUE(deleteOpenOrder(loaded(bill(run).first().orders.value(0).campNUMEROPED)));
    EXPECT_EQ(held(), waiting);
    TmanFATURPED receipt = loaded(bill(run).first().orders.value(0).campNUMEROPED);
    EXPECT_EQ(held(), waiting);
    receipt.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 3;
    user.answer("altere o pedido 1 e fature o contrato novamente");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(receipt, fmALTERACAO));
    ASSERT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S") && recountReservations());
    EXPECT_EQ(held(), waiting) << "after a restore";
    receipt = loaded(receipt.campNUMEROPED);
    ASSERT_TRUE(issueServiceOrder(receipt));
    const QList<double> delivered{0, 6, 4};
    EXPECT_EQ(held(), delivered);
    // As the former version left it, with which the companies have counted their reservations before
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && GRAVAFLAG(flg21INTEGRACAO, ""));
    ASSERT_TRUE(GRAVAFLAG(flg77RESFALTAENT, "R"));
    change("FATURPEM", {7, "C", "A7"}, {{"QTDENTPEM", 0}});
    change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", -10}});
    releaseDeliveredGoods();
    EXPECT_EQ(held(), delivered);
    ASSERT_TRUE(cancelIssuedOrder(receipt));
    EXPECT_EQ(held(), QList<double>({0, 10, 0}));

    part = goodsOrder({{"A7", 4}});
    part.campNUMCOTPED = 7;
    pending(part);
    receipt = loaded(bill(runOf("04/2024", "L")).first().orders.value(0).campNUMEROPED);
    {
        const QScopedValueRollback quickly(KPAUSAdoLOCK_REG, 1);
        const Installation::Station other([](Installation::Station& station) {
            Table products(Installation::folder() + "ESTOQMAT.DBF");
            ASSERT_TRUE(products.open() && products.edit());
            station.stay();
        });
        user.answer("");
        user.answer("AINDA NÃO FOI LANÇADA");
        ASSERT_TRUE(issueServiceOrder(receipt));
    }
    ASSERT_TRUE(recountReservations());
    EXPECT_EQ(held(), waiting) << "after a restore before its postings";
    receipt = loaded(receipt.campNUMEROPED);
    ASSERT_TRUE(cancelIssuedOrder(receipt));
    EXPECT_EQ(held(), QList<double>({0, 10, 0})) << "before its postings";

    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, receipt.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(held(), waiting) << "the copy delivers them";
    change("FATURPEM", {7, "C", "A7"}, {{"QTDITEPEM", 4}});
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, receipt.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A7: 0,000 (a cópia leva 4,000)", "Não");
    user.answer("OUTRO PEDIDO JÁ O COBRA");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(DMFATURA.TBFATURPED.integer("NUMCOTPED"), 0);

    company.add("FATURCTV", {{"NUMCOTCTV", 8}, {"CODCLICTV", "C1"}, {"SITUACTV", "A"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 8}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "M3"}, {"QTDITEPEM", 10}});
    for (const auto& [quote, product] : {std::pair{7, "A7"}, {8, "M3"}}) {
        part = goodsOrder({{product, 1}});
        part.campNUMCOTPED = quote;
        part.campEMITENFPED = "M";
        part.campMESREFFAT = "05/2024";
        saved(part);
    }
    receipt = loaded(bill(runOf("05/2024", "L")).first().orders.value(0).campNUMEROPED);
    ASSERT_TRUE(issueServiceOrder(receipt) && cancelIssuedOrder(receipt));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, receipt.campNUMEROPED));
    user.answer("Confirma Duplicação", "Sim");
    user.answer("CONTINUAM A ENTREGAR: 7, 8");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
}

// Two branches pass the limit of 5000 only together, and the grouped order must count once.
TEST_F(MonthlyBilling, PreviewWithholdsAsTheRunDoes) {
    change("CONTACLI", {"C2"}, {{"CGCCLI", "45997418000234"}});
    for (const char* branch : {"C1", "C2"}) {
        setPeriod(branch, "M", "    S");
        addService(branch, {{"CUSUNICON", 1500}, {"CODTCPSER", "1X"}});
    }
    pending(serviceOrder(2500));
    ContractRun preview = runOf("03/2024");
    preview.isPreview = true;
    const auto netValues = [](const QList<CustomerBilling>& results) {
        return QList{results[0].orders.value(0).campVALLIQPED, results[1].orders.value(0).campVALLIQPED};
    };
    EXPECT_EQ(netValues(bill(preview)), QList({4000.0, 1244.25}));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED") + rows("CONTACLI", "ULTMESSCLI"), "1;");
    EXPECT_EQ(netValues(bill(runOf("03/2024"))), QList({4000.0, 1244.25}));
}

TEST_F(MonthlyBilling, BillsNobodyTwiceWhenARunIsRepeatedAfterAFailure) {
    const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 1);
    for (const char* customer : {"C1", "C2"}) addService(customer);
    {
        // The customer is marked before the months of his withholding are locked.
        pending(serviceOrder(10));
        Installation::Station other([](Installation::Station& station) {
            Table months(Installation::folder() + DMCONTAS.TBCONTAATL.fileName());
            ASSERT_TRUE(months.open() && months.edit());
            station.ready();
            station.stay();
        });
        user.answer("");
        EXPECT_TRUE(bill(runOf("03/2024")).first().orders.isEmpty());
    }
    EXPECT_EQ(rows("CONTACLI", "ULTMESSCLI"), ";03/2024");

    ContractRun again = runOf("03/2024");
    again.firstCustomer = "C1";
    user.answer("NOVAMENTE", "Não");
    bill(again);
    EXPECT_EQ(rows("FATURPED", "NUMEROPED CODCLIPED"), "1|C1;8000001|C2;8000002|C1");
}

// He is named for the repair alone, which came after his bill.
TEST_F(MonthlyBilling, WhoIsNamedForLateExtraWorkIsNotBilledTwiceUnasked) {
    addService("C1");
    bill(runOf("03/2024"));
    pending(serviceOrder(50));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    for (const bool isTypedAgain : {false, true}) {
        Table& services = DMCONTAS.TBCONTASER;
        if (isTypedAgain) ASSERT_TRUE(services.first() && takeBackLatestMonth() && removeRecord(services));
        if (isTypedAgain) addService("C1");
        user.answer("já foram faturados neste mês", "Não");
        EXPECT_EQ(bill(run).first().notes, QStringList{noteOfWaiting(1)});
    }
    user.answer("já foram faturados neste mês", "Sim");
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 150);
}

// The run was made for a wrong month. Late work may still be corrected, too.
TEST_F(MonthlyBilling, ExtraWorkKeepsItsMonthWhenABillOfALaterOneIsDeleted) {
    addService("C1");
    const int number = pending(serviceOrder(50)).campNUMEROPED;
    ASSERT_TRUE(deleteOpenOrder(bill(runOf("04/2024")).first().orders.value(0)));
    TmanFATURPED trip = loaded(number);
    trip.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 60;
    EXPECT_TRUE(FATURPED_MANUT_KMENS(trip, fmALTERACAO));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    const TmanFATURPED order = bill(run).first().orders.value(0);
    EXPECT_EQ(order.campVALCONTPED, 160);
    issued(order, 7);
    EXPECT_EQ(loaded(number).campNUMNFPED, 7);
}

TEST_F(MonthlyBilling, ExtraWorkThatWasCancelledWithANoteForALaterMonthIsToldWithTheRightOne) {
    addService("C1");
    pending(serviceOrder(50));
    TmanFATURPED wrong = issued(bill(runOf("04/2024")).first().orders.value(0), 7);
    ASSERT_TRUE(cancelIssuedOrder(wrong));
    ContractRun run = runOf("03/2024");
    run.firstCustomer = run.lastCustomer = "C1";
    run.isPreview = true;
    EXPECT_TRUE(bill(run).first().notes.join('|').contains("O PEDIDO 1 FOI CANCELADO COM A NOTA"));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const char* month : {"03/2024", "04/2024"}) {
        run.services.month = month;
        EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 150) << month;
    }
}

TEST_F(MonthlyBilling, WhoBillsADeletedMonthAgainIsRemindedOfWhatWasSuspendedThen) {
    addService("C1");
    addService("C1", {{"CUSUNICON", 30}});
    const auto payOn = [](const char* day) {
        ASSERT_TRUE(DMCONTAS.TBCONTASER.locate({"CUSUNICON"}, {30.0}));
        Installation::change(DMCONTAS.TBCONTASER, {{"DIAVECTO", day}});
    };
    bill(runOf("02/2024"));
    payOn("99");
    ContractRun run = runOf("03/2024");
    const TmanFATURPED march = bill(run).first().orders.value(0);
    EXPECT_EQ(march.campVALCONTPED, 100);
    payOn("10");
    EXPECT_EQ(bill(runOf("04/2024")).first().notes.filter("TIRE-O DESTE PEDIDO").size(), 0);
    ASSERT_TRUE(deleteOpenOrder(loaded(march.campNUMEROPED)));
    run.firstCustomer = run.lastCustomer = "C1";
    const CustomerBilling again = bill(run).first();
    EXPECT_EQ(again.orders.value(0).campVALCONTPED, 130);
    EXPECT_EQ(again.notes.filter("SE ALGUM SERVIÇO ESTAVA SUSPENSO EM 03/2024, TIRE-O DESTE PEDIDO.").size(),
              1);
}

// Of two bills one was wrong: its service had been suspended.
TEST_F(MonthlyBilling, WhoIsNamedAfterADeletionIsNotBilledTwiceForWhatWasRight) {
    addService("C1");
    addService("C1", {{"DIAVECTO", "20"}});
    ContractRun run = runOf("03/2024");
    run.services.lastDay = "15";
    bill(run);
    ASSERT_TRUE(deleteOpenOrder(loaded(bill(runOf("03/2024")).first().orders.value(0).campNUMEROPED)) &&
                DMCONTAS.TBCONTASER.locate({"DIAVECTO"}, {"20"}));
    Installation::change(DMCONTAS.TBCONTASER, {{"DIAVECTO", "99"}});
    run.services.lastDay = "98";
    run.firstCustomer = run.lastCustomer = "C1";
    user.answer("já foram faturados neste mês", "Não");
    EXPECT_TRUE(bill(run).first().orders.isEmpty());

    // Who takes that for a question about the deleted one reads what is charged twice.
    user.answer("já foram faturados neste mês", "Sim");
    EXPECT_THAT(bill(run).first().notes,
                Contains("O PEDIDO 8000001 JÁ COBRA DESTE MÊS: 00015. EXCLUA UM DELES, SE FOR O MESMO."));
    // So does who names a pupil again who has paid in advance, and isn't asked.
    addService("C2");
    run.firstCustomer = run.lastCustomer = "C2";
    for (const int bills : {0, 1})
        EXPECT_EQ(bill(run).last().notes.filter("JÁ COBRA DESTE MÊS: 00015.").size(), bills);
}

TEST_F(MonthlyBilling, AsksOnceAboutOverdueReadjustments) {
    for (const char* customer : {"C1", "C2"}) addService(customer, {{"DATPRXREA", "03/2024"}});
    user.answer("próximo reajuste", "Não");
    user.answer("também NÃO", "Sim");
    for (const CustomerBilling& result : bill(runOf("03/2024"))) {
        EXPECT_EQ(result.exclusion, Exclusion::Overdue);
        EXPECT_EQ(result.notes, QStringList{"REAJUSTE VENCIDO EM 03/2024, CLIENTE NÃO FOI FATURADO: 00015"});
    }
    user.answer("próximo reajuste", "Sim");
    user.answer("também JÁ", "Não");
    user.answer("Cliente: C2", "Não");
    bill(runOf("03/2024"));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED"), "C1");
}

TEST_F(MonthlyBilling, WindowPreviewsAndRecords) {
    Installation::change("FATURINS", {{"MESREFFAT", "01/2024"}, {"DIAMENINS", "1 98"}});
    addService("C1", {{"CUSUNICON", 6000}, {"CODTCPSER", "2X"}});
    addService("C2", {{"CODSERCON", "X"}});
    const auto fillIn = [&](const char* generation) {
        user.inForm("TFRMNOTPARGERACAONFeS", [&, generation] {
            user.type("TXTCODCOMINS", "bol");
            user.type("TXTMESREFFATCON_MA7", "03/2024");
            user.type("TXTDIAPRIVECTO", "1");
            user.choose("RADTIPOdeGERACAO", generation);
            user.press("BTNOK");
            user.type("TXTDIAPRIVECTO", "01");
            user.press("BTNOK");
        });
        user.answer("PRIMEIRO DIA PARA SELEÇÃO/VECTO PRECISA");
        if (rows("FATURINS", "MESREFFAT") == "01/2024") user.answer("Próximo Mês esperado: 02/2024", "Sim");
    };
    const QStringList lines =
        printed(user, GERACAOdasNFeS, "contract_billing", [&] { fillIn("Prévia somente com Totais"); });
    EXPECT_THAT(lines,
                Contains("     SERVIÇO DO CLIENTE INEXISTENTE NA TABELA DE SERVIÇOS PARA FATURAMENTO: X"));
    EXPECT_THAT(lines, Contains(testing::Truly([](const QString& line) {
                    return line.startsWith("Vencimentos: 1) 3.000,00 em 01/02/2024");
                })));
    EXPECT_EQ(Installation::count("FATURPED"), 0);

    printed(user, GERACAOdasNFeS, "contract_billing_recorded", [&] { fillIn("Gravação dos Pedidos"); });
    EXPECT_EQ(rows("FATURPED", "NUMEROPED CODTCOPED TOTPARCPED"), "8000001|BOL|2");
}

// Some customers are billed at the end of the month, and others only rent machines: their run tells more.
TEST_F(MonthlyBilling, WorkIsNotNamedAsWaitingWhereALaterRunOfTheMonthDecides) {
    addService("C1", {{"DIAVECTO", "20"}});
    addService("C2", {{"TIPOSERSER", "L"}});
    TmanFATURPED work = serviceOrder(50);
    work.campNUMEROPED = pending(work).campNUMEROPED + 1;
    work.campCODCLIPED = "C2";
    pending(work);
    ContractRun run = runOf("03/2024");
    for (const auto& [first, last] : {std::pair("01", "15"), {"30", "30"}}) {
        run.services.firstDay = first;
        run.services.lastDay = last;
        for (const CustomerBilling& leftOut : bill(run)) EXPECT_EQ(leftOut.notes, QStringList());
    }
    run.services = {"03/2024", "16", "98", "S"};
    EXPECT_EQ(bill(run).first().orders.value(0).campVALCONTPED, 150);
    EXPECT_EQ(bill(runOf("03/2024", "L")).last().notes,
              QStringList{"O PEDIDO 2 NÃO FOI FATURADO COM O CONTRATO: É DE SERVIÇO. EMITA-O À PARTE."});
}
