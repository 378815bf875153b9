#include <gtest/gtest.h>

#include "framework/codes/suite_codes.h"
#include "platform/ui/style.h"

TEST(SuiteCodes, DecodeBothWays) {
    EXPECT_EQ(TRSIMNAO("S", sdaCOM_CODIGO, trsnNAOASSUMENADA), "S - Sim");
    EXPECT_EQ(TRSIMNAO(" ", sdaSEM_CODIGO, trsnASSUME_NAO), "Não");
    EXPECT_EQ(TRSIMNAO("X", sdaCOM_CODIGO, trsnASSUME_NAO), "X - ***");
    EXPECT_EQ(OBR_TRFINANFExxx(notcmlCODIGOZUNOtoCODIGOSPED, "Q"), "2");
    EXPECT_EQ(OBR_TRFINANFExxx(notcmlCODIGOSPEDtoCODIGOZUNO, "4"), "D");
    EXPECT_EQ(OBR_TRFINANFExxx(notcmlCODIGOSPEDtoCODIGOZUNO, "7"), "S");
    EXPECT_EQ(OBR_TRCODPOSxxx(codposCODIGOZUNOtoSINTEGRA, "E"), "1");
    EXPECT_EQ(TRINDPRESxxx(trgerNUMERICOtoCODIGO, {}, 6), "9");
    for (const char* code : {"S", "N", "R"}) EXPECT_EQ(INTEGRACAOtoCODIGO(INTEGRACAOfromCODIGO(code)), code);
}

TEST(SuiteCodes, NameModesAndHidePasswords) {
    EXPECT_EQ(OBR_IDENTIFICAseINCLUSAOouALTERACAO(true), fmALTERACAO);
    EXPECT_EQ(OBR_IDENTIFICAseINCLUSAOouALTERACAO(false), fmINCLUSAO);
    EXPECT_EQ(OBR_TRTprgFUNCAO(prgSEM_MENSAGEM), "prgSEM_MENSAGEM");
    EXPECT_EQ(OBR_TRTprgFUNCAO(TprgFUNCAO(9)), "Não Identificado");
    EXPECT_EQ(APRESENTACAOdeSENHA("ação"), "****");
}

TEST(SuiteCodes, ColoursOfAmounts) {
    EXPECT_EQ(VALORES_QUALCOLOR(100, 0), colors::Blue);
    EXPECT_EQ(VALORES_QUALCOLOR(0, 100), colors::Red);
    EXPECT_EQ(VALORES_QUALCOLOR(100.001, 100.004), colors::Green);
}

TEST(SuiteCodes, SituationsOfPurchases) {
    EXPECT_EQ(TRSITUASOL(trgerCODIGOtoTEXTO, "L"), "Cancelada");
    EXPECT_EQ(SITUASOL_QUALCOLOR("L"), colors::Blue);
    EXPECT_EQ(SITUACTC_QUALCOLOR("R"), colors::Green);
    EXPECT_EQ(SITUACTC_QUALCOLOR(""), colors::Red);
}
