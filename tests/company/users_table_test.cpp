#include "company/users_table.h"

#include <gtest/gtest.h>

#include "company/password_prompt.h"
#include "company/users_block.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "platform/files/file_operations.h"
#include "platform/ui/controls.h"
#include "support/installation.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

TEST(Passwords, AreScrambledAsAllProgramsOfTheSuiteDoIt) {
    Installation company({"ZUNOPUSU"});
    company.add("ZUNOPUSU", {{"CODUSU", "Maria"}});
    company.open();
    ASSERT_TRUE(ZUNOPUSU_GRAVASENHA("abc123"));
    EXPECT_EQ(ZUNOPUSU_SENHA(), "ABC123");
    DMARQUIVOS.TBZUNOPUSU.close();
    const std::optional<QByteArray> file = files::readFile(Installation::folder() + "ZUNOPUSU.DBF");
    EXPECT_TRUE(file && file->contains(QByteArray::fromHex("303D413F2C2E1C1D1E1F")));

    for (const char* password : {"A", "ÇÃÉ9!!!!!!", "0123456789", "ZZZZZZZZZZ", ""}) {
        const QString stored = CRIPTOGRAFIAdeSENHA(password, cripNORMALtoCRIPTOGRAFADO);
        EXPECT_EQ(stored.size(), 10);
        EXPECT_EQ(CRIPTOGRAFIAdeSENHA(stored, cripCRIPTOGRAFADOtoNORMAL), password);
    }
}

TEST(UsersTable, FindsCodesInAnyCaseAndNotesTheLogout) {
    Installation company({"ZUNOPUSU"});
    company.add("ZUNOPUSU", {{"CODUSU", "ANA"}, {"LOGINUSU", "S"}, {"FLAG_USU", "N 5"}});
    company.add("ZUNOPUSU", {{"CODUSU", "Maria"}, {"LOGINUSU", "S"}, {"FLAG_USU", "N 5"}});
    company.open();
    EXPECT_TRUE(ZUNOPUSU_DBSEEK("maria"));
    EXPECT_TRUE(GRAVAFLAG(flg04a07RAMALUSU, "12"));
    EXPECT_FALSE(ZUNOPUSU_DBSEEK("MARI"));
    EXPECT_EQ(DMARQUIVOS.TBZUNOPUSU.text("CODUSU"), "Maria");
    DMARQUIVOS.TBZUNOPUSU.close();

    znGERAL.CODIGOUSU = "MARIA";
    znGERAL.KDIRENTRADACADUSU = Installation::folder();
    DMARQUIVOS.TBZUNOPUSU.setFolder("C:\\OUTRA\\");  // the company was changed meanwhile
    REGISTRA_LOGOUTdoUSUARIO_ATUAL();
    EXPECT_FALSE(DMARQUIVOS.TBZUNOPUSU.isOpen());
    company.open();
    EXPECT_EQ(DMARQUIVOS.TBZUNOPUSU.text("LOGINUSU"), "S");
    EXPECT_TRUE(ZUNOPUSU_DBSEEK("MARIA"));
    EXPECT_EQ(DMARQUIVOS.TBZUNOPUSU.text("LOGINUSU"), "N");
    EXPECT_EQ(DMARQUIVOS.TBZUNOPUSU.text("FLAG_USU"), "N0012");
}

// What the user types into the password prompt, and whether it opens the option.
static bool promptAccepts(const QString& option, const QString& typed, const QString& refusal = {}) {
    TestUser user;
    typeSecurityPassword(user, typed);
    if (!refusal.isEmpty()) user.answer(refusal);
    return SOLICITAaSENHAdoUSUARIO(option, "Integração entre os Módulos");
}

TEST(PasswordPrompt, TakesTheRightPasswordOfEachOption) {
    Installation company;
    znGERAL.CODIGOUSU = "MARIA";
    znGERAL.KSENHAdoUSUARIO_ATUAL = "ABC123";
    const QString wrong = "NÃO CONFERE";
    EXPECT_TRUE(promptAccepts(KSENHAdoPROPRIO_USUARIO, "abc123"));
    EXPECT_FALSE(promptAccepts(KSENHAdoPROPRIO_USUARIO, "abc", wrong));
    EXPECT_FALSE(promptAccepts(KSENHAdoPROPRIO_USUARIO, ""));
    EXPECT_TRUE(promptAccepts("FERRAMENTAS", LEITURA_PARAMETRO("SENHAS", "FERRAMENTAS")));
    EXPECT_FALSE(promptAccepts("FERRAMENTAS", "FERRAMENTA", wrong));

    // The maker's support, and nobody else with its password.
    const QString support = LEITURA_PARAMETRO("ACESSO", "SENHASUPORTE");
    EXPECT_FALSE(promptAccepts(KSENHAdoPROPRIO_USUARIO, support, wrong));
    znGERAL.CODIGOUSU = LEITURA_PARAMETRO("ACESSO", "USUARIOSUPORTE");
    EXPECT_TRUE(promptAccepts(KSENHAdoPROPRIO_USUARIO, support));
    EXPECT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("ACESSO", "SENHASUPORTE", ""));
    EXPECT_FALSE(promptAccepts(KSENHAdoPROPRIO_USUARIO, support, wrong));

    TestUser user;
    user.inForm("TFRMZUNOCONFSENHA", [&] {
        user.type("TXTSENHAdeSEGURANCA", "ABC123");
        user.key(Qt::Key_Escape);
    });
    EXPECT_FALSE(SOLICITAaSENHAdoUSUARIO(KSENHAdoPROPRIO_USUARIO));
}

TEST(UsersBlock, IsUndoneWhileSomebodyWorks) {
    Installation company({"ZUNOPUSU"});
    company.add("ZUNOPUSU", {{"CODUSU", "ANA"}, {"FLAG_USU", "S00    N"}});  // blocked for herself
    company.add("ZUNOPUSU", {{"CODUSU", "BIA"}, {"FLAG_USU", "N00    N"}});
    company.add("ZUNOPUSU",
                {{"CODUSU", "CIDA"}, {"NOMEUSU", "Cida Ramos"}, {"LOGINUSU", "S"}, {"FLAG_USU", "N 5512 N"}});
    company.add("ZUNOPUSU", {{"CODUSU", "Supervisor"}, {"LOGINUSU", "S"}, {"FLAG_USU", "N 5    N"}});
    znGERAL.CODIGOUSU = "SUPERVISOR";
    const auto blocked = [] {
        Table users(Installation::folder() + "ZUNOPUSU.DBF");
        QString flags;
        if (!users.open(OpenMode::Shared, IndexUse::Ignore)) return flags;
        for (bool found = users.first(); found; found = users.next())
            flags += users.text("FLAG_USU").left(1) + users.text("FLAG_USU").right(1) + " ";
        return flags.trimmed();
    };
    {
        TestUser user;
        user.answer("Confirma o Bloqueio de TODOS os Usuários ? ", "Sim");
        user.inForm("TFRMZUNOPUSULOGADO", [&] {
            const QStringList working = user.find<ListBox>("LBXUSULOGADO").lines();
            ASSERT_EQ(working.size(), 1);
            EXPECT_TRUE(working.first().startsWith("CIDA       Cida Ramos"));
            EXPECT_TRUE(working.first().endsWith(" 512"));
            user.press("BTNSAIDA");
        });
        EXPECT_FALSE(ZUNOPUSU_BLOQ_LIB_GERAL(usuopcBLOQUEIO, opcCOM_CONFIRMACAO));
    }
    EXPECT_EQ(blocked(), "SN NN NN NN");

    company.open();
    ASSERT_TRUE(ZUNOPUSU_DBSEEK("CIDA") && ATUALIZA_LOGOUTdoUSUARIO());
    DMARQUIVOS.TBZUNOPUSU.close();
    EXPECT_TRUE(ZUNOPUSU_BLOQ_LIB_GERAL(usuopcBLOQUEIO, opcSEM_CONFIRMACAO));
    EXPECT_EQ(blocked(), "SN SS SS NN");
    EXPECT_TRUE(ZUNOPUSU_BLOQ_LIB_GERAL(usuopcLIBERACAO, opcSEM_CONFIRMACAO));
    EXPECT_EQ(blocked(), "SN NN NN NN");
}
