// What the steps write into their new columns.
#include <gmock/gmock.h>

#include "framework/state/ini.h"
#include "upgrades/versions/old_company.h"
#include "upgrades/versions/version_change.h"

namespace {

using testing::ElementsAre;

class Fills : public testing::Test {
  protected:
    TestUser user;
    OldCompany company;
};

QString at(int position, const QString& text) {
    return QString(position - 1, ' ') + text;
}

struct Case {
    const TableUpgrade* upgrade;
    int step;
    QList<Installation::Values> records;
    const char* columns;
    QStringList expected;
    const char* table = upgrade->name;
};

TEST_F(Fills, ComputeEachRecordFromItsOwnColumns) {
    company.set("EMPREINS", {{"CSOSNEMP", "400"}});
    company.create({"ESTOQTDE"});
    company.add("ESTOQTDE", {{"CODTDE", "02"}, {"CODPOSTDE", "T"}});
    const QString longText = QString(40, 'a') + "rest";
    // clang-format off
    const Case cases[] = {
        {&TverFATURPED, 40,
         {{{"TIPOPED", "S"}, {"CODVERNFE", "AB12"}, {"FLAG_PED", at(19, "X")}}, {{"FLAG_PED", at(19, "X")}}},
         "TIPOSERPED CODVERNFEP", {"S|AB12X", "N|"}, "FATURHPE"},
        {&TverFATURPEM, 38,
         {{{"CODFISPEM", "6.102"}, {"FLAG_PEM", at(14, "B")}}, {{"CODFISPEM", "5.910"}, {"FLAG_PEM", at(14, "2     A")}},
          {{"CODFISPEM", "6.107"}, {"FLAG_PEM", at(14, "W")}}, {{"CODFISPEM", "5.405"}, {"FLAG_PEM", at(14, "S")}}},
         "CFODIGPEM FLAG_PEM",
         {"5.405;5.102|" + at(14, "S"), "5.102A;5.102|" + at(14, "S     A"), ";5.401|" + at(14, "N"), "|" + at(14, "S")}},
        {&TverFATURCTV, 11, {{{"TIPONFSCTV", "S"}}, {{"TIPONFSCTV", "M"}}}, "TIPOSERCTV", {"S", "N"}},
        {&TverFATURTCP, 7, {{{"NUMPARC", 1}, {"LIT_NFTCP", "05/03/15"}}, {{"NUMPARC", 2}, {"LIT_NFTCP", "A VISTA"}},
                            {{"LIT_NFTCP", "30/60/90"}}, {{"LIT_NFTCP", "10/20"}}},
         "FORMAPGTCP LIT_NFTCP", {"V|05/03/2015", "P|A VISTA", "P|30/60/90", "P|10/20"}},
        {&TverCONTASER, 3, {{{"DTINICOBR", "03/98"}, {"DTMOEDA", "99/99"}, {"DTPROX", QDate(2016, 4, 9)}}, {}},
         "DTINICOBR DTMOEDA DATPRXREA", {"03/1998|99/9999|04/2016", "||"}},
        {&TverCONTASER, 5, {{{"DTINICOBR", "03/1998"}}, {}}, "DATINISER TURNOSER", {"01/03/1998|A", "|A"}},
        {&TverCONTARFI, 1, {{{"CODIGORFI", "A"}, {"REFERFI", "R1"}}, {{"CODIGORFI", "A"}, {"REFERFI", "R2"}},
                            {{"CODIGORFI", "A"}, {"REFERFI", "R1"}}},
         "NUMSEQRFI", {"1", "1", "2"}},
        {&TverCONTATCC, 5, {{{"CODIGOTCC", "101"}}, {{"CODIGOTCC", "1.01.00001"}}}, "CODREDUTCC", {"0", "1"}},
        {&TverCONTBLOG, 1, {{{"CHAGERLAN", "123456"}}}, "CHAGERLAN", {"1234 56"}},
        {&TverCONTBINT, 1, {{{"CHAVE", "123456"}}}, "CHAVELAN", {"1234 56"}},
        {&TverLIVROFIS, 11, {{{"OPERAFIS", "O"}, {"FLAGTBFIS", "AB"}}, {{"FLAGTBFIS", "ABCDEFGHIJKL"}}},
         "FLAGTBFIS", {"AB        I", "ABCDEFGHIJML"}},
        {&TverLIVROFIS, 13, {{{"CODFIS", "1.102"}, {"CALIPIFIS", "S"}}, {{"CODFIS", "5.102"}}, {{"CSTIPIFIS", "99"}}},
         "CSTIPIFIS", {"00", "53", "99"}},
        {&TverLIVROFIS, 16,
         {{{"CODFIS", "5.102"}, {"FLAGTBFIS", "ABC102GHIJKLMNO301STUVWXYZ0123456789abcd"}},
          {{"CODFIS", "5.101"}, {"FLAGTBFIS", "   050"}}, {{"CODFIS", "1.102"}, {"FLAGTBFIS", "   050"}}},
         "CSOSNFIS CENQIPIFIS FLAGTBFIS", {"102|301|A C   G IJK MNO   STUVWXYZ0123456789abcd", "400||", "||"}},
        {&TverLIVROOBS, 2, {{{"NUMNOTA", "1"}, {"OBS", longText}}, {{"NUMNOTA", "2"}}, {{"NUMNOTA", "3"}, {"OBS", "b"}}},
         "NUMNOTA NUMHISOBS HISTOBS", {"1|1|" + longText.left(40), "3|1|b", "1|2|rest"}},
        {&TverLIVROMER, 11,
         {{{"CSTICMMER", "000"}, {"INCIDEICM", 5}, {"CSTIPIMER", "52"}, {"INCIDEIPI", 7}},
          {{"CSTICMMER", "090"}, {"INCIDEICM", 5}, {"CSTIPIMER", "53"}, {"INCIDEIPI", 7}}},
         "INCICMMER ISEICMMER OUTICMMER INCIPIMER ISEIPIMER OUTIPIMER", {"5|0|0|0|7|0", "0|0|5|0|0|7"}},
        {&TverLIVRODOC, 17, {{{"VALRETPIS", 6.5}, {"VALRETFIN", 30}, {"VALRETCSO", 10}}},
         "VALBASPIS VALBASFIN VALBASCSO", {"1000|1000|1000"}, "LIVRON12"},
        {&TverLIVRODOC, 24, {{{"FLAG_NF", "N        07  13"}}, {{"FLAG_NF", "S"}}, {}, {{"FLAG_NF", "D"}}},
         "SITUADOC CODEMPDOC NATBCREDOC", {"S|07|13", "C||", "S||", "D||"}, "LIVRON01"},
        {&TverLIVRODOC, 26, {{{"INSCRDOC", "110042490114"}}}, "NRSATDOC", {"110042490"}, "LIVRON01"},
        {&TverESTOQMAT, 26, {{{"MATVALOR1", 45.5}, {"FLAG_MAT", "ABCDEF17,50G"}}, {{"MATVALOR1", 100}}},
         "MATVALOR1 PERCFCIMAT ALIICMMAT FLAG_MAT", {"45.5|45.5|17.5|ABCDEF     G", "100|0|0|"}},
        {&TverESTOQSAL, 4, {{{"CODTDESAL", "01"}}, {{"CODTDESAL", "02"}}},
         "CODPOSSAL CLIFORSAL TIPCODSAL", {"E||N", "T|CLIENTE|C"}},
        {&TverESTOQMOV, 12, {{{"TIPOMOV", "E"}}, {{"TIPOMOV", "S"}}, {{"ORIGEMMOV", "01"}}}, "ORIGEMMOV", {"50", "60", "01"}},
        {&TverESTOQMOV, 17,
         {{}, {{"CODFOR", "X"}, {"TIPOMOV", "E"}}, {{"CODTDEMOV", "02"}, {"TIPOMOV", "E"}}, {{"CODTDEMOV", "02"}}},
         "CODPOSMOV CLIFORMOV TIPCODMOV", {"E||N", "E|X|F", "T|FORNEC|F", "T|CLIENTE|C"}, "ESTOQHMO"},
    };
    // clang-format on
    for (const Case& one : cases) {
        company.atStep(*one.upgrade, one.step - 1);
        for (const auto& record : one.records) company.put(one.table, record);
        company.run(*one.upgrade, one.step);
        EXPECT_EQ(company.rows(one.table, one.columns), one.expected) << one.table << ' ' << one.step;
    }
    EXPECT_THAT(company.rows("EMPREINS", "CODREDUAPR"), ElementsAre("1"));
}

TEST_F(Fills, TheCompanyRecordTakesOverWhatTheModuleKept) {
    company.atStep(TverEMPREINS, 0);
    QString flags(100, ' ');
    flags.replace(2, 1, "A").replace(49, 1, "C").replace(58, 3, "SNS").replace(63, 3, "I 2");
    company.set("FATURINS", {{"FLAG_FAT", flags}, {"NUMNFINS", 4711}});
    company.set("ZUNOPINS", {{"PERCIMPO", at(42, " 1.08 4.50")}});
    company.set("EMPREINS", {{"SERIEINS", "2"}, {"FLAG_EMP", at(20, " 12 Z")}});
    TiniTRATA(iniCONFIG_EMPRESA).GRAVACAO_INI("DADOSCONTADOR", "CPFCONTADOR", "12345678909");
    company.run(TverEMPREINS, 4);
    company.set("EMPREINS", {{"GRAUTCCEMP", 2}, {"DEFGRUTCCE", "0204000000000000"}});
    company.run(TverEMPREINS);
    EXPECT_THAT(company.rows("EMPREINS",
                             "ALIQCSOCAL ALIQSIMCAL TIPOEMPICM TIPOEMPIPI TIPOEMPSIM EMPISEFIN CPFCONTEMP"),
                ElementsAre("1.08|4.5|C|I|2|N|12345678909"));
    EXPECT_THAT(company.rows("EMPREINS", "SERNFNEMP NUMNFNEMP MODOEMINFE TEMTIPEMP NUMLOTRPSI FLAG_EMP"),
                ElementsAre("2|4711|1|SSNN|12|" + at(17, "2      Z")));
    EXPECT_THAT(company.rows("EMPREINS", "GRAUTCCEMP QTDDIGIAPR DEFGRUPAPR"),
                ElementsAre("2|0204000000000000|RDRDRDRDR"));
}

TEST_F(Fills, ACompanyWithoutItsRecordGetsOneThatIsCompletedOnce) {
    ASSERT_TRUE(deleteTable(company.pathOf("EMPREINS")));
    company.set("FATURINS", {{"FLAG_FAT", at(29, "07")}});
    company.set("ZUNOPINS", {{"FLAG_INS", "  7"}, {"LIMRETIMP", "  0.00 10.00 29.00 215.050.05"}});
    TverTROCAVERSAO change;
    for (const char* name : {"AÇOS LTDA", "OUTRA"}) {
        znGERAL.KRAZAOSOCIAL = name;
        EMPREINS_CRIACAOARQ(change);
        EXPECT_THAT(company.rows("EMPREINS", "RAZAOSOC CODEMPINS DIASBACK"), ElementsAre("AÇOS LTDA|07|7"));
    }
    CONTAS_GRAVACAO_LIMITE_RETMP135(change);
    EXPECT_THAT(company.rows("ZUNOPINS", "LIMRETIMP"), ElementsAre(" 10.00 10.00 29.005000.000.05"));
}

TEST_F(Fills, QuotesReadCfopsThatAnotherCompanyMayHaveUpgraded) {
    for (const auto& [step, cfop] :
         {std::pair(14, Installation::Values{{"CODFIS", "5.102"}, {"MATBASFAT", "+"}}),
          {16, {{"CODIGOFIS", "5.102"}, {"MATBASFFIS", "+"}}}}) {
        company.atStep(TverLIVROFIS, step);
        company.put("LIVROFIS", cfop);
        company.atStep(TverFATURCTV, 8);
        for (const char* code : {"5.102", "5.999"}) company.put("FATURCTV", {{"CODFISCTV", code}});
        company.run(TverFATURCTV, 9);
        EXPECT_THAT(company.rows("FATURCTV", "TIPONFSCTV RETISSCTV MATBASFATC"),
                    ElementsAre("M|N|+", "M|N|"));
    }
}

TEST_F(Fills, DeletedObservationsStayDeleted) {
    company.atStep(TverLIVROOBS, 0);
    company.put("LIVROOBS", {{"OBS", QString(60, 'a')}});
    Table observations(company.pathOf("LIVROOBS"));
    ASSERT_TRUE(observations.open(OpenMode::Shared, IndexUse::Ignore) && observations.remove());
    observations.close();
    company.run(TverLIVROOBS);
    EXPECT_EQ(company.count("LIVROOBS"), 0);
}

TEST_F(Fills, TheAccountingLogGetsTheCfopsOfItsDocuments) {
    company.atStep(TverLIVRODOC, 0);
    company.atStep(TverCONTBLOG, 1);
    company.put("LIVRON03", {{"NUMNOTA", "123"}, {"DATACLAS", "05/03"}, {"CODFIS", "5.102"}});
    const QString document = "123            05/03";
    const QDate march(2014, 3, 5);
    for (const auto& [system, key, day] : {std::tuple("32", document + "VALOR", march),
                                           {"32", document + "07VICMS", march},
                                           {"32", document + "07VALOR", march.addMonths(1)},
                                           {"31", document + "VALOR", march}})
        company.put("CONTBLOG", {{"CODSISTEMA", system}, {"CHAVESIST", key}, {"DATLANINT", day}});
    company.run(TverLIVRODOC, 14);
    EXPECT_THAT(company.rows("CONTBLOG", "CHAVESIST"),
                ElementsAre(document + "  5.102VALOR", document + "075.102VICMS", document + "07VALOR",
                            document + "VALOR"));
}

TEST_F(Fills, AccountingGetsTheStatesAndMunicipalitiesThatItLacks) {
    company.atStep(TverCONTBINS, 5);
    company.create({"CONTAMUN"});
    company.set("CONTBINS", {{"ZUNONS", company.folder() + "ZUNOPINS"}});
    company.run(TverCONTBINS);
    EXPECT_THAT(company.rows("CONTBINS", "TABEST"), ElementsAre(company.folder() + "LIVROEST"));
    EXPECT_GE(company.count("LIVROEST"), 27);
    EXPECT_EQ(company.count("CONTAMUN"), 0);
}

}  // namespace
