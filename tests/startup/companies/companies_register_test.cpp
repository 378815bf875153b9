#include "startup/companies/companies_register.h"

#include <gtest/gtest.h>

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/main_window.h"
#include "startup/companies/company_change.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

static void addCompany(const char* name, const char* folder, int consolidated = 0,
                       const char* blocked = "N") {
    Installation::add(
        "ZUNOEMPR",
        {{"EMPNOME", name}, {"EMPDIRETOR", folder}, {"EMPTOTCON", consolidated}, {"EMPBLOQUE", blocked}});
}

TEST(CompaniesRegister, CountsConsolidatedCompanies) {
    Installation company({"ZUNOEMPR"});
    addCompany("ALFA", "EMP01");
    addCompany("BETA", "EMP02", 99);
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

TEST(CompaniesRegister, ADeletedCompanyTakesItsUsersAlong) {
    Installation company({"ZUNOEMPR", "ZUNOUEMP"});
    addCompany("ALFA", "EMP01");
    addCompany("D'AVILA", "EMP02");
    company.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", "D'AVILA"}, {"LIBERAUEM", "N"}});
    company.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", "ALFA"}, {"LIBERAUEM", "N"}});
    company.open({"ZUNOEMPR"});
    ASSERT_TRUE(DMARQUIVOS.TBZUNOEMPR.seek("D'AVILA"));
    EXPECT_TRUE(ZUNOEMPR_EXCMESMO());
    EXPECT_EQ(Installation::count("ZUNOEMPR"), 1);
    EXPECT_EQ(Installation::count("ZUNOUEMP"), 1);
}

TEST(CompanyChange, GoesOnlyWhereTheUserMay) {
    Installation company({"ZUNOEMPR", "ZUNOUEMP"});
    company.logIn("ANA");
    znGERAL.KNOMEdaEMPRESAemUSO = "ALFA";
    addCompany("ALFA", "EMP01");
    addCompany("BETA", "EMP02");
    addCompany("GAMA", "EMP03");
    addCompany("ZETA", "EMP04");
    company.add("ZUNOUEMP", {{"CODUSUUEM", "ANA"}, {"EMPNOMEUEM", "BETA"}, {"LIBERAUEM", "N"}});
    MainWindow window;
    EMP_PREPARA_COMBOBOXdasEMPRESAS();
    QObject::connect(&window.CMBEMPRESAS, &QComboBox::currentTextChanged, [] { MUDANCAdeEMPRESA(); });
    int entered = 0;
    hooks.enterCompany = [&] { ++entered; };
    const auto choose = [&](const char* name) { window.CMBEMPRESAS.setCurrentText(name); };

    TestUser user;
    user.answer("USUÁRIO NÃO AUTORIZADO A UTILIZAR A EMPRESA SOLICITADA.");
    choose("BETA");
    // Blocked by somebody else since the box was filled.
    company.open({"ZUNOEMPR"});
    ASSERT_TRUE(DMARQUIVOS.TBZUNOEMPR.seek("ZETA") && DMARQUIVOS.TBZUNOEMPR.edit());
    DMARQUIVOS.TBZUNOEMPR.set("EMPBLOQUE", "S");
    DMARQUIVOS.TBZUNOEMPR.post();
    user.answer("BLOQUEADA");
    choose("ZETA");
    user.answer("EMPRESA DE DESTINO NÃO LOCALIZADA NO DISCO.", "Não");
    user.answer("CONTINUA NA EMPRESA ATUAL.");
    choose("GAMA");
    EXPECT_EQ(entered, 0);
    EXPECT_EQ(window.CMBEMPRESAS.currentText(), "ALFA");
    EXPECT_EQ(znGERAL.KDIR_EMPRESAATUAL, "\\DADOS\\EMP01");

    user.answer("EMPRESA DE DESTINO NÃO LOCALIZADA NO DISCO.", "Sim");
    choose("GAMA");
    EXPECT_EQ(entered, 1);
    EXPECT_EQ(window.CMBEMPRESAS.currentText(), "GAMA");
    EXPECT_EQ(znGERAL.KDIR_EMPRESAATUAL, "\\DADOS\\EMP03");
}
