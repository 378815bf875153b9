#include "parties/attendance.h"

#include <gtest/gtest.h>

#include "framework/net/mariadb_server.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "parties/customers.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class Attendance : public testing::Test {
  protected:
    static void SetUpTestSuite() {
        server = new MariaDbServer(
            "SET GLOBAL sql_mode = '';\n"
            "CREATE DATABASE classes CHARACTER SET utf8mb4;\n"
            "CREATE USER 'studio'@'%' IDENTIFIED BY 'x';\n"
            "GRANT ALL ON classes.* TO 'studio'@'%';\n"
            "CREATE TABLE classes.T04APONTAMENTOSdeFREQUENCIA ( T04CODCLIAPO CHAR(10), T04CODPROFAPO "
            "CHAR(11), "
            "T04CODUNIDAPO CHAR(3), T04DATADIAAPO DATE, T04HORARIOAPO CHAR(5), T04SITUAAPO CHAR(1), "
            "T04DATREPOAPO DATE, T04HORREPOAPO CHAR(5), T04OBSFREAPO CHAR(20), T04DATAINC DATE, T04QUEMINC "
            "CHAR(10), T04DATAALT DATE, T04QUEMALT CHAR(10), "
            "PRIMARY KEY (T04CODUNIDAPO, T04DATADIAAPO, T04HORARIOAPO, T04CODCLIAPO) );\n");
    }
    static void TearDownTestSuite() {
        delete server;
        server = nullptr;
    }
    Attendance() {
        znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "EST";
        connect(true);
        EXPECT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("FREQUENCIA", "EMPRESA", "EST"));
        company.add("CONTACLI", {{"CODIGOCLI", "A1"},
                                 {"RAZSOCCLI", "ANA D'ÁVILA"},
                                 {"SITUATICLI", "A"},
                                 {"CELULARCLI", "98765-4321"}});
    }
    static void connect(bool reachable) {
        configureWebDatabase("ROZEDID", reachable ? server->port() : 1, "classes", "studio", "x");
    }
    // Runs a maintenance that answers on the screen; the last thing that its report says.
    void run(
        void (*maintenance)(), const std::function<void()>& questions = [] {}) {
        user.inForm("TFRMIMPTESTAIMPRDPRINT", [this] { user.press("BTNVIDEO"); });
        questions();
        user.inForm("preview", [this] {
            user.picture("attendance");
            user.key(Qt::Key_Escape);
        });
        maintenance();
    }

    Installation company{{"CONTACLI", "CONTACON", "ORCAMAPO", "ZUNOPLOG"}};
    TestUser user;
    static inline MariaDbServer* server = nullptr;
};

TEST_F(Attendance, CustomersStandOnTheWebWithTheirLastContract) {
    company.add("CONTACON", {{"CODCLICON", "A1"},
                             {"CODIGOCON", "01"},
                             {"DATINICON", QDate(2026, 1, 5)},
                             {"DATVENCON", QDate(2026, 6, 30)}});
    run(CRIACAO_sqlCADASTROdeCLIENTES,
        [this] { user.answer("Confirma a Criação do Cadastro de Clientes ?", "Sim"); });
    TMySqlCONEXAO web;
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA));
    const auto row = [&] {
        EXPECT_TRUE(web.MYSQL_ACTIVE("SELECT * FROM T05CADASTROdeCLIENTES"));
        return web.MYSQLQUERY.value(0);
    };
    EXPECT_EQ(row()["T05RAZSOCCLI"].toString(), "ANA D'ÁVILA");
    EXPECT_EQ(row()["T05PREFIXOCLI"].toString() + row()["T05CELULARCLI"].toString(), "11987654321");
    EXPECT_EQ(row()["T05VECTOULTIMOCONTRATO"].toDate(), QDate(2026, 6, 30));

    company.open();
    ASSERT_TRUE(CONTACLI.seek({"A1"}));
    ASSERT_TRUE(writeColumn(CONTACLI.table, "SITUATICLI", "N"));
    ATUALIZA_CLIENTEnaFREQUENCIA();
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA));
    EXPECT_EQ(row()["T05SITUATICLI"].toString(), "N");
    EXPECT_EQ(web.MYSQLQUERY.size(), 1);
    EXCLUI_CLIENTEdaFREQUENCIA("A1");
    ASSERT_TRUE(web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA));
    EXPECT_TRUE(row().isEmpty());
}

TEST_F(Attendance, DeletedReplacementOpensTheAbsenceAgain) {
    TmanORCAMAPO absence, replacement;
    ASSERT_TRUE(absence.oMySqlCONEXAO.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA));
    absence.campCODCLIAPO = replacement.campCODCLIAPO = "A1";
    absence.campDATADIAAPO = replacement.campDATREPOAPO = QDate(2026, 3, 2);
    absence.campHORARIOAPO = replacement.campHORREPOAPO = "10:00";
    replacement.campDATADIAAPO = QDate(2026, 3, 9);
    replacement.campHORARIOAPO = "11:00";
    replacement.campSITUAAPO = "R";
    ASSERT_TRUE(absence.ORCAMAPO_sqlATUALIZACAOdeAPONTAMENTO());
    ASSERT_TRUE(replacement.ORCAMAPO_sqlATUALIZACAOdeAPONTAMENTO());
    ASSERT_TRUE(replacement.ATUALIZA_sqlCONTRAPARTEdeREPOSICAO("10:00", "A1", "P", "UVS", QDate(2026, 3, 2)));
    const auto load = [&] {
        EXPECT_TRUE(absence.VERIFICA_sqlEXISTENCIAdoCLIENTEnoDIA("A1", QDate(2026, 3, 2)));
        absence.ORCAMAPO_sqlPREPVAR(fmALTERACAO);
        return absence.campSITUAAPO + absence.campHORREPOAPO;
    };
    EXPECT_EQ(load(), "P11:00");
    user.answer("PRIMEIRO PRECISA TIRAR A REPOSIÇÃO DO APONTAMENTO:\nData do apontamento: 09/03/2026");
    EXPECT_FALSE(absence.ORCAMAPO_sqlEXCLUSAOdeAPONTAMENTO());
    user.answer("Confirma EXCLUSÃO do Apontamento selecionado ?", "Sim");
    user.answer("Exclusão do Apontamento concluída com sucesso.");
    EXPECT_TRUE(replacement.ORCAMAPO_sqlEXCLUSAOdeAPONTAMENTO());
    EXPECT_EQ(load(), "A");
    EXPECT_FALSE(absence.VERIFICA_sqlEXISTENCIAdoCLIENTEnoDIA("A1", QDate(2026, 3, 9)));

    run(BACKUP_CADASTROdeAPONTAMENTOS);
    run(CRIACAO_sqlCADASTROdeAPONTAMENTOS, [this] { user.answer("Confirma a Criação", "Não"); });
    EXPECT_EQ(Installation::count("ORCAMAPO"), 1);
    user.answer("efetuada com sucesso");
    TMySqlCONEXAO().MYSQL_TESTA_CONEXAO();
    connect(false);
    run(BACKUP_CADASTROdeAPONTAMENTOS, [this] { user.answer("Não foi possível se conectar"); });
    EXPECT_EQ(Installation::count("ORCAMAPO"), 1);
}

TEST(AttendanceCodes, UnknownOnes) {
    EXPECT_EQ(SITUAAPO_QUALCOLOR("Z"), Qt::blue);
    EXPECT_EQ(ORCAMAPO_TRSITUAAPO(trgerCODIGOtoNUMERICO, "Z").toInt(), 5);
    EXPECT_EQ(ORCAMAPO_TRSITUAAPO(trgerCODIGOtoTEXTO, "Z").toString(), "Código Inválido");
    EXPECT_EQ(ORCAMAPO_TRSITUAAPO(trgerNUMERICOtoCODIGO, {}, 5).toString(), "P");
    EXPECT_EQ(ORCAMAPO_TRSITUAAPO(trgerNUMERICOtoCODIGO, {}, 9).toString(), "Não Identificado");
}

TEST(AttendanceCodes, TheUsualRemarksAreOffered) {
    TestUser user;
    QLineEdit remark("RETORNO");
    user.inForm("TFRMZNOPCAOcomGRID", [&] {
        user.key(Qt::Key_Down);
        user.key(Qt::Key_Return);
    });
    APRESENTAobsAPONTAMENTO(remark);
    EXPECT_EQ(remark.text(), "FERIADO");
}

}  // namespace
