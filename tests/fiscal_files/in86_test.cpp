#include "fiscal_files/in86/in86.h"

#include "fiscal_company.h"
#include "support/accounting.h"
#include "support/filed_note.h"

namespace {

struct In86 : FiscalCompany {
    void write(const QStringList& boxes, const QString& picture = {}) {
        run(
            AEXIN86_GRAVACAO, "TFRMAEXIN86GRAVACAO",
            [&] {
                user.type("TXTMESREFINI", "03/2026");
                user.type("TXTEMAILdoRESPONSAVEL", "ana@empresa.example");
                user.showTab("Arquivos gerados");
                for (const QString& box : boxes) user.press(box);
            },
            picture);
    }
    static QString file(const QString& stem, int width, const QList<std::pair<int, int>>& positions) {
        return fields(fixedLines("C:\\ARQUIVOS_IN86\\EMP01_" + stem + "_032026.TXT", width), positions);
    }
    static QString persons(const QList<std::pair<int, int>>& positions) {
        return file("491PessoasJuridicasFisicas", 264, positions);
    }
};

TEST_F(In86, NotesOfGoodsBringTheirParticipantsAndProducts) {
    // A customer and a carrier without CNPJ, under one code.
    Installation::add("CONTACLI", {{"CODIGOCLI", "T1"}, {"RAZSOCCLI", "JOÃO"}, {"CGCCLI", "ISENTO"}});
    issue(orderOf(1, 8.2), 7);
    moveToHistory(1);
    issue(goodsOrder({{"A7", 1}, {"M3", 2}}), 8,
          {{"SITUAPED", "C"}, {"CODCLIPED", "T1"}, {"CODTRANPED", ""}});
    issue(goodsOrder({{"Z1", 1}}), 9, {{"SITUAPED", "N"}});
    Installation::change("EMPREINS", {{"NOMETIT", "ANA"},
                                      {"CPFRESPINS", "52998224725"},
                                      {"NOMECONTAD", "RUI"},
                                      {"CPFCONTEMP", "11144477735"}});
    write({"CHK431NOTASMERCADORIAS", "CHK432ITENSNOTASMERCADORIAS"}, "in86");

    EXPECT_EQ(file("431MestreMercadoriasServicos", 440,
                   {{1, 25}, {26, 39}, {60, 64}, {213, 226}, {288, 290}, {306, 307}, {410, 440}}),
              "S551    00000000805032026|T1|30000||CIF|S2|00000000000000000;"
              "S551    00000000705032026|45997418000153|00820|T1-2|CIF|N2|00000000000000000");
    EXPECT_EQ(persons({{9, 22}, {65, 134}, {135, 194}, {257, 264}}),
              "45997418000153|MERCADO CENTRAL LTDA|RUA DAS FLORES, 10|01001000;T1|JOÃO||00000000;T1-2|RÁPIDO "
              "SUL||00000000");
    EXPECT_EQ(file("432ItensMercadoriasServicos", 302,
                   {{26, 48}, {94, 111}, {142, 148}, {183, 188}, {223, 231}, {300, 302}})
                  .section(';', 2),
              "001A7|5102      73181500|0082000|101000|000101800|S50");
    EXPECT_EQ(file("495TabelaMercadoriasServicos", 73, {{9, 28}, {29, 73}}), "A7|PARAFUSO A7;M3|PARAFUSO M3");
    EXPECT_REPORTED("Total Registros gravados................: 10");
    EXPECT_REPORTED("Total de Pedidos Não selecionados..: 1 Total de Notas fiscais Gravadas....: 2");
    EXPECT_REPORTED("NOME:ASSINATURA: ANA CPF....: 52998224725");
    EXPECT_REPORTED("NOME:ASSINATURA: RUI CPF....: 11144477735");
}

TEST_F(In86, NotesKeepTheCnpjThatTheirCustomerHadThen) {
    const QString key = fileNote(7, znGERAL.DATADIA,
                                 "<CNPJ>60746948000112</CNPJ><xNome>MERCADO ANTIGO</xNome>"
                                 "<enderDest><CEP>80010000</CEP></enderDest>");
    issue(goodsOrder(), 7, {{"IDENFEPED", key}});
    issue(goodsOrder(), 8);
    change("CONTACLI", {"C1"}, {{"DATAALT", znGERAL.DATADIA}});
    write({"CHK431NOTASMERCADORIAS"});
    EXPECT_EQ(file("431MestreMercadoriasServicos", 440, {{9, 17}, {26, 39}}),
              "000000007|60746948000112;000000008|45997418000153");
    EXPECT_EQ(persons({{9, 22}, {65, 134}, {257, 264}}).section(';', 0, 1),
              "45997418000153|MERCADO CENTRAL LTDA|01001000;60746948000112|MERCADO ANTIGO|80010000");
}

TEST_F(In86, TheItemsOfAServiceNoteAddUpToTheIssDue) {
    TmanFATURPED order = serviceOrder(100);
    order.KTBPEDSERVICOS.first().PEM_ISCODBASISS = true;
    for (const int place : {2, 3}) {
        TTKTBPEMSERePRO line = order.KTBPEDSERVICOS.first();
        line.PEM_CODMATPEM = QString::number(place).rightJustified(10);
        order.KTBPEDSERVICOS << line;
    }
    issue(order, 9, {{"VALISSCPED", 6.01}});
    issue(serviceOrder(19.99), 3);
    issue(serviceOrder(5), 9, {{"EMITENFPED", "M"}});  // billed within a contract's note
    write({"CHK435NOTASSERVICOS", "CHK436ITENSNOTASSERVICOS"});
    EXPECT_EQ(file("435MestreNotasServicos", 110, {{6, 14}, {23, 36}, {49, 53}, {110, 110}}),
              "000000003|45997418000153|01999|N;000000009|45997418000153|30000|N");
    EXPECT_EQ(persons({{9, 22}}), "45997418000153");
    EXPECT_EQ(file("436ItensNotasServicos", 163, {{23, 25}, {142, 146}, {161, 163}}),
              "001|01999|040;001|10000|200;002|10000|200;003|10000|201");
}

TEST_F(In86, ANoteOfGoodsAndServicesStandsAmongBoth) {
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.KTBPEDPRODUTOS.first().PEM_VALDCOMPEM = 1.15;
    order.KTBPEDSERVICOS = serviceOrder(8.2).KTBPEDSERVICOS;
    order.campCODSERPED = "1401";
    order.campMUNPREPED = serviceOrder(8.2).campMUNPREPED;
    issue(order, 7);
    write({"CHK431NOTASMERCADORIAS", "CHK432ITENSNOTASMERCADORIAS", "CHK435NOTASSERVICOS",
           "CHK436ITENSNOTASSERVICOS"});
    EXPECT_EQ(file("431MestreMercadoriasServicos", 440, {{9, 17}, {48, 64}, {65, 81}}),
              "000000007|00000000000010000|00000000000000115");
    EXPECT_EQ(file("432ItensMercadoriasServicos", 302, {{9, 17}, {29, 48}}), "000000007|A7");
    EXPECT_EQ(file("435MestreNotasServicos", 110, {{6, 14}, {37, 53}, {54, 70}}),
              "000000007|00000000000000820|00000000000000000");
    EXPECT_EQ(file("436ItensNotasServicos", 163, {{6, 14}, {91, 107}}), "000000007|00000000000000820");
}

TEST_F(In86, BillingOffersItsOwnGroupsAndWritesEmptyOnes) {
    run(AEXIN86_GRAVACAO, "TFRMAEXIN86GRAVACAO", [&] {
        refused("NÃO FOI INFORMADO NENHUM ARQUIVO");
        user.showTab("Arquivos gerados");
        EXPECT_FALSE(user.findWidget("CHK421PAGTOSRECTOS").isEnabled());
        user.press("CHK491CADASTROdePESSOAS");
        user.picture("in86_groups");
        refused("MAIL");
        user.type("TXTEMAILdoRESPONSAVEL", "ana@empresa.example");
        refused("INICIAL");
        user.type("TXTMESREFINI", "03/2026");
    });
    EXPECT_EQ(persons({{1, 264}}), "");
}

TEST_F(In86, TheBooksHaveTheirNotesOfServices) {
    TmanLIVRODOC note = bookNote("000015", {});
    note.ESPECIEDOC = "NFS";
    note.CODSERDOC = "1401";
    note.VALCONTDOC = 8.2;
    book(note);
    book(bookNote("16", {{"5.102", 18}}));
    znGERAL.KznSISTEMAATUAL = znLIVROS;
    write({"CHK436ITENSNOTASSERVICOS"});
    EXPECT_EQ(file("436ItensNotasServicos", 163, {{6, 14}, {26, 45}, {104, 107}}), "000000015|1401|0820");
    EXPECT_EQ(file("495TabelaMercadoriasServicos", 73, {{29, 73}}), "MANUTENÇÃO");
}

TEST_F(In86, CommitmentsStockAndAssets) {
    issue(goodsOrder(), 7);
    Installation::add("CONTAHCO", {{"CLIFORCOM", "GONE"},
                                   {"REFECOM", "X"},
                                   {"TIPOCOMCOM", "P"},
                                   {"SITUACOM", "L"},
                                   {"DATLIQCOM", QDate(2026, 3, 9)},
                                   {"VALTITCZ", 1.15}});
    znGERAL.KznSISTEMAATUAL = znCONTAS;
    write({"CHK421PAGTOSRECTOS"});
    EXPECT_EQ(file("421PagtosRectos", 178, {{1, 28}, {29, 42}, {43, 50}, {112, 118}}),
              "1.01.02.001|45997418000153|05032026|110000C;|GONE|09032026|000115P");
    EXPECT_EQ(persons({{9, 22}, {65, 134}}), "45997418000153|MERCADO CENTRAL LTDA;GONE|");

    znGERAL.KznSISTEMAATUAL = znESTOQUE;
    write({"CHK451MOVTOESTOQUE", "CHK452REGISTROINVENTARIO"});
    EXPECT_EQ(file("451ControleEstoque", 154, {{1, 20}, {42, 49}, {100, 120}}),
              "A7|05032026|UN 00000000000010000S");
    EXPECT_EQ(file("452RegistroInventario", 66, {{1, 29}}), "310320261A7;310320261M3;310320261Z1");

    // The last month before the stock's fiscal year, not the one that ends it.
    Installation::change("ESTOQINS", {{"PRIMESATUE", "04/2026"}});
    Installation::change("ESTOQMAT", {{"QTDEANT", 7}});
    write({"CHK452REGISTROINVENTARIO"});
    EXPECT_EQ(file("452RegistroInventario", 66, {{10, 11}, {33, 49}}).section(';', 0, 0),
              "A7|00000000000007000");

    company.create({"ATIVOBEM", "ATIVOBAI", "ATIVOGRU"});
    Installation::add("ATIVOGRU", {{"CODGRUPO", "G"}, {"CONTAATI", "1.02"}, {"TAXADEPR", 10}});
    Installation::add("ATIVOBAI", {{"CODBEM", "B1"}, {"NUMORDBAI", 1}, {"BAIDATBEM", QDate(2026, 1, 2)}});
    Installation::add("ATIVOBEM", {{"CODBEM", "B1"},
                                   {"CODTRABEM", "D"},
                                   {"CODGRUPO", "G"},
                                   {"NUMORDBAI", 1},
                                   {"INIDEPBEM", "02/2020"}});
    Installation::add("ATIVOBEM", {{"CODBEM", "B2"}, {"CODTRABEM", "D"}});
    Installation::add("ATIVOBEM", {{"CODBEM", "B3"}});
    znGERAL.KznSISTEMAATUAL = znATIVO;
    write({"CHK471CADASTROBENS"});
    EXPECT_EQ(file("471CadastroBens", 271, {{1, 20}, {87, 114}, {217, 229}, {264, 271}}),
              "B1|1.02|0102202001000|02012026;B2||0000000000000|00000000");
}

TEST_F(In86, AccountingHasBothSidesOfItsEntriesAndTheirBalances) {
    const Accounting accounting(company);
    company.open();
    TmanFATURPED order = goodsOrder();
    order.campCODEVEPED = "VENDA";
    issue(order, 7);
    Accounting::takeEntries();
    Installation::add("CONTBCEN", {{"CODCEN", "ADM"}, {"NOMECEN", "ADMINISTRAÇÃO"}});
    znGERAL.KznSISTEMAATUAL = znCTGERAL;
    write({"CHK411LACTOSCONTABEIS", "CHK412SALDOSMENSAIS", "CHK492PLANOCONTAS", "CHK493CENTROCUSTO"});
    EXPECT_EQ(file("411LancamentosContabeis", 284, {{9, 36}, {65, 92}, {104, 110}, {135, 142}}),
              "1.01.02.001|3.01.01.001|110000D|VENDA NF;3.01.01.001|1.01.02.001|110000C|VENDA NF");
    EXPECT_EQ(file("412SaldosMensais", 106, {{1, 36}, {100, 106}}),
              "010320261.01.02.001|110000D;010320263.01.01.001|110000C");
    EXPECT_TRUE(file("492PlanoContas", 110, {{9, 36}, {37, 65}}).contains("1.01.02.001|A1.01.02;"));
    EXPECT_EQ(file("493CentroCusto", 81, {{9, 36}, {37, 81}}), "ADM|ADMINISTRAÇÃO");
}

}  // namespace
