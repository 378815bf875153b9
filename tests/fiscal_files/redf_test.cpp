#include "fiscal_files/redf/redf.h"

#include "fiscal_company.h"
#include "orders/texts/text_lines.h"

namespace {

struct Redf : FiscalCompany {
    void write(
        const std::function<void()>& fillIn = [] {}, TznSISTEMAS module = znFATURA,
        const QString& picture = {}) {
        run([&] { AEX_GRAVAREDF(module); }, "TFRMAEXGRAVAREDF", fillIn, picture);
    }
    static QStringList linesOf(const QString& name = "M55_01032026a31032026") {
        const QByteArray content =
            files::readFile("C:\\ARQUIVOS_REDF\\EMP01_REDF_" + name + ".TXT").value_or("");
        EXPECT_TRUE(content.startsWith("\xEF\xBB\xBF") && content.endsWith("\r\n"));
        return QString::fromUtf8(content.mid(3)).split("\r\n", Qt::SkipEmptyParts);
    }
};

TEST_F(Redf, AnInvoiceHasItsItemsTotalsAndTransport) {
    issue(goodsOrder({{"A7", 10}, {"M3", 2}, {"Z1", 1}}), 7);
    for (const Installation::Values& leftOut :
         QList<Installation::Values>{{{"DATCONTPED", QDate(2026, 4, 1)}},
                                     {{"ESPECIEPED", "M02"}},
                                     {{"CODFISPED1", ""}},
                                     {{"CODFISPED1", "5.933"}},
                                     {{"CODCLIPED", "GONE"}},
                                     {{"SITUAPED", "N"}},
                                     {{"EMITENFPED", "M"}},
                                     {{"SITUAPED", "D"}}})
        issue(goodsOrder(), 20, leftOut);
    change("CONTACLI", {"C1"}, {{"RAZSOCCLI", "A|B LTDA"}});
    write([] {}, znFATURA, "redf");
    const QStringList lines = linesOf();
    ASSERT_EQ(lines.size(), 8);
    EXPECT_EQ(lines[0], "10|1,00|11222333000181|01/03/2026|31/03/2026");
    EXPECT_EQ(lines[1],
              "20|I||VENDA|0|000007|05/03/2026 08:00:00||1|5102|||45997418000153|A/B LTDA|RUA DAS "
              "FLORES|10||CENTRO|SÃO PAULO|SP|01001000|BRASIL||110042490114");
    EXPECT_EQ(lines[2],
              "30|A7|PARAFUSO A7 (5102)|73181500|UN|10,0000|100,0000|1000,00|000|18,00|10,00|100,00");
    EXPECT_EQ(lines[5],
              "40|1300,00|234,00|0,00|0,00|1300,00|0,00|0,00|0,00|130,00|0,00|1430,00|0,00|0,00|0,00");
    EXPECT_EQ(lines[6], "50|0|" + QString(13, '|'));
    EXPECT_EQ(lines[7], "90|00001|00003|00001|00001|00000");
    EXPECT_REPORTED(
        "considerados....: 8 - Documentos Fora Período...: 1 - Documentos de entrada.....: 0 - Documentos de "
        "Outro Modelo: 1 - Documentos sem CFOP.......: 1 - CFOP de Serviço...........: 1 - Documentos sem "
        "Produto....: 0 - Documentos Sem Cliente....: 1 - Documentos cancelados.....: 3");
}

TEST_F(Redf, TheTotalsHaveTheIssThatIsDueWhoeverPaysIt) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDSERVICOS = serviceOrder(200).KTBPEDSERVICOS;
    order.campCODSERPED = "1401";
    order.campMUNPREPED = serviceOrder(200).campMUNPREPED;
    issue(order, 7);
    write();
    EXPECT_EQ(linesOf().value(3).section('|', -3), "200,00|2,00|4,00");
}

TEST_F(Redf, ACancelledInvoiceKeepsAllItsFieldsHoweverLongTheReason) {
    issue(goodsOrder(), 7, {{"SITUAPED", "C"}});
    issue(goodsOrder(), 8, {{"SITUAPED", "C"}});
    ASSERT_TRUE(FATUROPE_GRAVAITEM({2, opeMOTIVOdoCANCELAMENTO}, QStringList(9, QString(40, 'X'))));
    write();
    const QStringList lines = linesOf();
    ASSERT_EQ(lines.size(), 4);
    EXPECT_TRUE(lines[1].startsWith("20|C|NOTA FISCAL CANCELADA|VENDA|"));
    EXPECT_EQ(lines[2].size(), 350);
    EXPECT_TRUE(lines[2].endsWith("|BRASIL||110042490114"));
    EXPECT_EQ(lines[3], "90|00002|00000|00000|00000|00000");
}

TEST_F(Redf, ConsumerNotesHaveTheSecondLayoutThroughout) {
    for (const char* situation : {"S", "S", "C"})
        issue(goodsOrder({{"A7", 1}, {"M3", 1}}), 7,
              {{"ESPECIEPED", "M02"}, {"SERIEPED", "D"}, {"SITUAPED", situation}});
    write([&] {
        user.type("TXTESPECIEDOC", "M07");
        refused("NÃO SE ENQUADRA");
        user.type("TXTESPECIEDOC", "M02");
        user.type("TXTDIAINI", "32");
        refused("NÃO EXISTE NO MÊS");
        user.type("TXTDIAINI", "05");
        user.type("TXTDIAFIN", "04");
        refused("DIA INICIAL PARA SELEÇÃO MAIOR");
        user.type("TXTDIAFIN", "");
    });
    const QStringList lines = linesOf("M02_05032026");
    ASSERT_EQ(lines.size(), 8);
    EXPECT_EQ(lines[1],
              "20|1||000007|05/03/2026||45997418000153|MERCADO CENTRAL LTDA|RUA DAS FLORES|10||CENTRO|SÃO "
              "PAULO|SP|01001000||220,00|0,00|0,00|0,00|0,00||220,00|||2|||||||2|||");
    EXPECT_EQ(lines[1].count('|'), 35);
    EXPECT_EQ(lines[3], "21|2|M3|1|PARAFUSO M3||1,000|100,00|100,00");
    EXPECT_EQ(lines[7], "90|00002|00004|00000|440,00");
}

TEST_F(Redf, OfTheBooksOnlyTheCompanysOwnNotesAreWritten) {
    TmanLIVRODOC entry = bookNote("12", {{"1.102", 18}, {"1.403", 0}});
    const auto march = [&] { user.type("TXTMESdeREFERENCIA", "03/2026"); };
    Installation::add("CONTAFOR", {{"CODIGOFOR", "C1"}, {"RAZSOCFOR", "STEEL INC"}, {"ESTADOFOR", "EX"}});
    entry.TIPONFDOC = "E";
    book(entry);
    write(march, znLIVROS);
    EXPECT_FALSE(files::folderExists("C:\\ARQUIVOS_REDF"));

    entry.ISNFPROPRDOC = true;
    book(entry);
    write(march, znLIVROS);
    EXPECT_EQ(linesOf().value(1),
              "20|I||COMPRA|0|12|05/03/2026 08:00:00||0|1102||||STEEL INC|||||EXTERIOR|EX||||");
    EXPECT_EQ(linesOf().value(6), "90|00001|00002|00001|00001|00000");
}

}  // namespace
