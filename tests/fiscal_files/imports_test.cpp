// Files that come in: the tax burden, prices, orders.
#include "fiscal_files/imports/imports.h"

#include <gmock/gmock.h>

#include <QMessageBox>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/default_cfops.h"
#include "company/tax_data.h"
#include "fiscal_files/text_files/layouts.h"
#include "framework/codes/dates.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "orders/integration/cancellation.h"
#include "orders/record/order_store.h"
#include "orders/saving/proposals.h"
#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/tables/interrupted_changes.h"
#include "support/accounting.h"
#include "support/company_mail.h"
#include "support/failing_disk.h"
#include "support/lines.h"
#include "support/listings.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

class Imports : public testing::Test, protected OrderCompany {
  protected:
    Imports() { company.create({"ZUNOPLAY", "CONTAARE", "CONTAADM"}); }

    void storeLayout(FileLayout layout) {
        const OpenTables opened(DMARQUIVOS.TBZUNOPLAY);
        layout.NOMELAY = "PADRAO";
        layout.NOMARQLAY = path;
        layout.TAMREGLAY = 200;
        ASSERT_TRUE(layout.GRAVACAO_LAYOUT());
    }
    void read(
        void (*reader)(), const QStringList& lines, const std::function<void()>& answers = [] {}) {
        const QString text = lines.join("\r\n");
        ASSERT_TRUE(files::writeFile(path, isInUtf8 ? text.toUtf8() : files::toAnsi(text)));
        keep(printedOnce(user, reader, [&] {
            user.inForm("TFRMZUNOPLAYMANUT", [&] { user.press("BTNLEITURA"); });
            answers();
        }));
    }
    void keep(const QStringList& lines) { report = lines.join(' ').simplified().toStdString(); }
    void expectListed(std::initializer_list<const char*> texts) {
        for (const char* text : texts) EXPECT_THAT(report, testing::HasSubstr(text));
    }

    TestUser user;
    const QString path = "C:\\DADOS\\A.TXT";
    bool isInUtf8 = false;
    std::string report;
};

TEST_F(Imports, TheTaxBurdenReachesWhatHasNoRatesOfItsOwn) {
    const TestServer server("ftp");
    letLoginsGoInClear();
    const std::pair<QString, QString> account[] = {{"HOST", "127.0.0.1"},
                                                   {"PORTA", QString::number(server.port())},
                                                   {"USERNAME", "maria"},
                                                   {"PASSWORD", "senha"}};
    for (const auto& [key, value] : account) TiniTRATA(iniZUNOINST).GRAVACAO_INI("FTP", key, value);
    znGERAL.KNOMEdoARQUIVO_IBPT = "IBPT";
    QDir(server.folder()).mkpath("ftp/web/forminfo");
    const auto publish = [&](const QByteArray& content) {
        QFile file(server.folder() + "/ftp/web/forminfo/IBPT_SP.txt");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content));
    };
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "7318.15.00"}, {"FLAG_CLF", "P"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "03"}, {"CODNCMCLF", "8471.30.12"}, {"CODEXCECLF", 1}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "14.01"}});
    const QByteArray rates =
        "73181500;;0;PARAFUSOS;13.45;4.2;18;0.00;i;f;CHAVE;26.1.A;IBPT\n"
        "73181500;x;0;DE NOVO;1.00;1.00;1.00;1.00;i;f;CHAVE;26.1.A;IBPT\n"
        "84713012;01;0;COMPUTADORES;134.50;1.00;1.00;1.00;i;f;CHAVE;26.1.A;IBPT\n"
        "1401;;2;CONSERTO;13.45;15.45;0.00;3,9;i;f;CHAVE;26.1.A;IBPT\n"
        "84713012;01;0;CORTADO;1";

    publish("codigo;ex;tabela;descricao;aliqNac;aliqImp\n" + rates);
    bool isRead = true;
    const auto readRates = [&] { isRead = AEX_LEITURACARGATRIBUTARIA(); };
    keep(printedOnce(user, readRates, [] {}));
    EXPECT_FALSE(isRead);
    expectListed({"NÃO ESTÁ COM A VERSÃO ATUALIZADA", "Fiscais Consideradas: 0"});

    publish("codigo;ex;tipo;descricao;nacionalfederal;importadosfederal;estadual\n" + rates);
    keep(printed(user, readRates, "tax_burden"));
    EXPECT_TRUE(isRead);
    EXPECT_EQ(rows("ESTOQCLF", "ALIFEDNCLF ALIFEDICLF ALIESTNCLF VERIBPTCLF"),
              "13.45|4.2|18|26.1.A;0|0|0|;0|0|0|");
    EXPECT_EQ(rows("LIVROSER", "ALIFEDISMU ALIMUNNSMU CHVIBPTSMU"), "15.45|3.9|CHAVE");
    expectListed({"JÁ INFORMADO ANTERIORMENTE NO ARQUIVO: 7318.15.00", "NA LINHA 4", "NA LINHA 6",
                  "7318.15.00 2 01,02", "IBPT Com Erros...............: 3", "Fiscais Desprezadas.: 2"});
}

class PriceFile : public Imports {
  protected:
    PriceFile() {
        FileLayout layout = FileLayout::blank(KMODELO_PRECOS);
        for (int i = 0; i < 5; ++i) {
            layout.TBLAYCAM[i].E1_INICIO = 1 + i * 10;
            layout.TBLAYCAM[i].E1_TAMCAM = 10;
        }
        layout.TBLAYCAM[2].E1_DECCAM = 2;
        storeLayout(layout);
        company.add("ESTOQPRE", {{"CODIGOPRE", "VAREJO"}});
    }
};

TEST_F(PriceFile, IsReadWhollyOrCanBeReadAgain) {
    for (const char* product : {"A7", "M3", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 0}});
    ASSERT_TRUE(files::writeFile(path,
                                 "A7        VAREJO          1000\nM3        VAREJO          1000\n"
                                 "Z1        VAREJO          1000\n"));
    std::optional<FailingDisk> disk;
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMZUNOPLAYMANUT", [&] {
        user.press("BTNLEITURA");
        disk.emplace(25);  // after the first price
    });
    EXPECT_THROW(PRECO_LE_ARQEXTERNO(), TableError);
    disk.reset();
    EXPECT_TRUE(settleInterruptedChanges(Installation::folder()));
    EXPECT_EQ(company.count("ESTOQMPR"), 0);
}

TEST_F(PriceFile, GoesIntoItsTableUnlessAnythingIsWrongWithAPrice) {
    company.add(
        "ESTOQMPR",
        {{"CODMATMPR", "M3"}, {"CODPREMPR", "VAREJO"}, {"PREMOEMPR", 2}, {"PESBRUMPR", 3}, {"PESLIQMPR", 2}});
    for (const char* product : {"A7", "M3"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 0}});

    company.logIn("MARIA", {138});
    user.answer("Atualiza Preço de Venda dos produtos");
    PRECO_LE_ARQEXTERNO();  // who may not change prices can't read them from a file either
    company.logIn("ANA");
    read(PRECO_LE_ARQEXTERNO,
         {"A7        VAREJO      1.234,56                 1,5", "M3        VAREJO          8,20",
          "Z1        VAREJO           100", "X9        ATACADO            0         1         2",
          "M3        VAREJO           9999999999999", "\x01ÿ", "M3        VAREJO    0000012x45",
          "A7        VAREJO          12,5", "A7        VAREJO        -12,50",
          "M3        VAREJO           100      1.50", "M3        VAREJO             8"});
    EXPECT_EQ(company.count("ESTOQMPR"), 2);
    EXPECT_EQ(figure("ESTOQMPR", {"A7"}, "PREVENMPR"), 1234.56);
    EXPECT_EQ(figure("ESTOQMPR", {"A7"}, "PESBRUMPR"), 1.5);
    EXPECT_EQ(figure("ESTOQMPR", {"M3"}, "PREVENMPR"), 8.2);
    EXPECT_EQ(figure("ESTOQMPR", {"M3"}, "PREMOEMPR"), 0);
    EXPECT_EQ(figure("ESTOQMPR", {"M3"}, "PESBRUMPR"), 3);
    expectListed({"PRODUTO COM PREÇO NO CADASTRO",
                  "PREÇOS: ATACADO PREÇO DE VENDA EM R$ NAO FOI INFORMADO PESO LÍQUIDO MAIOR",
                  "MAIOR QUE O PERMITIDO", "PESO INCOMPLETO", "Desprezados.............: 9"});
    EXPECT_TRUE(files::fileExists(path + "JaLido"));

    read(PRECO_LE_ARQEXTERNO,
         {"M3        VAREJO           950", "M3        VAREJO    0000012", "M3        VAREJO          12"});
    EXPECT_EQ(figure("ESTOQMPR", {"M3"}, "PREVENMPR"), 9.5);
    expectListed({"PESO INCOMPLETO", "Desprezados.............: 2"});
}

class OrderFile : public Imports {
  protected:
    OrderFile() {
        storeLayout(FileLayout::blank(KMODELO_PEDIDOS));
        company.add("FATURTRA", {{"CODTRANS", "CORREIO"}, {"NOMETRANS", "CORREIO"}});
    }
    static QString customer(const QString& code, const QString& name, const QString& cnpj) {
        return lineWith({{1, "20"},
                         {18, "C" + code},
                         {29, name},
                         {69, cnpj},
                         {99, "RUA NOVA"},
                         {139, "SÃO PAULO"},
                         {164, "SP01310100"}});
    }
    static QString order(const QString& key, const QString& terms = "1X", const QString& cfop = "5.102") {
        return lineWith({{1, "30" + key},
                         {18, "OC-7"},
                         {30, "00001050" + terms},
                         {41, "04/03/26"},
                         {77, cfop},
                         {93, "C1"},
                         {103, "ENTREGAR CEDO"}});
    }
    static QString product(const QString& key, const QString& code = "A7",
                           const QString& figures = "000002000000012345") {
        return lineWith({{1, "36" + key}, {32, figures}, {110, code}});
    }
    void readOrders(const QStringList& records) {
        read(AEX_LE_PEDIDOS, QStringList{"0015/01/26"} + records << "99");
    }
};

TEST_F(OrderFile, AnOrderIsRecordedAsIfTypedAndItsFileIsKnownAgain) {
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("LEITURAARQEXTERNO", "LISTAREGOK", "S");
    readOrders({order("A"), product("A"), "XX"});
    const TmanFATURPED stored = loaded(1);
    EXPECT_EQ(stored.campORIGEMPED + stored.campNOMENATPED + stored.KTBOBSPEDFISCO.first(),
              "AVENDAENTREGAR CEDO");
    EXPECT_EQ(stored.campDATAPED, QDate(2026, 3, 4));
    EXPECT_EQ(stored.campVALMATPED, 246.9);
    EXPECT_EQ(stored.campVALFREPED, 10.5);
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CSTICMPEM ALIQICMPEM"), "A7|000|18");
    expectListed({"Pedido: 1 - Cliente: C1 Incluído", "Controle/Outros..: 3"});
    EXPECT_EQ(rows("ZUNOPLAY", "TOTLIDLAY"), "      1631");

    ASSERT_TRUE(files::renameFile(path + "JaLido", path));
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("TFRMZUNOPLAYMANUT", [&] { user.press("BTNLEITURA"); });
    user.answer("MESMO arquivo já Lido", "Não");
    AEX_LE_PEDIDOS();
    EXPECT_EQ(company.count("FATURPED"), 1);
    EXPECT_TRUE(files::fileExists(path));

    readOrders({order("B"), product("B"), "XX"});  // another one, with the same figures
    EXPECT_EQ(company.count("FATURPED"), 2) << report;
}

TEST_F(OrderFile, APurchaseOrderOfManyProductsGoesOnInTheNextOrder) {
    readOrders({order("A"), product("A", "Z1"), order("B"), product("B", "A7"), product("B", "Z1")});
    readOrders({order("C"), product("C", "M3"), product("C", "A7")});  // the next day
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM NUMPCOPEM ITEMPCOPEM"),
              "1|Z1|OC-7|1;2|A7|OC-7|2;2|Z1|OC-7|1;3|A7|OC-7|2;3|M3|OC-7|3")
        << report;
}

TEST_F(OrderFile, WhatTheFileLeavesOpenComesFromTheRegisters) {
    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    taxes.RECISSINS = "1401";
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS() && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102"));
    change("FATURTRA", {"CORREIO"}, {{"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "SP"}});
    readOrders({order("A", "1X", ""), product("A", "M3", "000003"), order("B"),
                lineWith({{1, "38B"}, {18, "0000150000000200000000REVISÃO"}})});
    EXPECT_EQ(rows("FATURPED", "CONTEUDPED CODFISPED1 VALMATPED VALSERPED CODTRANPED PLACAPED"),
              "M|5.102|300|0|CORREIO|ABC-1234;S||0|300||")
        << report;

    // Where each product has a code of its own, none of them has the usual one, and a gift may come first.
    for (const char* code : {"5.405", "5.101"}) addCfop(code);
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    const auto productWith = [](const char* code, const char* cfop) {
        return lineWith({{1, "36C"}, {32, "000003"}, {110, code}, {169, cfop}});
    };
    readOrders({order("C", "1X", ""), productWith("Z1", "5.910"), productWith("A7", "5.405"),
                productWith("M3", "5.101")});
    EXPECT_EQ(loaded(3).campCODFISPED1, "5.405") << report;

    // Who has counted his services anew changes the order himself.
    readOrders({order("B"), lineWith({{1, "38B"}, {18, "0000170000000200000000REVISÃO"}})});
    expectListed({"300,00. O ARQUIVO TEM OUTRAS QUANTIDADES: SERVIÇO 1 1,700 EM VEZ DE 1,500 - Pedido: B"});
}

// Each order of a representative that had soap beside the shampoo was refused.
TEST_F(OrderFile, GoodsWithoutAMarginAreSoldToAShopWithoutSubstitution) {
    addCfop("5.403", {{"CSTICMFIS", "010"}, {"NATUREFIS", "VENDA COM ST"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add(
        "ESTOQCLF",
        {{"CODIGOCLF", "02"}, {"NOMECLF", "SABONETE"}, {"CODNCMCLF", "3401.30.00"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}, {"STRPERRED", 12}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.403"}});
    readOrders(
        {order("A", "1X", ""), product("A", "M3"), product("A"), order("B", "1X", ""), product("B", "M3")});
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM CODFISPEM CSTICMPEM"),
              "1|A7|5.403|010;1|M3|5.102|000;2|M3|5.102|000")
        << report;
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALSTRPED"), "5.403|10.53;5.102|0");
    EXPECT_EQ(loaded(1).campNOMENATPED + ", " + loaded(2).campNOMENATPED, "VENDA COM ST, VENDA");
    expectListed({"POIS NÃO HÁ IVA PARA O ESTADO DO CLIENTE. CFOP: M3: DE 5.403 PARA 5.102 Se",
                  "anterior. - Pedidos: A, B"});

    // The file has no place for the letter by which gifts are under it. Another one is for what has no IPI.
    for (const char* code : {"5.910", "5.910T", "5.910U"})
        addCfop(code, {{"OPERAFIS", "O"},
                       {"MATBASFFIS", "N"},
                       {"CSTICMFIS", code[5] ? "010" : "000"},
                       {"CSTIPIFIS", code[5] == 'U' ? "51" : "50"}});
    const auto gift = [](const char* key, const char* code) {
        return product(key, code).leftJustified(168) + "5.910";
    };
    readOrders({order("C", "1X", ""), product("C"), gift("C", "M3"), gift("C", "Z1")});
    const QString columns = "CODMATPEM CODFISPEM CSTICMPEM";
    EXPECT_TRUE(rows("FATURPEM", columns).endsWith("A7|5.403|010;M3|5.910|000;Z1|5.910T|010")) << report;

    // Nor does it tell which goods have their base reduced.
    addCfop("5.910R", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "070"}});
    readOrders({order("D", "1X", ""), product("D"), gift("D", "Z1")});
    EXPECT_TRUE(rows("FATURPEM", columns).endsWith("A7|5.403|010;Z1|5.910|000")) << report;
    expectListed({"informe em CFOP do produto: 5.910R ou 5.910T. - Pedido: D"});
}

// Bleach has it at zero, and the file no place for the letter: each order with it was refused, or the soap
// beside it had no IPI.
TEST_F(OrderFile, GoodsHaveTheLetterThatTellsWhetherTheyOweIpi) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "020"}});
    company.add("ESTOQCLF",
                {{"CODIGOCLF", "02"}, {"NOMECLF", "AGUA SANITARIA"}, {"CODNCMCLF", "2828.90.11"}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.101") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.101"));
    for (const QString code : {"5.101", "6.101"}) {
        addCfop(code);
        addCfop(code + "Z", {{"CSTIPIFIS", "51"}});
        // Others are at zero, too, with a reduced base at home.
        addCfop(code + "R", {{"CSTIPIFIS", "51"}, {"CSTICMFIS", code == "5.101" ? "020" : "000"}});
    }
    readOrders({order("A", "1X", ""), product("A"), product("A", "M3"),
                lineWith({{1, "30B"}, {38, "1X"}, {93, "C2"}}), product("B", "M3")});
    const QString before = rows("FATURPEM", "CODMATPEM CODFISPEM VALIPIPEM");
    EXPECT_EQ(before, "A7|5.101|25.22;M3|5.101Z|0;M3|6.101Z|0") << report;
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.101;6.101Z");

    // Where most goods have it at zero, the others have the letter.
    for (const QString code : {"5.101", "6.101"}) {
        change("LIVROFIS", {code}, {{"CSTIPIFIS", "51"}});
        change("LIVROFIS", {code + "Z"}, {{"CSTIPIFIS", "50"}});
    }
    readOrders({order("C", "1X", "5.101"), product("C"), product("C", "M3")});
    const QString after = before + ";A7|5.101Z|25.22;M3|5.101|0";
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODFISPEM VALIPIPEM"), after) << report;

    // Nor do they owe PIS, like the pasta of who also makes chocolate wafers.
    change("LIVROFIS", {"5.101"}, {{"CSTPISFIS", "06"}, {"CSTFINFIS", "06"}});
    readOrders({order("D", "1X", "5.101"), product("D"), product("D", "M3")});
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODFISPEM VALIPIPEM"), after + ";A7|5.101Z|25.22;M3|5.101|0")
        << report;
}

// A shop has its customers in common with the wholesaler, who withholds the ICMS for them.
TEST_F(OrderFile, ACustomersCfopThatTheOfficeHasNeverFilledInGivesWay) {
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    for (const char* code : {"5.403", "6.403"}) addCfop(code, {{"CSTICMFIS", ""}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.403"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    readOrders({order("A", "1X", ""), product("A"), order("B"), product("B"),
                lineWith({{1, "30C"}, {38, "1X"}, {93, "C2"}}), product("C")});
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;5.102;6.102") << report;

    // That of a shop is none for a consumer.
    addCfop("6.108");
    change("CONTACLI", {"C2"},
           {{"CODFISCLI", "6.102"}, {"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    readOrders({lineWith({{1, "30D"}, {38, "1X"}, {93, "C2"}}), product("D")});
    EXPECT_EQ(loaded(4).campCODFISPED1, "6.108") << report;
}

TEST_F(OrderFile, ConsumersInOtherStatesAreSoldToUnderTheirOwnCfop) {
    for (const char* code : {"6.108", "6.102LIVRO", "6.108LIVRO"}) addCfop(code);
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    change("CONTACLI", {"C1"},
           {{"ESTADOCLI", "PR"}, {"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    readOrders(
        {order("A", "1X", ""), product("A"), lineWith({{1, "30B"}, {38, "1X"}, {93, "C2"}}), product("B")});
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "6.108;6.102") << report;
    EXPECT_EQ(loaded(2).campCODFRETPED, "1") << "the carrier comes though the freight is free";
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102LIVRO"));
    readOrders({order("C", "1X", ""), product("C")});
    EXPECT_EQ(loaded(3).campCODFISPED1, "6.108LIVRO") << report;
}

TEST_F(OrderFile, AnOrderIsTaxedForTheAddressThatCameWithIt) {
    addCfop("6.108");
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    const QString here = customer("C1", "MARIA", "45997418000153"),
                  there = QString(here).replace("SÃO PAULO", "CURITIBA ").replace("SP01310100", "PR80010000");
    readOrders({here, order("A", "1X", ""), product("A"), there, order("B", "1X", ""), product("B")});
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;6.108") << report;
    // Some shops name a new customer only after his order.
    readOrders({order("C", "1X", "").replace("C1 ", "C5 "), product("C"),
                customer("C5", "PEDRO", "45997418000234"), lineWith({{1, "21CC5"}, {155, "SÉ"}}),
                lineWith({{1, "22CC5"}, {14, "10"}}), order("D", "1X", ""), product("D")});
    EXPECT_EQ(rows("FATURPED", "CODCLIPED"), "C1;C1;C5;C1") << report;
}

TEST_F(OrderFile, GoodsWithoutAPriceHaveThatOfATypedOrder) {
    znGERAL.KCODMOEMAT = "USD";
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}, {"PREVENMOE", 20}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 70}});
    change("ESTOQMAT", {"Z1"}, {{"PRECOVEN", 0}});
    const QString figures = "000002";
    readOrders({order("A"), product("A", "A7", figures), product("A", "M3", figures), order("B"),
                product("B", "Z1", figures), order("C"), product("C", "M3", figures + "000000008000")});
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM VALITEPEM"), "A7|200;M3|140;M3|160") << report;
    EXPECT_EQ(loaded(3).KTBPEDPRODUTOS[0].PEM_INFORMADOS.left(1), "S")
        << "it holds for another customer, too";
    expectListed({"VALOR UNITÁRIO DO PRODUTO Z1 NÃO FOI INFORMADO (REG.36) - Pedido: B",
                  "O ARQUIVO TEM O PRODUTO M3 POR 80,00, E O PREÇO DO CLIENTE É 70,00 - Pedido: C"});

    // Goods for a branch are worth what was paid for them.
    addCfop("5.152", {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}, {"NATUREFIS", "TRANSFERÊNCIA"}});
    change("ESTOQMAT", {"Z1"}, {{"PRECOVEN", 100}, {"ULTVALENT", 62.5}});
    readOrders({order("D", "1X", "5.152"), product("D", "Z1", figures)});
    EXPECT_EQ(loaded(4).campVALMATPED, 125) << report;

    // A tenth less than 12.35 is 11.115, for which the file has no place.
    change("ESTOQMAT", {"Z1"}, {{"PRECOVEN", 12.35}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "Z1"}, {"PERCPRETPR", 10}});
    readOrders({order("E"), product("E", "Z1", figures + "000000001111")});
    EXPECT_THAT(report, testing::Not(testing::HasSubstr("O PREÇO DO CLIENTE É")));
}

TEST_F(OrderFile, AFirstReadingWorksOrSaysWhichSettingIsMissing) {
    ASSERT_TRUE(DMFATURA.TBFATURTRA.seek("CORREIO") && removeRecord(DMFATURA.TBFATURTRA));
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T9"}});  // a carrier of another company with the same customers
    readOrders({order("A"), product("A"), order("B"),
                lineWith({{1, "38B"}, {18, "0000150000000200000000REVISÃO"}}), order("C", "1X", ""),
                product("C")});
    expectListed({"cadastre a transportadora CORREIO", "\"Dados Fiscais\", ISS", "CFOP padrão para Pedido"});
    EXPECT_TRUE(files::fileExists(path)) << "nothing was taken";

    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T1"}});
    readOrders({order("A"), product("A")});
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTRANPED"), "C1|T1") << report;
}

TEST_F(OrderFile, AnOrderHasTheTermsAndWithholdingsOfItsCustomer) {
    TinsFISCAIS taxes;
    ASSERT_TRUE(taxes.LE_DADOSFISCAIS());
    taxes.RECISSINS = "1401";
    ASSERT_TRUE(taxes.INS_GRADADOSFISCAIS() && GRAVAFLAG(flg16EMPTEMVEN, "S"));
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 5}});
    company.add("CONTACCC", {{"CODIGOCCC", "CC1"}, {"NOMECONCCC", "CONTA MOVIMENTO"}});
    company.add("CONTATCO", {{"CODIGOTCO", "DIN"}, {"NOMECOMTCO", "DINHEIRO"}, {"TIPOLANTCO", "C"}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODCONTACL", "CC1"}, {"CODCOMCLI", "DIN"}});
    change("FATURTCP", {"1X"}, {{"INFPAGTCP", "15"}});
    readOrders({order("A"), product("A"), lineWith({{1, "30B"}, {38, "1X"}, {77, "5.102"}, {93, "C1"}}),
                lineWith({{1, "38B"}, {18, "0000100000006000000000REVISÃO"}})});
    EXPECT_EQ(rows("FATURPED", "CODVENPED COMIVENPED CODCCCPED CODTCOPED INFPAGPED"),
              "V1|5|CC1|DIN|15;V1|5|CC1|DIN|99")
        << report;
    EXPECT_EQ(rows("FATURPED", "VALSERPED VALLIQPED").section(';', 1), "6000|5631");
}

TEST_F(OrderFile, WhatItSaysStaysWhenTheOrderPassesToAnotherCustomer) {
    ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}});
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "V1"}, {"CODTCPCLI", "1X"}, {"CODTRACLI", "CORREIO"}});
    readOrders({order("A").replace(81, 2, "V1"), product("A"), order("B", "  "), product("B")});
    for (const auto& [number, origin] : {std::pair{1, Origin::Typed}, {2, Origin::Register}}) {
        const QString origins = loaded(number).campORIGENSPED;
        for (const Brought value : {Brought::Terms, Brought::Salesman})
            EXPECT_EQ(originOf(origins, value), origin) << number;
        EXPECT_EQ(originOf(origins, Brought::Carrier), Origin::Typed) << "that of all such orders";
    }
}

TEST_F(OrderFile, EachCustomerGetsHisOwnRecordsAndKeepsHisRegistration) {
    const auto contact = [](const QString& code, const QString& district) {
        return lineWith({{1, "21C" + code}, {155, district}});
    };
    readOrders({customer("C1", "MERCADO NOVO", "45997418000153"), contact("C2", "ALHEIO"),
                customer("B", "BAZAR", "11444777000161"), contact("B", "SÉ"),
                lineWith({{1, "22CB"}, {14, "7"}}), order("A"), product("A"),
                customer("C2", "CORTADO", "60746948000112").left(110)});
    for (const char* expected :
         {"MERCADO NOVO|110042490114|CENTRO", "BAZAR|ISENTO|SÉ", "FERRAGENS DO SUL SA|1234567850|CENTRO"})
        EXPECT_THAT(rows("CONTACLI", "RAZSOCCLI INSCRCLI BAIRROCLI").toStdString(),
                    testing::HasSubstr(expected));
    expectListed({"C2 - REG. 21 SEM O 20 CORRESPONDENTE", "Código Cliente: C2",
                  "CONTINUA COM OS DADOS ANTERIORES", "Pedidos Considerados.......: 1",
                  "Clientes Com Erro..........: 1 Clientes Considerados......: 2"});
}

TEST_F(OrderFile, WhatClerksKnowOfACustomerBesidesStays) {
    const QString name = "COOPERATIVA DOS PRODUTORES RURAIS DE SP E REGIÃO";
    change("CONTACLI", {"C1"},
           {{"RAZSOCCLI", name}, {"OBSCLI", "LIGAR ANTES"}, {"CODCONTACL", "CC1"}, {"COMPENDCLI", "SALA 2"}});
    company.add("CONTACCC", {{"CODIGOCCC", "CC1"}});
    readOrders({customer("C1", name.left(40), "45997418000153"),
                lineWith({{1, "21CC1"}, {94, "33334444"}, {155, "SÉ"}}),
                lineWith({{1, "22CC1"}, {14, "7"}})});
    EXPECT_EQ(
        rows("CONTACLI", "RAZSOCCLI OBSCLI CODCONTACL TELEFOCLI BAIRROCLI COMPENDCLI").section(';', 0, 0),
        name + "|LIGAR ANTES|CC1|33334444|SÉ|")
        << report;
}

TEST_F(OrderFile, LettersThatCannotBeStoredAreListedAndTheirEquivalentsTaken) {
    isInUtf8 = true;
    readOrders({customer("B", "D’ÁVILA – ж BAZAR", "11444777000161"), lineWith({{1, "21CB"}, {155, "SÉ"}}),
                lineWith({{1, "22CB"}, {14, "7"}})});
    EXPECT_THAT(rows("CONTACLI", "RAZSOCCLI").toStdString(), testing::HasSubstr("D'ÁVILA -  BAZAR"));
    expectListed({"FICARAM DE FORA (REG.20): CB D’ÁVILA – ? BAZAR"});
}

TEST_F(OrderFile, ColumnsAreFoundWhereFieldsAreAsWideAsTheirBytes) {
    const auto inBytes = [](const char* text) { return files::fromAnsi(text); };
    const QString cutInALetter = inBytes("PAPELARIA E LIVRARIAS DA PRAÇA DO SERTÃO").left(40);
    QStringList records{
        customer("B", cutInALetter, "11444777000161").replace("SÃO PAULO ", inBytes("SÃO PAULO")),
        lineWith({{1, "21CB"}, {155, inBytes("SÉ")}}), lineWith({{1, "22CB"}, {14, "7"}})};
    for (QString& record : records) record = record.leftJustified(200);
    readOrders(records);
    EXPECT_THAT(
        rows("CONTACLI", "RAZSOCCLI CGCCLI CIDADECLI CEPCLI BAIRROCLI").toStdString(),
        testing::HasSubstr("PAPELARIA E LIVRARIAS DA PRAÇA DO SERT|11444777000161|SÃO PAULO|01310-100|SÉ"))
        << report;
}

TEST_F(OrderFile, AnOrderWithAnyFaultIsListedAndLeavesNothingBehind) {
    const std::pair<QStringList, const char*> cases[] = {
        {{product("A")}, "SEM O REGISTRO 30 CORRESPONDENTE - Pedido: A"},
        {{order("B"), order("B"), product("B")}, "DEVERÁ SER ÚNICO (REG.30) - Pedido: B"},
        {{order("C")}, "(SEM PRODUTOS) - Pedido: C"},
        {{order("D"), product("D"), product("D", "X9")}, "X9 (REG.36) - Pedido: D"},
        {{order("E", "9X"), product("E")}, "9X - Pedido: E"},
        {{order("F"), product("F"), product("F")}, "MAIS DE UMA VEZ"},
        {{order("G"), product("G", "A7", "0001x2000000012345")}, "INVÁLIDO NAS POSIÇÕES 32 A 37"},
        {{order("K"), product("K", "A7", "000002000000123,45")}, "INVÁLIDO NAS POSIÇÕES 38 A 49"},
        {{order("H"), product("H", "A7", "999999009999999999")}, "MAIOR QUE O PERMITIDO"},
        {{order(""), product("")}, "SEM A IDENTIFICAÇÃO DO PEDIDO"},
        {QStringList{order("I")} + QStringList(101, "38I"), "MAIS DE 100 ITENS"},
    };
    QStringList records{"31", "", "\x01ÿ"};
    for (const auto& [lines, message] : cases) records << lines;
    readOrders(records << order("Z") << product("Z", "Z1"));
    for (const auto& [lines, message] : cases) expectListed({message});
    expectListed({"NÃO IDENTIFICADO: 31", "Não Identificados: 3",
                  "Com Erro...........: 11 Pedidos Considerados.......: 1",
                  "O ARQUIVO CORRIGIDO PODE TER TODOS OS PEDIDOS"});
    EXPECT_EQ(company.count("FATURPED"), 1);
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM"), "Z1");
}

TEST_F(OrderFile, WhoDeletesAnOrderIsToldThatTheNextFileMayBringItBack) {
    readOrders({order("A"), product("A")});
    user.answer("VOLTARÁ COM O PRÓXIMO QUE AINDA O TIVER", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCLUSAO(cadFATURPED));
    readOrders({order("A"), product("A"), order("B"), product("B")});
    EXPECT_EQ(company.count("FATURPED"), 2);
}

TEST_F(OrderFile, AnOrderThatWasTakenIsLeftOutOfTheCorrectedFile) {
    const QString undated = lineWith({{1, "30D"}, {38, "1X"}, {77, "5.102"}, {93, "C1"}});
    readOrders({order("A"), product("A"), undated, product("D"), order("B"), product("B", "X9")});
    readOrders(
        {order("A", "2X"), product("A", "M3", "000005"), undated, product("D"), order("B"), product("B")});
    expectListed(
        {"PEDIDO JÁ ESTÁ NO CADASTRO COM O NÚMERO 1, DE 04/03/2026, NO VALOR DE 246,90. O ARQUIVO TEM "
         "OUTRAS QUANTIDADES: A7 0,000 EM VEZ DE 2,000; M3 5,000 EM VEZ DE 0,000 - Pedido: A",
         "COM O NÚMERO 2, DE 05/03/2026, NO VALOR DE 246,90 - Pedido: D",
         "Considerados.......: 1 Pedidos Já no Cadastro.....: 2"});
    EXPECT_EQ(company.count("FATURPED"), 3);

    // Others may have the same keys; one that was cancelled comes again, one of the history does not.
    moveToHistory(1);
    change("FATURPED", {2}, {{"SITUAPED", "C"}});
    readOrders({order("A"), product("A"), undated, product("D"), order("B").replace("04/03/26", "05/03/26"),
                product("B")});
    expectListed({"CADASTRO COM O NÚMERO 1", "O PEDIDO 2 ERA O MESMO E FOI CANCELADO",
                  "VERIFIQUE SE NÃO É O MESMO PEDIDO QUE JÁ ESTÁ NO CADASTRO COM O NÚMERO 6, DE 04/03/2026",
                  "Considerados.......: 2"});
    readOrders({undated, product("D", "A7", "000001000000012345")});
    expectListed({"NÃO É O MESMO PEDIDO QUE JÁ ESTÁ NO CADASTRO COM O NÚMERO 8", "Considerados.......: 1"});
}

TEST_F(OrderFile, OrdersThatWaitAreToldOfWhenTheirCustomerGetsAnotherAddress) {
    const auto of = [](const char* key, const char* number) {
        return QStringList{customer("C1", "MERCADO", "45997418000153"), lineWith({{1, "21CC1"}, {155, "SÉ"}}),
                           lineWith({{1, "22CC1"}, {14, number}}), order(key), product(key)};
    };
    const std::string told = "TAMBÉM IRÁ AO ENDEREÇO";
    readOrders(of("A", "7"));  // he has moved, and his order is new
    EXPECT_THAT(report, testing::Not(testing::HasSubstr(told)));
    change("CONTACLI", {"C1"}, {{"ENDERECLI", "RUA CERTA"}});
    readOrders(of("A", "7") + of("B", "7") + of("C", "9"));  // the last one is a gift
    expectListed(
        {"O PEDIDO 1 TAMBÉM IRÁ AO ENDEREÇO QUE O CLIENTE C1 TEM NO ARQUIVO. O ANTERIOR ERA RUA CERTA, 7, SÉ",
         "O PEDIDO 3 TAMBÉM IRÁ AO ENDEREÇO QUE O CLIENTE C1 TEM NO ARQUIVO. O ANTERIOR ERA RUA NOVA, 7"});
    change("FATURPED", {1}, {{"SITUAPED", "S"}});
    for (int waiting : {3, 4}) change("FATURPED", {waiting}, {{"SITUAPED", "C"}});
    readOrders(of("A", "7"));
    EXPECT_THAT(report, testing::Not(testing::HasSubstr(told)));
}

TEST_F(OrderFile, GoodsThatAreNotInStockAreRefusedWhereTypedOnesAre) {
    limitStock(3);
    readOrders({order("A"), product("A"), order("B"), product("B")});
    expectListed({"Saldo após faturamento: -1,000 - Pedido: B", "Considerados.......: 1"});

    ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "S"));
    readOrders({order("C"), product("C", "A7", "000001000000012345"), order("B"), product("B")});
    expectListed({"Saldo se for confirmado: -2,000 - Pedido: B", "Considerados.......: 2"});
    EXPECT_THAT(report, testing::Not(testing::HasSubstr("- Pedido: C")));
}

TEST_F(OrderFile, WhatOtherStationsDoDuringAQuestionCounts) {
    struct : dialogs::User {
        int answer(QDialog& dialog) override {
            if (qobject_cast<QMessageBox*>(&dialog)) work();
            return reader->answer(dialog);
        }
        TestUser* reader;
        std::function<void()> work;
    } others;
    others.reader = &user;
    const auto readMeanwhile = [&](const QStringList& records, const std::function<void()>& work,
                                   const QStringList& refusals) {
        others.work = work;
        dialogs::setUser(&others);
        read(AEX_LE_PEDIDOS, QStringList{"00"} + records << "99", [&] {
            user.answer("VAI ULTRAPASSAR O CRÉDITO", "Sim");
            for (const QString& refusal : refusals) user.answer(refusal);
        });
        dialogs::setUser(&user);
    };
    limitStock(5);
    readOrders({order("A"), product("A")});
    change("FATURPED", {1}, {{"SITUAPED", "C"}});
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 1}});
    // One reads the same file.
    readMeanwhile({order("A"), product("A")}, [] { change("FATURPED", {1}, {{"SITUAPED", "N"}}); }, {});
    expectListed({"CADASTRO COM O NÚMERO 1", "Com Erro...........: 0"});
    // One sells the goods.
    readMeanwhile({order("B"), product("B", "A7", "000003000000012345")},
                  [] { change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 4}}); }, {"Saldo após faturamento:"});
    expectListed({"Saldo após faturamento: -1,000 - Pedido: B"});
    EXPECT_EQ(company.count("FATURPED"), 1);
}

TEST_F(OrderFile, WhatANoteWillLackIsListedAndStopsNobody) {
    company.change(DMARQUIVOS.TBEMPREINS, {{"ALIQFINCAL", 0}});
    readOrders({order("A"), product("A")});
    expectListed({"NÃO FOI IDENTIFICADA A ALÍQUOTA DA COFINS", "Considerados.......: 1"});
}

TEST_F(OrderFile, AccountingEntriesAndInstalmentsAreMadeWithoutAskingForEachOrder) {
    const Accounting accounting(company);
    Accounting::addEventLine("SHOP", "OPERA", "CLIE", Accounting::sales, "VENDA", true);
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "SHOP"}});
    change("FATURTCP", {"2X"}, {{"FLAG_TCP", "S"}});
    readOrders({order("A"), product("A"), order("B", "2X"), product("B")});
    EXPECT_EQ(company.count("CONTBLOG"), 2) << report;
    EXPECT_EQ(company.count("FATURPAR"), 3);
}

TEST_F(OrderFile, WhatTheClerkDidNotConfirmIsListedAsTheReason) {
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 300}});
    read(AEX_LE_PEDIDOS,
         {"00", order("A").replace("04/03/26", "04/03/27"), product("A", "A7", "000001000000012345"),
          order("B"), product("B", "A7", "000003000000012345"), "99"},
         [&] {
             user.answer("VENCIMENTO DA 1a. PARCELA MENOR", "Não");
             user.answer("VAI ULTRAPASSAR O CRÉDITO", "Não");
         });
    expectListed({"Vecto da 1a. parcela: 04/04/2026 - Pedido: A", "VAI ULTRAPASSAR O CRÉDITO DISPONÍVEL."});
}

TEST_F(OrderFile, AFileWithoutItsBeginningOrItsEndIsNotRead) {
    read(AEX_LE_PEDIDOS, {order("A"), product("A"), "99"});
    expectListed({"SEM REGISTRO HEADER (00)"});
    read(AEX_LE_PEDIDOS, {"00", order("A"), product("A")});
    expectListed({"SEM REGISTRO TRAILLER"});
    EXPECT_EQ(company.count("FATURPED"), 0);
    EXPECT_TRUE(files::fileExists(path));
}

TEST_F(OrderFile, ANewCustomerGetsHisFirstOrder) {
    znGERAL.KNFEmAMBIENTE = "P";
    readOrders({customer("B", "BAZAR", "11444777000161"), lineWith({{1, "21CB"}, {155, "SÉ"}}),
                lineWith({{1, "22CB"}, {14, "7"}}),
                lineWith({{1, "30A"}, {38, "1X"}, {77, "5.102"}, {93, "B"}}), product("A")});
    EXPECT_EQ(rows("FATURPED", "CODCLIPED VALMATPED"), "B|246.9") << report;
}

TEST_F(OrderFile, PeopleAreKnownHoweverTheirCityAndCpfAreWritten) {
    const auto person = [](const QString& code, const QString& cpf, const QString& city) {
        return QStringList{customer(code, "MARIA", cpf).replace("SÃO PAULO", city),
                           lineWith({{1, "21C" + code}, {155, "SÉ"}}),
                           lineWith({{1, "22C" + code}, {14, "7"}})};
    };
    company.add("CONTAMUN", {{"CIDADEMUN", "SAO PÁULO"}, {"ESTADOMUN", "PR"}});  // as "GOIANÁ" is no "GOIANA"
    // The third one has the check digits of a CNPJ, and the digits of the last CNPJ are a CPF.
    readOrders(person("P1", "00052998224725", "São Paulo") + person("P2", "529.982.247-25", "SAO PAULO") +
               person("P3", "00047823085909", "São Paulo") + person("P4", "000.123.456-01", "São Paulo") +
               person("P5", "AB04064C012330", "São Paulo"));
    EXPECT_THAT(rows("CONTACLI", "CODIGOCLI CGCCLI CIDADECLI").toStdString(),
                testing::HasSubstr("P1|52998224725|SÃO PAULO;P2|52998224725|SÃO PAULO;"
                                   "P3|47823085909|SÃO PAULO;P4|00012345601|SÃO PAULO;P5|AB04064C012330|SÃO PAULO"));
}

TEST_F(OrderFile, NothingIsSoldOfWhatIsBlockedOrInactiveNorToWhomItIs) {
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", "  B"}});
    change("CONTACLI", {"C2"}, {{"SITUATICLI", "N"}});
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", QString(11, ' ') + "B"}});
    readOrders({order("A"), product("A", "Z1"), lineWith({{1, "30B"}, {38, "1X"}, {77, "6.102"}, {93, "C2"}}),
                product("B", "A7"), product("B", "M3")});
    expectListed({"CLIENTE ESTÁ BLOQUEADO", "CLIENTE ESTÁ INATIVO", "ESTÁ INATIVO PARA UTILIZAÇÃO",
                  "PRODUTO M3 ESTÁ BLOQUEADO", "Com Erro...........: 2"});
    EXPECT_EQ(company.count("FATURPED"), 0);
}

}  // namespace
