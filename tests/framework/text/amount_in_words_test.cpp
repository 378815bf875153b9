#include "framework/text/amount_in_words.h"

#include <gtest/gtest.h>

TEST(AmountInWords, FillsThreeLines) {
    TvalEXTENSO words;
    words.SIS_EXTENSO(1234567.89, 60, tipCOMCENTAVOS);
    EXPECT_EQ(words.vtTBEXTENSO[0], "(UM MILHAO E DUZENTOS E TRINTA E QUATRO MIL E QUINHENTOS E**");
    EXPECT_EQ(words.vtTBEXTENSO[1], "SESSENTA E SETE REAIS E OITENTA E NOVE CENTAVOS)************");
    EXPECT_EQ(words.vtTBEXTENSO[2], QString(60, '*'));
}

TEST(AmountInWords, NarrowLinesLoseNothingOfALargeAmount) {
    TvalEXTENSO words;
    words.SIS_EXTENSO(454444.44, 38, tipCOMCENTAVOS);
    EXPECT_EQ(words.vtTBEXTENSO[2], "QUATRO REAIS E QUARENTA E QUATRO******");
    EXPECT_EQ(words.furtherLines, QStringList(QString("CENTAVOS)").leftJustified(38, '*')));
    words.SIS_EXTENSO(1, 38, tipCOMCENTAVOS);
    EXPECT_EQ(words.furtherLines, QStringList());
}

TEST(AmountInWords, Amounts) {
    const struct {
        double value;
        const char* text;
        TtipSOBRECENTAVOS cents = tipCOMCENTAVOS;
    } cases[] = {{1, "(UM REAL)"},
                 {0.5, "(CINQUENTA CENTAVOS)"},
                 {0.01, "(UM CENTAVO)"},
                 {100, "(CEM REAIS)"},
                 {101, "(CENTO E UM REAIS)"},
                 {1.005, "(UM REAL E UM CENTAVO)"},
                 {1000000, "(UM MILHAO REAIS)"},
                 {2.01, "(DOIS REAIS)", tipSEMCENTAVOS},
                 {-1, "(VALOR NEGATIVO NÃO É TRATADO PELA CRIAÇÃO DE EXTENSO)"},
                 {1e12, "(VALOR NÃO COMPORTADO PELA CRIAÇÃO DE EXTENSO)"}};
    for (const auto& c : cases) {
        TvalEXTENSO words;
        words.SIS_EXTENSO(c.value, 0, c.cents);
        EXPECT_EQ(words.vtTBEXTENSO[0], QString(c.text).leftJustified(60, '*'));
    }
}
