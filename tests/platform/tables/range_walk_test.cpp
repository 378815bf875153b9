#include "platform/tables/range_walk.h"

#include "table_fixture.h"

namespace {

// Twenty orders, stored and dated against the order of their numbers.
struct Ranges : TableFixture {
    Ranges() {
        make(orders, "ORDERS.DBF",
             {{"NUMBER", ColumnType::Numeric, 7},
              {"BUYER", ColumnType::Text, 4},
              {"DAY", ColumnType::Date, 8}},
             {{"ORDERS", "NUMBER", {}}, {"BYBUYER", "BUYER+STR( NUMBER, 7 )", {}}, {"BYDAY", "DAY", {}}});
        for (int number = 20; number > 0; --number) {
            orders.append();
            orders.set("NUMBER", number);
            orders.set("BUYER", QString(QChar('A' + number % 10)) + '"');
            if (number < 20) orders.set("DAY", day(20 - number / 2));
            orders.post();
        }
    }
    static QDate day(int number) { return {2024, 3, number}; }
    QList<int> numbersOf(RangeWalk&& walk) {
        QList<int> numbers;
        while (walk.next()) numbers << orders.integer("NUMBER");
        return numbers;
    }
    QList<int> walk(const QList<ColumnRange>& ranges) { return numbersOf({orders, ranges}); }

    Table orders;
};

TEST_F(Ranges, TheNarrowestIsWalkedInTheTablesOrderAndFilter) {
    const ColumnRange days{"DAY", day(15), day(16)};
    EXPECT_EQ(walk({days}), (QList{8, 9, 10, 11}));
    EXPECT_EQ(walk({{}, days, {"NUMBER", 9, 10}}), (QList{9, 10}));
    EXPECT_EQ(walk({{"BUYER", "B\"", "C\""}}), (QList{1, 2, 11, 12}));
    EXPECT_EQ(walk({{"DAY", day(21), day(31)}}), QList<int>());
    EXPECT_EQ(walk({{"NUMBER", 2, 19}}).size(), 20) << "too wide to be worth it";

    orders.setTag("BYBUYER");
    EXPECT_EQ(walk({days}), (QList{10, 11, 8, 9}));
    orders.setTag("");
    EXPECT_EQ(walk({days}), (QList{11, 10, 9, 8}));
    orders.setFilter("NUMBER = 8 OR NUMBER = 11 OR NUMBER = 1");
    EXPECT_EQ(walk({days}), (QList{11, 8}));
    orders.setTag("ORDERS");
    EXPECT_EQ(walk({days}), (QList{8, 11}));
}

TEST_F(Ranges, WhatIsDeletedMeanwhileOrAfterAStopDoesNotComeBy) {
    RangeWalk begun(orders, {{"NUMBER", 3, 5}});
    ASSERT_TRUE(orders.seek(4) && orders.remove());
    EXPECT_EQ(numbersOf(std::move(begun)), (QList{3, 5}));
    EXPECT_EQ(walk({{"NUMBER", 3, 5}}), (QList{3, 5}));
    EXPECT_EQ(numbersOf({orders, {{"NUMBER", 3, 5}}, [] { return false; }}), QList<int>());
}

}  // namespace
