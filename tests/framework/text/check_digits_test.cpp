#include "framework/text/check_digits.h"

#include <gtest/gtest.h>

#include "framework/state/options.h"

TEST(CheckDigits, OfBanks) {
    EXPECT_EQ(OBR_DAC10("2121", "1234", dacSOMA_ALGARISMO), "6");
    EXPECT_EQ(OBR_DAC10("1", "0", dacSOMA_ALGARISMO), "0");
    const struct {
        const char* rule;
        const char* number;  // weighed with 11: its digits' sum
        const char* digit;
    } cases[] = {{"001", "91", "X"}, {"001", "90", "9"}, {"237", "93", "P"}, {"237", "92", "0"},
                 {"341", "92", "0"}, {"347", "93", "0"}, {"347", "92", "1"}, {"B", "92", "1"},
                 {"341", "90", "2"}, {"353", "10", "0"}};
    for (const auto& c : cases)
        EXPECT_EQ(OBR_DAC11(c.rule, "11", c.number), c.digit) << c.rule << ' ' << c.number;
}

TEST(CheckDigits, BarCodes) {
    EXPECT_TRUE(OBR_CONSISTE_CODIGOdeBARRAS("7891000315507"));
    EXPECT_TRUE(OBR_CONSISTE_CODIGOdeBARRAS("  "));
    EXPECT_FALSE(OBR_CONSISTE_CODIGOdeBARRAS("7891000315508"));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Dac informado: 8\r\nDac calculado: 7"));
    EXPECT_FALSE(OBR_CONSISTE_CODIGOdeBARRAS("789100031550"));
}

TEST(CheckDigits, DueDateFactor) {
    EXPECT_EQ(OBR_FATORVECTO(QDate(1997, 10, 7)), "   0");
    EXPECT_EQ(OBR_FATORVECTO(QDate(2025, 2, 21)), "9999");
    EXPECT_EQ(OBR_FATORVECTO(QDate(2025, 2, 22)), "1000");
}
