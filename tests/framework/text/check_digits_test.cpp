#include "framework/text/check_digits.h"

#include <gtest/gtest.h>

#include "framework/text/contact_data.h"

TEST(CheckDigits, OfBanks) {
    EXPECT_EQ(OBR_DAC10("2121", "1234", dacSOMA_ALGARISMO), "6");
    EXPECT_EQ(OBR_DAC10("1", "0", dacSOMA_ALGARISMO), "0");
    const struct {
        const char* rule;
        const char* number;  // weighed with 11: its digits' sum
        const char* digit;
    } cases[] = {{"001", "91", "X"}, {"001", "90", "9"}, {"237", "93", "P"}, {"237", "92", "0"},
                 {"341", "92", "0"}, {"347", "93", "0"}, {"347", "92", "1"}, {"B", "92", "1"},
                 {"341", "90", "2"}, {"353", "10", "0"}};
    for (const auto& c : cases)
        EXPECT_EQ(OBR_DAC11(c.rule, "11", c.number), c.digit) << c.rule << ' ' << c.number;
}

TEST(CheckDigits, BarCodes) {
    EXPECT_TRUE(OBR_CONSISTE_CODIGOdeBARRAS("7891000315507"));
    EXPECT_TRUE(OBR_CONSISTE_CODIGOdeBARRAS("  "));
    EXPECT_FALSE(OBR_CONSISTE_CODIGOdeBARRAS("7891000315508"));
    EXPECT_TRUE(KMENS_GERAL.endsWith("Dac informado: 8\r\nDac calculado: 7"));
    EXPECT_FALSE(OBR_CONSISTE_CODIGOdeBARRAS("789100031550"));
}

TEST(CheckDigits, DueDateFactor) {
    EXPECT_EQ(OBR_FATORVECTO(QDate(1997, 10, 7)), "   0");
    EXPECT_EQ(OBR_FATORVECTO(QDate(2025, 2, 21)), "9999");
    EXPECT_EQ(OBR_FATORVECTO(QDate(2025, 2, 22)), "1000");
}

TEST(ContactData, AccountantsRegistration) {
    QString crc;
    EXPECT_TRUE(VALIDA_CRC_GERAL("CT CRC 1SP123456/O-3  ", tpinfOBRIGATORIO, &crc));
    EXPECT_EQ(crc, "1SP123456O3");
    EXPECT_TRUE(VALIDA_CRC_GERAL("", tpinfOPCIONAL));
    for (const char* wrong :
         {"", "3SP123456/O-3", "1XX123456/O-3", "1SP12345A/O-3", "1SP123456/X-3", "1SP123456/O-A"})
        EXPECT_FALSE(VALIDA_CRC_GERAL(wrong, tpinfOBRIGATORIO)) << wrong;
    EXPECT_TRUE(KMENS_GERAL.contains("\r\nEx.1: "));
}

TEST(ContactData, Telephones) {
    TELEFONE phone;
    EXPECT_TRUE(CONSISTENCIAePADRONIZACAO_TELEFONE("(11) 3333-4444", tpinfOPCIONAL, tiptelTELEFONE, &phone));
    EXPECT_EQ(phone.vtDDDdoTELEFONE + ' ' + phone.vtNUMEROdoTELEFONE, "11 33334444");
    EXPECT_EQ(phone.vtDDDcomTELEFONE_COMPLETO, "1133334444");
    EXPECT_TRUE(CONSISTENCIAePADRONIZACAO_TELEFONE("3333-4444", tpinfOPCIONAL, tiptelFAX, &phone));
    EXPECT_EQ(phone.vtDDDdoTELEFONE, "00");
    EXPECT_TRUE(CONSISTENCIAePADRONIZACAO_TELEFONE("11 93333-4444", tpinfOPCIONAL, tiptelCELULAR));
    EXPECT_FALSE(CONSISTENCIAePADRONIZACAO_TELEFONE("11 3333-4444", tpinfOPCIONAL, tiptelCELULAR));
    EXPECT_FALSE(CONSISTENCIAePADRONIZACAO_TELEFONE("RAMAL", tpinfOPCIONAL, tiptelTELEFONE));
    EXPECT_FALSE(CONSISTENCIAePADRONIZACAO_TELEFONE("", tpinfOBRIGATORIO, tiptelTELEFONE));
    EXPECT_TRUE(CONSISTENCIAePADRONIZACAO_TELEFONE("", tpinfOPCIONAL, tiptelTELEFONE));
}

TEST(ContactData, Addresses) {
    EXPECT_EQ(TRATAMENTOdeCEP(cepTRCEP9toCEP8, "04538-133", "SP"), "04538133");
    EXPECT_EQ(TRATAMENTOdeCEP(cepTRCEP9toCEP8, "99999-999", "EX"), "00000000");
    EXPECT_EQ(TRATAMENTOdeCEP(cepTRCEP8toCEP9, "04538133", "SP"), "04538-133");
    EXPECT_EQ(TRATAMENTOdeCEP(cepTRCEP8toCEP9, "04538133", "EX"), "99999-999");
    LOGRADOURO street;
    EXPECT_TRUE(EXTRAE_TIPOdeLOGRADOUROdoENDERECO(" RUA DAS FLORES ", street));
    EXPECT_EQ(street.vtTIPOdeLOGRADOURO + '|' + street.vtNOMEdoLOGRADOURO, "RUA|DAS FLORES");
    EXPECT_FALSE(EXTRAE_TIPOdeLOGRADOUROdoENDERECO("FLORES", street));
    EXPECT_EQ(street.vtNOMEdoLOGRADOURO, "FLORES");
    EXPECT_TRUE(VERIFICAseMESMO_MUNICIPIO("São Paulo", "SAO PAULO", msgSEM_MENSAGEM));
    EXPECT_FALSE(VERIFICAseMESMO_MUNICIPIO("Santos", "SAO PAULO", msgSEM_MENSAGEM));
}
