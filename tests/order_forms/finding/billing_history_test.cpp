#include "order_forms/finding/billing_history.h"

#include <gtest/gtest.h>

#include "platform/ui/controls.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

struct BillingHistoryTest : testing::Test {
    BillingHistoryTest() { company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"RAZSOCCLI", "PADARIA"}}); }

    // Every note has the number 7, as those of different series may.
    void addNote(const char* table, int order, double value, const Installation::Values& others = {}) {
        company.add(table, Installation::Values{{"NUMEROPED", order},
                                                {"CODCLIPED", "C1"},
                                                {"EMITENFPED", "S"},
                                                {"SITUAPED", "S"},
                                                {"MATBASFATP", "+"},
                                                {"NUMNFPED", 7},
                                                {"DATCONTPED", QDate(2026, 3, order)},
                                                {"VALCONTPED", value}} +
                               others);
    }
    void look(const std::function<void()>& work) {
        user.inForm("TFRMPFATHISTORICOdoFATURAMENTO", [&] {
            work();
            user.press("BTNSAIDA");
        });
        PFAT_HISTORICOdoFATURAMENTO("C1");
    }
    QStringList lines(const char* list) { return user.find<ListBox>(list).lines(); }

    Installation company{{"CONTACLI", "CONTAEND", "FATURPED", "FATURHPE"}};
    TestUser user;
};

TEST_F(BillingHistoryTest, CountsOnlyWhatWasBilledToHim) {
    int order = 0;
    for (const Installation::Values& other : QList<Installation::Values>{
             {{"SITUAPED", "C"}}, {{"EMITENFPED", "M"}}, {{"MATBASFATP", "N"}}, {{"CODCLIPED", "C10"}}})
        addNote("FATURPED", ++order, 9000, other);
    addNote("FATURHPE", 9, 200);
    look([&] {
        EXPECT_EQ(user.text("LBLCOMPRAS"), "Nenhum pedido faturado");
        EXPECT_EQ(lines("LBXSITUACAO") + lines("LBXMAIORES"), QStringList());
        EXPECT_EQ(user.text("LBLVALULTCOMPRA"), "0,00");
        user.press("CHKTRATAHISTORICO");
    });
    for (const double value : {300, 100, 300, 100}) addNote("FATURPED", 10 + ++order, value);
    look([&] {
        EXPECT_EQ(lines("LBXPEDIDOS").value(0), "  1)      7  09/03/2026    /  /            200,00(h)");
        EXPECT_EQ(lines("LBXMAIORES").size(), 3);
        EXPECT_EQ(lines("LBXSITUACAO").join('|').simplified(),
                  "Primeiro: 09/03/2026|Último: 18/03/2026||Total período: 1.000,00|Menor pedido.: 100,00|"
                  "Maior pedido.: 300,00|Média período: 200,00");
        user.picture("billing_history");
        user.showTab("Saldo Atual");
        user.picture("billing_history_balance");
        EXPECT_EQ(user.text("LBLVALULTCOMPRA"), "100,00");
    });
}

TEST_F(BillingHistoryTest, OpensTheChosenNoteAndLeavesTheOrdersWhereTheyStood) {
    addNote("FATURPED", 1, 100);
    addNote("FATURPED", 2, 200);
    company.open();
    Table& orders = DMFATURA.TBFATURPED;
    ASSERT_TRUE(orders.seek(1));
    look([&] {
        user.inForm("TFRMZNCONSULTA", [&] {
            EXPECT_EQ(orders.integer("NUMEROPED"), 2);
            user.press("BTNSAIDA");
        });
        user.focus("LBXMAIORES");
        user.key(Qt::Key_Return);
    });
    EXPECT_EQ(orders.integer("NUMEROPED"), 1);
}
