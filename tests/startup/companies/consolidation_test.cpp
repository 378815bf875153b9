#include "startup/companies/consolidation.h"

#include <gtest/gtest.h>

#include "support/installation.h"

TEST(Consolidation, CountsTheCompaniesOfEach) {
    Installation company({"ZUNOEMPR"});
    company.add("ZUNOEMPR", {{"EMPNOME", "ALFA"}, {"EMPDIRETOR", "EMP01"}});
    company.add("ZUNOEMPR", {{"EMPNOME", "BETA"}, {"EMPDIRETOR", "EMP02"}, {"EMPTOTCON", 99}});
    company.open();
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    ASSERT_TRUE(companies.seek("ALFA"));
    EXPECT_TRUE(EMP_ATUNOMEMPCON("ALFA, BETA ,GAMA", fmINCLUSAO));
    EXPECT_EQ(companies.text("EMPNOME"), "ALFA");
    EXPECT_EQ(companies.integer("EMPTOTCON"), 1);
    EXPECT_EQ(companies.text("EMP_DADORA"), "S");
    EXPECT_TRUE(EMP_ATUNOMEMPCON("ALFA", fmEXCLUSAO));
    EXPECT_TRUE(EMP_ATUNOMEMPCON("ALFA", fmEXCLUSAO));
    EXPECT_EQ(companies.integer("EMPTOTCON"), 0);
    EXPECT_EQ(companies.text("EMP_DADORA"), "N");
    EXPECT_TRUE(EMP_ATUALIZA_POSICAOdaCONSOLIDADORA(100));
    EXPECT_EQ(companies.integer("EMPTOTCON"), 99);
    ASSERT_TRUE(companies.seek("BETA"));
    EXPECT_EQ(companies.integer("EMPTOTCON"), 99);
}
