#include "order_forms/work_orders/maintenance_contracts.h"

#include "support/register_test.h"

struct MaintenanceContractsTest : RegisterTest {
    MaintenanceContractsTest() : RegisterTest({"FATURCCM", "FATUREQU", "CONTACLI", "CONTAFOR"}) {
        company.add("CONTACLI", {{"CODIGOCLI", "C1"}, {"RAZSOCCLI", "PADARIA"}});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"}});
    }
};

TEST_F(MaintenanceContractsTest, TakesOnlyWholeTerms) {
    maintain(FATURCCM, "BTNNOVO", "TFRMFATURCCMINCALT",
             {{{{"TXTCODCONCCM", "K1"}, {"TXTCODCLICCM", "C1"}}, "DATA DO CONTRATO NÃO FOI INFORMADA."},
              {{{"TXTDATACCM", "02032026"}}, "INICIO DA VIGÊNCIA DA GARANTIA NÃO FOI INFORMADA."},
              {{{"TXTINIVIGCCM", "01032026"}}, "NÃO PODE SER MAIOR QUE DATA DO INICIO"},
              {{{"TXTINIVIGCCM", "02032026"},
                {"RADTIPGRTCCM", "Balcão"},
                {"tab", "Garantia"},
                {"TXTNUMNFCCCM", "77"},
                {"TXTDTCOMPCCM", "01022026"}},
               "DADOS DA NOTA FISCAL DE COMPRA ESTÃO INCOMPLETOS."},
              {{{"TXTCODFORCCM", "F1"}, {"TXTNUMNFECCM", "78"}, {"TXTDTEMISCCM", "01022026"}},
               "DADOS DA EXTENSÃO ESTÃO INCOMPLETOS."},
              {{{"TXTPRZEXTCCM", "12"}}}});
    EXPECT_EQ(stored(FATURCCM, {"K1"}, "TIPGRTCCM") + stored(FATURCCM, {"K1"}, "FORGRTCCM"), "BO");
}

TEST_F(MaintenanceContractsTest, IsShownAsStoredAndStaysWhileEquipmentNeedsIt) {
    company.add("FATURCCM",
                {{"CODCONCCM", "K1"}, {"CODCLICCM", "C1"}, {"TIPGRTCCM", "X"}, {"FORGRTCCM", "N"}});
    display(FATURCCM, "TFRMFATURCCMINCALT", [&] {
        EXPECT_EQ(user.text("TXTTIPGRTCCM") + ", " + user.text("TXTFORGRTCCM"),
                  "TIPO INVÁLIDO, Não Definido");
    });
    company.add("FATUREQU", {{"NUMSEREQU", "S1"}, {"CODCONEQU", "K1"}});
    remove(FATURCCM, {{"EXISTEM EQUIPAMENTOS CADASTRADOS", "OK"}});
    company.change("FATUREQU", {{"CODCONEQU", ""}});
    remove(FATURCCM, {{"Confirma a exclusão do Contrato", "Sim"}});
    EXPECT_EQ(company.count("FATURCCM"), 0);
}
