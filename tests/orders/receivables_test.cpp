#include "orders/integration/receivables.h"

#include <QRegularExpression>

#include "billing_tables/payment_conditions.h"
#include "finance/commitments/commitment.h"
#include "finance/commitments/commitment_tables.h"
#include "finance/commitments/settlement.h"
#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/integration/cancellation.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/waiting_orders.h"
#include "platform/tables/table_files.h"
#include "support/accounting.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

using Order = TmanFATURPED;

struct Receivables : testing::Test, OrderCompany {
    TestUser user;

    static Order owedUnder(const char* reference, const char* terms) {
        Order order = goodsOrder();  // 1100.00
        order.campPREREFEPED = reference;
        order.campCODTCPPED = terms;
        return order;
    }
    // As receivables has it.
    void addTitle(const char* reference, const char* situation, double value) {
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", reference},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", situation},
                                 {"VALTITCZ", value},
                                 {"VALLIQCZ", value}});
        if (*situation == 'A') change("CONTACLI", {"C1"}, {{"TOTALCZCLI", value}});
    }
    static void suspend(const char* reference) {
        Table &open = DMCONTAS.TBCONTACOM, &suspended = DMCONTAS.TBCONTASUS;
        ASSERT_TRUE(seekByKey(open, {"C1", reference}));
        suspended.append();
        for (const Column& column : open.columns()) suspended.set(column.name, open.value(column.name));
        suspended.post();
        ASSERT_TRUE(removeRecord(open));
    }
    // A cheque without funds, say.
    static void takeBack(const char* reference) {
        ASSERT_TRUE(seekByKey(DMCONTAS.TBCONTACOM, {"C1", reference}) &&
                    EFETUA_REVERSAOdaBAIXAdoCOMPROMISSO());
    }
    static QString titles(const char* columns = "REFECOM VALTITCZ") { return rows("CONTACOM", columns); }
    static double owed() { return figure("CONTACLI", {"C1"}, "TOTALCZCLI"); }
    static void issue(Order& order) { order = issued(order, order.campNUMEROPED); }
};

TEST_F(Receivables, WhatWasPaidInAdvancePaysTheFirstInstalments) {
    const struct {
        const char* terms;
        double paid;
        const char* titles;
    } cases[] = {{"1X", 300, "A-01|800"},
                 {"2X", 300, "A-01|250;A-02|550"},
                 {"2X", 600, "A-02|500"},
                 {"2X", 0, ""},  // stands for the whole
                 {"1X", 1500, ""}};
    for (const auto& [terms, paid, expected] : cases) {
        SCOPED_TRACE(std::string(terms) + " " + std::to_string(paid));
        addTitle("A", "T", paid);
        Order order = saved(owedUnder("A", terms));
        EXPECT_EQ(titles().remove(QString("A|%1").arg(paid)).remove(QRegularExpression("^;|;$")), expected);
        order.KTBOBSPEDEMPRESA = {"RETIRA"};
        order = issued(saved(order), order.campNUMEROPED);
        EXPECT_EQ(titles().remove(QString("A|%1").arg(paid)).remove(QRegularExpression("^;|;$")), expected);
        EXPECT_DOUBLE_EQ(owed(), paid == 0 ? 0 : qMax(0.0, 1100 - paid));
        if (paid != 0) user.answer("O ADIANTAMENTO DO CLIENTE TEM SALDO.");
        ASSERT_TRUE(cancelIssuedOrder(order));
        EXPECT_EQ(titles("REFECOM"), "A");  // it is still the customer's
        EXPECT_EQ(owed(), 0);
        ASSERT_TRUE(seekByKey(DMCONTAS.TBCONTACOM, {"C1", "A"}) && removeRecord(DMCONTAS.TBCONTACOM));
    }
}

TEST_F(Receivables, AnAdvanceInTwoTitlesIsOwedOnceWhicheverOfThemIsPaid) {
    for (const auto& [advance, first] : {std::pair{"A", "T"}, {"B", "A"}}) {
        const QByteArray second = QByteArray(advance) + "-02";
        addTitle(advance, first, 300);
        addTitle(second, "A", 200);
        const Order order = saved(owedUnder(advance, "1X"));
        const QString expected = QString("%1|300;%1-01|600;%1-02|200").arg(advance);
        EXPECT_TRUE(titles().endsWith(expected)) << titles().toStdString();
        change("CONTACOM", {"C1", second.data()}, {{"SITUACOM", "T"}});
        saved(order);
        EXPECT_TRUE(titles().endsWith(expected)) << titles().toStdString();
    }
    EXPECT_EQ(titles("REFECOM SITUACOM"), "A|T;A-01|A;A-02|T;B|A;B-01|A;B-02|T");
    const Order earlier = saved(owedUnder("C", "2X"));
    addTitle("C", "T", 300);
    addTitle("C-05", "A", 200);
    saved(earlier);
    EXPECT_TRUE(titles().endsWith(";C|300;C-01|50;C-02|550;C-05|200")) << titles().toStdString();
}

TEST_F(Receivables, AnAdvanceThatWasJoinedWithAnInstalmentIsOwedOnceWhenItsOrderIsAltered) {
    for (const auto& [advance, price, expected] :
         {std::tuple{"A", 100, "A|300;A-01|250;A-02|550"}, {"B", 200, "B|300;B-01|800;B-02|1100"}}) {
        const QByteArray open = QByteArray(advance) + "-50", last = QByteArray(advance) + "-02";
        addTitle(advance, "T", 300);
        addTitle(open, "A", 200);
        Order order = saved(owedUnder(advance, "2X"));
        change("CONTACOM", {"C1", last.data()}, {{"VALTITCZ", 750}, {"VALLIQCZ", 750}});
        ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", open.data()}));
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = price;
        order.KTBOBSPEDEMPRESA = {"RETIRA"};
        saved(order);
        EXPECT_TRUE(titles().endsWith(expected)) << titles().toStdString();
    }
}

TEST_F(Receivables, AnAdvanceInTwoTitlesIsDeductedOnceWhetherOrdersNameItOrOneOfThem) {
    addTitle("A-01", "T", 300);
    addTitle("A-02", "T", 1500);
    using Taken = QList<double>;
    for (const auto& [references, expected] :
         {std::pair{QStringList{"A-01", "A", "A-02"}, Taken{300, 1100, 400}},
          {{"A", "A-01", "A-02"}, {1100, 300, 400}},
          {{"A-02", "A-01", "A"}, {1100, 300, 400}}}) {
        QList<Order> orders;
        Taken taken;
        for (const QString& reference : references) {
            orders << saved(owedUnder(reference.toLatin1(), "1X"));
            taken << takenFromAdvance(orders.last());
        }
        EXPECT_EQ(taken, expected) << references.join(' ').toStdString();
        for (const Order& order : orders) ASSERT_TRUE(deleteOpenOrder(order));
    }
    // What is still open of it is no debt that the second order could take over.
    change("CONTACOM", {"C1", "A-02"}, {{"SITUACOM", "A"}});
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A-02", "1X"))), 700);
    EXPECT_EQ(titles(), "A-01|300;A-02|1500;A-02-01|400");
}

TEST_F(Receivables, AnAdvancePaysWhatItWasWorthWhateverReceivablesHaveDoneWithIt) {
    addTitle("A", "T", 300);
    change("CONTACOM", {"C1", "A"}, {{"VALABACZ", 50}, {"VALLIQCZ", 250}});
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A", "1X"))), 300);
    addTitle("B", "A", 300);
    suspend("B");
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("B", "1X"))), 300);
    // A part of another order's title is none.
    addTitle("C", "T", 300);
    saved(owedUnder("C", "1X"));
    change("CONTACOM", {"C1", "C-01"}, {{"VALTITCZ", 750}, {"VALLIQCZ", 750}});
    addTitle("C-60", "A", 50);
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("C", "1X"))), 0);
    change("CONTACOM", {"C1", "C-02"},
           {{"SITUACOM", "T"}, {"CZLIQUI", 500}, {"FLAG_COM", withFlag({}, flg12BXPARCIALCOM, "S")}});
    addTitle("C-61", "A", 600);
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("C", "1X"))), 0);
    // The next advance may be worth as much as such parts.
    saved(owedUnder("D", "1X"));
    const Order next = saved(owedUnder("D", "2X"));
    change("CONTACOM", {"C1", "D"}, {{"VALTITCZ", 800}, {"VALLIQCZ", 800}});
    addTitle("D-50", "T", 300);
    for (const auto& [part, value] : {std::pair{"D-60", 200}, {"D-61", 100}}) addTitle(part, "A", value);
    EXPECT_EQ(takenFromAdvance(saved(next)), 300);
}

TEST_F(Receivables, ADiscountForWhatWasPaidOfACancelledNoteHoldsForTheNextOne) {
    for (const auto& [reference, expected] : {std::pair{"A", "A|1100"}, {"", "M55-000003|1100"}}) {
        Order order = saved(owedUnder(reference, "1X"));
        issue(order);
        const QString title = order.KTBFATURA[0].PAR_REFEPAR;
        change("CONTACOM", {"C1", title},
               {{"SITUACOM", "T"}, {"VALABACZ", 33}, {"VALLIQCZ", 1067}, {"CZLIQUI", 1067}});
        user.answer("próximo pedido com a referência " + title);
        ASSERT_TRUE(cancelIssuedOrder(order));
        Order next = saved(owedUnder(title.toLatin1(), "1X"));
        EXPECT_TRUE(titles().endsWith(expected)) << titles().toStdString();
        // Also when the cheque comes back.
        takeBack(title.toLatin1());
        next.KTBOBSPEDEMPRESA = {"RETIRA"};
        next = saved(next);
        EXPECT_EQ(titles("VALTITCZ VALLIQCZ").section(';', -1), "1100|1067");
        // Paid again, it is passed on once when the order is altered.
        change("CONTACOM", {"C1", title}, {{"SITUACOM", "T"}, {"CZLIQUI", 1067}});
        next.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
        saved(next);
        EXPECT_EQ(titles("VALTITCZ VALLIQCZ").section(';', -1), "253|220");
    }
}

TEST_F(Receivables, ADiscountThatGoesWithACancelledNoteOrADeletedOrderIsTold) {
    for (const bool isIssued : {true, false}) {
        Order order = saved(owedUnder("A", "2X"));
        if (isIssued) issue(order);
        change("CONTACOM", {"C1", "A-02"}, {{"VALABACZ", 33}, {"VALLIQCZ", 517}});
        user.answer("Abatimento (R$): 33,00");
        ASSERT_TRUE(isIssued ? cancelIssuedOrder(order) : deleteOpenOrder(order));
        EXPECT_EQ(titles(), "");
    }
}

TEST_F(Receivables, SeveralOrdersArePaidWithOneAdvanceUntilItIsUsedUp) {
    addTitle("A", "T", 1500);
    Order first = saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "2X"));
    EXPECT_EQ(titles(), "A|1500;A-01|150;A-02|550");
    ASSERT_TRUE(deleteOpenOrder(first));
    saved(loaded(2));
    EXPECT_EQ(titles(), "A|1500");
}

TEST_F(Receivables, WhatAnOrderLeavesOfItsAdvancePaysTheOthers) {
    addTitle("A", "T", 1500);
    Order first = saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "2X"));
    EXPECT_EQ(titles(), "A|1500;A-01|150;A-02|550");
    change("FATURPED", {2}, {{"RECNFEPED", "351"}, {"PROTNFEPED", "Lote_pendente"}});  // its note was refused
    first.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 100;  // 990.00 with the IPI
    first = saved(first);
    EXPECT_EQ(titles(), "A|1500;A-01|40;A-02|550");
    EXPECT_EQ(owed(), 590);
    change("CONTACOM", {"C1", "A-02"}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});
    user.answer("Confirma EXCLUSÃO do Pedido", "Sim");
    user.answer("Confirma a ALTERAÇÃO do Pedido 2 ?", "Sim");
    user.answer("Saldo (R$): 400,00");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCLUSAO(cadFATURPED));
    EXPECT_EQ(titles(), "A|1500");
    EXPECT_EQ(owed(), 0);
}

TEST_F(Receivables, WhatACancelledNoteLeavesOfItsAdvancePaysTheOrdersThatWait) {
    addTitle("A", "T", 1500);
    Order first = issued(saved(owedUnder("A", "1X")), 5);
    issued(saved(owedUnder("A", "1X")), 6);
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|1500;A-01|700;A-02|1100");
    ASSERT_TRUE(cancelIssuedOrder(first));
    EXPECT_EQ(titles(), "A|1500;A-01|700");
    user.answer("Confirma EXCLUSÃO do Pedido", "Sim");
    user.answer("Saldo (R$): 1.100,00");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 3) && FATURPED_EXCLUSAO(cadFATURPED));
}

TEST_F(Receivables, AnAdvanceThatBecomesFreePaysWhatIsLeftOfAnOrderThatWasPaidInPart) {
    addTitle("A", "T", 1500);
    saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "2X"));
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}, {"CZLIQUI", 150}});
    user.answer("Confirma EXCLUSÃO do Pedido", "Sim");
    user.answer("Saldo (R$): 550,00");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCLUSAO(cadFATURPED));
    EXPECT_EQ(titles(), "A|1500;A-01|150");
}

TEST_F(Receivables, WhatWasPaidTooMuchForACorrectedOrderIsTold) {
    addTitle("A", "T", 1100);
    Order order = saved(owedUnder("A", "1X"));
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 100;
    user.answer("Saldo (R$): 110,00");
    saved(order);
}

TEST_F(Receivables, AnAdvanceThatAnOrderGivesUpForAnotherOnePaysTheOthers) {
    for (const char* advance : {"A", "B"}) addTitle(advance, "T", 1100);
    Order first = saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A-02"}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});  // stays, and nobody is asked
    first.campPREREFEPED = "B";
    saved(first);
    EXPECT_EQ(titles(), "A|1100;A-02|1100;B|1100");
}

TEST_F(Receivables, WhatAFormerCustomerHasPaidInAdvanceStaysHisAndTheClerkIsTold) {
    addTitle("A", "T", 300);
    Order order = saved(owedUnder("A", "1X"));
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    user.answer("Novo cliente: C2");
    order = saved(order);
    EXPECT_EQ(titles("CLIFORCOM REFECOM VALTITCZ"), "C1|A|300;C2|A|1100");
    saved(order);  // is told once
}

TEST_F(Receivables, WhatWasPaidOfAnOrderStaysWithItsFormerCustomerToo) {
    for (const auto& [reference, isJoined] : {std::pair{"A", false}, {"B", true}}) {
        Order order = saved(owedUnder(reference, "2X"));
        const QString first = QString(reference) + "-01";
        change("CONTACOM", {"C1", first}, {{"SITUACOM", "T"}});
        if (isJoined) {
            change("CONTACOM", {"C1", first}, {{"VALTITCZ", 1100}, {"VALLIQCZ", 1100}});
            ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "B-02"}));
        }
        order.campCODCLIPED = "C2";
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
        user.answer(isJoined ? "Saldo (R$): 1.100,00" : "Saldo (R$): 550,00");
        saved(order);
    }
    EXPECT_EQ(titles("CLIFORCOM REFECOM VALTITCZ"),
              "C1|A-01|550;C1|B-01|1100;C2|A-01|550;C2|A-02|550;C2|B-01|550;C2|B-02|550");
}

// While the authority answered.
TEST_F(Receivables, WhatWasPaidOfACancelledNotePaysTheNextOrder) {
    Order note = issued(saved(owedUnder("A", "2X")), 5);
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    user.answer("próximo pedido com a referência A");
    ASSERT_TRUE(cancelIssuedOrder(note));
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A-01|550;A-02|550");

    note = issued(saved(owedUnder("B", "1X")), 7);
    change("CONTACOM", {"C1", "B"},
           {{"SITUACOM", "T"}, {"CZLIQUI", 200}, {"FLAG_COM", withFlag(" F", flg12BXPARCIALCOM, "S")}});
    user.answer("O resto do pedido tem outro compromisso: R$ 900,00");
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("B", "1X"))), 200);

    note = issued(saved(owedUnder("C", "1X")), 8);
    change("CONTACOM", {"C1", "C"}, {{"SITUACOM", "T"}, {"VALTITCZ", 500}, {"VALLIQCZ", 500}});
    addTitle("HALF", "A", 600);  // was split off
    user.answer("podem cobrar a diferença: B-01, HALF");
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("C", "1X"))), 500);
}

// In the list of what was paid the instalments stand by their own names.
TEST_F(Receivables, WhatWasPaidOfADeletedOrderPaysTheOneForWhichItsInstalmentIsChosen) {
    for (const auto& [advance, paid] : {std::pair{"A", "A-01"}, {"PEDIDO 2026/101", "PEDIDO 2026/-01"}}) {
        const Order first = saved(owedUnder(advance, "2X"));
        change("CONTACOM", {"C1", paid}, {{"SITUACOM", "T"}});
        const Order another = saved(owedUnder(paid, "1X"));
        EXPECT_EQ(takenFromAdvance(another), 0) << "it is the first one's";
        ASSERT_TRUE(deleteOpenOrder(another) && deleteOpenOrder(first));
        for (const QStringList& references : {QStringList{paid, advance, paid}, {advance, paid}}) {
            QList<Order> orders;
            for (const QString& reference : references) {
                orders << saved(owedUnder(reference.toLatin1(), "1X"));
                EXPECT_EQ(takenFromAdvance(orders.last()), orders.size() == 1 ? 550 : 0)
                    << references.join(' ').toStdString();
            }
            for (const Order& order : orders) ASSERT_TRUE(deleteOpenOrder(order));
        }
    }
}

TEST_F(Receivables, WhatWasPaidOfServicesThatOnlyTheLastInstalmentChargesPaysTheNextOrder) {
    const auto owedWithLast = [](const QString& reference) {
        Order order = serviceOrder(300);
        order.KTBPEDSERVICOS << order.KTBPEDSERVICOS[0];
        order.KTBPEDSERVICOS[1].PEM_CODMATPEM = QString("2").rightJustified(10);
        for (auto& service : order.KTBPEDSERVICOS) service.PEM_ISCRIPARSER = false;
        order.campCODTCPPED = "2X";
        order.campPREREFEPED = reference;
        return order;
    };
    Order note = issued(saved(owedWithLast("")), 5);
    EXPECT_EQ(titles(), "RPS000005-02/02|600");
    change("CONTACOM", {"C1", "RPS000005-02/02"}, {{"SITUACOM", "T"}});
    user.answer("próximo pedido com a referência RPS000005-02.");
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(takenFromAdvance(saved(owedWithLast("RPS000005-02"))), 600);
}

TEST_F(Receivables, WhatWasPaidOfACancelledNoteTogetherWithOthersIsLeftToTheClerk) {
    Order note = issued(saved(owedUnder("A", "1X")), 5);
    change("CONTACOM", {"C1", "A"}, {{"VALTITCZ", 2200}, {"VALLIQCZ", 2200}, {"SITUACOM", "T"}});
    user.answer("também outros pedidos: R$ 1.100,00");
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A", "1X"))), 0);
}

TEST_F(Receivables, WhoDeletesAnOrderWhoseTitleWasSplitIsTold) {
    const Order order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"}, {{"VALTITCZ", 1050}});
    user.answer("Valor no Contas a Receber (R$): 1.050,00");
    ASSERT_TRUE(deleteOpenOrder(order));
}

TEST_F(Receivables, WhatWasPaidInPartOfADeletedOrderPaysTheNextOne) {
    const Order order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"},
           {{"SITUACOM", "T"}, {"CZLIQUI", 400}, {"FLAG_COM", withFlag(" F", flg12BXPARCIALCOM, "S")}});
    addTitle("REST", "A", 700);
    user.answer("Número Pedido", "Sim");
    user.answer("O resto do pedido tem outro compromisso: R$ 700,00");
    user.answer("Saldo (R$): 400,00");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED) && FATURPED_EXCLUSAO(cadFATURPED));
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A", "1X"))), 400);
}

TEST_F(Receivables, WhatWasPaidForOtherOrdersInTheSameTitlePaysNothingThatIsAddedToItsOwn) {
    Order order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"}, {{"VALTITCZ", 2200}, {"VALLIQCZ", 2200}, {"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    user.answer("REVERTA ANTES A BAIXA");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
}

TEST_F(Receivables, WhatWasJoinedWithTheTitleOfADeletedOrderIsNoAdvanceForTheNextOne) {
    const Order order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"}, {{"VALTITCZ", 1400}, {"VALLIQCZ", 1400}});
    user.answer("E A DIFERENÇA CONTINUA NELE");
    ASSERT_TRUE(deleteOpenOrder(order));
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|300;A-01|1100");
}

TEST_F(Receivables, AnAdvanceWhosePaymentWasTakenBackIsOwedOnce) {
    addTitle("A", "T", 300);
    Order order = saved(owedUnder("A", "2X"));
    change("CONTACOM", {"C1", "A"}, {{"SITUACOM", "A"}});  // a cheque without funds
    order.KTBOBSPEDEMPRESA = {"RETIRA"};
    saved(order);
    EXPECT_EQ(titles(), "A|300;A-01|250;A-02|550");
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|300;A-01|250;A-02|550;A-03|1100");

    for (const char* part : {"B-01", "B-02"}) addTitle(part, "T", 300);
    saved(owedUnder("B", "1X"));
    change("CONTACOM", {"C1", "B-02"}, {{"SITUACOM", "A"}});
    saved(owedUnder("B", "2X"));
    EXPECT_EQ(titles().section(';', 4), "B-01|300;B-02|300;B-03|500;B-04|550;B-05|550");

    addTitle("C", "A", 550);
    addTitle("C-05", "T", 1100);  // paid in its place, and the rest along with it
    order = saved(owedUnder("C", "1X"));
    user.answer("Compromissos em aberto: C");
    issue(order);
    EXPECT_EQ(titles().section(';', 9), "C|550;C-05|1100");

    // Paid and taken back before anybody has altered its order.
    Order waiting = saved(owedUnder("D", "1X"));
    order = saved(owedUnder("E", "1X"));
    for (const char* deposit : {"D-05", "E-05"}) {
        addTitle(deposit, "A", 600);
        change("CONTACOM", {"C1", deposit}, {{"FLAG_COM", withFlag({}, flg05ORIGEMBAI, "V")}});
    }
    EXPECT_TRUE(faultOfWaitingOrder(waiting).contains(" TEM UM ADIANTAMENTO"));
    saved(waiting);
    change("CONTACOM", {"C1", "E"}, {{"EMIBLOQCOM", "J"}});  // the customer pays as on his slip
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    user.answer("Compromissos em aberto: E-05");
    issue(order);
    EXPECT_EQ(titles().section(';', 11), "D|500;D-05|600;E|1100;E-05|600");
}

// Another note under it has the usual names of its instalments.
TEST_F(Receivables, AnAdvanceWhosePaymentWasTakenBackIsOwedWithTheNextOrderAfterItsNoteWasCancelled) {
    addTitle("A", "T", 600);
    Order note = saved(owedUnder("A", "2X")), another = saved(owedUnder("A", "2X"));
    issue(note);
    issue(another);
    takeBack("A");
    user.answer("Compromissos em aberto: A");
    ASSERT_TRUE(cancelIssuedOrder(note));
    saved(owedUnder("A", "2X"));
    EXPECT_EQ(titles(), "A-01|550;A-02|550;A-03|550;A-04|550");
}

TEST_F(Receivables, ANoteWaitsWhenItsAdvanceWasDeletedUntilTheOrderChargesTheWhole) {
    addTitle("A", "T", 300);
    Order order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"}, {{"SITUACOM", "A"}});  // is owed by itself
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "A"}));  // it was another customer's
    EXPECT_TRUE(faultOfWaitingOrder(order).startsWith("O ADIANTAMENTO DO CLIENTE FOI EXCLUÍDO"));
    company.change("CONTAINS", {{"LIMPCOMP", QString(30, ' ') + "06/03/2026"}});  // or went with the history
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    order = saved(order);
    EXPECT_EQ(titles(), "A-01|1100");
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
}

TEST_F(Receivables, ANoteWaitsWhenAnAdvanceWasPaidAfterItsOrderWasSaved) {
    Order order = saved(owedUnder("A", "2X"));
    addTitle("A", "A", 300);  // another debt
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    change("CONTACOM", {"C1", "A"}, {{"SITUACOM", "T"}});
    change("CONTACOM", {"C1", "A-01"}, {{"EMIBLOQCOM", "J"}});
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");  // the customer pays as on his slip
    user.answer("BOLETO DE COBRANÇA JÁ EMITIDO", "Não");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
    change("CONTACOM", {"C1", "A-01"}, {{"EMIBLOQCOM", "N"}});
    EXPECT_TRUE(faultOfWaitingOrder(order).startsWith("A REFERÊNCIA A TEM UM ADIANTAMENTO"));
    order = saved(order);
    EXPECT_EQ(titles(), "A|300;A-01|250;A-02|550");
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");

    order = saved(owedUnder("B", "2X"));
    change("CONTACOM", {"C1", "B-02"}, {{"SITUACOM", "T"}});
    saved(order);
    addTitle("B", "T", 300);
    EXPECT_TRUE(faultOfWaitingOrder(order).startsWith("A REFERÊNCIA B TEM UM ADIANTAMENTO"));
    order = saved(order);
    EXPECT_EQ(titles().section(';', 3), "B|300;B-02|550;B-03|250");
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");

    order = saved(owedUnder("C", "1X"));
    change("CONTACOM", {"C1", "C"}, {{"SITUACOM", "T"}, {"VALABACZ", 50}, {"VALLIQCZ", 1050}});
    addTitle("C-05", "T", 300);
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "") << "nothing is owed for it any more";
}

TEST_F(Receivables, WhatWasPaidBesideTheSlipOfANoteIsToldWithItsIssue) {
    Order order = saved(owedUnder("A", "2X"));
    change("CONTACOM", {"C1", "A-01"}, {{"EMIBLOQCOM", "J"}});
    addTitle("A", "T", 300);
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    user.answer("Compromissos em aberto: A-01, A-02");
    issue(order);
    EXPECT_EQ(titles(), "A|300;A-01|550;A-02|550");
}

TEST_F(Receivables, WhatWasPaidForANoteAndTheNextOneTogetherIsToldWhileTheFirstIsOwed) {
    addTitle("A", "T", 300);
    Order first = saved(owedUnder("A", "1X")), second = saved(owedUnder("A", "1X"));
    issue(first);
    addTitle("A-05", "T", 1900);
    second = saved(second);
    EXPECT_EQ(titles(), "A|300;A-01|800;A-05|1900");
    user.answer("diminua lá o adiantamento no mesmo valor");
    issue(second);
    // Who does so has nothing deducted twice.
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    change("CONTACOM", {"C1", "A-05"}, {{"VALTITCZ", 1100}, {"VALLIQCZ", 1100}});
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A", "1X"))), 0);
}

TEST_F(Receivables, WhatIsLeftOfAnAdvancePaysTheOrderThatWaitsOnceItIsAltered) {
    addTitle("A", "T", 300);
    Order first = saved(owedUnder("A", "1X")), waiting = saved(owedUnder("A", "1X"));
    addTitle("A-05", "T", 1900);
    first = saved(first);
    user.answer("e o que já espera, quando for alterado");
    issue(first);
    EXPECT_EQ(titles(), "A|300;A-02|1100;A-05|1900");
    saved(waiting);
    EXPECT_EQ(titles(), "A|300;A-05|1900");
}

TEST_F(Receivables, AnIssuedNoteCanBeChargedWhenTheAdvanceThatPaidItWasDeleted) {
    addTitle("A", "T", 1100);
    Order order = issued(saved(owedUnder("A", "1X")), 5);
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "A"}));
    AddedReceivables added;
    ASSERT_TRUE(addMissingReceivables(order, added));
    EXPECT_EQ(titles(), "A|1100");
}

TEST_F(Receivables, AnAdvancePaysTheServicesOfAQuoteThatHasLeftForTheHistory) {
    addTitle("A", "T", 300);
    company.add("FATURHCT", {{"NUMCOTCTV", 7}, {"CODCLICTV", "C1"}, {"PREREFECTV", "A"}});
    Order order = serviceOrder(1000);
    order.campORIGEMPED = "C";
    order.campNUMCOTPED = 7;
    order.campPREREFEPED = "A-S";
    DMFATURA.TBFATURHCT.close();
    EXPECT_EQ(takenFromAdvance(saved(order)), 300);
}

TEST_F(Receivables, AnAdvanceThatCameAfterANoteIsLeftToOtherOrders) {
    Order note = issued(saved(owedUnder("A", "2X")), 5);
    addTitle("A", "T", 300);
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "A-01"}));
    AddedReceivables added;
    ASSERT_TRUE(addMissingReceivables(note, added));
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|300;A-01|550;A-02|550;A-03|800");
}

// The clerk adds a remark on the morning after the update.
TEST_F(Receivables, InstalmentsThatTheLastVersionHasRoundedOtherwiseKeepTheirTitles) {
    change("CONTACLI", {"C1"}, {{"PERDESCLI", 3.33}});
    Order order = serviceOrder(1000);
    order.campPREREFEPED = "A";
    order.campCODTCPPED = "3X";
    saved(order);
    for (const auto& [number, cent] : {std::pair(1, 0.01), {2, 0.01}, {3, -0.02}}) {
        const QString title = QString("A-0%1").arg(number);
        const double value = figure("FATURPAR", {1, number}, "VALLIQPAR") + cent;
        change("FATURPAR", {1, number}, {{"VALLIQPAR", value}});
        change("CONTACOM", {"C1", title}, {{"VALTITCZ", value}, {"VALLIQCZ", value}});
    }
    for (const char* situation : {"A", "T"}) {
        change("CONTACOM", {"C1", "A-02"}, {{"SITUACOM", situation}});
        const QString before = titles("REFECOM SITUACOM VALLIQCZ PRELIQCOM");
        order = loaded(1);
        order.KTBOBSPEDEMPRESA = {"RETIRA"};
        saved(order);
        EXPECT_EQ(titles("REFECOM SITUACOM VALLIQCZ PRELIQCOM"), before);
    }
}

TEST_F(Receivables, WhatWasPaidBeforeTheHistoryWasCleanedIsNotOwedAgain) {
    Order first = issued(saved(goodsOrder()), 5);
    znGERAL.DATADIA = QDate(2026, 3, 6);
    Order second = issued(saved(goodsOrder()), 6);
    for (const char* reference : {"M55-000005", "M55-000006"})
        ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", reference}));
    company.change("CONTAINS", {{"LIMPCOMP", QString(50, ' ') + "06/03/2026"}});
    AddedReceivables added;
    ASSERT_TRUE(addMissingReceivables(first, added) && addMissingReceivables(second, added));
    EXPECT_EQ(titles("REFECOM"), "M55-000006");
    EXPECT_EQ(added.existing, 1);
}

TEST_F(Receivables, ADepositIsDeductedThoughAFormerOneHadItsName) {
    addTitle("SINAL", "T", 300);
    Order first = saved(owedUnder("SINAL", "1X"));
    issue(first);
    Order waiting = saved(goodsOrder());
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "SINAL"}));
    company.change("CONTAINS", {{"LIMPCOMP", QString(30, ' ') + "06/03/2026"}});
    znGERAL.DATADIA = QDate(2026, 3, 9);
    addTitle("SINAL", "T", 200);
    for (const auto& [typed, owed] : {std::pair(6, 1100), {7, 900}}) {
        change("CONTACOM", {"C1", "SINAL"}, {{"DATAINC", QDate(2026, 3, typed)}});
        Order next = saved(owedUnder("SINAL", "1X"));
        EXPECT_EQ(figure("CONTACOM", {"C1", next.KTBFATURA[0].PAR_REFEPAR}, "VALTITCZ"), owed);
        ASSERT_TRUE(deleteOpenOrder(next));
    }
    waiting.campPREREFEPED = "SINAL";  // typed before that clean-up, and altered since
    EXPECT_EQ(takenFromAdvance(saved(waiting)), 200);
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("SINAL", "1X"))), 0);
}

TEST_F(Receivables, ADepositIsDeductedThoughTheTitleOfAFormerOrderHadItsName) {
    issued(saved(owedUnder("SINAL", "1X")), 5);
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "SINAL"}));
    company.change("CONTAINS", {{"LIMPCOMP", QString(30, ' ') + "06/03/2026"}});
    znGERAL.DATADIA = QDate(2026, 3, 9);
    addTitle("SINAL", "T", 300);
    change("CONTACOM", {"C1", "SINAL"}, {{"DATAINC", znGERAL.DATADIA}});
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("SINAL", "1X"))), 300);
}

// One of its two instalments was paid, and 200.00 of the other one are now.
TEST_F(Receivables, APartOfAFormerOrdersTitleIsNoDepositAfterACleanUp) {
    issued(saved(owedUnder("PED", "2X")), 5);
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "PED-01"}));
    company.change("CONTAINS", {{"LIMPCOMP", QString(30, ' ') + "06/03/2026"}});
    znGERAL.DATADIA = QDate(2026, 3, 9);
    change("CONTACOM", {"C1", "PED-02"}, {{"VALTITCZ", 350}, {"VALLIQCZ", 350}});
    addTitle("PED-60", "T", 200);
    change("CONTACOM", {"C1", "PED-60"}, {{"DATAINC", znGERAL.DATADIA}});
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("PED", "1X"))), 0);
}

TEST_F(Receivables, ANoteDoesNotTakeTheTitleOfOneThatHadItsNumberInAFormerYear) {
    znGERAL.DATADIA = QDate(2025, 12, 30);
    issued(saved(goodsOrder()), 5);
    znGERAL.DATADIA = QDate(2026, 1, 5);
    issued(saved(goodsOrder({{"A7", 1}})), 5);
    EXPECT_EQ(titles(), "M55-000005|1100;P0000002|110");
}

// The companies have merged, and somebody has typed here what was owed to the other one.
TEST_F(Receivables, ANoteDoesNotTakeTheTitleOfAnotherCompanysNote) {
    const auto type = [&](const char* reference, const QDate& issued) {
        addTitle(reference, "A", 300);
        change("CONTACOM", {"C1", reference},
               {{"ESPECIECOM", "M55"}, {"SERIECOM", "1"}, {"DATCONTCOM", issued}});
    };
    type("M55-000005", znGERAL.DATADIA.addDays(-1));
    type("M55-000006", znGERAL.DATADIA);
    for (const int note : {5, 6}) issued(saved(goodsOrder({{"A7", 1}})), note);
    EXPECT_EQ(titles(), "M55-000005|300;M55-000006|110;P0000001|110");
}

TEST_F(Receivables, AChosenOpenTitleIsReplacedByTheInstalments) {
    addTitle("OBRA", "A", 300);
    change("CONTACOM", {"C1", "OBRA"}, {{"HISTCOM", "REFORMA"}});
    saved(owedUnder("OBRA", "2X"));
    EXPECT_EQ(titles("REFECOM VALTITCZ HISTCOM"), "OBRA-01|550|REFORMA;OBRA-02|550|REFORMA");
    EXPECT_EQ(owed(), 1100);
    // One that is typed later, and that of another order, are not this order's.
    addTitle("OBRA", "A", 70);
    issued(saved(loaded(1)), 5);
    EXPECT_EQ(titles(), "OBRA|70;OBRA-01|550;OBRA-02|550");
}

// The company's former program has issued it: an order took over what was open, and was paid with the rest. A
// purchase from the customer is another matter.
TEST_F(Receivables, WhatIsOwedOrWasPaidOfANoteWithoutAnOrderIsNoAdvance) {
    for (const auto& [reference, model] : {std::pair{"8490/A", "M55"}, {"8490/T", "RPS"}}) {
        addTitle(reference, reference + 5, 300);
        change("CONTACOM", {"C1", reference}, {{"ESPECIECOM", model}, {"NUMNOTACOM", "008490"}});
        user.answer("JÁ É DE OUTRO PEDIDO");
        Order order = owedUnder(reference, "1X");
        EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));
        saved(owedUnder(reference, "2X"));
    }
    change("CONTACOM", {"C1", "8490/T"}, {{"TIPOCOMCOM", "P"}});
    saved(owedUnder("8490/T", "1X"));
    EXPECT_EQ(titles(),
              "8490/A|300;8490/A-01|550;8490/A-02|550;8490/T|300;8490/T-01|550;8490/T-02|550;8490/T-03|1100");
}

TEST_F(Receivables, AnOrderCanBeCorrectedThoughALaterOneHasTheUsualNameOfItsTitle) {
    addTitle("A-20", "T", 300);
    Order order = saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|1100;A-01|800;A-20|300");
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 9;
    saved(order);
    EXPECT_EQ(titles(), "A|1100;A-01|690;A-20|300");
}

TEST_F(Receivables, ATitleThatWasTypedBesideThoseOfAnOrderIsAnotherDebt) {
    Order order = saved(owedUnder("OBRA", "2X"));
    addTitle("OBRA", "A", 300);
    order.campCODTCPPED = "1X";
    saved(order);
    EXPECT_EQ(titles(), "OBRA|300;OBRA-03|1100");
}

TEST_F(Receivables, TheRebateOnAChosenTitleHoldsForItsOrder) {
    for (const auto& [terms, expected] :
         {std::pair{"1X", "1X|1050"}, {"2X", "1X|1050;2X-01|525;2X-02|525"}}) {
        addTitle(terms, "A", 700);
        change("CONTACOM", {"C1", terms}, {{"VALABACZ", 50}, {"VALLIQCZ", 650}});
        saved(owedUnder(terms, terms));
        EXPECT_EQ(titles("REFECOM VALLIQCZ"), expected);
    }
}

TEST_F(Receivables, ARebateHoldsWhateverBecomesOfItsOrder) {
    Order order = saved(owedUnder("PED", "1X"));
    change("CONTACOM", {"C1", "PED"}, {{"VALABACZ", 50}, {"VALLIQCZ", 1050}});
    for (const auto& [terms, expected] : {std::pair{"2X", "PED-01|525;PED-02|525"}, {"1X", "PED|1050"}}) {
        order.campCODTCPPED = terms;
        order = saved(order);
        EXPECT_EQ(titles("REFECOM VALLIQCZ"), expected);
    }
    change("CONTACOM", {"C1", "PED"}, {{"SITUACOM", "T"}, {"CZLIQUI", 1050}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 12;
    order = saved(order);
    EXPECT_EQ(titles("REFECOM VALLIQCZ"), "PED|1050;PED-01|220");
    takeBack("PED");
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 11;
    saved(order);
    EXPECT_EQ(titles("REFECOM VALLIQCZ"), "PED|1160");

    order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A"},
           {{"VALABACZ", 50}, {"VALLIQCZ", 1050}, {"SITUACOM", "T"}, {"CZLIQUI", 1050}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 9.9;  // 1089.00
    user.answer("Abatimento (R$): 11,00");
    saved(order);
    EXPECT_TRUE(titles("REFECOM VALTITCZ VALLIQCZ").startsWith("A|1100|1050;A-01|39|0;"));
}

TEST_F(Receivables, InstalmentsThatWereJoinedInOneTitleStaySoUntilTheirOrderCostsSomethingElse) {
    Order order = saved(owedUnder("CONTRATO-ANUAL", "2X"));
    const auto join = [] {
        change("CONTACOM", {"C1", "CONTRATO-ANU-01"}, {{"VALTITCZ", 1050}, {"VALLIQCZ", 1050}});
        ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "CONTRATO-ANU-02"}));
    };
    join();
    addTitle("PART", "A", 50);  // was split off, or they got a discount
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    user.answer("Pode ser: PART");
    order = saved(order);
    EXPECT_EQ(titles(), "CONTRATO-ANU-01|660;CONTRATO-ANU-02|660;PART|50");
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "PART"}));
    join();
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 100;
    user.answer("Outra parte (R$): 270,00");  // in several titles, or paid already
    order = saved(order);
    join();
    order.KTBOBSPEDEMPRESA = {"RETIRA"};
    order = saved(order);
    saved(owedUnder("CONTRATO-ANUENC", "2X"));  // doesn't get the name that is free now
    const QString joined = "CONTRATO-ANU-01|1050;CONTRATO-ANU-03|550;CONTRATO-ANU-04|550";
    EXPECT_EQ(titles(), joined);
    EXPECT_EQ(owedAtIssue(order, order.KTBFATURA[0]).value, 1050);
    EXPECT_EQ(owedAtIssue(order, order.KTBFATURA[1]).value, 0);
    change("CONTACOM", {"C1", "CONTRATO-ANU-01"}, {{"VALTITCZ", 1400}});  // with another order's
    EXPECT_EQ(owedAtIssue(order, order.KTBFATURA[0]).value, 1100);
    change("CONTACOM", {"C1", "CONTRATO-ANU-01"}, {{"VALTITCZ", 1050}});

    change("CONTACOM", {"C1", "CONTRATO-ANU-01"}, {{"SITUACOM", "T"}});
    issue(order);
    AddedReceivables added;
    ASSERT_TRUE(addMissingReceivables(order, added));
    EXPECT_EQ(titles(), joined);
}

TEST_F(Receivables, InstalmentsThatWereJoinedAreOwedOnceWhenTheirOrderGetsOtherTerms) {
    for (const auto& [reference, ofAnother] : {std::pair{"A", 0}, {"B", 500}}) {
        Order order = saved(owedUnder(reference, "3X"));
        const QString first = QString(reference) + "-01";
        const double value = 733.32 + ofAnother;
        change("CONTACOM", {"C1", first}, {{"VALTITCZ", value}, {"VALLIQCZ", value}});
        ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", QString(reference) + "-02"}));
        order.campCODTCPPED = "2X";
        if (ofAnother != 0) user.answer("Valor no Contas a Receber (R$): 1.050,00");
        saved(order);
    }
    EXPECT_EQ(titles(), "A-01|550;A-02|550;B-01|1050;B-02|550");
}

TEST_F(Receivables, WhoIssuesAnOrderWhoseTitlesWereRenegotiatedIsToldOnce) {
    Order order = saved(owedUnder("A", "3X"));
    for (const char* title : {"A-01", "A-02", "A-03"})
        ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", title}));
    user.answer("Referência: A-01, A-02, A-03");
    issue(order);
}

TEST_F(Receivables, WhoGivesAnOrderTheInstalmentsOfItsSplitTitlesIsToldOfTheOtherParts) {
    Order order = saved(owedUnder("A", "2X"));
    change("CONTACOM", {"C1", "A-01"}, {{"VALTITCZ", 366.66}, {"VALLIQCZ", 366.66}});
    for (const char* part : {"PART 1", "PART 2"}) addTitle(part, "A", 91.67);
    order.campCODTCPPED = "3X";
    user.answer("Outra parte (R$): 183,34");
    saved(order);
}

TEST_F(Receivables, WhatWasJoinedWithAnInstalmentStaysOwedWhenItsOrderGetsFewerOfThem) {
    Order order = saved(owedUnder("A", "3X"));
    change("CONTACOM", {"C1", "A-01"}, {{"VALTITCZ", 866.66}, {"VALLIQCZ", 866.66}});  // with 500.00
    order.campCODTCPPED = "2X";
    user.answer("Valor no Contas a Receber (R$): 1.050,00");
    saved(order);
    EXPECT_EQ(titles(), "A-01|1050;A-02|550");
}

TEST_F(Receivables, ATitleThatWasSplitOrJoinedWithAnotherOrdersOnlyFollowsWhatItsOrderCostsMore) {
    Order first = saved(owedUnder("A", "1X")), second = saved(owedUnder("B", "1X"));
    const auto setTitle = [](double value) {
        change("CONTACOM", {"C1", "A"}, {{"VALTITCZ", value}, {"VALLIQCZ", value}});
    };
    setTitle(700);
    addTitle("REST", "A", 400);
    first.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    user.answer("Valor no Contas a Receber (R$): 920,00");
    first = saved(first);
    EXPECT_EQ(titles(), "A|920;B|1100;REST|400");

    setTitle(2420);
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "B"}));
    first.KTBOBSPEDEMPRESA = {"RETIRA"};
    first = saved(first);
    user.answer("podem cobrar a diferença: A");
    issue(second);
    EXPECT_EQ(titles(), "A|2420;B|1100;REST|400");
    setTitle(1200);  // as the order is to cost
    first.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 10;
    first.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 1200 / 11.0;
    first = saved(first);
    setTitle(600);
    addTitle("HALF", "A", 600);
    first.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 5;
    user.answer("Pode ser: HALF");
    saved(first);
}

TEST_F(Receivables, AnInstalmentThatWasGivenAwayIsTakenOffItsOrderOnce) {
    Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-02"}, {{"SITUACOM", "T"}, {"VALABACZ", 550}, {"VALLIQCZ", 0}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;  // 1320.00
    saved(order);
    EXPECT_EQ(titles("REFECOM VALLIQCZ"), "PED-01|385;PED-02|0;PED-03|385");
}

TEST_F(Receivables, WhoTakesARebateAwayWithItsTitleIsTold) {
    Order order = saved(owedUnder("PED", "1X"));
    change("CONTACOM", {"C1", "PED"}, {{"VALABACZ", 50}, {"VALLIQCZ", 1050}});
    order.campPREREFEPED.clear();
    user.answer("Abatimento (R$): 50,00");
    saved(order);

    order = saved(owedUnder("PED", "1X"));
    change("CONTACOM", {"C1", "PED"}, {{"VALABACZ", 50}, {"VALLIQCZ", 1050}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    user.answer("Se ele vale para o novo cliente");
    saved(order);

    addTitle("A", "T", 300);
    order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A-01"}, {{"VALABACZ", 50}, {"VALLIQCZ", 750}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 2;  // 220.00
    user.answer("dê-o como desconto no pedido");
    user.answer("Saldo (R$): 80,00");
    saved(order);

    for (const auto& [advance, paid, told] :
         {std::tuple{"B", 700, "dê-o como desconto no pedido"}, {"C", 560, "Abatimento (R$): 10,00"}}) {
        const QByteArray first = QByteArray(advance) + "-01";
        order = saved(owedUnder(advance, "2X"));
        change("CONTACOM", {"C1", first.data()}, {{"VALABACZ", 50}, {"VALLIQCZ", 500}, {"SITUACOM", "T"}});
        addTitle(advance, "T", paid);
        EXPECT_TRUE(faultOfWaitingOrder(order).contains(" TEM UM ADIANTAMENTO"));
        user.answer(told);
        EXPECT_EQ(takenFromAdvance(saved(order)), qMin(1100, 500 + paid));
    }
}

TEST_F(Receivables, AChosenTitleInDollarsIsOwedInReaisAsItsNote) {
    addTitle("USD", "A", 500);
    change("CONTACOM", {"C1", "USD"},
           {{"CODMOECOM", "USD"}, {"DATACOT", "05/03/26"}, {"VALTITMO", 100}, {"VALLIQMO", 100}});
    change("CONTACLI", {"C1"}, {{"TOTALMOCLI", 100}});
    saved(owedUnder("USD", "1X"));
    EXPECT_EQ(titles("VALTITCZ CODMOECOM DATACOT VALTITMO VALLIQMO"), "1100|||0|0");
    EXPECT_EQ(figure("CONTACLI", {"C1"}, "TOTALMOCLI"), 0);
}

// It may have been a debt of its own, such as what was renegotiated.
TEST_F(Receivables, WhoChoosesATitleThatIsWorthMoreThanItsOrderIsTold) {
    for (const char* terms : {"1X", "2X"}) {
        addTitle(terms, "A", 1500);
        user.answer("Valor no Contas a Receber (R$): 1.500,00");
        saved(owedUnder(terms, terms));
    }
    // Nobody owes what he withholds.
    addTitle("OBRA", "A", 6000);
    Order order = serviceOrder(6000);
    order.campPREREFEPED = "OBRA";
    EXPECT_LT(saved(order).campVALLIQPED, 6000);
}

TEST_F(Receivables, WhoChoosesAnOverdueTitleIsTold) {
    addTitle("JANEIRO", "A", 800);
    change("CONTACOM", {"C1", "JANEIRO"}, {{"VECTOCOM", QDate(2026, 1, 31)}});
    user.answer("JÁ ESTAVA VENCIDO");
    saved(owedUnder("JANEIRO", "1X"));
}

TEST_F(Receivables, WhoTakesBackAnOrderReadsThatADebtFromBeforeItGoesAlong) {
    addTitle("MULTA", "A", 300);
    Order order = saved(owedUnder("MULTA", "1X"));
    user.answer("O COMPROMISSO JÁ ESTAVA NO CONTAS A RECEBER ANTES DO PEDIDO");
    order.campPREREFEPED = "PEDIDO";  // which was meant
    saved(order);
    EXPECT_EQ(titles(), "PEDIDO|1100");
}

TEST_F(Receivables, AChosenTitleThatWasBookedAlreadyIsBookedWithTheOrderOnly) {
    const Accounting accounting(company);
    for (const char* terms : {"1X", "2X"}) {
        TmanCONTACOM title;
        ASSERT_TRUE(title.CONTACOM_PREPVAR(fmINCLUSAO, "R"));
        title.CLIFORCOM = "C1";
        title.REFECOM = terms;
        title.campVALTITCZ = title.campVALCONTCOM = 300;
        title.CODEVECOM = "VENDA";
        ASSERT_TRUE(title.COMPETENCIA_INTEGRACAO_COM_CONTABIL(orilctLEITURA_ARQUIVO) &&
                    title.CONTACOM_ATUALIZA1PARTE());
        Order order = owedUnder(terms, terms);
        order.campCODEVEPED = "VENDA";
        order = saved(order);
        issued(order, order.campNUMEROPED);
    }
    EXPECT_EQ(rows("CONTBINT", "ORIGEMLAN VALORLAN"), "H|1100;H|1100");
}

TEST_F(Receivables, WhatReceivablesHaveAgreedStaysUntilTheOrderChangesIt) {
    Order order = saved(owedUnder("PED", "2X"));
    const QDate later(2026, 6, 30);
    change("CONTACOM", {"C1", "PED-01"}, {{"VECTOCOM", later}, {"PRELIQCOM", later}, {"CODPRJCOM", "X"}});
    company.add("CONTARFI", {{"CODIGORFI", "C1"},
                             {"REFERFI", "PED-02"},
                             {"TIPOCOMRFI", "R"},
                             {"ORIGEMRFI", "P"},
                             {"NUMSEQRFI", 1},
                             {"PERRATRFI", 100},
                             {"VALRATRFI", 550}});
    order.KTBOBSPEDEMPRESA = {"RETIRA"};
    order = saved(order);
    EXPECT_EQ(titles("VECTOCOM CODPRJCOM"), "30/06/2026|X;04/05/2026|RATEIO");

    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    order = issued(saved(order), 7);
    EXPECT_EQ(titles("VECTOCOM PRELIQCOM VALLIQCZ NUMNOTACOM"),
              "30/06/2026|30/06/2026|1100|000007;04/05/2026|04/05/2026|1100|000007");
    EXPECT_EQ(rows("CONTARFI", "VALRATRFI"), "1100");

    order = saved(owedUnder("NEW", "1X"));
    change("CONTACOM", {"C1", "NEW"}, {{"VECTOCOM", later}, {"PRELIQCOM", later}});
    order.campDBASFATPED = order.campDBASFATPED.addDays(1);
    saved(order);
    EXPECT_EQ(titles("VECTOCOM").section(';', 0, 0), "05/04/2026");
}

TEST_F(Receivables, ACorrectedHistoryReachesTheTitleUnlessItWasChangedThere) {
    Order order = owedUnder("PED", "1X");
    for (const char* typed : {"", "PNEUS", "RECAPAGEM"}) {
        order.KTBHISTCOMPED = {typed};
        order = saved(order);
        EXPECT_EQ(titles("HISTCOM"), *typed ? typed : "MERCADO CENTRAL LTDA");
    }
    change("CONTACOM", {"C1", "PED"}, {{"HISTCOM", "ACORDO"}});
    order.KTBHISTCOMPED = {"PNEUS"};
    saved(order);
    EXPECT_EQ(titles("HISTCOM"), "ACORDO");
}

TEST_F(Receivables, WhatABankCollectsIsChangedOnlyIfTheUserSaysSo) {
    Order order = saved(owedUnder("PED", "1X"));
    change("CONTACOM", {"C1", "PED"}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});
    order.KTBOBSPEDEMPRESA = {"RETIRA"};
    order = saved(order);
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    user.answer("ENVIADO AO BANCO", "Não");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
    EXPECT_EQ(titles(), "PED|1100");
    user.answer("ENVIADO AO BANCO", "Sim");
    order = saved(order);
    EXPECT_EQ(titles(), "PED|2200");

    // The customer has the slip, and the bank will get it with the next file.
    change("CONTACOM", {"C1", "PED"}, {{"NUMARQREM", 0}, {"EMIBLOQCOM", "J"}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 30;
    user.answer("BOLETO DE COBRANÇA JÁ EMITIDO", "Não");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
}

TEST_F(Receivables, WhatABankCollectsStaysInItsAccount) {
    for (const auto& [account, bank] : {std::pair{"1234-5", "341"}, {"9876-0", "237"}})
        company.add("CONTACCC", {{"CODIGOCCC", account}, {"BANCOCCC", bank}});
    Order order = owedUnder("PED", "2X");
    order.campCODCCCPED = "1234-5";
    order = saved(order);
    change("CONTACOM", {"C1", "PED-01"}, {{"DATGRAREM", znGERAL.DATADIA}});
    order.campCODCCCPED = "9876-0";
    saved(order);
    EXPECT_EQ(titles("CODCCCCOM BANCOCOM"), "1234-5|341;9876-0|237");
}

TEST_F(Receivables, WhatWaitsWhileTheOfficeChangesItsBankIsPaidIntoTheNewAccount) {
    for (const char* code : {"OLD", "NEW", "OWN", "FEES"}) company.add("CONTACCC", {{"CODIGOCCC", code}});
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "OLD"}});
    QList<Order> orders;
    for (const auto& [reference, account, contractMonth] : {std::tuple{"", "OLD", ""},
                                                            {"A", "OLD", ""},
                                                            {"B", "OWN", ""},
                                                            {"C", "OLD", "03/2026"},
                                                            {"D", "OLD", ""}}) {
        Order order = owedUnder(reference, "1X");
        order.campCODCCCPED = account;
        order.campORIGEMPED = "P";
        order.campMESREFFAT = contractMonth;
        orders << saved(order);
    }
    change("CONTACOM", {"C1", "D"}, {{"EMIBLOQCOM", "J"}});  // he has its slip
    for (const char* closed : {"OLD", "OWN"}) change("CONTACCC", {closed}, {{"SITUATICCC", "N"}});
    // The office's, for whoever has none or a closed one.
    Installation::change("FATURINS", {{"CODCCCINSF", "NEW"}});
    Order fromHabit;
    fromHabit.defcliCODCCCINSF = "OLD";
    rememberReceivablesCodes(fromHabit, Order());
    Order contracts;
    contracts.defcliCODCCCINSF = "FEES";
    DEFAULTparaCONTASaRECEBERdeCONTRATOS(contracts, arqgerGRAVACAO);
    orders.last().KTBOBSPEDEMPRESA = {"RETIRA"};  // which changes nothing of the slip
    orders.last() = saved(orders.last());
    for (Order& order : orders) issue(order);
    EXPECT_EQ(titles("REFECOM CODCCCCOM"), "A|NEW;B|NEW;C|FEES;D|OLD;M55-000001|NEW");
    EXPECT_EQ(rows("FATURPED", "CODCCCPED"), "NEW;NEW;NEW;FEES;NEW");
}

// The slip of a down payment would be paid beside what the order costs.
TEST_F(Receivables, ATitleThatABankCollectsIsTakenOverOnlyIfTheUserSaysSo) {
    for (const char* terms : {"1X", "2X"}) {
        addTitle(terms, "A", 300);
        change("CONTACOM", {"C1", terms}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});
        Order order = owedUnder(terms, terms);
        user.answer("ENVIADO AO BANCO", "Não");
        EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmINCLUSAO));
        EXPECT_TRUE(titles().endsWith("|300"));
        user.answer("ENVIADO AO BANCO", "Sim");
        saved(order);
    }
    addCfop("5.908", {{"MATBASFFIS", "N"}});
    addTitle("LENT", "A", 300);
    change("CONTACOM", {"C1", "LENT"}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});
    Order lent = owedUnder("LENT", "1X");
    lent.campCODFISPED1 = "5.908";
    saved(lent);  // owes nothing
    EXPECT_EQ(titles(), "1X|1100;2X-01|550;2X-02|550;LENT|300");
}

TEST_F(Receivables, AnOrderIsCorrectedAfterItsFirstInstalmentWasPaid) {
    Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    change("CONTACLI", {"C1"}, {{"TOTALCZCLI", 550}});
    change("CONTACOM", {"C1", "PED-02"}, {{"PRELIQCOM", QDate(2026, 6, 1)}});
    for (const auto& [price, expected] :
         {std::pair{120, "PED-01|550;PED-02|660;PED-03|110"}, {100, "PED-01|550;PED-02|550"}}) {
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = price;
        order = saved(order);
        EXPECT_EQ(titles(), expected);
        EXPECT_EQ(owed(), price * 11 - 550);
    }
    EXPECT_TRUE(titles("PRELIQCOM").endsWith("01/06/2026"));
}

TEST_F(Receivables, WhatWasPaidTooMuchForAnOrderThatCostsLessNowPaysTheNextOneAndIsTold) {
    Order order = saved(owedUnder("A", "2X"));
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 1;  // 110.00
    user.answer("Saldo (R$): 440,00");
    order = saved(order);
    saved(order);  // is told once
    EXPECT_EQ(titles(), "A-01|550");
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A-01|550;A-02|660");
}

TEST_F(Receivables, WhatIsAddedToAPaidInstalmentIsNotOverdueAtOnce) {
    Order order = saved(owedUnder("PED", "3X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    znGERAL.DATADIA = QDate(2026, 5, 20);
    for (const auto& [price, expected] : {std::pair{120, "04/04/2026;04/05/2026;03/06/2026;20/05/2026"},
                                          {130, "04/04/2026;04/05/2026;03/06/2026;20/05/2026"}}) {
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = price;
        order = saved(order);
        EXPECT_EQ(titles("VECTOCOM"), expected);  // the second one is late
        znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    }
}

TEST_F(Receivables, WhatWasPaidAsAnInstalmentCountsWhateverTheTermsAreNow) {
    Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    order = saved(order);
    ASSERT_TRUE(deleteOpenOrder(order));
    order = saved(owedUnder("PED", "1X"));
    EXPECT_EQ(titles(), "PED-01|550;PED-02|550");

    addTitle("A", "T", 300);
    order = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    saved(order);
    EXPECT_EQ(titles(), "A|300;A-01|800;A-02|220;PED-01|550;PED-02|550");
}

TEST_F(Receivables, WhatWasPaidForOneOfSeveralOrdersUnderAnAdvanceCountsForItWhenItIsCorrected) {
    addTitle("A", "T", 1100);
    const Order first = saved(owedUnder("A", "1X"));
    Order second = saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    second.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    second = saved(second);
    EXPECT_EQ(titles(), "A|1100;A-01|1100;A-02|220");
    // It may be any one's that is owed again, and stays when another one goes.
    takeBack("A-01");
    const Order third = saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|1100;A-01|1100;A-02|220;A-03|1100");
    ASSERT_TRUE(deleteOpenOrder(third));
    EXPECT_EQ(titles(), "A|1100;A-01|1100;A-02|220");
    ASSERT_TRUE(deleteOpenOrder(first));
    saved(second);
    EXPECT_EQ(titles(), "A|1100;A-01|220");
}

// Their titles have the names "PEDIDO 2026/-01" and so on.
TEST_F(Receivables, WhatWasPaidForAnOrderIsNoCreditUnderAReferenceThatBeginsAlike) {
    for (const char* advance : {"PEDIDO 2026/101", "PEDIDO 2026/102"}) addTitle(advance, "T", 300);
    Order order = saved(owedUnder("PEDIDO 2026/101", "1X"));
    change("CONTACOM", {"C1", "PEDIDO 2026/-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    saved(order);
    EXPECT_EQ(titles(), "PEDIDO 2026/-01|800;PEDIDO 2026/-02|220;PEDIDO 2026/101|300;PEDIDO 2026/102|300");
    saved(owedUnder("PEDIDO 2026/102", "1X"));
    EXPECT_EQ(figure("CONTACOM", {"C1", "PEDIDO 2026/-03"}, "VALTITCZ"), 800);

    for (const char* reference : {"CONTRATO-ANUAL", "CONTRATO-ANUENC"}) saved(owedUnder(reference, "2X"));
    EXPECT_TRUE(titles().startsWith(
        "CONTRATO-ANU-01|550;CONTRATO-ANU-02|550;CONTRATO-ANU-03|550;CONTRATO-ANU-04|550;"));

    addTitle("BAR DO PORTO-01", "T", 300);
    order = saved(owedUnder("BAR DO PORTO RJ", "1X"));
    EXPECT_EQ(takenFromAdvance(order), 300);
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("BAR DO PORTO SP", "1X"))), 0);
    order.campPREREFEPED = "BAR DO PORTO MG";  // had been mistyped
    EXPECT_EQ(takenFromAdvance(saved(order)), 300);
}

// Only titles of notes have their instalment behind a slash.
TEST_F(Receivables, WhatWasPaidForAMonthPaysNothingUnderTheReferenceOfItsYear) {
    addTitle("ALUGUEL 2026/03", "T", 300);
    saved(owedUnder("ALUGUEL 2026", "1X"));
    EXPECT_EQ(titles(), "ALUGUEL 2026|1100;ALUGUEL 2026/03|300");
}

TEST_F(Receivables, AnEarlyTableHasNoRoomForTheReferenceOfAnAdvance) {
    Table& table = DMCONTAS.TBCONTACOM;
    Structure early = *Structure::expected(table.fileName());
    std::ranges::find(early.columns, "FLAG_COM", &Column::name)->length = 12;
    table.close();
    ASSERT_TRUE(changeStructure(table.path(), early) && table.open());
    addTitle("A", "T", 300);
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(titles(), "A|300;A-01|800");
}

TEST_F(Receivables, WhatWasPaidUnderATitleOfTheLastVersionIsNoCreditUnderAReferenceThatBeginsAlikeEither) {
    for (const char* advance : {"PEDIDO 2026/101", "PEDIDO 2026/102"}) addTitle(advance, "T", 300);
    Order order = saved(owedUnder("PEDIDO 2026/101", "1X"));
    change("CONTACOM", {"C1", "PEDIDO 2026/-01"}, {{"SITUACOM", "T"}, {"FLAG_COM", " F"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    saved(order);
    saved(owedUnder("PEDIDO 2026/102", "1X"));
    EXPECT_EQ(figure("CONTACOM", {"C1", "PEDIDO 2026/-03"}, "VALTITCZ"), 800);
}

// The last version named them so.
TEST_F(Receivables, WhatWasPaidUnderTheNumberOfAnOrderStaysWithIt) {
    addTitle("A", "T", 1100);
    const Order first = saved(owedUnder("A", "1X"));
    saved(owedUnder("A", "1X"));
    change("CONTACOM", {"C1", "A-01"}, {{"REFECOM", "P0000002"}, {"SITUACOM", "T"}});
    change("FATURPAR", {2, 1}, {{"REFEPAR", "P0000002"}});
    ASSERT_TRUE(deleteOpenOrder(first));
    Order second = loaded(2);
    second.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    user.answer("JÁ BAIXADO OU SUSPENSO");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(second, fmALTERACAO));
}

TEST_F(Receivables, AnOrderKeepsItsTitlesWhenThoseOfAnotherOneGo) {
    addTitle("A", "T", 1100);
    saved(owedUnder("A", "1X"));
    const Order second = saved(owedUnder("A", "2X"));
    Order third = saved(owedUnder("A", "2X"));
    const QString owed = titles("REFECOM NOSNUMCOM").section(';', 3);
    for (const QString& reference : {owed.section('|', 0, 0), owed.section(';', 1).section('|', 0, 0)})
        change("CONTACOM", {"C1", reference}, {{"NUMARQREM", 5}, {"NOSNUMCOM", 77}});
    ASSERT_TRUE(deleteOpenOrder(second));
    third.KTBOBSPEDEMPRESA = {"RETIRA"};
    saved(third);
    EXPECT_EQ(titles("NOSNUMCOM"), "0;77;77");
}

TEST_F(Receivables, APaymentThatIsTakenBackAfterItsOrderWasCorrectedIsOwedOnce) {
    for (const auto& [terms, paid, expected] :
         {std::tuple{"1X", "PED", "PED|1430"}, {"2X", "PED-01", "PED-01|715;PED-02|715"}}) {
        for (const bool isCorrectedAgain : {true, false}) {
            Order order = saved(owedUnder("PED", terms));
            change("CONTACOM", {"C1", paid}, {{"SITUACOM", "T"}});
            order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
            order = saved(order);
            takeBack(paid);
            order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 130;
            if (isCorrectedAgain) {
                order = saved(order);
                EXPECT_EQ(titles(), expected);
            }
            order = issued(loaded(order.campNUMEROPED), order.campNUMEROPED);
            ASSERT_TRUE(cancelIssuedOrder(order));
            EXPECT_EQ(titles(), "");
        }
    }
}

TEST_F(Receivables, AnOrderCanBeCorrectedThoughOneOfItsPaymentsWasTakenBack) {
    Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    order = saved(order);
    change("CONTACOM", {"C1", "PED-02"}, {{"SITUACOM", "T"}});
    takeBack("PED-01");
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 130;  // 1430.00
    saved(order);
    EXPECT_EQ(titles("REFECOM SITUACOM VALTITCZ"), "PED-01|A|55;PED-02|T|660;PED-04|A|715");
}

TEST_F(Receivables, APaymentThatIsTakenBackIsNotOwedWithoutItsOrder) {
    const auto withPaymentTakenBack = [&] {
        Order order = saved(owedUnder("PED", "2X"));
        change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
        order = saved(order);
        takeBack("PED-01");
        return order;
    };
    const Order deleted = withPaymentTakenBack();
    suspend("PED-01");
    ASSERT_TRUE(deleteOpenOrder(deleted));
    EXPECT_EQ(titles() + rows("CONTASUS", "REFECOM"), "");

    Order order = withPaymentTakenBack();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
    saved(order);
    EXPECT_EQ(titles("CLIFORCOM REFECOM VALTITCZ"), "C2|PED-01|660;C2|PED-02|660");
}

TEST_F(Receivables, NobodyOwesLessThanNothingForARebate) {
    Order order = saved(owedUnder("PED", "1X"));
    change("CONTACOM", {"C1", "PED"}, {{"VALABACZ", 150}, {"VALLIQCZ", 950}});
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 1;
    user.answer("ABATIMENTO");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 2;
    saved(order);
    EXPECT_EQ(titles("VALTITCZ VALLIQCZ"), "220|70");
}

TEST_F(Receivables, WhatIsPaidBitByBitOrWasSplitIsNoAdvance) {
    const auto alter = [](const char* reference, const Installation::Values& values) {
        change("CONTACOM", {"C1", reference}, values);
    };
    const Installation::Values inPart{{"SITUACOM", "T"},
                                      {"FLAG_COM", withFlag(" F", flg12BXPARCIALCOM, "S")}};
    // An advance of 300.00, of which 105.00 came with interest.
    addTitle("A", "T", 300);
    alter("A", inPart + Installation::Values{{"CZLIQUI", 105}, {"JURLIQCOM", 5}});
    addTitle("A-60", "A", 200);
    EXPECT_EQ(takenFromAdvance(saved(owedUnder("A", "1X"))), 300);

    // Two joined instalments of an order, twice.
    saved(owedUnder("B", "2X"));
    ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", "B-02"}));
    alter("B-01", inPart + Installation::Values{{"VALTITCZ", 1100}, {"CZLIQUI", 105}, {"JURLIQCOM", 5}});
    addTitle("B-60", "T", 1000);
    alter("B-60", inPart + Installation::Values{{"CZLIQUI", 300}});
    addTitle("B-61", "A", 700);
    alter("B-61", {{"FLAG_COM", " F"}});
    Order next = saved(owedUnder("B", "1X"));
    EXPECT_EQ(takenFromAdvance(saved(next)), 0);

    // In three parts, of which one is paid.
    Order order = saved(owedUnder("C", "1X"));
    alter("C", {{"VALTITCZ", 100}, {"VALLIQCZ", 100}});
    addTitle("C-70", "T", 600);
    addTitle("C-71", "A", 400);
    for (const char* part : {"C-70", "C-71"}) alter(part, {{"FLAG_COM", " F"}});
    for (int i = 0; i < 2; ++i) order = saved(order);
    next = saved(owedUnder("C", "2X"));
    EXPECT_EQ(takenFromAdvance(saved(next)), 0);
    EXPECT_TRUE(titles().endsWith("C|100;C-01|550;C-02|550;C-70|600;C-71|400")) << titles().toStdString();
}

// Half of an instalment is worth as much as what is left of it; and two may have been joined before.
TEST_F(Receivables, APaidPartOfAnInstalmentIsNotDeductedOnceMore) {
    for (const auto& [reference, first, second, part] :
         {std::tuple{"A", 275, 550, 275}, {"B", 0, 900, 200}}) {
        const Order order = saved(owedUnder(reference, "2X"));  // 550.00 each
        const auto titleOf = [&](const char* number) { return (QString(reference) + number).toLatin1(); };
        change("CONTACOM", {"C1", titleOf("-01")}, {{"VALTITCZ", first}, {"VALLIQCZ", first}});
        change("CONTACOM", {"C1", titleOf("-02")}, {{"VALTITCZ", second}, {"VALLIQCZ", second}});
        if (first == 0) ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", titleOf("-01")}));
        addTitle(titleOf("-60"), "T", part);
        EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
        EXPECT_EQ(takenFromAdvance(saved(order)), 0) << reference;
    }
}

TEST_F(Receivables, ANoteAsksForWhatItsTitlesDo) {
    const Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"VALABACZ", 50}, {"VALLIQCZ", 500}});
    EXPECT_EQ(owedAtIssue(order, order.KTBFATURA[0]).value, 500);
    change("CONTACOM", {"C1", "PED-01"},
           {{"SITUACOM", "T"}, {"CZLIQUI", 200}, {"FLAG_COM", withFlag({}, flg12BXPARCIALCOM, "S")}});
    EXPECT_EQ(owedAtIssue(order, order.KTBFATURA[0]).value, 300);
}

TEST_F(Receivables, ASuspendedTitleIsNotOwedASecondTime) {
    Order order = saved(owedUnder("PED", "1X"));
    suspend("PED");
    order.KTBOBSPEDEMPRESA = {"RETIRA"};
    order = saved(order);
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    user.answer("JÁ BAIXADO OU SUSPENSO");
    EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO));
    issued(loaded(1), 7);
    EXPECT_EQ(titles() + rows("CONTASUS", "REFECOM NUMNOTACOM"), "PED|000007");
}

TEST_F(Receivables, APaymentThatIsTakenBackIsNoMissingReceivable) {
    Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-02"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 90;
    order = saved(order);
    change("CONTACOM", {"C1", "PED-02"}, {{"SITUACOM", "A"}});
    order = issued(order, 5);
    AddedReceivables added;
    ASSERT_TRUE(addMissingReceivables(order, added));
    EXPECT_EQ(titles(), "PED-02|550;PED-03|440");
}

TEST_F(Receivables, WhatWasPaidBeforeTheIssueHasItsNoteToo) {
    const Order order = saved(owedUnder("PED", "2X"));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    issued(order, 5);
    EXPECT_EQ(titles("DATCONTCOM NUMNOTACOM VECTOCOM"),
              "05/03/2026|000005|04/04/2026;05/03/2026|000005|04/05/2026");
}

TEST_F(Receivables, WhatWasPaidOfAnOrderWhoseNoteWasRefusedPaysTheCorrectedOne) {
    for (const char* paid : {"PED-01", "PED-02"}) {
        const int number = saved(owedUnder("PED", "2X")).campNUMEROPED;
        const QVariantList title{"C1", paid};
        change("FATURPED", {number},
               {{"NUMNFPED", 5}, {"DATCONTPED", znGERAL.DATADIA}, {"PROTNFEPED", "Lote_pendente"}});
        for (const char* situation : {"A", "T"}) {
            change("CONTACOM", title, {{"SITUACOM", situation}});
            saved(loaded(number));
        }
        Order order = loaded(number);
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
        order = saved(order);
        EXPECT_EQ(takenFromAdvance(order), 550);
        takeBack(paid);  // and goes with its order
        ASSERT_TRUE(deleteOpenOrder(order));
        EXPECT_EQ(titles(), "");
    }
}

TEST_F(Receivables, TypedInstalmentsStayWhileTermsDo) {
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    Order order = goodsOrder();
    order.campCODTCPPED = "2X";
    user.inForm("TFRMPEDFATURAMENTO", [&] {
        for (const char* value : {"900", "100"}) {
            user.press("BTNCORRIGE");
            user.type("TXTVECTOPAR", "15/07/2026");
            user.type("TXTVALTOTPAR", value);
            user.press("BTNOKPARC");
        }
        user.press("BTNOK");
    });
    order = saved(order);
    const auto instalments = [] { return rows("FATURPAR", "VECTOPAR VALTOTPAR VALLIQPAR"); };
    const auto saveAsShown = [&] {
        user.inForm("TFRMPEDFATURAMENTO", [&] { user.press("BTNOK"); });
        order = saved(order);
        return instalments();
    };
    EXPECT_EQ(instalments(), "15/07/2026|900|990;15/07/2026|100|110");
    order.campVALFREPED = 100;  // no part of what is spread
    EXPECT_EQ(saveAsShown(), "15/07/2026|900|1089;15/07/2026|100|121");
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    EXPECT_EQ(saveAsShown(), "15/07/2026|1800|2079;15/07/2026|200|231");
    // The copy of a cancelled order gets the base date of that one.
    order.campDBASFATPED = order.campDBASFATPED.addDays(-1);
    EXPECT_EQ(saveAsShown(), "15/07/2026|1800|2079;15/07/2026|200|231");
    // What was made to order is ready: the days count from now.
    order.campDBASFATPED = QDate(2026, 6, 1);
    EXPECT_EQ(saveAsShown(), "15/07/2026|1800|2079;31/07/2026|200|231");
    // A fixed day that nobody has typed may be over.
    change("FATURTCP", {"2X"}, {{"TIPOTCP", "F"}, {"CONDTCP", packDays({10, 10})}});
    ASSERT_TRUE(deleteOpenOrder(order));
    order = goodsOrder();
    order.campCODTCPPED = "2X";
    EXPECT_EQ(saveAsShown(), "10/03/2026|500|550;10/04/2026|500|550");
    znGERAL.DATADIA = QDate(2026, 3, 12);
    order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 20;
    EXPECT_EQ(saveAsShown(), "10/04/2026|1000|1100;10/05/2026|1000|1100");
}

TEST_F(Receivables, WhatIsOwedSinceAFixedDayIsNotPutOffWhenItsOrderIsCorrected) {
    // The second terms have a first instalment of a given day.
    for (const auto& [days, due, fromMay] :
         {std::tuple{InstalmentDays{10, 10}, "10/03/2026;10/04/2026", "10/05/2026;10/06/2026"},
          {InstalmentDays{0, 10}, "20/04/2026;10/03/2026", "20/04/2026;10/05/2026"}}) {
        znGERAL.DATADIA = QDate(2026, 3, 4);
        change("FATURTCP", {"2X"},
               {{"TIPOTCP", "F"}, {"CONDTCP", packDays(days)}, {"LIT_NFTCP", "20/04/2026"}});
        Order order = saved(owedUnder("A", "2X"));
        EXPECT_EQ(titles("VECTOCOM"), due);
        znGERAL.DATADIA = QDate(2026, 3, 16);
        order.KTBOBSPEDEMPRESA = {"RETIRA"};
        order = saved(order);
        EXPECT_EQ(titles("VECTOCOM"), due);
        order.campDBASFATPED = QDate(2026, 5, 10);  // "buy now, pay from May on"
        saved(order);
        EXPECT_EQ(titles("VECTOCOM"), fromMay);
        ASSERT_TRUE(deleteOpenOrder(loaded(order.campNUMEROPED)));
    }
}

TEST_F(Receivables, WhoIsLateWithASlipStaysSoWhenItsNoteIsIssued) {
    Order order = saved(owedUnder("A", "3X"));
    for (const char* title : {"A-01", "A-03"}) change("CONTACOM", {"C1", title}, {{"EMIBLOQCOM", "J"}});
    znGERAL.DATADIA = QDate(2026, 5, 20);
    issue(order);
    EXPECT_EQ(titles("DATCONTCOM VECTOCOM PRELIQCOM"),
              "04/04/2026|04/04/2026|04/04/2026;"
              "20/05/2026|20/05/2026|20/05/2026;"
              "20/05/2026|03/06/2026|03/06/2026");
}

TEST_F(Receivables, WhatIsIssuedAfterItsFixedDayIsDueOnTheNextOne) {
    change("FATURTCP", {"2X"}, {{"TIPOTCP", "F"}, {"CONDTCP", packDays({10, 10})}});
    for (const auto& [typed, due] :
         {std::pair{"", "10/04/2026;10/05/2026"}, {"A", "12/03/2026;10/04/2026"}}) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        const Order order = saved(owedUnder(typed, "2X"));
        znGERAL.DATADIA = QDate(2026, 3, 12);
        Order note = issued(order, order.campNUMEROPED);
        EXPECT_EQ(titles("VECTOCOM"), due);
        ASSERT_TRUE(cancelIssuedOrder(note));
    }
    // Who pays on Mondays, at the end of the fortnight or of the month what he has got by then.
    for (const auto& [kind, ordered, due] : {std::tuple{"S", QDate(2026, 3, 9), "16/03/2026"},
                                             {"Q", QDate(2026, 3, 15), "31/03/2026"},
                                             {"M", QDate(2026, 3, 31), "30/04/2026"}}) {
        change("FATURTCP", {"1X"}, {{"TIPOTCP", kind}, {"DIASEMTCP", "2"}, {"CONDTCP", packDays({0})}});
        znGERAL.DATADIA = ordered;
        const Order order = saved(owedUnder("", "1X"));
        EXPECT_EQ(order.campVECTOPED, ordered);
        znGERAL.DATADIA = ordered.addDays(1);
        Order note = issued(order, order.campNUMEROPED);
        EXPECT_EQ(titles("VECTOCOM"), due);
        ASSERT_TRUE(cancelIssuedOrder(note));
    }
}

TEST_F(Receivables, ServicesAreNeverDueBeforeTheirIssue) {
    Order order = serviceOrder(6000);
    order.campCODTCPPED = "2X";
    order = saved(order);
    const QString months = "MESREFTOT FATACUMES FATBASMES";
    EXPECT_EQ(rows("CONTATOT", months), "2026/04|3000|0;2026/05|3000|0");
    znGERAL.DATADIA = QDate(2026, 5, 4);
    order = issued(order, 9);
    EXPECT_EQ(order.KTBFATURA[0].PAR_VECPARTXT, "04/05/2026");
    EXPECT_EQ(titles("VECTOCOM"), "04/05/2026;04/05/2026");
    EXPECT_EQ(rows("CONTATOT", months), "2026/04|0|0;2026/05|6000|6000");
    ASSERT_TRUE(cancelIssuedOrder(order));
    EXPECT_EQ(rows("CONTATOT", months), "2026/04|0|0;2026/05|0|0");

    // The terms may name a date that is over by then.
    change("FATURTCP", {"1X"}, {{"TIPOTCP", "F"}, {"CONDTCP", packDays({0})}, {"LIT_NFTCP", "20/04/2026"}});
    znGERAL.DATADIA = QDate(2026, 4, 2);
    order = saved(serviceOrder(100));
    znGERAL.DATADIA = QDate(2026, 5, 4);
    EXPECT_EQ(issued(order, 10).KTBFATURA[0].PAR_VECPARTXT, "04/05/2026");
}

TEST_F(Receivables, WhatIsWithheldFromATitleFollowsItsMonthUntilItIsPaidOrCollected) {
    const struct {
        Installation::Values since;
        double title;
    } cases[] = {{{}, 3000}, {{{"SITUACOM", "T"}}, 2721}, {{{"EMIBLOQCOM", "J"}}, 2721}};
    for (const auto& [since, title] : cases)
        for (const bool isSavedAgain : {true, false}) {
            SCOPED_TRACE(testing::Message() << title << isSavedAgain);
            znGERAL.DATADIA = znGERAL.DATADIA.addMonths(1);
            saved(serviceOrder(4000));  // waits, and may never be billed
            Order first = saved(serviceOrder(3000)), order = serviceOrder(3000);
            issue(first);
            const QString reference = QString("OS%1").arg(first.campNUMEROPED);
            const auto owed = [&] { return figure("CONTACOM", {"C1", reference}, "VALTITCZ"); };
            order.campPREREFEPED = reference;
            order = saved(order);
            EXPECT_EQ(owed(), 2721);  // the month is beyond 5000
            ASSERT_TRUE(cancelIssuedOrder(first));
            const QDate postponed = znGERAL.DATADIA.addDays(50);
            change("CONTACOM", {"C1", reference}, since + Installation::Values{{"VECTOCOM", postponed}});
            if (isSavedAgain) {
                order.KTBOBSPEDEMPRESA = {"RETIRA"};
                order = saved(order);
                EXPECT_EQ(owed(), title);
            }
            EXPECT_EQ(faultOfWaitingServices(order), "");
            znGERAL.DATADIA = znGERAL.DATADIA.addDays(35);
            issue(order);
            EXPECT_EQ(owed(), title);
            EXPECT_EQ(order.campVALLIQPED, title);
            ASSERT_TRUE(seekByKey(DMCONTAS.TBCONTACOM, {"C1", reference}));
            EXPECT_EQ(DMCONTAS.TBCONTACOM.date("VECTOCOM"), postponed);
        }
}

TEST_F(Receivables, WhatIsWithheldFromAPaidTitleStaysWhenItsCustomerKeepsToNoLimitAnyMore) {
    const auto keepTo = [](const char* limit) {  // "M": he withholds from everything
        change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(19, ' ') + limit}});
    };
    for (const auto& [before, since, title] : {std::tuple{"C", "M", "A|3000"}, {"M", "C", "B|2860.5"}}) {
        keepTo(before);
        Order order = serviceOrder(3000);
        order.campPREREFEPED = QString(title).left(1);
        order = saved(order);
        change("CONTACOM", {"C1", order.campPREREFEPED}, {{"SITUACOM", "T"}});
        keepTo(since);
        EXPECT_EQ(faultOfWaitingServices(order), "");
        order.KTBOBSPEDEMPRESA = {"RETIRA"};
        issue(order = saved(order));
        EXPECT_EQ(titles().section(';', -1), title);
    }
}

TEST_F(Receivables, AnOrderCountsInItsMonthOnceItsCustomerIsExemptNoMore) {
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", "SS  S"}});
    Order first = saved(serviceOrder(4500));
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", ""}});
    EXPECT_TRUE(faultOfWaitingServices(first).startsWith("O CADASTRO DO CLIENTE"));
    first = saved(first);
    EXPECT_EQ(faultOfWaitingServices(first), "");
    issue(first);
    EXPECT_EQ(saved(serviceOrder(3000)).VALBASCSOP, 7500);
}

// A customer withholds from the month's first 5000, too, once he is billed for more.
TEST_F(Receivables, ANoteWithholdsByTheNotesThatLeftBeforeIt) {
    using Event = void (*)(Order&, Order&);
    const std::tuple<const char*, Event, double, double> cases[] = {
        {"as typed", [](Order& first, Order& second) { issue(first), issue(second); }, 0, 7500},
        {"the other way round", [](Order& first, Order& second) { issue(second), issue(first); }, 7500, 0},
        {"deleted later",
         [](Order& first, Order& second) {
             issue(second);
             ASSERT_TRUE(deleteOpenOrder(first));
         },
         0, 0},
        {"cancelled",
         [](Order& first, Order& second) {
             issue(first);
             ASSERT_TRUE(cancelIssuedOrder(first));
             issue(second);
         },
         0, 0},
        {"another customer's",
         [](Order& first, Order& second) {
             first.campCODCLIPED = "C2";
             saved(first);
             issue(second);
         },
         0, 0},
        {"issued after it was due",
         [](Order& first, Order& second) {
             issue(first);
             znGERAL.DATADIA = znGERAL.DATADIA.addMonths(2);
             issue(second);
         },
         0, 0}};
    for (const auto& [event, happens, ofFirst, ofSecond] : cases) {
        SCOPED_TRACE(event);
        znGERAL.DATADIA = znGERAL.DATADIA.addMonths(3);
        Order first = saved(serviceOrder(3000)), second = saved(serviceOrder(4500));
        EXPECT_EQ(second.VALBASCSOP, 7500);
        happens(first, second);
        EXPECT_EQ(figure("FATURPED", {first.campNUMEROPED}, "VALBASCSOP"), ofFirst);
        second = loaded(second.campNUMEROPED);
        EXPECT_EQ(second.VALBASCSOP, ofSecond);
        EXPECT_EQ(figure("CONTACOM", {"C1", second.KTBFATURA[0].PAR_REFEPAR}, "VALTITCZ"),
                  4500 - FLOAT_ROUND(ofSecond * 0.0465, 2));
    }
}

TEST_F(Receivables, CompaniesWithOneTableKeepTheirOwn) {
    const auto workIn = [](int which) {
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = QString("0%1").arg(which);
    };
    const auto references = [] { return titles("CODEMPCOM REFECOM"); };
    // The second company has an order 3 too.
    addTitle("P0000003-02/01", "A", 70);
    change("CONTACOM", {"C1", "P0000003-02/01"}, {{"CODEMPCOM", "02"}});
    QList<Order> notes;
    for (const int which : {1, 2, 3}) {
        workIn(which);
        Order order = goodsOrder({{"A7", which}});
        order.campCODTCPPED = "2X";
        notes << issued(saved(order), 123);
    }
    EXPECT_EQ(references(),
              "01|M55000123-02/01;01|M55000123-02/02;02|P0000002-02/01;02|P0000002-02/02;"
              "02|P0000003-02/01;03|P03000000302/01;03|P03000000302/02");

    // Titles that earlier versions have mixed up are the other company's.
    change("FATURPAR", {3, 1}, {{"REFEPAR", "M55000123-02/01"}});
    EXPECT_EQ(receivablesOf(loaded(3)), QStringList{"P03000000302/02"});
    for (const int which : {3, 1, 2}) {
        workIn(which);
        Order note = loaded(which);
        ASSERT_TRUE(cancelIssuedOrder(note));
    }
    EXPECT_EQ(references(), "02|P0000003-02/01;03|P03000000302/01");

    // What one has been paid in advance pays nothing to the others.
    workIn(1);
    addTitle("A", "T", 300);
    change("CONTACOM", {"C1", "A"}, {{"CODEMPCOM", "01"}});
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(figure("CONTACOM", {"C1", "A-01"}, "VALTITCZ"), 800);
    workIn(2);
    saved(owedUnder("A", "1X"));
    EXPECT_EQ(figure("CONTACOM", {"C1", "A-02"}, "VALTITCZ"), 1100);
}

}  // namespace
