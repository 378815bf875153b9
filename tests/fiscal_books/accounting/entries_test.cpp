#include "fiscal_books/accounting/entries/entries.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include "fiscal_books/accounting/entries/entry_forms.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "platform/tables/change_group.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/open_pages.h"
#include "support/ui/test_user.h"

namespace {

const QDate kDay(2026, 3, 5);
constexpr auto rows = Accounting::rows;

struct Entries : testing::Test {
    static TznlogCONTABIL sale(int order, double total, TlanORIGEM origin = lanFATURAMENTO) {
        TznlogCONTABIL set(origin);
        set.CODIGOdoEVENTO_CONTABIL = "VENDA";
        set.CHAVESIST = CHAVEdoPEDIDO(order);
        set.TITCHAVEORIGEM = "Pedido: " + set.CHAVESIST;
        set.KCONTAdefaultCLIENTE = Accounting::customers;
        set.DATCONTLAN = kDay;
        set.INF_VALORLAN(valOPERA) = total;
        return set;
    }
    static bool post(TznlogCONTABIL set) {
        return set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() && set.LLAN_GRAVA_INTEGRACAO_CONTABIL();
    }
    static EntryRemoval cancel(int order) {
        return LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, CHAVEdoPEDIDO(order));
    }
    static void expectNothingLeft() {
        for (const char* table : {"CONTBLOG", "CONTBINT", "CONTBL03", "CONTBL04", "CONTBH00"})
            EXPECT_EQ(rows(table, {}).size(), 0) << table;
        for (const QString& totals : rows("CONTBPLA", {"TOTALDEB", "TOTALCRE", "SALDOATU"}))
            EXPECT_EQ(totals, "0|0|0");
        for (const QString& totals : rows("CONTBSAL", {"MESDEB03", "MESCRE03"})) EXPECT_EQ(totals, "0|0");
    }

    Installation company;
    Accounting accounting{company};
    TestUser user;
};

TEST_F(Entries, AnOrderIsLoggedWhenSavedAndHandedOverWhenIssued) {
    company.change("ZUNOPINS", {{"LOTECTB7", 12}, {"LINHACTB7", 998}});
    accounting.addEventLine("VENDA", "ICMOP", Accounting::taxes, "", "ICMS NF % DE 18%");
    accounting.addEventLine("VENDA", "IPIOP", Accounting::taxes, Accounting::taxesDue, "IPI");
    TznlogCONTABIL set = sale(7, 100.005);
    set.DATCONTLAN = {};
    set.INF_VALORLAN(valICMOP) = 18;
    ASSERT_TRUE(set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO());
    EXPECT_EQ(Installation::count("CONTBLOG"), 0);
    ASSERT_TRUE(set.LLAN_CONTBLOG_GRAVA());
    EXPECT_EQ(rows("CONTBLOG", {"CODSISTEMA", "CHAVESIST", "CHAGERLAN"}),
              QStringList({"12|      7  ICMOP|", "12|      7  OPERA|"}));
    EXPECT_EQ(Installation::count("CONTBINT"), 0);

    znGERAL.CODIGOUSU = "ANA";
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(7, kDay, "123"));
    znGERAL.CODIGOUSU = "RUI";
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(7, kDay, "123"));
    EXPECT_EQ(rows("CONTBINT", {"CHAVELAN", "DATALAN", "TIPLANCON", "CONTAD", "CONTAC", "VALORLAN", "HISTLAN",
                                "ORIGEMLAN", "QUEMINC", "QUEMALT"}),
              QStringList({"  12999|260305|D|4.01.01.001||18|ICMS NF 123 DE 18%|H|ANA|RUI",
                           "  13  1|260305|2|1.01.02.001|3.01.01.001|100.01|VENDA NF 123|H|ANA|RUI"}));
    EXPECT_EQ(rows("CONTBLOG", {"CHAGERLAN"}), QStringList({"  12999", "  13  1"}));
    EXPECT_EQ(rows("ZUNOPINS", {"LOTECTB7", "LINHACTB7"}), QStringList{"13|1"});
}

TEST_F(Entries, HistoriesCostCentresAndJointRetentionsAreFilledIn) {
    company.add("CONTBHIS", {{"CODIGOHIS", 12}, {"DESCPADHIS", "RETIDO NF %"}});
    company.add("CONTBHIS", {{"CODIGOHIS", 15}, {"DESCPADHIS", "DE NOME_DO_CLIENTE"}});
    company.open({"CONTBPLA"});
    ASSERT_TRUE(DMCTGERAL.TBCONTBPLA.seek(Accounting::taxes));
    company.change(DMCTGERAL.TBCONTBPLA, {{"FLAG_PLA", "S"}});
    accounting.addEventLine("VENDA", "PISRT", Accounting::taxes, "D.RE", "PIS");
    accounting.addEventLine("VENDA", "RT135", Accounting::taxes, "CLIE", "12,15");
    TznlogCONTABIL set = sale(1, 0);
    set.COMPLHIST = " 55 ";
    set.CODCEN = "ADM";
    set.KHISTORICOdefaultCLIENTE = "ACME";
    set.INF_VALORLAN(valPISRT) = 10;
    set.INF_VALORLAN(valFINRT) = 20;
    ASSERT_TRUE(post(set));
    EXPECT_EQ(rows("CONTBINT", {"HISTLAN", "VALORLAN", "CONTAC"}), QStringList{"PIS|10|"});

    set.INF_VALORLAN(valCSORT) = 5;
    ASSERT_TRUE(post(set));
    EXPECT_EQ(rows("CONTBINT", {"VALORLAN", "CODCENDEB", "CODCENCRE"}), QStringList{"35|ADM|"});
    company.open({"CONTBINT"});
    EXPECT_EQ(CONTBH00_LEITEM(cadCONTBINT, DMCTGERAL.TBCONTBINT), QStringList({"RETIDO NF 55", "DE ACME"}));
    ASSERT_TRUE(cancel(1));
    expectNothingLeft();
}

TEST_F(Entries, CancellingLeavesNothingWhateverHappenedBefore) {
    TznlogCONTABIL nextMonth = sale(1, 70), withoutDate = sale(1, 70);
    nextMonth.DATCONTLAN = kDay.addMonths(1);
    withoutDate.DATCONTLAN = {};
    for (const bool isTaken : {false, true}) {
        for (const TznlogCONTABIL& second : {sale(1, 0), sale(1, 70), nextMonth, withoutDate}) {
            ASSERT_TRUE(post(sale(1, 100)));
            if (isTaken) accounting.takeEntries();
            ASSERT_TRUE(post(second));
            ASSERT_TRUE(cancel(1));
            expectNothingLeft();
        }
    }
}

TEST_F(Entries, OneThatAccountingHasTakenIsCorrectedInItsMonth) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    QString corrected = "VENDA NF %";
    for (int twice = 0; twice < 2; ++twice) {
        TznlogCONTABIL altered = sale(1, 70);
        altered.DATCONTLAN = kDay.addDays(1);
        ASSERT_TRUE(post(altered));
        EXPECT_EQ(Installation::count("CONTBINT"), 0);
        EXPECT_EQ(rows("CONTBL03", {"CHAVELAN", "DATALAN", "VALORLAN", "HISTLAN"}),
                  QStringList{"   0  1|260306|70|" + corrected});
        EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), QStringList({"70|0", "0|70"}));
        Table month(CONTBLXX_ARQUIVO(3));
        ASSERT_TRUE(month.open() && month.first());
        Installation::change(month, {{"HISTLAN", corrected = "VENDA EM LOJA"}});  // by the accountant
    }
}

TEST_F(Entries, OneOfAClosedYearIsReversedInThisOne) {
    ASSERT_TRUE(post(sale(1, 100)) && post(sale(2, 70)));
    accounting.takeEntries();
    const QStringList taken = rows("CONTBSAL", {"MESDEB03", "MESCRE03"});
    company.change("CONTBINS", {{"PRIMESATUC", "01/2027"}});
    znGERAL.DATADIA = QDate(2027, 1, 8);
    ASSERT_TRUE(cancel(1));
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), taken);
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "CONTAD", "CONTAC", "VALORLAN", "HISTLAN"}),
              QStringList{"270108|3.01.01.001|1.01.02.001|100|ESTORNO DE 05/03/2026"});
    EXPECT_EQ(rows("CONTBLOG", {"VALLANLOG"}), QStringList{"70"});

    ASSERT_TRUE(post(sale(2, 70)));
    EXPECT_EQ(Installation::count("CONTBINT"), 1);
    for (const double corrected : {90, 80}) ASSERT_TRUE(post(sale(2, corrected)));
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), taken);
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "CONTAD", "VALORLAN"}).mid(1),
              QStringList({"270108|3.01.01.001|70", "270108|1.01.02.001|80"}));
    EXPECT_EQ(rows("CONTBLOG", {"DATLANINT", "VALLANLOG"}), QStringList{"08/01/2027|80"});

    // January is blocked while it waits there.
    company.change("CONTBINS", {{"BLOMESINS", "BLLLLLLLLLLL"}});
    znGERAL.DATADIA = QDate(2027, 2, 3);
    ASSERT_TRUE(post(sale(2, 85)));
    EXPECT_EQ(rows("CONTBLOG", {"DATLANINT", "VALLANLOG"}), QStringList{"08/01/2027|85"});
    accounting.takeEntries();
    ASSERT_TRUE(post(sale(2, 85)));
    EXPECT_EQ(Installation::count("CONTBINT"), 0) << "nothing has changed";
}

TEST_F(Entries, OneThatComesAfterTheEndOfItsYearIsBookedInTheNext) {
    company.change("CONTBINS", {{"PRIMESATUC", "01/2027"}});
    znGERAL.DATADIA = QDate(2026, 12, 31);
    ASSERT_TRUE(post(sale(1, 100)));
    znGERAL.DATADIA = QDate(2027, 1, 8);
    ASSERT_TRUE(post(sale(1, 100)) && post(sale(2, 70)));
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "VALORLAN"}), QStringList({"270101|100", "270108|70"}));
    ASSERT_TRUE(cancel(1) && cancel(2));
    expectNothingLeft();
}

TEST_F(Entries, OneOfAMonthThatTheAccountantHasBlockedIsReversedToday) {
    for (const int order : {1, 2, 3}) ASSERT_TRUE(post(sale(order, 100)));
    accounting.takeEntries();
    ASSERT_TRUE(post(sale(4, 100)));
    const QStringList taken = rows("CONTBSAL", {"MESDEB03", "MESCRE03"});
    company.change("CONTBINS", {{"BLOMESINS", "BBBLLLLLLLLL"}});
    znGERAL.DATADIA = QDate(2026, 4, 8);
    ASSERT_TRUE(cancel(1) && post(sale(2, 70)) && post(sale(3, 100)) && cancel(4));
    ASSERT_TRUE(post(sale(5, 60)));  // for the first time
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), taken);
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "CONTAD", "VALORLAN"}),
              QStringList({"260408|3.01.01.001|100", "260408|3.01.01.001|100", "260408|1.01.02.001|70",
                           "260408|1.01.02.001|60"}));

    accounting.takeEntries();
    company.change("CONTBINS", {{"BLOMESINS", "BBBBBBBBBBBB"}});  // those of last year
    ASSERT_TRUE(cancel(2));
    EXPECT_EQ(rows("CONTBL04", {"VALORLAN"}), QStringList({"100", "100", "60"}));
    znGERAL.DATADIA = QDate(2027, 1, 8);  // accounting hasn't opened the new one yet
    ASSERT_TRUE(cancel(3));
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), taken);
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "CONTAD", "VALORLAN"}), QStringList{"270108|3.01.01.001|100"});
}

// What was bought belongs to the next month after all.
TEST_F(Entries, OneThatLeavesABlockedMonthIsReversedToday) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    company.change("CONTBINS", {{"BLOMESINS", "BBBLLLLLLLLL"}});
    znGERAL.DATADIA = QDate(2026, 4, 8);
    TznlogCONTABIL nextMonth = sale(1, 100);
    nextMonth.DATCONTLAN = QDate(2026, 4, 2);
    ASSERT_TRUE(post(nextMonth));
    EXPECT_EQ(rows("CONTBL03", {"VALORLAN"}), QStringList{"100"});
    EXPECT_EQ(rows("CONTBINT", {"DATALAN", "CONTAD"}),
              QStringList({"260408|3.01.01.001", "260402|1.01.02.001"}));
}

TEST_F(Entries, OneThatTheAccountantHasReclassifiedIsReversedOnItsNewAccount) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    Table month(CONTBLXX_ARQUIVO(3));
    ASSERT_TRUE(month.open() && month.first());
    Installation::change(month, {{"CONTAC", Accounting::taxesDue}, {"ORIGEMLAN", "M"}});
    company.change("CONTBINS", {{"BLOMESINS", "BBBLLLLLLLLL"}});
    znGERAL.DATADIA = QDate(2026, 4, 8);
    ASSERT_TRUE(cancel(1));
    EXPECT_EQ(rows("CONTBINT", {"CONTAD", "CONTAC", "VALORLAN"}), QStringList{"2.01.01.001|1.01.02.001|100"});
}

// Batches that are typed have their own numbers.
TEST_F(Entries, OneThatWasTypedUnderTheKeyOfAWaitingOneStays) {
    ASSERT_TRUE(post(sale(1, 100)));
    Table month(CONTBLXX_ARQUIVO(3));
    Installation::add(
        month, {{"CHAVELAN", "   0  1"}, {"DATALAN", "260305"}, {"ORIGEMLAN", "M"}, {"VALORLAN", 500}});
    TznlogCONTABIL nextMonth = sale(1, 70);
    nextMonth.DATCONTLAN = kDay.addMonths(1);
    ASSERT_TRUE(post(nextMonth) && post(sale(1, 70)) && cancel(1));
    EXPECT_EQ(rows("CONTBL03", {"VALORLAN"}), QStringList{"500"});
    EXPECT_EQ(Installation::count("CONTBINT"), 0);
}

TEST_F(Entries, OneThatWasTypedUnderTheKeyOfATakenOneStays) {
    ASSERT_TRUE(post(sale(1, 100)));
    Table month(CONTBLXX_ARQUIVO(3));
    Installation::add(
        month, {{"CHAVELAN", "   0  1"}, {"DATALAN", "260305"}, {"ORIGEMLAN", "M"}, {"VALORLAN", 500}});
    accounting.takeEntries();
    ASSERT_TRUE(post(sale(1, 70)));
    EXPECT_EQ(rows("CONTBL03", {"VALORLAN"}), QStringList({"500", "70"}));
    ASSERT_TRUE(cancel(1));
    EXPECT_EQ(rows("CONTBL03", {"VALORLAN"}), QStringList{"500"});
}

TEST_F(Entries, StationsThatCountAndReverseInAnotherOrderBothSucceed) {
    for (const int order : {1, 2}) ASSERT_TRUE(post(sale(order, 100)));
    accounting.takeEntries();
    Installation::Station other([](Installation::Station& station) {
        ChangeGroup changes;
        EXPECT_TRUE(post(sale(3, 10)));
        station.stay();
        EXPECT_TRUE(cancel(1));
        changes.commit();
    });
    other.leaveAfter(0);
    {
        ChangeGroup changes;
        EXPECT_TRUE(cancel(2));
        EXPECT_TRUE(post(sale(4, 10)));
        changes.commit();
    }
    EXPECT_EQ(rows("CONTBLOG", {"CHAVESIST"}), QStringList({"      3  OPERA", "      4  OPERA"}));
}

TEST_F(Entries, AMonthInExclusiveUseKeepsTheLogAndSaysSo) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    Installation::Station other([](Installation::Station& station) {
        Table month(CONTBLXX_ARQUIVO(3));
        EXPECT_TRUE(month.open(OpenMode::Exclusive));
        station.ready();
        station.stay();
    });
    user.answer("EM USO NA REDE DE MODO EXCLUSIVO");
    EXPECT_FALSE(cancel(1));
    EXPECT_EQ(Installation::count("CONTBLOG"), 1);
    EXPECT_TRUE(post(sale(2, 5)));
}

// Each has its own counter of keys, so that two entries of different months get one.
TEST_F(Entries, CompaniesWithOneChartDoNotReachEachOthers) {
    const auto work = [&](const char* code) {
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = code;
        company.change("ZUNOPINS", {{"LOTECTB7", 1}, {"LINHACTB7", 0}});
    };
    work("01");
    ASSERT_TRUE(post(sale(7, 100)));
    Accounting::takeEntries();
    work("02");
    TznlogCONTABIL inApril = sale(7, 30);
    inApril.DATCONTLAN = kDay.addMonths(1);
    ASSERT_TRUE(post(inApril));
    EXPECT_EQ(rows("CONTBLOG", {"CHAVESIST", "CHAGERLAN"}),
              QStringList({"      701OPERA|   1  1", "      702OPERA|   1  1"}));
    work("01");
    EXPECT_TRUE(cancel(7).ISTEVE_EXCLUSAOdeLACTO_CONTABIL);
    EXPECT_EQ(rows("CONTBINT", {"VALORLAN"}) + rows("CONTBL03", {"VALORLAN"}), QStringList{"30"});
    work("02");
    EXPECT_TRUE(cancel(7));
    expectNothingLeft();
}

TEST_F(Entries, OlderOnesFollowTheCodeOfTheirCompany) {
    company.create({"FATURPED", "FATURHPE"});
    for (const int number : {7, 8}) {
        company.add("FATURPED", {{"NUMEROPED", number}, {"VALCONTPED", 100}});
        company.add("CONTBLOG", {{"CODSISTEMA", "12"},
                                 {"CHAVESIST", QString("      %1OPERA").arg(number)},
                                 {"VALLANLOG", number == 7 ? 100 : 55},
                                 {"HISTORLAN", "VENDA"}});
    }
    const auto keys = [] { return rows("CONTBLOG", {"CHAVESIST"}).join('|'); };
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    EXPECT_TRUE(carryEntriesOfOrders("-", true));
    EXPECT_EQ(keys(), "      702OPERA|      8OPERA") << "the other one is of another company's order";
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "03";
    EXPECT_TRUE(carryEntriesOfOrders("02", false));
    EXPECT_EQ(keys(), "      703OPERA|      803OPERA");
}

TEST_F(Entries, TheCallersGroupTakesEverythingBack) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    TznlogCONTABIL set = sale(2, 50);
    ASSERT_TRUE(set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO());
    {
        const ChangeGroup abandoned;
        EXPECT_TRUE(cancel(1).ISTEVE_EXCLUSAOdeLACTO_CONTABIL);
        EXPECT_TRUE(set.LLAN_GRAVA_INTEGRACAO_CONTABIL(msgSEM_MENSAGEM));
    }
    EXPECT_EQ(rows("CONTBLOG", {"CHAVESIST"}), QStringList{"      1  OPERA"});
    EXPECT_EQ(rows("CONTBL03", {"VALORLAN"}), QStringList{"100"});
    EXPECT_EQ(rows("CONTBSAL", {"MESDEB03", "MESCRE03"}), QStringList({"100|0", "0|100"}));
    EXPECT_EQ(Installation::count("CONTBINT"), 0);
}

TEST_F(Entries, CountersThatMeetNeverTouchEachOthersEntries) {
    ASSERT_TRUE(post(sale(1, 100)));
    accounting.takeEntries();
    ASSERT_TRUE(post(sale(2, 200)));
    ASSERT_TRUE(post(sale(1, 30, lanCOMPROMISSO_COMPETENCIA)));
    EXPECT_EQ(rows("CONTBINT", {"CHAVELAN", "VALORLAN"}), QStringList({"   0  2|200", "   0  3|30"}));

    // Another module of the suite gives the key of the first one again.
    company.add("CONTBINT", {{"CHAVELAN", "   0  1"}, {"ORIGEMLAN", "E"}, {"VALORLAN", 9}});
    ASSERT_TRUE(cancel(1));
    EXPECT_EQ(rows("CONTBINT", {"VALORLAN"}), QStringList({"200", "30", "9"}));
    EXPECT_EQ(rows("CONTBL03", {}).size(), 0);
}

TEST_F(Entries, TwoStationsAtOnceGiveEveryEntryItsOwnKey) {
    {
        const Installation::Station other([](Installation::Station& station) {
            station.ready();
            for (int order = 1; order <= 5; ++order) EXPECT_TRUE(post(sale(order, 10)));
        });
        for (int order = 6; order <= 10; ++order) EXPECT_TRUE(post(sale(order, 10)));
    }
    QStringList keys = rows("CONTBINT", {"CHAVELAN"});
    keys.removeDuplicates();
    EXPECT_EQ(keys.size(), 10);
}

TEST_F(Entries, NothingIsDoneWithoutEventOrKeyAndOnlyTheLogWithoutLocalAccounting) {
    TznlogCONTABIL unknown = sale(1, 100);
    unknown.CODIGOdoEVENTO_CONTABIL = "OUTRO";
    EXPECT_TRUE(post(unknown));
    expectNothingLeft();
    ASSERT_TRUE(post(sale(1, 100)));
    EXPECT_TRUE(LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, QString()));
    EXPECT_EQ(Installation::count("CONTBLOG"), 1);
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACACAO_REMOTA;
    EXPECT_TRUE(cancel(1));
    EXPECT_EQ(Installation::count("CONTBLOG"), 0);
    EXPECT_EQ(Installation::count("CONTBINT"), 1);
}

TEST_F(Entries, TheUserCompletesCorrectsOrRejectsLines) {
    accounting.addEventLine("VENDA", "ICMOP", "", Accounting::taxesDue, "ICMS NF %", true);
    TznlogCONTABIL set = sale(1, 100);
    set.INF_VALORLAN(valICMOP) = 18;
    user.inForm("TFRMITCENTRACTB", [&] {
        user.type("TXTCONTADEB", "21");
        user.answer("NÃO PODE SER IGUAL A CONTA DE CRÉDITO");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTCONTADEB");
        user.type("TXTCONTADEB", "DESP");
        user.answer("estão CORRETOS", "Sim");
        user.press("BTNOK");
    });
    set.KCONTAdefaultDESPESA = Accounting::taxes;
    ASSERT_TRUE(post(set));
    EXPECT_EQ(rows("CONTBINT", {"CONTAD", "HISTLAN"}),
              QStringList({"1.01.02.001|VENDA NF %", "4.01.01.001|ICMS NF %"}));

    company.create({"FATURPED"});
    company.add("FATURPED", {{"NUMEROPED", 1}});
    company.open({"FATURPED"});
    user.inForm("TFRMITCCSLACTO", [&] {
        EXPECT_EQ(user.text("LBLCONTADEB"), "4.01.01.001 - IMPOSTOS");
        for (const char* place : {"2 de 2", "1 de 2"}) {
            user.press("BTNAVANCA");
            EXPECT_EQ(user.text("LBLREGISTRO"), place);
        }
        user.press("BTNSAIDA");
    });
    LMAX_CONTBLOG_APRESENTA_LANCAMENTOS(lanFATURAMENTO, DMFATURA.TBFATURPED);

    user.inForm("TFRMITCENTRACTB", [&] { user.press("BTNCANCELA"); });
    user.answer("estão CORRETOS", "Não");
    user.answer("Corrige informações", "Não");
    ASSERT_TRUE(post(set));
    expectNothingLeft();
}

TEST_F(Entries, AnEntryMadeWithoutAskingSaysThatItHasNoHistory) {
    accounting.addEventLine("VENDA", "ICMOP", Accounting::taxes, Accounting::taxesDue, "  ");
    TznlogCONTABIL set = sale(1, 0);
    set.ORIGEMLACTO = orilctLEITURA_ARQUIVO;
    set.INF_VALORLAN(valICMOP) = 18;
    ASSERT_TRUE(post(set));
    EXPECT_EQ(rows("CONTBINT", {"HISTLAN", "TOTHIST"}), QStringList{"LANÇAMENTO SEM HISTÓRICO...|1"});
}

TEST_F(Entries, AreListedInsideTheReportOfTheirDocument) {
    ASSERT_TRUE(post(sale(1, 1234.5)));
    company.create({"FATURPED"});
    for (const int order : {1, 2}) company.add("FATURPED", {{"NUMEROPED", order}});
    company.open({"FATURPED"});
    const QStringList lines = printed(
        user,
        [] {
            OpenPages print;
            print.QTDCOLUNAS = 132;
            print.AADD("   Lista os lançamentos.");
            if (!print.OPCAOdoUSUARIOparaEMISSAO("PEDIDOS")) return;
            print.IMPINICIALIZA(-1);
            Table& orders = DMFATURA.TBFATURPED;
            for (bool found = orders.first(); found; found = orders.next())
                LMAX_CONTBLOG_LISTA_LANCAMENTOS(print, 2, lanFATURAMENTO, orders);
            print.ENCERRA_EMISSAO();
        },
        "entries_of_a_document");
    EXPECT_EQ(lines.filter("Lançamentos contábeis - Origem: ").size(), 1);
    EXPECT_EQ(lines.filter(QRegularExpression("05/03/2026 +1.01.02.001 +3.01.01.001 +1.234,50 VENDA")).size(),
              1);
}

}  // namespace
