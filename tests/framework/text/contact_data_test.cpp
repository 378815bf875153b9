#include "framework/text/contact_data.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "platform/files/stored_path.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"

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
    EXPECT_TRUE(VERIFICAseMESMO_MUNICIPIO("Santa Bárbara d'Oeste", "SANTA BARBARA D OESTE", msgSEM_MENSAGEM));
    EXPECT_FALSE(VERIFICAseMESMO_MUNICIPIO("Santos", "SAO PAULO", msgSEM_MENSAGEM));
}

TEST(ContactData, HouseNumbers) {
    const struct {
        const char* address;
        const char* street;
        const char* number;
    } cases[] = {{"RUA DAS FLORES, 1.250 ", "RUA DAS FLORES", "1.250"},
                 {"RUA DAS FLORES", "RUA DAS FLORES", "S/N"},
                 {"RUA 7, 12 34", "RUA 7", "1234"},
                 {"RUA 7 DE SETEMBRO", "", ""},
                 {"AV. BRASIL 1500", "", ""},
                 {"RUA A, CASA 2", "", ""},
                 {", 12", "", ""},
                 {"", "", ""}};
    for (const auto& c : cases) {
        QString street, number;
        EXPECT_EQ(EXTRAE_NUMEROdoENDERECO(c.address, street, number), *c.number != 0) << c.address;
        EXPECT_EQ(street, c.street);
        EXPECT_EQ(number, c.number);
    }
}

TEST(ContactData, HouseNumbersOfRecords) {
    QTemporaryDir folder;
    files::useInstallation(folder.path());
    createTable("C:\\CONTACLI.DBF", *Structure::expected("CONTACLI"));
    Table customers("C:\\CONTACLI.DBF");
    ASSERT_TRUE(customers.open());
    customers.append();
    customers.set("ENDERECLI", "RUA DAS FLORES, 1.250");
    customers.post();
    EXPECT_FALSE(EXTRAE_NUMEROdoENDERECO(customers));  // not known as a table of addresses

    customers.setNumber(3);
    EXPECT_TRUE(EXTRAE_NUMEROdoENDERECO(customers));
    EXPECT_EQ(customers.text("ENDERECLI") + '|' + customers.text("NUMENDCLI"), "RUA DAS FLORES|1.250");
    EXPECT_FALSE(customers.isEditing());
}
