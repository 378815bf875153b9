#include "orders/order_scan.h"

#include <gtest/gtest.h>

#include "support/installation.h"

namespace {

// The orders read; those that are no billing with a minus.
QList<int> scan(const QDate& from, const QString& filter = {}) {
    TarqPEDHPESKIP orders;
    orders.KFILTROSKIP = filter;
    EXPECT_TRUE(orders.ABREARQeDATAINICIAL(from));
    QList<int> numbers;
    while (orders.ARQNEXT())
        numbers << orders.oARQparaSKIPGERAL->integer("NUMEROPED") * (orders.NAOeBASEFATURAMENTO() ? -1 : 1);
    EXPECT_FALSE(orders.ARQNEXT());
    return numbers;
}

TEST(OrderScan, ReadsTheHistoryOnlyForPeriodsBeforeTheLastCleanUp) {
    Installation company({"FATURINS", "FATURPED", "FATURHPE"});
    company.change("FATURINS", {{"LIMPCOMP", "05/01/2024CHEFE     01/01/2023"}});
    EXPECT_EQ(scan({}), QList<int>());

    const auto add = [](const char* table, int number, const char* situation, const char* base) {
        Installation::add(
            table,
            {{"NUMEROPED", number}, {"SITUAPED", situation}, {"EMITENFPED", "S"}, {"MATBASFATP", base}});
    };
    add("FATURHPE", 1, "S", "+");
    EXPECT_EQ(scan({}), QList{1});
    add("FATURPED", 2, "S", "N");
    add("FATURPED", 3, "C", "+");
    EXPECT_EQ(scan({2022, 12, 31}), (QList{-2, -3, 1}));
    EXPECT_EQ(scan({2023, 1, 1}), (QList{-2, -3}));
    EXPECT_EQ(scan({}, "SITUAPED = 'S'"), (QList{-2, 1}));
    EXPECT_FALSE(DMFATURA.TBFATURPED.isOpen());
}

TEST(OrderScan, APeriodHasItsOrdersAndCountsTheOthers) {
    Installation company({"FATURINS", "FATURPED", "FATURHPE"});
    company.change("FATURINS", {{"LIMPCOMP", "05/01/2024CHEFE     01/01/2023"}});
    const auto add = [](const char* table, int number, const QDate& day, const char* situation) {
        Installation::add(table, {{"NUMEROPED", number}, {"DATCONTPED", day}, {"SITUAPED", situation}});
    };
    add("FATURHPE", 1, {2022, 11, 30}, "S");
    add("FATURHPE", 2, {2022, 12, 1}, "C");
    add("FATURPED", 3, {2022, 12, 31}, "S");
    add("FATURPED", 4, {2023, 1, 1}, "S");
    add("FATURPED", 5, {}, "N");
    company.open();
    const auto isIssued = [](const OrderStage& order) { return order.SITUAPED == "S"; };
    const auto walk = [&](const QDate& firstDay, const ColumnRange& period) {
        OrdersOfPeriod orders(firstDay, period);
        QList<int> found;
        while (orders.ARQNEXT()) found << orders.oARQparaSKIPGERAL->integer("NUMEROPED");
        return found << -orders.all() << -orders.ofOtherDays() << -orders.ofOtherDays(isIssued);
    };
    const QDate first{2022, 12, 1}, last{2022, 12, 31};
    EXPECT_EQ(walk(first, {"DATCONTPED", first, last}), (QList{3, 2, -5, -3, -2}));
    EXPECT_EQ(walk({2023, 1, 1}, {"DATCONTPED", QDate(2023, 1, 1), QDate(2023, 1, 31)}),
              (QList{4, -3, -2, -1}));
    EXPECT_EQ(walk({}, {}), (QList{3, 4, 5, 1, 2, -5, 0, 0}));
}

}  // namespace
