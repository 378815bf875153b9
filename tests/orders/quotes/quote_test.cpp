#include <QScopedValueRollback>

#include "billing_tables/billing_parameters.h"
#include "billing_tables/payment_conditions.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/shared_stock.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_mark.h"
#include "orders/quotes/quote_save.h"
#include "orders/quotes/quote_situation.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fault.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/stock/movements.h"
#include "support/accounting.h"
#include "support/quote_company.h"
#include "support/ui/test_user.h"

namespace {

struct QuoteTest : testing::Test, QuoteCompany {
    TestUser user;
    const DocumentNumbers numbers{NumberSeries::Quotes};

    // `next` are the messages that follow the confirmation.
    bool move(TmanFATURCTV& quote, const QString& situation,
              const QList<std::pair<QString, QString>>& next = {}) {
        user.answer("Confirma", "Sim");
        for (const auto& [text, button] : next) user.answer(text, button);
        return CTV_ATUALIZA_MANUT_KMENS(quote, situation, {});
    }
    static double reserved(const char* product) { return 0 - figure("ESTOQMAT", {product}, "QTDEJACOT"); }
    static TmanFATURCTV reloaded(int number = 1) {
        EXPECT_TRUE(seekQuote(number));
        return loadQuote(DMFATURA.TBFATURCTV);
    }
    // An order that was typed for a part of a quote; 0: for none.
    static TmanFATURPED ordered(double quantity, int quote = 1, const char* product = "A7") {
        TmanFATURPED order = goodsOrder({{product, quantity}});
        order.campNUMCOTPED = quote;
        return saved(order);
    }
};

TEST_F(QuoteTest, InstalmentsAddUpToTheTotal) {
    company.add("FATURTCP",
                {{"CODIGOTCP", "7X"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 7}, {"CONDTCP", packDays({30, 60})}});
    company.add(
        "FATURTCP",
        {{"CODIGOTCP", "ENT"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 3}, {"PERCONTCP", packShares({50, 25, 25})}});
    const std::tuple<const char*, double, QList<double>> cases[] = {
        {"3X", 100, {33.33, 33.33, 33.34}},
        {"7X", 1000, {142.86, 142.86, 142.86, 142.86, 142.86, 142.86, 142.84}},
        {"ENT", 1000, {500, 250, 250}},
        {"", 50, {50}}};
    for (const auto& [terms, total, expected] : cases) {
        TmanFATURCTV quote = emptyQuote();
        quote.CODTCPCTV = terms;
        quote.TOTALCTV = total;
        QList<double> values;
        for (const QuoteInstalment& instalment : APURA_VALORESdasPARCELAS(quote)) values << instalment.value;
        EXPECT_EQ(values, expected);
    }
}

TEST_F(QuoteTest, TheDiscountOfALineIsAlwaysWhatItIsWorthLessThanTyped) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "M3", 1000, 0.004);
    quoteProduct(quote, "A7", 3);
    quoteProduct(quote, "Z1", 100'000, 0.06);
    const auto figures = [&](int place) {
        const auto& line = quote.KTBCTVPRODUTOS[place];
        return QList{line.PEM_CUSUNIPEM, line.PEM_VALITEPEM, line.PEM_VALDCOMPEM};
    };
    quote.campPERDESCTV = 10;
    for (int twice = 0; twice < 2; ++twice) {
        applyDiscount(quote, DiscountBase::TypedPrice);
        EXPECT_EQ(figures(1), (QList<double>{90, 270, 30}));
        EXPECT_EQ(figures(0), (QList<double>{0.0036, 3.6, 0.4}));
        EXPECT_EQ(figures(2), (QList<double>{0.054, 5400, 600}));
    }
    applyDiscount(quote, DiscountBase::CurrentPrice);
    EXPECT_EQ(figures(1), (QList<double>{81, 243, 57}));
    restoreTypedPrices(quote);
    EXPECT_EQ(figures(1), (QList<double>{100, 300, 0}));

    for (const auto& [quantity, price, percent, expected] :
         {std::tuple{20'000, 1.2333, 0.5, QList<double>{1.2271, 24542, 124}},
          {20'000, 1.23, 0.5, {1.2239, 24478, 122}},
          {3, 119.99, 10, {107.99, 323.97, 36}}}) {
        quoteProduct(quote, "A7", quantity, price);
        quote.campPERDESCTV = percent;
        applyDiscount(quote, DiscountBase::TypedPrice);
        EXPECT_EQ(figures(1), expected);
    }
}

TEST_F(QuoteTest, AmountsAndRatesAreStoredWithTheirDecimals) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3, 119.99);
    quote.campVALFRECTV = 12.34;
    quote.COMIVENCTV = 2.5;
    stored(quote);
    EXPECT_EQ(rows("FATURCTV", "VALMATCTV VALFRECTV TOTALCTV COMIVENCTV"), "359.97|12.34|372.31|2.5");
}

TEST_F(QuoteTest, WhoAltersWhatTheWorkshopHasOnPaperIsToldOfIt) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "P") && stampQuote(1, QuoteEvent::ProductionOrder));
    quote = reloaded();
    quote.OBSPAGCTV = "À VISTA";
    ASSERT_TRUE(FATURCTV_MANUT_KMENS(quote, numbers));
    quote.KTBCTVPRODUTOS[0].PEM_QTDITEPEM = 12;
    user.answer("FOI IMPRESSA ANTES DA ALTERAÇÃO, EM 05/03/2026");
    ASSERT_TRUE(FATURCTV_MANUT_KMENS(quote, numbers));
}

TEST_F(QuoteTest, AListPriceBelowTheCentIsNoDiscountAtTheNextSave) {
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0.125}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1000, 0.125);
    quote = stored(stored(quote));
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].CTV_PRECOVENCTV, 0.125);
    EXPECT_EQ(quote.campCODDESCTV, "S");
}

TEST_F(QuoteTest, LinesFollowTheCorrectedPurchaseOrder) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1).PEM_ITEMPCOPEM = 1;
    auto& own = quoteProduct(quote, "M3", 1);
    own.PEM_NUMPCOPEM = "PO-9";
    own.PEM_ITEMPCOPEM = 2;
    quote.NUMPCOCTV = "PO-1";
    quote = stored(quote);
    for (const auto& [number, item] : {std::pair{"PO-2", 1}, {"", 0}}) {
        quote.NUMPCOCTV = number;
        quote = stored(quote);
        const auto& lines = quote.KTBCTVPRODUTOS;
        EXPECT_EQ(lines[0].PEM_NUMPCOPEM, number);
        EXPECT_EQ(lines[0].PEM_ITEMPCOPEM, item);
        EXPECT_EQ(lines[1].PEM_NUMPCOPEM, "PO-9");
    }
}

TEST_F(QuoteTest, PricesBeyondTheLimitBlockUntilTheyAreApproved) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    TmanFATURCTV quote = emptyQuote();
    for (const auto& [price, code] : {std::pair{110.0, "S"}, {95, "D"}, {80, "F"}}) {
        quoteProduct(quote, "A7", 1, price);
        quote = stored(quote);
        EXPECT_EQ(quote.campCODDESCTV, code);
    }
    EXPECT_TRUE(objectionToMove(quote, "F").contains("AINDA NÃO APROVADA"));
    EXPECT_EQ(objectionToMove(quote, "B"), "");
    quote.campCODDESCTV = "A";
    EXPECT_EQ((quote = stored(quote)).campCODDESCTV, "A");
    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    EXPECT_EQ(stored(copy).campCODDESCTV, "F");
    quoteProduct(quote, "A7", 2, 40);  // the same value, at half the price
    EXPECT_EQ((quote = stored(quote)).campCODDESCTV, "F");
    addCfop("5.908", {{"MATBASFFIS", "N"}});
    quote.CODFISCTV = "5.908";  // lent, at the value that its insurance has
    EXPECT_NE((quote = stored(quote)).campCODDESCTV, "F");

    quoteProduct(quote, "M3", 1, 80).PEM_CODFISPEM = "5.102";
    EXPECT_EQ((quote = stored(quote)).campCODDESCTV, "F");
    quote.campCODDESCTV = "A";
    quote = stored(quote);
    quote.KTBCTVPRODUTOS[0].PEM_CODFISPEM = "5.102";
    EXPECT_EQ(stored(quote).campCODDESCTV, "F");
}

TEST_F(QuoteTest, AnApprovalStandsForItsPricesWhateverElseIsQuotedBesideThem) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 40, 80);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    for (const auto& [product, quantity, price, code] : {std::tuple{"M3", 1, 100, "A"},
                                                         {"A7", 39, 80, "A"},
                                                         {"A7", 39, 85, "A"},
                                                         {"M3", 1, 95, "A"},
                                                         {"A7", 39, 84, "F"},
                                                         {"A7", 39, 85, "F"}}) {
        quote = reloaded();
        quoteProduct(quote, product, quantity, price);
        EXPECT_EQ(stored(quote).campCODDESCTV, code) << product << price;
    }
}

TEST_F(QuoteTest, WhatIsApprovedWhileItIsOpenCanStillBeSaved) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    for (const auto& [price, code] : {std::pair{80, "A"}, {79, "F"}}) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 10, 80);
        quote = stored(quote);
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", 10, 80);
        order = saved(order);
        change("FATURCTV", {quote.NUMCOTCTV}, {{"CODDESCTV", "A"}});
        change("FATURPED", {order.campNUMEROPED}, {{"CODDESPED", "A"}});
        quoteProduct(quote, "A7", 10, price);
        quoteProduct(quote, "M3", 1, 100);
        EXPECT_EQ(stored(quote).campCODDESCTV, code);
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = price;
        addProduct(order, "M3", 1, 100);
        EXPECT_EQ(saved(order).campCODDESPED, code);
    }
}

// The list has risen since. But C1's own price is not for C2, nor what was typed below it.
TEST_F(QuoteTest, ListPricesNeedNoApprovalWhenTheCustomerIsCorrected) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 70}});
    for (const auto& [product, price, code] :
         {std::tuple{"A7", 100, "S"}, {"A7", 95, "D"}, {"M3", 70, "F"}, {"M3", 69, "F"}}) {
        change("ESTOQMAT", {product}, {{"PRECOVEN", 100}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, product, 1, price);
        quote = stored(quote);
        TmanFATURPED order = goodsOrder({});
        addProduct(order, product, 1, price);
        order.KTBPEDPRODUTOS[0].PEM_INFORMADOS =
            QString(price % 10 == 0 ? kUsual : kTyped) + QString(3, kUsual);
        order = saved(order);
        change("ESTOQMAT", {product}, {{"PRECOVEN", 120}});

        quote.CODCLICTV = order.campCODCLIPED = "C2";
        quote.CODFISCTV = order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102";
        renewPrices(quote);
        if (price == 70) quoteProduct(quote, product, 1, price);
        EXPECT_EQ(stored(quote).campCODDESCTV, code) << price;
        if (price == 70) order.KTBPEDPRODUTOS[0].PEM_INFORMADOS[0] = kTyped;
        EXPECT_EQ(saved(order).campCODDESPED, code) << price;
    }
}

TEST_F(QuoteTest, AnApprovedPriceHoldsForTheOrdersThatDeliverTheQuoteAndForNothingBeyondIt) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   U"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10.3333, 80);
    quote = stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    const auto codeOf = [](int ofQuote, double quantity, double price) {
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", quantity, price);
        order.campNUMCOTPED = ofQuote;
        return saved(order).campCODDESPED;
    };
    EXPECT_EQ(codeOf(0, 6, 80), "F");
    EXPECT_EQ(codeOf(1, 6, 79), "F");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && deleteOpenOrder(loaded(2)));
    EXPECT_EQ(codeOf(1, 6, 80), "A");
    EXPECT_EQ(codeOf(1, 4.3333, 80), "A");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 4) && deleteOpenOrder(loaded(4)));
    for (const auto& [quoteNumber, code] : {std::pair{0, "F"}, {1, "A"}}) {
        TmanFATURPED order = loaded(3);
        order.campNUMCOTPED = quoteNumber;
        EXPECT_EQ(saved(order).campCODDESPED, code) << "for quote " << quoteNumber;
    }
    for (const bool hasStock : {true, false}) {
        znGERAL.IS_I_ESTOQUE = hasStock;
        EXPECT_EQ(codeOf(1, 6, 80), "F") << "only four are left";
    }
    EXPECT_EQ(codeOf(1, 6, 95), "D");
}

// Two pieces of 80.0024 are 160.00, which makes 80.00 for one.
TEST_F(QuoteTest, AnApprovedPriceHoldsForTotalsThatAreTypedToTheCent) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", QString(6, ' ') + "S"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 80.0024);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    for (const auto& [total, code] : {std::pair{160, "A"}, {159.99, "F"}}) {
        TmanFATURPED order = goodsOrder({});
        order.campNUMCOTPED = 1;
        takeMainCfop(order);
        addProduct(order, "A7", 2, total);
        EXPECT_EQ(saved(order).campCODDESPED, code) << total;
    }
}

// 10 % of 16,448.25 are 1,644.83, which is a fraction more than was approved.
TEST_F(QuoteTest, AnApprovedPercentageHoldsForLessWeight) {
    Installation::change("FATURINS", {{"DESMAXINS", 5}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 41.57}});
    for (const auto& [discount, code] : {std::pair{1644.83, "A"}, {1644.85, "F"}}) {
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", 400, 41.57).PEM_VALDCOMPEM = 1662.8;
        order = saved(order);
        EXPECT_EQ(order.campCODDESPED, "F");
        change("FATURPED", {order.campNUMEROPED}, {{"CODDESPED", "A"}});
        order = loaded(order.campNUMEROPED);
        order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 395.676;
        order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = discount;
        EXPECT_EQ(saved(order).campCODDESPED, code) << discount;
    }
}

TEST_F(QuoteTest, AnApprovedPriceOfWorkHoldsForWhatWasQuotedThoughNoStockMoves) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    addCfop("5.124");
    for (const auto& [number, movesStock] : {std::pair{1, 'I'}, {2, 'N'}}) {
        change("LIVROFIS", {"5.124"}, {{"FLAGTBFIS", QString("S N   N N ") + movesStock}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 10, 80);
        stored(quote);
        change("FATURCTV", {number}, {{"CODDESCTV", "A"}});
        const auto order = [number](double quantity) {
            TmanFATURPED order = goodsOrder({});
            order.campCODFISPED1 = "5.124";
            addProduct(order, "A7", quantity, 80).PEM_ISMOVESTPEM = false;
            order.campNUMCOTPED = number;
            return saved(order);
        };
        const TmanFATURPED first = order(6);
        EXPECT_EQ(first.campCODDESPED, "A");
        const TmanFATURPED second = order(5);
        EXPECT_EQ(second.campCODDESPED, "F") << "while the first one waits";
        issued(first, 50 + number);
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, second.campNUMEROPED) &&
                    deleteOpenOrder(loaded(second.campNUMEROPED)));
        EXPECT_EQ(order(5).campCODDESPED, "F") << "after it has left";
    }
}

TEST_F(QuoteTest, TheOrderForItsRestIsApprovedForAllOfThat) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 80);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    TmanFATURPED part = goodsOrder({});
    addProduct(part, "A7", 6, 80);
    part.campNUMCOTPED = 1;
    issued(saved(part), 51);
    quote = reloaded();
    quoteProduct(quote, "A7", 4, 80);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    quote = reloaded();
    ASSERT_TRUE(move(quote, "F", {{"já foram entregues", "Sim"}}));
    for (const auto& [quantity, code] : {std::pair{3, "A"}, {4, "A"}, {5, "F"}}) {
        TmanFATURPED rest = loaded(quote.NUMPEDCTV);
        rest.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = quantity;
        EXPECT_EQ(saved(rest).campCODDESPED, code) << quantity;
    }
}

TEST_F(QuoteTest, ItsOwnOrderIsApprovedForWhatLaterOnesHaveLeft) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 80);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    quote = reloaded();
    ASSERT_TRUE(move(quote, "F"));
    const auto codeOfOwn = [&](double quantity) {
        TmanFATURPED own = loaded(quote.NUMPEDCTV);
        own.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = quantity;
        return saved(own).campCODDESPED;
    };
    EXPECT_EQ(codeOfOwn(5), "A");
    TmanFATURPED other = goodsOrder({});
    addProduct(other, "A7", 4, 80);
    other.campNUMCOTPED = 1;
    other = saved(other);
    EXPECT_EQ(other.campCODDESPED, "A");
    EXPECT_EQ(codeOfOwn(7), "F") << "while the other one waits";
    EXPECT_EQ(codeOfOwn(6), "A");
    issued(other, 51);
    EXPECT_EQ(codeOfOwn(10), "F") << "after it has left";
}

// And a chain's for its hotels, which are branches of one firm.
TEST_F(QuoteTest, WhatATownHallWasQuotedHoldsForWhoeverPaysAndItsApprovalForItsSchools) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    const QString townHall = "45997418000153", branch = "45997418000234";
    for (const auto& [school, document] :
         {std::pair{"E1", townHall}, {"E2", townHall}, {"E3", QString()}, {"E4", branch}})
        company.add("CONTACLI", {{"CODIGOCLI", school},
                                 {"RAZSOCCLI", "ESCOLA"},
                                 {"SITUATICLI", "A"},
                                 {"CGCCLI", document},
                                 {"INSCRCLI", "110042490114"},
                                 {"CIDADECLI", "SÃO PAULO"},
                                 {"ESTADOCLI", "SP"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 80);
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    TmanFATURPED last;
    for (const auto& [payer, code] : {std::pair{"E3", "F"}, {"E4", "A"}, {"E1", "A"}, {"E2", "A"}}) {
        TmanFATURPED order = goodsOrder({});
        order.campCODCLIPED = payer;
        order.campNUMCOTPED = 1;
        ASSERT_TRUE(ESTOQMAT.seek({"A7"}));
        EXPECT_EQ(proposedPrice(order).value, 80) << payer;
        addProduct(order, "A7", 2, 80);
        last = saved(order);
        EXPECT_EQ(last.campCODDESPED, code) << payer;
    }
    EXPECT_FALSE(isLastOrderOfQuote(last));

    // Without a discount nobody has to approve anything, though the list has risen since.
    quote = emptyQuote();
    quoteProduct(quote, "A7", 10, 100);
    stored(quote);
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 120}});
    TmanFATURPED order = goodsOrder({{"A7", 2}});
    order.campCODCLIPED = "E3";
    order.campNUMCOTPED = 2;
    EXPECT_EQ(saved(order).campCODDESPED, "S");
}

TEST_F(QuoteTest, FaultsAreToldWithTheirFieldAndNothingIsWritten) {
    using Quote = TmanFATURCTV;
    const std::tuple<void (*)(Quote&), int, const char*, const char*> cases[] = {
        {[](Quote& q) { q.KTBCTVPRODUTOS[0].PEM_FLAGALT = q.KTBCTVSERVICOS[0].PEM_FLAGALT = fmEXCLUSAO; }, 0,
         "NENHUM PRODUTO", kItemsField},
        {[](Quote& q) { q.NUMCOTCTV = 77; }, 0, "CADASTRO HISTÓRICO", "NUMCOTCTV"},
        {[](Quote& q) { q.NUMPCOCTV = "PO-1"; }, 0, "NÃO FOI INFORMADO O No. DO ÍTEM", kItemsField},
        {[](Quote& q) { q.DSAIMERCTV = q.DATSOLCTV.addDays(31); }, 1, "MAIS 30 DIAS", "DSAIMERCTV"},
        {[](Quote& q) { q.DBASFATCTV = q.DATSOLCTV.addDays(-31); }, 1, "VENCIMENTO DA 1a. PARCELA",
         "DBASFATCTV"},
        {[](Quote& q) { q.DATCOTCTV = q.DATSOLCTV; }, 2, "SEM A INFORMAÇÃO DE UMA MOEDA", "DATCOTCTV"},
        {[](Quote& q) { q.campPLACACTV = "ABC-123"; }, 5, "PLACA", "PLACACTV"},
        {[](Quote& q) { q.campPLACACTV = "ABC-1234"; }, 5, "ESTADO DA PLACA", "ESTPLACCTV"}};
    company.add("FATURHCT", {{"NUMCOTCTV", 77}});
    for (const auto& [spoil, tab, text, field] : cases) {
        Quote quote = mixedQuote();
        spoil(quote);
        user.answer(text);
        EXPECT_FALSE(FATURCTV_MANUT_KMENS(quote, numbers));
        EXPECT_EQ(refusedSave.tab, tab) << text;
        EXPECT_STREQ(refusedSave.field, field);
    }
    EXPECT_EQ(company.count("FATURCTV") + company.count("FATURPEM"), 0);
}

TEST_F(QuoteTest, OnlyAnOpenQuoteHoldsProducts) {
    TmanFATURCTV quote = mixedQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "M3", 5);
    quote = stored(quote);
    quoteProduct(quote, "A7", 8);
    quote.KTBCTVPRODUTOS[1].PEM_FLAGALT = fmEXCLUSAO;
    quote = stored(quote);
    EXPECT_EQ(QList({reserved("A7"), reserved("M3")}), QList<double>({8, 0}));

    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    copy = stored(copy);
    EXPECT_EQ(reserved("A7"), 16);
    EXPECT_EQ(figure("CONTACLI", {"C1"}, "QTDCOTCLI"), 2);
    ASSERT_TRUE(move(quote, "P"));
    quoteProduct(quote, "A7", 1);
    stored(quote);
    EXPECT_EQ(reserved("A7"), 8);
    ASSERT_TRUE(deleteQuote(copy));
    EXPECT_EQ(reserved("A7"), 0);
    EXPECT_EQ(figure("CONTACLI", {"C1"}, "QTDCOTCLI"), 1);
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM TIPODOCPEM"), "1|C;1|R");
}

TEST_F(QuoteTest, WhatIsBoughtIsNotHeld) {
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 8);
    ASSERT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
    for (const auto& [cfop, held] : {std::pair{"1.102", 0}, {"5.102", 8}, {"1.102", 0}}) {
        quote.CODFISCTV = cfop;
        quote = stored(quote);
        EXPECT_EQ(reserved("A7"), held) << cfop;
        ASSERT_TRUE(recountReservations());
        EXPECT_EQ(reserved("A7"), held) << cfop;
    }
}

TEST_F(QuoteTest, AShortageCountsWhatTheQuoteHoldsAlready) {
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 2);
    quote = stored(quote);
    ASSERT_TRUE(GRAVAFLAG(flg13QTDNAODIS, "B"));
    TTKTBPEMSERePRO line = quote.KTBCTVPRODUTOS[0];
    line.PEM_QTDITEPEM = 8;
    user.answer("-8,000");
    EXPECT_FALSE(PRODUTOS_MANUT_KMENS(quote, line));
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_QTDITEPEM, 2);
    ASSERT_TRUE(move(quote, "P"));
    EXPECT_TRUE(PRODUTOS_MANUT_KMENS(quote, line)) << "it is made for the customer";
    EXPECT_TRUE(acceptsReservations(quote));
}

TEST_F(QuoteTest, WhatWasNotReservedIsNotHeldAndTheOthersReservationsAreTold) {
    limitStock(7, {{"QTDEPED", -1}, {"QTDEJACOT", -1}});
    for (const bool reserved : {false, true}) {
        TmanFATURCTV quote = emptyQuote();
        quote.ISFAZRESCTV = reserved;
        quoteProduct(quote, "A7", 3);
        quote = stored(quote);
        quote.ISFAZRESCTV = true;
        TTKTBPEMSERePRO line = quote.KTBCTVPRODUTOS[0];
        line.PEM_QTDITEPEM = 6;
        user.answer("-Já em Pedidos de Vendas:         -1,000\n-Já em Cotações de Vendas:         -1,000");
        EXPECT_FALSE(PRODUTOS_MANUT_KMENS(quote, line));
        line.PEM_QTDITEPEM = 5;
        EXPECT_TRUE(PRODUTOS_MANUT_KMENS(quote, line));
    }
}

TEST_F(QuoteTest, ALowerQuantityNeedsNoStockBesideAWaitingDelivery) {
    limitStock(10);
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    ordered(10);
    quote = reloaded();
    quoteProduct(quote, "A7", 9);
    EXPECT_EQ(stored(quote).KTBCTVPRODUTOS[0].PEM_QTDITEPEM, 9);
}

TEST_F(QuoteTest, AnOrderThatLeavesItsQuoteNeedsGoodsBesideIt) {
    limitStock(10);
    company.add("ESTOQDEP", {{"CODMATDEP", "A7"}, {"CODTDEDEP", "02"}, {"CODPOSDEP", "E"}, {"QTDEATU", 8}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 8);
    stored(quote);
    for (const char* deposit : {"02", "01"}) {  // those of the branch leave all that is quoted here
        TmanFATURPED order = goodsOrder({{"A7", 8}});
        order.campNUMCOTPED = 1;
        order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = deposit;
        order = saved(order);
        order.campNUMCOTPED = 0;
        order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "01";
        user.answer("Saldo após faturamento:         -6,000");
        EXPECT_FALSE(FATURPED_MANUT_KMENS(order, fmALTERACAO)) << deposit;
        order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 2;
        EXPECT_TRUE(deleteOpenOrder(saved(order)));
    }
}

TEST_F(QuoteTest, GoodsOfAQuoteAreHeldByItOrByTheOrdersThatWereTypedForItNeverByBoth) {
    limitStock(20);
    change("ESTOQMAT", {"A7"}, {{"QTDEANT", 20}, {"QTDEATU", 20}});
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEANT", 20}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    const auto held = [] { return QList{0 - figure("ESTOQMAT", {"A7"}, "QTDEPED"), reserved("A7")}; };
    using Held = QList<double>;
    TmanFATURPED whole = ordered(10), other = ordered(5, 0);
    EXPECT_EQ(held(), Held({15, 0}));
    whole.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 4;
    whole = saved(whole);
    EXPECT_EQ(held(), Held({9, 6}));
    TmanFATURPED second = ordered(8);  // two more than was quoted
    EXPECT_EQ(held(), Held({17, 0}));
    second.campNUMCOTPED = 0;
    second.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 5;
    second = saved(second);
    EXPECT_EQ(held(), Held({14, 6}));
    for (const bool isRecounted : {false, true}) {
        if (isRecounted) {
            ASSERT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
            ASSERT_TRUE(recountReservations());
        }
        EXPECT_EQ(held(), Held({14, 6}));
    }
    whole = issued(whole, 51);
    EXPECT_EQ(held(), Held({10, 6}));
    EXPECT_TRUE(cancelIssuedOrder(whole));
    EXPECT_EQ(held(), Held({10, 10}));
    for (TmanFATURPED* typed : {&other, &second}) ASSERT_TRUE(deleteOpenOrder(*typed));
    TmanFATURPED last = ordered(3);
    EXPECT_EQ(held(), Held({3, 7}));
    ASSERT_TRUE(deleteOpenOrder(last));
    EXPECT_EQ(held(), Held({0, 10}));
    last = ordered(3);
    quote = reloaded();
    quoteProduct(quote, "A7", 12);
    quote = stored(quote);
    EXPECT_EQ(held(), Held({3, 9}));
    ASSERT_TRUE(deleteQuote(quote));
    EXPECT_EQ(held(), Held({3, 0}));
    ASSERT_TRUE(deleteOpenOrder(last));
    EXPECT_EQ(held(), Held({0, 0}));
}

TEST_F(QuoteTest, NothingMoreIsSoldFromABlockedDeposit) {
    TmanFATURCTV quote = mixedQuote();
    change("ESTOQTDE", {"01"}, {{"FLAG_TDE", "B"}});
    TTKTBPEMSERePRO line = quote.KTBCTVPRODUTOS[0];
    EXPECT_TRUE(PRODUTOS_MANUT_KMENS(quote, line));
    line.PEM_CODMATPEM = "M3";
    user.answer("DEPOSITO ESTÁ BLOQUEADO PARA FATURAMENTO.");
    EXPECT_FALSE(PRODUTOS_MANUT_KMENS(quote, line));
    addCfop("5.908", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    line.PEM_CODFISPEM = "5.908";
    EXPECT_TRUE(PRODUTOS_MANUT_KMENS(quote, line));
}

// A reservation doesn't help where an inventory has found fewer since. What is there leaves, though the
// refused quote has reserved as many.
TEST_F(QuoteTest, OnlyWhatIsInStockOrWasProducedIsBilled) {
    limitStock(5);
    const std::tuple<const char*, double, bool> cases[] = {{"", 2, false}, {"", 5, true}, {"P", 2, true}};
    for (const auto& [before, found, isBilled] : cases) {
        change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 10}, {"QTDEPED", 0}});
        TmanFATURCTV quote = emptyQuote();
        quote.ISFAZRESCTV = true;
        quoteProduct(quote, "A7", 5);
        quote = stored(quote);
        if (*before) ASSERT_TRUE(move(quote, before));
        change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", found}});
        if (isBilled)
            EXPECT_TRUE(move(quote, "F"));
        else
            EXPECT_FALSE(move(quote, "F", {{"Produto: A7", "OK"}}));
    }
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "A;F;F");
}

TEST_F(QuoteTest, WorkOnACustomersMaterialIsBilledWithoutStockWhereItsCfopLeavesThatOpen) {
    addCfop("5.124", {{"FLAGTBFIS", "S N   N N I"}});
    limitStock(2);
    for (const auto& [quantity, leaves] : {std::pair{2.0, ""}, {3.0, "Sim"}, {3.0, "Não"}}) {
        TmanFATURCTV quote = emptyQuote();
        quote.CODFISCTV = "5.124";
        quoteProduct(quote, "A7", quantity);
        quote = stored(quote);
        user.answer("Confirma", "Sim");
        if (*leaves) user.answer("se saem dele:\nA7", leaves);
        const bool isRefused = !qstrcmp(leaves, "Sim");
        if (isRefused) user.answer("Saldo após faturamento", "OK");
        EXPECT_EQ(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}), !isRefused);
    }
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), -2);

    TmanFATURCTV quote = reloaded(2);  // the refused one
    user.answer("Confirma", "Sim");
    user.answer("se saem dele:\nA7", "Não");
    EXPECT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "C", {}));
    EXPECT_EQ(company.count("ESTOQMOV"), 0);
    EXPECT_TRUE(move(quote, "N"));
}

TEST_F(QuoteTest, WorkOnACustomersMaterialIsQuotedWithoutStock) {
    addCfop("5.124");
    addCfop("5.902", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    limitStock(0);
    for (const char* movesStock : {"M", "N", "I"}) {
        for (const char* cfop : {"5.124", "5.902"})
            change("LIVROFIS", {cfop}, {{"FLAGTBFIS", QString(10, ' ') + movesStock}});
        TmanFATURCTV quote = emptyQuote();
        quote.ISFAZRESCTV = true;
        quote.CODFISCTV = "5.124";
        for (const auto& [product, cfop] : {std::pair{"A7", ""}, {"M3", "5.902"}}) {
            const bool isRefused = *movesStock == 'M';
            if (isRefused) user.answer("-3,000");
            ASSERT_TRUE(ESTOQMAT.seek({product}));
            TTKTBPEMSERePRO line = proposeProduct(quote).line;
            line.PEM_QTDITEPEM = 3;
            line.PEM_CODFISPEM = cfop;
            EXPECT_EQ(PRODUTOS_MANUT_KMENS(quote, line), !isRefused) << movesStock;
        }
        if (quote.KTBCTVPRODUTOS.size() != 2) continue;
        TmanFATURPED order = goodsOrder({{"A7", 3}, {"M3", 3}});
        order.campNUMCOTPED = stored(quote).NUMCOTCTV;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.124";
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.902";
        for (auto& line : order.KTBPEDPRODUTOS) line.PEM_ISMOVESTPEM = false;
        issued(saved(order), order.campNUMCOTPED);
        const int number = order.campNUMCOTPED;
        EXPECT_EQ(reserved("A7") + reserved("M3"), 0) << movesStock;
        // As earlier versions left it.
        change("FATURPEM", {number, "C", "M3"}, {{"QTDENTPEM", 0}});
        ASSERT_TRUE(GRAVAFLAG(flg77RESFALTAENT, "W"));
        releaseDeliveredGoods();
        EXPECT_EQ(figure("FATURPEM", {number, "C", "M3"}, "QTDENTPEM"), 3);
    }
    EXPECT_EQ(company.count("FATURCTV"), 2);

    // What is billed in advance has to be there one day.
    addCfop("5.922", {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quote.CODFISCTV = "5.922";
    ASSERT_TRUE(ESTOQMAT.seek({"A7"}));
    TTKTBPEMSERePRO line = proposeProduct(quote).line;
    line.PEM_QTDITEPEM = 3;
    user.answer("-3,000");
    EXPECT_FALSE(PRODUTOS_MANUT_KMENS(quote, line));
}

TEST_F(QuoteTest, WhatHasLeftIsBilledAgainOnlyIfThereIsMoreInStock) {
    change("ESTOQMAT", {"A7"}, {{"QTDEANT", 10}, {"QTDEATU", 10}});
    limitStock(10, {{"QTDEANT", 10}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    issued(ordered(4), 5);
    for (const double quantity : {10, 6}) {
        quote = reloaded();
        quoteProduct(quote, "A7", quantity);
        quote = stored(quote);
        QList<std::pair<QString, QString>> next{{"já foram entregues", "Sim"}};
        const bool isThere = quantity == 6;
        if (!isThere) next << std::pair("Produto: A7", "OK");
        EXPECT_EQ(move(quote, "F", next), isThere);
    }
}

TEST_F(QuoteTest, WhatAnotherStationSellsDuringAQuestionIsNotBilled) {
    Accounting accounting(company);
    accounting.addEventLine("VENDA", "ICMOP", Accounting::taxes, Accounting::taxesDue, "ICMS NF %", true);
    company.open();
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    limitStock(3);
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    user.answer("Confirma", "Sim");
    user.inForm("TFRMITCENTRACTB", [&] {
        change("ESTOQDEP", {"A7", "01"}, {{"QTDEPED", -1}});
        user.press("BTNOK");
    });
    user.answer("estão CORRETOS", "Sim");
    user.answer("Saldo após faturamento:         -1,000");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    EXPECT_EQ(rows("FATURCTV", "SITUACTV") + rows("FATURPED", "NUMEROPED"), "A");
}

TEST_F(QuoteTest, OneThatAnotherStationHasChangedIsNotOverwritten) {
    TmanFATURCTV quote = stored(mixedQuote());
    change("FATURCTV", {1}, {{"SITUACTV", "B"}});
    user.answer("ALTERADA POR OUTRA ESTAÇÃO");
    EXPECT_FALSE(FATURCTV_MANUT_KMENS(quote, numbers));
    EXPECT_FALSE(move(quote, "F", {{"ALTERADA POR OUTRA ESTAÇÃO", "OK"}}));
    EXPECT_EQ(company.count("FATURPED"), 0);
}

TEST_F(QuoteTest, ItsPricesAreReviewedWhileOthersDeliverIt) {
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quote.CODTCPCTV = "1X";
    quoteProduct(quote, "A7", 10);
    quoteProduct(quote, "M3", 10);
    quote = stored(quote);
    issued(ordered(3), 51);
    const TmanFATURPED waiting = ordered(2);
    quoteProduct(quote, "A7", 12, 110);
    quote.CODTCPCTV = "2X";
    user.answer("INFORME-O NOS PRODUTOS: 2");  // 7 % were missing on a load of each quarter
    user.answer("INFORME-A NELES: 2");
    quote = stored(quote);
    EXPECT_EQ(rows("FATURCTV", "TOTALCTV NUMNFSCTV"), "2320|51");
    EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "QTDENTPEM"), 3);
    EXPECT_EQ(reserved("A7"), 7);
    EXPECT_EQ(quote, reloaded());
    issued(waiting, 52);
    EXPECT_EQ(reserved("A7"), 7);
    // What was billed in advance leaves at the price of that bill.
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    TmanFATURPED billed = goodsOrder({{"A7", 1}});
    billed.campNUMCOTPED = 1;
    billed.campCODFISPED1 = "5.117";
    billed.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 110;
    saved(billed);
    quote = reloaded();
    quoteProduct(quote, "A7", 12, 120);
    stored(quote);
    // Orders are in reais, whatever the quote.
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    quote = emptyQuote();
    quote.CODMOECTV = "USD";
    quote.DATCOTCTV = znGERAL.DATADIA;
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, quote.DATCOTCTV)},
                             {"VALORCOT", 5}});
    quote.CODTCPCTV = "1X";
    quoteProduct(quote, "A7", 10, 20);
    quote = stored(quote);
    ordered(1, 2);
    quoteProduct(quote, "A7", 10, 22);
    quote.CODTCPCTV = "";  // there is no new one to be typed
    quote.DBASFATCTV = {};
    user.answer("INFORME-O NOS PRODUTOS: 4");
    stored(quote);
}

TEST_F(QuoteTest, InTheHistoryItStillTellsWhatWasDelivered) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    quote = stored(quote);
    issued(ordered(3), 51);
    TmanFATURPED cancelled = issued(ordered(4), 52);
    company.add("FATURHCT", {{"NUMCOTCTV", 1}, {"SITUACTV", "C"}});
    ASSERT_TRUE(seekQuote(1) && removeRecord(DMFATURA.TBFATURCTV));
    ASSERT_TRUE(cancelIssuedOrder(cancelled));
    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM QTDENTPEM VITEENTPEM").section(';', 0, 0), "C|3|300");
}

TEST_F(QuoteTest, AMarkLeftBehindBlocksUntilItIsFreed) {
    stored(mixedQuote());
    company.logIn("ANA");
    ASSERT_TRUE(GRAVAFLAG(flg04a13SITMANTCTV, "JOAO"));
    user.answer("Usuário em manutenção: JOAO");
    EXPECT_FALSE(QuoteMark(1));
    user.inForm("TFRMZNGETGERAL", [&] {
        user.typeHere("1");
        user.press("BTNOK");
    });
    user.answer("Usuário registrado: JOAO", "Sim");
    user.answer("liberada para manutenção");
    CTV_MANUTENCAOdaCOTACAO_SOLICITA_LIBERACAO();
    {
        const QuoteMark mark(1);
        EXPECT_EQ(ABREFLAG(flg04a13SITMANTCTV), "ANA");
    }
    EXPECT_EQ(ABREFLAG(flg04a13SITMANTCTV), "");
}

TEST(QuoteMoves, OnlyGoForward) {
    const std::pair<const char*, const char*> allowed[] = {
        {"A", "BPDFC"}, {"B", "PDFC"}, {"P", "FC"}, {"D", "FN"}, {"F", "N"}, {"C", "N"}, {"N", ""}};
    for (const auto& [from, expected] : allowed) {
        StoredQuote quote;
        quote.SITUACTV = from;
        QString possible;
        for (const QString to : {"A", "B", "P", "D", "F", "C", "N"})
            if (to != from && objectionToMove(quote, to).isEmpty()) possible += to;
        EXPECT_EQ(possible, expected) << from;
    }
}

TEST_F(QuoteTest, GoodsAndServicesBecomeTwoOrdersWhichGoTogether) {
    TmanFATURCTV quote = mixedQuote();
    quote.campPERDESCTV = 10;
    quote.campVALFRECTV = 15;
    quote.PREREFECTV = "OBRA7";
    quote.CODTCPCTV = "1X";
    applyDiscount(quote, DiscountBase::TypedPrice);
    quote = stored(quote);
    const QString columns = "NUMEROPED CONTEUDPED EMITENFPED VALMATPED VALSERPED VALCONTPED";
    ASSERT_TRUE(move(quote, "D"));
    EXPECT_EQ(rows("FATURPED", columns), "1|M|N|270|0|313.5;2|S|N|0|180|180");
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", columns), "1|M|S|270|0|313.5;2|S|S|0|180|180");
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM TIPODOCPEM"), "1|C;1|M;1|R;2|S");
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "OBRA7;OBRA7-S");
    EXPECT_EQ(loaded(2).VRETISSPED, 3.6);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), -3);
    EXPECT_EQ(quote.NUMPEDCTV, 2);
    EXPECT_EQ(duplicateOf(quote).NUMPEDCTV, 0);

    ASSERT_TRUE(move(quote, "N"));
    EXPECT_EQ(company.count("FATURPED") + company.count("CONTACOM"), 0);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);
    EXPECT_EQ(quote.SITUACTV, "N");
}

TEST_F(QuoteTest, CompaniesThatIssueOnlyRentReceiptsQuoteRentals) {
    znGERAL.KISTEMRECIBOdeLOCACAO = true;
    for (const bool issuesServiceNotes : {true, false}) {
        znGERAL.KISTEMNFdeSERVICO = issuesServiceNotes;
        TmanFATURCTV quote = emptyQuote();
        quoteService(quote, 1, 200, {"PALCO E TENDAS"});
        if (!issuesServiceNotes) quote.ALIQISSCTV = quote.ALIQIRFCTV = 0;  // they have none
        quote = stored(quote);
        ASSERT_TRUE(move(quote, "F"));
    }
    EXPECT_EQ(rows("FATURPED", "TIPOSERPED NOMENAT VALISSCPED"),
              "S|Prestação de Serviço|4;L|Recibo de Locação|0");
}

TEST_F(QuoteTest, AnOrderWithANoteNumberGoesWithItsQuoteOnlyAsItWouldByItself) {
    znGERAL.KNFEmAMBIENTE = "P";
    company.logIn("MARIA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    change("FATURPED", {1}, {{"NUMNFPED", 101}, {"RECNFEPED", "351"}, {"PROTNFEPED", "Lote_pendente"}});
    EXPECT_FALSE(move(quote, "N", {{"Recibo Envio do lote: 351", "Não"}}));
    EXPECT_EQ(rows("FATURPED", "NUMNFPED") + rows("FATURCTV", "SITUACTV"), "101F");

    user.answer("Confirma", "Sim");
    user.answer("Recibo Envio do lote: 351", "Sim");
    user.inForm("TFRMZUNOCONFSENHA", [&] {
        user.typeHere("SEGREDO");
        user.press("BTNOK");
    });
    ASSERT_TRUE(CTV_ATUALIZA_MANUT_KMENS(quote, "N", {}));
    EXPECT_EQ(rows("FATURPED", "NUMNFPED") + rows("FATURCTV", "SITUACTV"), "N");
    EXPECT_EQ(freeNoteNumber("1"), 101);
}

TEST_F(QuoteTest, BillingKeepsWhatWasCorrectedInItsOrdersDuringProduction) {
    TmanFATURCTV quote = stored(mixedQuote());
    ASSERT_TRUE(move(quote, "D"));
    TmanFATURPED corrected = loaded(1);
    corrected.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 2;
    corrected.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmALTERACAO;
    saved(corrected);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "EMITENFPED VALMATPED VALSERPED"), "S|200|0;S|0|200");
}

// An earlier version withheld the ISS of all quoted services, and nothing else.
TEST_F(QuoteTest, WithholdingsAreThoseOfTheDayOnWhichItIsBilled) {
    znGERAL.TIPOEMPSIM = "M";
    for (const bool isOfEarlierVersion : {true, false}) {
        TmanFATURCTV quote = emptyQuote();
        quoteService(quote, 1, 10'000);
        quote.KTBCTVSERVICOS[0].PEM_ISCODBASISS = isOfEarlierVersion;
        quote = stored(quote);
        Table& items = DMFATURA.TBFATURPEM;
        ASSERT_TRUE(items.last());
        if (isOfEarlierVersion) Installation::change(items, {{"FLAG_PEM", items.text("FLAG_PEM").left(12)}});
    }
    znGERAL.TIPOEMPSIM = "N";
    for (const int number : {1, 2}) {
        TmanFATURCTV quote = reloaded(number);
        ASSERT_TRUE(move(quote, "F"));
        EXPECT_EQ(loaded(number).VRETISSPED, 0) << number;
        EXPECT_EQ(loaded(number).VRETIRFPED, 150) << number;
    }
}

TEST_F(QuoteTest, OnlyServicesThatHaveNoRateAreBilledWithoutOne) {
    TmanFATURCTV quote = emptyQuote();
    quoteService(quote, 1, 100);
    quote.ALIQISSCTV = 0;
    quote = stored(quote);
    user.answer("NÃO FOI INFORMADA A ALIQUOTA DO ISS");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    change("LIVROSER", {"1401"}, {{"FLAG_SMU", "  N"}});  // exempt
    EXPECT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "ALIQISSPED VALISSCPED VALLIQPED"), "0|0|100");

    // What is exported owes none, and nobody abroad withholds any.
    change("LIVROSER", {"1401"}, {{"FLAG_SMU", ""}});
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "EX"}});
    quote = emptyQuote();
    quoteService(quote, 1, 100);
    quote.ALIQISSCTV = quote.ALIQIRFCTV = 0;
    quote.DESTMERCTV = "S";
    quote = stored(quote);
    EXPECT_TRUE(move(quote, "F"));
    EXPECT_EQ(loaded(2).campVALLIQPED, 100);
}

TEST_F(QuoteTest, OneInProductionIsBilledThoughTheCompanyHasSalesmenSince) {
    for (const bool isInProduction : {false, true}) {
        ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "N"));
        TmanFATURCTV quote = emptyQuote();
        quoteService(quote, 1, 100);
        quote.CODVENCTV.clear();
        quote = stored(quote);
        if (isInProduction) ASSERT_TRUE(move(quote, "D"));
        ASSERT_TRUE(GRAVAFLAG(flg16EMPTEMVEN, "S"));
        const bool isBilled = isInProduction
                                  ? move(quote, "F")
                                  : move(quote, "F", {{"CÓDIGO DO VENDEDOR NÃO FOI INFORMADO.", "OK"}});
        EXPECT_EQ(isBilled, isInProduction) << "else it can be corrected";
    }
}

TEST_F(QuoteTest, RemarksForTheNoteAreOnThatOfServicesAlone) {
    TmanFATURCTV quote = emptyQuote();
    quoteService(quote, 1, 100);
    quote.CODFISCTV.clear();  // goods have one
    quote.KTBOBSCTVFISCO = {"OBRA CNO 12.345.67890/12"};
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(loaded(1).KTBOBSPEDFISCO, quote.KTBOBSCTVFISCO);
}

TEST_F(QuoteTest, FreeServicesArePaidUnderOtherTermsUnlessThatWasAgreed) {
    company.add("FATURTCP", {{"CODIGOTCP", "GR"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 1}, {"INFPAGTCP", "90"}});
    for (const char* terms : {"GR", "1X"}) {
        TmanFATURCTV quote = emptyQuote();
        quote.CODTCPCTV = terms;
        quote.MEIOPAGCTV = "90";
        quoteService(quote, 1, 200);
        quote = stored(quote);
        ASSERT_TRUE(move(quote, "F"));
        TmanFATURPED order = loaded(quote.NUMPEDCTV);
        EXPECT_EQ(order.campVALLIQPED, 0);
        order.campCODTCPPED = "2X";
        saved(order);
    }
    EXPECT_EQ(rows("FATURPED", "VALLIQPED"), "196;0");
}

TEST_F(QuoteTest, ServicesAreNotBilledWithoutTheExpensesThatWereQuotedWithThem) {
    TmanFATURCTV quote = emptyQuote();
    quoteService(quote, 1, 200);
    quote.campVALFRECTV = 50;
    quote = stored(quote);
    user.answer("Valor: 50,00");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    quote.campVALFRECTV = 0;
    quoteService(quote, 2, 50);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED"), "250");

    // Unless the order that has delivered its goods has charged them.
    for (const bool isLetStand : {true, false}) {
        quote = mixedQuote();
        quote.campVALFRECTV = 50;
        quote = stored(quote);
        TmanFATURPED goods = goodsOrder({{"A7", 3}});
        goods.campNUMCOTPED = quote.NUMCOTCTV;
        goods.campVALFREPED = 50;
        saved(goods);
        quote.KTBCTVPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
        if (!isLetStand) quote.campVALFRECTV = 0;
        quote = stored(quote);
        EXPECT_TRUE(isLetStand ? move(quote, "F", {{"já estão em outros pedidos", "Sim"}})
                               : move(quote, "F"));
    }

    addCfop("5.916", {{"MATBASFFIS", "N"}});  // a machine goes back to its owner
    for (const char* cfop : {"5.916", "5.102"}) {
        TmanFATURCTV repair = mixedQuote();
        repair.CODFISCTV = cfop;
        repair.campVALFRECTV = 50;
        repair = stored(repair);
        const bool isSold = repair.CODFISCTV == "5.102";
        isSold ? user.answer("Confirma a liberação", "Sim") : user.answer("Valor: 50,00");
        EXPECT_EQ(CTV_ATUALIZA_MANUT_KMENS(repair, "D", {}), isSold);
    }
}

TEST_F(QuoteTest, ACustomerOrProductThatWasBlockedSinceIsAskedAbout) {
    TmanFATURCTV quote = stored(mixedQuote());
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", QString(11, ' ') + "S"}});
    user.answer("PRODUTO ESTÁ BLOQUEADO", "Não");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "F", {}));
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", ""}});
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", withFlag(QString(15, ' ') + "S", flg03BLOQFATCLI, "S")}});
    for (const char* situation : {"F", "C"}) {
        user.answer("CLIENTE ESTÁ BLOQUEADO", "Não");
        EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, situation, {}));
    }
    user.answer("CLIENTE ESTÁ BLOQUEADO", "Sim");
    ASSERT_TRUE(move(quote, "D"));
    ASSERT_TRUE(move(quote, "F"));
}

TEST_F(QuoteTest, IsCancelledWithItsLastOrder) {
    const auto situationAfter = [&](const std::function<void()>& step) {
        step();
        return rows("FATURCTV", "SITUACTV");
    };
    TmanFATURCTV quote = stored(mixedQuote());
    ASSERT_TRUE(move(quote, "F"));
    TmanFATURPED goods = issued(loaded(1), 55);
    moveToHistory(1);
    const auto remove = [&] {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2));
        user.answer("Número Pedido: 2", "Sim");
        EXPECT_TRUE(FATURPED_EXCLUSAO(cadFATURPED));
    };
    goods.KQUALARQLENDO = cadFATURHPE;
    EXPECT_EQ(situationAfter(remove), "F");
    EXPECT_EQ(situationAfter([&] { EXPECT_TRUE(cancelIssuedOrder(goods, true)); }), "N");
}

TEST_F(QuoteTest, OneThatWasWrittenOffIsNotCancelledWithADelivery) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 5);
    quote = stored(quote);
    TmanFATURPED delivery = issued(ordered(2), 55);
    quote = reloaded();
    ASSERT_TRUE(move(quote, "C", {{"já foram entregues", "Sim"}}));
    user.answer("NÃO FOI CANCELADA, POIS JÁ FOI BAIXADA");
    EXPECT_TRUE(cancelIssuedOrder(delivery, true));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), -5);
    quote = reloaded();
    EXPECT_TRUE(move(quote, "N"));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), 0);
}

TEST_F(QuoteTest, WhatWasPaidOfItsServicesIsAnAdvanceOnceAQuoteIsCancelled) {
    TmanFATURCTV quote = mixedQuote();
    quote.PREREFECTV = "FESTA";
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    change("CONTACOM", {"C1", "FESTA-S-01"}, {{"SITUACOM", "T"}});
    ASSERT_TRUE(move(quote, "N", {{"Adiantamento: FESTA\nSaldo (R$): 65,34", "OK"}}));
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "FESTA-S-01");
}

TEST_F(QuoteTest, WhatWasPaidOfItPaysForTheGoodsAndServicesThatFallDueFirst) {
    const std::tuple<const char*, double, const char*> cases[] = {
        {"2X", 263, "2X|0;2X-02|165;2X-S-02|98"},
        {"3X", 175.34, ";3X|0;3X-02|110;3X-03|110;3X-S-02|65.34;3X-S-03|65.32"}};
    QString owed;
    for (const auto& [terms, paid, added] : cases) {
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", terms},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", "T"},
                                 {"VALLIQCZ", paid}});
        TmanFATURCTV quote = mixedQuote();  // goods of 330.00 and services of 196.00
        quote.NUMCOTCTV = company.count("FATURCTV") + 1;
        quote.PREREFECTV = quote.CODTCPCTV = terms;
        quote = stored(quote);
        owed += added;
        for (const char* situation : {"D", "F"}) {
            ASSERT_TRUE(move(quote, situation));
            EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), owed);
        }
    }
}

TEST_F(QuoteTest, HoldsNothingAnyMoreOnceItIsCancelledWithADelivery) {
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 5);
    quoteProduct(quote, "M3", 4);
    stored(quote);
    TmanFATURPED delivery = issued(ordered(2), 55);
    EXPECT_EQ(QList({reserved("A7"), reserved("M3")}), QList<double>({3, 4}));
    EXPECT_TRUE(cancelIssuedOrder(delivery, true));
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "N");
    EXPECT_EQ(QList({reserved("A7"), reserved("M3")}), QList<double>({0, 0}));
}

TEST_F(QuoteTest, TheAdvanceOfACancelledOnePaysTheOthersAndTheClerkIsToldOfTheRest) {
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 500}});
    const QList<std::pair<QString, QString>> told{{"Saldo (R$): 500,00", "OK"}};
    QList<TmanFATURCTV> quotes;
    for (int count = 0; count < 3; ++count) {
        quotes << mixedQuote();  // goods of 330.00 and services of 196.00
        quotes.last().PREREFECTV = "A";
        quotes.last().CODTCPCTV = "1X";
        quotes.last() = stored(quotes.last());
    }
    EXPECT_TRUE(move(quotes[0], "F") && move(quotes[1], "F"));
    const auto owed = [] { return rows("CONTACOM", "REFECOM VALTITCZ"); };
    EXPECT_EQ(owed(), "A|0;A-01|330;A-S|196;A-S-01|26");
    EXPECT_TRUE(move(quotes[0], "N"));
    EXPECT_EQ(owed(), "A|0;A-S|26");
    EXPECT_TRUE(move(quotes[1], "N", told));
    EXPECT_TRUE(move(quotes[2], "B", told));
}

TEST_F(QuoteTest, WhatItsPendingOrderNeedsNoMoreOfItsAdvancePaysTheOthers) {
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 1500}});
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "1X";
    quoteProduct(quote, "A7", 20);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "D"));
    TmanFATURPED other = goodsOrder();
    other.campPREREFEPED = "A";
    saved(other);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0;A-01|700;A-02|1100");
    quote.KTBCTVPRODUTOS[0].PEM_QTDITEPEM = 10;
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0;A-02|700");
}

TEST_F(QuoteTest, WhatWasPaidTooMuchForItsGoodsPaysItsServices) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "2X";
    quoteProduct(quote, "A7", 10);
    quoteService(quote, 1, 200);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A-01|550;A-02|550;A-S-01|98;A-S-02|98");
    change("CONTACOM", {"C1", "A-01"}, {{"SITUACOM", "T"}});
    TmanFATURPED goods = loaded(1);
    goods.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 4;  // 440.00
    saved(goods);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A-01|550;A-S-02|86");
}

TEST_F(QuoteTest, WhatWasPaidForItsServicesIsNotChargedWithItsGoods) {
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 330}});
    TmanFATURCTV quote = mixedQuote();
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "1X";
    quote = stored(quote);
    EXPECT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0;A-S|196");
    change("CONTACOM", {"C1", "A-S"}, {{"SITUACOM", "T"}});
    TmanFATURPED goods = loaded(1), services = loaded(2);
    services.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 300;
    saved(services);
    goods.campCODTCPPED = "2X";
    saved(goods);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0;A-S|196;A-S-01|98");
}

TEST_F(QuoteTest, ItsAdvanceStaysWithWhoHasPaidItAndTheClerkIsTold) {
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 300}});
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quoteProduct(quote, "A7", 10);
    quote = stored(quote);
    TmanFATURPED order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.campNUMCOTPED = quote.NUMCOTCTV;
    user.answer("Novo cliente: C2");
    saved(order);
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.102";
    user.answer("Novo cliente: C2");
    stored(quote);
}

TEST_F(QuoteTest, TheAdvanceOfOneThatIsDeliveredInPartsPaysEachOrder) {
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 1500}});
    for (const char* reference : {"A", "B"}) {
        TmanFATURCTV quote = emptyQuote();
        quote.PREREFECTV = reference;
        quoteProduct(quote, "A7", 30);
        stored(quote);
    }
    ordered(10, 2);  // nothing was paid for that one
    ordered(10);
    TmanFATURPED third = ordered(10);
    ordered(10);
    const auto titles = [] { return rows("CONTACOM", "REFECOM VALTITCZ"); };
    EXPECT_EQ(titles(), "A|0;A-01|700;A-02|1100");
    third.campEMITENFPED = "M";
    third.campMESREFFAT = "03/2026";
    third = saved(third);
    EXPECT_EQ(titles(), "A|0;A-02|700");  // the fourth one's
    third.campEMITENFPED = "S";
    third = saved(third);
    EXPECT_EQ(titles(), "A|0;A-01|1100;A-02|700");
    third.campPREREFEPED.clear();
    third = saved(saved(third));
    EXPECT_EQ(titles(), "A|0;A-02|700");
    third.campNUMCOTPED = 2;
    third = saved(third);
    third.campNUMCOTPED = 1;
    third = saved(third);
    EXPECT_EQ(titles(), "A|0;A-01|1100;A-02|700");
    change("CONTACLI", {"C2"},
           {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    third.campCODCLIPED = "C2";
    EXPECT_EQ(saved(third).campPREREFEPED, "");
    EXPECT_EQ(titles(), "A|0;A-02|700");
}

TEST_F(QuoteTest, ItsAdvanceThatIsPaidInStagesPaysItsOrders) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quoteProduct(quote, "A7", 20);
    stored(quote);
    for (const auto& [reference, situation, value] : {std::tuple{"A-01", "T", 300}, {"A-02", "A", 200}})
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", reference},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", situation},
                                 {"VALLIQCZ", value}});
    ordered(10);
    TmanFATURPED second = goodsOrder();
    second.campNUMCOTPED = 1;
    second.campCODTCPPED = "2X";
    saved(second);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A-01|300;A-02|200;A-03|600;A-04|550;A-05|550");
}

TEST_F(QuoteTest, ItsAdvancePassesToTheDeliveryThatLeavesFirst) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quoteProduct(quote, "A7", 20);
    stored(quote);
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 1100}});
    TmanFATURPED waiting = ordered(10);
    const TmanFATURPED leaving = ordered(10);
    // The clerk takes its reference out, and types it again.
    waiting.campPREREFEPED.clear();
    waiting = saved(waiting);
    EXPECT_EQ(faultOfWaitingOrder(waiting).toStdString(), "");
    waiting.campPREREFEPED = "A";
    waiting = saved(waiting);
    EXPECT_EQ(loaded(leaving.campNUMEROPED).KTBFATURA[0].PAR_VALADIPAR, 1100);
    EXPECT_EQ(waiting.KTBFATURA[0].PAR_VALADIPAR, 0);
}

TEST_F(QuoteTest, ItsAdvanceThatIsStillOpenIsOwedOnceByTheOrdersThatDeliverIt) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quoteProduct(quote, "A7", 20);
    stored(quote);
    TmanFATURPED first = ordered(10);
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "A"}, {"VALLIQCZ", 300}});
    EXPECT_TRUE(faultOfWaitingOrder(first).startsWith("A COTAÇÃO 1 TEM UM ADIANTAMENTO"));
    first = issued(saved(first), 5);
    issued(ordered(10), 6);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|300;A-01|800;A-02|1100");
    user.answer("AINDA DEVE O ADIANTAMENTO");
    ASSERT_TRUE(cancelIssuedOrder(first));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|300;A-02|1100");
    const TmanFATURPED third = ordered(10);
    TmanFATURPED last = ordered(10);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|300;A-01|800;A-02|1100;A-03|1100");
    user.answer("Confirma EXCLUSÃO do Pedido", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, third.campNUMEROPED) && FATURPED_EXCLUSAO(cadFATURPED));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|300;A-02|1100;A-03|800");
    last = loaded(last.campNUMEROPED);
    last.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 1;
    user.answer("Sobra (R$): 190,00");
    saved(last);
}

TEST_F(QuoteTest, ItsAdvanceThatIsStillOpenIsNotReplacedByOneOfTheCustomersOtherOrders) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "1X";
    quoteProduct(quote, "A7", 20);
    quote = stored(quote);
    for (const char* reference : {"A", "B"})
        company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                                 {"REFECOM", reference},
                                 {"TIPOCOMCOM", "R"},
                                 {"SITUACOM", "A"},
                                 {"VALTITCZ", 2000},
                                 {"VALLIQCZ", 2000}});
    for (const char* reference : {"A", "B"}) {
        TmanFATURPED order = goodsOrder();  // 1100.00
        order.campPREREFEPED = reference;
        if (*reference == 'B') user.answer("Valor no Contas a Receber (R$): 2.000,00");
        saved(order);
    }
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|2000;B|1100");
    ASSERT_TRUE(move(quote, "F"));  // 2200.00
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|2000;A-01|1300;B|1100");
}

TEST_F(QuoteTest, WhatIsPaidForItAfterAnOrderWasTypedPaysThatTooUnlessTheClerkSaysNo) {
    TmanFATURCTV quote = emptyQuote();
    quote.PREREFECTV = "A";
    quoteProduct(quote, "A7", 10);
    stored(quote);
    TmanFATURPED order = ordered(10);
    for (const char* reference : {"OUTRA", ""}) {  // typed by mistake
        order.campPREREFEPED = reference;
        order = saved(order);
    }
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 300}});
    EXPECT_TRUE(faultOfWaitingOrder(order).startsWith("A COTAÇÃO 1 TEM UM ADIANTAMENTO"));
    order = saved(order);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0;A-01|800");
    order.campPREREFEPED.clear();
    user.answer("Saldo (R$): 300,00");
    order = saved(saved(order));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "A|0");
    EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
}

TEST_F(QuoteTest, HoldsWhatIsLeftToDeliver) {
    addCfop("5.922", {{"FLAGTBFIS", "          N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    const auto deliver = [&](double quantity, const char* cfop = "5.102") {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = !qstrcmp(cfop, "5.102");
        order = saved(order);
        return issued(order, 50 + order.campNUMEROPED);
    };
    deliver(10, "5.922");  // billed in advance
    EXPECT_EQ(reserved("A7"), 10);
    deliver(4);
    EXPECT_EQ(reserved("A7"), 6);
    change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", -10}});  // as earlier versions left it
    ASSERT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S") && GRAVAFLAG(flg77RESFALTAENT, "S"));
    {
        const Installation::Station alsoStarted([](Installation::Station& station) {
            Table module(Installation::folder() + "FATURINS.DBF");
            ASSERT_TRUE(module.open(OpenMode::Shared, IndexUse::Ignore) && module.edit());
            station.stay();
        });
        releaseDeliveredGoods();  // is left to that one
        EXPECT_EQ(reserved("A7"), 10);
    }
    // Another station works with the earlier version until the evening.
    znGERAL.KDATAanteriorDIA = znGERAL.DATADIA;
    const auto heldAfterStart = [&] {
        releaseDeliveredGoods();
        const double held = reserved("A7");
        change("ESTOQMAT", {"A7"}, {{"QTDEJACOT", -10}});
        return held;
    };
    EXPECT_EQ(heldAfterStart(), 6);
    EXPECT_EQ(heldAfterStart(), 10);
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    EXPECT_EQ(heldAfterStart(), 6);
    EXPECT_EQ(heldAfterStart(), 10);
    ASSERT_TRUE(recountReservations());
    quote = reloaded();
    quoteProduct(quote, "A7", 12);
    stored(quote);
    EXPECT_EQ(reserved("A7"), 8);
    TmanFATURPED last = deliver(9);
    EXPECT_EQ(reserved("A7"), 0);
    EXPECT_TRUE(cancelIssuedOrder(last));
    EXPECT_EQ(reserved("A7"), 8);

    TmanFATURPED first = issued(ordered(4, 1, "M3"), 99);
    // Quoted only after that had left, taken out again, and quoted once more.
    for (const auto& [mode, held] : {std::pair{fmINCLUSAO, 1}, {fmEXCLUSAO, 0}, {fmINCLUSAO, 1}}) {
        quote = reloaded();
        quoteProduct(quote, "M3", 5).PEM_FLAGALT = mode;
        stored(quote);
        EXPECT_EQ(reserved("M3"), held);
    }
    change("FATURPEM", {1, "C", "M3"}, {{"QTDENTPEM", 0}});  // as earlier versions left it
    {
        const QScopedValueRollback withoutStock(znGERAL.IS_I_ESTOQUE, false);
        ASSERT_TRUE(GRAVAFLAG(flg77RESFALTAENT, "T"));
        releaseDeliveredGoods();
    }
    EXPECT_EQ(figure("FATURPEM", {1, "C", "M3"}, "QTDENTPEM"), 4);
    EXPECT_TRUE(cancelIssuedOrder(first));
    EXPECT_EQ(reserved("M3"), 5);
}

TEST_F(QuoteTest, WhoCancelsWhatWasBilledInAdvanceIsToldOfTheLorriesThatHaveLeft) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    stored(quote);
    const auto deliver = [](double quantity, const char* cfop) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = qstrcmp(cfop, "5.922") != 0;
        order = saved(order);
        return issued(order, 50 + order.campNUMEROPED);
    };
    TmanFATURPED billed = deliver(10, "5.922");
    EXPECT_FALSE(billsWhatOthersDeliver(billed));
    const TmanFATURPED lorry = deliver(4, "5.117");
    EXPECT_FALSE(billsWhatOthersDeliver(lorry));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, billed.campNUMEROPED));
    user.answer("COTAÇÃO 1, QUE CONTINUARÃO VALENDO SEM COBRANÇA", "Não");
    EXPECT_FALSE(VALIDACAOdoCANCELAMENTO(billed, cadFATURPED));
    deliver(6, "5.102");
    EXPECT_FALSE(billsWhatOthersDeliver(billed));
}

// The last load of steel weighed more than was left of it.
TEST_F(QuoteTest, WhatLeavesBeyondItsBillInAdvanceIsNamed) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("1.202", {{"OPERAFIS", "D"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    stored(quote);
    const auto deliver = [this](double quantity, const char* cfop, const char* told = nullptr) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        if (told) user.answer(told);
        return saved(order).campNUMEROPED;
    };
    deliver(12, "5.117");  // its bill doesn't name the quote, or comes later
    deliver(20, "5.922");
    const int load = deliver(6, "5.117");
    deliver(2.5, "5.117", "A7: 0,5");
    deliver(1, "5.102");  // and pays for it
    TmanFATURPED weighed = loaded(load);
    weighed.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 5.5;
    issued(saved(weighed), 50);

    // It is refused, and leaves again before the note of its return.
    TmanFATURPED back = goodsOrder({{"A7", 5.5}});
    back.campNUMCOTPED = 1;
    back.campTIPONFPED = "E";
    makeReturn(back, "1.202", 50);
    saved(back);
    deliver(5.5, "5.117");
}

TEST_F(QuoteTest, WhatWasBilledInAdvanceOrIsInNoStockDoesNotEnterItWhenItIsReturned) {
    const QString isNotMoved = QString(10, ' ') + "N";
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", isNotMoved}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addReturnCfop("1.202");
    const auto leaves = [](double quantity, const char* cfop, int note) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = false;  // where that is left to the order
        renewTaxSituations(order);
        issued(saved(order), note);
    };
    addCfop("5.124", {{"FLAGTBFIS", QString(10, ' ') + "I"}});
    addCfop("5.125", {{"FLAGTBFIS", isNotMoved}});
    leaves(10, "5.922", 51);
    leaves(6, "5.117", 52);
    leaves(4, "5.124", 54);
    leaves(4, "5.125", 55);
    change("LIVROFIS", {"5.922"}, {{"FLAGTBFIS", ""}});  // for some offices goods leave with their bill
    leaves(4, "5.922", 53);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), -10);
    for (const auto& [note, stock] : {std::pair{51, -10}, {52, -6}, {53, -2}, {54, -2}, {55, -2}}) {
        TmanFATURPED order = goodsOrder({{"A7", 4}});
        order.campTIPONFPED = "E";
        makeReturn(order, "1.202", note);
        renewTaxSituations(order);
        issued(saved(order), note + 10);
        EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), stock) << note;
    }
}

TEST_F(QuoteTest, FreightThatWasBilledInAdvanceIsNotPaidAgainWithWhatIsSoldBesideADelivery) {
    const Accounting accounting(company);
    addCfop("5.922", {{"OPERAFIS", "O"}, {"CSTIPIFIS", "53"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "53"}});
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}, {"CODEVEFIS", "VENDA"}});
    for (int twice = 0; twice < 2; ++twice) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 10);
        quote.campVALFRECTV = 50;
        stored(quote);
    }
    int note = 0;
    for (const auto& [quote, main, beside, proposed, freight, owed] :
         {std::tuple{1, "5.922", "5.922", 50, 50, 1450},
          {1, "5.117", "5.102", 50, 50, 400},
          {1, "5.117", "5.102", 0, 0, 400},
          // This customer pays it with his delivery.
          {2, "5.922", "5.922", 50, 0, 1400},
          {2, "5.117", "5.102", 0, 50, 450},
          {2, "5.102", "5.102", 0, 0, 1400}}) {
        TmanFATURPED order = goodsOrder({{"A7", qstrcmp(main, "5.117") == 0 ? 5 : 10}, {"M3", 4}});
        order.campNUMCOTPED = quote;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = beside;
        EXPECT_EQ(quotedExpense(order, &StoredOrder::campVALFREPED), proposed) << quote << main;
        order.campVALFREPED = freight;
        order.campCODFRETPED = "2";
        renewTaxSituations(order);
        order = issued(saved(order), ++note);
        EXPECT_EQ(order.campVALLIQPED, owed) << main;
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED));
        EXPECT_EQ(soldTotalOf(DMFATURA.TBFATURPED), owed) << main;
    }
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "400;400;450;1400") << "nor booked again";
}

TEST_F(QuoteTest, WhatIsLeftOverAtTheEndEntersTheStockWithTheBillInAdvance) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.912", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("1.913", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTIPIFIS", "03"}});
    addReturnCfop("1.202");
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 12);  // of which two are neither billed nor wanted any more
    stored(quote);
    int note = 0;
    for (const auto& [cfop, quantity, stock] : {std::tuple{"5.912", 10, -10},  // shown first
                                                {"1.913", 10, 0},
                                                {"5.922", 10, 0},
                                                {"5.117", 9, -9},
                                                {"1.202", 1, -9},
                                                {"1.202", 3, -6},
                                                {"1.202", 2, -4}}) {
        TmanFATURPED order = goodsOrder({{"A7", double(quantity)}});
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.campNUMCOTPED = 1;
        if (*cfop == '1') order.campTIPONFPED = "E";
        if (order.campCODFISPED1 == "1.202") makeReturn(order, cfop, 3);
        renewTaxSituations(order);
        issued(saved(order), ++note);
        EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), stock) << cfop << " " << quantity;
    }
}

TEST_F(QuoteTest, WhatWasBilledInAdvanceKeepsItsValueWhenItIsDeliveredTwice) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addReturnCfop("1.202");
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    stored(quote);
    for (const auto& [cfop, delivered, key] :
         {std::tuple{"5.922", "0|1000", ""},
          {"5.117", "10|1000", ""},
          {"1.202", "0|1000", ""},
          {"5.117", "10|1000", ""},
          {"1.202", "0|1000", "35260311222333000181550010000000041070012344"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 10}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        if (*cfop == '1') {
            order.campTIPONFPED = "E";
            if (*key) change("FATURPED", {4}, {{"IDENFEPED", key}});
            makeReturn(order, cfop, 2, key);
        }
        renewTaxSituations(order);
        order = saved(order);
        issued(order, order.campNUMEROPED);
        EXPECT_EQ(rows("FATURPEM", "QTDENTPEM VITEENTPEM").section(';', 0, 0), delivered) << cfop;
    }
}

TEST_F(QuoteTest, EmptyKegsThatComeHomeAreNotDeliveredAgain) {
    for (const char* cfop : {"5.920", "1.921"}) addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    for (const auto& [cfop, kegs] : {std::pair{"5.920", 6}, {"1.921", 5}}) {
        TmanFATURPED order = goodsOrder({{"A7", double(kegs)}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.campTIPONFPED = *cfop == '1' ? "E" : "S";
        renewTaxSituations(order);
        issued(saved(order), kegs);
        EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "QTDENTPEM"), 6) << cfop;
        EXPECT_EQ(reserved("A7"), 4) << cfop;
    }
}

// In consignment, or to a building site where they are sold once they are fitted.
TEST_F(QuoteTest, GoodsThatWereSentBeforeAreDeliveredOnceThoughTheirBillNamesItToo) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    addCfop("5.114");
    int number = 0;
    for (const auto& [sent, sold] : {std::pair{"5.917", "5.114"}, {"5.949", "5.102"}}) {
        addCfop(sent, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"DEPCPARFIS", "02"}});
        TmanFATURCTV quote = emptyQuote();
        quote.ISFAZRESCTV = true;
        quoteProduct(quote, "A7", 12, 80);
        stored(quote);
        change("FATURCTV", {++number}, {{"CODDESCTV", "A"}});
        const auto order = [&](const char* cfop, const char* deposit, double quantity) {
            TmanFATURPED order = goodsOrder({});
            auto& line = addProduct(order, "A7", quantity, 80);
            order.campNUMCOTPED = number;
            order.campCODFISPED1 = line.PEM_CODFISPEM = cfop;
            line.PEM_CODTDEPEM = deposit;
            return saved(order);
        };
        TmanFATURPED last;
        for (const auto& [cfop, deposit, quantity] : {std::tuple{sent, "01", 10}, {sold, "02", 6}}) {
            last = order(cfop, deposit, quantity);
            EXPECT_EQ(reserved("A7"), 2 * number) << cfop;
            EXPECT_NE(last.campCODDESPED, "F") << cfop;
            last = issued(last, 50 + 10 * number + quantity);
            EXPECT_EQ(figure("FATURPEM", {number, "C", "A7"}, "QTDENTPEM"), 10) << cfop;
            EXPECT_EQ(figure("FATURPEM", {number, "C", "A7"}, "VITEENTPEM"), 800) << cfop;
        }
        EXPECT_EQ(order(sold, "02", 7).campCODDESPED, "F") << "more than was quoted";
        EXPECT_TRUE(cancelIssuedOrder(last));
        EXPECT_EQ(figure("FATURPEM", {number, "C", "A7"}, "QTDENTPEM"), 10) << sold;
    }
}

TEST_F(QuoteTest, ConsignedGoodsAreHeldOnceAlsoWhenTheirSaleIsTypedFirst) {
    for (const char* cfop : {"5.114", "5.917"}) addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    TmanFATURPED order;
    for (const char* cfop : {"5.114", "5.917"}) {
        order = goodsOrder({{"A7", 6}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = cfop;
        order = saved(order);
        EXPECT_EQ(reserved("A7"), 4) << cfop;
    }
    EXPECT_TRUE(deleteOpenOrder(order));
    EXPECT_EQ(reserved("A7"), 4);
}

TEST_F(QuoteTest, WhatItsCustomerGetsFromASupplierOrAtTheTillIsNotHeldForHim) {
    for (const char* cfop : {"5.106", "5.120", "5.929"})
        addCfop(cfop, {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 10);
    stored(quote);
    for (const char* cfop : {"5.106", "5.120", "5.929"}) {
        TmanFATURPED order = goodsOrder({{"A7", 4}});
        order.campNUMCOTPED = 1;
        order.campCODFISPED1 = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = false;
        if (!qstrcmp(cfop, "5.929")) order.campNFREFEPED = order.campNFFAZREFE = 1;  // its coupon
        order = issued(saved(order), 51);
        EXPECT_EQ(reserved("A7"), 6) << cfop;
        change("FATURPEM", {1, "C", "A7"}, {{"QTDENTPEM", 0}});  // as earlier versions left it
        EXPECT_TRUE(correctFormerDeliveries() && cancelIssuedOrder(order));
        EXPECT_EQ(reserved("A7"), 10) << cfop;
    }
}

TEST_F(QuoteTest, WhatComesBackIsLeftToDeliverAgain) {
    addReturnCfop("1.202");
    addCfop("5.202", {{"OPERAFIS", "D"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 5);
    stored(quote);
    issued(ordered(2), 51);
    addCfop("1.915", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* cfop : {"1.102", "1.915"}) {  // bought for it; the customer's own, to be repaired
        TmanFATURPED other = goodsOrder({{"A7", 1}});
        other.campNUMCOTPED = 1;
        other.campCODFISPED1 = other.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        issued(saved(other), 50);
        EXPECT_EQ(reserved("A7"), 3) << cfop;
    }
    TmanFATURPED faulty = goodsOrder({{"A7", 1}});  // back to the supplier
    faulty.campNUMCOTPED = 1;
    makeReturn(faulty, "5.202", 7);
    faulty = saved(faulty);
    EXPECT_EQ(reserved("A7"), 3);
    faulty = issued(faulty, 53);
    EXPECT_EQ(reserved("A7"), 3);
    EXPECT_TRUE(cancelIssuedOrder(faulty));
    const auto comesBack = [](double quantity, int note) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campNUMCOTPED = 1;
        order.campTIPONFPED = "E";
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.202";
        return issued(saved(order), note);
    };
    TmanFATURPED broken = comesBack(1, 52);
    EXPECT_EQ(reserved("A7"), 4);
    EXPECT_EQ(rows("FATURCTV", "NUMNFSCTV"), "51");
    ASSERT_TRUE(GRAVAFLAG(flg37PFAT_I_ESTOQUE, "S"));
    for (const double counted : {5, 0}) {  // earlier versions added what came in, the last one took it off
        change("FATURPEM", {1, "C", "A7"}, {{"QTDENTPEM", counted}, {"VITEENTPEM", 100 * counted}});
        releaseDeliveredGoods();
        EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "QTDENTPEM"), 1);
        EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "VITEENTPEM"), 100);
        EXPECT_EQ(reserved("A7"), 4);
    }
    {
        const QScopedValueRollback quickly(KPAUSAdoLOCK_REG, 1);
        const Installation::Station delivers([](Installation::Station& station) {
            Table quotes(DMFATURA.TBFATURCTV.path());
            ASSERT_TRUE(quotes.open() && quotes.edit());
            station.stay();
        });
        change("FATURPEM", {1, "C", "A7"}, {{"QTDENTPEM", 4}});
        user.answer("Deseja tentar novamente", "Não");
        EXPECT_FALSE(correctFormerDeliveries());
        EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "QTDENTPEM"), 4);
    }
    EXPECT_TRUE(correctFormerDeliveries());
    EXPECT_TRUE(cancelIssuedOrder(broken));
    EXPECT_EQ(reserved("A7"), 3);
    TmanFATURPED other = issued(ordered(1), 54);
    comesBack(2, 55);
    TmanFATURPED again = comesBack(2, 56);  // by mistake
    EXPECT_TRUE(cancelIssuedOrder(other) && cancelIssuedOrder(again));
    EXPECT_EQ(reserved("A7"), 5);
}

TEST_F(QuoteTest, WhatHasComeBackIsTakenOffOnceThoughItsSaleHasLeftTheHistory) {
    addReturnCfop("1.202");
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 5);
    stored(quote);
    issued(ordered(4), 51);
    TmanFATURPED back = goodsOrder({{"A7", 2}});
    back.campNUMCOTPED = 1;
    back.campTIPONFPED = "E";
    back.campCODFISPED1 = back.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.202";
    issued(saved(back), 52);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && removeRecord(DMFATURA.TBFATURPED));
    EXPECT_TRUE(correctFormerDeliveries());
    EXPECT_EQ(figure("FATURPEM", {1, "C", "A7"}, "QTDENTPEM"), 2);
    EXPECT_EQ(reserved("A7"), 3);
}

TEST_F(QuoteTest, IsBilledWithoutAQuestionAfterItsCustomerHasSentGoodsToBeRepaired) {
    addCfop("1.915", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    stored(mixedQuote());
    TmanFATURPED sent = goodsOrder({{"A7", 1}});
    sent.campNUMCOTPED = 1;
    sent.campCODFISPED1 = sent.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.915";
    issued(saved(sent), 50);
    TmanFATURCTV quote = reloaded();
    EXPECT_TRUE(move(quote, "F"));
}

TEST_F(QuoteTest, MaterialOfItsCustomerGoesBackFromWhereItLies) {
    change("ESTOQTDE", {"02"}, {{"CODPOSTDE", "T"}});
    company.add("ESTOQTDE", {{"CODTDE", "03"}, {"CODPOSTDE", "T"}});
    addCfop("1.901", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.902", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [deposit, quantity] : {std::pair{"02", 3}, {"03", 20}}) {
        TmanFATURPED order = goodsOrder({{"A7", double(quantity)}});
        order.campTIPONFPED = "E";
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.901";
        order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = deposit;
        issued(saved(order), 50 + quantity);
    }
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 12).PEM_CODFISPEM = "5.902";
    quoteProduct(quote, "M3", 12);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    issued(loaded(3), 51);
    EXPECT_EQ(rows("ESTOQDEP", "CODMATDEP CODTDEDEP QTDEATU"), "A7|02|0;A7|02|3;A7|03|0;A7|03|8;M3|01|-12");

    quote = emptyQuote();
    quoteProduct(quote, "A7", 5).PEM_CODFISPEM = "5.902";
    quote = stored(quote);
    for (const auto& [situation, left] : {std::pair{"C", 3}, {"N", 8}}) {
        ASSERT_TRUE(move(quote, situation));
        EXPECT_EQ(rows("ESTOQDEP", "CODMATDEP CODTDEDEP QTDEATU"),
                  QString("A7|02|0;A7|02|3;A7|03|0;A7|03|%1;M3|01|-12").arg(left));
    }
}

TEST_F(QuoteTest, WhatIsLostOnItsWayIsLeftToDeliver) {
    addCfop("5.927", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.ISFAZRESCTV = true;
    quoteProduct(quote, "A7", 5);
    stored(quote);
    TmanFATURPED order = ordered(2);
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.927";
    order = saved(order);
    EXPECT_EQ(reserved("A7"), 5);
    issued(order, 51);
    EXPECT_EQ(reserved("A7"), 5);
}

TEST_F(QuoteTest, WhatWasDeliveredWithTypedOrdersIsNotChargedAgainWithoutAQuestion) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 5);
    quote.campVALFRECTV = 30;
    stored(quote);
    change("CONTACLI", {"C2"},
           {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    TmanFATURPED delivery = goodsOrder({{"A7", 2}});
    delivery.campNUMCOTPED = 1;
    delivery.campCODCLIPED = "C2";  // who pays for it
    delivery = saved(delivery);
    quote = reloaded();
    EXPECT_FALSE(move(quote, "F", {{"o frete e as outras despesas: 30,00", "Não"}}));
    issued(delivery, 55);
    quote = reloaded();
    for (const char* situation : {"D", "F", "C"})
        EXPECT_FALSE(move(quote, situation, {{"já foram entregues com outros pedidos", "Não"}}));
    ASSERT_TRUE(move(quote, "P"));
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F", {{"já foram entregues com outros pedidos", "Sim"}}));
    EXPECT_EQ(rows("FATURPED", "VALMATPED"), "200;300");
}

TEST_F(QuoteTest, WhatWasBoughtForItIsNotBoughtAgainWithoutAQuestion) {
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "1.102";
    quoteProduct(quote, "A7", 5);
    quote = stored(quote);
    TmanFATURPED purchase = goodsOrder({{"A7", 2}});
    purchase.campCODFISPED1 = purchase.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.102";
    purchase.campNUMCOTPED = 1;
    saved(purchase);
    EXPECT_FALSE(move(quote, "F", {{"já estão em outros pedidos", "Não"}}));

    // It came without any note.
    quote = reloaded();
    ASSERT_TRUE(move(quote, "C", {{"já estão em outros pedidos", "Sim"}}));
    EXPECT_EQ(rows("ESTOQMOV", "TIPONFMOV ORIGEMMOV QTDEMOV VALUNIMOV"), "E|50|5|100");
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), 5);
}

// Two of five were ready earlier. What was wanted beside them is in no other order.
TEST_F(QuoteTest, WhatWasDeliveredDuringProductionIsNotChargedAgainWithoutAWord) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 5);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "D"));
    ordered(1, 1, "M3");
    issued(ordered(2), 55);
    quote = reloaded();
    ASSERT_TRUE(move(quote, "F", {{"Outros pedidos: 3", "OK"}}));
}

TEST_F(QuoteTest, TellsWhereItsServicesAreTaxedElsewhereAsTheCustomerHasMoved) {
    change("LIVROSER", {"1401"}, {{"CODSERFED", "07.02"}});  // at the building site
    company.add("LIVROSER", {{"CODSERSMU", "1401"}, {"CODMUNSMU", "CURIT"}, {"ALIQISSSMU", 5}});
    TmanFATURCTV quote = emptyQuote();
    quoteService(quote, 1, 1000);
    quote = stored(quote);
    change("CONTACLI", {"C1"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}});
    user.answer("DE SPAUL PARA CURIT");
    duplicateOf(quote);
    ASSERT_TRUE(move(quote, "F", {{"MUDOU COM O CADASTRO DO CLIENTE: DE SPAUL PARA CURIT", "OK"}}));
    EXPECT_EQ(rows("FATURPED", "MUNPREPED VALISSCPED"), "CURIT|50");
}

TEST_F(QuoteTest, ARefusedServiceOrderLeavesNoGoodsOrderBehind) {
    TmanFATURCTV quote = mixedQuote();
    quote.KTBCTVSERVICOS[0].PEM_CUSUNIPEM = -200;
    quote = stored(quote);
    EXPECT_FALSE(move(quote, "F", {{"VALOR LÍQUIDO NEGATIVO", "OK"}}));
    EXPECT_EQ(company.count("FATURPED"), 0);
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "A");
    quoteService(quote, 1, 200);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "CONTEUDPED"), "M;S");
}

TEST_F(QuoteTest, AnIssuedGoodsOrderKeepsTheQuoteEvenFromTheHistory) {
    TmanFATURCTV quote = stored(mixedQuote());
    ASSERT_TRUE(move(quote, "F"));
    issued(loaded(1), 55);
    moveToHistory(1);
    quote = reloaded();
    EXPECT_EQ(quote.NUMNFSCTV, 55);
    user.answer("Pedido de Venda No.:1\nNota Fiscal No.:55");
    EXPECT_FALSE(CTV_ATUALIZA_MANUT_KMENS(quote, "N", {}));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED"), "2");
}

// 500 a hundred, and 5 each once the register counts so.
TEST_F(QuoteTest, AnotherPriceUnitInTheRegisterChangesNoQuotedPrice) {
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   C"}, {"PRECOVEN", 500}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 100, 500);
    quote = stored(quote);
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   U"}, {"PRECOVEN", 5}});
    TTKTBPEMSERePRO line = quote.KTBCTVPRODUTOS[0];
    line.PEM_QTDITEPEM = 200;  // opened and confirmed
    ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, line));
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.102";
    renewPrices(quote);
    quote = stored(quote);
    EXPECT_EQ(quote.campCODDESCTV, "S");
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPEM", "UNIVALPEM CUSUNIPEM VALITEPEM"), "C|500|1000;C|500|1000");
}

TEST_F(QuoteTest, ForWhomNoPriceIsKnownOneHasToBeTyped) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 70}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 60}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1, 80);
    quoteProduct(quote, "M3", 1, 95);
    quote.CODCLICTV = "C2";
    renewPrices(quote);
    EXPECT_EQ(quote.KTBCTVPRODUTOS[1].PEM_CUSDIGPEM, 70) << "his own, which can't be typed over";
    user.answer("VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.\nProduto: A7");
    EXPECT_FALSE(FATURCTV_MANUT_KMENS(quote, numbers));
    quoteProduct(quote, "A7", 1, 90);
    stored(quote);
}

// C2 gets 10 % off the tables, which alone have a price.
TEST_F(QuoteTest, AStoredQuoteThatGoesToACustomerWithADiscountHasIt) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PERCPRETPR", 10}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 60}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    TmanFATURCTV quote = emptyQuote();
    TTKTBPEMSERePRO ofTable = quoteProduct(quote, "A7", 1, 60);
    ofTable.PEM_CODPREPEM = "ATACADO";
    ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, ofTable));
    stored(quote);
    change("ESTOQMPR", {"A7"}, {{"PREVENMPR", 70}});
    quote = reloaded();
    for (const auto& [customer, price] : {std::pair{"C2", 63}, {"C1", 60}, {"C2", 63}}) {
        quote.CODCLICTV = customer;
        renewPrices(quote);
        EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CUSUNIPEM, price) << customer;
    }
    quote.CODFISCTV = "6.102";
    EXPECT_EQ(stored(quote).campCODDESCTV, "S");
}

TEST_F(QuoteTest, WhatWasTypedAgainAfterARiseOfTheListHasTheNextCustomersPrice) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quote = stored(quote);
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 110}});
    quoteProduct(quote, "A7", 1, 110);
    quote.CODCLICTV = "C2";
    renewPrices(quote);
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CUSUNIPEM, 80);
}

// 80 is C2's own price, which has risen to 85 since.
TEST_F(QuoteTest, ACustomersOwnPriceIsForNobodyElseAlsoAfterItsRise) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODCLICTV = "C2";
    quote.CODFISCTV = "6.102";
    quoteProduct(quote, "A7", 1, 80);
    quoteProduct(quote, "M3", 1, 90);  // typed
    quote = stored(quote);
    change("CONTATPR", {"C2", "A7"}, {{"PREVENTPR", 85}});
    TmanFATURCTV larger = quote;
    quoteProduct(larger, "A7", 2, 80);
    TmanFATURCTV ofEarlierVersion = quote;
    for (auto& line : ofEarlierVersion.KTBCTVPRODUTOS) line.PEM_INFORMADOS.clear();
    for (TmanFATURCTV forOther :
         {duplicateOf(quote), duplicateOf(ofEarlierVersion), larger, stored(larger)}) {
        forOther.CODCLICTV = "C1";
        renewPrices(forOther);
        EXPECT_EQ(forOther.KTBCTVPRODUTOS[0].PEM_CUSUNIPEM, 100);
        EXPECT_EQ(forOther.KTBCTVPRODUTOS[1].PEM_CUSUNIPEM, 90);
    }
}

// The list has risen to 120 since, C1's own price of M3 to 85, and that of Z1 is gone.
TEST_F(QuoteTest, WhatWasAgreedOnIsForWhoeverPaysButOwnPricesAreForTheirCustomer) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 27.68}});
    for (const auto& [customer, product, price] :
         {std::tuple{"C1", "M3", 80}, {"C1", "Z1", 70}, {"C2", "A7", 60}})
        company.add("CONTATPR", {{"CODCLITPR", customer}, {"CODMATTPR", product}, {"PREVENTPR", price}});
    TmanFATURCTV quote = emptyQuote();
    for (const auto& [product, price] : {std::pair{"A7", 27.68}, {"M3", 80}, {"Z1", 70}})
        quoteProduct(quote, product, 1, price);
    for (const double percent : {20, 5}) {
        quote.campPERDESCTV = percent;
        applyDiscount(quote, DiscountBase::CurrentPrice);
    }
    stored(quote);
    change("FATURCTV", {1}, {{"CODDESCTV", "A"}});
    for (const char* product : {"A7", "M3", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 120}});
    change("CONTATPR", {"C1", "M3"}, {{"PREVENTPR", 85}});
    ASSERT_TRUE(seekByKey(CONTATPR.table, {"C1", "Z1"}) && removeRecord(CONTATPR.table));
    for (const int percent : {5, 0}) {  // deleted, and left in the prices
        change("FATURCTV", {1}, {{"PERDESCTV", percent}});
        quote = reloaded();
        for (const auto& [customer, prices] : {std::pair{"C3", QList{21.03, 91.2, 91.2}},
                                               {"C2", {45.6, 91.2, 91.2}},
                                               {"C3", {21.03, 91.2, 91.2}},
                                               {"C1", {21.03, 60.8, 53.2}}}) {
            quote.CODCLICTV = customer;
            renewPrices(quote);
            QList<double> found;
            for (const auto& line : quote.KTBCTVPRODUTOS) found << line.PEM_CUSUNIPEM;
            EXPECT_EQ(found, prices) << customer << percent;
        }
        EXPECT_EQ(stored(quote).campCODDESCTV, "A");
    }
}

// More of each was typed, and then the quote was for a customer who has a price of his own.
TEST_F(QuoteTest, ALineThatWasTypedAgainHasAllOfItsDiscountsForTheNextCustomerToo) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    for (const auto& [first, second, product, service] :
         {std::tuple{10.0, 5.0, 68.4, 171.0}, {7.25, 7.25, 68.82, 172.05}, {7.25, 5.0, 70.49, 176.23}}) {
        TmanFATURCTV quote = emptyQuote();
        const auto typeLines = [&](int quantity) {
            quoteProduct(quote, "A7", quantity);
            quoteService(quote, 1, 200);
        };
        typeLines(1);
        for (const double percent : {first, second}) {
            quote.campPERDESCTV = percent;
            applyDiscount(quote, DiscountBase::CurrentPrice);
        }
        typeLines(2);
        quote.CODCLICTV = "C2";
        renewPrices(quote);
        completeDiscount(quote, {"A7", quote.KTBCTVSERVICOS[0].PEM_CODMATPEM});
        EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CUSUNIPEM, product);
        EXPECT_EQ(quote.KTBCTVSERVICOS[0].PEM_CUSUNIPEM, service);
    }
}

// Nobody could correct that day any more.
TEST_F(QuoteTest, AnExportIsBilledAlsoWhenItsProductionHasOutlastedTheShipmentDay) {
    addCfop("7.102");
    company.add("CONTAMUN", {{"CIDADEMUN", "MIAMI"}, {"ESTADOMUN", "EX"}, {"CODIBGEMUN", "9999999"}});
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "MIAMI"}, {"ESTADOCLI", "EX"}, {"CGCCLI", "ISENTO"}, {"INSCRCLI", "ISENTO"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quote.CODFISCTV = "7.102";
    quote.DESTMERCTV = "S";
    quote.LOCEXTCTV = "SANTOS";
    quote.ESTEXTCTV = "SP";
    quote.DATEXTCTV = znGERAL.DATADIA;
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "D"));
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(5);
    quote = reloaded();
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "DATEXTPED"), "10/03/2026");
    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = DocumentNumbers(NumberSeries::Quotes).draw();
    EXPECT_EQ(stored(copy).DATEXTCTV, QDate(2026, 3, 10));
}

// In tests nobody is a taxpayer, and all buy for themselves.
TEST_F(QuoteTest, OnlyADestinationThatWasTypedStaysWhenItsCustomerBecomesATaxpayer) {
    for (const auto& [environment, destination] : {std::pair{"H", "N"}, {"P", "S"}}) {
        znGERAL.KNFEmAMBIENTE = environment;
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 1);
        quote.DESTMERCTV = "S";
        quote = stored(quote);
        znGERAL.KNFEmAMBIENTE = "P";
        ASSERT_TRUE(move(quote, "F"));
        EXPECT_EQ(loaded(quote.NUMPEDCTV).campDESTMERPED, destination);
    }
}

TEST_F(QuoteTest, WhatWasQuotedForResaleIsSoldForItOnceItsCustomerIsATaxpayerAgain) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quote = stored(quote);
    ASSERT_TRUE(GRAVAFLAG(flg20a25ORIGENS, "000000") &&  // the version before notes no choice
                GRAVAFLAG(flg07DESTMERULT, "S"));
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "ISENTO"}});
    quote = reloaded();
    ASSERT_TRUE(move(quote, "F"));
    TmanFATURPED order = loaded(quote.NUMPEDCTV);
    EXPECT_EQ(order.campDESTMERPED, "S");
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "110042490114"}});
    renewProposals(order);
    EXPECT_EQ(order.campDESTMERPED, "N");
}

TEST_F(QuoteTest, LinesFollowTheCorrectedCfopUnlessTheyHaveOneOfTheirOwn) {
    addCfop("5.405");
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1).PEM_CODFISPEM = "5.102";
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "5.405";
    for (const char* cfop : {"5.405", "5.102", "6.102"}) {
        const TmanFATURCTV typed = stored(quote);
        quote = typed;
        quote.CODFISCTV = cfop;
        followCfop(quote, typed, typedFor("C1", cfop));
        EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CODFISPEM, cfop);
        EXPECT_EQ(quote.KTBCTVPRODUTOS[1].PEM_CODFISPEM, "5.405");
    }
    quoteProduct(quote, "Z1", 1).PEM_CODFISPEM = "5.102";
    EXPECT_EQ(stored(quote).KTBCTVPRODUTOS[2].PEM_CODFISPEM, "5.102");

    addCfop("5.102LIVRO");
    quote.KTBCTVPRODUTOS[1].PEM_CODFISPEM = "6.102LIVRO";
    quote.KTBCTVPRODUTOS[1].PEM_CFODIGPEM = {};
    const TmanFATURCTV typed = quote;
    quote.CODFISCTV = "5.102";
    followCfop(quote, typed, typedFor("C1", "5.102"));
    EXPECT_EQ(quote.KTBCTVPRODUTOS[1].PEM_CODFISPEM, "5.102LIVRO");
}

// A dealer in PR is typed, one at home, and the first one again. There is no margin for vinegar in PR.
TEST_F(QuoteTest, LinesFollowEachCustomerAsIfHeWereTheFirstOne) {
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    TmanFATURCTV quote = emptyQuote();
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1);
    const TmanFATURCTV typed = quote;
    for (const auto& [customer, cfop, ofVinegar] :
         {std::tuple{"C2", "6.403", "6.102"}, {"C1", "5.102", ""}, {"C2", "6.403", "6.102"}}) {
        quote.CODCLICTV = customer;
        quote.CODFISCTV = cfop;
        followCfop(quote, typed, {});
        EXPECT_EQ(quote.KTBCTVPRODUTOS[1].PEM_CODFISPEM, QString(ofVinegar));
    }
}

// The ICMS of one product was missing on the note, and the other one still had its own.
TEST_F(QuoteTest, WhoBillsItIsToldWhatHasNoMarginAnyMore) {
    addCfop("5.403", {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "2209.00.00"}, {"ALIIPICLF", 5}});
    for (const char* classification : {"01", "02"})
        company.add(
            "ESTOQRED",
            {{"CLASFISRED", classification}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.403";
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1);
    quote = stored(quote);
    change("ESTOQRED", {"02", "SP"}, {{"STRPERRED", 0}});
    EXPECT_TRUE(move(quote, "F", {{"CFOP:\nM3: DE 5.403 PARA 5.102", "OK"}}));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM VALSTRPEM"), "|0;|0;5.403|9.72;5.102|0");
}

// Billing was refused until somebody had opened the quote, and a copy sold to a taxpayer for good.
TEST_F(QuoteTest, IsBilledAndCopiedUnderTheCfopsForWhereAndWhatItsCustomerIsByNow) {
    for (const char* code : {"5.405", "6.404", "6.108"}) addCfop(code);
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.405";
    quoteProduct(quote, "A7", 1);
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "5.102";
    quote = stored(quote);
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "CURITIBA"},
            {"ESTADOCLI", "PR"},
            {"INSCRCLI", "ISENTO"},
            {"FLAG_CLI", QString(15, ' ') + "N"}});
    TmanFATURCTV copy = duplicateOf(reloaded());
    copy.NUMCOTCTV = 2;
    copy = stored(copy);
    EXPECT_EQ(copy.CODFISCTV + " " + copy.KTBCTVPRODUTOS[1].PEM_CODFISPEM, "6.108 6.108");
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "1234567850"}, {"FLAG_CLI", QString(15, ' ') + "S"}});
    for (const int number : {1, 2}) {
        quote = reloaded(number);
        EXPECT_TRUE(move(quote, "F"));
        EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "6.102");
    }
}

TEST_F(QuoteTest, WhatItsCustomerLeavesOfItIsBilledUnderItsOwnCfop) {
    addCfop("5.405", {{"NATUREFIS", "VENDA COM ST"}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "5.405";
    quote = stored(quote);
    quote.KTBCTVPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 NOMENAT"), "5.405|VENDA COM ST");
}

TEST_F(QuoteTest, TheLimitHoldsForPricesOfTablesAndWhatWasAgreedOnStands) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    for (const auto& [table, price] : {std::pair{"ATACADO", 80}, {"VAREJO", 100}}) {
        company.add("ESTOQPRE", {{"CODIGOPRE", table}});
        company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", table}, {"PREVENMPR", price}});
    }
    for (const auto& [table, price, code] : {std::tuple{"VAREJO", 80, "F"},
                                             {"ATACADO", 80, "S"},
                                             {"", 79, "D"},
                                             {"", 60, "F"},
                                             {"NATAL", 60, "F"}}) {
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 1, price).PEM_CODPREPEM = table;
        ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, TTKTBPEMSERePRO(quote.KTBCTVPRODUTOS[0])));
        EXPECT_EQ(stored(quote).campCODDESCTV, code) << table << price;
    }

    // Who has 10 % off all prices has them off a table's, also when his quote is altered. Or his own price
    // stands beside a dearer table that was chosen for another customer.
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "Z1"}, {"PERCPRETPR", 10}});
    for (const auto& [table, price] : {std::pair{"ATACADO", 50}, {"VAREJO", 150}})
        company.add("ESTOQMPR", {{"CODMATMPR", "Z1"}, {"CODPREMPR", table}, {"PREVENMPR", price}});
    for (const auto& [table, price] : {std::pair{"ATACADO", 45}, {"VAREJO", 90}}) {
        TmanFATURCTV reduced = emptyQuote();
        quoteProduct(reduced, "Z1", 1, price).PEM_CODPREPEM = table;
        reduced.KTBCTVPRODUTOS[0].PEM_INFORMADOS = kOfCustomer;
        ASSERT_TRUE(PRODUTOS_MANUT_KMENS(reduced, TTKTBPEMSERePRO(reduced.KTBCTVPRODUTOS[0])));
        EXPECT_EQ(stored(reduced).campCODDESCTV, "S") << table;
    }

    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "M3", 10, 95);
    quote = stored(quote);
    change("ESTOQMAT", {"M3"}, {{"PRECOVEN", 200}});
    ASSERT_TRUE(PRODUTOS_MANUT_KMENS(quote, TTKTBPEMSERePRO(quote.KTBCTVPRODUTOS[0])));
    quote = stored(quote);
    EXPECT_EQ(quote.campCODDESCTV, "D");
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(loaded(quote.NUMPEDCTV).campCODDESPED, "D");
    saved(loaded(quote.NUMPEDCTV));
    EXPECT_EQ(loaded(quote.NUMPEDCTV).campCODDESPED, "D");
    quoteProduct(quote, "M3", 10, 94);
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].CTV_PRECOVENCTV, 200);
}

TEST_F(QuoteTest, WithoutARateOfTheDayDiscountsAreJudgedByTheLastOne) {
    znGERAL.KCODMOEMAT = "USD";
    company.change("FATURINS", {{"DESMAXINS", 10}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}, {"PREVENMOE", 20}});
    for (const char* currency : {"EUR", "USD", "YEN"}) company.add("CONTAMOE", {{"CODMOE", currency}});
    for (const auto& [currency, age, rate] :
         {std::tuple{"EUR", 1, 6}, {"USD", 9, 4}, {"USD", 2, 5}, {"YEN", 1, 1}})
        company.add("CONTACOT",
                    {{"CODMOE", currency},
                     {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA.addDays(-age))},
                     {"VALORCOT", rate}});
    for (const auto& [price, code] : {std::pair{89, "F"}, {95, "D"}, {100, "S"}}) {
        user.answer("COTAÇÃO INEXISTENTE", "Não");
        TmanFATURPED order = goodsOrder({});
        addProduct(order, "A7", 1, price);
        EXPECT_EQ(saved(order).campCODDESPED, code) << price;
        for (int i = 0; i < 2; ++i)
            user.answer("COTAÇÃO INEXISTENTE", "Não");  // for the proposal, and for the limit
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 1, price);
        EXPECT_EQ(stored(quote).campCODDESCTV, code) << price;
    }

    // Another customer's price is unknown until there is a rate.
    for (int i = 0; i < 2; ++i) user.answer("COTAÇÃO INEXISTENTE", "Não");
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1, 100);
    quote.CODCLICTV = "C2";
    user.answer("COTAÇÃO INEXISTENTE", "Não");
    renewPrices(quote);
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CUSDIGPEM, 0);
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 6}});
    renewPrices(quote);
    EXPECT_EQ(quote.KTBCTVPRODUTOS[0].PEM_CUSDIGPEM, 120);
}

TEST_F(QuoteTest, TheOrderIsWorthWhatWasQuoted) {
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   C"}, {"PRECOVEN", 10}});
    for (const char* cfopFlags : {"", "      S"}) {  // lines are typed with their price, or with their total
        change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", cfopFlags}});
        TmanFATURCTV quote = emptyQuote();
        quoteProduct(quote, "A7", 250, 10);
        quote = stored(quote);
        ASSERT_TRUE(move(quote, "F"));
        EXPECT_EQ(quote.TOTALCTV, 25);
        EXPECT_EQ(loaded(quote.NUMPEDCTV).campVALMATPED, 25);
    }
}

TEST_F(QuoteTest, AQuoteInACurrencyIsBilledAtTheRateOfItsDay) {
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    TmanFATURCTV quote = mixedQuote();
    quote.CODMOECTV = "USD";
    quote.DATCOTCTV = znGERAL.DATADIA;
    quote.campVALFRECTV = 10;
    for (const auto& [day, rate] : {std::pair{quote.DATCOTCTV, 5.25}, {quote.DATCOTCTV.addDays(7), 6}})
        company.add("CONTACOT", {{"CODMOE", "USD"},
                                 {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, day)},
                                 {"VALORCOT", rate}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 105}});
    EXPECT_EQ(proposeProduct(quote).line.PEM_CUSDIGPEM, 20);
    quote.KTBCTVSERVICOS[0].PEM_VALDCOMPEM = 10;
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALFREPED VALSERPED"), "1575|52.5|0;0|0|1050");
    EXPECT_EQ(loaded(2).KTBPEDSERVICOS[0].PEM_VALDCOMPEM, 52.5);

    znGERAL.DATADIA = znGERAL.DATADIA.addDays(7);
    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    copy = stored(copy);
    ASSERT_TRUE(move(copy, "F"));
    EXPECT_EQ(loaded(3).campVALMATPED, 1800);
}

TEST_F(QuoteTest, ADepositIsForTheCopyOfAQuoteOnlyInItsPlace) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "A"},
                             {"VALTITCZ", 400},
                             {"VALLIQCZ", 400}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODTCPCTV = "1X";
    quote.PREREFECTV = "SINAL";
    quoteProduct(quote, "A7", 10);
    quote = stored(quote);
    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    copy = stored(copy);
    ASSERT_TRUE(move(copy, "F"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "SINAL|400");
    ASSERT_TRUE(move(quote, "F"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "SINAL|1100");
    quote.SITUACTV = "N";
    EXPECT_EQ(duplicateOf(quote).PREREFECTV, "SINAL");
}

TEST_F(QuoteTest, ACopyIsAskedOnceForTheRateOfItsDayAndKeepsItsDiscountInMind) {
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODMOECTV = "USD";
    quote.DATCOTCTV = znGERAL.DATADIA;
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, quote.DATCOTCTV)},
                             {"VALORCOT", 5}});
    for (const char* product : {"A7", "M3"}) quoteProduct(quote, product, 1, 15);  // 20 in the list
    quote = stored(quote);
    EXPECT_EQ(quote.campCODDESCTV, "F");
    znGERAL.DATADIA = znGERAL.DATADIA.addDays(1);
    user.answer("COTAÇÃO INEXISTENTE", "Não");
    TmanFATURCTV copy = duplicateOf(quote);
    copy.NUMCOTCTV = 2;
    EXPECT_EQ(stored(copy).campCODDESCTV, "F");
}

TEST_F(QuoteTest, GoodsAndServicesCountTogetherAgainstTheCreditAsDoesAWriteOff) {
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 500}});
    for (const char* situation : {"F", "C"}) {
        TmanFATURCTV quote = stored(mixedQuote());
        EXPECT_FALSE(move(quote, situation, {{"VAI ULTRAPASSAR O CRÉDITO", "Não"}})) << situation;
    }
    EXPECT_EQ(company.count("FATURPED") + company.count("CONTACOM"), 0);

    // An advance pays for both of them, but only once.
    change("CONTACLI", {"C1"}, {{"LIMCRECLI", 200}});
    company.add("CONTACOM", {{"CLIFORCOM", "C1"},
                             {"REFECOM", "SINAL"},
                             {"TIPOCOMCOM", "R"},
                             {"SITUACOM", "T"},
                             {"VALLIQCZ", 300}});
    TmanFATURCTV quote = mixedQuote();
    quote.PREREFECTV = "SINAL";
    quote = stored(quote);
    EXPECT_FALSE(move(quote, "F", {{"VAI ULTRAPASSAR O CRÉDITO", "Não"}}));
}

TEST_F(QuoteTest, AWriteOffMovesStockAndIsOwedUntilItIsCancelled) {
    TmanFATURCTV quote = emptyQuote();
    quote.NUMCOTCTV = 123;
    quote.ISFAZRESCTV = true;
    quote.CODMOECTV = "USD";
    quote.DATCOTCTV = znGERAL.DATADIA;
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, quote.DATCOTCTV)},
                             {"VALORCOT", 5}});
    quoteProduct(quote, "A7", 1);
    quote.DBASFATCTV = QDate(2026, 2, 10);
    for (const char* code : {"OLD", "NEW"}) company.add("CONTACCC", {{"CODIGOCCC", code}});
    quote.CODCCCCTV = "OLD";
    quote = stored(quote);
    change("CONTACCC", {"OLD"}, {{"SITUATICCC", "N"}});
    change("CONTACLI", {"C1"}, {{"CODCONTACL", "NEW"}});
    znGERAL.DATADIA = QDate(2026, 3, 20);
    ASSERT_TRUE(move(quote, "C"));
    EXPECT_EQ(rows("CONTACOM", "VECTOCOM CODCCCCOM"), "20/03/2026|NEW;11/04/2026|NEW;11/05/2026|NEW");
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ VALCONTCOM"),
              "CV-000123-03/01|166.67|166.67;CV-000123-03/02|166.67|166.67;CV-000123-03/03|166.66|166.66");
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV NUMNOTA TIPONFMOV"), "A7|COTV-000123|S");
    EXPECT_EQ(reserved("A7"), 0);

    change("CONTACOM", {"C1", "CV-000123-03/01"}, {{"SITUACOM", "T"}});
    // Another sale is paid in the same title.
    change("CONTACOM", {"C1", "CV-000123-03/02"}, {{"VALTITCZ", 466.67}, {"VALLIQCZ", 466.67}});
    ASSERT_TRUE(move(quote, "N",
                     {{"COMPROMISSO JÁ BAIXADO NO CONTAS A RECEBER", "Não"},
                      {"Valor no Contas a Receber (R$): 300,00", "OK"}}));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALTITCZ"), "CV-000123-03/01|166.67;CV-000123-03/02|300");
    EXPECT_EQ(company.count("ESTOQMOV"), 0);
}

TEST_F(QuoteTest, AWriteOffChargesNobodyAgainForWhatWasAgreedOnInAdvance) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 10);
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "1X";
    quote = stored(quote);
    company.add("CONTACOM", {{"CLIFORCOM", "C1"}, {"TIPOCOMCOM", "R"}, {"VALLIQCZ", 300}});
    for (const auto& [reference, situation] : {std::pair{"A", "T"}, {"A-02", "T"}, {"A-02", "A"}}) {
        Installation::change("CONTACOM", {{"REFECOM", reference}, {"SITUACOM", situation}});
        EXPECT_FALSE(move(quote, "C", {{"dê-o como desconto", "OK"}})) << reference << situation;
    }
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "A-02");
}

TEST_F(QuoteTest, AWriteOffIsStillOwedWhenAnOrderUnderItsReferenceGoes) {
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 1);
    quote.PREREFECTV = "A";
    quote.CODTCPCTV = "2X";
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "C"));
    company.add(
        "CONTACOM",
        {{"CLIFORCOM", "C1"}, {"REFECOM", "A"}, {"TIPOCOMCOM", "R"}, {"SITUACOM", "T"}, {"VALLIQCZ", 500}});
    TmanFATURPED order = goodsOrder();
    order.campPREREFEPED = "A";
    ASSERT_TRUE(deleteOpenOrder(saved(order)));
    EXPECT_EQ(rows("CONTACOM", "REFECOM VALLIQCZ"), "A|500;A-01|50;A-02|50");
}

TEST_F(QuoteTest, AWriteOffLeavesInStockWhatItsCfopDoesNotMove) {
    addCfop("5.922", {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    TmanFATURCTV quote = emptyQuote();
    quote.CODFISCTV = "5.922";
    quoteProduct(quote, "A7", 1);
    quoteProduct(quote, "M3", 1).PEM_CODFISPEM = "5.102";
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "C"));
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV"), "M3");
    ASSERT_TRUE(move(quote, "N"));
    EXPECT_EQ(company.count("ESTOQMOV"), 0);

    // What another company with the same stock has moved for its quote of that number stays.
    quote = emptyQuote();
    quote.CODFISCTV = "5.922";
    quoteProduct(quote, "A7", 1);
    quote = stored(quote);
    company.add("ESTOQMOV", {{"CODMATMOV", "A7"},
                             {"NUMNOTA", "COTV-000002"},
                             {"CODTDEMOV", "01"},
                             {"TIPONFMOV", "S"},
                             {"DATACONT", znGERAL.DATADIA.addDays(-1)}});
    ASSERT_TRUE(move(quote, "C") && move(quote, "N"));
    EXPECT_EQ(company.count("ESTOQMOV"), 1);
}

TEST_F(QuoteTest, GoodsOfAWriteOffComeBackFromAClosedYearBesideAnotherCompanysQuoteOfThatNumber) {
    company.create({"ESTOQHMO"});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    Table &moved = ESTOQMOV.table, &history = DMESTOQUE.TBESTOQhmo;
    const QDate day = znGERAL.DATADIA;
    company.add("ESTOQMOV", {{"CODMATMOV", "A7"},
                             {"NUMNOTA", "COTV-000001"},
                             {"CODTDEMOV", "01"},
                             {"TIPONFMOV", "S"},
                             {"QTDEMOV", 7},
                             {"DATACONT", day},
                             {"DATAEMISS", day}});
    TmanFATURCTV quote = emptyQuote();
    quoteProduct(quote, "A7", 3);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "C"));
    const double left = figure("ESTOQMAT", {"A7"}, "QTDEATU");
    {
        const OpenTables opened({&moved, &history});
        while (moved.first()) {
            history.append();
            for (const Column& column : moved.columns()) history.set(column.name, moved.value(column.name));
            history.post();
            ASSERT_TRUE(removeRecord(moved));
        }
    }
    Installation::change("ESTOQINS",
                         {{"PRIMESATUE", "04/2026"}, {"ULTMESATUE", "04/2026"}, {"MESLACTOE", "04/2026"}});
    znGERAL.DATADIA = QDate(2026, 4, 2);
    ASSERT_TRUE(move(quote, "N"));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), left + 3);
}

// As by the orders that it would have become.
TEST_F(QuoteTest, AWriteOffChargesServicesBesideFreeGoodsAndNoFreeGoods) {
    addCfop("5.949", {{"MATBASFFIS", "N"}});
    const struct {
        const char *cfop, *ownCfop, *means, *owed;
    } cases[] = {{"5.102", "", "99", "350"},
                 {"5.102", "5.949", "99", "200"},
                 {"5.949", "", "99", "200"},
                 {"5.949", "5.102", "99", "350"},
                 {"5.102", "", "90", ""}};
    for (const auto& [cfop, ownCfop, means, owed] : cases) {
        TmanFATURCTV quote = emptyQuote();
        quote.CODFISCTV = cfop;
        quote.CODTCPCTV = "1X";
        quote.MEIOPAGCTV = means;
        quote.campVALFRECTV = 50;
        quoteProduct(quote, "A7", 1).PEM_CODFISPEM = ownCfop;
        quoteService(quote, 1, 200);
        quote = stored(quote);
        change("FATURCTV", {quote.NUMCOTCTV}, {{"MATBASFATC", ""}});  // by an earlier version
        quote = loadQuote(DMFATURA.TBFATURCTV);
        ASSERT_TRUE(move(quote, "C"));
        EXPECT_EQ(rows("CONTACOM", "VALTITCZ"), owed) << cfop << ownCfop << means;
        ASSERT_TRUE(move(quote, "N"));
        EXPECT_EQ(company.count("CONTACOM"), 0);
    }
}

TEST_F(QuoteTest, CompaniesWithOneTableWriteOffTheirOwnQuotes) {
    company.add("CONTACOM", {{"CLIFORCOM", "C1"}, {"REFECOM", "CV-000123-03/02"}, {"CODEMPCOM", "01"}});
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "02";
    TmanFATURCTV quote = emptyQuote();
    quote.NUMCOTCTV = 123;
    quoteProduct(quote, "A7", 1);
    quote = stored(quote);
    ASSERT_TRUE(move(quote, "C"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "CV-000123-03/02;CV0200012303/01;CV0200012303/02;CV0200012303/03");
    change("CONTACOM", {"C1", "CV-000123-03/02"}, {{"REFECOM", "OTHER"}});
    ASSERT_TRUE(move(quote, "N"));
    EXPECT_EQ(rows("CONTACOM", "REFECOM"), "OTHER");
}

TEST_F(QuoteTest, ABuildingSiteStaysWhereItIsWhenWhoeverPaysNowMovesAway) {
    TmanFATURCTV quote = mixedQuote();
    TmanFATURPED order = serviceOrder(1000);
    quote.MUNPRECTV = order.campMUNPREPED = "CURIT";
    for (const char* payer : {"C1", "C2"}) {
        quote.CODCLICTV = order.campCODCLIPED = payer;
        quote = stored(quote);
        order = saved(order);
        quote = reloaded();
        order = loaded(order.campNUMEROPED);
    }
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}});
    renewProposals(quote);
    renewProposals(order);
    EXPECT_EQ(quote.MUNPRECTV, "CURIT");
    EXPECT_EQ(order.campMUNPREPED, "CURIT");
}

}  // namespace
