#include "nfe_model/document_numbers.h"

#include "nfe_model/access_key.h"
#include "nfe_model/issue_time.h"

namespace {

TEST(DocumentNumbers, companiesPersonsAndRegistrations) {
    EXPECT_TRUE(ValidaCNPJ("11222333000181"));
    EXPECT_FALSE(ValidaCNPJ("11222333000191"));
    EXPECT_FALSE(ValidaCNPJ("1122233300018x"));
    EXPECT_TRUE(ValidaCPF("52998224725"));
    EXPECT_TRUE(ValidaCPF("00000000000"));
    EXPECT_FALSE(ValidaCPF("52998224735"));
    EXPECT_TRUE(ValidaIE("062.307.904/0081", "MG"));
    EXPECT_FALSE(ValidaIE("062.307.904/0082", "MG"));
    EXPECT_TRUE(ValidaISUF("10.0698.10-7"));
    EXPECT_FALSE(ValidaISUF("10.0698.10-8"));
}

TEST(DocumentNumbers, placesAndCodes) {
    EXPECT_TRUE(ValidaMunicipio(3550308));
    EXPECT_FALSE(ValidaMunicipio(3550307));
    EXPECT_FALSE(ValidaMunicipio(355030));
    EXPECT_TRUE(ValidaMunicipio(9999999));
    EXPECT_TRUE(ValidaMunicipio(2201919));
    EXPECT_FALSE(ValidaMunicipio(2201910));
    for (const int country : {1058, 132, 1504, 2496}) EXPECT_TRUE(ValidaCodigoPais(country));
    EXPECT_FALSE(ValidaCodigoPais(1059));
    EXPECT_TRUE(ValidaListaServico(1401));
    EXPECT_FALSE(ValidaListaServico(1707));
    EXPECT_TRUE(ValidaAAMM("2112"));
    EXPECT_FALSE(ValidaAAMM("2113"));
    EXPECT_EQ(UFDoCodigo(35), "SP");
    EXPECT_EQ(UFDoCodigo(90), "DF");
    EXPECT_EQ(UFDoCodigo(91), "");
    EXPECT_EQ(CodigoDaUF("SP"), 35);
    EXPECT_EQ(CodigoDaUF("EX"), 0);
    EXPECT_TRUE(ValidaUF("EX"));
}

TEST(AccessKey, keyAndItsParts) {
    const QString key = GeraChaveNFe(35, 12345678, "11.222.333/0001-81", QDate(2021, 3, 15), 1, 12345, 1, 55);
    EXPECT_EQ(key, "NFe35210311222333000181550010000123451123456783");
    EXPECT_TRUE(ValidaChave(key));
    EXPECT_FALSE(ValidaChave(key.chopped(1) + "4"));
    EXPECT_EQ(CodigoNumericoDaChave(key, 4), 12345678);
    EXPECT_EQ(DigitoFinalDaChave(key), 3);
    for (const int code : {randomCode, codeFromNumber, codeZero}) {
        EXPECT_TRUE(
            ValidaChave(GeraChaveNFe(35, code, "11222333000181", QDate(2021, 3, 15), 1, 12345, 1, 55)));
    }
    EXPECT_EQ(GeraChaveNFe(35, 1, "11222333000181", QDate(), 1, 1, 1, 55), "");
    EXPECT_EQ(GeraChaveLayout1(35, 1, "11222333000181", QDate(2009, 1, 2), 1, 1, 55).size(), 47);
}

TEST(AccessKey, hasTheLettersOfItsCnpj) {
    const QString key = "35260812ABC34501DE35550010000012341070012348";
    EXPECT_EQ(GeraChaveNFe(35, 7001234, "12.ABC.345/01DE-35", QDate(2026, 8, 1), 1, 1234, 1, 55),
              "NFe" + key);
    EXPECT_TRUE(ValidaChave(key));
    EXPECT_FALSE(ValidaChave(QString(key).replace('E', 'F')));
}

TEST(IssueTime, zoneOfTheStateAndTheSeason) {
    const auto zone = [](const char* state, int year, int month, int day) {
        return FusoHorarioUTC(state, QDateTime(QDate(year, month, day), QTime(10, 0), Qt::UTC)).toStdString();
    };
    EXPECT_EQ(zone("SP", 2014, 12, 1), "-02:00");
    EXPECT_EQ(zone("BA", 2014, 12, 1), "-03:00");
    EXPECT_EQ(zone("AM", 2014, 12, 1), "-04:00");
    EXPECT_EQ(zone("MT", 2014, 12, 1), "-03:00");
    EXPECT_EQ(zone("AC", 2014, 12, 1), "-05:00");
    EXPECT_EQ(zone("91", 2014, 12, 1), "-02:00");
    EXPECT_EQ(zone("XX", 2014, 12, 1), "");
    // Carnival moved the end of this season.
    EXPECT_EQ(zone("SP", 2015, 2, 21), "-02:00");
    EXPECT_EQ(zone("SP", 2015, 2, 22), "-03:00");
    // No season has begun since 2018.
    EXPECT_EQ(zone("SP", 2019, 1, 10), "-02:00");
    EXPECT_EQ(zone("SP", 2019, 12, 1), "-03:00");
    EXPECT_EQ(zone("SP", 2025, 1, 10), "-03:00");
}

}  // namespace
