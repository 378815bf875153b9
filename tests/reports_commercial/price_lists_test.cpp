#include "reports_commercial/prices/price_lists.h"

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "sold_company.h"

using testing::ElementsAre;

namespace {

struct PriceLists : SoldCompany {
    PriceLists() {
        addOwnPrice("C1", "A", 0, 10);
        addOwnPrice("C1", "B", 9.5, 0);
        addOwnPrice("C2", "GONE", 1, 0);
    }
    void addOwnPrice(const char* customer, const QString& product, double price, double discount) {
        company.add("CONTATPR", {{"CODCLITPR", customer},
                                 {"CODMATTPR", product},
                                 {"PREVENTPR", price},
                                 {"PERCPRETPR", discount}});
    }
};

}  // namespace

TEST_F(PriceLists, EachCopyHasThePricesThatTheCustomerIsBilled) {
    znGERAL.KCODMOEMAT = "USD";
    znGERAL.DATADIA = QDate(2024, 3, 5);
    company.add("CONTAMOE", {{"CODMOE", "USD"}, {"TIPOMOE", "D"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5.0}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "C"}, {"NOMEMAT", "CAVIAR"}, {"PREVENMOE", 20.0}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "D"}, {"NOMEMAT", "DAMASCO"}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "T1"}, {"DESCRPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "D"}, {"CODPREMPR", "T1"}, {"PREVENMPR", 8.0}});
    company.add("ESTOQMAT",
                {{"CODIGOMAT", "E"}, {"NOMEMAT", "ERVA"}, {"PRECOVEN", 5.0}, {"FLAG_MAT", "   C"}});
    for (const char* code : {"C", "D", "E"}) addOwnPrice("C1", code, 0, 10);
    const QStringList lines =
        report(REL_TABELAPRECOSCLIENTE, "TFRMRELTABELAPRECOSCLIENTE", [&] { user.type("TXTNUMVIAS", "2"); });
    const QStringList copy{"1) A ----- AÇÚCAR 45,0000", "2) B ----- BATATA 9,5000",
                           "3) C ----- CAVIAR 90,0000", "4) D ----- DAMASCO sob consulta",
                           "5) E ----- ERVA 4,5000 por Centena"};
    EXPECT_EQ(having(QStringList(lines).replaceInStrings("|", ""), ") ").filter(" ----- "), copy + copy);
    EXPECT_EQ(lines.filter("Observações").size(), 2) << "none for the customer whose only product is gone";
}

TEST_F(PriceLists, AMissingQuotationIsAskedForOnceAndItsProductsAreNamed) {
    znGERAL.KCODMOEMAT = "USD";
    znGERAL.DATADIA = QDate(2024, 3, 5);
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    for (const char* code : {"C", "D"}) {
        company.add("ESTOQMAT", {{"CODIGOMAT", code}, {"NOMEMAT", "CAVIAR"}, {"PREVENMOE", 20.0}});
        addOwnPrice("C1", code, 0, 10);
    }
    const QString names = "Sem a cotação da moeda, e por isso sem valor: Produto C (USD), Produto D (USD)";
    const QStringList internal = printedOnce(user, REL_TABELAPRECOSINTERNA, [&] {
        select("TFRMRELTABELAPRECOSINTERNA", [] {});
        user.answer("COTAÇÃO INEXISTENTE", "Não");
    });
    EXPECT_EQ(internal.filter(names).size(), 1);

    const QStringList forCustomer = printedOnce(user, REL_TABELAPRECOSCLIENTE, [&] {
        select("TFRMRELTABELAPRECOSCLIENTE", [] {});
        user.answer("COTAÇÃO INEXISTENTE", "Não");
        user.answer(names);
    });
    EXPECT_EQ(forCustomer.filter("Sem a cotação").size(), 0);
}

TEST_F(PriceLists, ALongOneGoesOnOverPages) {
    for (int number = 100; number < 210; ++number) {
        company.add("ESTOQMAT", {{"CODIGOMAT", QString::number(number)},
                                 {"NOMEMAT", "PEÇA"},
                                 {"DESCRMAT", number % 7 ? QString() : QString(60, 'X')}});
        addOwnPrice("C3", QString::number(number), number, 0);
    }
    const QStringList lines = report(REL_TABELAPRECOSCLIENTE, "TFRMRELTABELAPRECOSCLIENTE", [&] {
        user.type("TXTCODIGOCLIINI", "C3");
        user.type("TXTOBSERVACOES", "PREÇOS VÁLIDOS POR 30 DIAS");
    });
    EXPECT_EQ(lines.filter("PEÇA").size(), 110);
    EXPECT_EQ(lines.filter("110) 209").size(), 1);
    EXPECT_EQ(lines.filter("Continua na página seguinte").size() + 1, lines.filter("Cliente: C3").size());
    EXPECT_EQ(lines.filter("30 DIAS").size(), 1);
}

TEST_F(PriceLists, TheInternalOneShowsTablesAndCustomers) {
    company.add("ESTOQPRE", {{"CODIGOPRE", "T1"}, {"DESCRPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "B"}, {"CODPREMPR", "T1"}, {"PREVENMPR", 8.0}});
    QStringList lines = report(REL_TABELAPRECOSINTERNA, "TFRMRELTABELAPRECOSINTERNA");
    EXPECT_THAT(having(lines, ","),
                ElementsAre("A AÇÚCAR KG 50,0000", "Cliente: C1 PADARIA SÃO JOÃO C1 (%) 10,000",
                            "T1 ATACADO 8,0000", "Cliente: C1 PADARIA SÃO JOÃO C1 9,5000"));
    EXPECT_THAT(having(lines, "BATATA"), ElementsAre("B BATATA vide tabela"));

    lines = report(REL_TABELAPRECOSINTERNA, "TFRMRELTABELAPRECOSINTERNA",
                   [&] { user.type("TXTCODIGOPRE", "T1"); });
    EXPECT_THAT(having(lines, "BATATA"), ElementsAre("B BATATA 8,0000"));
    EXPECT_THAT(having(lines, "listados"), ElementsAre("Total de Produtos listados: 1"));

    // A range is for the prices that are listed.
    for (const char* priceTable : {"", "T1"}) {
        lines = report(REL_TABELAPRECOSINTERNA, "TFRMRELTABELAPRECOSINTERNA", [&] {
            user.type("TXTCODIGOPRE", priceTable);
            user.type("TXTPVENREAMATINI", "7");
            user.type("TXTPVENREAMATFIN", "9");
        });
        EXPECT_EQ(having(lines, "BATATA").size(), 1) << priceTable;
        EXPECT_THAT(having(lines, "listados"), ElementsAre("Total de Produtos listados: 1"));
    }
}
