#include "startup/users/user_companies_form.h"

#include <gtest/gtest.h>

#include "startup/start_installation.h"
#include "startup/users/user_companies.h"

namespace {

using testing::ElementsAre;

// "ANA FILIAL N"
QStringList rows(const QString& file) {
    QStringList texts;
    Table table(file);
    if (!table.open()) return {};
    for (bool found = table.first(); found; found = table.next())
        texts << table.text("CODUSUUEM") + " " + table.text("EMPNOMEUEM") + " " + table.text("LIBERAUEM");
    return texts;
}

TEST(UserCompaniesForm, RefusesAndAuthorises) {
    StartInstallation installation;
    installation.create({"ZUNOEMPR"});
    for (const char* name : {"MATRIZ", "FILIAL", "LOJA"}) installation.add("ZUNOEMPR", {{"EMPNOME", name}});
    installation.addUser("bia", "SEGREDO");
    installation.logIn("ANA");
    znGERAL.KNOMEdaEMPRESAemUSO = "MATRIZ";
    const QString file = installation.folder() + "ZUNOUEMP.ADT";

    TestUser user;
    user.inForm("TFRMZUNOUEMPMANUT", [&] {
        user.choose("CMBCODUSUUEM", "ANA");
        user.press("BTNNAOAUTORIZA");
        EXPECT_THAT(rows(file), ElementsAre("ANA FILIAL N", "ANA LOJA N"));  // not the one she works in
        user.choose("CMBEMPNOMEUEM", "MATRIZ");
        user.answer("NÃO PODE BLOQUEAR O ACESSO DELE PRÓPRIO");
        user.press("BTNNAOAUTORIZA");
        user.choose("CMBCODUSUUEM", "bia");
        user.press("BTNNAOAUTORIZA");
        user.choose("CMBCODUSUUEM", "ANA");
        user.choose("CMBEMPNOMEUEM", "LOJA");
        user.press("BTNAUTORIZA");
        EXPECT_THAT(rows(file), ElementsAre("ANA FILIAL N", "ANA LOJA S", "BIA MATRIZ N"));
        user.picture("authorisations");
        user.choose("CMBEMPNOMEUEM", "Todas");
        user.press("BTNAUTORIZA");
        EXPECT_THAT(rows(file), ElementsAre("ANA FILIAL S", "ANA LOJA S", "BIA MATRIZ N"));
        user.press("BTNSAIDA");
    });
    ZUNOUEMP_MANUT();
    installation.open({"ZUNOUEMP"});
    EXPECT_TRUE(VERIFICAseAUTORIZADOparaEMPRESA("LOJA"));
    znGERAL.CODIGOUSU = "BIA";
    EXPECT_FALSE(VERIFICAseAUTORIZADOparaEMPRESA("MATRIZ"));
}

}  // namespace
