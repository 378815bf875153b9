// What two stations do to each other on the same tables.
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "platform/tables/change_group.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

namespace {

using Station = Installation::Station;

Table& banks = DMCONTAS.TBCONTABAN;

TEST(Stations, ExclusiveOpeningsAreRefused) {
    Installation company({"CONTABAN"});
    TestUser user;
    Station other([](Station& station) {
        ASSERT_TRUE(banks.open());
        station.stay();
    });
    EXPECT_FALSE(ABRE_COM_INDICE(banks, OpenMode::Exclusive, msgSEM_MENSAGEM));
    EXPECT_TRUE(znGERAL.ARQUIVOSOK);
    user.answer("ARQUIVO SOLICITADO ESTÁ EM USO NA REDE. PRECISA SER EXCLUSIVO.");
    EXPECT_FALSE(ABRE_COM_INDICE(banks, OpenMode::Exclusive));
    EXPECT_TRUE(ABRE_COM_INDICE(banks, OpenMode::Shared));
    banks.close();
    other.leave();
}

// Also when the clean-up of another station has the log: neither the function nor the openings after it.
TEST(Stations, AHeldUsageLogStopsNobody) {
    Installation company({"CONTABAN"});
    TestUser user;
    company.logIn("MARIA");
    Station other([](Station& station) {
        ASSERT_TRUE(DMARQUIVOS.TBZUNOPLOG.open(OpenMode::Exclusive, IndexUse::Ignore));
        station.stay();
    });
    user.answer("ARQUIVO ESTÁ EM USO NA REDE DE MODO EXCLUSIVO");
    EXPECT_TRUE(USUACESSO(6));
    EXPECT_FALSE(znGERAL.ARQUIVOSOK);
}

class HeldRecord : public testing::Test {
  protected:
    HeldRecord() {
        company.add("CONTABAN", {{"BANCO", "237"}, {"NOMEBAN", "BRADESCO"}});
        KPAUSAdoLOCK_REG = 10;
    }
    ~HeldRecord() override { KPAUSAdoLOCK_REG = 1000; }

    Installation company{{"CONTABAN"}};
    TestUser user;
};

TEST_F(HeldRecord, IsGotWithoutAMessageWhenTheOtherOneIsDone) {
    KPAUSAdoLOCK_REG = 1000;
    Station other([](Station& station) {
        ASSERT_TRUE(banks.open() && banks.edit());
        station.ready();
        usleep(50'000);
        banks.set("NOMEBAN", "DO OUTRO");
        banks.post();
    });
    company.open();
    ASSERT_TRUE(LOCK_REG(banks));
    EXPECT_EQ(banks.text("NOMEBAN"), "DO OUTRO");
}

TEST_F(HeldRecord, LeavesTheDecisionToTheUserWhenItStaysHeld) {
    Station other([](Station& station) {
        ASSERT_TRUE(banks.open() && banks.edit());
        station.stay();
    });
    company.open();
    user.answer("Registro: 1 de 1", "Sim");
    user.answer("nada será gravado", "Não");
    EXPECT_FALSE(LOCK_REG(banks));
    EXPECT_FALSE(banks.isEditing());
    EXPECT_EQ(KTBERROLOG.newestFirst().value(0), "Erro no LOCK_REG: CONTABAN.DBF");
}

TEST_F(HeldRecord, IsSpokenOfOnlyAfterAGroupThatHoldsOthersUp) {
    Station other([](Station& station) {
        ASSERT_TRUE(banks.open() && banks.edit());
        station.stay();
    });
    company.open();
    ChangeGroup group;
    banks.append();
    banks.set("BANCO", "341");
    EXPECT_EQ(seekAndLock(banks, {"237"}), Sought::Refused);
    EXPECT_TRUE(user.messages().isEmpty());
    user.answer("A gravação não foi feita");
}

TEST_F(HeldRecord, IsSoughtAgainWhenItGoesDuringTheWait) {
    KPAUSAdoLOCK_REG = 1000;
    company.open();
    Station other([](Station& station) {
        Table own(banks.path());
        ASSERT_TRUE(own.open());
        ChangeGroup group;
        ASSERT_TRUE(own.remove());
        station.ready();
        usleep(100'000);
        group.commit();
    });
    EXPECT_EQ(seekAndLock(banks, {"237"}), Sought::Missing);
    user.answer("FOI EXCLUÍDO OU ALTERADO");
    EXPECT_FALSE(LOCK_REG(banks));
}

}  // namespace
