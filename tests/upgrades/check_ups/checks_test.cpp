#include "upgrades/check_ups/checks.h"

#include <gmock/gmock.h>

#include <QScopedValueRollback>

#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/tables/records.h"
#include "orders/integration/cancellation.h"
#include "orders/order_scan.h"
#include "platform/files/file_operations.h"
#include "platform/tables/table_files.h"
#include "support/listings.h"
#include "support/quote_company.h"
#include "support/ui/test_user.h"
#include "upgrades/check_ups/check_up_menu.h"

namespace {

using Values = Installation::Values;
const QDate day(2014, 12, 31);

class Checks : public testing::Test, public QuoteCompany {
  protected:
    static void add(const char* table, const QList<Values>& records) {
        for (const Values& record : records) Installation::add(table, record);
    }
    // As from the menu, with no table open. The report is kept with single blanks.
    void run(
        const std::function<void()>& check, const std::function<void()>& answers = [] {}) {
        DBCLOSEGERAL();
        report = printedOnce(user, check, answers).join('\n').simplified();
        company.open();
    }
    void expectListed(const QStringList& texts) {
        for (const QString& text : texts)
            EXPECT_THAT(report.toStdString(), testing::HasSubstr(text.toStdString()));
    }
    void typeRange(const QString& from, const QString& to) {
        user.inForm("TFRMZNGETGERAL", [=, this] {
            user.type("TXTTEXTOINI", from);
            user.type("TXTTEXTOFIN", to);
            user.press("BTNOK");
        });
    }
    static TmanFATURCTV reservingQuote(double quantity) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", quantity);
        quote.ISFAZRESCTV = true;
        return stored(quote);
    }

    // With the same products, and with the documents that this one has now.
    static void addSecondCompany() {
        DBCLOSEGERAL();
        files::makeFolder("C:\\DADOS\\EMP02");
        for (const char* table : {"FATURINS", "FATURCTV", "FATURPED", "FATURPEM"})
            for (const char* extension : {".DBF", ".CDX", ".ADT", ".ADI"})
                (void)files::copyFile(Installation::folder() + table + extension,
                                      QString("C:\\DADOS\\EMP02\\") + table + extension);
        hooks.foldersOfSharers = [](const Table&) {
            return [](const QString&) { return QStringList{"C:\\DADOS\\EMP01\\", "C:\\DADOS\\EMP02\\"}; };
        };
    }

    TestUser user;
    QString report;
    QScopedValueRollback<decltype(hooks.askPassword)> password{hooks.askPassword,
                                                               [](const QString&) { return true; }};
};

TEST_F(Checks, OrdersGetWhatTheyReferToAndOnlyOrphansAreDeleted) {
    add("FATURPED",
        {{{"NUMEROPED", 1}, {"SITUAPED", "S"}, {"DATAIMP", day}, {"CODCLIPED", "C1"}, {"CODVENPED", "V9"}},
         {{"NUMEROPED", 2}, {"SITUAPED", "N"}, {"DATAIMP", day}, {"CODVENPED", "V9"}}});
    add("FATURHPE", {{{"NUMEROPED", 3}, {"CODCLIPED", "C2"}, {"TOTPARCPED", 2}, {"VALLIQPED", 20}}});
    add("FATURHCT", {{{"NUMCOTCTV", 4}}});
    for (const auto& [number, kind, code] : {std::tuple(0, "M", "A7"),
                                             {1, "M", "NOVO"},
                                             {1, "C", "A7"},
                                             {1, "S", ""},
                                             {3, "S", "1"},
                                             {4, "C", "A7"},
                                             {4, "M", "A7"},
                                             {4, "M", "M3"},
                                             {9, "X", "A7"}})
        add("FATURPEM", {{{"NUMPEDPEM", number},
                          {"TIPODOCPEM", kind},
                          {"CODMATPEM", code},
                          {"TOTHISTPEM", 1},
                          {"QTDITEPEM", 2.5},
                          {"CUSUNIPEM", 120}}});
    add("FATUROPE", {{{"NUMPEDOPE", 1},
                      {"TIPHISTOPE", "M"},
                      {"CODMATOPE", "NOVO"},
                      {"NUMHISTOPE", 1},
                      {"HISTOPE", "PREGO"}}});
    for (const auto& [order, number] : {std::pair(0, 1), {1, 0}, {1, 1}, {3, 1}, {8, 1}, {8, 2}})
        add("FATURPAR", {{{"NUMPEDPAR", order}, {"NUMPARCPAR", number}, {"VALLIQPAR", 10}}});

    int errors = 0;
    run([&] { errors = VALIDA_CADASTRO_PEDIDOS(); });
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(rows("FATURPED", "CODCLIPED DATCONTPED"), "C1|31/12/2014;CHECKUP|");
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM TIPODOCPEM"), "1|M;3|S;4|C;9|X");
    EXPECT_EQ(rows("FATURPAR", "NUMPEDPAR NUMPARCPAR"), "1|1;3|1");
    EXPECT_EQ(rows("FATURVEN", "CODIGOVEN CODCARVEN"), "V9|VENDEDOR");
    EXPECT_TRUE(rows("ESTOQMAT", "CODIGOMAT NOMEMAT GRUPOMAT").contains("NOVO|PREGO|CHECKUP"));
    expectListed({"Cadastro de Clientes: CHECKUP", "Colaboradores: V9", "sem nenhum produto: 2",
                  "sem todas as suas parcelas: 3",
                  "Pedido/Cotação: 4 - Tipo: M - Código: M3 - 2,500 x 120,00",
                  "10,00 Parcela excluída com No.pedido inexistente", "Produtos/Serviços Pesquisados.: 9",
                  "Serviços excluídos.......: 5", "Parcelas excluídas................: 4"});
}

TEST_F(Checks, InstalmentsAreComparedWithTheirCommitments) {
    Installation::change("CONTAINS", {{"LIMPCOMP", QString(50, ' ') + "31/12/2014"}});
    for (const auto& [number, situation] : {std::pair(1, "S"), {2, "C"}, {3, "N"}})
        add("FATURPED", {{{"NUMEROPED", number},
                          {"SITUAPED", situation},
                          {"EMITENFPED", "S"},
                          {"MATBASFATP", "+"},
                          {"CODCLIPED", "C1"},
                          {"DATAPED", day}}});
    add("CONTAHCO", {{{"CLIFORCOM", "C1"}, {"REFECOM", "BILLED"}, {"FLAG_COM", " F"}}});
    add("CONTASUS", {{{"CLIFORCOM", "C1"}, {"REFECOM", "TYPED"}}});
    int number = 0;
    for (const auto& [order, reference, days] : {std::tuple(1, "", 0),
                                                 {1, "BILLED", 0},
                                                 {1, "LOST", 0},
                                                 {1, "OLD", -1},
                                                 {2, "BILLED", 0},
                                                 {3, "BILLED", 0},
                                                 {3, "TYPED", 0},
                                                 {3, "NONE", 0}})
        add("FATURPAR", {{{"NUMPEDPAR", order},
                          {"NUMPARCPAR", ++number},
                          {"REFEPAR", reference},
                          {"VECTOPAR", day.addDays(days)}}});
    run(BATIMENTOPEDIDOSEARECEBER);
    expectListed({"Ped 1 31/12/2014 31/12/2014 0,00 C1 LOST Compromisso não localizado",
                  "C1 Nota emitida que não chegou ao Contas a Receber e ao Estoque",
                  "BILLED Compromisso para Pedido Cancelado", "BILLED Compromisso para Pedido Não emitido",
                  "Referência................: 1", "NAO localizados...........: 1", "Compromisso...: 2",
                  "Fatura.....: 1", "Contas.....: 1", "(corretas)...: 1"});
}

TEST_F(Checks, ATitleOfAnOrderThatWasTypedAgainIsNotLeftOverFromTheCancelledOne) {
    for (const char* situation : {"C", "N"}) {
        TmanFATURPED order = goodsOrder();
        order.campPREREFEPED = "PED";
        order = saved(order);
        if (*situation == 'C') {
            order = issued(order, 5);
            ASSERT_TRUE(cancelIssuedOrder(order));
        }
    }
    run(BATIMENTOPEDIDOSEARECEBER);
    expectListed({"Compromisso para Pedido Não emitido", "Compromisso...: 1", "(corretas)...: 1"});
}

TEST_F(Checks, APaymentThatWasTakenBackAfterItsOrderHadGoneIsListed) {
    TmanFATURPED order = goodsOrder();
    order.campPREREFEPED = "PED";
    order.campCODTCPPED = "2X";
    order = saved(order);
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "T"}});
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 120;
    order = issued(saved(order), 5);
    user.answer("Saldo (R$): 550,00");
    ASSERT_TRUE(cancelIssuedOrder(order));
    change("CONTACOM", {"C1", "PED-01"}, {{"SITUACOM", "A"}});
    run(BATIMENTOPEDIDOSEARECEBER);
    expectListed({"Compromisso em aberto sem Pedido: C1/PED-01", "Compromisso...: 1", "(corretas)...: 2"});
}

TEST_F(Checks, ACommitmentGetsOnlyTheSalesmanOfItsOwnCustomersNote) {
    change("CONTACLI", {"C1"}, {{"CODVENCLI", "USUAL"}});
    add("FATURPED", {{{"NUMEROPED", 1}, {"CODCLIPED", "C1"}, {"CODVENPED", "UNBILLED"}},
                     {{"NUMEROPED", 2}, {"NUMNFPED", 123}, {"CODCLIPED", "C2"}, {"CODVENPED", "OTHER"}}});
    add("FATURHPE", {{{"NUMEROPED", 3}, {"NUMNFPED", 123}, {"CODCLIPED", "C1"}, {"CODVENPED", "OWN"}}});
    for (const char* reference : {"ABC", "M55-000123", "NF-000123", "NF-000999"})
        add("CONTACOM", {{{"CLIFORCOM", "C1"}, {"REFECOM", reference}, {"FLAG_COM", " F"}}});
    add("CONTACOM", {{{"CLIFORCOM", "C2"}, {"REFECOM", "NF-000123"}}});
    // Under the note's number: an instalment of another order, and a quote that was written off.
    add("FATURHPE", {{{"NUMEROPED", 4}, {"CODCLIPED", "C1"}, {"CODVENPED", "NAMED"}}});
    add("FATURPAR", {{{"NUMPEDPAR", 4}, {"REFEPAR", "OBRA-123"}}});
    add("FATURHCT", {{{"NUMCOTCTV", 123},
                      {"CODCLICTV", "C1"},
                      {"SITUACTV", "C"},
                      {"MATBASFATC", "+"},
                      {"TOTPARCCTV", 1},
                      {"CODVENCTV", "QUOTING"}}});
    for (const char* reference : {"OBRA-123", "CV-000123"})
        add("CONTACOM",
            {{{"CLIFORCOM", "C1"}, {"REFECOM", reference}, {"NUMNOTACOM", "000123"}, {"FLAG_COM", " F"}}});
    // Nobody's, though there is a note of its number.
    add("FATURPED", {{{"NUMEROPED", 5}, {"NUMNFPED", 124}, {"CODCLIPED", "C1"}, {"CODVENPED", "OTHER"}}});
    add("FATURPAR", {{{"NUMPEDPAR", 6}, {"REFEPAR", "RPS000124"}}});
    add("FATURHPE", {{{"NUMEROPED", 6}, {"NUMNFPED", 124}, {"CODCLIPED", "C1"}}});
    add("CONTACOM", {{{"CLIFORCOM", "C1"}, {"REFECOM", "RPS000124"}, {"FLAG_COM", " F"}}});
    run(VALIDA_VENDEDORnoCOMPROMISSO);
    EXPECT_EQ(
        rows("CONTACOM", "REFECOM CODVENCOM"),
        "ABC|;CV-000123|QUOTING;M55-000123|OWN;NF-000123|OWN;NF-000999|USUAL;OBRA-123|NAMED;RPS000124|;NF-000123|");
    expectListed({"C1/NF-000999 - Vendedor atualizado: USUAL", "Atualizados...........: 5"});
}

TEST_F(Checks, TheBillingBaseIsCorrectedOnlyWhenConfirmed) {
    add("LIVROFIS", {{{"CODIGOFIS", "5.999"}}});
    add("FATURPED", {{{"NUMEROPED", 1}, {"CODFISPED1", "5.999"}, {"MATBASFATP", "+"}}});
    add("FATURHPE", {{{"NUMEROPED", 2}, {"CODFISPED1", "5.102"}, {"MATBASFATP", "N"}}});
    for (const auto& [answer, base] : {std::pair("Não", "N"), {"Sim", "+"}}) {
        run(AJUSTA_BASEdeFATURAMENTO, [&] { user.answer("os pedidos deverão ser atualizados ?", answer); });
        expectListed(
            {"Pedido: 2 - CFOP: 5.102 - DIVERGENTE", "divergentes...........: 1", QString(" - ") + answer});
        EXPECT_EQ(rows("FATURHPE", "MATBASFATP"), base);
    }
}

TEST_F(Checks, TheBillingBaseOfGiftsAndReturnsIsRightAsItIsSaved) {
    addCfop("5.910", {{"MATBASFFIS", "N"}});
    addCfop("1.202", {{"MATBASFFIS", "-"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    saved(order);
    order = goodsOrder({{"A7", 1}});
    order.campMEIOPAGPED = "90";
    saved(order);
    order = goodsOrder();
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.202";
    order.campTIPONFPED = "E";
    saved(order);
    run(AJUSTA_BASEdeFATURAMENTO, [&] { user.answer("os pedidos deverão ser atualizados ?", "Sim"); });
    expectListed({"divergentes...........: 0"});
    EXPECT_EQ(rows("FATURPED", "MATBASFATP VALLIQPED"), "+|110;N|0;N|0");
}

TEST_F(Checks, ReservationsOfQuotesAreComputedAnewWhollyOrNotAtAll) {
    reservingQuote(3);
    reservingQuote(4);
    const QString right = rows("ESTOQMAT", "QTDEJACOT") + rows("ESTOQDEP", "QTDEJACOT");
    for (const char* product : {"A7", "Z1"}) change("ESTOQMAT", {product}, {{"QTDEJACOT", 50}});
    {
        const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 0);
        Installation::Station colleague([](Installation::Station& station) {
            Table products(Installation::folder() + "ESTOQMAT.DBF");
            EXPECT_TRUE(products.open() && products.seek("Z1") && products.edit());
            station.stay();
        });
        run(VERIFICA_JAEMCOTACOES, [&] { user.answer("ESTE REGISTRO ESTÁ EM USO"); });
        expectListed({"NENHUM REGISTRO FOI ALTERADO."});
        EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), 50);
    }
    run(VERIFICA_JAEMCOTACOES);
    EXPECT_EQ(rows("ESTOQMAT", "QTDEJACOT") + rows("ESTOQDEP", "QTDEJACOT"), right);
    expectListed({"Produto: Z1 - de 50,000 para 0,000", "em Aberto.......: 2"});
    EXPECT_FALSE(report.contains("Depósito:"));

    addSecondCompany();
    run(VERIFICA_JAEMCOTACOES);
    expectListed({"Produto: A7 - de -7,000 para -14,000"});
}

TEST_F(Checks, ReservationsOfOrdersAreZeroedOnlyWhenNoneIsWaiting) {
    const int number = saved(goodsOrder()).campNUMEROPED;
    run(ZERAMENTO_JAEMPEDIDOS);
    expectListed({"NO CADASTRO DE PEDIDOS: 1", "NÃO PODERÁ ZERAR"});
    EXPECT_NE(figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);
    addSecondCompany();
    company.open();
    change("FATURPED", {number}, {{"SITUAPED", "S"}});
    run(ZERAMENTO_JAEMPEDIDOS);
    expectListed({"NO CADASTRO DE PEDIDOS: 1", "NÃO PODERÁ ZERAR"});
    hooks.foldersOfSharers = [](const Table&) { return [](const QString&) { return QStringList(); }; };
    run(ZERAMENTO_JAEMPEDIDOS);
    expectListed(
        {"Produto: A7 - Depósito: 01", "Produtos zerados.........: 1", "Depósitos zerados........: 1"});
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);
}

TEST_F(Checks, AQuoteThatIsDeliveredInPartsStaysOpen) {
    reservingQuote(3);
    reservingQuote(5);
    for (const auto& [quote, situation] : {std::pair(1, "S"), {2, "C"}})
        add("FATURPED",
            {{{"NUMEROPED", quote}, {"ORIGEMPED", "D"}, {"NUMCOTPED", quote}, {"SITUAPED", situation}}});
    run(VALIDACAOdasCOTACOESdeVENDAS);
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "A;A");
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), -8);
}

TEST_F(Checks, QuotesFollowTheirOrders) {
    const int open = reservingQuote(3).NUMCOTCTV;
    for (const auto& [number, situation] :
         {std::pair(11, "D"), {12, "P"}, {13, "?"}, {14, "F"}, {15, "F"}, {16, "C"}, {17, "D"}})
        add("FATURCTV", {{{"NUMCOTCTV", number}, {"SITUACTV", situation}}});
    int number = 100;
    for (const auto& [table, quote, situation] : {std::tuple("FATURPED", open, "N"),
                                                  {"FATURHPE", 13, "S"},
                                                  {"FATURPED", 14, "C"},
                                                  {"FATURPED", 15, "C"},
                                                  {"FATURHPE", 15, "S"},
                                                  {"FATURPED", 16, "S"},
                                                  {"FATURPED", 17, "S"},
                                                  {"FATURPED", 17, "N"}})
        add(table,
            {{{"NUMEROPED", ++number}, {"ORIGEMPED", "C"}, {"NUMCOTPED", quote}, {"SITUAPED", situation}}});
    change("FATURPED", {number}, {{"EMITENFPED", "N"}});  // waits for its release
    // The copy of its cancelled order takes that one's place.
    add("FATURCTV", {{{"NUMCOTCTV", 19}, {"SITUACTV", "F"}}});
    for (const auto& [origin, situation] : {std::pair("C", "C"), {"P", "S"}})
        add("FATURPED",
            {{{"NUMEROPED", ++number}, {"ORIGEMPED", origin}, {"NUMCOTPED", 19}, {"SITUAPED", situation}}});
    // Its order was issued before the days that the history still has.
    Installation::change("FATURINS", {{"LIMPCOMP", QString(50, ' ') + "01/01/2020"}});
    add("FATURCTV", {{{"NUMCOTCTV", 18}, {"SITUACTV", "F"}, {"DATAPRCTV", QDate(2019, 12, 30)}}});
    for (const int billed : {11, 14}) change("FATURCTV", {billed}, {{"DATAPRCTV", QDate(2020, 1, 1)}});
    run(VALIDACAOdasCOTACOESdeVENDAS);
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "F;N;P;F;N;F;C;D;F;F");
    EXPECT_EQ(figure("FATURCTV", {open}, "NUMPEDCTV"), 101);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEJACOT"), 0);
    expectListed({"Cotação: 13 Situação: Não Aprovada - LOCALIZADA NO CADASTRO HISTÓRICO",
                  "Foi Cancelada: 11", "Corrigidas....................: 5"});
}

TEST_F(Checks, ItemsAreCompletedFromTheirProducts) {
    for (const auto& [kind, code, situation] :
         {std::tuple("C", "A7", ""), {"M", "A7", "000"}, {"M", "M3", ""}, {"M", "XX", "000"}, {"R", "1", ""}})
        add("FATURPEM",
            {{{"NUMPEDPEM", 1}, {"TIPODOCPEM", kind}, {"CODMATPEM", code}, {"CSTICMPEM", situation}}});
    run(VALIDA_FATURPEM);
    EXPECT_EQ(rows("FATURPEM", "CLASFISPEM CODNCMPEM"), "|;01|7318.15.00;01|7318.15.00;|;|");
    expectListed({"000 Completado pelo Cadastro", "Cadastro de Produto incompleto",
                  "000 Produto não localizado no Cadastro", "Nao considerados....: 3",
                  "Com alteração....................: 1"});
}

TEST_F(Checks, IssThatWasNotToBeWithheldIsUndoneOnlyWhenConfirmed) {
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "S"}});
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.10"}});  // taxed where it is rendered
    add("CONTACLI", {{{"CODIGOCLI", "C9"}, {"CGCCLI", "45997418000153"}, {"ESTADOCLI", "EX"}}});
    const QList<Values> differences = {{{"MUNPREPED", "SPAUL"}},
                                       {{"VALISSCPED", 7}},
                                       {{"FLAG_PED", QString(11, ' ') + "N"}},
                                       {{"DATCONTPED", day.addDays(1)}},
                                       {{"SITUAPED", "C"}},
                                       {{"CODCLIPED", ""}},
                                       {{"CODCLIPED", "C9"}}};
    int number = 0;
    for (const Values& difference : differences) {
        add("FATURPED", {Values{{"NUMEROPED", ++number},
                                {"SITUAPED", "S"},
                                {"EMITENFPED", "S"},
                                {"CONTEUDPED", "S"},
                                {"DATCONTPED", day},
                                {"CODCLIPED", "C1"},
                                {"CODSERPED", "1401"},
                                {"MUNPREPED", "CURIT"},
                                {"VALBASISSP", 1000},
                                {"VALISSRPED", 20}} +
                         difference});
        add("FATURPEM", {{{"NUMPEDPEM", number}, {"TIPODOCPEM", "S"}, {"FLAG_PEM", QString(10, ' ') + "S"}}});
    }
    const auto check = [&](const char* answer) {
        run(VALIDA_RETENCAOdoISS, [&] {
            user.inForm("TFRMZNGETGERAL", [&] { user.press("BTNOK"); });
            user.answer("deverá ser corrigido ?", answer);
        });
    };
    const QString before = rows("FATURPED", "VALISSRPED");
    check("Não");
    EXPECT_EQ(rows("FATURPED", "VALISSRPED"), before);
    expectListed({"1.000,00 0,00 20,00 CURIT C1 45997418000153 Não Não", "Desprezados........: 4"});
    check("Sim");
    for (const auto& [order, withheld, computed] :
         {std::tuple(1, 20, 0), {2, 0, 7}, {3, 0, 20}, {4, 20, 0}, {6, 20, 0}, {7, 20, 0}}) {
        EXPECT_EQ(figure("FATURPED", {order}, "VALISSRPED"), withheld) << order;
        EXPECT_EQ(figure("FATURPED", {order}, "VALISSCPED"), computed) << order;
    }
    EXPECT_EQ(rows("FATURPEM", "FLAG_PEM").remove(' '), "S;N;N;S;S;S;S");

    // Taxed at the company's seat, and kept back all the same, as the customer's city has it.
    change("LIVROSER", {"1401"}, {{"CODSERFED", "14.01"}});
    change("CONTAMUN", {"SÃO PAULO", "SP"}, {{"RETISSMUN", "N"}});
    change("CONTAMUN", {"CURITIBA", "PR"}, {{"RETISSMUN", "S"}});
    change("FATURPED", {2}, {{"VALISSRPED", 20}});
    check("Sim");
    EXPECT_EQ(figure("FATURPED", {2}, "VALISSRPED"), 20);
}

TEST_F(Checks, ImportValuesReachTheBooks) {
    company.create({"LIVROMER", "LIVROOBS", "CONTAAFI", "LIVRON01", "LIVRON02"});
    add("FATURPED", {{{"NUMEROPED", 1}, {"NUMNFPED", 55}, {"DATCONTPED", day.addYears(1)}}});
    add("FATURHPE", {{{"NUMEROPED", 2}, {"NUMNFPED", 55}, {"DATCONTPED", day}}});
    add("FATURPEM", {{{"NUMPEDPEM", 2},
                      {"TIPODOCPEM", "M"},
                      {"CODMATPEM", "A7"},
                      {"VALIMPIMPM", 12},
                      {"VALSISCOMM", 3}}});
    add("LIVROFIS", {{{"CODIGOFIS", "3.102"}}});
    Table february(Installation::folder() + "LIVRON02.DBF");
    ASSERT_TRUE(february.open());
    for (const auto& [note, cfop] :
         {std::pair("000055", "3.102"), {"000056", "3.102"}, {"000057", "1.102"}}) {
        company.add(february, {{"NUMNOTADOC", note},
                               {"DATACLAS", "31/12"},
                               {"DATCONTDOC", day},
                               {"CODFISDOC", cfop},
                               {"FLAG_DOC", "   F"}});
        add("LIVROMER", {{{"NUMNOTAMER", note},
                          {"DATACLAS", "31/12"},
                          {"TIPODOCMER", "M"},
                          {"CODMATMER", "A7"},
                          {"VALIMPIMPR", 1}}});
    }
    february.close();
    run(VERIFICA_PRODUTOS_FATURAMENTO);
    expectListed({"Documento: 000055 - 31/12/2014 - Pedido: 2", "MÊS 03 NÃO DISPONÍVEL"});
    EXPECT_EQ(figure("LIVROMER", {"000055"}, "VALIMPIMPR"), 12);
    EXPECT_EQ(figure("LIVROMER", {"000056"}, "VALIMPIMPR"), 1);
    for (int month = 3; month <= 12; ++month) company.create({QString::asprintf("LIVRON%02d", month)});
    run(VERIFICA_PRODUTOS_FATURAMENTO);
    expectListed({"pesquisados..........: 3", "Pedido de Venda......: 1", "Não Corrigidos...........: 1"});
}

TEST_F(Checks, RecoveryIntoTheHistoryNeverDoublesAnOrderAndReportsFindIt) {
    const QString path = Installation::folder() + "FATURANT.DBF";
    Structure structure = *Structure::expected("FATURPED");
    structure.tags.clear();
    createTable(path, structure);
    Table former(path);
    ASSERT_TRUE(former.open(OpenMode::Shared, IndexUse::Ignore));
    for (int number : {1, 2, 3, 4, 4, 5})
        company.add(former, {{"NUMEROPED", number}, {"DATCONTPED", day.addDays(number)}});
    add("FATURPED", {{{"NUMEROPED", 3}}});
    for (const char* recovered : {"2", "0"}) {
        run(RECUPERACAOdePEDIDOSparaHISTORICO, [&] { typeRange("2", "4"); });
        expectListed({QString("Recuperados..........: ") + recovered});
        EXPECT_EQ(rows("FATURHPE", "NUMEROPED"), "2;4");
    }
    TarqPEDHPESKIP reader;
    ASSERT_TRUE(reader.ABREARQeDATAINICIAL(day.addDays(4)));
    int found = 0;
    while (reader.ARQNEXT()) ++found;
    EXPECT_EQ(found, 3);
}

TEST_F(Checks, AnOrderComesBackFromABackupWithItsOwnLinesOnce) {
    add("FATURHPE",
        {{{"NUMEROPED", 1}, {"DATCONTPED", day}}, {{"NUMEROPED", 2}, {"DATCONTPED", day.addDays(1)}}});
    for (const auto& [kind, code] : {std::pair("M", "M3"), {"C", "A7"}, {"M", "A7"}})
        add("FATURPEM", {{{"NUMPEDPEM", 1}, {"TIPODOCPEM", kind}, {"CODMATPEM", code}}});
    for (const char* type : {"D", "O", "V"}) add("FATUROPE", {{{"NUMPEDOPE", 1}, {"TIPHISTOPE", type}}});
    add("FATURPAR", {{{"NUMPEDPAR", 1}, {"NUMPARCPAR", 1}}});
    ASSERT_TRUE(files::makeFolder("C:\\COPIA"));
    for (const QString name : {"FATURHPE", "FATURPEM", "FATUROPE", "FATURPAR"}) {
        Table& table = company.table(name);
        // Only one of them has kept its name.
        const char* extension = name == "FATURPAR" ? ".DBF" : ".D01";
        ASSERT_TRUE(
            files::copyFile(Installation::folder() + name + ".DBF", "C:\\COPIA\\" + name + extension));
        for (bool found = table.first(); found; found = table.next())
            ASSERT_TRUE((name == "FATURPEM" && table.text("CODMATPEM") == "M3") || table.remove());
    }
    for (int time = 0; time < 2; ++time) {
        run(RECUPERACAOdePEDIDOSdoBACKUP, [&] {
            user.choosePath("C:\\COPIA");
            typeRange("01/12/2014", "31/12/2014");
        });
        EXPECT_EQ(rows("FATURPED", "NUMEROPED"), "1");
        EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM CODMATPEM"), "M|A7;M|M3");
        EXPECT_EQ(rows("FATUROPE", "TIPHISTOPE") + rows("FATURPAR", "NUMPARCPAR"), "O1");
    }
    EXPECT_EQ(files::list("C:\\COPIA\\*", files::Entries::Files).size(), 4);
}

TEST_F(Checks, TheMenuNeedsItsRightAndTellsOfMadeUpRecordsAtItsEnd) {
    add("FATURPED", {{{"NUMEROPED", 1}, {"CODVENPED", "V9"}}});
    DBCLOSEGERAL();
    user.answer("Esta função efetuará", "Sim");
    user.inForm("TFRMZNOPCAOcomTREE", [&] {
        user.picture("check_up_menu");
        user.choose("TREOPCOES", "Pedidos de Vendas - Validação do Cadastro de Pedidos de Vendas/Histórico");
        user.press("BTNOK");
    });
    user.inForm("TFRMIMPTESTAIMPRDPRINT", [&] { user.press("BTNVIDEO"); });
    user.inForm("preview", [&] { user.key(Qt::Key_Escape); });
    user.inForm("TFRMZNOPCAOcomTREE", [&] { user.press("BTNCANCELA"); });
    user.answer("Os itens incluídos são de erros encontrados");
    CKP_SISTEMA();

    company.logIn("ANA", {162});
    user.answer("NÃO ESTÁ AUTORIZADO");
    CKP_SISTEMA();
}

}  // namespace
