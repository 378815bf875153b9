#include "startup/installation/status_pages.h"

#include <gmock/gmock.h>

#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "platform/ui/controls.h"
#include "support/installation.h"
#include "support/ui/test_user.h"

using testing::Contains;

class StatusPagesTest : public testing::Test {
  protected:
    Installation company{{"FATURINS", "ZUNOPINS", "EMPREINS", "CONTACLI", "CONTBL01", "LIVRON01"}};
    TestUser user;
};

TEST_F(StatusPagesTest, RecordsOfAllTables) {
    company.add(DMCTGERAL.TBCONTBLXX, {{"DATALAN", "260105"}});
    company.add("CONTACLI", {{"CODIGOCLI", "1"}});
    company.add(DMLIVROS.TBLIVRODOC, {{"DATCONTDOC", QDate(2025, 3, 10)}});
    const QString before = DMCTGERAL.TBCONTBLXX.path();
    const QStringList lines = PREPARA_NUMEROdeREGISTROS();
    EXPECT_THAT(lines, Contains("-01) Cadastro de Lançamentos Batidos do Mês 01/2026 ( Dbf / Oem ): 1"));
    EXPECT_THAT(lines, Contains("-12) Cadastro de Lançamentos Batidos do Mês: Não localizado"));
    EXPECT_THAT(lines, Contains(testing::ResultOf(
                           [](const QString& line) { return line.contains(" 03/2025 ( "); }, true)));
    EXPECT_THAT(lines, Contains("Cadastro de Clientes ( Dbf / Oem ): 1"));
    EXPECT_EQ(DMCTGERAL.TBCONTBLXX.path(), before);

    const Installation::Station other([](Installation::Station& station) {
        Table customers(DMCONTAS.TBCONTACLI.path());
        ASSERT_TRUE(customers.open(OpenMode::Exclusive));
        station.ready();
        station.stay();
    });
    EXPECT_THAT(PREPARA_NUMEROdeREGISTROS(), Contains("Cadastro de Clientes: Em uso no momento"));
    EXPECT_THAT(PREPARA_DIRETORIOSdosARQUIVOS(),
                Contains("Cadastro de Clientes: C:\\DADOS\\EMP01\\CONTACLI.DBF (tag: 3)"));
}

TEST_F(StatusPagesTest, EachPageIsFilledWhenItIsLookedAt) {
    company.change("EMPREINS", {{"MODNFNEMP", "M55"},
                                {"SERNFNEMP", "1"},
                                {"NUMNFNEMP", 41},
                                {"CGCINS", "11222333000181"},
                                {"ENDEREINS", "RUA DAS FLORES"},
                                {"CIDADEINS", "CAMPINAS"},
                                {"ESTADOINS", "SP"}});
    ASSERT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("CONEXAO", "MS_PASSWORD", "SEGREDO"));
    ASSERT_TRUE(TiniTRATA(iniZUNOINST).GRAVACAO_INI("SITE", "ENDERECO", "http://127.0.0.1:9/"));
    znGERAL.IS_I_ESTOQUE = true;

    user.inForm("TFRMINSSTATUS", [&] {
        QStringList texts;
        for (const char* tab :
             {"Geral", "Registros", "Diretórios", "Empresa", "Integração", "Banco Dados", "Diversos"}) {
            user.showTab(tab);
            user.picture("status_" + QString::number(texts.size()));
            texts << tab;
        }
        for (const QLabel* label : user.findWidget("LBLINTERNET").window()->findChildren<QLabel*>())
            texts << label->text();
        EXPECT_THAT(texts, Contains("M55 / 1 / 42"));
        EXPECT_FALSE(texts.join(' ').contains("SEGREDO"));
        user.press("BTNSAIDA");
    });
    INS_STATUS();
}
