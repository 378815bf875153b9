#include "startup/users/users_form.h"

#include <gtest/gtest.h>

#include <QListWidget>

#include "company/users_table.h"
#include "framework/state/rights.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

class Users : public testing::Test {
  protected:
    void SetUp() override {
        installation.logIn("CHEFE");
        addUser("CHEFE", "Chefe");
        addUser("d'avila", "Davi Ávila");
        addUser("MARIA", "Maria Souza");
    }
    static void addUser(const QString& code, const QString& name, const QString& rights = {}) {
        Installation::add("ZUNOPUSU",
                          {{"CODUSU", code}, {"NOMEUSU", name}, {"ACESSOUSU", rights}, {"LOGINUSU", "N"}});
    }
    static void choose(const QString& code) { ASSERT_TRUE(ZUNOPUSU_DBSEEK(code)); }
    void maintain(const std::function<void()>& work) {
        user.inForm("TFRMZUNOPUSUMANUT", [&] {
            work();
            user.press("BTNSAIDA");
        });
        ZUNOPUSU_MANUT();
    }
    static QString read(const QString& code, const char* column) {
        Table users(Installation::folder() + "ZUNOPUSU.DBF");
        if (users.open(OpenMode::Shared, IndexUse::Ignore) && users.locate({"CODUSU"}, {code}))
            return users.rawText(column);
        return "-";
    }
    Installation installation{{"ZUNOPUSU", "ZUNOUEMP", "ZUNOULOG", "ZUNOPLOG"}};
    TestUser user;
};

TEST_F(Users, NewOneMayDoEverythingThatWasNotTakenFromHim) {
    maintain([&] {
        user.inForm("TFRMZUNOPUSUINCALT", [&] {
            user.type("TXTNOMEUSU", "Ana Lima");
            user.answer("CÓDIGO DO USUÁRIO NÃO FOI INFORMADO");
            user.press("BTNOK");
            EXPECT_EQ(user.focused(), "TXTCODUSU");
            user.type("TXTCODUSU", "maria");
            user.answer("INCLUSÃO DE USUÁRIO JÁ EXISTENTE NO CADASTRO: maria");
            user.press("BTNOK");
            user.type("TXTCODUSU", "ana");
            user.choose("DBGPERFIL", NOME_FLAG_USUARIO(16));
            user.press("BTNAUTORIZA");
            user.picture("users_rights");
            user.inForm("TextForm", [&] { user.key(Qt::Key_Escape); });
            user.press("BTNOK");
            EXPECT_EQ(user.text("TXTNOMEUSU"), "Ana Lima")
                << "nobody is made without a word about his password";
            user.inForm("TextForm", [&] { user.press("BTNOK"); });
            user.press("BTNOK");
        });
        user.press("BTNNOVO");
        user.picture("users_list");
    });
    const QString rights = read("ana", "ACESSOUSU");
    EXPECT_TRUE(FLAGtoRIGHT(15, rights[14]));
    EXPECT_FALSE(FLAGtoRIGHT(16, rights[15]));
    EXPECT_EQ(rights.mid(175), QString(75, ' '));
    EXPECT_EQ(read("ana", "PASSWUSU"),
              CRIPTOGRAFIAdeSENHA(KSENHAdeQUEMnaoTEMsenha(), cripNORMALtoCRIPTOGRAFADO));
}

TEST_F(Users, FirstPasswordIsGivenByTheSupervisor) {
    maintain([&] {
        user.answer("Confirma TIRAR a Senha deste Usuário ?", "Sim");
        user.inForm("TextForm", [&] {
            user.type("TXTTEXTO", "abc 123");
            user.press("BTNOK");
        });
        user.answer("SENHA SÓ PODE CONTER LETRAS");
        user.inForm("TextForm", [&] {
            user.type("TXTTEXTO", "abc123");
            user.press("BTNOK");
        });
        choose("MARIA");
        user.press("BTNTIRASENHA");
    });
    EXPECT_EQ(read("MARIA", "PASSWUSU"), CRIPTOGRAFIAdeSENHA("ABC123", cripNORMALtoCRIPTOGRAFADO));
}

// Rights of functions that only other modules have, and what was never set, stay as they are.
TEST_F(Users, ChangedRightsLeaveTheOthersAlone) {
    const QString stored = QString(RIGHTtoFLAG(1, true)) + "xyz";
    addUser("RUI", "Rui", stored);
    maintain([&] {
        choose("RUI");
        user.inForm("TFRMZUNOPUSUINCALT", [&] {
            EXPECT_FALSE(user.findWidget("TXTCODUSU").isEnabled());
            user.choose("DBGPERFIL", NOME_FLAG_USUARIO(16));
            user.press("BTNAUTORIZA");
            user.answer("Deseja abandonar o que foi digitado ?", "Não");
            user.key(Qt::Key_Escape);
            user.type("TXTRAMALUSU", "12");
            user.press("BTNOK");
        });
        user.press("BTNALTERA");
    });
    EXPECT_EQ(read("RUI", "ACESSOUSU").trimmed(), stored + QString(11, ' ') + RIGHTtoFLAG(16, true));
    EXPECT_EQ(read("RUI", "FLAG_USU").trimmed(), "12");
}

TEST_F(Users, DeletedWithHisOwnRowsAndNobodyElses) {
    for (const char* code : {"D'AVILA", "MARIA"}) {
        installation.add("ZUNOUEMP", {{"CODUSUUEM", code}, {"EMPNOMEUEM", "MATRIZ"}, {"LIBERAUEM", "N"}});
        installation.add("ZUNOULOG", {{"CODUSULOG", code}});
    }
    maintain([&] {
        choose("CHEFE");
        user.answer("NÃO PODE SER EXCLUÍDO");
        user.press("BTNEXCLUI");
        choose("d'avila");
        user.answer("Confirma EXCLUSÃO do Usuário ?", "Sim");
        user.press("BTNEXCLUI");
    });
    EXPECT_EQ(read("d'avila", "CODUSU"), "-");
    EXPECT_EQ(installation.count("ZUNOPUSU"), 2);
    EXPECT_EQ(installation.count("ZUNOUEMP"), 1);
    EXPECT_EQ(installation.count("ZUNOULOG"), 1);
}

TEST_F(Users, BlockMarkAndProfileOfOneUser) {
    const QString model = QString(230, 'a') + "N";
    addUser("MODELO", "Modelo", model);
    maintain([&] {
        choose("CHEFE");
        user.answer("NÃO PODE SER BLOQUEADO");
        user.press("BTNBLOQUEIO");
        user.inForm("TFRMZNCONSULTA", [&] {
            user.inForm("TFRMZUNOPUSUMOSTRA", [&] {
                user.picture("users_details");
                user.press("BTNSAIDA");
            });
            user.press("BTNABRECONSULTA");
            user.press("BTNSAIDA");
        });
        user.press("BTNCONSULTA");
        choose("CHEFE");
        user.answer("NÃO ESTÁ ACESSANDO O SISTEMA");
        user.press("BTNSITUACAO");
        choose("MARIA");
        user.press("BTNBLOQUEIO");
        user.answer("JÁ ESTA BLOQUEADO");
        user.press("BTNBLOQUEIO");
        user.type("TXTPERFIL", "maria");
        user.answer("DO PRÓPRIO USUÁRIO SELECIONADO");
        user.press("BTNPERFIL");
        user.type("TXTPERFIL", "modelo");
        user.answer("Confirma atualização do perfil", "Sim");
        user.press("BTNPERFIL");
        EXPECT_EQ(user.text("TXTPERFIL"), "");
        user.inForm("TFRMZUNOPUSUAUTORIZASISTEMA", [&] {
            user.choose("LBXSISTEMAS", user.find<QListWidget>("LBXSISTEMAS").item(5)->text());
            user.press("BTNATUALIZA");
            user.picture("users_modules");
            user.press("BTNSAIDA");
        });
        user.press("BTNSISTEMAS");
    });
    EXPECT_EQ(read("MARIA", "FLAG_USU").left(1), "S");
    EXPECT_EQ(read("MARIA", "ACESSOUSU").left(232), QString(230, 'a') + "NS");
    EXPECT_EQ(read("MARIA", "ACESSOUSU")[235], 'N');
}

}  // namespace
