// What an order has from its registers follows them when it is corrected; what was typed stays.
#include "billing_tables/payment_conditions.h"
#include "framework/state/ini.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_flags.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/text_lines.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "product_clerk.h"

namespace {

struct CorrectedOrder : ProductClerk {
    void confirm() {
        EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    }
    // The CFOP of its last product then.
    std::string cfopOnceFor(const char* customer, int number = 1, const QString& main = {}) {
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            if (!main.isEmpty()) user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODFISPEM").right(5).toStdString();
    }
    // A7 is sold, M3 is a gift.
    void addQuoteWithGift() {
        addCfop("5.910", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}, {"NATUREFIS", "BRINDE"}});
        addQuote("5.102", {{"A7", ""}, {"M3", "5.910"}});
        change("FATURCTV", {7}, {{"CODFRETCTV", "1"}, {"VALFRECTV", 33.5}});
    }
};

TEST_F(CorrectedOrder, TaxSituationsAndClassificationFollowTheirRegistersUntilTheNoteIsApproved) {
    company.add("ESTOQCLF",
                {{"CODIGOCLF", "02"}, {"NOMECLF", "PORCAS"}, {"CODNCMCLF", "7318.16.00"}, {"ALIIPICLF", 5}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMPRORED", 7}});
    withItems([&] { keys("A7||10||"); });
    change("LIVROFIS", {"5.102"}, {{"CSTPISFIS", "06"}});
    change("ESTOQMAT", {"A7"}, {{"CLASFISMAT", "02"}, {"CODCESTMAT", "1007900"}, {"PRECOVEN", 120}});
    change("FATURPED", {1},
           {{"RECNFEPED", "135260000000001"}, {"PROTNFEPED", "Lote_pendente"}});  // it was refused
    const QString columns = "CODNCMPEM CODCESTPEM CSTPISPEM ALIQICMPEM VALIPIPEM VALITEPEM";
    confirm();
    EXPECT_EQ(rows("FATURPEM", columns), "7318.16.00|1007900|06|7|50|1000");

    change("FATURPED", {1}, {{"PROTNFEPED", "135260000000001"}});
    change("LIVROFIS", {"5.102"}, {{"CSTPISFIS", "01"}});
    confirm();
    EXPECT_EQ(rows("FATURPEM", columns), "7318.16.00|1007900|06|7|50|1000");
}

// A margin of today beside the former rate of the customer's state belongs to no year.
TEST_F(CorrectedOrder, AllIcmsRatesAreOfTodayAndReturnsKeepTheirs) {
    addCfop("6.401", {{"CSTICMFIS", "070"}});
    addCfop("6.202", {{"OPERAFIS", "D"}, {"CSTIPIFIS", "53"}, {"CSTPISFIS", "49"}, {"CSTFINFIS", "49"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "070"}});
    const auto setRates = [](double own, double internal, double margin, double reduction) {
        change("ESTOQRED", {"01", "TD"},
               {{"AICMPRORED", own},
                {"AICMINTRED", internal},
                {"STRPERRED", margin},
                {"PERICMCRED", reduction}});
    };
    const auto save = [](const char* cfop, const char* supplier) {
        TmanFATURPED order = goodsOrder();
        order.campCODCLIPED = "C2";
        order.campCODFISPED1 = cfop;
        if (supplier) makeReturn(order, cfop, 0, supplier);
        for (auto& line : order.KTBPEDPRODUTOS) completeProduct(order, line);
        order.campNUMEROPED = DMFATURA.TBFATURPED.recordCount() + 1;
        return saved(order);
    };
    setRates(12, 18, 40, 5);
    save("6.401", nullptr);
    save("6.202", "35240511222333000181550010000012341070012342");
    setRates(7, 17, 60, 10);
    for (const int number : {1, 2}) EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
    save("6.401", nullptr);
    EXPECT_EQ(rows("FATURPED", "VALICMPED VALSTRPED"), "63|206.28;120|0;63|206.28");
}

// The program before has sold them.
TEST_F(CorrectedOrder, ReturnsGetARateThatWasMissingAndTheRegistersForATypedOneThatIsDeleted) {
    addReturnCfop("2.202");
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 0}});
    TmanFATURPED order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campDESTMERPED = "S";
    makeReturn(order, "2.202", 0, "35240511222333000181550010000012341070012342");
    for (auto& line : order.KTBPEDPRODUTOS) completeProduct(order, line);
    user.answer("GRAVE O PEDIDO NOVAMENTE");
    saved(order);
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}});
    confirm();
    EXPECT_EQ(rows("FATURPED", "VALICMPED VICMUFDPED"), "120|60");

    for (const char* typed : {"10", "0"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            inItems([&] {
                keys("A7|");
                user.showTab("Cálculos");
                for (const char* name : {"TXTINCICMPEMESP", "TXTALIQICMESP", "TXTVALICMPEMESP"})
                    user.type(name, typed);
                user.press("BTNOKMAT");
                keys("||");
            });
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "VALICMPED VICMUFDPED"), "120|60");
}

// Five boxes at 100.00 became five pieces at 100.00. Z1 only has another name for its pieces.
TEST_F(CorrectedOrder, GoodsWhoseUnitHasChangedAreNamedOnce) {
    company.add("ESTOQUNI", {{"CODIGOUNI", "CX"}});
    company.add("ESTOQUNI", {{"CODIGOUNI", "PC"}});
    change("ESTOQMAT", {"A7"}, {{"CODUNIMAT", "CX"}});
    withItems([&] { keys("A7||5||Z1||1||"); });
    issued(loaded(1), 7);
    withItems([&] { keys("A7||5||Z1||1||"); });
    change("ESTOQMAT", {"A7"}, {{"CODUNIMAT", "UN"}, {"PRECOVEN", 10}});
    change("ESTOQMAT", {"Z1"}, {{"CODUNIMAT", "PC"}});
    const QString message = "CONTINUAM OS DE ANTES. CONFIRA-OS.\nProduto A7: CX, agora UN";
    user.answer(message);
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(alter(2, kHeader, [&] { user.press("BTNOK"); }));

    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("Confirma Duplicação", "Sim");
    user.answer(message);
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_FALSE(user.messages().join("").contains("Z1"));
}

TEST_F(CorrectedOrder, CodesOfAProductFollowItsRegisterUnlessTheyWereTyped) {
    const char *fci = "B01F70AF-10BF-4B1F-848C-65FF57F616FE", *other = "A01F70AF-10BF-4B1F-848C-65FF57F616FE";
    const auto correctRegister = [](const char* cest, const char* number, double content) {
        for (const char* product : {"A7", "M3", "Z1"})
            change("ESTOQMAT", {product},
                   {{"CODCESTMAT", cest}, {"NUMFCIMAT", number}, {"MATVALOR1", content}});
    };
    const QString columns = "CODCESTPEM NUMFCIPEM PERCFCIPEM";
    correctRegister("1007900", fci, 45);
    withItems([&] {
        keys("A7||10||M3||10");
        user.showTab("Outras informações");
        user.type("TXTCODCESTPEM", "1008000");
        user.press("BTNOKMAT");
        keys("Z1||10");
        user.showTab("Outras informações");
        user.type("TXTNUMFCIPEM", "");
        user.type("TXTPERCFCIPEM", "0");
        user.press("BTNOKMAT");
    });
    correctRegister("1008100", other, 0);
    confirm();
    const QString corrected = QString("1008100|%1|0;1008000|%1|0;1008100||0").arg(other);
    EXPECT_EQ(rows("FATURPEM", columns), corrected);

    // Nobody knows what was typed into an earlier version.
    for (const char* product : {"A7", "M3"})
        ASSERT_TRUE(seekByKey(DMFATURA.TBFATURPEM, {1, "M", product}) && GRAVAFLAG(flg17a20INFORMADOS, "N"));
    change("ESTOQMAT", {"A7"}, {{"CODCESTMAT", "1007900"}});
    confirm();
    EXPECT_EQ(rows("FATURPEM", columns), corrected);
}

// One that was typed stays, as in an order of an earlier version that doesn't tell.
TEST_F(CorrectedOrder, AProductHasItsPresentNameAlsoInOrdersThatAreCopied) {
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[1].PEM_TBDESCRMATSER = {"PARAFUSO M3", "COM PORCA"};
    order.KTBPEDPRODUTOS[2].PEM_INFORMADOS = "NNSN";
    saved(order);
    for (const char* product : {"A7", "M3", "Z1"})
        change("ESTOQMAT", {product}, {{"NOMEMAT", QString("PINO ") + product}});
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    confirm();
    for (const int number : {1, 2}) {
        QStringList names;
        for (const auto& line : loaded(number).KTBPEDPRODUTOS) names << line.PEM_TBDESCRMATSER.join('+');
        EXPECT_EQ(names.join(';'), "PINO A7;PARAFUSO M3+COM PORCA;PARAFUSO Z1") << number;
    }
}

TEST_F(CorrectedOrder, TheCopyOfAnEarlierVersionsOrderFollowsTheNamesOfItsProducts) {
    saved(goodsOrder({{"A7", 1}}));
    change("FATURPEM", {1, "M", "A7"}, {{"FLAG_PEM", "NNSNNNNNNNSS"}});  // which has noted nothing
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    change("ESTOQMAT", {"A7"}, {{"NOMEMAT", "PINO A7"}});
    EXPECT_TRUE(alter(2, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER, QStringList("PINO A7"));
}

TEST_F(CorrectedOrder, ImportedGoodsLoseTheRateOfNationalOnesThatAnEarlierVersionGaveThem) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "100"}});
    change("ESTOQMAT", {"A7"}, {{"SITTRI1MAT", "100"}});
    change("LIVROFIS", {"6.102"}, {{"CSTICMFIS", "A00"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    for (auto& line : order.KTBPEDPRODUTOS) line.PEM_ALIQICMPEM_AliquotaPropria = 12;
    order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "100";
    saved(order);
    EXPECT_EQ(rows("FATURPEM", "CSTICMPEM ALIQICMPEM"), "100|12;000|12");
    confirm();
    EXPECT_EQ(rows("FATURPEM", "CSTICMPEM ALIQICMPEM"), "100|4;000|12");
}

TEST_F(CorrectedOrder, DueDatesFollowTheirTermsUnlessTheyCanBeTyped) {
    saved(goodsOrder());
    change("FATURTCP", {"1X"}, {{"CONDTCP", packDays({10})}});
    confirm();
    EXPECT_EQ(rows("FATURPAR", "VECTOPAR"), "15/03/2026");
}

TEST_F(CorrectedOrder, ARegisterIsCorrectedWhileTheOrderIsOpen) {
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||10||");
        change("LIVROFIS", {"5.102"}, {{"CSTPISFIS", "06"}});
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CSTPISPEM"), "06");
}

TEST_F(CorrectedOrder, MeansOfPaymentGoWithTheirTermsUnlessTheyWereTyped) {
    for (const auto& [terms, means] : {std::pair{"GR", "90"}, {"BO", "15"}})
        company.add("FATURTCP", {{"CODIGOTCP", terms},
                                 {"TIPOTCP", "D"},
                                 {"TOTPARCTCP", 1},
                                 {"INFPAGTCP", means},
                                 {"FORMAPGTCP", "P"}});
    saved(goodsOrder());
    const auto correct = [&](const char* terms) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODTCPPED", terms);
            user.press("BTNOK");
        }));
        return rows("FATURPED", "INFPAGPED VALLIQPED");
    };
    EXPECT_EQ(correct("GR"), "90|0");
    EXPECT_EQ(correct("BO"), "15|1100");
    TmanFATURPED order = loaded(1);
    order.campMEIOPAGPED = "17";
    saved(order);
    EXPECT_EQ(correct("1X"), "17|1100");
    EXPECT_EQ(correct("GR"), "90|0");

    // What was typed for wrong terms is proposed for the right ones.
    correct("1X");
    order = loaded(1);
    order.campMEIOPAGPED = "15";
    saved(order);
    EXPECT_EQ(correct("BO"), "15|1100");
    change("FATURTCP", {"BO"}, {{"INFPAGTCP", "17"}});
    EXPECT_EQ(correct("BO"), "17|1100");
}

TEST_F(CorrectedOrder, AWrongCustomersOwnCfopGoesWithHimAndATypedOneStays) {
    for (const char* cfop : {"5.405", "5.101"}) addCfop(cfop, {{"CSTIPIFIS", "53"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
    for (const char* typed : {"5405", "5101", "5405"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", typed);
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
    for (const int number : {1, 2})
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODCLIPED", "C3");
            user.press("BTNOK");
        }));
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, {}));
    EXPECT_TRUE(alter(3, kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        refused("BTNOK", "CFOP PRINCIPAL", "TXTCODFISPED1");
        keys("5102");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALIPIPED"), "5.102|100;5.101|0;5.102|100");
}

// 18 % of ICMS were charged on goods that he buys with substitution by now.
TEST_F(CorrectedOrder, WhatWaitsIsQuotedOrIsCopiedHasTheCfopThatTheCustomersRegisterHasByNow) {
    addCfop("5.405");
    addQuote("5.102", {{"A7", ""}});
    int number = 0;
    for (const auto& [former, origin] : {std::pair{"5.102", Origin::Register}, {"", Origin::Usual}}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", former}});
        change("FATURCTV", {7},
               {{"FLAG_CTV", QString(17, ' ') + "S " + withOrigin({}, Brought::Cfop, origin) + "SP"}});
        withItems([&] { keys("A7||10||"); });
        const int waiting = ++number;
        change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
        EXPECT_TRUE(faultOfWaitingOrder(loaded(waiting)).contains("DE 5.102 PARA 5.405"));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, waiting) && OrderEntry().FATURPED_DUPLICACAO(0));
        deliverQuoted("C1", "A7||1||");
        EXPECT_TRUE(alter(waiting, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(faultOfWaitingOrder(loaded(waiting)).toStdString(), "");
        for (number += 2; const int each : {waiting, waiting + 1, waiting + 2}) {
            EXPECT_EQ(loaded(each).campCODFISPED1, "5.405");
            EXPECT_EQ(loaded(each).KTBPEDPRODUTOS[0].PEM_CODFISPEM, "5.405");
        }
        // It was only his for a while: each copy of a copy would go on without the tax.
        change("CONTACLI", {"C1"}, {{"CODFISCLI", ""}});
        for (const int each : {waiting, waiting + 1, waiting + 2})
            EXPECT_TRUE(faultOfWaitingOrder(loaded(each)).contains("DE 5.405 PARA 5.102")) << each;
        change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
    }

    // Another one is typed for this order alone.
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5102");
        user.press("BTNOK");
    }));
    confirm();
    EXPECT_EQ(loaded(1).campCODFISPED1, "5.102");
}

// A shop buys wire under substitution, and fences without. Copies of such orders were refused once its state
// had given that up for wire, whether the customer's register had followed or not.
TEST_F(CorrectedOrder, GoodsAreSoldLikeAnyOthersOnceTheirStateHasGivenUpTheSubstitution) {
    addCfop("5.403", {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF",
                {{"CODIGOCLF", "02"}, {"NOMECLF", "CERCAS"}, {"CODNCMCLF", "7313.00.00"}, {"ALIIPICLF", 5}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    addCfop("5.908", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [main, items, other, today] : {std::tuple{"5.403", "A7||10||M3||10", "5.102", ""},
                                                    {"5.102", "M3||10||A7||10", "5.403", "5.102"},
                                                    {"5.403", "A7||10", "", "5.403"},
                                                    {"5.403", "A7||10||M3||10", "5.908", "5.403"}}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", main}});
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
        const TmanFATURPED order = withItems([&] {
            keys(items);
            user.type("TXTCODFISPEM", other);
            user.press("BTNOKMAT");
        });
        EXPECT_EQ(order.campVALSTRPED, 97.2);
        change("CONTACLI", {"C1"}, {{"CODFISCLI", today}});
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 0}});
        const bool isLentBeside = QString(other) == "5.908";  // what still is under substitution
        change("ESTOQRED", {"02", "TD"}, {{"STRPERRED", isLentBeside ? 40 : 0}});
        user.answer("Confirma Duplicação", "Sim");
        user.answer("A7: DE 5.403 PARA 5.102");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED) &&
                    OrderEntry().FATURPED_DUPLICACAO(0));
        const TmanFATURPED copy = loaded(order.campNUMEROPED + 1);
        EXPECT_EQ(copy.campVALSTRPED, 0);
        for (const auto& line : copy.KTBPEDPRODUTOS)
            EXPECT_EQ(copy.cfopOf(line), isLentBeside && line.PEM_CODMATPEM == "M3" ? "5.908" : "5.102");
        EXPECT_EQ(faultOfWaitingOrder(copy).toStdString(), "");

        user.answer("A7: DE 5.403 PARA 5.102");
        EXPECT_TRUE(alter(order.campNUMEROPED, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(order.campNUMEROPED).campVALSTRPED, 0);
    }
}

// Taxed goods pass to who is exempt, and are named though something was added for him.
TEST_F(CorrectedOrder, TypedCfopsThatOweLessForTheNextCustomerAreNamedAlsoWhenGoodsAreAdded) {
    addCfop("5.102P", {{"CSTICMFIS", "040"}});
    addCfop("5.102R");
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "5.102P"}, {"ESTADOCLI", "SP"}, {"CIDADECLI", "SÃO PAULO"}});
    withItems([&] {
        keys("A7||10||M3||1||");
        user.type("TXTCODMATPEM", "M3");
        user.type("TXTCODFISPEM", "5.102R");
        user.press("BTNOKMAT");
    });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        typeItems("Z1||1||");
        user.answer("M3: DE 5.102R PARA 5.102P");
        user.press("BTNOK");
    }));
    // Without a word, as each delivery of a quote for somebody else.
    confirm();
    addQuote("5.102", {{"M3", "5.102R"}});
    deliverQuoted("C2", "M3||1||");
    EXPECT_EQ(loaded(2).campCODFISPED1, "5.102P");
}

// A greengrocer sells mostly fruit, and a restaurant that buys cut vegetables has 5.102 as its own. Orders
// with nothing else were refused once they were another one's: no product had the main CFOP.
TEST_F(CorrectedOrder, TaxedGoodsStayTaxedAlsoWhereAllOfTheOrderAre) {
    addCfop("5.102E", {{"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102E") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    change("CONTACLI", {"C2"},
           {{"ESTADOCLI", "SP"},
            {"CIDADECLI", "SÃO PAULO"},
            {"INSCRCLI", "110042490114"},
            {"CODFISCLI", "5.102"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        typeItems("A7||10||");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.press("BTNOK");
    }));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const int number : {1, 2}) {
        const TmanFATURPED order = loaded(number);
        EXPECT_EQ(order.campCODFISPED1, "5.102");
        EXPECT_EQ(order.campVALICMPED, 180);
        EXPECT_EQ(faultOfWaitingOrder(order).toStdString(), "");
    }
}

// A dentist elsewhere had drills and brushes. The next one, here, got them at the price of his own list, and
// the order was refused. Once its main CFOP was typed, the brushes paid their ICMS again: 15.29 on 78.40.
// Later the typed one was replaced without a word.
TEST_F(CorrectedOrder, GoodsThatAreGoneThroughForTheNextCustomerKeepTheirOwnCfop) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    for (const char* code : {"5.405", "5.405M"}) addCfop(code, {{"CSTICMFIS", "060"}});
    for (const char* code : {"5.101", "6.108", "6.108M"}) addCfop(code);
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405"));
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    int number = 0;
    for (const QString typed : {"", "5.101"}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            inItems([&] {
                keys("A7||1||M3||1|");
                user.type("TXTCODFISPEM", "6108M");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_TRUE(alter(++number, kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            inItems([&] {
                keys("A7||2||M3||2||");
                user.press("BTNSAIDA");
            });
            if (!typed.isEmpty()) user.type("TXTCODFISPED1", typed);
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(number);
        EXPECT_EQ(order.campCODFISPED1, typed.isEmpty() ? "5.102" : typed);
        EXPECT_EQ(order.KTBPEDPRODUTOS[0].PEM_CODFISPEM, order.campCODFISPED1);
        EXPECT_EQ(order.KTBPEDPRODUTOS[1].PEM_CODFISPEM, "5.405M");
    }
}

// An office that names no usual one is proposed its last one, as that of a bill in advance, or of work on the
// customer's goods.
TEST_F(CorrectedOrder, TheCfopOfTheCustomersRegisterMakesNoSaleOfAnythingElseNorTheOtherWayRound) {
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, ""));
    for (const char* cfop : {"5.922", "5.917"})
        addCfop(cfop, {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.124");
    const auto order = [&](const char* cfop) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            if (*cfop) user.type("TXTCODFISPED1", cfop);
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
    };
    int number = 0;
    for (const char* first : {"5922", "5124"}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", ""}});
        order(first);
        ++number;
        // He buys, has goods in consignment, or his own worked on.
        for (const char* next : {"5.102", "5.917", "5.124"}) {
            order("");
            change("CONTACLI", {"C1"}, {{"CODFISCLI", next}});
            EXPECT_EQ(faultOfWaitingOrder(loaded(++number)).toStdString(), "");
            user.answer("Confirma Duplicação", "Sim");
            EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
            ++number;
        }
    }
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"),
              "5.922;5.922;5.922;5.102;5.102;5.917;5.917;5.124;5.124;5.124;5.102;5.102;5.917;5.917");
}

// He buys goods of both kinds, as the order tells: 180.00 of ICMS were missing, or owed again.
TEST_F(CorrectedOrder, ProductsKeepTheirCfopWhereAnotherOneHasThatWhichTheRegisterHasByNow) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    for (const auto& [main, other] : {std::pair{"5.102", "5.405"}, {"5.405", "5.102"}}) {
        change("CONTACLI", {"C1"}, {{"CODFISCLI", main}});
        const int number = withItems([&] {
                               keys("A7||10||M3||10");
                               user.type("TXTCODFISPEM", other);
                               user.press("BTNOKMAT");
                           }).campNUMEROPED;
        change("CONTACLI", {"C1"}, {{"CODFISCLI", other}});
        EXPECT_EQ(faultOfWaitingOrder(loaded(number)).toStdString(), "");
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
    }
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM VALICMPEM"),
              "5.102|180;5.405|0;5.102|180;5.405|0;5.405|0;5.102|180;5.405|0;5.102|180");

    // Of his quote, one of them leaves alone.
    addQuote("5.102", {{"A7", ""}, {"M3", "5.405"}});
    change("FATURCTV", {7},
           {{"FLAG_CTV", QString(17, ' ') + "S " + withOrigin({}, Brought::Cfop, Origin::Register) + "SP"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.405"}});
    deliverQuoted("C1", "A7||10||");
    EXPECT_EQ(faultOfWaitingOrder(loaded(5)).toStdString(), "");
    EXPECT_TRUE(alter(5, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(5).campVALICMPED, 180);
}

// A shop that has bought most of its goods with substitution would pay their ICMS again.
TEST_F(CorrectedOrder, WhatWasBilledBeforeLeavesAsWhatItsQuoteHasSold) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.117A", {{"MATBASFFIS", "N"}, {"CSTICMFIS", "060"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addQuote("5.405", {{"A7", ""}, {"M3", "5.102"}});
    for (const char* items : {"A7||1||", "A7||1||M3||1||"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODFISPED1", "5117");
            typeItems(items);
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.117A;5.117");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.117A;5.117A;5.117;;5.102");
}

// The first load only had exempt goods, and so its main CFOP was theirs: pots that were added to the next one
// left without 700.00 of ICMS.
TEST_F(CorrectedOrder, WhatIsAddedToALoadThatWasBilledBeforeLeavesAsWhatItIs) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("5.102E", {{"CSTICMFIS", "040"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.117A", {{"MATBASFFIS", "N"}, {"CSTICMFIS", "060"}});
    addCfop("5.117E", {{"MATBASFFIS", "N"}, {"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addQuote("5.102", {{"A7", ""}, {"M3", "5.405"}, {"Z1", "5.102E"}});
    for (const char* first : {"M3", "Z1"}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODFISPED1", "5117");
            typeItems(QString(first) + "||1||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&] {
            typeItems(QString("A7||1||") + (*first == 'M' ? "Z1" : "M3") + "||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(number);
        QStringList cfops;
        for (const auto& line : order.KTBPEDPRODUTOS) cfops << order.cfopOf(line);
        EXPECT_EQ(cfops.join(' '), "5.117 5.117A 5.117E") << first;
        EXPECT_TRUE(alter(number, kHeader, [&] {
            removeItem(first);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campCODFISPED1, "5.117") << first;
    }
}

// A nursery's trees are exempt, and nobody types their letter for dead ones that are replaced. An order of
// nothing else was refused.
TEST_F(CorrectedOrder, WhatIsReplacedFreeHasTheLetterOfWhatWasSold) {
    for (const char* code : {"040", "000"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    addCfop("5.101E", {{"CSTICMFIS", "040"}});
    for (const auto& [code, icms] : {std::pair{"5.949", "000"}, {"5.949E", "040"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.101E"));
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.101E";
    EXPECT_TRUE(alter(saved(order).campNUMEROPED, kHeader, [&] {
        user.type("TXTCODFISPED1", "5949");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1") + rows("FATURPEM", "CODFISPEM"), "5.949E5.949E");
}

// Nothing was to be withheld of him any more, but 41.76 still were: M3 had that code beside A7.
TEST_F(CorrectedOrder, GoodsAreUnderSubstitutionNoMoreOnceTheCustomersRegisterSaysSoWhateverWasBeside) {
    addCfop("5.403", {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}, {"STRPERRED", 12}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.403"}});
    withItems([&] {
        keys("A7||10||M3||10");
        user.type("TXTCODFISPEM", "5102");
        user.press("BTNOKMAT");
    });
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM VALSTRPEM"), "5.403|41.76;5.102|0");
    addQuote("5.403", {{"A7", ""}, {"M3", "5.102"}});
    change("FATURCTV", {7},
           {{"FLAG_CTV", QString(17, ' ') + "S " + withOrigin({}, Brought::Cfop, Origin::Register) + "SP"}});

    change("CONTACLI", {"C1"}, {{"CODFISCLI", ""}});
    EXPECT_TRUE(faultOfWaitingOrder(loaded(1)).contains("DE 5.403 PARA 5.102"));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    confirm();
    deliverQuoted("C1", "A7||10||");
    EXPECT_EQ(faultOfWaitingOrder(loaded(3)).toStdString(), "");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALSTRPED"), "5.102|0;5.102|0;5.102|0");
}

TEST_F(CorrectedOrder, ATypedKindOfOperationGoesToTheStateOfItsCustomer) {
    for (const char* cfop : {"5.911", "6.911"}) addCfop(cfop, {{"MATBASFFIS", "N"}});
    for (const char* main : {"5911", "5102"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", main);
            inItems([&] {
                keys("A7||1||M3||1");
                user.type("TXTCODFISPEM", "5911");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
    const auto correct = [&](const Work& work) {
        for (const int number : {1, 2})
            EXPECT_TRUE(alter(number, kHeader, [&] {
                work();
                user.press("BTNOK");
            }));
        return rows("FATURPED", "CODFISPED1") + ' ' + rows("FATURPEM", "CODFISPEM");
    };
    const char *here = "5.911;5.102 5.911;5.911;5.102;5.911", *there = "6.911;6.102 6.911;6.911;6.102;6.911";
    EXPECT_EQ(correct([&] { user.type("TXTCODCLIPED", "C2"); }), there);
    EXPECT_EQ(correct([&] { user.type("TXTCODCLIPED", "C1"); }), here);
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "PR"}, {"CIDADECLI", "CURITIBA"}});
    EXPECT_EQ(correct([] {}), there);
}

// Samples were charged to the salesman who got them in the end, and refused where they came home.
TEST_F(CorrectedOrder, WhatIsGivenInPlaceOfAProposedSaleIsGivenToWhoeverGetsIt) {
    for (const char* code : {"5.910", "6.910"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    using Step = std::tuple<const char*, const char*, const char*>;  // customer, typed main CFOP, what comes
    for (const auto& steps : {std::vector<Step>{{"C1", "5910", "5.910|0"},
                                                {"C3", "", "5.910|0"},
                                                {"C2", "", "6.910|0"},
                                                {"C1", "", "5.910|0"},
                                                {"C1", "5102", "5.102|1100"}},
                              {{"C2", "6910", "6.910|0"}, {"C1", "", "5.910|0"}},
                              {{"C2", "", "6.102|1100"}, {"C2", "6910", "6.910|0"}, {"C1", "", "5.910|0"}}}) {
        const int number = withItems([&] { keys("A7||10||"); }).campNUMEROPED;
        for (const auto& [customer, main, expected] : steps) {
            cfopOnceFor(customer, number, main);
            const TmanFATURPED order = loaded(number);
            EXPECT_EQ(order.campCODFISPED1 + "|" + QString::number(order.campVALLIQPED), expected)
                << customer << " " << main;
        }
    }
}

// Plates left without any taxes, as they had been added while a trading company had the order. Where
// they came first, all became bought goods after a school.
TEST_F(CorrectedOrder, WhatIsAddedForAWrongCustomerIsSoldAsTheRest) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "041"}});
    addCfop("5.101");
    for (const char* code : {"5.501", "5.102E"}) addCfop(code, {{"CSTICMFIS", "041"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "WRONG"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    for (const auto& [wrong, typed, ordered, added] :
         {std::tuple{"5.501", "5.102", "A7", "M3"}, {"5.102E", "5.101", "M3", "A7"}}) {
        change("CONTACLI", {"WRONG"}, {{"CODFISCLI", wrong}});
        TmanFATURPED order = goodsOrder({{ordered, 1}});
        order.campCODFISPED1 = typed;
        const int number = saved(order).campNUMEROPED;
        const auto haveAll = [&](const QString& cfop) {
            return rows("FATURPEM", "CODFISPEM").endsWith(cfop + ";" + cfop);
        };
        cfopOnceFor("WRONG", number);
        EXPECT_TRUE(alter(number, kHeader, [&, product = added] {
            typeItems(QString(product) + "||1||");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(haveAll(wrong));
        cfopOnceFor("C1", number);
        EXPECT_TRUE(haveAll(typed)) << rows("FATURPEM", "CODFISPEM").toStdString();
    }
}

// Openings of shops are sponsored out of what their quote has.
TEST_F(CorrectedOrder, WhatIsGivenOutOfAQuoteIsGivenToWhoeverGetsIt) {
    for (const char* code : {"5.910", "6.910"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    addQuote("5.102", {{"A7", ""}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODFISPED1", "5910");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    for (const auto& [customer, main] : {std::pair{"C3", "5.910|0"}, {"C2", "6.910|0"}, {"C1", "5.910|0"}}) {
        cfopOnceFor(customer);
        EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALLIQPED"), main);
    }
    // What is delivered by order of the buyer became a usual sale.
    addCfop("5.119");
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODFISPED1", "5119");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    cfopOnceFor("C3", 2);
    EXPECT_EQ(loaded(2).campCODFISPED1, "5.119");
}

// The return of a keg became an exit, and a free sample was charged.
TEST_F(CorrectedOrder, WhatIsLeftOfASaleIsWhatItHasBecomeForTheNextCustomerToo) {
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    for (const char* code : {"5.910", "6.910", "5.920", "6.920"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [code, operation, base] :
         {std::tuple{"1.921", "O", "N"}, {"2.921", "O", "N"}, {"1.202", "D", "-"}, {"2.202", "D", "-"}})
        addCfop(code, {{"OPERAFIS", operation},
                       {"MATBASFFIS", base},
                       {"CSTIPIFIS", "03"},
                       {"CSTPISFIS", "98"},
                       {"CSTFINFIS", "98"}});
    for (const auto& [typed, next] : {std::pair{"5920", "1921"}, {"5102", "1202"}, {"5102", "5910"}}) {
        const int number = withItems([&, own = typed] {
                               keys("A7||50||M3||1|");
                               user.type("TXTCODFISPEM", own);
                               user.press("BTNOKMAT");
                           }).campNUMEROPED;
        EXPECT_TRUE(alter(number, kHeader, [&, main = next] {
            removeItem("A7");
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        for (const auto& [customer, place] : {std::pair{"C3", 0}, {"C2", 1}, {"C1", 0}}) {
            cfopOnceFor(customer, number);
            const QString expected = QString::number(*next - '0' + place) + "." + QString(next).mid(1);
            EXPECT_EQ(loaded(number).campCODFISPED1, expected) << typed;
        }
    }
}

TEST_F(CorrectedOrder, AnOrderThatNobodyHasTypedGetsTheUsualCfopOfItsRightCustomer) {
    saved(goodsOrder());
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODFISPED1"), "C2|6.102");
}

TEST_F(CorrectedOrder, WhoIsTakenForAnotherOneAndBackAgainKeepsHisTermsButNotTheFormerOperation) {
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}});
    for (const char* typed : {"3X", "2X"}) {
        saved(goodsOrder());
        EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] {
            user.type("TXTCODTCPPED", typed);
            user.type("TXTCODCLIPED", "C3");
            user.type("TXTCODTCPPED", "1X");  // for the wrong one
            if (*typed == '2') user.type("TXTCODFISPED1", "5117");
            user.type("TXTCODCLIPED", "C1");
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPED", "CODTCPPED TOTPARCPED CODFISPED1 VALLIQPED"), "3X|3|5.102|1100;2X|2|5.117|0");
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        user.type("TXTCODFISPED1", "5102");
        user.type("TXTCODCLIPED", "C1");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).campCODFISPED1, "5.102");
}

TEST_F(CorrectedOrder, ASalesmanWhoIsPutBackHasTheCommissionOfTheStoredOrder) {
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 3}});
    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 1}});
    set(flg16EMPTEMVEN, "S");
    TmanFATURPED order = goodsOrder();
    order.campCODVENPED = "V1";
    order.campCOMIVENPED = 3;
    saved(order);
    change("FATURVEN", {"V1"}, {{"COMISVEN", 4}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        for (const auto& [salesman, commission] : {std::pair{"V2", "1,00"}, {"V1", "3,00"}}) {
            user.type("TXTCODVENPED", salesman);
            user.key(Qt::Key_Tab);
            EXPECT_EQ(user.text("TXTCOMIVENPED"), commission);
        }
        user.press("BTNOK");
    }));

    // But the next one has his own, also after a wrong quote or customer. So have other terms their means.
    change("FATURTCP", {"2X"}, {{"INFPAGTCP", "15"}});
    addQuote("5.102", {{"A7", ""}});
    for (const auto& [field, mistake, right] :
         {std::tuple{"TXTNUMCOTPED", "7", "0"}, {"TXTCODCLIPED", "C2", "C1"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            for (const auto& [name, text] : {std::pair{"TXTCODVENPED", "V2"}, {"TXTCODTCPPED", "2X"}})
                user.type(name, text);
            for (const char* text : {mistake, right}) {
                user.type(field, text);
                user.key(Qt::Key_Tab);
            }
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "CODVENPED COMIVENPED CODTCPPED INFPAGPED"), "V2|1|2X|15") << field;
        EXPECT_TRUE(alter(1, kHeader, [&] {
            for (const auto& [name, text] : {std::pair{"TXTCODVENPED", "V1"}, {"TXTCODTCPPED", "1X"}})
                user.type(name, text);
            user.press("BTNOK");
        }));
    }
}

// A part is replaced within its guarantee, which turns out to be over.
TEST_F(CorrectedOrder, WhatWasToLeaveWithoutPaymentIsPaidForOnceItIsSold) {
    addCfop("5.949", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    change("FATURTCP", {"1X"}, {{"INFPAGTCP", "17"}});
    withItems([&] { keys("A7||1||"); });
    const auto correct = [&](const char* cfop, const char* means) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.key(Qt::Key_Tab);
            if (means) user.choose("CMBMEIOPAGPED", means);
            user.press("BTNOK");
        }));
        return rows("FATURPED", "CODFISPED1 INFPAGPED VALLIQPED");
    };
    EXPECT_EQ(correct("5949", "90 - Sem Pagamento"), "5.949|90|0");
    EXPECT_EQ(correct("5102", nullptr), "5.102|17|110");
    EXPECT_EQ(correct("5102", "90 - Sem Pagamento"), "5.102|90|0");
    // That sale is paid elsewhere, also after a mistyped CFOP.
    EXPECT_TRUE(alter(1, kHeader, [&] {
        for (const char* cfop : {"5949", "5102"}) {
            user.type("TXTCODFISPED1", cfop);
            user.key(Qt::Key_Tab);
        }
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 INFPAGPED VALLIQPED"), "5.102|90|0");

    company.add("FATURTCP", {{"CODIGOTCP", "SP"}, {"TIPOTCP", "D"}, {"TOTPARCTCP", 1}, {"INFPAGTCP", "90"}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "1X"}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5949");
        user.type("TXTCODTCPPED", "SP");
        user.press("BTNOK");
    }));
    EXPECT_EQ(correct("5102", nullptr) + rows("FATURPED", "CODTCPPED"), "5.102|17|1101X");

    // Another one is bought beside the free one.
    EXPECT_EQ(correct("5949", "90 - Sem Pagamento"), "5.949|90|0");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("M3||1|");
            user.type("TXTCODFISPEM", "5102");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 INFPAGPED VALLIQPED"), "5.949|17|110");
}

TEST_F(CorrectedOrder, WhatAQuoteGivesWithoutPaymentIsPaidForOnceItIsSold) {
    addCfop("5.910", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    change("FATURTCP", {"1X"}, {{"INFPAGTCP", "17"}});
    addQuote("5.910", {{"A7", ""}, {"M3", "5.910"}});
    change("FATURCTV", {7}, {{"CODTCPCTV", "1X"}, {"INFPAGCTV", "90"}});
    // Where it is a sale that is paid elsewhere, its gift may leave first.
    for (const auto& [quoted, means] : {std::pair{"5.910", "17"}, {"5.102", "90"}}) {
        change("FATURCTV", {7}, {{"CODFISCTV", quoted}});
        deliverQuoted("C1", "M3||1||");
        EXPECT_EQ(DMFATURA.TBFATURPED.text("INFPAGPED"), "90");
        EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] {
            inItems([&] {
                keys("A7||1|");
                user.type("TXTCODFISPEM", "5102");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_EQ(DMFATURA.TBFATURPED.text("INFPAGPED"), means);
    }
}

TEST_F(CorrectedOrder, WhatWasLentWithoutPaymentIsPaidForOnceItsCustomerBuys) {
    for (const char* cfop : {"5.917", "6.917"}) addCfop(cfop, {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    change("FATURTCP", {"1X"}, {{"INFPAGTCP", "17"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.917"}});
    TmanFATURPED order = withItems([&] { keys("A7||1||"); });
    order.campMEIOPAGPED = "90";
    saved(order);
    change("CONTACLI", {"C1"}, {{"CODFISCLI", ""}, {"ESTADOCLI", "PR"}});
    confirm();
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 INFPAGPED VALLIQPED"), "6.102|17|110");
}

TEST_F(CorrectedOrder, AProductThatIsDeletedAndTypedAgainIsANewOne) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "02";
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 50;
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            EXPECT_FALSE(isEnabled("TXTCODTDEPEM"));
            user.answer("EXCLUSÃO", "Sim");
            user.press("BTNEXCLUSAOPRODUTO");
            keys("A7|");
            EXPECT_EQ(user.text("TXTCODTDEPEM"), "01");
            keys("|10|||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODTDEPEM QTDITEPEM VALDESCPEM"), "01|10|0");
}

TEST_F(CorrectedOrder, GoodsMoveStockAgainThatOnlyAWrongCfopHasKept) {
    for (const auto& [cfop, moves] : {std::pair{"5.907", 'N'}, {"5.906", 'I'}, {"5.905", 'I'}})
        addCfop(cfop, {{"FLAGTBFIS", QString(10, ' ') + moves}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5907");
        typeItems("A7||10||");
        user.press("BTNOK");
    }));
    const auto reservedUnder = [&](const char* cfop, const Work& work = [] {}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            work();
            user.press("BTNOK");
        }));
        return figure("ESTOQMAT", {"A7"}, "QTDEPED");
    };
    EXPECT_EQ(reservedUnder("5907"), 0);
    EXPECT_EQ(reservedUnder("5906"), -10);
    const auto leaveStockAlone = [&] {
        inItems([&] {
            keys("A7|");
            user.press("CHKMOVESTPEM");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
    };
    EXPECT_EQ(reservedUnder("5906", leaveStockAlone), 0);
    EXPECT_EQ(reservedUnder("5905"), 0);  // as it was told
}

// A new CFOP charges nothing until somebody says so: of 1100.00 only the hundred beside it were owed.
TEST_F(CorrectedOrder, GoodsMoveStockAndAreChargedOnceTheirCfopIsSaidTo) {
    const auto say = [](char moves, const char* charged) {
        change("LIVROFIS", {"5.102"}, {{"MATBASFFIS", charged}, {"FLAGTBFIS", QString(10, ' ') + moves}});
    };
    addCfop("5.405");
    say('N', "N");
    withItems([&] {
        keys("A7||10||M3||1|");
        user.type("TXTCODFISPEM", "5405");
        user.press("BTNOKMAT");
    });
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), 0);
    EXPECT_EQ(loaded(1).valueOfBilledGoods(), 100);
    say('M', "+");
    EXPECT_TRUE(
        faultOfWaitingOrder(loaded(1)).contains("COBRADO: DE N PARA S; SAI DO ESTOQUE: DE N PARA S."));
    confirm();
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEPED"), -10);
    EXPECT_EQ(loaded(1).valueOfBilledGoods(), 1100);
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)).toStdString(), "");
}

TEST_F(CorrectedOrder, GoodsForAConsumerAreForResaleAgainWhenAShopBuysThem) {
    set(flg19DESTMERINS, "I");
    const auto order = [&](const char* customer, const char* cfop) {
        user.type("TXTCODCLIPED", customer);
        user.type("TXTCODFISPED1", cfop);
    };
    // He pays no ICMS, or does and is known to buy for himself.
    for (const auto& [registration, flags] : {std::pair{"ISENTO", "N"}, {"1234567850", "S S"}}) {
        change("CONTACLI", {"C2"}, {{"INSCRCLI", registration}, {"FLAG_CLI", QString(15, ' ') + flags}});
        EXPECT_TRUE(include(kHeader, [&] {
            order("C2", "6102");
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_EQ(loaded(number).campINCICMPED, 1100);
        EXPECT_TRUE(alter(number, kHeader, [&] {
            order("C1", "5102");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campINCICMPED, 1000);  // without the IPI
    }
}

TEST_F(CorrectedOrder, WhatAWrongCustomerHasOfHisOwnGoesWithHim) {
    set(flg16EMPTEMVEN, "S");
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 3}});
    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 1}});
    company.add("CONTATCO", {{"CODIGOTCO", "BOL"}});
    company.add("CONTACCC", {{"CODIGOCCC", "CC1"}});
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC-1234"}, {"ESTPLACTRA", "PR"}});
    change("CONTACLI", {"C1"},
           {{"CODTCPCLI", "3X"}, {"CODVENCLI", "V1"}, {"CODCOMCLI", "BOL"}, {"CODCONTACL", "CC1"}});
    change("CONTACLI", {"C2"}, {{"CODTRACLI", "T2"}});
    const auto correct = [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6102");
        EXPECT_EQ(user.text("TXTCODVENPED"), "");
        user.type("TXTCODVENPED", "V2");
    };
    withItems([&] { keys("A7||1||"); });
    EXPECT_EQ(rows("FATURPED", "CODTCPPED CODVENPED CODTCOPED CODCCCPED"), "3X|V1|BOL|CC1");
    change("CONTACLI", {"C1"},
           {{"CODTCPCLI", "2X"}, {"CODVENCLI", "V2"}, {"CODCOMCLI", ""}, {"CODCONTACL", ""}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        correct();
        refused("BTNOK", "CONDIÇÃO DE PAGAMENTO", "TXTCODTCPPED");
        keys("1X");
        user.press("BTNOK");
    }));
    company.change("FATURINS", {{"CODTCPINS", "1X"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        keys("|");
        correct();
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODTCPPED CODVENPED COMIVENPED CODTCOPED CODCCCPED"), "1X|V2|1||;1X|V2|1||");
    EXPECT_EQ(rows("FATURPED", "CODTRANPED PLACAPED"), "T2|ABC-1234;T2|ABC-1234");
}

TEST_F(CorrectedOrder, WhoHasHadNoCarrierYetGetsTheLastOneUnlessHeFetchesTheGoods) {
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T2"}});
    for (const auto& [number, mode] : {std::pair{1, "1-Destinatário(FOB)"}, {2, "9-Sem Transporte"}}) {
        withItems([&] { keys("A7||1||"); });
        company.change("FATURINS", {{"CODTRANS", "T1"}});
        change("CONTACLI", {"C2"}, {{"CODTRACLI", ""}});
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.showTab("Volumes");
            user.choose("CMBCODFRETPED", mode);
            user.showTab("Geral");
            user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTRANPED"), "C2|T1;C2|");
}

// The office's last order had none, and new customers' quotes and orders were refused.
TEST_F(CorrectedOrder, TheLastCarrierIsProposedOnceSomebodyPaysTheFreight) {
    const auto choose = [&](const char* mode) {
        user.showTab("Volumes");
        user.choose("CMBCODFRETPED", mode);
    };
    withItems([&] { keys("A7||1||"); });
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||1||");
        choose("9-Sem Transporte");
        user.type("TXTCODTRANPED", "");
        user.press("BTNOK");
    }));
    change("CONTACLI", {"C2"}, {{"CODTRACLI", ""}});
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        choose("1-Destinatário(FOB)");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTRANPED"), "C1|T1;C2|T1");
}

// A forwarder had taken his last beams. Each order that went by the mill's lorry, or was fetched, was refused
// until somebody deleted him.
TEST_F(CorrectedOrder, NoForwarderIsProposedForALorryThatIsNotHis) {
    change("FATURTRA", {"T1"},
           {{"CGCTRANS", "60746948000112"}, {"PLACATRA", "ABC1234"}, {"ESTPLACTRA", "SP"}});
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T1"}});
    company.change("FATURINS", {{"CODTRANS", ""}});
    for (const QStringList& modes : {QStringList{"3-Próprio do Remetente"},
                                     {"4-Proprio do Destinatário"},
                                     {"3-Próprio do Remetente", "0-Remetente(CIF)"}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            typeItems("A7||1||");
            user.showTab("Volumes");
            for (const QString& mode : modes) {
                user.choose("CMBCODFRETPED", mode);
                user.type("TXTVALFREPED", "");
            }
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODTRANPED PLACAPED"), "|;|;T1|ABC1234");
    // He takes the goods after all, and not whoever had the last order. Nor does the customer's next one.
    company.add("FATURTRA", {{"CODTRANS", "T2"}});
    company.change("FATURINS", {{"CODTRANS", "T2"}});
    for (const char* last : {"T1", "T2"}) {
        change("CONTACLI", {"C1"}, {{"CODTRACLI", last}});
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.showTab("Volumes");
            for (const char* mode : {"3-Próprio do Remetente", "0-Remetente(CIF)"}) {
                user.choose("CMBCODFRETPED", mode);
                user.type("TXTVALFREPED", "");
            }
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(loaded(1).campCODTRANPED, "T1");
}

// It also fetches what was lent. Who sends that back himself has a lorry of his own.
TEST_F(CorrectedOrder, TheCompanysOwnLorryTakesTheGoodsToWhoeverGetsThem) {
    addCfop("1.909", {{"OPERAFIS", "O"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    company.add("FATURTRA", {{"CODTRANS", "T2"}, {"PLACATRA", "ABC1234"}, {"ESTPLACTRA", "SP"}});
    company.add("FATURTRA", {{"CODTRANS", "T3"}, {"PLACATRA", "DEF5678"}, {"ESTPLACTRA", "SP"}});
    change("CONTACLI", {"C1"}, {{"CODTRACLI", "T2"}});
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}});
    const char *ofSender = "3-Próprio do Remetente", *ofRecipient = "4-Proprio do Destinatário";
    for (const auto& [cfop, mode, lastCarrier, expected] : {std::tuple{"5102", ofSender, "", "T2|ABC1234"},
                                                            {"5102", ofSender, "T1", "T2|ABC1234"},
                                                            {"5102", ofSender, "T3", "T3|DEF5678"},
                                                            {"5102", ofRecipient, "", "|"},
                                                            {"1909", ofSender, "", "|"},
                                                            {"1909", ofRecipient, "", "T2|ABC1234"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||");
            user.showTab("Volumes");
            user.choose("CMBCODFRETPED", mode);
            user.press("BTNOK");
        }));
        change("CONTACLI", {"C2"}, {{"CODTRACLI", lastCarrier}});
        EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPED", "CODCLIPED CODTRANPED PLACAPED").endsWith(QString("C2|") + expected))
            << cfop << " " << mode << " " << lastCarrier;
    }
}

TEST_F(CorrectedOrder, WhatIsPutBackAfterAMistakeGoesWithItsCustomerAgain) {
    set(flg16EMPTEMVEN, "S");
    for (const auto& [salesman, customer, terms] : {std::tuple{"ANA", "C1", "1X"}, {"BIA", "C2", "3X"}}) {
        company.add("FATURVEN", {{"CODIGOVEN", salesman}, {"COMISVEN", 3}});
        change("CONTACLI", {customer}, {{"CODVENCLI", salesman}, {"CODTCPCLI", terms}});
    }
    addCfop("5.917");
    const auto put = [&](const char* terms, const char* salesman, const char* cfop) {
        user.type("TXTCODTCPPED", terms);
        user.type("TXTCODVENPED", salesman);
        user.type("TXTCODFISPED1", cfop);
    };
    for (const int number : {1, 2}) {
        withItems([&] { keys("A7||10||"); });
        EXPECT_TRUE(alter(number, kHeader, [&] {
            put("2X", "BIA", "5917");
            user.press("BTNOK");
        }));
        const bool isSavedBetween = number == 1;
        EXPECT_TRUE(alter(number, kHeader, [&] {
            put("1X", "ANA", "5102");
            if (!isSavedBetween) user.type("TXTCODCLIPED", "C2");
            user.press("BTNOK");
        }));
        if (isSavedBetween)
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", "C2");
                user.press("BTNOK");
            }));
    }
    EXPECT_EQ(rows("FATURPED", "CODTCPPED CODVENPED CODFISPED1"), "3X|BIA|6.102;3X|BIA|6.102");
}

// What was agreed on with C1 became the terms of his register, as C2 had been mistyped.
TEST_F(CorrectedOrder, WhatACustomerHasOfHisOwnGoesBeforeWhatWasTypedForOthersIntoANewOne) {
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}});
    include(kHeader, [&] {
        const auto termsFor = [&](const char* customer) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            return user.text("TXTCODTCPPED");
        };
        EXPECT_EQ(termsFor("C1") + termsFor("C2"), "3X1X");
        user.type("TXTCODTCPPED", "2X");
        EXPECT_EQ(termsFor("C1") + termsFor("C2") + termsFor("C1"), "3X2X3X");
        user.type("TXTCODTCPPED", "1X");
        EXPECT_EQ(termsFor("C2") + termsFor("C1"), "2X1X");
        user.type("TXTCODTCPPED", "3X");
        EXPECT_EQ(termsFor("C2"), "2X");
        user.type("TXTCODTCPPED", "1X");  // as was proposed: nothing is agreed on any more
        EXPECT_EQ(termsFor("C1") + termsFor("C2"), "3X1X");
        giveUp();
    });
}

// What was typed for a wrong customer is by chance what the right one has. His quote has three instalments.
TEST_F(CorrectedOrder, TermsThatWereTypedForAWrongCustomerAreNotTypedForOneWhoHasThemOfHisOwn) {
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "2X"}});
    addQuote("5.102", {{"A7", ""}});
    change("FATURCTV", {7}, {{"CODTCPCTV", "3X"}});
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        keys("|");
        user.type("TXTCODTCPPED", "2X");
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        keys("|");
        EXPECT_EQ(user.text("TXTCODTCPPED"), "3X");
        giveUp();
    });
}

TEST_F(CorrectedOrder, AnAgreedPriceHoldsForItsCustomerAlsoAfterAnotherWasTyped) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 33}});
    withItems([&] { keys("A7||10|90|M3||10|90|"); });
    const auto correct = [&](const char* customer, const char* cfop) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODMATPEM CUSDIGPEM");
    };
    for (const char* cfop : {"5.202", "6.202"}) addCfop(cfop, {{"OPERAFIS", "D"}});
    EXPECT_EQ(correct("C2", "6202"), "A7|90;M3|90");  // goods go back at the price of their sale
    EXPECT_EQ(correct("C1", "5202"), "A7|90;M3|90");
    EXPECT_EQ(correct("C2", "6102"), "A7|33;M3|90");
}

// 90 for C1, and 99 for him since the list has risen.
TEST_F(CorrectedOrder, ACustomersDiscountIsNotForOthersAlsoOnceTheListHasChanged) {
    for (const char* product : {"A7", "Z1"})
        company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", product}, {"PERCPRETPR", 10}});
    change("ESTOQMAT", {"Z1"}, {{"PRECOVEN", 0}});  // whose price is typed for everybody
    withItems([&] { keys("A7||10|M3||10|95|Z1||10|50|"); });
    for (const char* product : {"A7", "M3"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 110}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "6102");
        for (const auto& [customer, total] :
             {std::pair{"C2", "2.550,00"}, {"C1", "2.350,00"}, {"C2", "2.550,00"}}) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            EXPECT_EQ(user.text("LBLVALMATPED"), total);
        }
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSDIGPEM"), "A7|110;M3|95;Z1|50");
}

TEST_F(CorrectedOrder, AnOwnPriceIsNotForOthersAlsoOnceItsCustomerHasItNoMore) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 33}});
    withItems([&] { keys("A7||1|"); });
    ASSERT_TRUE(CONTATPR.seek({"C1", "A7"}) && removeRecord(CONTATPR.table));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "6102");
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "100");
}

TEST_F(CorrectedOrder, TheHistoryOfATitleNamesTheCustomerWhoOwesIt) {
    TmanFATURPED order = goodsOrder();
    order.KTBHISTCOMPED = {"MERCADO CENTRAL LTDA"};  // an earlier version has stored the proposal
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6102");
        user.press("BTNOK");
    }));
    EXPECT_EQ(countOfLines(loaded(1).KTBHISTCOMPED), 0);
}

TEST_F(CorrectedOrder, ProductsFollowItsHeaderAndKeepTheirValue) {
    // Under this CFOP totals are typed.
    addCfop("5.101", {{"CSTIPIFIS", "53"}, {"FLAGTBFIS", "      S"}});
    addCfop("5.949", {{"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    TmanFATURPED order = goodsOrder({{"A7", 10}, {"M3", 5}});
    order.campNUMPCOPED = "PC1";
    order.KTBPEDPRODUTOS[0].PEM_ITEMPCOPEM = 1;
    order.KTBPEDPRODUTOS[1].PEM_ITEMPCOPEM = 2;
    saved(order);
    const auto correct = [&](
                             const char* cfop, const char* purchase, const Work& work = [] {}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.showTab("outras Informações");
            user.type("TXTNUMPCOPED", purchase);
            work();
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODFISPEM CSTIPIPEM VALICMPEM NUMPCOPEM CUSDIGPEM VALITEPEM");
    };
    EXPECT_EQ(correct("5949", "PC1"), "5.949|50|0|PC1|100|1000;5.949|50|0|PC1|100|500");
    const auto leaveOneUnderTheFormer = [&] {
        inItems([&] {
            keys("M3|");
            user.type("TXTNUMPCOPEM", "PC1");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
    };
    EXPECT_EQ(correct("5101", "PC2", leaveOneUnderTheFormer),
              "5.101|53|180|PC2|1000|1000;5.101|53|90|PC1|500|500");
}

TEST_F(CorrectedOrder, AnOrderOfAFileKeepsItsPurchaseOrderWhenItsQuoteIsNamed) {
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 90}, {"CUSUNIPEM", 100}});
    TmanFATURPED order = goodsOrder();
    order.campORIGEMPED = "A";
    order.campNUMPCOPED = "4711";
    order.KTBPEDPRODUTOS[0].PEM_ITEMPCOPEM = 3;
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTNUMCOTPED", "9");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "NUMCOTPED NUMPCOPED") + ' ' + rows("FATURPEM", "NUMPCOPEM ITEMPCOPEM"),
              "9|4711 4711|3;|0");
}

TEST_F(CorrectedOrder, ProductsWithACfopOfTheirOwnFollowTheOthersToAnotherState) {
    for (const char* code : {"5.102LIVRO", "6.118LIVRO"}) addCfop(code, {{"CSTIPIFIS", "54"}});
    for (const char* code : {"6.118", "5.910", "6.910", "5.405", "6.404", "5.102A", "6.102A"}) addCfop(code);
    for (const char* code : {"Z2", "Z3"})
        company.add("ESTOQMAT",
                    {{"CODIGOMAT", code}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", "01"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}, {"Z2", 1}, {"Z3", 1}});
    order.KTBPEDPRODUTOS[4].PEM_CODFISPEM = "5.102A";  // there is no "6.118A"
    order.KTBPEDPRODUTOS[3].PEM_CODFISPEM = "5.405";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102LIVRO";
    order.KTBPEDPRODUTOS[2].PEM_CODFISPEM = "5.910";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6118");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM CSTIPIPEM"), "6.118|50;6.118LIVRO|54;6.910|50;6.404|50;6.102A|50");
}

// Of fish that are free of tax, a pump and food, only those are left that are taxed otherwise. A gift is one
// as a whole.
TEST_F(CorrectedOrder, AProductKeepsItsOwnCfopWhenTheMainOneBecomesThatOfOtherGoods) {
    for (const char* code : {"5.102A", "5.405", "5.405A"}) addCfop(code);
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    const std::pair<const char*, QString> cases[] = {
        {"5405", "5.405;5.102"}, {"5405A", "5.405A;5.102"}, {"5910", "5.910;5.910"}};
    for (int number = 1; const auto& [main, expected] : cases) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODFISPED1 = "5.102A";
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
        saved(order);
        EXPECT_TRUE(alter(number++, kHeader, [&] {
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM").right(expected.size()), expected);
    }
}

// The dyes of a copied sale were charged, though all of it was given away.
TEST_F(CorrectedOrder, GoodsUnderSubstitutionAreGivenAwayWithTheOthersAndSoldWithThemAgain) {
    for (const char* code : {"5.405", "6.404"}) addCfop(code);
    for (const char* code : {"5.910", "6.910", "5.912"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405";
    saved(order);
    const std::tuple<const char*, const char*, const char*> cases[] = {{"C1", "5910", "5.910;5.910"},
                                                                       {"C1", "5912", "5.912;5.912"},
                                                                       {"C1", "5102", "5.102;5.405"},
                                                                       {"C2", "6910", "6.910;6.910"},
                                                                       {"C2", "6102", "6.102;6.404"}};
    for (const auto& [customer, main, expected] : cases) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), expected);
    }
}

// So were a tool beside pads of 5.405, what a factory had made itself, and what has a variant of its own. What
// goes to a branch, and what is billed before it leaves, was charged as well.
TEST_F(CorrectedOrder, WhateverWasSoldUnderACodeOfItsOwnIsGivenAwayWithTheOthersAndSoldSoAgain) {
    for (const char* code : {"5.101", "5.102A", "5.403", "5.405"}) addCfop(code);
    for (const char* code : {"5.910", "5.910B"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* code : {"5.152", "5.409"}) addCfop(code, {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", "S N   N N N"}});
    const std::tuple<QString, QString, QString> cases[] = {
        {"5.102", "5.405", "5.152"},  {"5.102", "5.405", "5.117"},  {"5.102", "5.405", "5.922"},
        {"5.405", "5.102", "5.910"},  {"5.102", "5.101", "5.910"},  {"5.102", "5.403", "5.910"},
        {"5.102", "5.405", "5.910B"}, {"5.102A", "5.102", "5.910"}, {"5.102A", "5.102", "5.910B"}};
    for (int number = 1; const auto& [main, own, gift] : cases) {
        // A taxed drill beside exempt implants, and tyres whose ICMS was withheld.
        const QString given = main == "5.102A" ? "5.910" : gift == "5.152" ? "5.409" : gift;
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = own;
        saved(order);
        for (const QString& typed : {gift, main}) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODFISPED1", QString(typed).remove('.'));
                user.press("BTNOK");
            }));
            EXPECT_EQ(rows("FATURPEM", "CODFISPEM").split(';').mid(2 * number - 2),
                      QStringList({typed, typed == gift ? given : own}));
        }
        ++number;
    }
}

// Exempt bran beside taxed tools paid the ICMS once it was to be sold again, for gifts, transfers and what is billed in
// advance have no variant for it.
TEST_F(CorrectedOrder, AProductsVariantIsThereAgainAfterAnOperationThatHasNone) {
    for (const char* code : {"5.102A", "5.102B", "6.102A", "5.117A", "5.405", "6.404"}) addCfop(code);
    for (const char* code : {"5.910", "5.910B"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.152", {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}});
    addCfop("5.922", {{"OPERAFIS", "O"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    // "!": somebody says in between what the product is.
    const std::pair<const char*, const char*> cases[] = {
        {"5910 5102", "5.102 5.102A 5.405"},          {"5152 5910 5102", "5.102 5.102A 5.405"},
        {"5922 5117", "5.117 5.117A 5.117"},          {"5922 6102", "6.102 6.102A 6.404"},
        {"5910 5102B", "5.102B 5.102A 5.405"},        {"5910B 5102", "5.102 5.102A 5.405"},
        {"5910B 5102 5910", "5.910 5.910 5.910"},     {"5910 !5910B 5102", "5.102 5.102B 5.405"},
        {"5910 !5102 5910 5102", "5.102 5.102 5.405"}};
    for (const bool isCopied : {false, true})
        for (const auto& [mains, expected] : cases) {
            TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}});
            order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102A";
            order.KTBPEDPRODUTOS[2].PEM_CODFISPEM = "5.405";
            int number = saved(order).campNUMEROPED;
            for (const QString& typed : QString(mains).split(' ')) {
                if (isCopied) {
                    user.answer("Confirma Duplicação", "Sim");
                    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) &&
                                OrderEntry().FATURPED_DUPLICACAO(0));
                    number = DMFATURA.TBFATURPED.integer("NUMEROPED");
                }
                EXPECT_TRUE(alter(number, kHeader, [&] {
                    if (typed.startsWith('!'))
                        inItems([&] {
                            user.type("TXTCODMATPEM", "M3");
                            user.type("TXTCODFISPEM", typed.mid(1));
                            user.press("BTNOKMAT");
                            user.press("BTNSAIDA");
                        });
                    else {
                        if (typed.startsWith('6')) user.type("TXTCODCLIPED", "C2");
                        user.type("TXTCODFISPED1", typed);
                    }
                    user.press("BTNOK");
                }));
            }
            QStringList cfops;
            for (const auto& line : loaded(number).KTBPEDPRODUTOS) cfops << line.PEM_CODFISPEM;
            EXPECT_EQ(cfops.join(' '), expected) << mains << " " << isCopied;
        }
}

// The variant of the belts says that their tax was withheld, and so does 5.405.
TEST_F(CorrectedOrder, WhatWasGivenAwayUnderAVariantIsChargedOrComesBackWithTheRest) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("5.922", {{"OPERAFIS", "O"}});
    addCfop("1.949", {{"OPERAFIS", "O"},
                      {"MATBASFFIS", "N"},
                      {"CSTIPIFIS", "03"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    for (const QString code : {"5.910", "5.910A", "5.910B"})
        addCfop(code,
                {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", code == "5.910A" ? "060" : "000"}});
    for (int number = 1; const auto& [main, expected] : {std::pair{"5102", "5.102;5.405;5.102"},
                                                         {"5922", "5.922;5.922;5.922"},
                                                         {"1949", "1.949;1.949;1.949"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5910");
            inItems([&] {
                keys("A7||1||");
                for (const auto& [product, cfop] : {std::pair{"M3", "5910A"}, {"Z1", "5910B"}}) {
                    keys(QString(product) + "||1");
                    user.type("TXTCODFISPEM", cfop);
                    user.press("BTNOKMAT");
                }
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_TRUE(alter(number++, kHeader, [&] {
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith(expected)) << main;
    }
}

// Of a copied sale only the filters are left, that have failed and are exchanged.
TEST_F(CorrectedOrder, WhatIsLeftOfASaleIsGivenAwayAlsoWhenItHasACfopOfItsOwn) {
    addCfop("5.405");
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        removeItem("A7");
        user.type("TXTCODFISPED1", "5910");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.910");
}

// A repaired machine goes home with a belt that is sold. The usual main CFOP, 5.102, is of neither.
TEST_F(CorrectedOrder, WhatIsSoldBesideARepairStaysSoldWhenItsCfopBecomesTheMainOne) {
    addCfop("5.405");
    addCfop("5.916", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            for (const auto& [product, cfop] : {std::pair{"A7", "5916"}, {"M3", "5405"}}) {
                user.type("TXTCODMATPEM", product);
                user.type("TXTQTDITEPEM", "1");
                user.type("TXTCODFISPEM", cfop);
                user.press("BTNOKMAT");
            }
            user.press("BTNSAIDA");
        });
        user.answer("CFOP PRINCIPAL É DIFERENTE DE TODOS");
        user.press("BTNOK");
        user.type("TXTCODFISPED1", "5916");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.916;5.405");

    // Nor is it given away once the order was saved as a sale by mistake.
    for (const char* main : {"5405", "5916"})
        EXPECT_TRUE(alter(1, kHeader, [&, cfop = main] {
            user.type("TXTCODFISPED1", cfop);
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.916;5.405");
}

// A factory has delivered what it makes, and olive oil that it has bought, after both were billed. In the
// copy, a sale, the oil was given away. What was to be exported by another customer stayed free of ICMS. Oil
// sold beside work on the customer's own olives had the code of that. A code that the office doesn't use yet
// has no tax situations.
TEST_F(CorrectedOrder, WhatWasBoughtIsSoldBesideWhatWasMadeUnderEachOperation) {
    for (const char* code : {"5.101", "5.118", "5.119", "5.124"}) addCfop(code);
    company.add("ESTOQTRI", {{"CODIGOTRI", "041"}});
    for (const char* code : {"5.501", "5.502"}) addCfop(code, {{"CSTICMFIS", "041"}});
    addCfop("5.114", {{"CSTICMFIS", ""}});
    addCfop("5.113");
    for (const char* code : {"5.116", "5.117"}) addCfop(code, {{"MATBASFFIS", "N"}});
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODFISPED1 = "5.116";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.117";
    saved(order);
    for (const auto& [main, expected] : {std::pair{"5101", "5.101;5.102"},
                                         {"5118", "5.118;5.119"},
                                         {"5910", "5.910;5.910"},
                                         {"5501", "5.501;5.502"},
                                         {"5101", "5.101;5.102"},
                                         {"5116", "5.116;5.117"},
                                         {"5113", "5.113;5.102"},
                                         {"5124", "5.124;5.102"},
                                         {"5118", "5.118;5.119"},
                                         {"5101", "5.101;5.102"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), expected);
    }

    change("LIVROFIS", {"5.502"}, {{"CSTICMFIS", ""}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5501");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.501;5.501");

    // Of other oil, sold beside a delivery, the main one tells nothing.
    TmanFATURPED delivery = goodsOrder({{"A7", 1}, {"M3", 1}});
    delivery.campCODFISPED1 = "5.117";
    delivery.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    saved(delivery);
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODFISPED1", "5116");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith("5.116;5.102"));
}

// 12 % were typed for coffins that stand at an undertaker's, and stated again on the bill for those that he used.
TEST_F(CorrectedOrder, IcmsThatWasTypedForConsignedGoodsIsNotOwedAgainWhenTheyAreBilled) {
    addCfop("5.917", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "090"}});
    addCfop("5.113", {{"CSTICMFIS", "090"}});
    for (const int number : {1, 2, 3}) {
        TmanFATURPED order = goodsOrder({{"A7", 10}, {"M3", 1}});
        order.campCODFISPED1 = "5.917";
        auto& typed = order.KTBPEDPRODUTOS[0];
        typed.PEM_ISICMSINFORMADO = true;
        typed.PEM_INCICMPEM = 1000;
        typed.PEM_ALIQICMPEM_AliquotaPropria = 12;
        typed.PEM_VALICMPEM = 120;
        saved(order);
        if (number == 3) break;
        // The first code may be a slip.
        for (const auto& [codes, icms] : {std::pair{QStringList{"5113", "5917"}, 120}, {{"5113"}, 0}}) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                if (number == 1)
                    for (const QString& code : codes) user.type("TXTCODFISPED1", code);
                else
                    inItems([&] {
                        keys("A7|");
                        for (const QString& code : codes) user.type("TXTCODFISPEM", code);
                        user.press("BTNOKMAT");
                        keys("||");
                    });
                user.press("BTNOK");
            }));
            EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[0].PEM_VALICMPEM, icms);
        }
    }
    // What was typed is gone once the slip was confirmed.
    EXPECT_TRUE(alter(3, kHeader, [&] {
        inItems([&] {
            for (const char* code : {"5113", "5917"}) {
                keys("A7|");
                user.type("TXTCODFISPEM", code);
                user.press("BTNOKMAT");
            }
            keys("||");
        });
        user.answer("O ICMS DIGITADO ERA DE OUTRO CLIENTE, ESTADO OU CFOP");
        user.press("BTNOK");
    }));
}

// Cattle taxed by the state's list, and a contribution of 1.65 %, were saved as a present by mistake: 60.00
// more ICMS and 10.00 less PIS on 1,000.00, without a word.
TEST_F(CorrectedOrder, WhoSavesAWrongCfopReadsWhichTypedTaxesAreGoneOnceItIsRight) {
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "041"}});
    addCfop("5.910", {{"CSTICMFIS", "041"}, {"CSTPISFIS", "08"}, {"CSTFINFIS", "08"}, {"MATBASFFIS", "N"}});
    withItems([&] {
        keys("A7||10|");
        user.showTab("Cálculos");
        keys("1000|12|120|1000|1,65|16,5");
        user.press("BTNOKMAT");
    });
    for (const char* cfop : {"5910", "5102", "5102"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            if (rows("FATURPEM", "CODFISPEM") == "5.910")
                user.answer("O PIS, A COFINS OU O IPI DIGITADO ERA DE OUTRO");
            user.press("BTNOK");
        }));
}

// Half of the usual rate had been typed, 50.00.
TEST_F(CorrectedOrder, WhoSavesAWrongCfopReadsThatTheTypedIpiIsGoneOnceItIsRight) {
    znGERAL.KNFEmAMBIENTE = "H";
    addCfop("5.910", {{"CSTIPIFIS", "53"}, {"MATBASFFIS", "N"}});
    withItems([&] {
        keys("A7||10|");
        user.showTab("Cálculos");
        for (const auto& [field, value] :
             {std::pair{"TXTINCIPIPEM", "1000"}, {"TXTALIQIPIPEM", "5"}, {"TXTVALIPIPEM", "50"}})
            user.type(field, value);
        user.press("BTNOKMAT");
    });
    for (const char* cfop : {"5910", "5102"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            if (rows("FATURPEM", "CODFISPEM") == "5.910") user.answer("OU O IPI DIGITADO ERA DE OUTRO CFOP");
            user.press("BTNOK");
        }));
}

// Taxes had been typed for a sale that was a present after all. It comes back in a copy, with its own ones.
TEST_F(CorrectedOrder, NobodyReadsOfLostTaxesInAReturn) {
    addReturnCfop("1.910");
    issued(saved(goodsOrder()), 55);
    TmanFATURPED back = goodsOrder();
    back.KTBPEDPRODUTOS[0].hasLostTypedContributions = true;
    makeReturn(back, "1.910", 55);
    saved(back);
}

// The state's list had 3,000.00 for each ox. They were weighed later, and 221.00 of ICMS were missing. Once
// they had cost more, as by a slip, the list was forgotten: 360.00 for ten.
TEST_F(CorrectedOrder, IcmsByTheListOfAStateFollowsTheNumberAndThePriceOnlyWhileThatIsHigher) {
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    withItems([&] {
        keys("A7||17|2800");
        user.showTab("Cálculos");
        keys("51000|12|6120");
        user.press("BTNOKMAT");
    });
    for (const auto& [typed, taxes] : {std::pair{"A7|17|2700|", "51000|6120"},
                                       {"A7|18||", "54000|6480"},
                                       {"A7|10|3100|", "31000|3720"},
                                       {"A7|1,235|2700|", "3705|444.6"},
                                       {"A7|10||", "30000|3600"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&, items = typed] {
            typeItems(items);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), taxes);
    }

    // For this customer it doesn't hold after all.
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            user.showTab("Cálculos");
            keys("27000|12|3240");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        typeItems("A7|10|2600|");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), "26000|3120");
}

// The weight was computed from values in cents: 499.92.
TEST_F(CorrectedOrder, IcmsByTheListOfAStateStaysWithTheWeightWhenThePriceIsCorrected) {
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    withItems([&] {
        keys("A7||12,345|3,5");
        user.showTab("Cálculos");
        keys("500|12|60");
        user.press("BTNOKMAT");
    });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("A7|12,345|3,6|");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), "500|60");
}

// The customer uses these goods himself, and sells the others.
TEST_F(CorrectedOrder, IcmsThatWasTypedOnTheIpiTooFollowsThePrice) {
    withItems([&] {
        keys("A7||10|");
        user.showTab("Cálculos");
        keys("1100|18|198");
        user.press("BTNOKMAT");
    });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("A7|10|90|");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), "990|178.2");
}

// Among taxpayers the state wants 12 %, and the one rate in the table is that of consumers. Who ordered half of what
// was typed first owed 120.00 all the same, and so did a consumer, or a shop that has moved to another state.
TEST_F(CorrectedOrder, TypedTaxesFollowTheAmountOfTheirProductAndAreNotForCustomersWhoOweOthers) {
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    change("LIVROFIS", {"6.102"}, {{"CSTIPIFIS", "53"}, {"CSTPISFIS", "08"}});
    for (const auto& [code, registration, isTaxpayer] : {std::tuple{"C3", "1", 'S'}, {"C4", "ISENTO", 'N'}})
        company.add("CONTACLI", {{"CODIGOCLI", code},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", "SP"},
                                 {"INSCRCLI", registration},
                                 {"FLAG_CLI", QString(15, ' ') + isTaxpayer}});
    withItems([&] {
        keys("A7||10|");
        user.showTab("Cálculos");
        keys("1000|12|120|1000|1,65|16,5");
        user.press("BTNOKMAT");
        keys("A7|5||");
    });
    const auto taxes = [](int order) {
        return rows("FATURPEM", "INCICMPEM VALICMPEM INCPISCPEM VALPISCPEM").split(';')[order - 1];
    };
    EXPECT_EQ(taxes(1), "500|60|500|8.25");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            user.type("TXTCUSDIGPEM", "80");
            user.showTab("Outras informações");
            user.type("TXTVALDCOMPEM", "100");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.showTab("Volumes");
        user.type("TXTVALSEGPED", "50");
        user.press("BTNOK");
    }));
    EXPECT_EQ(taxes(1), "350|42|300|4.95");
    const char* const message =
        "O ICMS DIGITADO ERA DE OUTRO CLIENTE, ESTADO OU CFOP, E FOI CALCULADO DE NOVO: A7";
    const auto sellTo = [&](int order, const QStringList& customers, bool isTold = false) {
        EXPECT_TRUE(alter(order, kHeader, [&] {
            for (const QString& code : customers) user.type("TXTCODCLIPED", code);
            if (isTold) user.answer(message);
            user.press("BTNOK");
        }));
        return taxes(order);
    };
    EXPECT_EQ(sellTo(1, {"C4", "C3"}), "350|42|300|4.95");
    user.answer("Pedido selecionado", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(sellTo(1, {"C4"}, true), "350|63|300|4.95");
    change("CONTACLI", {"C3"}, {{"ESTADOCLI", "PR"}});
    change("LIVROEST", {"PR"}, {{"ALIQICM", 7}});
    EXPECT_EQ(sellTo(2, {}, true), "350|24.5|0|0");

    // What a maker had withheld is told to whoever buys, or shops get no note.
    addCfop("5.405", {{"CSTICMFIS", "060"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    TmanFATURPED order = goodsOrder();
    order.campCODFISPED1 = "5.405";
    auto& told = order.KTBPEDPRODUTOS[0];
    told.PEM_CSTICMPEM = "060";
    told.PEM_ISSTRINFORMADO = true;
    told.PEM_INCSTRPEM = 1300;
    told.PEM_VALSTRPEM = 54;
    order.campCODCLIPED = "C4";
    order.campDESTMERPED = "S";
    saved(order);
    sellTo(3, {"C1"});
    EXPECT_EQ(loaded(3).KTBPEDPRODUTOS[0].PEM_VALSTRPEM, 54);

    // The clerk had the wrong customer at first. An exempt one owes none.
    addCfop("5.102E", {{"CSTICMFIS", "040"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    for (const char* cfop : {"", "5.102E"}) {
        change("CONTACLI", {"C4"}, {{"CODFISCLI", cfop}});
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            inItems([&] {
                keys("A7||10|");
                user.showTab("Cálculos");
                keys("1000|12|120|");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.type("TXTCODCLIPED", "C4");
            if (*cfop == 0) user.answer(message);
            user.press("BTNOK");
        }));
    }
}

// A distributor owes another margin. His order went to a shop in another state by mistake, and when it was
// his again, the usual margin was withheld from him: 454.30 too much on 10,398.60.
TEST_F(CorrectedOrder, ATypedSubstitutionThatIsLostOnTheWayIsTold) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const auto& [customer, cfop] : {std::pair{"C1", "5.403"}, {"C2", "6.403"}}) {
        addCfop(cfop, {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
        change("CONTACLI", {customer}, {{"CODFISCLI", cfop}});
    }
    const auto typeOrder = [&] {
        withItems([&] {
            keys("A7||10|");
            user.showTab("Cálculos");
            user.type("TXTINCSTRPEM", "1200");
            user.type("TXTVALSTRPEM", "36");
            user.press("BTNOKMAT");
        });
    };
    typeOrder();
    const char* const message =
        "O ICMS DIGITADO ERA DE OUTRO CLIENTE, ESTADO OU CFOP, E FOI CALCULADO DE NOVO: A7";
    const auto sellTo = [&](const char* customer, bool isTold) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            if (isTold) user.answer(message);
            user.press("BTNOK");
        }));
    };
    sellTo("C2", true);
    EXPECT_NE(rows("FATURPEM", "VALSTRPEM"), "36");
    sellTo("C1", false);

    // Or by a wrong CFOP of the product.
    typeOrder();
    addCfop("5.405", {{"CSTICMFIS", "060"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    EXPECT_TRUE(alter(2, kHeader, [&] {
        inItems([&] {
            for (const char* cfop : {"5405", "5403"}) {
                keys("A7|");
                user.type("TXTCODFISPEM", cfop);
                user.press("BTNOKMAT");
            }
            keys("||");
        });
        user.answer(message);
        user.press("BTNOK");
    }));
}

// The other tabs come after the items.
TEST_F(CorrectedOrder, TypedIcmsIsOwedForAnInsuranceThatIsTypedAfterwards) {
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            keys("A7||10|");
            user.showTab("Cálculos");
            keys("1000|12|120");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.showTab("Volumes");
        user.type("TXTVALSEGPED", "50");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), "1050|126");
}

// 12 % were typed for somebody who uses the goods himself, as the next one does. He has no price yet, and goods
// for resale are proposed for him.
TEST_F(CorrectedOrder, TypedIcmsStaysForWhoGetsItsPriceAndDestinationAfterwards) {
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    change("CONTACLI", {"C1"}, {{"FLAG_CLI", QString(17, ' ') + "S"}});
    change("LIVROFIS", {"5.102"}, {{"CSTIPIFIS", "53"}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 100}});
    withItems([&] {
        keys("A7||10");
        user.showTab("Cálculos");
        keys("1000|12|120");
        user.press("BTNOKMAT");
    });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        user.focus("TXTCODFISPED1");
        EXPECT_EQ(user.text("RADDESTMERPED"), "Revenda");
        user.choose("RADDESTMERPED", "Consumidor Final");
        inItems([&] {
            keys("A7|");
            user.type("TXTCUSDIGPEM", "90");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCICMPEM VALICMPEM"), "900|108");
}

// A shop has its customers in common with the wholesaler, who withholds the ICMS for them, and a consumer has
// become a taxpayer. Their orders were refused.
TEST_F(CorrectedOrder, ACustomersCfopThatDoesntSuitHimOrTheOfficeIsntProposed) {
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102"));
    addCfop("6.403", {{"CSTICMFIS", ""}});
    addCfop("6.108");
    for (const char* own : {"6.403", "6.108"}) {
        change("CONTACLI", {"C2"}, {{"CODFISCLI", own}});
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "6.102;6.102");
}

// A shop had pulp alone, and wants buckets of açaí with it: 41.76 were withheld of nobody, without a word.
// So were 233.01 of steel that a factory sold beside its blocks.
TEST_F(CorrectedOrder, WhoAddsGoodsUnderSubstitutionToOthersIsToldThatItIsMissing) {
    for (const char* cfop : {"5.101", "5.103", "5.104"}) addCfop(cfop);
    for (const char* cfop : {"5.401", "5.403", "5.103S", "5.104S"}) addCfop(cfop, {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF",
                {{"CODIGOCLF", "02"}, {"NOMECLF", "POLPA"}, {"CODNCMCLF", "0811.90.00"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}, {"STRPERRED", 12}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.403"}});
    // Who has typed 5.102 for Z1 knows that nothing is to be withheld.
    // What the factory makes itself owes IPI, too, under the other code.
    const struct {
        QString first;
        const char *cfop, *advice = "";
    } cases[] = {{"M3", "5102", "Se ela é devida, informe em CFOP do produto: 5.403."},
                 {"M3", "5101",
                  "Se ela é devida, informe em CFOP do produto: 5.403, ou 5.401 se a empresa o fabrica."},
                 // A van sells some goods with it, too.
                 {"M3", "5104", "Se ela é devida, informe em CFOP do produto: 5.104S."},
                 {"M3", "5103", "Se ela é devida, informe em CFOP do produto: 5.103S."},
                 {"Z1", "5102"}};
    for (const auto& [first, cfop, advice] : cases) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems(first + "||10||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&] {
            typeItems("A7||10||");
            if (*advice) user.answer(QString("SEM SUBSTITUIÇÃO TRIBUTÁRIA: A7\n%1").arg(advice));
            user.press("BTNOK");
        }));
    }
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            user.type("TXTCODFISPEM", "5403");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM VALSTRPEM"),
              "A7|41.76;M3|0;A7|0;M3|0;A7|0;M3|0;A7|0;M3|0;A7|0;Z1|0");

    // Nor is it of a gift, if it isn't of what is sold with that. The remark on one doesn't hide the other.
    addCfop("5.910", {{"OPERAFIS", "O"}});
    addCfop("5.910T", {{"OPERAFIS", "O"}, {"CSTICMFIS", "010"}});
    const OpenTables opened(tablesOfOrderChanges());
    TmanFATURPED order = goodsOrder({{"A7", 10}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.910";
    EXPECT_EQ(warningOfMissingSubstitution(order), "");
    addProduct(order, "M3", 10);
    const QString remark =
        "SEM SUBSTITUIÇÃO TRIBUTÁRIA: %1\r\nSe ela é devida, informe em CFOP do produto: %2.";
    EXPECT_EQ(warningOfMissingSubstitution(order),
              remark.arg("A7", "5.403") + "\r\n" + remark.arg("Z1", "5.910T"));
}

// A builder has paid before, and one of his sites fetches only what has a letter: its copy was refused.
TEST_F(CorrectedOrder, GoodsWithALetterThatAreFetchedAloneMayGoToAnotherSite) {
    for (const char* cfop : {"5.101", "5.101I"}) addCfop(cfop);
    for (const char* cfop : {"5.116", "5.116I"}) addCfop(cfop, {{"MATBASFFIS", "N"}});
    company.add("CONTACLI", {{"CODIGOCLI", "SITE"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5101");
        inItems([&] {
            keys("A7||1||M3||1|");
            user.type("TXTCODFISPEM", "5101I");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(cfopOnceFor("C1", 1, "5116"), ".116I");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "SITE");
        inItems([&] {
            keys("A7|");
            user.answer("Confirma EXCLUSÃO", "Sim");
            user.press("BTNEXCLUSAOPRODUTO");
            keys("M3||2||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1") + ' ' + rows("FATURPEM", "CODFISPEM"), "5.116I 5.116I");
}

// For the next shop, sauce of 5.104A became 5.405, as if it hadn't been in the van.
TEST_F(CorrectedOrder, GoodsBoughtWithSubstitutionAreSoldToTheNextShopFromTheVanToo) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    for (const char* code : {"5.103", "5.104", "5.113", "5.114"}) addCfop(code);
    addCfop("5.922", {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    for (const char* code : {"5.104A", "5.114A", "5.117A", "5.405"}) addCfop(code, {{"CSTICMFIS", "060"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"INSCRCLI", "110042490114"},
                             {"FLAG_CLI", QString(15, ' ') + "S"}});
    withItems([&] {
        keys("A7||10||M3||10");
        user.type("TXTCODFISPEM", "5104A");
        user.press("BTNOKMAT");
    });
    for (const auto& [customer, main, expected] : {std::tuple{"C1", "5103", "5.104A"},
                                                   {"C3", "", "5.104A"},
                                                   {"C1", "5113", "5.114A"},
                                                   {"C1", "5922", "5.922"},
                                                   {"C1", "5102", "5.405"}}) {
        cfopOnceFor(customer, 1, main);
        EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[1].PEM_CODFISPEM, expected);
    }
}

// Croissants of 5.103S beside bread, on the route of a factory's van. The substitution was charged to the
// baker, too.
TEST_F(CorrectedOrder, WhatIsWithheldFromTheVanIsSoForShopsUnderSubstitutionAlone) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.101", "5.103", "5.103P"}) addCfop(code);
    for (const char* code : {"5.401", "5.103S"}) addCfop(code, {{"CSTICMFIS", "010"}});
    for (const char* shop : {"C3", "C4"})
        company.add("CONTACLI", {{"CODIGOCLI", shop},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", "SP"},
                                 {"INSCRCLI", "110042490114"},
                                 {"CODFISCLI", "5.401"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C3";
    order.campCODFISPED1 = "5.103P";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.103S";
    proposerOf(order.KTBPEDPRODUTOS[1], ProposedOfProduct::Cfop) = kTyped;
    saved(order);
    for (const auto& [customer, expected] :
         {std::pair{"C4", "5.103S"}, {"C1", "5.103"}, {"C3", "5.103S"}, {"C1", "5.103"}}) {
        cfopOnceFor(customer);
        EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[1].PEM_CODFISPEM, expected);
        EXPECT_EQ(loaded(1).campCODFISPED1, "5.103P");
    }

    // Next week the shop orders them by telephone, without the van.
    EXPECT_EQ(cfopOnceFor("C3"), ".103S");
    EXPECT_EQ(cfopOnceFor("C3", 1, "5101"), "5.401");

    // Without the bread their CFOP is the main one.
    order = goodsOrder({{"A7", 1}});
    order.campCODCLIPED = "C3";
    order.campCODFISPED1 = "5.103S";
    saved(order);
    for (const auto& [customer, expected] :
         {std::pair{"C4", "5.103S"}, {"C1", "5.103"}, {"C3", "5.103S"}, {"C1", "5.103"}}) {
        cfopOnceFor(customer, 2);
        EXPECT_EQ(loaded(2).campCODFISPED1, expected);
        EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_CODFISPEM, expected);
    }

    // Nobody has typed the variant for the bakery, which also orders by telephone in between.
    order = goodsOrder({{"A7", 1}});
    order.campCODFISPED1 = "5.103";
    saved(order);
    for (const auto& [customer, main, expected] : {std::tuple{"C3", "", "5.103S"},
                                                   {"C1", "5101", "5.101"},
                                                   {"C1", "5103", "5.103"},
                                                   {"C4", "", "5.103S"}}) {
        cfopOnceFor(customer, 3, main);
        EXPECT_EQ(loaded(3).campCODFISPED1, expected);
        EXPECT_EQ(loaded(3).cfopOf(loaded(3).KTBPEDPRODUTOS[0]), expected);
    }
}

// Soft drinks are bought with substitution. Sold from the van they have a variant for that, and left
// the stock of the works.
TEST_F(CorrectedOrder, WhatWasBoughtWithSubstitutionHasItsVariantInASaleFromTheVan) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.104");
    for (const char* code : {"5.405", "5.104A"}) addCfop(code, {{"CSTICMFIS", "060"}});
    addCfop("5.104AI", {{"CSTICMFIS", "160"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405";
    saved(order);
    cfopOnceFor("C1", 1, "5104");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.104;5.104A");
}

// A shop buys brushes that the factory makes, and locks that it has bought. These owe no IPI, and were
// refused.
TEST_F(CorrectedOrder, WhatOwesNoIpiIsSoldAsBoughtAlsoToWhoHasTheCfopOfOwnGoods) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "8301.40.00"}});
    for (const char* classification : {"01", "02"})
        company.add(
            "ESTOQRED",
            {{"CLASFISRED", classification}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    addCfop("6.101");
    addCfop("5.401", {{"CSTICMFIS", "010"}});
    for (const char* code : {"6.102", "5.102"}) change("LIVROFIS", {code}, {{"CSTIPIFIS", "53"}});
    addCfop("5.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.401"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.101";
    order.KTBPEDPRODUTOS[1].PEM_CSTIPIPEM = "53";
    saved(order);
    cfopOnceFor("C1");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "5.401;5.403");
}

// Nothing tells whether stationery that was first sold to another state was bought with substitution. What
// has no CEST wasn't.
TEST_F(CorrectedOrder, WhoTakesHomeWhatWasForAnotherStateIsAskedToCheckItsCfop) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.KTBPEDPRODUTOS[1].PEM_CODCESTPEM = "1900100";
    // Imported by the company itself.
    company.add("ESTOQTRI", {{"CODIGOTRI", "100"}});
    for (const char* code : {"5.102I", "6.102I"}) addCfop(code, {{"CSTICMFIS", "100"}});
    addProduct(order, "Z1", 1).PEM_CODFISPEM = "6.102I";
    order.KTBPEDPRODUTOS[2].PEM_CODCESTPEM = "1900100";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.answer("M3: DE 6.102 PARA 5.102\n");
        user.press("BTNOK");
    }));
    confirm();

    // Or his address was wrong, in an old order that is copied, too.
    order.campNUMEROPED = 2;
    saved(order);
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}});
    user.answer("Confirma Duplicação", "Sim");
    user.answer("M3: DE 6.102 PARA 5.102\n");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 2) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.answer("M3: DE 6.102 PARA 5.102\n");
        user.press("BTNOK");
    }));

    // Where all products are under it, it has to be the main one.
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "PR"}});
    order = goodsOrder({{"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1900100";
    const int number = saved(order).campNUMEROPED;
    EXPECT_TRUE(alter(number, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.answer("ou como CFOP principal");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(number, kHeader, [&] {
        user.type("TXTCODFISPED1", "5405");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[0].PEM_CODFISPEM, "5.405");

    // Or it was still a quote.
    addQuote("5.102", {{"A7", ""}, {"M3", ""}});
    for (const char* product : {"A7", "M3"})
        change("FATURPEM", {7, "C", product}, {{"CFODIGPEM", ";6.102;;S;C2;;PR"}});
    change("ESTOQMAT", {"M3"}, {{"CODCESTMAT", "1900100"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1||M3||1||");
        user.answer("M3: DE 6.102 PARA 5.102\n");
        user.press("BTNOK");
    }));

    // Who copies the first one each month is asked once.
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    for (const bool isAsked : {true, false}) {
        user.answer("Confirma Duplicação", "Sim");
        if (isAsked) user.answer("M3: DE 6.102 PARA 5.102\n");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(DMFATURA.TBFATURPED.last());
    }
}

// Iron was added to the copy of a builder's order before anybody saw that it was still his.
TEST_F(CorrectedOrder, WhatIsAddedForAWrongCustomerElsewhereIsAskedAboutWhenItComesHome) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    change("ESTOQMAT", {"M3"}, {{"CODCESTMAT", "1004400"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.102";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("M3||1||");
        user.type("TXTCODCLIPED", "C1");
        user.answer("M3: DE 6.102 PARA 5.102\n");
        user.press("BTNOK");
    }));
    confirm();
}

// Only the hardware of a quote was delivered, by a mistake to the neighbour, and the glass is added.
TEST_F(CorrectedOrder, WhatIsAddedToADeliveryOfWithheldGoodsIsSoldAsUsualAlsoToAnotherCustomer) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    addQuote("5.102", {{"A7", "5.102"}, {"M3", "5.405"}});
    deliverQuoted("C1", "M3||2||");
    cfopOnceFor("C3");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("Z1||1||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM").left(11), "5.405;5.102");
}

// Paint for a ship, for a prize, and beside a hammer that was forgotten at first.
TEST_F(CorrectedOrder, WhoeverGivesTheCfopOfWithheldGoodsAwayIsAskedToCheckIt) {
    for (const char* code : {"041", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("7.102", {{"CSTICMFIS", "041"}});
    for (const auto& [code, icms] : {std::pair{"5.910", "000"}, {"5.910A", "060"}, {"6.910", "000"}})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", icms}});
    company.add("LIVROEST", {{"ESTADO", "EX"}});
    company.add("CONTACLI", {{"CODIGOCLI", "SHIP"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "EX"},
                             {"DOCEXTECLI", "IMO 9"},
                             {"FLAG_CLI", QString(15, ' ') + "N"}});
    const QString advice = "\nSó o que foi comprado com substituição tributária sai aqui com ";
    for (const auto& [customer, main, next, question] :
         {std::tuple{"SHIP", "7.102", "", "M3: DE 7.102 PARA 5.102" + advice + "5.405,"},
          {"C2", "6.910", "", "M3: DE 6.910 PARA 5.910" + advice + "5.910A,"},
          {"C1", "5.405", "5102", "M3: DE 5.405 PARA 5.102" + advice + "5.405,"}}) {
        TmanFATURPED order = goodsOrder({{"M3", 1}});
        order.campCODCLIPED = customer;
        order.campCODFISPED1 = main;
        if (*main == '7') {
            order.campDESTMERPED = "S";
            order.campLOCEXTPED = "SANTOS";
            order.campESTEXTPED = "SP";
            order.campDATEXTPED = znGERAL.DATADIA;
        }
        order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1900100";
        const int number = saved(order).campNUMEROPED;
        EXPECT_TRUE(alter(number, kHeader, [&, code = QString(next)] {
            user.type("TXTCODCLIPED", "C1");
            if (!code.isEmpty()) user.type("TXTCODFISPED1", code);
            user.answer(question);
            user.press("BTNOK");
        }));
        cfopOnceFor("C1", number);  // asks no more
    }
}

// A bar buys beer alone, and a school is exempt.
TEST_F(CorrectedOrder, NobodyIsAskedToCheckTheCfopForAWrongCustomerNorForGoodsThatOweNoIcms) {
    for (const char* code : {"040", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("5.102E", {{"CSTICMFIS", "040"}});
    for (const auto& [code, cfop] : {std::pair{"BAR", "5.405"}, {"SCHOOL", "5.102E"}})
        company.add("CONTACLI", {{"CODIGOCLI", code},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", "SP"},
                                 {"CODFISCLI", cfop},
                                 {"INSCRCLI", "1"}});
    const auto orderOf = [](const char* customer, const char* cfop) {
        TmanFATURPED order = goodsOrder({{"M3", 1}});
        order.campCODCLIPED = customer;
        order.campCODFISPED1 = cfop;
        order.KTBPEDPRODUTOS[0].PEM_CODCESTPEM = "1900100";
        return saved(order).campNUMEROPED;
    };
    const int tools = orderOf("C1", "5.102"), beer = orderOf("BAR", "5.405");
    for (const char* customer : {"BAR", "C1"}) cfopOnceFor(customer, tools);

    // But whoever gets them afterwards is.
    const int books = orderOf("C2", "6.102"), pens = orderOf("SCHOOL", "5.102E"),
              paper = orderOf("C2", "6.102");
    cfopOnceFor("SCHOOL", books);
    cfopOnceFor("C2", beer);
    for (const auto& [number, usual, change] : {std::tuple{books, "5.102", "M3: DE 6.102 PARA 5.102"},
                                                {beer, "5.102", "M3: DE 5.405 PARA 5.102"},
                                                {pens, "5.102", "M3: DE 5.102E PARA 5.102"},
                                                {paper, "5.405", "M3: DE 6.102 PARA 5.405"}}) {
        EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, usual));
        EXPECT_TRUE(alter(number, kHeader, [&, text = change] {
            user.type("TXTCODCLIPED", "C1");
            user.answer(text);
            user.press("BTNOK");
        }));
    }
}

// Pallets of 400.00 were given away to who fetched what he had stored, and work beside his material.
TEST_F(CorrectedOrder, WhoSellsUnderTheCfopOfTheCustomersOwnGoodsIsToldThatAllWouldGoBack) {
    change("ESTOQTDE", {"02"}, {{"CODPOSTDE", "T"}});
    company.add(
        "ESTOQDEP",
        {{"CODMATDEP", "M3"}, {"CODTDEDEP", "02"}, {"CODPOSDEP", "T"}, {"CLIFORDEP", "C1"}, {"QTDEATU", 5}});
    for (const char* cfop : {"5.906", "5.921"}) addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    withItems([&] { keys("A7||4||"); });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5906");
        typeItems("M3||1||");
        user.answer("MAS SÃO DA EMPRESA: A7\n");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            user.type("TXTCODFISPEM", "5102");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM") + " " + rows("FATURPED", "VALLIQPED"), "5.102;5.906 440")
        << "with IPI";
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5906");
        inItems([&] {
            keys("M3||1||");
            keys("A7||4||");
            keys("Z1||1|");  // his crate, which is in no stock
            user.type("TXTCODFISPEM", "5921");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.answer("MAS SÃO DA EMPRESA: A7\n");
        user.press("BTNOK");
    }));
}

// Caps left without their ICMS for a bar that buys beer with substitution.
TEST_F(CorrectedOrder, TheMainCfopIsThatOfTheRestAfterAWrongCustomerWhoBoughtAllAlike) {
    for (const char* code : {"010", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    addCfop("5.401", {{"CSTICMFIS", "010"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"CODFISCLI", "5.401"},
                             {"INSCRCLI", "1"}});
    withItems([&] {
        keys("A7||8|");
        user.type("TXTCODFISPEM", "5405");
        user.press("BTNOKMAT");
        keys("M3||8||");
    });
    for (const char* customer : {"C2", "C3"}) cfopOnceFor(customer);
    EXPECT_EQ(rows("FATURPED", "CODFISPED1") + " " + rows("FATURPEM", "CODFISPEM"), "5.102 5.405;5.102");
}

// Screws were typed without substitution for a shop that has 5.403, nuts with it, and cables are under 5.405.
// The order was another one's, a gift and a copy in between.
TEST_F(CorrectedOrder, AWrongCustomerLeavesNoTraceWhateverTheOrderWasForHim) {
    for (const char* code : {"010", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    for (const char* state : {"SP", "PR"})
        company.add("ESTOQRED",
                    {{"CLASFISRED", "01"}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.403", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("6.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.403"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.403";
    order.KTBPEDPRODUTOS[2].PEM_CODFISPEM = "5.405";
    saved(order);
    const auto cfopsOf = [](int number) {
        QStringList cfops;
        for (const auto& line : loaded(number).KTBPEDPRODUTOS) cfops << line.PEM_CODFISPEM;
        return cfops.join(' ');
    };
    cfopOnceFor("C2");
    const QString ofOther = cfopsOf(1);
    for (const char* main : {"6910", "6102"}) cfopOnceFor("C2", 1, main);
    EXPECT_EQ(cfopsOf(1), ofOther);
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const int number : {1, 2}) {
        cfopOnceFor("C1", number);
        EXPECT_EQ(loaded(number).campCODFISPED1 + ": " + cfopsOf(number), "5.102: 5.102 5.403 5.405");
    }
}

// Brake pads of 5.405 and a tool of 5.102: beside the pads' return the tool was a purchase, and refused. So
// was a machine of "5.102M", which stayed a sale: that variant has no return of its own. Goods of 5.403 come
// back as those of 5.405 do, and aren't taken for these when they are sold again. Consigned goods were refused,
// too: they came in as the customer's. So were those that others had left with the company, and that it had
// sold. A lent machine was paid back where it had the main CFOP.
TEST_F(CorrectedOrder, EachProductOfACopiedSaleComesBackUnderTheReturnOfItsOwnCfop) {
    for (const char* code :
         {"5.103", "5.104", "5.115", "5.403", "5.405", "5.501", "5.502", "5.102M", "1.102", "1.403"})
        addCfop(code);
    for (const char* code : {"5.908", "5.908M", "5.917", "1.917"})
        addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* code : {"1.201", "1.202", "1.411", "1.503", "1.504", "1.909", "1.918"})
        addReturnCfop(code, {{"MATBASFFIS", "-"}});
    change("LIVROFIS", {"1.909"}, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [main, own, returned, expected] : {std::tuple{"5.405", "5.102", "1411", "1.411;1.202"},
                                                        {"5.102", "5.405", "1202", "1.202;1.411"},
                                                        {"5.103", "5.104", "1201", "1.201;1.202"},
                                                        {"5.405", "5.115", "1411", "1.411;1.202"},
                                                        {"5.501", "5.502", "1503", "1.503;1.504"},
                                                        {"5.102", "5.403", "1202", "1.202;1.411"},
                                                        {"5.102", "5.917", "1202", "1.202;1.918"},
                                                        {"5.102", "5.908M", "1202", "1.202;1.909"},
                                                        {"5.908", "5.102", "1202", "1.909;1.202"},
                                                        {"5.405", "5.102M", "1411", "1.411;1.202"}}) {
        TmanFATURPED sale = goodsOrder({{"A7", 1}, {"M3", 1}});
        sale.campCODFISPED1 = main;
        sale.KTBPEDPRODUTOS[1].PEM_CODFISPEM = own;
        const int number = issued(saved(sale), sale.campNUMEROPED).campNUMEROPED;
        user.answer("Pedido selecionado", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        // The first may be the wrong one, unless nothing was sold under the main one.
        for (const QString& code : {QString(main) == "5.908" ? returned : "1411", returned})
            EXPECT_TRUE(alter(number + 1, kHeader, [&] {
                for (const QString& cfop : {code, QString(main).remove('.'), code})
                    user.type("TXTCODFISPED1", cfop);
                user.showTab("Finalidade");
                user.choose("RADFINANFEPED", "4 - NFe de Devolução");
                user.type("TXTNFREFEPED", QString::number(number));
                user.type("TXTDTREFEPED", "05032026");
                user.press("BTNOK");
            }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM").right(11), expected);
        EXPECT_TRUE(alter(number + 1, kHeader, [&] {
            user.type("TXTCODFISPED1", QString(main).remove('.'));
            user.showTab("Finalidade");
            for (const char* reference : {"TXTNFREFEPED", "TXTDTREFEPED"}) user.type(reference, "");
            user.choose("RADFINANFEPED", "1 - NFe Normal");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith(QString(main) + ";" + own)) << own;
    }
}

// A part of the load was refused: the order had 2.202 as its main CFOP, and the product 2.204.
TEST_F(CorrectedOrder, WhatAFreeTradeZoneHasBoughtComesBackAsSuchWithACopyOfTheSale) {
    for (const char* code : {"6.109", "6.110"}) addCfop(code);
    for (const char* code : {"2.202", "2.203", "2.204"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"ALIQICM", 7}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"CIDADECLI", "MANAUS"},
                             {"ESTADOCLI", "AM"},
                             {"INSCRCLI", "1"},
                             {"CODFISCLI", "6.109"}});
    TmanFATURPED sale = goodsOrder({{"A7", 1}, {"M3", 5}});
    sale.campCODCLIPED = "C3";
    sale.campCODFISPED1 = "6.109";
    sale.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "6.110";
    issued(saved(sale), 1);
    user.answer("Pedido selecionado", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODFISPED1", "2202");
        user.showTab("Finalidade");
        user.choose("RADFINANFEPED", "4 - NFe de Devolução");
        user.type("TXTNFREFEPED", "1");
        user.type("TXTDTREFEPED", "05032026");
        removeItem("A7");
        typeItems("M3||2||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).campCODFISPED1, "2.204");
    EXPECT_TRUE(rows("FATURPEM", "CODFISPEM QTDITEPEM").endsWith(";2.204|2"));
}

// A bookshop mostly sells books, and types the note of a book and a bag last.
TEST_F(CorrectedOrder, AReturnTakesItsLettersFromTheNoteAlone) {
    for (const char* code : {"5.102E", "6.102E"}) addCfop(code);
    for (const char* code : {"1.202", "1.202E"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.102E") && ATUALIZA_CFOP_ARQUIVO(KCODFISPEDF, "6.102E"));
    TmanFATURPED sale = goodsOrder({{"A7", 1}, {"M3", 1}});
    sale.campCODFISPED1 = "5.102E";
    sale.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    issued(saved(sale), 1);
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        for (const char* item : {"A7||1||", "M3||1||"}) typeItems(item);
        user.type("TXTCODFISPED1", "1202");
        user.showTab("Finalidade");
        user.choose("RADFINANFEPED", "4 - NFe de Devolução");
        user.type("TXTNFREFEPED", "1");
        user.type("TXTDTREFEPED", "05032026");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith("1.202E;1.202"));
}

// A tap of 389.90 was lent at 18 %, and came back at 20 %: 7.80 more.
TEST_F(CorrectedOrder, WhatWasLentShownOrRepairedComesBackWithItsOwnTaxes) {
    for (const char* code : {"5.904", "5.908", "5.912", "5.916", "1.904", "1.909", "1.913", "1.915"}) {
        const bool isEntry = *code == '1';
        addCfop(code, {{"OPERAFIS", "O"},
                       {"MATBASFFIS", "N"},
                       {"CSTIPIFIS", isEntry ? "00" : "50"},
                       {"CSTPISFIS", isEntry ? "98" : "49"},
                       {"CSTFINFIS", isEntry ? "98" : "49"}});
    }
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"INSCRCLI", "110042490114"},
                             {"FLAG_CLI", QString(15, ' ') + "S"}});
    const auto setRates = [](double icms, double ipi) {
        change("ESTOQRED", {"01", "TD"}, {{"AICMPRORED", icms}});
        change("ESTOQCLF", {"01"}, {{"ALIIPICLF", ipi}});
    };
    const auto copied = [&](int number, const char* cfop, const char* customer = "C1") {
        user.answer("Pedido selecionado", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        const int copy = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(copy, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", QString(cfop).remove('.'));
            user.press("BTNOK");
        }));
        return loaded(copy);
    };
    const auto taxesOf = [](const TmanFATURPED& order) {
        return QString("%1 %2").arg(order.campVALICMPED).arg(order.VALIPIPED);
    };
    const QString former = "70.18 38.99", today = "77.98 58.49";
    for (const auto& [there, back] :
         {std::pair{"5.904", "1.904"}, {"5.908", "1.909"}, {"5.912", "1.913"}, {"1.915", "5.916"}}) {
        setRates(18, 10);
        TmanFATURPED sent = goodsOrder({});
        sent.campCODFISPED1 = there;
        addProduct(sent, "A7", 1, 389.9);
        sent = issued(saved(sent), sent.campNUMEROPED);
        EXPECT_EQ(taxesOf(sent), former) << there;
        setRates(20, 15);
        TmanFATURPED returned = copied(sent.campNUMEROPED, back);
        EXPECT_EQ(taxesOf(returned), former) << back;
        EXPECT_EQ(faultOfWaitingOrder(returned), "");
        EXPECT_TRUE(alter(returned.campNUMEROPED, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(taxesOf(loaded(returned.campNUMEROPED)), former) << back;
        // Whatever else is made of one of them is another operation.
        returned = issued(loaded(returned.campNUMEROPED), returned.campNUMEROPED);
        for (const int model : {sent.campNUMEROPED, returned.campNUMEROPED})
            EXPECT_EQ(taxesOf(copied(model, there)), today) << there;
        EXPECT_EQ(taxesOf(copied(returned.campNUMEROPED, back)), today) << "of another loan";
        EXPECT_EQ(taxesOf(copied(sent.campNUMEROPED, back, "C3")), today) << "of somebody else";
        change("FATURPED", {returned.campNUMEROPED}, {{"SITUAPED", "C"}});
        setRates(20, 0);
        EXPECT_EQ(taxesOf(copied(returned.campNUMEROPED, back)), former) << "in place of a cancelled one";
    }
}

// Ten fans were given to a shop beside those that it bought.
TEST_F(CorrectedOrder, WhatWasGivenBesideASaleComesBackWithItsOwnTaxes) {
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("1.910", {{"OPERAFIS", "O"},
                      {"MATBASFFIS", "N"},
                      {"CSTIPIFIS", "03"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    TmanFATURPED sale = goodsOrder({{"A7", 10}, {"M3", 1}});
    sale.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    issued(saved(sale), 1);
    change("ESTOQRED", {"01", "TD"}, {{"AICMPRORED", 20}});
    user.answer("Pedido selecionado", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        removeItem("M3");
        user.type("TXTCODFISPED1", "1910");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM ALIQICMPEM"), "5.910|18;5.102|18;1.910|18");
}

TEST_F(CorrectedOrder, WhatWasGivenBesideALoanComesBackWithItsOwnTaxes) {
    for (const char* code : {"5.908", "5.910", "1.909", "1.910"}) {
        const bool isEntry = *code == '1';
        addCfop(code, {{"OPERAFIS", "O"},
                       {"MATBASFFIS", "N"},
                       {"CSTIPIFIS", isEntry ? "03" : "53"},
                       {"CSTPISFIS", isEntry ? "98" : "49"},
                       {"CSTFINFIS", isEntry ? "98" : "49"}});
    }
    TmanFATURPED loan = goodsOrder({{"A7", 1}, {"M3", 1}});
    loan.campCODFISPED1 = "5.908";
    loan.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.910";
    issued(saved(loan), 1);
    change("ESTOQRED", {"01", "TD"}, {{"AICMPRORED", 20}});
    user.answer("Pedido selecionado", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    cfopOnceFor("C1", 2, "1909");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM ALIQICMPEM"), "5.908|18;5.910|18;1.909|18;1.910|18");
}

// A reseller's chains were typed as returned, but she had sold them. Their list price has risen since. The
// same goes for what is delivered of an earlier bill.
TEST_F(CorrectedOrder, GoodsThatDidNotComeBackAfterAllKeepThePriceWithWhichTheyWereLeftOrBilled) {
    for (const char* code : {"5.917", "5.922"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.114");
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    for (const char* code : {"1.918", "1.202"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    for (int note = 55; const auto& [first, back, next] :
                        {std::tuple{"5.917", "1.918", "5114"}, {"5.922", "1.202", "5117"}}) {
        change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 100}});
        TmanFATURPED left = goodsOrder({{"A7", 10}}), returned = goodsOrder({{"A7", 4}});
        left.campCODFISPED1 = first;
        issued(saved(left), note);
        makeReturn(returned, back, note++);
        const int number = saved(returned).campNUMEROPED;
        change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 130}});
        EXPECT_TRUE(alter(number, kHeader, [&, cfop = next] {
            user.type("TXTCODFISPED1", cfop);
            user.showTab("Finalidade");
            for (const char* reference : {"TXTNFREFEPED", "TXTDTREFEPED"}) user.type(reference, "");
            user.choose("RADFINANFEPED", "1 - NFe Normal");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campVALMATPED, 400) << next;
    }
}

// A return to the supplier is copied to have the goods repaired, and that of a customer to replace them. One
// of them was sold, for 110.00.
TEST_F(CorrectedOrder, WhatHasGoneOrComeBackIsNotSoldWhenItIsRepairedOrReplaced) {
    addCfop("5.405");
    for (const char* code : {"5.915", "5.949"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* code : {"5.202", "5.411", "1.202", "1.411"}) {
        const bool isEntry = *code == '1';
        addCfop(code, {{"OPERAFIS", "D"},
                       {"MATBASFFIS", isEntry ? "-" : "N"},
                       {"CSTIPIFIS", isEntry ? "03" : "53"},
                       {"CSTPISFIS", isEntry ? "98" : "49"},
                       {"CSTFINFIS", isEntry ? "98" : "49"}});
    }
    for (int number = 1; const auto& [main, own, next] :
                         {std::tuple{"5.202", "5.411", "5.915"}, {"1.202", "1.411", "5.949"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        makeReturn(order, main, 5);
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = own;
        saved(order);
        EXPECT_TRUE(alter(number++, kHeader, [&, cfop = next] {
            user.type("TXTCODFISPED1", QString(cfop).remove('.'));
            user.showTab("Finalidade");
            for (const char* reference : {"TXTNFREFEPED", "TXTDTREFEPED"}) user.type(reference, "");
            user.choose("RADFINANFEPED", "1 - NFe Normal");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith(QString(next) + ";" + next));
    }
}

// Without the registration the margin isn't adjusted to that state, and too little is withheld: 132.00.
TEST_F(CorrectedOrder, GoodsUnderSubstitutionGoToAnotherStateWithTheRegistrationThatTheCompanyHasThere) {
    addCfop("5.405", {{"CSTICMFIS", "060"}, {"CSTIPIFIS", "53"}});
    addCfop("6.404", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    for (const char* situation : {"010", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("INSCRICAODESUBSTITUTO", "PR", "9900012354");
    TmanFATURPED order = goodsOrder({{"M3", 1}, {"A7", 10}});
    auto& substituted = order.KTBPEDPRODUTOS[1];
    substituted.PEM_CODFISPEM = "5.405";
    substituted.PEM_CSTICMPEM = "060";
    substituted.PEM_ISSTRINFORMADO = true;  // what the maker had withheld, which nobody else owes
    substituted.PEM_INCSTRPEM = 1300;
    substituted.PEM_VALSTRPEM = 54;
    saved(order);
    company.add("ESTOQRED", {{"CLASFISRED", "01"}, {"ESTADORED", "MG"}, {"AICMINTRED", 18}});
    company.add("LIVROEST", {{"ESTADO", "MG"}, {"ALIQICM", 12}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "MG"}, {"INSCRCLI", "1"}});
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"C2", "9900012354|150.44", "6.404;6.102"},
        {"C3", "|0", "6.102;6.102"},  // where nothing is withheld of such goods
        {"C2", "9900012354|150.44", "6.404;6.102"},
        {"C1", "|0", "5.405;5.102"}};
    for (const auto& [customer, withheld, cfops] : cases) {
        EXPECT_TRUE(alter(1, kHeader, [&, code = customer] {
            user.type("TXTCODCLIPED", code);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "INSSUBTPED VALSTRPED"), withheld) << customer;
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), cfops) << customer;
    }
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C2"}, {"CODFISCTV", "6.102"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7},
                             {"TIPODOCPEM", "C"},
                             {"CODMATPEM", "A7"},
                             {"CODFISPEM", "6.404"},
                             {"QTDITEPEM", 10},
                             {"CUSUNIPEM", 100}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        typeItems("M3||1||A7||10||");
        user.type("TXTNUMCOTPED", "7");
        user.press("BTNOK");
    }));
    EXPECT_EQ(figure("FATURPED", {2}, "VALSTRPED"), 150.44);
}

// His orders could be neither altered nor copied.
TEST_F(CorrectedOrder, TheCompanysRegistrationElsewhereStaysThereWhenTheCustomerMovesOrNothingIsWithheld) {
    for (const char* cfop : {"5.401", "6.401"}) addCfop(cfop, {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    for (const char* cfop : {"5.101", "6.101"}) addCfop(cfop, {{"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("LIVROEST", {{"ESTADO", "RJ"}, {"NOMEEST", "RIO DE JANEIRO"}, {"ALIQICM", 12}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("INSCRICAODESUBSTITUTO", "PR", "9900012354");
    TmanFATURPED order = goodsOrder();
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.401";
    order.INSSUBTPED = "9900012354";
    for (auto& line : order.KTBPEDPRODUTOS) completeProduct(order, line);
    saved(order);
    const auto registrationOfCopy = [this](bool isWithheld = true) {
        user.answer("Confirma Duplicação", "Sim");
        if (!isWithheld) user.answer("SEM SUBSTITUIÇÃO TRIBUTÁRIA");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
        return DMFATURA.TBFATURPED.text("INSSUBTPED").toStdString();
    };
    for (const auto& [margin, registration] : {std::pair{0, ""}, {40, "9900012354"}}) {
        change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", margin}});
        EXPECT_EQ(registrationOfCopy(margin != 0), registration);
    }
    // What is left without them could be sold to nobody at home.
    order = loaded(1);
    addProduct(order, "M3", 1).PEM_CODFISPEM = "6.101";
    completeProduct(order, order.KTBPEDPRODUTOS.last());
    saved(order);
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A CÓPIA FICA SEM O QUE NÃO PODE SER VENDIDO AGORA.");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(DMFATURA.TBFATURPED.text("CODFISPED1") + DMFATURA.TBFATURPED.text("INSSUBTPED"), "6.101");
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "A"}});
    for (const auto& [state, registration] : {std::pair{"RJ", "78045612"}, {"SP", "110042490114"}}) {
        change("FATURPED", {1}, {{"INSSUBTPED", "9900012354"}});
        change("CONTACLI", {"C2"}, {{"ESTADOCLI", state}, {"INSCRCLI", registration}});
        EXPECT_EQ(registrationOfCopy(), "") << state;
        confirm();
        EXPECT_EQ(loaded(1).INSSUBTPED, "");
    }
}

// It was proposed there from then on, and stood on every note.
TEST_F(CorrectedOrder, TheRegistrationTypedForAShopElsewhereIsNotTakenForThatInTheNextOnesState) {
    addCfop("6.401", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    for (const auto& [shop, state] : {std::pair{"C3", "RN"}, {"C4", "PI"}}) {
        company.add("LIVROEST", {{"ESTADO", state}, {"ALIQICM", 12}});
        company.add("ESTOQRED",
                    {{"CLASFISRED", "01"}, {"ESTADORED", state}, {"AICMINTRED", 20}, {"STRPERRED", 40}});
        company.add("CONTACLI",
                    {{"CODIGOCLI", shop}, {"SITUATICLI", "A"}, {"ESTADOCLI", state}, {"INSCRCLI", "1"}});
    }
    for (const auto& [corrections, registration] :
         {std::pair{QStringList{"C4"}, ""}, {QStringList{"C4", "C3"}, "200005006"}}) {
        EXPECT_TRUE(include(kHeader, [&, shops = corrections] {
            user.type("TXTCODCLIPED", "C3");
            user.type("TXTCODFISPED1", "6401");
            typeItems("A7||10||");
            user.showTab("outras Informações");
            user.type("TXTINSSUBTPED", "200005006");
            user.showTab("Geral");
            for (const QString& shop : shops) user.type("TXTCODCLIPED", shop);
            user.press("BTNOK");
        }));
        EXPECT_EQ(DMFATURA.TBFATURPED.text("INSSUBTPED"), registration);
    }
}

// Totals are typed for customers elsewhere, and prices at home: 1000.00 became 100.00, and 100.00 became
// 1000.00.
TEST_F(CorrectedOrder, ACopyCostsAsMuchAlsoWhenTheCustomerHasMoved) {
    change("LIVROFIS", {"6.102"}, {{"FLAGTBFIS", "      S"}});
    saved(goodsOrder({{"A7", 10}}));
    for (const auto& [state, cfop] : {std::pair{"PR", "6.102"}, {"SP", "5.102"}}) {
        const bool isHome = state == QString("SP");
        change("CONTACLI", {"C1"},
               {{"CIDADECLI", isHome ? "SÃO PAULO" : "CURITIBA"},
                {"ESTADOCLI", state},
                {"INSCRCLI", isHome ? "110042490114" : "1234567850"}});
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_EQ(DMFATURA.TBFATURPED.text("CODFISPED1"), cfop);
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALMATPED"), 1000);
    }
}

TEST_F(CorrectedOrder, ProductsWithACfopOfTheirOwnFollowWhatTheCustomerIs) {
    for (const char* code : {"5.405", "5.405A", "6.404", "6.404A", "6.108", "6.108A"}) addCfop(code);
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    for (int number = 0; const auto& [main, own, toConsumer, toShop] :
                         {std::tuple{"5.405", "5.102", "6.108 6.108", "6.404 6.102"},
                          {"5.405", "5.405A", "6.108 6.108A", "6.404 6.404A"},
                          {"5.102", "5.405", "6.108 6.108", "6.102 6.404"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = own;
        saved(order);
        ++number;
        const auto cfopsFor = [&](const char* customer) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", customer);
                user.press("BTNOK");
            }));
            const auto lines = loaded(number).KTBPEDPRODUTOS;
            return lines[0].PEM_CODFISPEM + " " + lines[1].PEM_CODFISPEM;
        };
        EXPECT_EQ(cfopsFor("C2"), toConsumer) << "both owe ICMS there";
        EXPECT_EQ(cfopsFor("C1"), QString(main) + " " + own) << "which was paid already";
        EXPECT_EQ(loaded(number).campCODFISPED1, main);
        EXPECT_EQ(cfopsFor("C2"), toConsumer);
        change("CONTACLI", {"C1"},
               {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}, {"INSCRCLI", "1234567850"}});
        EXPECT_EQ(cfopsFor("C1"), toShop);
        EXPECT_EQ(cfopsFor("C2"), toConsumer) << "though a shop there would have bought them first";
        change("CONTACLI", {"C1"},
               {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    }
}

// An order with used goods, whose base is reduced, was refused in another state.
TEST_F(CorrectedOrder, AVariantForConsumersElsewhereNeedsNoneForShops) {
    for (const char* code : {"5.405", "6.404", "6.108", "5.102R", "6.108R"}) addCfop(code);
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    for (int number = 0; const auto& [main, elsewhere] :
                         {std::pair{"5.405", "6.108"}, {"5.102", "6.108"}, {"5.102R", "6.108R"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102R";
        saved(order);
        ++number;
        for (const auto& [customer, cfop, variant] :
             {std::tuple{"C2", elsewhere, "6.108R"}, {"C1", main, "5.102R"}}) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", customer);
                user.press("BTNOK");
            }));
            order = loaded(number);
            EXPECT_EQ(order.campCODFISPED1, cfop) << main;
            EXPECT_EQ(order.cfopOf(order.KTBPEDPRODUTOS[1]), variant) << main;
        }
    }
}

// A bar at home was to buy wine, an imported one, and brandy and glasses whose ICMS was withheld earlier. The right
// customer is a shop in a state where the company withholds it, but for the glasses.
TEST_F(CorrectedOrder, GoodsWithAMarginAreUnderSubstitutionWithTheOthersWhereverTheyWereSoldBefore) {
    for (const char* code : {"5.405", "6.404", "5.102I", "6.102I"}) addCfop(code);
    for (const char* code : {"6.401", "6.403", "6.403I"}) addCfop(code, {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "7013.37.00"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const auto& [classification, margin] : {std::pair{"02", 0}, {"03", 40}})
        company.add(
            "ESTOQRED",
            {{"CLASFISRED", classification}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}, {"STRPERRED", margin}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "03"}, {"CODNCMCLF", "2204.21.00"}, {"ALIIPICLF", 10}});
    change("ESTOQMAT", {"A7"}, {{"CLASFISMAT", "03"}});
    company.add("ESTOQMAT",
                {{"CODIGOMAT", "Z2"}, {"SITUATIMAT", "A"}, {"CODUNIMAT", "UN"}, {"CLASFISMAT", "02"}});
    company.add("LIVROEST", {{"ESTADO", "MG"}, {"ALIQICM", 12}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "MG"}, {"INSCRCLI", "1"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}, {"Z1", 1}, {"Z2", 1}});
    const QStringList own{"5.102", "5.405", "5.102I", "5.405"};
    for (int i = 1; i < 4; ++i) order.KTBPEDPRODUTOS[i].PEM_CODFISPEM = own[i];
    saved(order);
    const std::tuple<const char*, const char*, QString> cases[] = {
        {"C2", "6401", "6.401;6.403;6.403I;6.404"},
        {"C2", "6403", "6.403;6.403;6.403I;6.404"},
        {"C2", "6102", "6.102;6.404;6.102I;6.404"},
        {"C2", "6403", "6.403;6.403;6.403I;6.404"},
        {"C1", "5102", "5.102;5.405;5.102I;5.405"},
        {"C3", "6403", "6.403;6.404;6.102I;6.404"},  // only the wine has a margin there
        {"C2", "6403", "6.403;6.403;6.403I;6.404"}};
    for (const auto& [customer, main, expected] : cases) {
        EXPECT_TRUE(alter(1, kHeader, [&, code = customer, cfop = main] {
            user.type("TXTCODCLIPED", code);
            user.type("TXTCODFISPED1", cfop);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), expected);
    }

    // The shop's own order has brandy whose ICMS was withheld for that state: the clerk has typed so.
    TmanFATURPED next = goodsOrder({{"M3", 1}, {"A7", 1}});
    next.campCODCLIPED = "C2";
    next.campCODFISPED1 = "6.102";
    next.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "6.404";
    saved(next);
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODFISPED1", "6403");
        user.press("BTNOK");
    }));
    EXPECT_THAT(rows("FATURPEM", "NUMPEDPEM CODMATPEM CODFISPEM").split(';'),
                testing::IsSupersetOf({"2|M3|6.403", "2|A7|6.404"}));

    // Beside repaired goods that go back, only the shop's own code tells that its state wants it.
    for (const char* code : {"5.916", "6.916"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    TmanFATURPED repair = goodsOrder({{"M3", 1}, {"A7", 1}});
    repair.campCODFISPED1 = "5.916";
    repair.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102";
    saved(repair);
    EXPECT_TRUE(alter(3, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_THAT(rows("FATURPEM", "NUMPEDPEM CODMATPEM CODFISPEM").split(';'),
                testing::IsSupersetOf({"3|M3|6.916", "3|A7|6.403"}));
}

// All of the order was brandy, and the shop's register has 6.403.
TEST_F(CorrectedOrder, WhatWasWithheldEarlierIsWithheldForACustomerWhoHasThatOfHisOwn) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.405", "6.404"}) addCfop(code);
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.campCODFISPED1 = "5.405";
    saved(order);
    for (const auto& [customer, cfop] : {std::pair{"C2", "6.403"}, {"C1", "5.405"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&, code = customer] {
            user.type("TXTCODCLIPED", code);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), cfop);
    }
}

// Panels have a margin in SP and PR, boards nowhere, and breakers were bought with substitution. Whoever
// had the order before: each customer gets it as it would be typed for him.
TEST_F(CorrectedOrder, AnOrderThatPassesToAnotherIsAsIfItHadBeenTypedForHim) {
    for (const char* code : {"010", "040", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "8537.10.90"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    for (const char* state : {"SP", "PR"})
        company.add("ESTOQRED",
                    {{"CLASFISRED", "01"}, {"ESTADORED", state}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    for (const char* code : {"5.101", "5.101S", "6.101", "6.107", "6.108"}) addCfop(code);
    for (const char* code : {"5.401", "5.403", "6.401", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    for (const char* code : {"5.101P", "6.109", "6.110"}) addCfop(code, {{"CSTICMFIS", "040"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"ALIQICM", 12}});
    const auto addCustomer = [&](const char* code, const char* state, const char* city, const char* own,
                                 bool isTaxpayer = true) {
        company.add("CONTACLI", {{"CODIGOCLI", code},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", state},
                                 {"CIDADECLI", city},
                                 {"CODFISCLI", own},
                                 {"INSCRCLI", isTaxpayer ? "1" : "ISENTO"},
                                 {"FLAG_CLI", QString(15, ' ') + (isTaxpayer ? "S" : "N")}});
    };
    addCustomer("SHOP", "SP", "SÃO PAULO", "5.401");
    addCustomer("TOWN", "SP", "SÃO PAULO", "5.101P", false);
    addCustomer("SHOP-PR", "PR", "CURITIBA", "6.401");
    addCustomer("HOME-PR", "PR", "CURITIBA", "", false);
    addCustomer("MANAUS", "AM", "MANAUS", "6.110");
    addCustomer("NO-IPI", "SP", "SÃO PAULO", "5.101S");
    const std::pair<const char*, std::array<const char*, 3>> customers[] = {
        {"C1", {"5.101", "5.101", "5.405"}},      {"SHOP", {"5.401", "5.101", "5.405"}},
        {"TOWN", {"5.101P", "5.101P", "5.405"}},  {"SHOP-PR", {"6.401", "6.101", "6.403"}},
        {"HOME-PR", {"6.107", "6.107", "6.108"}}, {"MANAUS", {"6.109", "6.109", "6.110"}},
        {"NO-IPI", {"5.101S", "5.101S", "5.405"}}};
    constexpr const char* kGoods[] = {"A7", "M3", "Z1"};
    int number = 0;
    for (const auto& [main, goods] :
         {std::pair<int, QList<int>>{0, {0}}, {1, {1}}, {2, {2}}, {1, {0, 1, 2}}, {2, {1, 2}}}) {
        TmanFATURPED order = goodsOrder({});
        order.campCODFISPED1 = customers[0].second[main];
        for (const int each : goods)
            addProduct(order, kGoods[each], 1).PEM_CODFISPEM = customers[0].second[each];
        saved(order);
        ++number;
        for (const int next : {1, 2, 3, 4, 5, 6, 0, 6, 5, 4, 3, 2, 1, 0, 3, 1, 4, 2, 5, 1, 6, 3}) {
            const auto& [customer, cfops] = customers[next];
            const std::string former = loaded(number).campCODCLIPED.toStdString();
            cfopOnceFor(customer, number);
            QStringList expected, actual;
            for (const int each : goods) expected << cfops[each];
            const TmanFATURPED passed = loaded(number);
            for (const auto& line : passed.KTBPEDPRODUTOS) actual << passed.cfopOf(line);
            EXPECT_EQ(actual, expected) << customer << " after " << former;
        }
    }

    // The office mostly sells what it has bought, and nobody has typed 5.401.
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.campCODCLIPED = "SHOP";
    order.campCODFISPED1 = "5.401";
    order.campORIGENSPED = withOrigin({}, Brought::Cfop, Origin::Register);
    saved(order);
    EXPECT_EQ(cfopOnceFor("C1", ++number), "5.101");

    // The panel is taken out. What is left has its own CFOP as the main one, and still for that shop alone.
    order = goodsOrder({{"A7", 1}, {"Z1", 1}});
    order.campCODCLIPED = "SHOP-PR";
    order.campCODFISPED1 = "6.401";
    order.campORIGENSPED = withOrigin({}, Brought::Cfop, Origin::Register);
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "6.403";
    saved(order);
    EXPECT_TRUE(alter(++number, kHeader, [&] {
        removeItem("A7");
        user.type("TXTCODFISPED1", "6403");
        user.press("BTNOK");
    }));
    EXPECT_EQ(cfopOnceFor("C2", number), "6.102");

    // Imported breakers aren't exempt in free zones.
    addCfop("5.405I", {{"CSTICMFIS", "060"}});
    addCfop("6.102I");
    order = goodsOrder({{"A7", 1}, {"Z1", 1}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405I";
    proposerOf(order.KTBPEDPRODUTOS[1], ProposedOfProduct::Cfop) = kTyped;
    saved(order);
    cfopOnceFor("MANAUS", ++number);
    EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "6.102I");
}

// Hoes are exempt, and neither they nor the hammers have a margin there.
TEST_F(CorrectedOrder, WhatIsTaxedStaysSoBesideExemptGoodsWhereNothingHasAMargin) {
    for (const char* code : {"010", "040"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    for (const char* code : {"5.102E", "6.102E"}) addCfop(code, {{"CSTICMFIS", "040"}});
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.102E";
    saved(order);
    cfopOnceFor("C2");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1") + ' ' + rows("FATURPEM", "CODFISPEM"), "6.102 6.102E;6.102");

    // What was added to the shop's next order was exempt, too, once that had been opened.
    order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.403";
    order.campORIGENSPED = withOrigin({}, Brought::Cfop, Origin::Register);
    order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "6.102E";
    saved(order);
    user.answer("SEM SUBSTITUIÇÃO TRIBUTÁRIA");
    for (int time = 0; time < 2; ++time) {
        cfopOnceFor("C2", 2);
        EXPECT_EQ(loaded(2).campCODFISPED1, "6.102");
    }
}

// Heaters bear no substitution at home, so a shop that has 5.401 bought them under 5.101. In the next one's
// state they do, and motors nowhere.
TEST_F(CorrectedOrder, WhatWasSoldWithoutSubstitutionForLackOfAMarginIsSoldWithItWhereThereIsOne) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "02"}, {"CODNCMCLF", "8501.40.19"}, {"ALIIPICLF", 10}});
    company.add("ESTOQRED", {{"CLASFISRED", "02"}, {"ESTADORED", "TD"}, {"AICMINTRED", 18}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "02"}});
    for (const char* code : {"5.101", "6.101"}) addCfop(code);
    for (const char* code : {"5.401", "6.401"}) addCfop(code, {{"CSTICMFIS", "010"}});
    for (const auto& [customer, own] : {std::pair{"C1", "5.401"}, {"C2", "6.401"}})
        change("CONTACLI", {customer}, {{"CODFISCLI", own}});
    int number = 0;
    for (const auto& [products, expected] :
         {std::pair{QStringList{"A7"}, "6.401"}, {{"M3"}, "6.101"}, {{"A7", "M3"}, "6.401;6.101"}}) {
        TmanFATURPED order = goodsOrder({});
        order.campCODFISPED1 = "5.101";
        for (const QString& product : products) addProduct(order, product, 1);
        saved(order);
        cfopOnceFor("C2", ++number);
        QStringList cfops;
        for (const auto& line : loaded(number).KTBPEDPRODUTOS) cfops << line.PEM_CODFISPEM;
        EXPECT_EQ(cfops.join(';'), expected);
    }

    // So it is where a quote for the one is paid by the other, and where a shop has moved there.
    addQuote("5.101", {{"A7", ""}});
    change("FATURCTV", {7}, {{"FLAG_CTV", QString(17, ' ') + "S " + QString(6, ' ') + "SP"}});
    deliverQuoted("C2", "A7||10||");
    EXPECT_EQ(loaded(4).campCODFISPED1, "6.401");
    TmanFATURPED order = goodsOrder();
    order.campCODFISPED1 = "5.101";
    saved(order);
    change("CONTACLI", {"C1"}, {{"ESTADOCLI", "PR"}});
    EXPECT_TRUE(alter(5, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(5).campCODFISPED1, "6.401");
}

// Farms are exempt for what is for cattle, and pay the ICMS of a collar.
TEST_F(CorrectedOrder, WhatIsExemptForOneFarmIsSoForTheNextBesideTaxedGoods) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    addCfop("5.102E", {{"CSTICMFIS", "040"}});
    for (const char* farm : {"C3", "C4"})
        company.add("CONTACLI", {{"CODIGOCLI", farm},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", "SP"},
                                 {"INSCRCLI", "110042490114"},
                                 {"CODFISCLI", "5.102E"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C3";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.102E";
    saved(order);
    for (const auto& [customer, cfop] : {std::pair{"C4", "5.102E"}, {"C1", "5.102"}}) {
        cfopOnceFor(customer);
        EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), QString("5.102;") + cfop);
    }
}

// Dolls have a margin in PR, and none in MG or at home. All shops elsewhere have 6.403 of their own, and
// nobody has typed any CFOP. The last copy was under 5.405, free of ICMS.
TEST_F(CorrectedOrder, WhatHadNoMarginOnTheWayIsSoldLikeAnyOthersAtHome) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    company.add("LIVROEST", {{"ESTADO", "MG"}, {"ALIQICM", 12}});
    for (const auto& [shop, state] : {std::pair{"C3", "PR"}, {"C4", "MG"}, {"C5", "PR"}})
        company.add("CONTACLI", {{"CODIGOCLI", shop},
                                 {"SITUATICLI", "A"},
                                 {"ESTADOCLI", state},
                                 {"INSCRCLI", "1"},
                                 {"CODFISCLI", "6.403"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        typeItems("A7||10||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "6.403");
    for (const auto& [customer, cfop] :
         {std::pair{"C4", "6.102"}, {"C5", "6.403"}, {"C4", "6.102"}, {"C3", "6.403"}, {"C1", "5.102"}})
        EXPECT_EQ(cfopOnceFor(customer), cfop);
}

// Nothing is withheld for the other state, and the office has never filled in the codes for that: the message
// asked for a CST of COFINS. Whoever types 6.102 in place of 6.404 has mistaken the goods.
TEST_F(CorrectedOrder, WhatIsUnderSubstitutionAtHomeIsSoldElsewhereUnderACodeThatTheOfficeUses) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "SP"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"5.401", "5.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    for (const char* code : {"5.405", "6.101"}) addCfop(code);
    for (const char* code : {"6.401", "6.403", "6.404"})
        addCfop(code, {{"CSTICMFIS", ""}, {"CSTIPIFIS", ""}, {"CSTPISFIS", ""}, {"CSTFINFIS", ""}});
    int number = 0;
    for (const auto& [main, elsewhere] :
         {std::pair{"5.401", "6.101"}, {"5.403", "6.102"}, {"5.405", "6.102"}}) {
        TmanFATURPED order = goodsOrder({{"A7", 1}});
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = "010";
        saved(order);
        ++number;
        EXPECT_EQ(cfopOnceFor("C2", number), elsewhere);
        EXPECT_EQ(cfopOnceFor("C1", number), main);
    }
    change("LIVROFIS", {"6.404"},
           {{"CSTICMFIS", "000"}, {"CSTIPIFIS", "53"}, {"CSTPISFIS", "01"}, {"CSTFINFIS", "01"}});
    EXPECT_EQ(cfopOnceFor("C1", number, "5102"), "5.102");
    EXPECT_EQ(cfopOnceFor("C2", number, "6404"), "6.404");
    EXPECT_EQ(cfopOnceFor("C2", number, "6102"), "6.102");
    EXPECT_EQ(cfopOnceFor("C1", number), "5.102");
}

// It withholds for some shops elsewhere only, whose register has the code for what it makes.
TEST_F(CorrectedOrder, WhatWasWithheldEarlierIsSoldUnderTheCodesThatTheOfficeUses) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    addCfop("5.405");
    for (const char* code : {"6.401", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    for (const char* code : {"5.403", "6.404"}) addCfop(code, {{"CSTICMFIS", ""}, {"CSTFINFIS", ""}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "PR"},
                             {"INSCRCLI", "1"},
                             {"CODFISCLI", "6.401"}});
    TmanFATURPED order = goodsOrder({{"A7", 1}});
    order.campCODFISPED1 = "5.405";
    saved(order);
    for (const auto& [customer, cfop] :
         {std::pair{"C2", "6.102"}, {"C1", "5.405"}, {"C3", "6.403"}, {"C1", "5.405"}})
        EXPECT_EQ(cfopOnceFor(customer), cfop);

    EXPECT_EQ(cfopOnceFor("C1", 1, "5102"), "5.102");
    EXPECT_EQ(cfopOnceFor("C3", 1, "6403"), "6.403");
    EXPECT_EQ(cfopOnceFor("C1"), "5.405");

    for (const char* code : {"5.405A", "6.404A", "6.102A"}) addCfop(code);
    EXPECT_TRUE(CONTACLI.seek({"C2"}));
    EXPECT_EQ(cfopAtCustomers("5.405A", true), "6.404A");

    // Who comes from there buys all like anybody at home.
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"CODFISCLI", "6.403"}});
    EXPECT_TRUE(CONTACLI.seek({"C2"}));
    EXPECT_EQ(IDENTIFICACAOdoCFOPdoCLIENTE({}), "5.102");

    change("LIVROFIS", {"5.403"}, {{"CSTICMFIS", "010"}, {"CSTFINFIS", "01"}});
    order.campNUMEROPED = 2;
    saved(order);
    EXPECT_EQ(cfopOnceFor("C3", 2), "6.403");
    EXPECT_EQ(cfopOnceFor("C1", 2), "5.405");
}

// The ICMS of some goods was withheld earlier for the shop's state, or is withheld though its register has
// another code. A consumer there owes it once more.
TEST_F(CorrectedOrder, WhatWasTypedForAShopElsewhereHoldsForTheNextOne) {
    for (const char* code : {"5.405", "6.404", "6.403", "6.108"}) addCfop(code);
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    for (const char* code : {"C3", "C4"})
        company.add("CONTACLI",
                    {{"CODIGOCLI", code}, {"SITUATICLI", "A"}, {"ESTADOCLI", "PR"}, {"INSCRCLI", "1"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C5"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "PR"},
                             {"INSCRCLI", "ISENTO"},
                             {"FLAG_CLI", QString(15, ' ') + "N"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    int number = 0;
    for (const auto& [main, own, next] : {std::tuple{"6.403", "6.404", "C4"},
                                          {"6.404", "6.404", "C2"},
                                          {"5.405", "5.405", "C4"},
                                          {"6.102", "6.404", "C5"},
                                          {"6.404", "6.404", "C5"}}) {
        const bool isFromHome = *main == '5';
        TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
        order.campCODCLIPED = isFromHome ? "C1" : "C3";
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = own;
        saved(order);
        ++number;
        if (isFromHome)
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", "C3");
                user.type("TXTCODFISPED1", "6403");
                user.press("BTNOK");
            }));
        EXPECT_TRUE(alter(number, kHeader, [&, code = next] {
            user.type("TXTCODCLIPED", code);
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "6.403;6.404;6.404;6.404;6.403;6.403;6.108;6.108;6.108;6.108");

    // He gives it back as he has bought it.
    for (const char* code : {"2.202", "2.411"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    user.answer("Pedido selecionado", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 4) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const char* main : {"2411", "2202"})
        EXPECT_TRUE(alter(number + 1, kHeader, [&] {
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
    EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith("6.108;2.202;2.202"));
}

// They went free of ICMS to whoever took a wrong customer's place.
TEST_F(CorrectedOrder, OnlyWhoIsInAFreeTradeZoneBuysUnderItsCfop) {
    for (const char* code : {"5.110", "6.108", "6.110"}) addCfop(code);
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"RAZSOCCLI", "LOJA DO PORTO"},
                             {"SITUATICLI", "A"},
                             {"CGCCLI", "33611500000119"},
                             {"INSCRCLI", "ISENTO"},
                             {"CIDADECLI", "MANAUS"},
                             {"ESTADOCLI", "AM"},
                             {"EMAILCLI", "compras@cliente.example"}});
    company.add("LIVROEST", {{"ESTADO", "AM"}, {"NOMEEST", "AMAZONAS"}, {"ALIQICM", 7}});
    const auto cfopsFor = [&](const QStringList& customers) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C3");
            user.type("TXTCODFISPED1", "6110");
            typeItems("A7||1|100|");
            for (const QString& customer : customers) user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        return order.campCODFISPED1 + " " + order.KTBPEDPRODUTOS.value(0).PEM_CODFISPEM;
    };
    EXPECT_EQ(cfopsFor({"C2"}), "6.102 6.102");
    EXPECT_EQ(cfopsFor({"C1"}), "5.102 5.102");
    EXPECT_EQ(cfopsFor({"C2", "C3"}), "6.110 6.110") << "typed for him";
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.110"}});
    EXPECT_EQ(cfopsFor({"C2"}), "6.110 6.110") << "his goods go there";

    change("CONTACLI", {"C3"}, {{"INSCRCLI", "041234569"}});
    for (const auto& [city, state] : {std::pair{"CURITIBA", "PR"}, {"TEFÉ", "AM"}}) {
        change("CONTACLI", {"C3"}, {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}});
        cfopsFor({});
        const int waiting = DMFATURA.TBFATURPED.integer("NUMEROPED");
        change("CONTACLI", {"C3"}, {{"CIDADECLI", city}, {"ESTADOCLI", state}});
        EXPECT_TRUE(alter(waiting, kHeader, [&] { user.press("BTNOK"); }));
        const TmanFATURPED order = loaded(waiting);
        EXPECT_EQ(order.campCODFISPED1 + " " + order.KTBPEDPRODUTOS.value(0).PEM_CODFISPEM, "6.102 6.102")
            << "he has moved to " << city;
    }

    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    change("LIVROFIS", {"6.110"}, {{"CSTICMFIS", "040"}});
    change("CONTACLI", {"C3"}, {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}, {"FLAG_CLI", "   C"}});
    cfopsFor({});
    const int waiting = DMFATURA.TBFATURPED.integer("NUMEROPED");
    EXPECT_EQ(loaded(waiting).campVALZICMPED, 7);
    change("CONTACLI", {"C3"}, {{"FLAG_CLI", "   N"}});
    EXPECT_TRUE(alter(waiting, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(waiting).campCODFISPED1, "6.102") << "his registration there has expired";
    addQuote("6.110", {{"A7", ""}});
    change("FATURCTV", {7},
           {{"CODCLICTV", "C3"},
            {"FLAG_CTV", QString(17, ' ') + "I " + withOrigin({}, Brought::Cfop, Origin::Typed) + "AM"}});
    deliverQuoted("C3", "A7||1||");
    EXPECT_EQ(loaded(DMFATURA.TBFATURPED.integer("NUMEROPED")).campCODFISPED1, "6.102");

    change("CONTACLI", {"C1"}, {{"CIDADECLI", "MANAUS"}, {"ESTADOCLI", "AM"}, {"INSCRCLI", "ISENTO"}});
    EXPECT_EQ(cfopsFor({"C1"}), "6.108 6.108") << "a consumer";
    change("CONTACLI", {"C1"}, {{"INSCRCLI", "041234569"}});
    EXPECT_EQ(cfopsFor({"C1"}), "6.110 6.110");
    company.add("LIVROEST", {{"ESTADO", "RR"}, {"NOMEEST", "RORAIMA"}, {"ALIQICM", 12}});
    change("CONTACLI", {"C3"}, {{"CIDADECLI", "BOA VISTA"}, {"ESTADOCLI", "RR"}});
    company.change("EMPREINS", {{"CIDADEINS", "MANAUS"}, {"ESTADOINS", "AM"}});
    EXPECT_EQ(cfopsFor({"C1"}), "5.102 5.102") << "a neighbour";
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "6.110"}});
    EXPECT_EQ(cfopsFor({"C1"}), "5.102 5.102") << "to whom a branch in another state sells, too";
}

// His registration was cancelled, or the register had none.
TEST_F(CorrectedOrder, WhoHasBecomeATaxpayerOrIsNoneAnyMoreBuysUnderTheCfopOfWhatHeIs) {
    addCfop("6.108");
    const auto registerAs = [](const char* registration, const char* taxpayer) {
        change("CONTACLI", {"C2"}, {{"INSCRCLI", registration}, {"FLAG_CLI", QString(15, ' ') + taxpayer}});
    };
    for (const char* typed : {"", "6102"}) {
        registerAs("1234567850", "S");
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            if (*typed) user.type("TXTCODFISPED1", typed);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        const auto corrected = [&] {
            EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
            const TmanFATURPED order = loaded(number);
            return order.campCODFISPED1 + " " + order.KTBPEDPRODUTOS.value(0).PEM_CODFISPEM;
        };
        registerAs("ISENTO", "N");
        EXPECT_EQ(corrected(), "6.108 6.108");
        registerAs("1234567850", "S");
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_EQ(loaded(number + 1).campCODFISPED1, "6.102");
        EXPECT_EQ(corrected(), "6.102 6.102");
    }
}

// A shop buys all that it sells with substitution. The ICMS was charged once more.
TEST_F(CorrectedOrder, WhoMovesBuysUnderTheUsualCfopOfHisNewState) {
    for (const char* code : {"5.405", "6.108"}) addCfop(code);
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405"));
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    addQuote("6.108", {{"A7", ""}});
    change("FATURCTV", {7},
           {{"CODCLICTV", "C2"},
            {"FLAG_CTV", QString(17, ' ') + "N " + withOrigin({}, Brought::Cfop, Origin::Usual) + "PR"}});
    const auto order = [&](const char* quote) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            user.type("TXTNUMCOTPED", quote);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    };
    order("");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "6.108");
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}});
    confirm();
    order("7");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405;5.405");

    // The register had the code of that state for him.
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "CURITIBA"}, {"ESTADOCLI", "PR"}, {"CODFISCLI", "6.108"}});
    order("");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405;5.405;6.108");
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}, {"CODFISCLI", ""}});
    EXPECT_TRUE(alter(3, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405;5.405;5.405");
}

// The same shop types 5.102 for other goods. A consumer elsewhere has 6.108 either way.
TEST_F(CorrectedOrder, ATypedCfopIsThereAgainAfterACustomerWhoHasTheUsualOne) {
    for (const char* code : {"5.405", "6.108"}) addCfop(code);
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "5.405"));
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "ISENTO"}, {"FLAG_CLI", QString(15, ' ') + "N"}});
    const auto order = [&](const char* customer) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5102");
            user.type("TXTCODCLIPED", customer);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
    };
    const auto makeOut = [&](int number, const char* customer) {
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
    };
    order("C1");
    makeOut(1, "C2");
    order("C2");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "6.108;6.108");
    for (const int number : {1, 2}) makeOut(number, "C1");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;5.102");

    // Also one that is the usual for him, when a wrong quote is taken out with the other customer.
    addCfop("6.405");
    addQuote("5.102", {{"A7", ""}});
    change("CONTACLI", {"C2"}, {{"INSCRCLI", "1234567850"}, {"FLAG_CLI", QString(15, ' ') + "S"}});
    withItems([&] { keys("A7||1||"); });
    EXPECT_TRUE(alter(3, kHeader, [&] {
        for (const auto& [field, text] : {std::pair{"TXTCODCLIPED", "C2"},
                                          {"TXTCODFISPED1", "6405"},
                                          {"TXTNUMCOTPED", "7"},
                                          {"TXTCODCLIPED", "C1"},
                                          {"TXTNUMCOTPED", "0"}})
            user.type(field, text);
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;5.102;5.405");
}

// The margin on what is resold wasn't withheld, and the order without those goods was refused.
TEST_F(CorrectedOrder, AQuoteThatIsNamedAfterwardsBringsItsMainCfopWhichGoesWithItsGoods) {
    addCfop("5.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    addQuote("5.403", {{"A7", ""}, {"M3", "5.102"}});
    withItems([&] { keys("A7||10||M3||1||"); });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        for (const char* quote : {"7", "", "7"}) {
            user.type("TXTNUMCOTPED", quote);
            keys("|");
            EXPECT_EQ(user.text("TXTCODFISPED1").trimmed(), *quote ? "5.403" : "5.102");
        }
        user.press("BTNOK");
    }));
    EXPECT_EQ(figure("FATURPED", {1}, "VALSTRPED"), 72);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        removeItem("A7");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).campCODFISPED1, "5.102");
}

// The next shop got 5.102, and 72.00 of substitution weren't withheld from it.
TEST_F(CorrectedOrder, TheCopyOfADeliveryIsUnderTheQuotedCfopAlsoForAnotherCustomer) {
    addCfop("5.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    addQuote("5.403", {{"A7", ""}});
    deliverQuoted("C1", "A7||10||");
    for (const int copy : {2, 3}) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_NE(LEITURA_CFOPdaINSTALACAO(KCODFISPADR), "5.403");  // for the next order
        EXPECT_TRUE(alter(copy, kHeader, [&] {
            user.type("TXTCODCLIPED", "C3");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(copy).campCODFISPED1, "5.403");
        EXPECT_EQ(figure("FATURPED", {copy}, "VALSTRPED"), 72);
        if (copy == 2) change("FATURCTV", {7}, {{"NUMCOTCTV", 8}});  // it is cleaned up
    }
}

// His own one is for goods with a margin. The order was refused, as the quoted goods had kept it.
TEST_F(CorrectedOrder, AMainCfopThatIsTypedForWhoPaysAnothersQuoteHoldsForItsGoods) {
    for (const char* code : {"5.403", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "SP"},
                             {"INSCRCLI", "1"},
                             {"CODFISCLI", "5.403"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    addQuote("5.102", {{"A7", ""}});
    change("FATURCTV", {7},
           {{"FLAG_CTV", QString(17, ' ') + "S " + withOrigin({}, Brought::Cfop, Origin::Usual) + "SP"}});
    deliverQuoted("C1", "A7||10||");
    for (const auto& [payer, typed, cfop] : {std::tuple{"C3", "5102", "5.102"}, {"C2", "6102", "6.102"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&, code = payer, main = typed] {
            user.type("TXTCODCLIPED", code);
            user.type("TXTCODFISPED1", main);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", "CODFISPED1") + rows("FATURPEM", "CODFISPEM"), QString("%1%1;").arg(cfop));
    }
}

// Nothing of the quote is under its main CFOP. The products were typed in another order than they are stored
// in.
TEST_F(CorrectedOrder, ADeliveryThatIsOnlyOpenedKeepsItsMainCfop) {
    for (const char* code : {"5.101", "5.405"}) addCfop(code);
    addQuote("5.102", {{"M3", "5.101"}, {"A7", "5.405"}});
    deliverQuoted("C1", "M3||1||A7||1||");
    const QString main = loaded(1).campCODFISPED1;
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(1).campCODFISPED1, main);
}

// The next customer had the first one's own price, and nobody read that this has risen since.
TEST_F(CorrectedOrder, TheCopyOfADeliveryIsSoldAtTheNextCustomersPriceThoughTheQuoteIsDeleted) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 100}});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 120}});
    addQuote("5.102", {{"A7", ""}});
    deliverQuoted("C1", "A7||1||");
    for (auto [table, key] : {std::pair{&DMFATURA.TBFATURPEM, QVariantList{7, "C", "A7"}},
                              {&DMFATURA.TBFATURCTV, QVariantList{7}}})
        ASSERT_TRUE(seekByKey(*table, key) && removeRecord(*table));
    change("CONTATPR", {"C1", "A7"}, {{"PREVENTPR", 105}});
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("mudaram desde então: A7.\nPelos de hoje custaria 5,00 a mais.", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(2).campVALMATPED, 100);
    cfopOnceFor("C2", 2);
    EXPECT_EQ(loaded(2).campVALMATPED, 120);
}

// M3 was bought with substitution. Its order still waited when the customer gave up the rest of the quote,
// and a lamp was added: M3 paid the ICMS again.
TEST_F(CorrectedOrder, WhatWasDeliveredKeepsItsCfopWhenTheQuoteHasItNoMore) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    const auto removeRecordOf = [](Table& table, const QVariantList& key) {
        ASSERT_TRUE(seekByKey(table, key) && removeRecord(table));
    };
    int number = 0;
    for (const auto& [main, own, hasWork] :
         {std::tuple{"5.405", "", true}, {"5.405", "", false}, {"5.102", "5.405", false}}) {
        addQuote(main, {{"M3", own}});
        deliverQuoted("C1", "M3||1||");
        removeRecordOf(DMFATURA.TBFATURPEM, {7, "C", "M3"});
        change("FATURCTV", {7}, {{"CONTEUDCTV", "S"}});
        if (!hasWork) removeRecordOf(DMFATURA.TBFATURCTV, {7});
        EXPECT_TRUE(alter(++number, kHeader, [&] {
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(number);
        EXPECT_EQ(order.KTBPEDPRODUTOS[0].PEM_CODFISPEM, main) << "as what is added to any delivery";
        EXPECT_EQ(order.KTBPEDPRODUTOS[1].PEM_CODFISPEM, "5.405");
        if (hasWork) removeRecordOf(DMFATURA.TBFATURCTV, {7});
    }
}

// M3 was bought with substitution, and the ICMS of what was added to it was owed by nobody.
TEST_F(CorrectedOrder, WhatIsAddedToADeliveryOfOtherGoodsHasTheMainCfopOfTheQuote) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addQuote("5.102", {{"Z1", ""}, {"M3", "5.405"}});
    deliverQuoted("C1", "M3||1||");
    EXPECT_EQ(loaded(1).campCODFISPED1, "5.405");
    EXPECT_FALSE(alter(1, kHeader, [&] {
        inItems([&] { user.press("BTNSAIDA"); });
        user.press("BTNCANCELA");  // asks nothing
    }));
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    user.answer("Confirma Duplicação", "Sim");
    user.answer("A cópia é mais uma entrega", "Não");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    for (const int number : {1, 2}) {
        EXPECT_TRUE(alter(number, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(loaded(number).campCODFISPED1, "5.405");
        EXPECT_TRUE(alter(number, kHeader, [&] {
            EXPECT_EQ(user.text("TXTCODFISPED1").trimmed(), "5.102") << "what is added gets the one shown";
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(number);
        EXPECT_EQ(order.campCODFISPED1, "5.102");
        EXPECT_EQ(order.KTBPEDPRODUTOS[0].PEM_CODFISPEM + order.KTBPEDPRODUTOS[1].PEM_CODFISPEM,
                  "5.1025.405");
    }

    // It was not quoted, and is sold under what was typed, whichever of them is added to the other.
    for (const auto& [first, added] : {std::pair{"A7||1||", "M3||1||"}, {"M3||1||", "A7||1||"}}) {
        EXPECT_TRUE(include(kHeader, [&, items = first] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODFISPED1", "5405");
            typeItems(items);
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&, items = added] {
            typeItems(items);
            user.press("BTNOK");
        }));
        for (const auto& line : loaded(number).KTBPEDPRODUTOS)
            EXPECT_EQ(line.PEM_CODFISPEM, "5.405") << added;
    }
}

TEST_F(CorrectedOrder, TheNextSaleIsNotUnderWhatWasTypedForADeliveryOfSomeGoods) {
    EXPECT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, ""));
    addCfop("5.405");
    addQuote("5.102", {{"A7", ""}, {"M3", "5.405"}});
    for (const auto& [quote, cfop, items] :
         {std::tuple{"", "5102", "A7||1||"}, {"7", "5405", "M3||1||"}, {"", "", "A7||1||"}})
        EXPECT_TRUE(include(kHeader, [&, number = quote, code = cfop, products = items] {
            user.type("TXTCODCLIPED", "C1");
            if (*number) user.type("TXTNUMCOTPED", number);
            if (*code) user.type("TXTCODFISPED1", code);
            typeItems(products);
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.102;5.405;5.102");
}

// M3 was bought with substitution, which A7 beside it never was.
TEST_F(CorrectedOrder, WhatWasTypedBesideQuotedGoodsKeepsItsCfopWhenTheQuoteIsNamed) {
    addCfop("5.405");
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", "5.405"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "M3"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 100}});
    for (const auto& [typedMain, beside] : {std::pair{"", "5.102"}, {"5405", "5.405"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5102");
            typeItems("M3||1||A7||1||");
            if (*typedMain) user.type("TXTCODFISPED1", typedMain);  // for all of them
            user.type("TXTNUMCOTPED", "7");
            user.press("BTNOK");
        }));
        const TKTBPEMSERePRO lines = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED")).KTBPEDPRODUTOS;
        EXPECT_EQ(lines[0].PEM_CODFISPEM + ";" + lines[1].PEM_CODFISPEM, beside + QString(";5.405"));
    }
}

// Pencils owe it in the shop's state, the toys of its quote don't.
TEST_F(CorrectedOrder, WhatWasTypedUnderTheCustomersCfopKeepsItsSubstitutionWhenTheQuoteIsNamed) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    addCfop("6.102", {{"CSTIPIFIS", "53"}});
    addCfop("6.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQCLF", {{"CODIGOCLF", "09"}, {"CODNCMCLF", "9609.10.00"}, {"NOMECLF", "LAPIS"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "09"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    change("ESTOQMAT", {"M3"}, {{"CLASFISMAT", "09"}});
    company.add("CONTACLI", {{"CODIGOCLI", "SHOP"},
                             {"SITUATICLI", "A"},
                             {"ESTADOCLI", "PR"},
                             {"CODFISCLI", "6.403"},
                             {"INSCRCLI", "1"},
                             {"FLAG_CLI", QString(15, ' ') + "S N"}});
    addQuote("6.403", {{"M3", ""}});
    change("FATURCTV", {7}, {{"CODCLICTV", "SHOP"}, {"NUMCOTCTV", 8}});
    change("FATURPEM", {7}, {{"NUMPEDPEM", 8}});
    addQuote("6.102", {{"A7", ""}});
    change("FATURCTV", {7}, {{"CODCLICTV", "SHOP"}});
    for (const char* wrongQuote : {"", "8"}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "SHOP");
            user.type("TXTNUMCOTPED", wrongQuote);
            inItems([&] {
                keys("M3||1||A7||1|");
                user.type("TXTCODFISPEM", "6102");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.type("TXTNUMCOTPED", "7");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "6.403") << wrongQuote;
    }
}

// Nobody has typed 5.102 for it, or for its customer.
TEST_F(CorrectedOrder, WhatWasTypedUnderTheUsualCfopHasTheSubstitutionOfTheQuoteThatIsNamed) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    change("ESTOQRED", {"01", "TD"}, {{"AICMINTRED", 18}, {"STRPERRED", 40}});
    addCfop("5.403", {{"CSTICMFIS", "010"}, {"CSTIPIFIS", "53"}});
    addQuote("5.403", {{"A7", ""}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            keys("A7||1||M3||1||");
            user.press("BTNSAIDA");
        });
        user.type("TXTNUMCOTPED", "7");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "5.403");
}

// Most of the quote was bought with substitution. What else the customer buys was typed in place of that.
TEST_F(CorrectedOrder, AnOperationThatWasTypedForADeliveryStaysWhenMoreIsAdded) {
    for (const char* code : {"5.405", "5.101"}) addCfop(code);
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", "5.405"}});
    const auto sellUnder = [this](const char* cfop) {
        inItems([&] {
            keys("Z1||1|");
            user.type("TXTCODFISPEM", cfop);
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.type("TXTCODFISPED1", cfop);
        user.press("BTNOK");
    };
    for (const int number : {1, 2}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            sellUnder(number == 1 ? "5102" : "5101");
        }));
        if (number == 2) EXPECT_TRUE(alter(2, kHeader, [&] { sellUnder("5102"); }));
        EXPECT_TRUE(alter(number, kHeader, [&] {
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campCODFISPED1, "5.102") << number;
    }
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODFISPEM"), "A7|5.102;Z1|5.102;A7|5.102;Z1|5.102");
}

// Who bills the work of a quote at its end deletes there the goods that have left. An order that still waited
// got the usual CFOP when its terms were corrected, and nobody owed its ICMS.
TEST_F(CorrectedOrder, TheMainCfopOfAQuoteIsFollowedUntilItsGoodsAreDeletedThere) {
    addCfop("5.405");
    addQuote("5.102", {{"Z1", ""}});
    deliverQuoted("C1", "Z1||10||");
    change("FATURCTV", {7}, {{"CODFISCTV", "5.405"}});
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405") << "it was quoted under a wrong one";
    Table& items = DMFATURA.TBFATURPEM;
    ASSERT_TRUE(seekByKey(items, {7, "C", "Z1"}) && items.remove());
    change("FATURCTV", {7}, {{"CONTEUDCTV", "S"}});
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1"), "5.405");
}

// Its number was mistyped, and that one's CFOP stayed. C2 pays for C1 in another state.
TEST_F(CorrectedOrder, TheMainCfopOfAQuoteGoesWithIt) {
    for (const char* code : {"5.405", "5.101", "6.404", "6.101"}) addCfop(code);
    for (const auto& [number, cfop] : {std::pair{7, "5.405"}, {8, "5.101"}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", number}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", cfop}});
        company.add("FATURPEM", {{"NUMPEDPEM", number},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", "A7"},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", 100}});
    }
    const std::pair<const char*, QStringList> payers[] = {{"C1", {"5.405", "5.101", "5.102"}},
                                                          {"C2", {"6.404", "6.101", "6.102"}}};
    for (int number = 0; const auto& [payer, cfops] : payers) {
        EXPECT_TRUE(include(kHeader, [&, code = payer] {
            user.type("TXTCODCLIPED", code);
            user.type("TXTNUMCOTPED", "7");
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
        ++number;
        const QStringList corrections[] = {{"", "7"}, {"8"}, {""}};
        for (int step = 0; const QStringList& quotes : corrections) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                for (const QString& quote : quotes) user.type("TXTNUMCOTPED", quote);
                user.press("BTNOK");
            }));
            const TmanFATURPED order = loaded(number);
            const QString& cfop = cfops[step++];
            EXPECT_EQ(order.campCODFISPED1 + " " + order.KTBPEDPRODUTOS[0].PEM_CODFISPEM, cfop + " " + cfop);
        }
    }
}

// The main CFOP is the same for all, and theirs is not.
TEST_F(CorrectedOrder, ProductsFollowWhatTheCustomerHasBecomeBesideAMainCfopThatStays) {
    for (const char* code : {"6.118", "6.108"}) addCfop(code);
    const auto registerAs = [](const char* registration, const char* taxpayer) {
        change("CONTACLI", {"C2"}, {{"INSCRCLI", registration}, {"FLAG_CLI", QString(15, ' ') + taxpayer}});
    };
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.campCODCLIPED = "C2";
    order.campCODFISPED1 = "6.118";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "6.102";
    saved(order);
    registerAs("ISENTO", "N");
    confirm();
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "6.118;6.108");
    registerAs("1234567850", "S");
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "6.102");
}

// Their classification has one rate for each state in the table.
TEST_F(CorrectedOrder, ImportedGoodsGoToOtherStatesAtTheirOwnRateBesideNationalOnes) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "100"}});
    for (const char* code : {"5.102A", "6.102A"}) addCfop(code, {{"CSTICMFIS", "100"}});
    saved(goodsOrder({{"A7", 1}, {"M3", 1}}));
    const auto alterTo = [this](const char* customer, const char* cfopOfM3) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            inItems([&] {
                keys("M3|");
                if (cfopOfM3) user.type("TXTCODFISPEM", cfopOfM3);
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODFISPEM ALIQICMPEM");
    };
    EXPECT_EQ(alterTo("C2", "6102A"), "6.102|12;6.102A|4");
    EXPECT_EQ(alterTo("C1", nullptr), "5.102|18;5.102A|18");
    EXPECT_EQ(alterTo("C2", nullptr), "6.102|12;6.102A|4");
    EXPECT_EQ(alterTo("C2", "6102"), "6.102|12;6.102|12");

    // Who is spared the tax is spared no more than that.
    company.add("ESTOQTRI", {{"CODIGOTRI", "140"}});
    addCfop("6.110A", {{"CSTICMFIS", "140"}});
    ASSERT_TRUE(CONTACLI.seek({"C2"}) && GRAVAFLAG(flg04ISENTOZFCLI, "C"));
    alterTo("C2", "6110A");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM VALZICMPEM"), "6.102|0;6.110A|4");
}

// The order had no other one first, so its own was the main one, too.
TEST_F(CorrectedOrder, AProductKeepsTheCfopThatWasTypedOrQuotedForIt) {
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addQuoteWithGift();
    const auto cfopsOf = [](int number) {
        QStringList found;
        for (const auto& line : loaded(number).KTBPEDPRODUTOS) found << line.PEM_CODFISPEM;
        return found.join(' ');
    };
    for (const auto& [quote, typed, cfops] :
         {std::tuple{"7", "", "5.102 5.910"}, {"", "5405", "5.102 5.405"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", quote);
            inItems([&] {
                keys("M3||1|");
                if (*typed) user.type("TXTCODFISPEM", typed);
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            if (*typed) user.type("TXTCODFISPED1", typed);
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&] {
            typeItems("A7||1||");
            user.type("TXTCODFISPED1", "5102");
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfopsOf(number), cfops);
    }
    // Without its quote, and for it again.
    for (const auto& [quote, cfops] : {std::pair{"", "5.102 5.102"}, {"7", "5.102 5.910"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTNUMCOTPED", quote);
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfopsOf(1), cfops);
    }
}

// A machine with its belt and a tool is shown before it is sold. The copy, which takes the quote's last piece,
// charged the machine alone.
TEST_F(CorrectedOrder, WhatWasQuotedUnderACodeOfItsOwnIsShownWithTheOthersAndSoldSoByTheCopy) {
    for (const char* code : {"5.101", "5.405"}) addCfop(code);
    for (const char* code : {"5.912", "5.116", "5.117"}) addCfop(code, {{"MATBASFFIS", "N"}});
    change("LIVROFIS", {"5.912"}, {{"OPERAFIS", "O"}});
    addQuote("5.102", {{"A7", ""}, {"M3", "5.405"}, {"Z1", "5.101"}});
    for (int number = 1; const auto& [main, shown] :
                         {std::pair{"5912", "5.912 5.912 5.912"}, {"5117", "5.117 5.117 5.116"}}) {
        const auto cfops = [&number] {
            QStringList found;
            for (const auto& line : loaded(number).KTBPEDPRODUTOS) found << line.PEM_CODFISPEM;
            return found.join(' ');
        };
        EXPECT_TRUE(include(kHeader, [&, typed = main] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODFISPED1", typed);
            typeItems("A7||10||M3||10||Z1||10||");
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfops(), shown);
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number++) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODFISPED1", "5102");
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfops(), "5.102 5.405 5.101");
        ++number;
    }
}

// Its letter tells how it is taxed. A plant in a free trade zone was charged the ICMS of the quoted code.
TEST_F(CorrectedOrder, WhatWasQuotedWithALetterKeepsItForAPlantThatBuysUnderACodeOfItsOwn) {
    for (const char* code : {"5.102Z", "6.110", "6.110Z"}) addCfop(code);
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.110"}});
    addQuote("5.102", {{"A7", ""}, {"M3", "5.102Z"}});
    change("FATURCTV", {7},
           {{"FLAG_CTV", QString(19, ' ') + withOrigin({}, Brought::Cfop, Origin::Usual) + "SP"}});
    deliverQuoted("C2", "A7||1||M3||1||");
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM"), "6.110;6.110Z;;5.102Z");
}

// Under their main CFOP it would be given away, and nobody would pay the freight. The office names no usual
// one.
TEST_F(CorrectedOrder, WhatIsAddedToTheGiftsOfAQuoteIsSold) {
    ASSERT_TRUE(ATUALIZA_CFOP_ARQUIVO(KCODFISPEDD, "") && ATUALIZA_CFOP_ARQUIVO(KCODFISPADR, "5.102"));
    addQuoteWithGift();
    deliverQuoted("C1", "M3||1||");
    const QString columns = "CODFISPED1 NOMENAT VALFREPED";
    EXPECT_EQ(rows("FATURPED", columns), "5.910|BRINDE|0");
    // The quote doesn't have Z1.
    for (const auto& [typed, header, items] : {std::tuple{"M3||2||", "5.910|BRINDE|0", "M3|5.910|2"},
                                               {"Z1||1||", "5.102|VENDA|33.5", "M3|5.910|2;Z1|5.102|1"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            typeItems(typed);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPED", columns), header);
        EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODFISPEM QTDITEPEM").startsWith(QString(items) + ";"));
    }
    EXPECT_TRUE(alter(1, kHeader, [&] {
        removeItem("Z1");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", columns), "5.910|BRINDE|0");
}

// Brushes of a factory were sold as bought, like the locks beside them, and left without their IPI.
TEST_F(CorrectedOrder, WhatWasQuotedUnderTheMainCfopStaysOwnMakeForAShopWhereNothingHasAMargin) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    for (const char* code : {"5.101", "6.101"}) addCfop(code);
    for (const char* code : {"6.401", "6.403"}) addCfop(code, {{"CSTICMFIS", "010"}});
    change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
    addQuote("5.101", {{"A7", "5.102"}, {"M3", ""}});
    deliverQuoted("C2", "A7||1||M3||1||");
    QStringList cfops;
    for (const auto& line : loaded(1).KTBPEDPRODUTOS) cfops << loaded(1).cfopOf(line);
    EXPECT_EQ(cfops.join(' '), "6.102 6.101");

    // Where they were quoted with substitution for another state, the order was refused.
    change("FATURCTV", {7}, {{"CODFISCTV", "6.401"}, {"CODCLICTV", "C3"}});
    company.add("CONTACLI",
                {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "MG"}, {"INSCRCLI", "1"}});
    company.add("LIVROEST", {{"ESTADO", "MG"}, {"ALIQICM", 12}});
    deliverQuoted("C2", "M3||1||");
    EXPECT_EQ(loaded(2).campCODFISPED1, "6.101");
}

// Boots were added to a tractor, and it lost its relief with the letter of the main CFOP. So did given paint.
TEST_F(CorrectedOrder, AProductKeepsTheLetterThatWasTypedForItWhenTheMainCfopLosesIt) {
    addCfop("5.102R");
    for (const char* code : {"5.910", "5.910R"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const QString& main : {QString("5.102"), QString("5.910")}) {
        const QString typed = QString(main).remove('.');
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", typed + "R");
            inItems([&] {
                keys("A7||1");
                user.type("TXTCODFISPEM", typed + "R");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODFISPED1", typed);
            typeItems("M3||1||");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODFISPEM").endsWith(main + "R;" + main)) << main.toStdString();
    }
}

// The next customer had it for nothing. Another one may have been named before the order was confirmed.
TEST_F(CorrectedOrder, ASaleThatWasTypedAsAGiftFirstIsSoldToTheNextCustomerToo) {
    addCfop("5.910", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* code : {"C3", "C4"})
        company.add("CONTACLI",
                    {{"CODIGOCLI", code}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}, {"INSCRCLI", "1"}});
    addQuote("5.102", {{"A7", ""}});
    for (const auto& [quote, customer] : {std::pair{"0", "C1"}, {"0", "C2"}, {"0", "C3"}, {"7", "C1"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", quote);
            user.type("TXTCODFISPED1", "5910");
            typeItems("A7||1||");
            user.type("TXTCODFISPED1", "5102");
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        cfopOnceFor("C4", number);
        EXPECT_EQ(loaded(number).campCODFISPED1, "5.102") << quote << " " << customer;
    }
}

TEST_F(CorrectedOrder, ACfopThatWasTypedOutlivesAWrongCustomer) {
    addCfop("5.917", {{"MATBASFFIS", "N"}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"ESTADOCLI", "SP"}, {"SITUATICLI", "A"}});
    EXPECT_FALSE(include(kHeader, [&] {
        const auto proposedFor = [&](const char* customer) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            return user.text("TXTCODFISPED1").trimmed();
        };
        EXPECT_EQ(proposedFor("C1"), "5.102");
        EXPECT_EQ(proposedFor("C2"), "6.102");
        EXPECT_EQ(proposedFor("C1"), "5.102");
        user.type("TXTCODFISPED1", "5917");
        EXPECT_EQ(proposedFor("C3"), "5.917") << "goods in consignment would be charged";
        giveUp();
    }));
}

TEST_F(CorrectedOrder, WhatWasTypedOutlivesAWrongCustomerWhoHasTheSameOfHisOwn) {
    set(flg16EMPTEMVEN, "S");
    company.add("FATURVEN", {{"CODIGOVEN", "V1"}, {"COMISVEN", 3}});
    company.add("FATURVEN", {{"CODIGOVEN", "V2"}, {"COMISVEN", 1}});
    change("CONTACLI", {"C1"}, {{"CODTCPCLI", "3X"}, {"CODVENCLI", "V1"}});
    change("CONTACLI", {"C2"}, {{"CODTCPCLI", "1X"}, {"CODVENCLI", "V2"}});
    for (const auto& [field, text] : {std::pair{"TXTCODVENPED", "V2"}, {"TXTCOMIVENPED", "1"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODTCPPED", "1X");
            user.type(field, text);
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
        for (const auto& [customer, remark] : {std::pair{"C2", ""}, {"C1", "(no cadastro do cliente: 3X)"}})
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", customer);
                user.focus("BTNOK");
                EXPECT_EQ(user.text("LBLCODTCPCLI"), remark);
                user.press("BTNOK");
            }));
    }
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED CODVENPED COMIVENPED"), "C1|1X|V2|1;C1|1X|V1|1");
}

}  // namespace
