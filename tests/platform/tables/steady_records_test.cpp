#include "platform/tables/steady_records.h"

#include "platform/tables/table_fixture.h"

namespace {

struct SteadyRecordsTest : TableFixture {
    static void rename(const QString& name) {
        Table table("C:\\NAMES.DBF");
        if (!table.open() || !table.edit()) std::abort();
        table.set("NAME", name);
        table.post();
    }
    static void otherRenames(const QString& name) {
        inAnotherProcess([&] { rename(name); });
        waitUntilSeen();
    }
};

TEST_F(SteadyRecordsTest, FollowOtherStationsOnlyWhenTheCursorMovesButThisOneAtOnce) {
    Table table;
    make(table, "NAMES.DBF", {{"NAME", ColumnType::Text, 10}});
    table.append();
    table.set("NAME", "A");
    table.post();
    {
        const SteadyRecords steady(table);
        EXPECT_EQ(table.text("NAME"), "A");
        otherRenames("B");
        EXPECT_EQ(table.text("NAME"), "A");
        ASSERT_TRUE(table.goTo(1));
        EXPECT_EQ(table.text("NAME"), "B");
        rename("C");
        EXPECT_EQ(table.text("NAME"), "C");
        otherRenames("D");
        ASSERT_TRUE(table.edit());
        EXPECT_EQ(table.text("NAME"), "D");
        table.cancel();
    }
    otherRenames("E");
    EXPECT_EQ(table.text("NAME"), "E");
}

}  // namespace
