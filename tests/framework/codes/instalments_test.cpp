#include "framework/codes/instalments.h"

#include <QComboBox>

#include "framework/codes/periodicity.h"

using namespace TtrataPERIODICIDADES;

namespace {

TEST(Periodicity, comboBoxFollowsTheNumbers) {
    EXPECT_EQ(TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, "Q"), "Q - Não Identificado");
    EXPECT_EQ(TRPERIODICIDADES(periodoCODIGOtoTEXTOCOMPLETO, "-"), "Não se aplica");
    EXPECT_EQ(TRPERIODICIDADES(periodoCODIGOtoNUMERICO, "Z"), 10);
    EXPECT_EQ(TRPERIODICIDADES(periodoNUMERICOtoCODIGO, {}, 11), "-");

    QComboBox box;
    PREPARA_COMBOBOXdePERIODICIDADES(box, "V");
    EXPECT_EQ(box.currentText(), "Anual");
    PREPARA_COMBOBOXdePERIODICIDADES(box, "");
    EXPECT_EQ(box.currentText(), u"Não se aplica");
    EXPECT_EQ(box.count(), 11);
}

TEST(Instalments, totalLeavesOutExcludedOnes) {
    TmanTBPARCELAS table;
    for (const double value : {100.0, 50.0, 0.1, 0.2}) {
        table.KTBPARCELASdePAGTOS(table.PARCELA_PREPITEM()).P01_VALTITCZ = value;
    }
    table.KTBPARCELASdePAGTOS(2).P01_FLAGALT = fmEXCLUSAO;
    table.TOTALIZA_PARCELAS();
    EXPECT_EQ(table.manTOTVALPAR, 100.3);

    int row = 9;
    EXPECT_FALSE(table.PESQUISA_PARCELAnaTABELA(0, row));
    EXPECT_EQ(row, 0);
    EXPECT_TRUE(table.PESQUISA_PARCELAnaTABELA(4, row));
    EXPECT_EQ(row, 4);
}

TEST(Instalments, fullTableRefusesAnotherOne) {
    TmanTBPARCELAS table;
    for (int i = 1; i <= 60; ++i) EXPECT_EQ(table.PARCELA_PREPITEM(), i);
    EXPECT_EQ(table.PARCELA_PREPITEM(), 0);
    EXPECT_EQ(table.manTOTPARITENS(), 60);
}

TEST(Instalments, sharesStandOnceForEachCode) {
    TmanTBPARCELAS table;
    const int number = table.PARCELA_PREPITEM();
    EXPECT_EQ(table.PESQUISA_APROPRIACAO_NA_PARCELA(number, "001"), 0);
    EXPECT_EQ(table.PESQUISA_APROPRIACAO_NA_PARCELA(number, "002"), 1);
    EXPECT_EQ(table.PESQUISA_APROPRIACAO_NA_PARCELA(number, "001"), 0);
    EXPECT_EQ(table.PESQUISA_PROJETO_NA_PARCELA(number, "001"), 0);
    EXPECT_EQ(table.KTBPARCELASdePAGTOS(number).P01_KTBRATEIOdeAPROPRIACAO.size(), 2);
}

}  // namespace
