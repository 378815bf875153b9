#include "framework/codes/fiscal/tax_situations.h"

namespace {

TEST(TaxSituations, lookUpsTakeWholeCodesOnly) {
    TmanCST_IPI ipi;
    EXPECT_TRUE(ipi.CST_IPI_DBSEEK("02", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_EQ(ipi.KINDCSTIPI, 3);
    EXPECT_TRUE(ipi.CST_IPI_DBSEEK("", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(ipi.CST_IPI_DBSEEK("", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_EQ(KMENS_GERAL, u"CÓDIGO DA CST DO IPI NÃO FOI INFORMADO.");
    EXPECT_FALSE(ipi.CST_IPI_DBSEEK("1", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_EQ(KMENS_GERAL, u"CÓDIGO DA CST DO IPI INEXISTENTE NA TABELA DE CÓDIGOS DE CST VÁLIDOS: 1");

    EXPECT_EQ(ipi.CST_IPI_TRADUZ_CODIGO("49", 5), "99");
    EXPECT_EQ(ipi.CST_IPI_TRADUZ_CODIGO("48", 5), "");
    EXPECT_EQ(ipi.CST_IPI_PESQNOME("02", sdaCOM_CODIGO), "02 - Entrada Isenta - Isento");
    EXPECT_EQ(ipi.CST_IPI_PESQNOME("", sdaCOM_CODIGO), u"<== Não informado");
    EXPECT_EQ(ipi.CODENQ_IPI_PESQNOME("150", sdaSEM_CODIGO), u"Com Suspensão de IPI: de 101 a 199");
    EXPECT_EQ(ipi.CODENQ_IPI_PESQNOME("999", sdaCOM_CODIGO), u"999 - 999 - CÓDIGO INEXISTENTE");
    EXPECT_EQ(ipi.CODENQ_IPI_PESQNOME("", sdaCOM_CODIGO), u"<== Não informado");
}

TEST(TaxSituations, codesMustFitTheDirectionOfTheDocument) {
    TmanCST_IPI ipi;
    EXPECT_TRUE(ipi.CST_IPI_VALIDA_ENTRADAouSAIDA("5.102", "50"));
    EXPECT_TRUE(ipi.CST_IPI_VALIDA_ENTRADAouSAIDA("", "00"));
    EXPECT_FALSE(ipi.CST_IPI_VALIDA_ENTRADAouSAIDA("5.102", "00"));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Informado: S - 00"));

    TmanCST_PISCOFINS pisCofins;
    EXPECT_TRUE(pisCofins.CST_PC_VALIDA_ENTRADAouSAIDA("E", "50"));
    EXPECT_FALSE(pisCofins.CST_PC_VALIDA_ENTRADAouSAIDA("S", "50"));
    EXPECT_TRUE(pisCofins.BC_PC_VALIDA_CODIGOdeCREDITO("01", "1.102"));
    EXPECT_FALSE(pisCofins.BC_PC_VALIDA_CODIGOdeCREDITO("01", "1.101"));
    EXPECT_TRUE(pisCofins.BC_PC_VALIDA_CODIGOdeCREDITO("04", "1.101"));
    EXPECT_TRUE(pisCofins.BC_PC_DBSEEK("18", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_FALSE(pisCofins.BC_PC_DBSEEK("1", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
}

TEST(TaxSituations, pisCofinsTaxationDependsOnTheRate) {
    const TmanCST_PISCOFINS pisCofins;
    EXPECT_EQ(pisCofins.CST_PC_TIPOdaTRIBUTACAO("05", 1.65), "Tributado");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdaTRIBUTACAO("05", 0), "Isento");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdaTRIBUTACAO("05", -1), "Depende(*)");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdaTRIBUTACAO("06", 1.65), "Isento");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdeALIQUOTA("03", "P"), "V");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdeALIQUOTA("99", "P"), "P");
    EXPECT_EQ(pisCofins.CST_PC_TIPOdeALIQUOTA("06", "P"), "N");
}

}  // namespace
