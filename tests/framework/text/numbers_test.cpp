#include "framework/text/numbers.h"
#include "framework/text/subtraction.h"

#include <gtest/gtest.h>

TEST(Numbers, RoundAsWritten) {
    EXPECT_EQ(FLOAT_ROUND(1.005, 2), 1.01);
    EXPECT_EQ(FLOAT_ROUND(2.675, 2), 2.68);
    EXPECT_EQ(FLOAT_ROUND(-2.675, 2), -2.68);
    EXPECT_EQ(FLOAT_ROUND(0.005, 2), 0.01);
    EXPECT_EQ(FLOAT_ROUND(0.0049, 2), 0);
    EXPECT_EQ(FLOAT_ROUND(99.995, 2), 100);
    EXPECT_EQ(FLOAT_ROUND(0.5, 0), 1);
    EXPECT_EQ(FLOAT_ROUND(1.004999999999996, 2), 1.01) << "the 16th digit does not count";
    EXPECT_EQ(FLOAT_ROUND(1.00499999999999, 2), 1) << "the 15th does";
    EXPECT_EQ(FLOAT_TRUNCA(0.7 + 0.1, 1), 0.8);
    EXPECT_EQ(FLOAT_ROUND(1.0e17, 2), 1.0e17);
    EXPECT_FALSE(std::signbit(FLOAT_ROUND(-0.001, 2)));
    EXPECT_EQ(FLOAT_TRUNCA(-2.679, 2), -2.67);
    EXPECT_EQ(FLOAT_TRUNCA(19.99, 2), 19.99);
    EXPECT_EQ(INTEIRO_TRUNCA(15), 2);
    EXPECT_EQ(INTEIRO_TRUNCA(14), 1);
    EXPECT_EQ(INTEIRO_TRUNCA(-15), -2);
}

TEST(Numbers, Pictures) {
    const struct {
        double value;
        const char* picture;
        const char* text;
    } cases[] = {
        {1234.5, "@E 999,999,999.99", "      1.234,50"},
        {-1234.5, "999,999.99", " -1,234.50"},
        {-123.4, "999,999.99", "   -123.40"},
        {1234567, "@E 99,999", "******"},
        {0, "@E 999.99", "  0,00"},
        {12.5, "@L 99999999.99", "12.50"},
        {1.005, "@E 9.99", "1,01"},
        {0.005, "@E 99.99", " 0,01"},
        {-0.005, "@E 99.99", "-0,01"},
        {-0.001, "@E 99.99", " 0,00"},
        {99.995, "99.99", "*****"},
        {1234.6, "999999", "  1235"},
        {1234.5, "@T 999,999.99", "1.234,50"},
        {12.3, "*999.99", "**12.30"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TRANSF(c.value, c.picture), c.text) << c.value << " in " << c.picture;
}

TEST(Numbers, CharacterMasks) {
    EXPECT_EQ(TRANSFGERAL("12345678", "00000-000"), "12345-678");
    EXPECT_EQ(TRANSFGERAL("123", "00000-000"), "00000-123");
    EXPECT_EQ(TRANSFGERAL("1234", "###-###"), "1-234");
    EXPECT_EQ(TRANSFGERAL(" ", "00000-000"), "-----");
}

TEST(Numbers, ComparesAmountsToTheCent) {
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(1.004, 1.001), compPRIMEIRO_IGUAL_SEGUNDO);
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(-10, -5), compPRIMEIRO_MENOR_QUE_SEGUNDO);
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(-5, -10), compPRIMEIRO_MAIOR_QUE_SEGUNDO);
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(10, 9.99), compPRIMEIRO_MAIOR_QUE_SEGUNDO);
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(0, 0.001), compPRIMEIRO_MENOR_QUE_SEGUNDO);
    EXPECT_EQ(COMPARACAO_DOIS_DOUBLES(0.1 + 0.2 - 0.3, 0), compPRIMEIRO_IGUAL_SEGUNDO);
}

TEST(Numbers, RatesAndTotals) {
    EXPECT_EQ(CALCULA_PERCENTUAL(1, 4, perNORMAL), 25);
    EXPECT_EQ(CALCULA_PERCENTUAL(5, 4, perVARIACAO), 25);
    EXPECT_EQ(CALCULA_PERCENTUAL(1000, 1, perNORMAL), 9999);
    EXPECT_EQ(CALCULA_PERCENTUAL(1, 0, perNORMAL), 0);
    EXPECT_EQ(OBR_SUBTRACAO(5, 3), 2);
    EXPECT_EQ(OBR_SUBTRACAO(3, 5), 0);
    EXPECT_EQ(OBR_ACHAQTDE(10, 5), 2);
    EXPECT_EQ(OBR_ACHAQTDE(11, 5), 3);
    QList<double> items{1, 2}, totals{10, 20, 30};
    SIS_TBSOMA(items, totals);
    EXPECT_EQ(totals, (QList<double>{11, 22, 30}));
    EXPECT_EQ(items, (QList<double>{0, 0}));
}
