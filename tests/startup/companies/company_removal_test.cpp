#include "startup/companies/company_removal.h"

#include <gtest/gtest.h>

#include "framework/tables/data_modules.h"
#include "support/installation.h"

TEST(CompanyRemoval, TakesTheUsersAlong) {
    Installation company({"ZUNOEMPR", "ZUNOUEMP"});
    company.add("ZUNOEMPR", {{"EMPNOME", "ALFA"}, {"EMPDIRETOR", "EMP01"}});
    company.add("ZUNOEMPR", {{"EMPNOME", "D'AVILA"}, {"EMPDIRETOR", "EMP02"}});
    company.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", "D'AVILA"}, {"LIBERAUEM", "N"}});
    company.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", "ALFA"}, {"LIBERAUEM", "N"}});
    company.open({"ZUNOEMPR"});
    ASSERT_TRUE(DMARQUIVOS.TBZUNOEMPR.seek("D'AVILA"));
    EXPECT_TRUE(ZUNOEMPR_EXCMESMO());
    EXPECT_EQ(Installation::count("ZUNOEMPR"), 1);
    EXPECT_EQ(Installation::count("ZUNOUEMP"), 1);
}
