#include "startup/companies/company_switch.h"

#include <gtest/gtest.h>

#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/ui/company_lists.h"
#include "framework/ui/main_window.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

TEST(CompanySwitch, GoesOnlyWhereTheUserMay) {
    Installation company({"ZUNOEMPR", "ZUNOUEMP"});
    company.logIn("ANA");
    znGERAL.KNOMEdaEMPRESAemUSO = "ALFA";
    for (const auto& [name, folder] :
         {std::pair{"ALFA", "EMP01"}, {"BETA", "EMP02"}, {"GAMA", "EMP03"}, {"ZETA", "EMP04"}})
        company.add("ZUNOEMPR", {{"EMPNOME", name}, {"EMPDIRETOR", folder}, {"EMPBLOQUE", "N"}});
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
