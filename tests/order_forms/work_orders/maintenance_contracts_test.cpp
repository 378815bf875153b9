#include "order_forms/work_orders/maintenance_contracts.h"

#include "order_forms/work_orders/equipment.h"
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

TEST_F(MaintenanceContractsTest, CorrectsTheMonthsThatItsEquipmentHasFromIt) {
    company.add("FATURCCM", {{"CODCONCCM", "K1"},
                             {"CODCLICCM", "C1"},
                             {"DATACCM", QDate(2026, 3, 1)},
                             {"INIVIGCCM", QDate(2026, 3, 1)},
                             {"PRZEMPCCM", 12}});
    const auto add = [&](const char* serial, const char* contract, int months) {
        company.add("FATUREQU", {{"NUMSEREQU", serial}, {"CODCONEQU", contract}, {"PRZEMPEQU", months}});
    };
    add("S1", "K1", 12);
    add("S2", "K1", 36);  // typed there
    add("S3", "K2", 12);
    maintain(FATURCCM, "BTNALTERA", "TFRMFATURCCMINCALT", {{{{"tab", "Garantia"}, {"TXTPRZEMPCCM", "24"}}}});
    const auto months = [&](const char* serial) { return stored(FATUREQU, {serial}, "PRZEMPEQU"); };
    EXPECT_EQ(months("S1") + " " + months("S2") + " " + months("S3"), "24 36 12");
}
