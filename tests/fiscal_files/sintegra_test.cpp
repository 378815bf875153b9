#include "fiscal_files/sintegra/sintegra.h"

#include <QRegularExpression>

#include "fiscal_company.h"
#include "orders/integration/fiscal_book.h"
#include "support/filed_note.h"
#include "support/stops_the_run.h"

namespace {

struct Sintegra : FiscalCompany {
    void write(
        const std::function<void()>& fillIn = [] {}, TznSISTEMAS module = znFATURA,
        const QString& picture = {}) {
        run([&] { AEX_GRAVASINTEGRA(module); }, "TFRMAEXGRAVASINTEGRA", fillIn, picture);
    }
    void typePeriod(const QString& first, const QString& last) {
        user.type("TXTDATAREFINI", first);
        user.key(Qt::Key_Return);
        EXPECT_EQ(user.focused(), "TXTDATAREFFIN");
        user.type("TXTDATAREFFIN", last);
    }
    static QString pathOf(const QString& name) { return "C:\\ARQUIVOS_SINTEGRA\\EMP01_" + name + ".TXT"; }
    void read(const QString& name = "SINTEGRA_01032026a31032026") {
        lines = fixedLines(pathOf(name), 126);
        EXPECT_TRUE(files::readFile(pathOf(name)).value_or("").endsWith("\r\n\x1A"));
    }
    QString records(int type, const QList<std::pair<int, int>>& positions) const {
        return fields(lines.filter(QRegularExpression("^" + QString::number(type))), positions);
    }
    QStringList lines;
};

TEST_F(Sintegra, APeriodWithoutDocumentsHasTheCompanyAndTheCount) {
    write();
    read();
    ASSERT_EQ(lines.size(), 3);
    EXPECT_EQ(
        records(10, {{3, 16}, {17, 30}, {31, 65}, {66, 95}, {96, 97}, {98, 107}, {108, 126}}),
        "11222333000181|110042490114|PARAFUSOS SÃO JOÃO LTDA|SÃO PAULO|SP|1133335555|2026030120260331331");
    EXPECT_EQ(records(11, {{3, 36}, {37, 41}, {79, 86}, {87, 114}, {115, 126}}),
              "RUA AZUL|01250|01001000|JOSÉ|000033334444");
    EXPECT_EQ(lines[2], QString("9011222333000181110042490114  9900000003").leftJustified(125) + "1");
    EXPECT_REPORTED("Nenhum Documento Fiscal foi gravado");
}

TEST_F(Sintegra, AStoppedRunWritesNoFile) {
    for (const int number : {7, 8}) issue(goodsOrder(), number);
    StopsTheRun impatient;
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMAEXGRAVASINTEGRA", [&] { user.press("BTNOK"); });
    user.answer("INTERROMPIDA");
    AEX_GRAVASINTEGRA(znFATURA);
    EXPECT_FALSE(files::readFile(pathOf("SINTEGRA_01032026a31032026")));
}

TEST_F(Sintegra, NotesAreWrittenInOrderToTheCentAndCounted) {
    issue(orderOf(1, 19.99), 8, {{"INCSTRPED", 8.2}, {"VALSTRPED", 1.15}});
    moveToHistory(1);
    issue(goodsOrder({{"A7", 10}, {"M3", 2}}), 7);
    issue(goodsOrder(), 9, {{"SITUAPED", "C"}});
    issue(goodsOrder({{"Z1", 1}}), 10, {{"FLAG_PED", "      E"}, {"CODFISPED1", "1.102"}});
    change("FATURPEM", {4, "M", "Z1"}, {{"CODFISPEM", "1.102"}});
    for (const Installation::Values& leftOut :
         QList<Installation::Values>{{{"SITUAPED", "N"}},
                                     {{"EMITENFPED", "M"}},
                                     {{"CODFISPED1", ""}},
                                     {{"CODCLIPED", "GONE"}},
                                     {{"ESPECIEPED", "M07"}},
                                     {{"DATCONTPED", QDate(2026, 4, 1)}}})
        issue(goodsOrder(), 20, leftOut);
    write(
        [&] {
            set("CHKGRAVA_REG53", true);
            set("CHKLISTAosCONSIDERADOS", true);
        },
        znFATURA, "sintegra");
    read();
    EXPECT_EQ(records(50, {{46, 56}, {57, 69}, {83, 95}, {122, 126}}),
              "0000075102P|0000000132000|0000000021600|1800N;0000085102P|0000000002199|0000000000360|1800N;"
              "0000095102P|0000000110000|0000000018000|1800S;0000101102P|0000000011000|0000000001800|1800N");
    EXPECT_EQ(lines[2].left(45), "5045997418000153110042490114  20260305SP551  ");
    EXPECT_EQ(records(51, {{44, 49}, {67, 79}, {126, 126}}).section(';', 2, 2), "000009|0000000010000|S");
    EXPECT_EQ(records(53, {{46, 56}, {57, 69}, {70, 82}, {96, 96}}),
              "0000085102P|0000000000820|0000000000115|N");
    EXPECT_EQ(records(54, {{22, 27}, {32, 51}, {52, 62}, {63, 74}}),
              "000007|000001A7|00000010000|000000100000;000007|000002M3|00000002000|000000020000;"
              "000008|000001A7|00000001000|000000001999;000010|000001Z1|00000001000|000000010000");
    EXPECT_EQ(records(75, {{19, 32}, {33, 93}, {94, 99}, {100, 108}}).section(';', 0, 0),
              "A7|73181500PARAFUSO A7|UN|010001800");
    EXPECT_EQ(records(90, {{31, 125}}), "500000000451000000045300000001540000000475000000039900000019");
    EXPECT_EQ(lines.size(), 19);
    EXPECT_REPORTED("000009 S S 05/03/2026 1.100,00 C1 5.102 45.997.418/0001-53 55/1");
    EXPECT_REPORTED("Não tratado............: 5");
    EXPECT_REPORTED("solicitado......: 1");
    EXPECT_REPORTED("Entradas: 110,00 100,00 18,00 100,00 10,00");
}

TEST_F(Sintegra, ANoteIsDividedByRatesAndCfopsAndNamesItsExpenses) {
    addCfop("5.101");
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 2}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.101";
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 8.2;
    order.campVALFREPED = 10;
    order.campVALSEGPED = 4.01;
    order.campVALOUTPED = 1.15;
    issue(order, 7);
    issue(goodsOrder({{"A7", 1}}), 8, {{"VALCONTPED", 115}, {"VDEVIPIPED", 5}});
    write();
    read();
    EXPECT_EQ(records(50, {{52, 55}, {57, 69}, {70, 82}, {83, 95}, {122, 125}}),
              "5102|0000000021931|0000000019937|0000000003589|1800;"
              "5101|0000000022835|0000000020759|0000000003737|1800;"
              "5102|0000000011500|0000000010000|0000000001800|1800");
    EXPECT_EQ(
        records(51, {{50, 53}, {54, 66}, {67, 79}}),
        "5102|0000000021931|0000000001994;5101|0000000022835|0000000002076;5102|0000000011500|0000000001000");
    EXPECT_EQ(figure("FATURPED", {1}, "VALCONTPED"), 447.66);
    EXPECT_EQ(records(54, {{28, 31}, {32, 51}, {63, 74}, {75, 86}}),
              "5102|000001A7|000000010000|000000000820;5101|000002M3|000000020000|000000000000;"
              "5102|000003Z1|000000010000|000000000000;5102|991|000000000000|000000001000;"
              "5102|992|000000000000|000000000401;5102|999|000000000000|000000000115;"
              "5102|000001A7|000000010000|000000000000;5102|999|000000000000|000000000500");
    EXPECT_EQ(records(75, {{19, 32}}), "A7;M3;Z1");
}

TEST_F(Sintegra, AProductHasItsIpiAndTheRateOfItsOwnStateWhoeverGotItFirst) {
    TmanFATURPED sample = goodsOrder({{"A7", 1}});
    sample.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "53";
    issue(sample, 6);
    for (const auto& [number, customer, cfop] : {std::tuple{7, "C2", "6.102"}, {8, "C1", "5.102"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}});
        order.campCODCLIPED = customer;
        order.campCODFISPED1 = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ALIQICMPEM_AliquotaPropria = 0;
        issue(order, number);
    }
    write();
    read();
    EXPECT_EQ(records(54, {{123, 126}}), "1800;1800;1200");  // by CNPJ
    EXPECT_EQ(records(75, {{33, 93}, {94, 99}, {100, 108}}), "73181500PARAFUSO A7|UN|010001800");
}

TEST_F(Sintegra, AComplementOfTheTaxHasItsRate) {
    issue(goodsOrder({{"A7", 1}}), 7);
    TmanFATURPED order = goodsOrder({});
    order.campFINANFEPED = "S";
    order.campNFREFEPED = 7;
    order.campDTREFEPED = znGERAL.DATADIA;
    order.campINCICMPED = 50;
    order.campVALICMPED = 9;
    issue(order, 8);
    write();
    read();
    EXPECT_EQ(records(50, {{46, 51}, {70, 82}, {83, 95}, {122, 125}}).section(';', 1),
              "000008|0000000005000|0000000000900|1800");
    EXPECT_EQ(records(54, {{22, 31}, {35, 37}, {63, 98}, {123, 126}}).section(';', 1),
              "0000085102|997|000000000000000000000000000000005000|1800");
}

TEST_F(Sintegra, EachNoteHasItsCustomerAsHeWasThen) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "LIVROINS", "CONTAAFI"});
    const TmanFATURPED first = saved(goodsOrder()), second = saved(goodsOrder()), third = saved(goodsOrder());
    const auto alter = [](const char* cnpj, const char* registration, const char* state) {
        change("CONTACLI", {"C1"},
               {{"CGCCLI", cnpj},
                {"INSCRCLI", registration},
                {"ESTADOCLI", state},
                {"DATAALT", znGERAL.DATADIA}});
    };
    issued(first, 7);
    alter("11444777000161", "9087654351", "PR");
    change("FATURPED", {second.campNUMEROPED}, {{"FLAG_PED", "      E"}});
    issued(second, 8);
    ASSERT_TRUE(writeBookDocument(loaded(first.campNUMEROPED)));  // once more
    alter("52998224725", "RG 12.345", "SP");
    issued(third, 9);
    for (const TznSISTEMAS module : {znFATURA, znLIVROS}) {
        write([&] { typePeriod("01/03/2026", "31/03/2026"); }, module);
        read();
        EXPECT_EQ(records(50, {{3, 16}, {17, 30}, {39, 40}}),
                  "45997418000153|110042490114|SP;11444777000161|9087654351|PR;00052998224725|ISENTO|SP");
    }

    znGERAL.STR_I_LIVROS = defintSEM_INTEGRACAO;
    const QString key =
        fileNote(7, znGERAL.DATADIA, "<CNPJ>60746948000112</CNPJ><enderDest><UF>BA</UF></enderDest>");
    change("FATURPED", {first.campNUMEROPED}, {{"IDENFEPED", key}});
    write();
    read();
    EXPECT_EQ(records(50, {{3, 16}, {17, 30}, {39, 40}}).section(';', 0, 0), "60746948000112|ISENTO|BA");
}

TEST_F(Sintegra, ARuralProducerKeepsTheLetterOfHisRegistrationWhenHeIsAltered) {
    const QString key =
        fileNote(7, znGERAL.DATADIA,
                 "<CNPJ>45997418000153</CNPJ><IE>011004243002</IE><enderDest><UF>SP</UF></enderDest>");
    issue(goodsOrder(), 7, {{"IDENFEPED", key}});
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "P011004243002"}, {"DATAALT", znGERAL.DATADIA}});
    write();
    read();
    EXPECT_EQ(records(50, {{17, 30}}), "P011004243002");

    Installation::change("EMPREINS", {{"CGCINS", "11222333023"}});  // the company is a farmer, too
    write();
    read();
    EXPECT_EQ(records(10, {{3, 16}}), "00011222333023");
}

TEST_F(Sintegra, WhatAnEarlierSellerHasWithheldIsNoBaseOfTheNote) {
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODFISPED1 = "5.405";
    for (const auto& [place, cfop, situation] : {std::tuple{0, "5.405", "060"}, {1, "5.403", "010"}}) {
        addCfop(cfop, {{"CSTICMFIS", situation}});
        company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
        TTKTBPEMSERePRO& line = order.KTBPEDPRODUTOS[place];
        line.PEM_CODFISPEM = cfop;
        line.PEM_CSTICMPEM = situation;
        line.PEM_ISSTRINFORMADO = true;
        line.PEM_INCSTRPEM = 140 + place;
        line.PEM_STRPERPEM_IVAdoST = 18;
        line.PEM_VALSTRPEM = 7.2 + place;
    }
    issue(order, 7);
    write([&] { set("CHKGRAVA_REG53", true); });
    read();
    EXPECT_EQ(records(53, {{52, 55}, {57, 69}, {70, 82}}), "5403|0000000014100|0000000000820");
    EXPECT_EQ(records(54, {{28, 34}, {99, 110}}), "5405060|000000000000;5403010|000000014100");
    EXPECT_EQ(records(75, {{114, 126}}), "0000000000000;0000000014100");
}

TEST_F(Sintegra, NamesakesShareOneSequenceOfItemsInEveryLayout) {
    const Installation::Values day{{"DATCONTPED", QDate(2002, 12, 5)}};
    issue(goodsOrder({{"A7", 1}, {"M3", 1}}), 7, day);
    issue(goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}}), 7, day);
    write([&] { typePeriod("01/12/2002", "31/12/2002"); });
    read("SINTEGRA_01122002a31122002");
    EXPECT_EQ(records(54, {{33, 49}}), "001A7;002A7;003M3;004M3;005Z1");
    EXPECT_EQ(records(50, {{43, 56}}), "1    000007510;1    000007510");
    EXPECT_EQ(records(51, {{41, 53}}), "1   000007510;1   000007510");
    EXPECT_EQ(records(75, {{100, 110}}).left(11), "00010001800");

    for (const int order : {1, 2}) change("FATURPED", {order}, {{"DATCONTPED", QDate(2003, 1, 5)}});
    write([&] { typePeriod("05/01/2003", ""); });
    read("SINTEGRA_05012003");
    EXPECT_EQ(records(54, {{35, 51}}), "001A7;002A7;003M3;004M3;005Z1");
    EXPECT_EQ(records(75, {{100, 110}}).left(11), "00010001800");
}

TEST_F(Sintegra, ConsumerNotesAreSummedByRunsWithoutTheCancelled) {
    for (const int number : {105, 101, 102, 103})
        issue(goodsOrder({{"A7", 1}}), number,
              {{"ESPECIEPED", "M02"}, {"SERIEPED", "D1"}, {"SITUAPED", number == 103 ? "C" : "S"}});
    issue(goodsOrder({{"A7", 1}}), 102, {{"ESPECIEPED", "M02"}, {"SERIEPED", "D2"}});
    issue(goodsOrder({{"A7", 1}}), 106, {{"ESPECIEPED", "M02"}, {"DATCONTPED", QDate(2026, 3, 6)}});
    write();
    read();
    EXPECT_EQ(records(61, {{31, 45}, {46, 57}, {58, 70}}),
              "2026030502D  1|000101000103|0000000022000;2026030502D  1|000105000105|0000000011000;"
              "2026030502D  2|000102000102|0000000011000;2026030602   1|000106000106|0000000011000");
    EXPECT_EQ(records(90, {{31, 125}}), "61000000049900000007");
}

TEST_F(Sintegra, EachOtherStateGetsItsOwnFile) {
    issue(goodsOrder(), 1);
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNARQUIVO_TEXTO"); });
    user.inForm("TFRMAEXGRAVASINTEGRA", [&] {
        set("CHKGRAVAporESTADO", true);
        user.press("BTNOK");
    });
    user.answer("NÃO EXISTEM OPERAÇÕES INTERESTADUAIS");
    AEX_GRAVASINTEGRA(znFATURA);
    EXPECT_FALSE(files::folderExists("C:\\ARQUIVOS_SINTEGRA"));

    Installation::add("CONTACLI", {{"CODIGOCLI", "C3"}, {"ESTADOCLI", "MG"}});
    issue(goodsOrder(), 2, {{"CODCLIPED", "C2"}});
    issue(goodsOrder({{"M3", 1}}), 3, {{"CODCLIPED", "C3"}});
    issue(goodsOrder(), 4, {{"CODCLIPED", "C2"}});
    write();  // the option is remembered
    read("SINT_PR_01032026a31032026");
    EXPECT_EQ(records(50, {{46, 51}}), "000002;000004");
    read("SINT_MG_01032026a31032026");
    EXPECT_EQ(records(75, {{19, 32}}), "M3");
    EXPECT_EQ(records(90, {{31, 125}}), "50000000015100000001540000000175000000019900000007");
}

TEST_F(Sintegra, TheFormRefusesWhatTheLayoutDoesNotHave) {
    write([&] {
        typePeriod("15/12/2003", "15/01/2004");
        refused("CONVÊNIOS DIFERENTES");
        typePeriod("01/03/2026", "30/04/2026");
        user.type("TXTNATOPESINTEGRA", "4");
        refused("NATUREZA DAS OPERAÇÕES NÃO IDENTIFICADA");
        user.type("TXTNATOPESINTEGRA", "1");
        user.type("TXTFINALIDADE", "4");
        refused("FINALIDADE DO ARQUIVO NÃO IDENTIFICADA");
        user.type("TXTFINALIDADE", "5");
        set("CHKGRAVAporESTADO", true);
        refused("PARA MESES DIFERENTES");
        set("CHKGRAVAporESTADO", false);
    });
    read("SINTEGRA_01032026a30042026");
    EXPECT_EQ(records(10, {{124, 126}}), "315");
}

TEST_F(Sintegra, AFileThatCannotBeWrittenIsNotReportedAsWritten) {
    ASSERT_TRUE(files::makeFolder("C:\\ARQUIVOS_SINTEGRA") &&
                files::makeFolder(pathOf("SINTEGRA_01032026a31032026")));
    expectedMessages = {"CRIAR O ARQUIVO EXTERNO"};
    write();
    EXPECT_REPORTED("ARQUIVO NÃO GRAVADO");
}

TEST_F(Sintegra, TheBooksGiveTheirDocumentsAndTransportBills) {
    book(bookNote("12", {{"5.102", 12}, {"5.102", 18}, {"5.405", 0}}));
    TmanLIVRODOC purchase = bookNote("13", {});
    Installation::add("CONTAFOR", {{"CODIGOFOR", "C1"}, {"RAZSOCFOR", "AÇOS"}, {"ESTADOFOR", "RJ"}});
    purchase.TIPONFDOC = "E";
    purchase.CODFISDOC = "2.102";  // completes another one
    book(purchase);
    Installation::add("CONTACLI", {{"CODIGOCLI", "C3"}, {"RAZSOCCLI", "SEM ESTADO"}});
    TmanLIVRODOC stateless = bookNote("14", {{"5.102", 18}});
    stateless.CLIFORDOC = "C3";
    book(stateless);
    company.create({"LIVROCTE"});
    for (const char* carrier : {"T1", "GONE"})
        Installation::add("LIVROCTE", {{"NUMNOTACTE", 55},
                                       {"DATCONTCTE", znGERAL.DATADIA},
                                       {"CODTRANCTE", carrier},
                                       {"ESPECIECTE", "M57"},
                                       {"CODFISCTE", "1.352"},
                                       {"VALCONTCTE", 8.2}});
    expectedMessages = {"Documento com estado em branco"};
    write([&] { typePeriod("01/03/2026", "31/03/2026"); }, znLIVROS);
    read();
    EXPECT_EQ(records(50, {{39, 40}, {46, 56}, {122, 125}}),
              "SP|0000125102P|1200;SP|0000125102P|1800;SP|0000125405P|0000;RJ|0000132102T|0000");
    EXPECT_EQ(records(70, {{41, 68}}), "57   00005513520000000000820");
    EXPECT_EQ(records(75, {{41, 93}, {105, 108}}), "SEM HISTORICO-ITEM: 1-NF.: 12|1800");
}

}  // namespace
