#include "startup/installation/tax_data_form.h"

#include <gtest/gtest.h>

#include "support/installation.h"
#include "support/ui/test_user.h"

class TaxDataFormTest : public testing::Test {
  protected:
    TaxDataFormTest() {
        company.add("LIVROIRF",
                    {{"CODRETIRF", "5952"}, {"ALIRETIRF", 4.65}, {"DESCRIRF", "PIS/COFINS/CSLL"}});
        company.add("LIVROIRF", {{"CODRETIRF", "1708"}, {"ALIRETIRF", 1.5}, {"DESCRIRF", "SERVIÇOS"}});
    }
    static QString stored(const char* column) {
        Table record(Installation::table("ZUNOPINS").path());
        return record.open(OpenMode::Shared, IndexUse::Ignore) ? record.rawText(column) : QString();
    }

    Installation company{{"ZUNOPINS", "LIVROIRF", "LIVROSER", "LIVRONSS"}};
    TestUser user;
};

TEST_F(TaxDataFormTest, ValuesAreStoredWhereTheWholeSuiteReadsThem) {
    company.change("ZUNOPINS", {{"DIAVENIMP", "000007080900000000"}});
    user.inForm("TFRMINSDADOSFISCAIS", [&] {
        user.type("TXTLIMIDARF", "50");
        user.type("TXTLIMRETPCC", "1234");
        // The usual rate comes with the code, which needs one, and never takes the place of another.
        user.type("TXTRECIRJINS", "1708");
        user.focus("TXTALIQISSRET");
        EXPECT_EQ(user.text("TXTALIQIRJRET"), "1,50");
        user.type("TXTALIQIRJRET", "0");
        user.focus("TXTRECIRJINS");
        user.focus("TXTALIQISSRET");
        EXPECT_EQ(user.text("TXTALIQIRJRET"), "1,50");
        user.type("TXTALIQIRJRET", "2");
        user.focus("TXTRECIRJINS");
        user.focus("TXTALIQISSRET");
        EXPECT_EQ(user.text("TXTALIQIRJRET"), "2,00");
        user.picture("tax_data");
        company.change("ZUNOPINS", {{"CODRECIMP", "8109"}});  // meanwhile, at another station
        company.change("ZUNOPINS", {{"PERCIMPO", " 0.65"}});
        company.change("ZUNOPINS", {{"DIAVENIMP", "250007080900000000"}});
        user.press("BTNOK");
    });
    INS_DADOSFISCAIS();
    EXPECT_EQ(stored("LIMRETIMP").left(25), " 50.00 50.00  0.001234.00");
    EXPECT_EQ(stored("PERCIMPO").left(41), " 0.65 0.00 0.00 2.00 832 0      0.00 0.00");
    EXPECT_EQ(stored("DIAVENIMP").left(18), "250007080900000000") << "days without a field stay";
    EXPECT_EQ(stored("CODRECIMP").left(16), "8109        1708");
}

TEST_F(TaxDataFormTest, TheLastFaultIsToldAndGetsTheCursor) {
    user.inForm("TFRMINSDADOSFISCAIS", [&] {
        user.type("TXTALIQPISRET", "0,65");
        user.answer("DIA DE VENCIMENTO DO PIS NÃO FOI INFORMADO.");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTDIAVCTPIS");
        user.type("TXTDIAVCTICM", "31");
        user.answer("DIA DE VENCIMENTO DO ICMS INVÁLIDO (01 a 30).");
        user.press("BTNOK");
        user.type("TXTDIAVCTICM", "10");

        user.type("TXTRECPISINS", "9999");
        user.answer("CÓDIGO DE RECEITA INFORMADO INEXISTENTE");
        user.press("BTNOK");
        EXPECT_EQ(user.focused(), "TXTRECPISINS");
        user.inForm("TFRMZNMANUT", [&] { user.press("BTNESCOLHA"); });
        user.key(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTRECPISINS"), "1708");
        user.press("BTNCANCELA");
    });
    INS_DADOSFISCAIS();
    EXPECT_EQ(stored("PERCIMPO").trimmed(), "");
}
