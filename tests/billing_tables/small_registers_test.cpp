#include "billing_tables/billing_parameters.h"
#include "billing_tables/budget_projects.h"
#include "billing_tables/form_authorisations.h"
#include "billing_tables/job_positions.h"
#include "billing_tables/projects.h"
#include "billing_tables/trade_bill_layout.h"
#include "framework/state/state.h"
#include "support/register_test.h"

namespace {

struct SmallRegisters : RegisterTest {
    SmallRegisters() : RegisterTest({"FATURINS", "ZUNOPLOG"}) {}
};

TEST_F(SmallRegisters, BillingParametersKeepTheirPlaces) {
    company.open();
    ASSERT_TRUE(GRAVAFLAG(flg76EMPDETSEMP, "S"));
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("FLAG_FAT"), QString(75, ' ') + "S");
    ASSERT_TRUE(GRAVAFLAG(flg57a58NUMDIASPEN, "5"));
    ASSERT_TRUE(GRAVAFLAG(flg54a56CODHISEMP2, "1234"));
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("FLAG_FAT").mid(53, 6), "1235  ");
}

TEST_F(SmallRegisters, TradeBillLayout) {
    expectForm("TFRMFATURLAYDUPINCALT",
               {{{}, "No. DE LINHAS ENTRE AS DUPLICATAS NÃO FOI INFORMADO."},
                {{{"CHKDUPAVULSA", ""}, {"TXTPULINIDUP", "3"}, {"TXTTAMNATXX", "41"}}, "[40]"},
                {{{"TXTTAMNATXX", "40"}, {"tab", "Valor por Extenso"}, {"TXTTAMLIN55", "81"}}, "[80]"},
                {{{"TXTTAMLIN55", "37"}}, "[38]"},
                {{{"TXTTAMLIN55", "80"},
                  {"tab", "Faturamento"},
                  {"TXTCOLVAL03", "5"},
                  {"tab", "Destinatário"},
                  {"CHKTEMCLI_N", ""},
                  {"tab", "Geral"}}}});
    FATURLAY_DUPINCALT();
    company.open();
    EXPECT_EQ(DMARQUIVOS.TBARQINS.text("LAYDUPINS"), QString(" 0 0 5 0 040 0 0 01").leftJustified(30) +
                                                         QString(" 0 080 0").leftJustified(20) +
                                                         " 0 0 0 0 0 0 0S 0");
    EXPECT_EQ(ABREFLAG(flg17a18PULINIDUP), "03");
    TdupLAYOUT layout;
    layout.LAY_DUPPREPVARIAVEIS();
    EXPECT_EQ(layout.FAT_05a06COLVAL03, 5);
    EXPECT_TRUE(layout.GER_ISDUPAVULSA && layout.DES_65ISTEMCLI_N);
}

TEST_F(SmallRegisters, AuthorisationOfForms) {
    company.create({"LIVROAID", "CONTAFOR"});
    maintain(
        LIVROAID, "BTNNOVO", "TFRMLIVROAIDINCALT",
        {{{{"TXTCODIGOAID", "1"}, {"TXTNUMAUTAID", "4711"}, {"TXTPERAUTAID", "132024"}},
          "PERÍODO DA AUTORIZAÇÃO INVÁLIDO."},
         {{{"TXTPERAUTAID", "122024"}, {"TXTFORINIAID", "1"}, {"TXTFORFINAID", "1"}}, "DEVERÁ SER MAIOR"},
         {{{"TXTFORFINAID", "500"}}, "NÚMERO DE VIAS"},
         {{{"TXTNUMVIAAID", "4"}}, "MODELO DO DOCUMENTO FISCAL NÃO FOI INFORMADO."},
         {{{"TXTESPECIEAID", "M55"}, {"TXTSERIEAID", "1"}, {"TXTVALCOMAID", "150,75"}}}});
    display(LIVROAID, "TFRMLIVROAIDINCALT", [&] { EXPECT_EQ(user.text("TXTVALCOMAID"), "150,75"); });
}

TEST_F(SmallRegisters, Projects) {
    company.create({"CONTAPRJ", "CONTACLI", "CONTARFI"});
    maintain(CONTAPRJ, "BTNNOVO", "TFRMCONTAPRJINCALT",
             {{{{"TXTCODIGOPRJ", "RATEIO"}, {"TXTNOMEPRJ", "OBRA NOVA"}}, "USO EXCLUSIVO DO SISTEMA"},
              {{{"TXTCODIGOPRJ", "OBRA"}}}});
    EXPECT_TRUE(listing(CONTAPRJ).contains("OBRA        OBRA NOVA"));
    company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"CODPRJCLI", "OBRA"}});
    company.add("CONTARFI", {{"CODIGORFI", "F1"}, {"REFERFI", "ENT-101"}, {"CODPRJRFI", "OBRA"}});
    remove(CONTAPRJ, {{"Cliente: C1", "OK"}, {"Compromisso: F1 / ENT-101", "OK"}});
    company.open();
    EXPECT_TRUE(CONTAPRJ_DBSEEK("RATEIO", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_FALSE(CONTAPRJ_DBSEEK("OUTRA", msgSEM_MENSAGEM, tpinfOPCIONAL));
}

TEST_F(SmallRegisters, BudgetProjectIsChosenAndGoesBackToAPhase) {
    company.create({"ORCAMPRO"});
    company.add("ORCAMPRO", {{"CODPROJPRO", "P1"}, {"NOMEPRO", "LOJA"}, {"FASEPRJ", "4"}});
    const OpenTables tables(ORCAMPRO.table);
    user.inForm("TFRMZNESCOLHA", [&] { user.press("BTNOK"); });
    EXPECT_EQ(ESCOLHAdeCODIGOdoPROJETO(), "P1");
    const auto phaseAfter = [](const QString& project) {
        EXPECT_TRUE(PRJ_ATUFASEPRJ(project, "1") && ORCAMPRO.seek({"P1"}));
        return ORCAMPRO_TRFASEPRJ(ORCAMPRO.table.text("FASEPRJ"));
    };
    EXPECT_EQ(phaseAfter(""), "Cálculo do Orcamento");
    EXPECT_EQ(phaseAfter("P2"), "Cálculo do Orcamento");
    EXPECT_EQ(phaseAfter("P1"), "Manutenção da Tabela de Atividades");
    EXPECT_EQ(ORCAMPRO_TRMERCADO(trgerCODIGOtoNUMERICO, "X").toInt(), 3);
}

TEST_F(SmallRegisters, JobPositionNamesEachOfItsUses) {
    company.create({"FATURCAR", "CONTASER", "FATURVEN"});
    company.add("FATURCAR", {{"CODIGOCAR", "VIGIA"}, {"DEPTOCAR", "PORTARIA"}});
    company.add("CONTASER", {{"CODCLICON", "C1"}, {"CODSERCON", "S1"}, {"CODCARSER", "VIGIA"}});
    company.add("FATURVEN", {{"CODIGOVEN", "JOSE"}, {"CODCARVEN", "VIGIA"}});
    remove(FATURCAR, {{"Cliente/Serviço: C1 / S1", "OK"}, {"Colaborador: JOSE", "OK"}});
    const QString text = listing(FATURCAR);
    EXPECT_TRUE(text.contains("Departamento: PORTARIA"));
    EXPECT_FALSE(text.contains("Descrição..."));
}

}  // namespace
