// The same sale, whichever way it comes into the orders.
#include "fiscal_files/imports/read_order.h"
#include "framework/tables/records.h"
#include "orders/quotes/quote_situation.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "product_clerk.h"
#include "support/lines.h"
#include "support/quote_company.h"

namespace {

// Ten A7 at the list price, and three M3 that were bought with substitution, at a typed one.
struct EveryWay : ProductClerk {
    EveryWay() {
        company.create({"ESTOQCRE"});
        company.open({"ESTOQCRE"});
        addCfop("5.405", {{"CSTICMFIS", "060"}});
        company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
        company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"NOMEVEN", "ANA"}, {"COMISVEN", 3}});
        set(flg16EMPTEMVEN, "S");
        change("CONTACLI", {"C1"}, {{"CODTCPCLI", "2X"}, {"CODVENCLI", "V1"}, {"CODTRACLI", "T1"}});
    }
    void type() {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            inItems([&] {
                keys("A7||10||M3||3|90");
                user.type("TXTCODFISPEM", "5405");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.showTab("Volumes");
            user.choose("CMBCODFRETPED", "0-Remetente(CIF)");
            user.type("TXTCODTRANPED", "T1");
            user.type("TXTVALFREPED", "30");
            user.press("BTNOK");
        }));
    }
    void copy() {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    }
    static void read() {
        OrderOfFile file{"A"};
        FATURPED_PREPVAR(file.order, fmINCLUSAO);
        file.order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
        file.take({lineWith({{1, "30A"}, {30, "00003000"}, {93, "C1"}})});
        file.take({lineWith({{1, "36A"}, {32, "000010"}, {110, "A7"}})});
        file.take({lineWith({{1, "36A"}, {32, "000003000000009000"}, {110, "M3"}, {169, "5.405"}})});
        EXPECT_EQ(recordOrderOfFile(file), QStringList());
    }
    static TmanFATURCTV quote() {
        TmanFATURCTV quote = QuoteCompany::emptyQuote();
        quote.CODTCPCTV = "2X";
        quote.CODVENCTV = "V1";
        quote.COMIVENCTV = 3;
        quote.campVALFRECTV = 30;
        QuoteCompany::quoteProduct(quote, "A7", 10);
        QuoteCompany::quoteProduct(quote, "M3", 3, 90).PEM_CODFISPEM = "5.405";
        return QuoteCompany::stored(quote);
    }
    void billQuote() {
        TmanFATURCTV quoted = quote();
        user.answer("Confirma o faturamento", "Sim");
        EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quoted, "F", {}));
    }
    void deliverQuote() {
        const int number = quote().NUMCOTCTV;
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", QString::number(number));
            typeItems("A7||10||M3||3||");
            user.press("BTNOK");
        }));
    }
};

// Of orders, without the lines of quotes.
QString distinct(const QString& table, const QString& columns) {
    QStringList records = Accounting::rows(table, columns.split(' '));
    records.removeIf([](const QString& record) { return record.startsWith("C|"); });
    records.removeDuplicates();
    return records.join(';');
}

TEST_F(EveryWay, MakesTheSameSale) {
    type();
    copy();
    read();
    billQuote();
    deliverQuote();
    EXPECT_EQ(company.count("FATURPED"), 5);
    EXPECT_EQ(
        distinct("FATURPED",
                 "CODFISPED1 VALCONTPED VALICMPED VALPISCPED CODTCPPED CODVENPED VALCOMIPED CODTRANPED"),
        "5.102|1430|184.25|8.26|2X|V1|38.1|T1");
    EXPECT_EQ(distinct("FATURPEM", "TIPODOCPEM CODMATPEM CODFISPEM QTDITEPEM VALITEPEM VALICMPEM CODTDEPEM"),
              "M|A7|5.102|10|1000|184.25|01;M|M3|5.405|3|270|0|01");
    EXPECT_EQ(distinct("FATURPAR", "NUMPARCPAR VECTOPAR VALLIQPAR"), "1|04/04/2026|715;2|04/05/2026|715");
}

}  // namespace
