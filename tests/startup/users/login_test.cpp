#include "startup/users/login.h"

#include <gtest/gtest.h>

#include "framework/ui/input_controls.h"
#include "startup/start_installation.h"

namespace {

using testing::ElementsAre;

class Login : public testing::Test {
  protected:
    void SetUp() override { installation.open({"FATURINS", "ZUNOPINS", "ZUNOPUSU", "ZUNOUEMP"}); }
    void enter(const QString& code, const QString& password) {
        user.type("TXTCODIGOUSU", code);
        user.key(Qt::Key_Return);  // the code tells whether there is a password to type
        EXPECT_EQ(user.focused() == "TXTSENHAUSU", user.findWidget("TXTSENHAUSU").isVisible());
        if (user.focused() == "TXTSENHAUSU") user.typeHere(password);
        user.press("BTNOK");
    }
    // With what the program says meanwhile, and the answer.
    bool logIn(const QString& code, const QString& password, const QString& message = {},
               const QString& button = "OK") {
        user.inForm("TFRMINIENTRADA", [=, this] {
            if (!message.isEmpty()) user.answer(message, button);
            enter(code, password);
        });
        return IDENTIFICA_USUARIO();
    }
    StartInstallation installation;
    TestUser user;
};

TEST_F(Login, NotesWhoIsAtWork) {
    EXPECT_TRUE(logIn("ana", "segredo"));
    EXPECT_EQ(znGERAL.CODIGOUSU, "ANA");
    EXPECT_EQ(znGERAL.KNOMEdoUSUARIO_ATUAL, "Usuário ANA");
    EXPECT_EQ(installation.read("ZUNOPUSU", "LOGINUSU"), "S");
    EXPECT_EQ(installation.read("ZUNOPUSU", "FLAG_USU"), "  5");
    EXPECT_EQ(installation.read("ZUNOPUSU", "TOTACEUSU"), "2");
}

TEST_F(Login, ThreeWrongPasswordsBlockTheUser) {
    user.inForm("TFRMINIENTRADA", [&] {
        for (int attempt = 1; attempt <= 3; ++attempt) {
            user.answer("SENHA INFORMADA NÃO CONFERE");
            if (attempt == 3) user.answer("Mais de Três tentativas");
            enter("ANA", "ERRADA");
        }
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
    EXPECT_EQ(installation.read("ZUNOPUSU", "FLAG_USU"), "S");
    EXPECT_THAT(installation.usageLog(), ElementsAre("973 Senha Inválida: 3"));
    EXPECT_FALSE(znGERAL.ESTA_LOGADO());
}

TEST_F(Login, BlockedUsersStayOutUnlessTheySupervise) {
    installation.addUser("BIA", "SEGREDO", {2});
    for (int record : {1, 2}) {
        ASSERT_TRUE(DMARQUIVOS.TBZUNOPUSU.goTo(record));
        ASSERT_TRUE(GRAVAFLAG(flg01BLOQUSU, "S"));
    }
    EXPECT_FALSE(logIn("BIA", "SEGREDO", "USUÁRIO BLOQUEADO TEMPORARIAMENTE"));
    EXPECT_THAT(installation.usageLog(), ElementsAre("973 Usuário esta bloqueado: 1"));
    EXPECT_TRUE(logIn("ANA", "SEGREDO", "Como você tem perfil de SUPERVISOR", "Sim"));
}

TEST_F(Login, RefusesModuleCompanyAndUnknownUsers) {
    ASSERT_TRUE(DMARQUIVOS.TBZUNOPUSU.first() && DMARQUIVOS.TBZUNOPUSU.edit());
    DMARQUIVOS.TBZUNOPUSU.set("ACESSOUSU", QString(235, 'S') + "N");
    DMARQUIVOS.TBZUNOPUSU.post();
    installation.addUser("BIA", "SEGREDO");
    installation.add("ZUNOUEMP", {{"CODUSUUEM", "BIA"}, {"EMPNOMEUEM", "MATRIZ"}, {"LIBERAUEM", "N"}});
    znGERAL.KNOMEdaEMPRESAemUSO = "MATRIZ";
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("NÃO ESTÁ AUTORIZADO A UTILIZAR ESTE SISTEMA");
        enter("ANA", "SEGREDO");
        user.answer("NÃO AUTORIZADO A UTILIZAR A EMPRESA SOLICITADA");
        enter("BIA", "SEGREDO");
        user.answer("USUÁRIO INFORMADO INEXISTENTE");
        enter("D'AVILA", "SEGREDO");
        user.answer("USUÁRIO INFORMADO INEXISTENTE");  // the company's refusal was no attempt
        user.answer("Mais de Três tentativas");
        enter("D'AVILA", "SEGREDO");
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
    EXPECT_THAT(installation.usageLog(),
                ElementsAre("973 Sistema Não Autorizado: 1", "973 Empresa Não Autorizada: 1",
                            "973 Código usuário inválido: 2"));
}

// Whoever has not logged in yet has this code, and every right.
TEST_F(Login, NobodyComesInAsNobody) {
    installation.addUser(KUSUARIO_SEM_LOGIN, "SEGREDO", {2});
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("USUÁRIO INFORMADO INEXISTENTE");
        enter(KUSUARIO_SEM_LOGIN, "SEGREDO");
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
}

TEST_F(Login, OnlyThoseWithTheRightChooseTheDay) {
    installation.addUser("BIA", "SEGREDO", {11});
    user.inForm("TFRMINIENTRADA", [&] {
        user.type("TXTCODIGOUSU", "ANA");
        user.focus("TXTSENHAUSU");
        EXPECT_TRUE(user.findWidget("TXTDATADIA").isEnabled());
        auto& day = user.find<TZNGETDATA>("TXTDATADIA");
        const QDate proposed = day.ASDATETIME();
        user.type("TXTDATADIA", "30/11/2026");
        EXPECT_EQ(day.ASDATETIME(), QDate(2026, 11, 30));
        user.type("TXTCODIGOUSU", "BIA");
        user.focus("TXTSENHAUSU");
        EXPECT_FALSE(user.findWidget("TXTDATADIA").isEnabled());
        EXPECT_EQ(day.ASDATETIME(), proposed);
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
}

// All that is sold under the next year would be due in that one.
TEST_F(Login, ADayThatIsYetToComeIsConfirmed) {
    const QDate today = QDate::currentDate();
    user.inForm("TFRMINIENTRADA", [&] {
        for (const QDate& day : {today.addYears(1), today.addYears(-1)}) {
            if (day > today) user.answer("A DATA INFORMADA AINDA ESTÁ POR VIR", "Não");
            user.type("TXTCODIGOUSU", "ANA");
            user.type("TXTSENHAUSU", "SEGREDO");
            user.type("TXTDATADIA", day.toString("ddMMyyyy"));
            user.press("BTNOK");
        }
    });
    EXPECT_TRUE(IDENTIFICA_USUARIO());
    EXPECT_EQ(znGERAL.DATADIA, today.addYears(-1));
}

TEST_F(Login, TheFirstAccessAsksForAPassword) {
    installation.addUser("NOVA", "");
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("Este é o primeiro acesso");
        user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
            user.type("TXTSENHANOVA1", "abc123");
            user.type("TXTSENHANOVA2", "abc123");
            user.press("BTNOK");
        });
        user.type("TXTCODIGOUSU", "NOVA");
        user.key(Qt::Key_Return);
        EXPECT_FALSE(user.findWidget("TXTSENHAUSU").isVisible());
        EXPECT_EQ(user.focused(), "TXTDATADIA");
        user.press("BTNOK");
    });
    EXPECT_TRUE(IDENTIFICA_USUARIO());
    EXPECT_EQ(ZUNOPUSU_SENHA(), "ABC123");
    EXPECT_EQ(znGERAL.KSENHAdoUSUARIO_ATUAL, "ABC123");
}

TEST_F(Login, OldAndShortPasswordsAreChanged) {
    struct Case {
        int least, period, days;
        const char* reason;
    };
    for (const Case& c :
         {Case{8, 0, 0, "menor que o tamanho mínimo"}, Case{4, 30, 30, "Dias desde última troca: 30"},
          Case{4, 30, 29, nullptr}, Case{4, 0, 900, nullptr}}) {
        installation.change("ZUNOPINS", {{"NUMMINSEN", c.least}, {"DISTROSEN", c.period}});
        ASSERT_TRUE(DMARQUIVOS.TBZUNOPUSU.first() && DMARQUIVOS.TBZUNOPUSU.edit());
        DMARQUIVOS.TBZUNOPUSU.set("DATULTTRO", QDate::currentDate().addDays(-c.days));
        DMARQUIVOS.TBZUNOPUSU.set("LOGINUSU", "N");
        DMARQUIVOS.TBZUNOPUSU.post();
        if (c.reason) {
            user.inForm("TFRMINIENTRADA", [&] {
                user.answer(c.reason);
                user.inForm("TFRMZUNOPUSUTROCASEN", [&] { user.press("BTNCANCELA"); });
                enter("ANA", "SEGREDO");
            });
            EXPECT_FALSE(IDENTIFICA_USUARIO()) << c.reason;
        } else {
            EXPECT_TRUE(logIn("ANA", "SEGREDO")) << c.days;
        }
    }
}

TEST_F(Login, SupportsPasswordOpensOnlyItsOwnUser) {
    installation.addUser("SUPORTE", "OUTRA");
    EXPECT_TRUE(logIn("SUPORTE", "QWMRTEK47"));
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("NÃO CONFERE");
        enter("ANA", "QWMRTEK47");
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
}

TEST_F(Login, TwoStationsAtTheSameMoment) {
    installation.addUser("BIA", "SEGREDO");
    {
        const Installation::Station other([&](Installation::Station& station) {
            installation.open({"FATURINS", "ZUNOPINS", "ZUNOPUSU", "ZUNOUEMP"});
            station.ready();
            EXPECT_TRUE(logIn("BIA", "SEGREDO"));
        });
        EXPECT_TRUE(logIn("ANA", "SEGREDO"));
    }
    for (int record : {1, 2}) EXPECT_EQ(installation.read("ZUNOPUSU", "LOGINUSU", record), "S") << record;
}

TEST_F(Login, TheSameUserAtTwoStations) {
    EXPECT_TRUE(logIn("ANA", "SEGREDO"));
    const QString folder = znGERAL.KDIRENTRADACADUSU;
    znGERAL.KDIRENTRADACADUSU.clear();
    user.inForm("TFRMINIENTRADA", [&] {
        user.answer("já se encontra ativo", "Não");
        user.answer("É fundamental para a integridade", "Não");
        enter("ANA", "SEGREDO");
    });
    EXPECT_FALSE(IDENTIFICA_USUARIO());
    EXPECT_EQ(installation.read("ZUNOPUSU", "LOGINUSU"), "S") << "the other station still works";
    EXPECT_EQ(znGERAL.KQUALINDEXARGERAL, idxINICIALIZA);

    EXPECT_TRUE(logIn("ANA", "SEGREDO", "já se encontra ativo", "Sim"));
    EXPECT_EQ(znGERAL.KQUALINDEXARGERAL, idxREORGANIZA_TODOS);
}

// Both have seen that she is not at work; the one whose note comes second is asked.
TEST_F(Login, TheSameUserAtTwoStationsAtTheSameMoment) {
    user.inForm("TFRMINIENTRADA", [&] {
        installation.change("ZUNOPINS", {{"NUMMINSEN", 8}});
        user.answer("menor que o tamanho mínimo");
        user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
            installation.change("ZUNOPUSU", {{"LOGINUSU", "S"}, {"FLAG_USU", "  5"}});
            user.type("TXTSENHAATUAL", "SEGREDO");
            user.type("TXTSENHANOVA1", "SEGREDO99");
            user.type("TXTSENHANOVA2", "SEGREDO99");
            user.press("BTNOK");
        });
        user.answer("já se encontra ativo", "Não");
        user.answer("É fundamental para a integridade", "Sim");
        enter("ANA", "SEGREDO");
    });
    EXPECT_TRUE(IDENTIFICA_USUARIO());
}

}  // namespace
