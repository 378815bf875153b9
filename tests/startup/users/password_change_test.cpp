#include "startup/users/password_change.h"

#include <gtest/gtest.h>

#include "startup/start_installation.h"

namespace {

class PasswordChange : public testing::Test {
  protected:
    PasswordChange() { znGERAL.CODIGOUSU = "ANA"; }
    void type(const QString& current, const QString& first, const QString& second) {
        user.type("TXTSENHAATUAL", current);
        user.type("TXTSENHANOVA1", first);
        user.type("TXTSENHANOVA2", second);
        user.press("BTNOK");
    }
    bool change(const QString& current, const QString& wanted) {
        user.inForm("TFRMZUNOPUSUTROCASEN", [=, this] { type(current, wanted, wanted); });
        return ZUNOPUSU_TROCASENHA();
    }
    StartInstallation installation;
    TestUser user;
};

TEST_F(PasswordChange, RefusesWhatTheRulesForbid) {
    installation.change("ZUNOPINS", {{"NUMMINSEN", 4}, {"CONTSENHA", "L"}});
    const struct {
        const char *current, *first, *second, *reason;
    } cases[] = {
        {"", "NOVA1", "NOVA1", "SENHA ATUAL NÃO FOI INFORMADA"},
        {"ERRADA", "NOVA1", "NOVA1", "SENHA ATUAL INFORMADA NÃO CONFERE"},
        {"QWMRTEK47", "NOVA1", "NOVA1", "SENHA ATUAL INFORMADA NÃO CONFERE"},
        {"SEGREDO", "  ", "  ", "NOVA SENHA (1) NÃO FOI INFORMADA"},
        {"SEGREDO", "NO VA1", "NO VA1", "ESPACOS EM BRANCO"},
        {"SEGREDO", "N1€Ω", "N1€Ω", "SÓ PODE CONTER LETRAS"},
        {"SEGREDO", "N1", "N1", "Tamanho mínimo definido: 4"},
        {"SEGREDO", "segredo", "segredo", "IGUAL A SENHA ATUAL"},
        {"SEGREDO", "NOVA1", "", "NÃO FOI REDIGITADA"},
        {"SEGREDO", "NOVA1", "nova1", "REDIGITAÇÃO NÃO BATE"},
        {"SEGREDO", "NOVA", "NOVA", "LETRAS E NÚMEROS"},
        {"SEGREDO", "12345", "12345", "LETRAS E NÚMEROS"},
    };
    user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
        for (const auto& c : cases) {
            user.answer(c.reason);
            type(c.current, c.first, c.second);
        }
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(ZUNOPUSU_TROCASENHA());
    EXPECT_TRUE(change("segredo", "ção!~(1)"));
    installation.open({"ZUNOPUSU"});
    EXPECT_EQ(ZUNOPUSU_SENHA(), "ÇÃO!~(1)");
}

TEST_F(PasswordChange, EarlierPasswordsDoNotComeBack) {
    installation.change("ZUNOPINS", {{"NUMSENREP", 1}});
    EXPECT_TRUE(change("SEGREDO", "ANTIGA"));
    EXPECT_TRUE(change("ANTIGA", "SEGREDO"));
    user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
        user.answer("JÁ FOI UTILIZADA RECENTEMENTE");
        type("SEGREDO", "ANTIGA", "ANTIGA");
        user.press("BTNCANCELA");
    });
    EXPECT_FALSE(ZUNOPUSU_TROCASENHA());

    installation.change("ZUNOPINS", {{"NUMSENREP", 3}});
    EXPECT_TRUE(change("SEGREDO", "PRIMEIRA"));
    EXPECT_TRUE(change("PRIMEIRA", "SEGUNDA"));
    EXPECT_TRUE(change("SEGUNDA", "TERCEIRA"));
    EXPECT_TRUE(change("TERCEIRA", "QUARTA"));
    user.inForm("TFRMZUNOPUSUTROCASEN", [&] {
        user.answer("JÁ FOI UTILIZADA RECENTEMENTE");
        type("QUARTA", "SEGUNDA", "SEGUNDA");
        user.answer("JÁ FOI UTILIZADA RECENTEMENTE");
        type("QUARTA", "PRIMEIRA", "PRIMEIRA");
        type("QUARTA", "SEGREDO", "SEGREDO");
    });
    EXPECT_TRUE(ZUNOPUSU_TROCASENHA());
    EXPECT_EQ(installation.count("ZUNOULOG"), 7);
}

}  // namespace
