#include "framework/tables/packed_flags.h"

#include <gtest/gtest.h>

#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

enum class Flag { First = flagAt(1), Code = flagAt(4, 3), Last = flagAt(31), Spare = flagNotUsed(10) };
FlagColumn columnOfFlags(Flag) {
    return {DMARQUIVOS.TBZUNOPINS, "FLAG_INS"};
}

}  // namespace

TEST(PackedFlags, KeepTheirPlacesWhateverIsWritten) {
    EXPECT_EQ(withFlag("0123456789", Flag::Last, "S"), "0123456789" + QString(20, ' ') + "S");
    EXPECT_EQ(withFlag("ABCDEFGH", Flag::Code, "1"), "ABC1  GH");
    EXPECT_EQ(withFlag("ABCDEFGH", Flag::Code, "12345"), "ABC123GH");
    EXPECT_EQ(flagOf("ABC1  GH", Flag::Code), "1");
    EXPECT_EQ(flagOf("ABC", Flag::Last), "");
    EXPECT_EQ(flagOf("0123456789", Flag::Spare), "");
}

TEST(PackedFlags, AreWrittenUnderTheLockOrWithTheEditAtWork) {
    Installation company({"ZUNOPINS"});
    company.open();
    Table& record = DMARQUIVOS.TBZUNOPINS;
    EXPECT_TRUE(GRAVAFLAG(Flag::Code, "7"));
    EXPECT_FALSE(record.isEditing());

    ASSERT_TRUE(LOCK_REG(record));
    EXPECT_TRUE(GRAVAFLAG(Flag::First, "S"));
    record.cancel();
    EXPECT_EQ(ABREFLAG(Flag::First) + ABREFLAG(Flag::Code), "7");

    TestUser user;
    user.answer("ZUNOPINS_GRAVAFLAGINS: CAMPO SOLICITADO NÃO DEFINIDO.");
    EXPECT_FALSE(GRAVAFLAG(Flag::Spare, "S"));
    EXPECT_EQ(record.text("FLAG_INS"), "   7");
}

TEST(PackedFlags, AreNeverDroppedForLackOfRoom) {
    Installation company({"ZUNOPINS"});
    company.open();
    Table& record = DMARQUIVOS.TBZUNOPINS;
    ASSERT_TRUE(record.edit());
    const int width = record.columns()[record.columnIndex("FLAG_INS")].length;
    setFlags(record, "FLAG_INS", 'S' + QString(width, ' '));
    EXPECT_THROW(setFlags(record, "FLAG_INS", QString(width, ' ') + 'S'), TableError);
    EXPECT_EQ(record.text("FLAG_INS"), "S");
}

TEST(PackedFlags, TakeOverWhatAnotherStationHasWritten) {
    Installation company({"ZUNOPINS"});
    company.open();
    EXPECT_EQ(ABREFLAG(Flag::Code), "");
    {
        const Installation::Station other([](Installation::Station&) {
            Installation::table("ZUNOPINS").open(OpenMode::Shared, IndexUse::Ignore) ? void() : std::_Exit(3);
            EXPECT_TRUE(GRAVAFLAG(Flag::Code, "123"));
            Installation::table("ZUNOPINS").close();
        });
    }
    EXPECT_TRUE(GRAVAFLAG(Flag::First, "S"));
    EXPECT_EQ(DMARQUIVOS.TBZUNOPINS.text("FLAG_INS"), "S  123");
}
