#include "company/cnpj_stamp.h"

#include <gtest/gtest.h>

#include "support/installation.h"
#include "support/ui/test_user.h"

TEST(CnpjStampTest, IsDesignedOnceAndPrintedInTheFormOfABlock) {
    Installation company({"EMPREINS"});
    company.open();
    company.change("EMPREINS",
                   {{"CGCINS", "11222333000181"}, {"CIDADEINS", "CAMPINAS"}, {"ESTADOINS", "SP"}});

    TcbrCARIMBOCNPJ stamp;
    EXPECT_FALSE(stamp.LE_CARIMBO(crbEMISSAO));
    TestUser user;
    user.inForm("TFRMINSCARIMBO", [&] {
        EXPECT_EQ(user.text("LBL2"), "<      SANTOS - SP      >");
        user.type("TXT1", "12345678901234567890123");
        user.type("TXT7", "  JARDIM");
        user.picture("stamp");
        user.press("BTNOK");
    });
    stamp.DESENHA_CARIMBO("11222333000181", "SANTOS", "SP");  // a city that is not saved yet

    EXPECT_TRUE(TcbrCARIMBOCNPJ(stamp).LE_CARIMBO(crbEMISSAO));
    ASSERT_TRUE(stamp.LE_CARIMBO(crbEMISSAO));
    EXPECT_EQ(stamp.LINHAS[0], "<  11.222.333/0001-81   >");
    EXPECT_EQ(stamp.LINHAS[1], " 12345678901234567890123 ");
    EXPECT_EQ(stamp.LINHAS[7], "   JARDIM                ");
    EXPECT_EQ(stamp.LINHAS[8], "<     CAMPINAS - SP     >");
}
