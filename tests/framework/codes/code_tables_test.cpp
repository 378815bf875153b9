#include "framework/codes/code_tables.h"

using namespace TznADM;

namespace {

TEST(CodeTables, statesAreFoundByAnyOfTheirCodes) {
    EXPECT_EQ(TRESTADOS("SP", 1, 4), "35");
    EXPECT_EQ(TRESTADOS("35", 4, 1), "SP");
    EXPECT_EQ(TRESTADOS("SP", 1, 3), "26");
    EXPECT_EQ(vtINDTBESTADOS, 26);
    EXPECT_EQ(TRESTADOS("EX", 1, 4), "99");
    EXPECT_EQ(vtINDTBESTADOS, 0);

    EXPECT_TRUE(TBESTADOS_DBSEEK("", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_FALSE(TBESTADOS_DBSEEK("", msgSEM_MENSAGEM, tpinfOBRIGATORIO));
    EXPECT_EQ(KMENS_GERAL, u"SIGLA DO ESTADO NÃO FOI INFORMADO.");
    EXPECT_FALSE(TBESTADOS_DBSEEK("EX", msgSEM_MENSAGEM, tpinfOPCIONAL));
    EXPECT_EQ(KMENS_GERAL, u"SIGLA DO ESTADO INEXISTENTE NA TABELA DE ESTADOS VÁLIDOS: EX");
}

// What is easily lost in a table: values for unknown codes, the way back, directions without a value.
TEST(CodeTables, decodersAnswerKnownAndUnknownCodes) {
    const struct {
        const char* what;
        QVariant given, expected;
    } cases[] = {
        {"inactive", ADM_TRSITUATIxxx(trgerCODIGOtoNUMERICO, "N"), 1},
        {"not a situation", ADM_TRSITUATIxxx(trgerNUMERICOtoCODIGO, {}, 9), "A"},
        {"filter caption", ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, 1), "Situação: Inativos"},
        {"revenue", ADM_TRGRUPOxxx(trgrupoCODIGOtoNUMERICOTCC, "R"), 0},
        {"assets have no cost centre", ADM_TRGRUPOxxx(trgrupoCODIGOtoNUMERICOTCC, "A"), -1},
        {"no cost centre", ADM_TRGRUPOxxx(trgrupoNUMERICOTCCtoCODIGO, {}, -1), "N"},
        {"unknown group", ADM_TRGRUPOxxx(trgrupoCODIGOtoNUMERICOCTB, "?"), 6},
        {"side", ADM_TRTIPOLANxxx(trtplrecCODIGOtoNUMERICO, "X"), QVariant()},
        {"side", ADM_TRTIPOLANxxx(trtplrecCODIGOtoTEXTOCOMPLETO, "2"), "2 - Partida Dupla"},
        {"side", ADM_TRTIPOLANxxx(trtplrecCODIGOtoDEBouCRE, "X"), 1},
        {"cancelled", ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoCANCELADOSIMouNAO, "D"), "S"},
        {"unknown document", ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoTEXTOREDUZIDO, "Z"), "Inválido: Z"},
        {"unknown document", ADM_TRSITUAxxx(trsitnfCODIGOZUNOtoNUMERICO, "Z"), 0},
        {"issued", ADM_TRSITUAxxx(trsitnfNUMERICOtoCODIGOZUNO, {}, 0), "S"},
        {"company text", ADM_TRTIPOEMPSER(trgerCODIGOtoTEXTO, "1"), "1 - Modelo 51"},
        {"unknown IPI period", ADM_TRTIPOEMPIPI(saiipiCODIGOZUNOtoNUMERICO, "?"), 1},
        {"regular regime", ADM_TRTIPOEMPSIM(simnacCODIGOZUNOtoRGIMETRIBUTARIO, "N"), "3"},
        {"quarters", ADM_TRPERPRESUM(trperpreCODIGOZUNOtoPERIODOS, "T"), 4},
        {"no such direction", ADM_TRTDOCIMPxxx(trtpdocNUMERICOtoTEXTO, "1"), QVariant()},
        {"unknown direction", ADM_TRTIPONFxxx(trtipntCODIGOZUNOtoTEXTO, "Q"), "Q - Código Inválido"},
        {"both directions", ADM_TRTIPONFxxx(trtipntNUMERICOtoCODIGOZUNO, {}, 2), "ES"},
        {"text line", ADM_TRTIPHISTOPE(trgerCODIGOtoTEXTO, "K"), "PV: Carta correção"},
        {"no INSS regime", ADM_TRCOD_INC_TRIB_INSS(trregapuinssNUMEROtoCODIGO_SPED, {}, 0), "N"},
        {"cumulative", ADM_TRCOD_INC_TRIB_PISCOFINS(trregapuNUMEROtoCODIGO_DACON, {}, 1), "3"},
        {"both regimes", ADM_TRCOD_INC_TRIB_PISCOFINS(trregapuNUMEROtoCODIGO_DACON, {}, 2), "2"},
        {"rate by value", ADM_TRTIPxxxCPEM(tipaliqCODIGO_NFEMtoCODIGO_ZUNO, "5"), "V"},
        {"unknown rate", ADM_TRTIPxxxCPEM(tipaliqCODIGO_NFEMtoCODIGO_ZUNO, "0"), "V"},
        {"production", NFe_TRAMBNFeXEMP(trambzunoCODIGOZUNOtoNUMERICO, "P"), 2},
        {"no environment", NFe_TRAMBNFeXEMP(trambzunoCODIGOZUNOtoNUMERICO, ""), 0},
        {"authority", NFe_TRAMBNFeXEMP(trambzunoCODIGOSEFAZtoTEXTO, "1"), "Ambiente de: Produção"},
        {"CFOP", ADM_TRCODFISxxx(trcodfisCODFIStoTEXTO, "5.102"), "5 - SAÍDAS DENTRO DO ESTADO"},
        {"CFOP", ADM_TRCODFISxxx(trcodfisCODFIStoTEXTO, "4.101"), "4 - CÓDIGO INVÁLIDO"},
        {"CFOP", ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, "4.101"), "X"},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(row.given, row.expected) << row.what << ": " << row.given.toString().toStdString();
    }
}

TEST(CodeTables, listingsFilterBySituation) {
    EXPECT_TRUE(ADM_SELECIONA_ATIVOouINATIVO(0, "I"));
    EXPECT_FALSE(ADM_SELECIONA_ATIVOouINATIVO(0, "N"));
    EXPECT_TRUE(ADM_SELECIONA_ATIVOouINATIVO(1, "N"));
    EXPECT_TRUE(ADM_SELECIONA_ATIVOouINATIVO(2, "N"));
}

}  // namespace
