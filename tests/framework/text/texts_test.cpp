#include "framework/text/texts.h"

#include <gtest/gtest.h>

#include "framework/text/conversions.h"
#include "framework/text/sequential_key.h"
#include "framework/text/text_lists.h"

TEST(Texts, FitWidths) {
    EXPECT_EQ(STR_AJUSTA(" ABC ", 5, ladoDIREITO, ladoAMBOS_OS_LADOS, contNAO_TEM_TRATAMENTO), "  ABC");
    EXPECT_EQ(STR_AJUSTA("ABCDEF", 5, ladoDIREITO, ladoAMBOS_OS_LADOS, contNAO_TEM_TRATAMENTO), "BCDEF");
    EXPECT_EQ(STR_AJUSTA("ABCDEF", 5, ladoESQUERDO, ladoAMBOS_OS_LADOS, contNAO_TEM_TRATAMENTO), "ABCDE");
    EXPECT_EQ(STR_AJUSTA(" AB ", 5, ladoESQUERDO, ladoDIREITO, contNAO_TEM_TRATAMENTO), " AB  ");
    EXPECT_EQ(STR_AJUSTA(" / ", 7, ladoDIREITO, ladoAMBOS_OS_LADOS, contCOMPLEMENTO_PADRAO), "  -----");
    EXPECT_EQ(STR_AJUSTA("  ", 7, ladoDIREITO, ladoAMBOS_OS_LADOS, contRETORNA_VAZIO), "");
    EXPECT_EQ(OBR_CENTRALIZA("AB", 5), " AB  ");
    EXPECT_EQ(SUBSTRF("ABCDEF", 5, 4), "EF  ");
    EXPECT_EQ(SUBSTRV("AB DEF", 1, 3), "AB");
}

TEST(Texts, JoinAndReplace) {
    EXPECT_EQ(JUNCAOdeSTRINGS(" A ", "B", ", "), "A, B");
    EXPECT_EQ(JUNCAOdeSTRINGS(" ", "B", ", "), "B");
    EXPECT_EQ(POS_RIGHT("-", "1-2-3"), 4);
    EXPECT_EQ(POS_RIGHT("/", "1-2-3"), 0);
    EXPECT_EQ(STUFF_COMPLEMENTA("PAGO % EM %", "10", "%", 6), "PAGO 1");
    EXPECT_EQ(STUFF_BASICO("ABCDE", "xy", 2, 3), "AxyE");
    EXPECT_EQ(STUFF_BASICO("ABCDE", "", 2, 2), "ABE");
    EXPECT_EQ(STUFF_BASICO("ABCDE", "xy", 2, 0), "ABxyCDE");
}

TEST(Texts, Clean) {
    EXPECT_EQ(SIS_CHRLIMPA("12.345-6", 8, chrSO_PRINCIPAL), "00012345");
    EXPECT_EQ(SIS_CHRLIMPA("12.345-6", 0, chrSO_DAC), "6");
    EXPECT_EQ(SIS_CHRLIMPA("12.345", 0, chrSO_DAC), "");
    EXPECT_EQ(SIS_CHRLIMPA("12.345", 3, chrSO_PRINCIPAL), "345");
    EXPECT_EQ(SIS_TIRANUMERO("1.250 FUNDOS 12", ladoESQUERDO, 0), "1250");
    EXPECT_EQ(SIS_TIRANUMERO("RUA 12.50", ladoDIREITO, 6), "001250");
    EXPECT_EQ(CAMPOEDITADOtoINTEIRO(" 1.234 "), 1234);
    EXPECT_EQ(SUBSTITUI_CARACTERES_ESPECIAIS("Pão & Açúcar d'Ávila 1ª €"), "Pao e Acucar d\"Avila 1. .");
    EXPECT_EQ(OBR_STRINGLIMPA("São Paulo"), "SAOPAULO");
    EXPECT_TRUE(VERIFICAseCAMPOREDUNDANTE("111.111"));
    EXPECT_FALSE(VERIFICAseCAMPOREDUNDANTE("1"));
    EXPECT_FALSE(VERIFICAseCAMPONUMERICO("000"));
    EXPECT_TRUE(VERIFICAseCAMPONUMERICO("010"));
}

TEST(Texts, NextCodes) {
    const std::pair<const char*, const char*> codes[] = {
        {"09", "0A"}, {"0Z", "10"}, {"9Z", "A0"}, {"ZZ", "00"}};
    for (const auto& [code, next] : codes) EXPECT_EQ(OBR_SOMA_STRING(code), next);
    const std::pair<const char*, const char*> keys[] = {
        {"PED-099/X", "PED-100/X"}, {"A9", "A0"},           {"99", "00"},
        {"2014/12", "2015/01"},     {"2014/11", "2014/12"}, {"AB", "AB"}};
    for (const auto& [key, next] : keys) EXPECT_EQ(APURA_PROXIMA_CHAVE_GERAL(key), next);

    EXPECT_EQ(APURA_PROXIMA_CHAVE_SEQUENCIAL("PED ", 12, 6, saidaSEM_TRUNCAMENTO), "PED-12");
    EXPECT_EQ(APURA_PROXIMA_CHAVE_SEQUENCIAL("  ", 12, 6, saidaSEM_TRUNCAMENTO), "12");
    EXPECT_EQ(APURA_PROXIMA_CHAVE_SEQUENCIAL("PED", 123, 6, saidaSEM_TRUNCAMENTO), "PED");
    EXPECT_EQ(APURA_PROXIMA_CHAVE_SEQUENCIAL("PED", 123, 6, saidaCOM_TRUNCAMENTO), "ED-123");
}

TEST(TextLists, SplitAndJoin) {
    EXPECT_EQ(STRINGtoARRAY_COM_DELIMITADOR("A; ;B ", ';'), (QStringList{"A", "", "B"}));
    EXPECT_EQ(STRINGtoARRAY_COM_DELIMITADOR(" ", ';'), QStringList());
    EXPECT_EQ(ARRAYtoSTRING({"A", "", "B"}, ";"), "A;B");
    EXPECT_TRUE(VERIFICA_SEehARRAY("A;B", ';'));
    EXPECT_FALSE(VERIFICA_SEehARRAY("A;;B", ';'));
}

TEST(TextLists, WrappingEndsAndLosesNoLetter) {
    const auto wrap = [](const char* text, int width) {
        return STRINGtoARRAY_COM_TAMANHOeDELIMITADOR(text, " ", width);
    };
    EXPECT_EQ(wrap("AB CD EFG HI", 6), (QStringList{"AB CD", "EFG", "HI"}));
    EXPECT_EQ(wrap("AB CCCCCCCCCCCC", 6), (QStringList{"AB", "CCCCC", "CCCCC", "CC"}));
    EXPECT_EQ(wrap("AB", 6), QStringList("AB"));
    EXPECT_EQ(wrap(" ", 6), QStringList());
    for (int width = 0; width < 20; ++width)
        EXPECT_EQ(wrap("AB  CCCCCCCCCCCC D EEEEEE", width).join("").remove(' '), "ABCCCCCCCCCCCCDEEEEEE")
            << width;
}

TEST(Texts, SmallQuestions) {
    EXPECT_EQ(QTDEdeOCORRENCIAS('.', "1.01.002"), 2);
    EXPECT_TRUE(VERIFICAseEhLOWER("aB") && !VERIFICAseEhLOWER("Ab") && !VERIFICAseEhLOWER(""));
    EXPECT_EQ(LOCALIZA_STRINGnaMATRIZ({"AB", "A"}, "A"), 1);
    EXPECT_EQ(LOCALIZA_STRINGnaMATRIZ({"AB"}, "A"), -1);
    EXPECT_EQ(TznOBRVCL::STRtoSTRING_VAZIO("", 3), "---");
}
