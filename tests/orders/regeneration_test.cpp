#include "orders/integration/regeneration.h"

#include <gtest/gtest.h>

#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/state.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

namespace {

constexpr auto rows = Accounting::rows;

struct Regeneration : testing::Test {
    Regeneration() { znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO"; }

    // An order whose entries are in the log.
    void addOrder(int number, const char* situation, const QDate& issued, const char* kind = "S") {
        company.add("FATURPED", {{"NUMEROPED", number},
                                 {"EMITENFPED", kind},
                                 {"SITUAPED", situation},
                                 {"DATCONTPED", issued},
                                 {"NUMNFPED", number + 53}});
        TznlogCONTABIL set(lanFATURAMENTO);
        set.CODIGOdoEVENTO_CONTABIL = "VENDA";
        set.CHAVESIST = CHAVEdoPEDIDO(number);
        set.KCONTAdefaultCLIENTE = Accounting::customers;
        set.INF_VALORLAN(valOPERA) = number * 100;
        ASSERT_TRUE(set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() && set.LLAN_CONTBLOG_GRAVA());
    }

    Installation company{{"FATURINS", "FATURPED", "FATURHPE"}};
    Accounting accounting{company};
    TestUser user;
    const QDate day{2026, 3, 5};
};

TEST_F(Regeneration, IsNothingForARemoteAccounting) {
    company.add("CONTBINT", {{"CHAVELAN", "   1  1"}});
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACACAO_REMOTA;
    user.answer("INTEGRAÇÃO COM A CONTABILIDADE É REMOTA");
    PFAT_GERALACTOCONTABIL();
    EXPECT_EQ(Installation::count("CONTBINT"), 1);
}

TEST_F(Regeneration, EntriesKeepTheirKeysAndCanStillBeCancelled) {
    addOrder(1, "S", day);
    addOrder(2, "S", day);
    addOrder(3, "C", day);
    addOrder(4, "S", day.addDays(1));
    addOrder(5, "S", day, "M");  // billed within the note of a contract
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(2, day, "55"));
    // Billing couldn't make that of a purchase again, nor does it now for a note of another day.
    for (const auto& [origin, date] : {std::pair{"F", "260305"}, {"H", "260304"}})
        company.add("CONTBINT", {{"CHAVELAN", "4000  1"}, {"ORIGEMLAN", origin}, {"DATALAN", date}});

    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMPFATGERALACTOCONTABIL", [&] { user.press("BTNCANCELA"); });
    PFAT_GERALACTOCONTABIL();
    EXPECT_EQ(Installation::count("CONTBINT"), 3);

    const QStringList lines = printed(user, PFAT_GERALACTOCONTABIL, "regeneration", [&] {
        user.inForm("TFRMPFATGERALACTOCONTABIL", [&] {
            user.type("TXTDATCONTPEDINI", "05032026");
            user.press("BTNOK");
        });
        user.answer("Total de Lançamentos no arquivo", "Sim");
        typeSecurityPassword(user, "SEGREDO");
    });
    EXPECT_TRUE(lines.filter("Considerados").value(0).trimmed().endsWith(" 2"));
    EXPECT_EQ(rows("CONTBINT", {"CHAVELAN", "DATALAN", "VALORLAN", "HISTLAN"}),
              QStringList({"   0  1|260305|200|VENDA NF 55", "4000  1|260305|0|", "4000  1|260304|0|",
                           "   0  2|260305|100|VENDA NF 54"}));
    ASSERT_TRUE(LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, CHAVEdoPEDIDO(1)));
    EXPECT_EQ(rows("CONTBINT", {"VALORLAN"}), QStringList({"200", "0", "0"}));
}

TEST_F(Regeneration, ANoteOfAClosedMonthThatWasCancelledStaysReversed) {
    addOrder(1, "C", day);
    addOrder(2, "S", day.addMonths(1));
    addOrder(3, "S", day);
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(1, day, "54"));
    accounting.takeEntries();
    company.change("CONTBINS", {{"BLOMESINS", "BBBLLLLLLLLL"}});
    znGERAL.DATADIA = day.addMonths(1);
    ASSERT_TRUE(LGER_CONTBLOG_EXCLUSAO(lanFATURAMENTO, CHAVEdoPEDIDO(1)));
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(3, day, "56"));  // comes late, and is booked in April, too
    printed(user, PFAT_GERALACTOCONTABIL, "regeneration", [&] {
        user.inForm("TFRMPFATGERALACTOCONTABIL", [&] {
            user.type("TXTDATCONTPEDINI", "05042026");
            user.press("BTNOK");
        });
        user.answer("Total de Lançamentos no arquivo", "Sim");
        typeSecurityPassword(user, "SEGREDO");
    });
    EXPECT_EQ(rows("CONTBINT", {"VALORLAN", "HISTLAN"}),
              QStringList({"100|ESTORNO DE 05/03/2026", "300|VENDA NF 56", "200|VENDA NF 55"}));
}

TEST_F(Regeneration, ANoteThatIsJustBeingCancelledIsNotHandedOverAgain) {
    addOrder(1, "S", day);
    Installation::Station other([](Installation::Station& station) {
        Table orders(Installation::folder() + "FATURPED.DBF");
        ASSERT_TRUE(orders.open() && orders.first() && orders.edit());
        station.stay();
        orders.set("SITUAPED", "C");
        orders.post();
    });
    printed(user, PFAT_GERALACTOCONTABIL, "regeneration", [&] {
        user.inForm("TFRMPFATGERALACTOCONTABIL", [&] {
            user.type("TXTDATCONTPEDINI", "05032026");
            other.leaveAfter(100);
            user.press("BTNOK");
        });
    });
    EXPECT_EQ(Installation::count("CONTBINT"), 0);
}

}  // namespace
