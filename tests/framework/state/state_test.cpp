#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "framework/state/folders.h"
#include "framework/state/ini.h"
#include "framework/state/rights.h"
#include "framework/state/session_end.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/files.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"

namespace {

// An installation with one company, entered by nobody.
class State : public testing::Test {
  protected:
    void SetUp() override {
        files::useInstallation(m_folder.path());
        files::makeFolder("C:\\DADOS\\EMP01");
        files::setCurrentFolder("C:\\DADOS\\EMP01");
        znGERAL = TznGERAL();
        OBR_ACHA_DIRETORIOS();
    }
    void TearDown() override { znGERAL = TznGERAL(); }

  private:
    QTemporaryDir m_folder;
};

TEST_F(State, FindsRootAndCompanyFolders) {
    EXPECT_EQ(znGERAL.KDIR_RAIZCOMDRIVE, "C:\\DADOS");
    EXPECT_EQ(znGERAL.KDIR_RAIZSEMDRIVE, "\\DADOS");
    EXPECT_EQ(znGERAL.KDIR_EMPRESAATUAL, "\\DADOS\\EMP01");
    files::setCurrentFolder("C:\\DADOS");
    OBR_ACHA_DIRETORIOS();
    EXPECT_EQ(znGERAL.KDIR_RAIZCOMDRIVE, "C:\\DADOS");
    EXPECT_EQ(znGERAL.KDIR_EMPRESAATUAL, "\\DADOS");
}

TEST_F(State, NeverEmptiesFoldersOfTheSuitesData) {
    ASSERT_TRUE(files::writeFile("C:\\DADOS\\EMP01\\CONTACLI.DBF", "x"));
    ASSERT_TRUE(files::makeFolder("C:\\DADOS\\EMP02"));
    ASSERT_TRUE(files::writeFile("C:\\DADOS\\EMP02\\EMPREINS.ADT", "x"));
    ASSERT_TRUE(files::makeFolder("C:\\SAIDA"));
    ASSERT_TRUE(files::writeFile("C:\\SAIDA\\A.TXT", "x"));
    for (const char* folder :
         {"C:\\", "C:\\DADOS", "c:\\dados\\emp01\\", ".", "C:\\DADOS\\EMP02", "C:\\SAIDA\\..\\DADOS"}) {
        EXPECT_FALSE(OBR_DELETETODOS(folder, "*")) << folder;
        EXPECT_FALSE(ELIMINA_DIRETORIO(folder, msgSEM_MENSAGEM)) << folder;
    }
    EXPECT_TRUE(files::fileExists("C:\\DADOS\\EMP01\\CONTACLI.DBF"));
    EXPECT_TRUE(files::fileExists("C:\\DADOS\\EMP02\\EMPREINS.ADT"));
    EXPECT_TRUE(ELIMINA_DIRETORIO("C:\\SAIDA", msgSEM_MENSAGEM));
    EXPECT_FALSE(files::folderExists("C:\\SAIDA"));
}

TEST(Trace, KeepsTheLastSixtyTexts) {
    TraceRing ring;
    for (int i = 1; i <= 61; ++i) ring.add(QString::number(i));
    EXPECT_EQ(ring.newest(), 1);
    EXPECT_EQ(ring.at(1), "61");
    EXPECT_EQ(ring.newestFirst().mid(0, 2), QStringList({"61", "60"}));
    EXPECT_EQ(ring.newestFirst().last(), "2");
}

TEST_F(State, PasswordsStayOutOfTheTrace) {
    TiniTRATA ini(iniZUNOINST);
    ASSERT_TRUE(ini.GRAVACAO_INI("SERVIDOREMAIL", "PASSWORD", "segredo"));
    EXPECT_EQ(ini.LEITURA_INI("servidoremail", "password"), "segredo");
    EXPECT_FALSE(KTBERROLOG.newestFirst().join('\n').contains("segredo"));
}

TEST_F(State, InstallationsOwnSettingsTakeThePlaceOfDeliveredOnes) {
    EXPECT_EQ(LEITURA_PARAMETRO("SUPORTE", "PORTA"), "587");
    ASSERT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("SUPORTE", "PORTA", "465"));
    EXPECT_EQ(LEITURA_PARAMETRO("SUPORTE", "PORTA"), "465");
}

TEST_F(State, RightsAreStoredShifted) {
    int offset13 = 1;
    while (TBUSUARIO(offset13).U_FLAG_NUMERO != 13) ++offset13;
    EXPECT_EQ(RIGHTtoFLAG(offset13, true), QChar('F'));
    EXPECT_EQ(RIGHTtoFLAG(offset13, false), QChar('A'));
    int used = 0;
    for (int n = 1; n <= KTOTALdeFUNCOES; ++n) {
        used += TBUSUARIO(n).U_ISTEMACESSO;
        EXPECT_TRUE(FLAGtoRIGHT(n, RIGHTtoFLAG(n, true)));
        EXPECT_FALSE(FLAGtoRIGHT(n, RIGHTtoFLAG(n, false)));
    }
    EXPECT_EQ(used, 102);
    EXPECT_EQ(NOME_FLAG_USUARIO(4), "Manutenção: Cadastro de Clientes");
    EXPECT_THROW(TBUSUARIO(0), std::out_of_range);
}

TEST_F(State, BeforeTheLoginEverythingIsAllowed) {
    EXPECT_TRUE(USUACESSO(4));
    EXPECT_FALSE(USUACESSO(4, usumsgSOMENTE_VALIDA));
}

TEST_F(State, BackupFolders) {
    const struct {
        const char* folder;
        bool valid;
    } cases[] = {{"A:", true},         {"C:", false},           {"", false},
                 {"C:\\BACK", false},  {"C:\\BACK\\EMP", true}, {"C:\\BACK\\EMP\\", false},
                 {"D:\\DADOS", false}, {"C:\\DADOS\\X", false}, {"C:BACK", false}};
    for (const auto& [folder, valid] : cases) {
        EXPECT_EQ(INS_LOCALBACKKMENS(folder), valid) << folder << ": " << KMENS_GERAL.toStdString();
    }
}

TEST(UsageLog, NamesItsEvents) {
    EXPECT_EQ(OBR_TRCODEVENT(935), "935 - SAIDA: Faturamento/Emissão de Notas");
    EXPECT_EQ(OBR_TRCODEVENT(974), "974");
    EXPECT_EQ(OBR_TRCODEVENT(1000), "***");
    EXPECT_EQ(OBR_TRCODEVENT(11).trimmed(), "11 - Atualização da Data do Dia");
}

}  // namespace
