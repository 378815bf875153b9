#include "fiscal_books/accounting/entries/integration_file.h"

#include <gtest/gtest.h>

#include "fiscal_books/accounting/entries/entries.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "support/accounting.h"
#include "support/listings.h"
#include "support/ui/security_password.h"
#include "support/ui/test_user.h"

namespace {

constexpr auto rows = Accounting::rows;

struct IntegrationFile : testing::Test {
    void agreeToClearing(const char* password) {
        znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
        user.answer("Total de Lançamentos no arquivo", "Sim");
        typeSecurityPassword(user, password);
    }

    Installation company{{"FATURINS", "FATURPED", "FATURHPE"}};
    Accounting accounting{company};
    TestUser user;
    const QDate day{2026, 3, 5};
};

TEST_F(IntegrationFile, TheListingTotalsTheSidesAndPointsAtWhatIsWrong) {
    for (const auto& [date, sides] : {std::pair("261231", "2"), {"270101", "D"}, {"260101", "N"}}) {
        company.add("CONTBINT", {{"CHAVELAN", "  12 27"},
                                 {"DATALAN", date},
                                 {"TIPLANCON", sides},
                                 {"CONTAD", Accounting::customers},
                                 {"VALORLAN", 100},
                                 {"HISTLAN", "VENDA NF 1"},
                                 {"TOTHIST", 2}});
    }
    company.add("CONTBH00",
                {{"MESH00", "2612"}, {"CHAVEH00", "  12 27"}, {"NUMHIST", 2}, {"HISTH00", "DE ACME"}});
    const QStringList lines = printed(user, CONTBINT_LISTA, "integration_file");
    EXPECT_EQ(lines.filter("FORA DO PERÍODO").size(), 1);
    EXPECT_EQ(lines.filter("SEM A CLASSIFICAÇÃO").size(), 1);
    EXPECT_EQ(lines.filter("DE ACME").value(0).indexOf("DE ACME"),
              lines.filter("31/12/2026").last().indexOf("VENDA"));
    EXPECT_EQ(lines.filter("No. de").value(0).simplified(),
              "No. de Lançtos: 3 Total de Débitos: 200,00 Total de Créditos: 100,00 Diferença: 100,00");
}

TEST_F(IntegrationFile, ClearingNeedsTheUsersPassword) {
    company.add("CONTBINT", {{"CHAVELAN", "   1  1"}});
    agreeToClearing("OUTRA");
    user.answer("NÃO CONFERE");
    EXPECT_FALSE(ITC_LIMPAINTEGRACAO(oriMENU_PRINCIPAL));
    agreeToClearing("SEGREDO");
    user.answer("Limpeza concluída");
    EXPECT_TRUE(ITC_LIMPAINTEGRACAO(oriMENU_PRINCIPAL));
    user.answer("JÁ ESTÁ VAZIO");
    EXPECT_TRUE(ITC_LIMPAINTEGRACAO(oriMENU_PRINCIPAL));
}

TEST_F(IntegrationFile, AnAccountThatWasMissingIsTheOneOfToday) {
    company.create({"CONTACLI"});
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}});
    accounting.addEventLine("VENDA", "ICMOP", "CLIE", "RECE", "ICMS", true);  // the user has left them out
    for (int order = 1; order <= 3; ++order) {
        company.add("FATURPED", {{"NUMEROPED", order}, {"CODCLIPED", "C1"}, {"CODEVEPED", "VENDA"}});
        TznlogCONTABIL set(lanFATURAMENTO);
        set.CODIGOdoEVENTO_CONTABIL = "VENDA";
        set.CHAVESIST = CHAVEdoPEDIDO(order);
        set.ORIGEMLACTO = orilctLEITURA_ARQUIVO;
        set.INF_VALORLAN(valOPERA) = set.INF_VALORLAN(valICMOP) = 100;
        const auto save = [&] {
            return set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() && set.LLAN_CONTBLOG_GRAVA();
        };
        ASSERT_TRUE(save());
        if (order == 1) ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(order, day, "1"));
        if (order == 1) accounting.takeEntries();
        company.change("CONTACLI", {{"CONTACTB", Accounting::customers}});
        set.KCONTAdefaultCLIENTE = Accounting::customers;
        if (order == 3) ASSERT_TRUE(save());
        company.change("CONTACLI", {{"CONTACTB", order == 3 ? Accounting::taxesDue : ""}});
        if (order == 2) company.change("CONTACLI", {{"CONTACTB", Accounting::customers}});
        ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(order, day, "1"));
        company.change("CONTACLI", {{"CONTACTB", ""}});
    }
    const QString both = QString(Accounting::customers) + "|" + Accounting::sales;
    EXPECT_EQ(rows("CONTBL03", {"CONTAD", "CONTAC"}), (QStringList{"|", QString("|") + Accounting::sales}));
    EXPECT_EQ(rows("CONTBINT", {"CONTAD", "CONTAC"}), (QStringList{"|", both, "|", both}));
}

TEST_F(IntegrationFile, NobodyHasLeftOutAnAccountInAnOrderOfAContract) {
    company.create({"CONTACLI"});
    company.change("CONTAINS", {{"CONTASINS", QString(40, ' ') + Accounting::sales}});
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}});
    accounting.addEventLine("CONTRATO", "OPERA", "CLIE", "RECE", "CONTRATO", true);
    company.add("FATURPED",
                {{"NUMEROPED", 1}, {"CODCLIPED", "C1"}, {"CODEVEPED", "CONTRATO"}, {"ORIGEMPED", "T"}});
    TznlogCONTABIL set(lanFATURAMENTO);
    set.CODIGOdoEVENTO_CONTABIL = "CONTRATO";
    set.CHAVESIST = CHAVEdoPEDIDO(1);
    set.ORIGEMLACTO = orilctLEITURA_ARQUIVO;
    set.INF_VALORLAN(valOPERA) = 100;
    ASSERT_TRUE(set.LLAN_PREPARA_LANCAMENTOSparaLOG_INTEGRACAO() && set.LLAN_CONTBLOG_GRAVA());
    company.change("CONTACLI", {{"CONTACTB", Accounting::customers}});
    ASSERT_TRUE(CONTABILIZA_NOTA_EMITIDA(1, day, "1"));
    EXPECT_EQ(rows("CONTBINT", {"CONTAD", "CONTAC"}), QStringList{"1.01.02.001|3.01.01.001"});
}

}  // namespace
