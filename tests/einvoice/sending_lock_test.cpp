// Who may send NF-e, with another station on the same tables.
#include "einvoice/nfe/sending_lock.h"

#include "framework/state/state.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

Table& installation = DMARQUIVOS.TBARQINS;

class NfeSending : public testing::Test {
  protected:
    NfeSending() {
        company.logIn("MARIA");
        company.open({"FATURINS"});
    }

    static void sendAsJoao() {
        znGERAL.CODIGOUSU = "JOAO";
        ASSERT_TRUE(installation.open());
        ASSERT_TRUE(NFeM_VERIFICAseLIBERADOparaREMESSA());
    }

    Installation company{{"FATURINS"}};
    TestUser user;
};

TEST_F(NfeSending, IsForOneStationAtATime) {
    Installation::Station other([](Installation::Station& station) {
        sendAsJoao();
        station.stay();
        NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
    });
    user.answer("Usuário que está enviando: JOAO");
    EXPECT_FALSE(NFeM_VERIFICAseLIBERADOparaREMESSA());
    // Nobody can take it from the one who is at work.
    user.answer("Usuário que está enviando: JOAO");
    NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
}

TEST_F(NfeSending, EndsWithTheStationThatDies) {
    {
        const Installation::Station other(
            [](Installation::Station& station) { sendAsJoao(), station.ready(); });
    }
    ASSERT_EQ(installation.text("SITEMINFE"), "S");
    EXPECT_TRUE(NFeM_VERIFICAseLIBERADOparaREMESSA());
    EXPECT_EQ(installation.text("USUEMINFE"), "MARIA");
    NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
    EXPECT_EQ(installation.text("SITEMINFE") + installation.text("USUEMINFE"), "N");
}

TEST_F(NfeSending, LeavesAMarkThatTheMenuTakesAway) {
    company.change(installation, {{"SITEMINFE", "S"}, {"USUEMINFE", "JOAO"}});
    for (const QString answer : {"Não", "Sim"}) {
        user.answer("Usuário registrado como emitindo: JOAO", answer);
        if (answer == "Sim") user.answer("Sistema liberado");
        NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
        ASSERT_TRUE(installation.open());
        EXPECT_EQ(installation.text("SITEMINFE"), answer == "Sim" ? "N" : "S");
    }
    user.answer("NÃO TEM NENHUM USUÁRIO REMETENDO");
    NFeM_SOLICITA_LIBERACAOparaREMESSAdeNOTAS_FISCAIS();
}

}  // namespace
