#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QToolTip>

#include "billing_tables/billing_parameters.h"
#include "fiscal_books/books/document_store.h"
#include "fiscal_files/imports/read_order.h"
#include "framework/codes/dates.h"
#include "framework/tables/records.h"
#include "orders/integration/shared_stock.h"
#include "orders/quotes/quote.h"
#include "orders/record/order_flags.h"
#include "orders/saving/proposals.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/text_lines.h"
#include "product_clerk.h"
#include "products/fiscal/cfop.h"
#include "products/stock/movement_origins.h"
#include "support/lines.h"

namespace {

struct ProductItems : ProductClerk {
    // Goods of note 55 come back.
    void nameSale() {
        user.showTab("Finalidade");
        user.choose("RADFINANFEPED", "4 - NFe de Devolução");
        user.type("TXTNFREFEPED", "55");
        user.type("TXTDTREFEPED", "05032026");
    }
    // For the same quote. The note may be named before the products or after them.
    void takeBack(const char* customer, const char* cfop, const char* products, bool isNamedFirst) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", cfop);
            user.type("TXTNUMCOTPED", "7");
            if (isNamedFirst) nameSale();
            typeItems(products);
            if (!isNamedFirst) nameSale();
            user.press("BTNOK");
        }));
    }
    // A purchase with the same number, to be sent back once it is in the books.
    TmanLIVRODOC noteOfSupplier() {
        company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"}});
        TmanLIVRODOC purchase;
        purchase.NUMNOTADOC = "55";
        purchase.DATCONTDOC = znGERAL.DATADIA;
        purchase.TIPONFDOC = "E";
        purchase.CLIFORDOC = "F1";
        purchase.IDENFEDOC = "35260345997418000153550010000000551070012345";
        return purchase;
    }
};

TEST_F(ProductItems, ItemsFollowAnotherCustomer) {
    change("LIVROFIS", {"6.102"}, {{"CSTIPIFIS", "53"}, {"NATUREFIS", "VENDA PARA FORA"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||10||");
        EXPECT_EQ(user.text("LBLVALICMPED"), "180,00");
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 NOMENAT VALICMPED VALIPIPED"), "6.102|VENDA PARA FORA|120|0");
}

TEST_F(ProductItems, AnotherCustomerGetsHisOwnPricesAndPaysTypedOnes) {
    const std::tuple<const char*, const char*, double> prices[] = {
        {"C1", "A7", 70}, {"C2", "A7", 80}, {"C2", "Z1", 95}, {"C3", "M3", 60}};
    for (const auto& [customer, product, price] : prices)
        company.add("CONTATPR", {{"CODCLITPR", customer}, {"CODMATTPR", product}, {"PREVENTPR", price}});
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}});
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||10|M3||10||Z1||10|95|");
        EXPECT_EQ(user.text("LBLVALMATPED"), "2.650,00");
        for (const auto& [customer, total, typed] : {std::tuple{"C2", "2.750,00", "M3||10||"},
                                                     {"C1", "2.650,00", "M3||10||"},
                                                     {"C2", "2.750,00", "Z1||20|"},
                                                     {"C1", "3.600,00", "M3||10|69|"},
                                                     {"C3", "3.500,00", "M3||20||"},
                                                     {"C2", "4.080,00", ""}}) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            EXPECT_EQ(user.text("LBLVALMATPED"), total);
            typeItems(typed);  // the other prices stay as they were typed for C1
        }
        giveUp();
    }));
}

TEST_F(ProductItems, ATypedPriceOutlivesAWrongCustomerWhoHasHisOwn) {
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    withItems([&] { keys("A7||1|102,56|"); });
    const double usual = withItems([&] { keys("A7||1||"); }).campVALMATPED;
    const auto giveTo = [&](int number, const char* customer) {
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        return loaded(number).campVALMATPED;
    };
    EXPECT_EQ(giveTo(1, "C2"), 80);
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(giveTo(1, "C1"), 102.56);
    EXPECT_EQ(giveTo(3, "C1"), usual) << "the copy was typed for nobody else";
}

TEST_F(ProductItems, WhoRepeatsAnOrderReadsWhichPricesHaveRisenSince) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 80}});
    withItems([&] { keys("A7||10||Z1||10|90|M3||10|"); });
    const auto copy = [&](const QString& question) {
        user.answer(question, "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
        return user.messages().last().contains("mudaram");
    };
    EXPECT_FALSE(copy("Confirma Duplicação"));
    for (const char* product : {"A7", "M3", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 105}});
    copy("mudaram desde então: A7.\nPelos de hoje custaria 50,00 a mais.");
    change("CONTATPR", {"C1", "M3"}, {{"PREVENTPR", 70}});
    copy("mudaram desde então: A7, M3.\nPelos de hoje custaria 50,00 a menos.");
    EXPECT_EQ(rows("FATURPED", "VALMATPED"), "2700;2700;2700;2700");
    // What isn't sold any more has no price. Two have one in dollars, whose last quotation will do.
    znGERAL.KCODMOEMAT = "US";
    company.add("CONTAMOE", {{"CODMOE", "US"}});
    for (const char* product : {"A7", "Z1"})
        change("ESTOQMAT", {product}, {{"PRECOVEN", 0}, {"PREVENMOE", 20}});
    change("ESTOQMAT", {"M3"}, {{"SITUATIMAT", "N"}});
    user.answer("COTAÇÃO INEXISTENTE", "Não");
    user.answer("Confirma Duplicação", "Sim");
    user.answer("Inativo ou bloqueado para venda: M3");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
}

TEST_F(ProductItems, WhoRepeatsAnOrderOfAFileWithoutPricesReadsThemToo) {
    OrderOfFile file{"A"};
    FATURPED_PREPVAR(file.order, fmINCLUSAO);
    file.order.campNUMEROPED = 1;
    file.take({lineWith({{1, "30A"}, {38, "1X"}, {93, "C1"}})});
    for (const auto& [product, cents] : {std::pair{"A7", ""}, {"Z1", "000000009000"}})
        file.take({lineWith({{1, "36A"}, {32, "000010"}, {38, cents}, {110, product}})});
    EXPECT_EQ(recordOrderOfFile(file), QStringList());
    for (const char* product : {"A7", "Z1"}) change("ESTOQMAT", {product}, {{"PRECOVEN", 105}});
    user.answer("mudaram desde então: A7.\nPelos de hoje custaria 50,00 a mais.", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
}

TEST_F(ProductItems, WhoRepeatsWhatWasOnceQuotedReadsThemToo) {
    addQuote("5.102", {{"A7", ""}});
    deliverQuoted("C1", "A7||10||");
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 105}});
    for (const auto& [copied, question] :
         {std::pair{1, "Confirma Duplicação"}, {2, "então: A7.\nPelos de hoje custaria 50,00 a mais."}}) {
        user.answer(question, "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, copied) && OrderEntry().FATURPED_DUPLICACAO(0));
    }
}

TEST_F(ProductItems, WhoRepeatsADeliveryAsAnotherSaleReadsThemAfterwards) {
    addQuote("5.102", {{"A7", ""}});
    deliverQuoted("C1", "A7||4||");
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 105}});
    for (const bool isDelivery : {true, false}) {
        user.answer("Confirma Duplicação", "Sim");
        user.answer("mais uma entrega", isDelivery ? "Sim" : "Não");
        if (!isDelivery) user.answer("então: A7.\nPelos de hoje custaria 20,00 a mais.");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    }
}

TEST_F(ProductItems, WhatADiscountHasMadeFreeIsFreeForAnotherCustomerToo) {
    for (const auto& [customer, price] : {std::pair{"C1", 70}, {"C2", 80}})
        company.add("CONTATPR", {{"CODCLITPR", customer}, {"CODMATTPR", "A7"}, {"PREVENTPR", price}});
    TmanFATURPED order = goodsOrder({{"M3", 1}});
    addProduct(order, "A7", 10, 70).PEM_VALDCOMPEM = 700;
    saved(order);
    for (const auto& [customer, discount] : {std::pair{"C2", 800}, {"C1", 700}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
        EXPECT_EQ(figure("FATURPED", {1}, "VALDESCPED"), discount);
    }
}

TEST_F(ProductItems, ACustomersOwnPriceIsNobodyElsesWhereOnlyTablesHaveOne) {
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 70}});
    withItems([&] { keys("A7||10||"); });
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6102");
        user.answer("VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO");
        user.press("BTNOK");
        inItems([&] {
            keys("A7|||90|");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM VALITEPEM"), "90|900");
}

TEST_F(ProductItems, ACustomersDiscountHoldsForThePricesOfTables) {
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 80}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PERCPRETPR", 10}});
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            keys("A7||10|");
            user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
            user.key(Qt::Key_F8);
            EXPECT_EQ(user.text("TXTCUSDIGPEM"), "72,0000");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        for (const auto& [customer, total] : {std::pair{"C2", "800,00"}, {"C1", "720,00"}}) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            EXPECT_EQ(user.text("LBLVALMATPED"), total);
        }
        giveUp();
    }));
}

TEST_F(ProductItems, ACustomersDiscountIsNotOffATableThatWasChosenForAnother) {
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 80}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PERCPRETPR", 10}});
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        inItems([&] {
            keys("A7||10|");
            user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
            user.key(Qt::Key_F8);
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        for (const auto& [customer, total] : {std::pair{"C1", "900,00"}, {"C2", "800,00"}}) {
            user.type("TXTCODCLIPED", customer);
            keys("|");
            EXPECT_EQ(user.text("LBLVALMATPED"), total);
        }
        giveUp();
    }));
}

// The list price was charged, 50.00 less than 150.00. His own isn't a discount on the table's.
TEST_F(ProductItems, ThePriceOfATableIsThereAgainAfterAWrongCustomerWithAPriceOfHisOwn) {
    company.change("FATURINS", {{"DESMAXINS", 10}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "VAREJO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "VAREJO"}, {"PREVENMPR", 150}});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}});
    for (const auto& [column, own] : {std::pair{"PERCPRETPR", 10}, {"PREVENTPR", 95}}) {
        change("CONTATPR", {"C2", "A7"}, {{column, own}});
        const int number = withItems([&] {
                               keys("A7||10|");
                               user.inForm("TFRMZNOPCAOcomGRID", [&] { keys("|"); });
                               user.key(Qt::Key_F8);
                               user.press("BTNOKMAT");
                           }).campNUMEROPED;
        for (const auto& [customer, price] : {std::pair{"C2", own == 10 ? 90 : 95}, {"C1", 150}}) {
            EXPECT_TRUE(alter(number, kHeader, [&] {
                user.type("TXTCODCLIPED", customer);
                user.press("BTNOK");
            }));
            EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, price);
            EXPECT_EQ(loaded(number).campCODDESPED, "S");
        }
    }
}

TEST_F(ProductItems, ThePriceOfATableStaysUntilItIsChosenAnew) {
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 80}});
    const auto choose = [&] {
        user.focus("TXTCUSDIGPEM");
        user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
        user.key(Qt::Key_F8);
    };
    withItems([&] {
        keys("A7||10");
        choose();
        user.press("BTNOKMAT");
    });
    change("ESTOQMPR", {"A7", "ATACADO"}, {{"PREVENMPR", 85}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6102");
        keys("|");
        EXPECT_EQ(user.text("LBLVALMATPED"), "800,00");
        inItems([&] {
            keys("A7|");
            choose();
            user.answer("não foi confirmado", "Não");
            user.press("BTNSAIDA");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "85");
}

TEST_F(ProductItems, TheMainCfopIsCorrectedForAllItsLines) {
    for (const char* cfop : {"5.101", "5.949"})
        addCfop(cfop, {{"CSTIPIFIS", "53"}, {"FLAGTBFIS", "      S"}});
    TmanFATURPED order = goodsOrder({{"A7", 10}, {"M3", 10}});
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.949";
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5949");  // which one line has on purpose
        keys("|");
        EXPECT_EQ(line("LBXPRODUTOS", 0), "A7|PARAFUSO A7|01|5.949|10,0000|100,0000|1.000,00");
        user.type("TXTCODFISPED1", "5101");
        keys("|");
        inItems([&] {
            keys("A7|");
            EXPECT_EQ(user.text("TXTCODFISPEM").trimmed(), "5.101");
            EXPECT_EQ(user.text("TXTCUSDIGPEM"), "1.000,0000");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODFISPEM CSTIPIPEM VALITEPEM"), "5.101|53|1000;5.949|53|1000");
}

// Under 5.949 totals are typed.
TEST_F(ProductItems, MoreOfAProductCostsMoreThoughItsTotalWasTypedBefore) {
    addCfop("5.949", {{"FLAGTBFIS", "      S"}});
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        for (const auto& [cfop, items, total] : {std::tuple{"5949", "A7||10|900|", "900,00"},
                                                 {"5102", "A7||20||", "1.800,00"},
                                                 {"5949", "", "1.800,00"}}) {
            user.type("TXTCODFISPED1", cfop);
            keys("|");
            typeItems(items);
            EXPECT_EQ(user.text("LBLVALMATPED"), total);
        }
        giveUp();
    }));
}

// What was made for a customer is charged, and his material goes back with it.
TEST_F(ProductItems, EachMovesStockByItsOwnCfop) {
    for (const auto& [cfop, moves] : {std::pair{"5.124", 'N'}, {"5.902", 'I'}, {"5.903", 'M'}})
        addCfop(cfop, {{"FLAGTBFIS", QString(10, ' ') + moves}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5124");
        inItems([&] {
            keys("A7||10||M3||5");
            EXPECT_FALSE(isEnabled("CHKMOVESTPEM"));
            user.type("TXTCODFISPEM", "5902");
            keys("|");
            user.press("BTNOKMAT");
            keys("Z1||3");
            user.type("TXTCODFISPEM", "5903");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("ESTOQMAT", "QTDEPED"), "0;-5;-3");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("M3|");
            user.press("CHKMOVESTPEM");
            user.focus("TXTCODFISPEM");
            keys("|");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("ESTOQMAT", "QTDEPED"), "0;0;-3");
}

TEST_F(ProductItems, MaterialOfTheCustomerGoesBackFromWhereItLies) {
    change("ESTOQTDE", {"02"}, {{"CODPOSTDE", "T"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "A7"},
                             {"CODTDEDEP", "02"},
                             {"CODPOSDEP", "T"},
                             {"CLIFORDEP", "C1"}});  // its entry has yet to be typed
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}});
    for (const char* cfop : {"5.124", "5.902"}) addCfop(cfop, {});
    for (const auto& [cfop, operation] : {std::pair{"1.102", "C"}, {"1.905", "O"}})
        addCfop(cfop,
                {{"OPERAFIS", operation}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    const auto depositsOf = [&](const char* customer, const char* mainCfop, const Work& work) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", mainCfop);
            work();
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODMATPEM CODTDEPEM").section(';', -2);
    };
    const auto typeCfopOfItem = [&] {
        inItems([&] {
            keys("M3||1||A7||1");
            user.type("TXTCODFISPEM", "5902");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
    };
    const auto sendBothBack = [&] {
        typeItems("A7||1||M3||1||");
        user.answer("MAS SÃO DA EMPRESA: M3\n");
    };
    const auto correctCustomer = [&] {
        sendBothBack();
        user.type("TXTCODCLIPED", "C1");
    };
    EXPECT_EQ(depositsOf("C1", "5124", typeCfopOfItem), "A7|02;M3|01");
    EXPECT_EQ(depositsOf("C1", "5902", sendBothBack), "A7|02;M3|01");
    EXPECT_EQ(depositsOf("C3", "5902", correctCustomer), "A7|02;M3|01");
    EXPECT_EQ(depositsOf("C1", "1905", [&] { typeItems("A7||1||M3||1||"); }), "A7|02;M3|01") << "more of it";
    EXPECT_EQ(depositsOf("C3", "1905", [&] { typeItems("A7||1||M3||1||"); }), "A7|02;M3|01") << "his first";

    // They are the company's own after all.
    const auto correctCfop = [&] {
        typeItems("A7||1||M3||1||");
        user.type("TXTCODFISPED1", "5102");
    };
    EXPECT_EQ(depositsOf("C1", "5902", correctCfop), "A7|01;M3|01");
    for (const char* ofLine : {"", "1102"}) {  // typed before the main one
        const auto buyWhatWasStored = [&] {
            for (const auto& typed : {QMap<QString, QString>{{"TXTCODTDEPEM", "02"}, {"TXTQTDITEPEM", "1"}},
                                      {{"TXTCODFISPEM", ofLine}}})
                inItems([&] {
                    user.type("TXTCODMATPEM", "A7");
                    for (const auto& [control, text] : typed.asKeyValueRange()) user.type(control, text);
                    user.press("BTNOKMAT");
                    user.press("BTNSAIDA");
                });
            user.type("TXTCODFISPED1", "1102");
        };
        EXPECT_EQ(depositsOf("C1", "1905", buyWhatWasStored).section(';', -1), "A7|01") << ofLine;
    }
    const auto chooseCentral = [&] {
        inItems([&] {
            keys("A7|01|1||M3||1||");
            user.press("BTNSAIDA");
        });
    };
    EXPECT_EQ(depositsOf("C1", "5902", chooseCentral), "A7|01;M3|01");
    EXPECT_TRUE(alter(DMFATURA.TBFATURPED.integer("NUMEROPED"), kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODTDEPEM").endsWith("A7|01;M3|01"));
}

// The block of its deposit says so, where its own CFOP was forgotten.
TEST_F(ProductItems, NobodyIsChargedForHisMaterialBesideTheWorkOnIt) {
    change("ESTOQTDE", {"02"}, {{"CODPOSTDE", "T"}, {"FLAG_TDE", "B"}});
    // He used to bring M3, too, which is now the company's.
    for (const char* product : {"A7", "M3"})
        company.add("ESTOQDEP",
                    {{"CODMATDEP", product}, {"CODTDEDEP", "02"}, {"CODPOSDEP", "T"}, {"CLIFORDEP", "C1"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "M3"}, {"CODTDEDEP", "01"}, {"CODPOSDEP", "E"}, {"QTDEATU", 5}});
    addCfop("5.124", {{"FLAGTBFIS", "          N"}});
    addCfop("5.124M");
    addCfop("5.902", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    const char* const isBlocked = "DEPOSITO ESTÁ BLOQUEADO PARA FATURAMENTO";
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5124");
        inItems([&] {
            keys("M3||1||A7||10");
            refused("BTNOKMAT", isBlocked, "TXTCODTDEPEM");
            user.type("TXTCODFISPEM", "5902");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED VALLIQPED"), "1210|110");
    // More of it was worked on.
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            user.type("TXTQTDITEPEM", "12");
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALCONTPED VALLIQPED"), "1430|110");

    // Glue leaves the company's own stock, though he has sent some, too.
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5124M");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(rows("FATURPEM", "CODTDEPEM CODFISPEM").endsWith("01|5.124M"));

    // The work is added after his material was to go back alone.
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5902");
        typeItems("A7||10||");
        user.press("BTNOK");
    }));
    EXPECT_FALSE(alter(3, kHeader, [&] {
        user.type("TXTCODFISPED1", "5124");
        typeItems("M3||1||");
        user.answer(isBlocked);
        user.press("BTNOK");
        giveUp();
    }));

    // Or the order was saved for somebody else, whose material it isn't.
    company.add("CONTACLI", {{"CODIGOCLI", "C3"}, {"SITUATICLI", "A"}, {"ESTADOCLI", "SP"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C3");
        user.type("TXTCODFISPED1", "5124");
        typeItems("M3||1||A7||10||");
        user.press("BTNOK");
    }));
    EXPECT_FALSE(alter(4, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.answer(isBlocked);
        user.press("BTNOK");
        giveUp();
    }));
}

// The letter of its codes tells which one it is, also when the clerk has taken the other one's at first.
TEST_F(ProductItems, EachVanSellsWhatIsInIt) {
    for (const auto& [deposit, letter] : {std::pair{"03", ""}, {"04", "B"}}) {
        company.add("ESTOQTDE", {{"CODTDE", deposit}, {"CODPOSTDE", "E"}});
        company.add("ESTOQDEP",
                    {{"CODMATDEP", "M3"}, {"CODTDEDEP", deposit}, {"CODPOSDEP", "E"}, {"QTDEATU", 5}});
        addCfop(QString("5.904") + letter, {{"DEPCPARFIS", deposit}});
        addCfop(QString("5.104") + letter, {});
    }
    addCfop("5.104E", {});  // exempt goods
    addCfop("6.104", {});   // of either van
    const auto depositOf = [](int order) { return loaded(order).KTBPEDPRODUTOS.value(0).PEM_CODTDEPEM; };
    int number = 0;
    for (const auto& [cfop, other, deposit, otherDeposit] : {std::tuple{"5104", "5104B", "03", "04"},
                                                             {"5104B", "5104", "04", "03"},
                                                             {"5104B", "5104E", "04", "03"},
                                                             {"5104B", "6104", "04", "04"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("M3||1||");
            user.press("BTNOK");
        }));
        EXPECT_EQ(depositOf(++number), deposit) << cfop;
        EXPECT_TRUE(alter(number, kHeader, [&] {
            if (*other == '6') user.type("TXTCODCLIPED", "C2");
            user.type("TXTCODFISPED1", other);
            user.press("BTNOK");
        }));
        EXPECT_EQ(depositOf(number), otherDeposit) << other;
    }

    // Both vans sell under one code: the goods are where they are.
    ASSERT_TRUE(DMLIVROS.TBLIVROFIS.seek("5.104B"));
    EXPECT_TRUE(DMLIVROS.TBLIVROFIS.remove());
    change("ESTOQDEP", {"M3", "03"}, {{"QTDEATU", 0}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5104");
        typeItems("M3||1||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(depositOf(++number), "04");
}

// Only the letter of a van tells which one it is: 5.104E has the exempt goods of all of them, and of a fair.
TEST_F(ProductItems, ExemptGoodsAreSoldFromTheVanOrFairThatHasThem) {
    const auto isSoldFrom = [&](const char* deposit) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5104E");
            typeItems("M3||1||");
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CODTDEPEM").endsWith(deposit);
    };
    for (const char* code : {"5.104A", "5.104B", "5.104E"}) addCfop(code, {});
    for (const auto& [load, deposit, quantity] : {std::tuple{"5.904A", "03", 0}, {"5.904B", "04", 5}}) {
        addCfop(load, {{"DEPCPARFIS", deposit}});
        company.add("ESTOQTDE", {{"CODTDE", deposit}, {"CODPOSTDE", "E"}});
        company.add("ESTOQDEP",
                    {{"CODMATDEP", "M3"}, {"CODTDEDEP", deposit}, {"CODPOSDEP", "E"}, {"QTDEATU", quantity}});
    }
    EXPECT_TRUE(isSoldFrom("04"));
    addCfop("5.904E", {{"DEPCPARFIS", "03"}});
    change("LIVROFIS", {"5.904B"}, {{"DEPCPARFIS", ""}});
    addCfop("5.914", {{"DEPCPARFIS", "04"}});
    EXPECT_TRUE(isSoldFrom("04"));
}

TEST_F(ProductItems, ConsignedGoodsAndThoseOfAVanAreSoldFromWhereTheyStand) {
    change("ESTOQTDE", {"02"}, {{"CODPOSTDE", "P"}});
    company.add(
        "ESTOQDEP",
        {{"CODMATDEP", "A7"}, {"CODTDEDEP", "02"}, {"CODPOSDEP", "P"}, {"CLIFORDEP", "C1"}, {"QTDEATU", 20}});
    addCfop("5.917", {{"DEPCPARFIS", "02"}});
    addCfop("5.113", {});
    company.add("ESTOQTDE", {{"CODTDE", "03"}, {"CODPOSTDE", "E"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "M3"}, {"CODTDEDEP", "03"}, {"CODPOSDEP", "E"}, {"QTDEATU", 5}});
    addCfop("5.904", {{"DEPCPARFIS", "03"}});
    addCfop("5.104", {});
    company.add("ESTOQTDE", {{"CODTDE", "05"}, {"CODPOSTDE", "E"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "A7"}, {"CODTDEDEP", "05"}, {"CODPOSDEP", "E"}});
    addCfop("6.904", {{"DEPCPARFIS", "05"}});  // of a fair elsewhere, which is over
    for (const char* cfop : {"5113", "5104", "5102"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||M3||1||");
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODTDEPEM"), "A7|02;M3|01;A7|01;M3|03;A7|01;M3|01");

    // In January the old stock year isn't closed yet, and what a customer gets for the first time has no
    // balance.
    {
        const QScopedValueRollback january(znGERAL.DATADIA, QDate(2027, 1, 30));
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5113");
            typeItems("M3||1||");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODTDEPEM").endsWith(";M3|02"));
    }

    TmanFATURPED parcel = goodsOrder();  // of a branch, which has a deposit of its own
    parcel.campCODFISPED1 = "5.917";
    parcel.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "03";
    const int number = saved(parcel).campNUMEROPED;
    EXPECT_TRUE(alter(number, kHeader, [&] {
        user.type("TXTCODFISPED1", "5113");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[0].PEM_CODTDEPEM, "02");

    // Exempt goods have a letter, also where nothing else is left with customers.
    change("LIVROFIS", {"5.917"}, {{"DEPCPARFIS", ""}});
    addCfop("5.917E", {{"DEPCPARFIS", "02"}});
    addCfop("5.113E", {});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5113E");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODTDEPEM").endsWith(";A7|02"));

    // Drinks whose tax was paid by their maker leave under a code of their own. Some are sold to people from
    // another state.
    change("LIVROFIS", {"5.904"}, {{"DEPCPARFIS", ""}});
    addCfop("5.415", {{"DEPCPARFIS", "03"}});
    addCfop("6.104", {});
    for (const auto& [customer, cfop] : {std::pair{"C1", "5104"}, {"C2", "6104"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTCODFISPED1", cfop);
            typeItems("M3||1||");
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODTDEPEM").endsWith(";M3|03")) << cfop;
    }
    // They have bought the last ones, and order the next from the company.
    change("ESTOQDEP", {"M3", "03"}, {{"QTDEATU", 0}});
    const int last = rows("FATURPED", "NUMEROPED").section(';', -1).toInt();
    EXPECT_TRUE(alter(last, kHeader, [&] {
        user.type("TXTCODFISPED1", "6102");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(last).KTBPEDPRODUTOS[0].PEM_CODTDEPEM, "01");
    change("ESTOQDEP", {"M3", "03"}, {{"QTDEATU", 5}});

    // The crates in which they are lent are in the van, too, whatever is at a fair.
    company.add("ESTOQTDE", {{"CODTDE", "04"}, {"CODPOSTDE", "E"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "M3"}, {"CODTDEDEP", "04"}, {"CODPOSDEP", "E"}, {"QTDEATU", 50}});
    addCfop("5.914", {{"DEPCPARFIS", "04"}});
    company.add("ESTOQDEP", {{"CODMATDEP", "A7"}, {"CODTDEDEP", "03"}, {"CODPOSDEP", "E"}, {"QTDEATU", 5}});
    addCfop("5.920", {});
    for (const auto& [cfop, expected] : {std::pair{"5920", ";A7|5.920|03;M3|5.104|03"},
                                         {"5113", ";A7|5.113|02;M3|5.104|03"}}) {  // he has had them
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "5104");
            inItems([&] {
                keys("M3||1||A7||1|");
                user.type("TXTCODFISPEM", cfop);
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODFISPEM CODTDEPEM").endsWith(expected)) << cfop;
    }

    // He pays for one that he has lost, and brings it after all.
    addReturnCfop("1.202", {{"MATBASFFIS", "-"}});
    TmanFATURPED lost = goodsOrder();
    lost.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = "02";
    const int found = saved(lost).campNUMEROPED;
    EXPECT_TRUE(alter(found, kHeader, [&] {
        user.type("TXTCODFISPED1", "1202");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(found).KTBPEDPRODUTOS[0].PEM_CODTDEPEM, "01");

    // The office keeps them from being sold to others.
    for (const char* deposit : {"02", "03", "04"}) change("ESTOQTDE", {deposit}, {{"FLAG_TDE", "B"}});
    for (const char* cfop : {"5113", "5104"})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||1||M3||1||");
            user.press("BTNOK");
        }));
    EXPECT_TRUE(rows("FATURPEM", "CODMATPEM CODTDEPEM").endsWith(";A7|01;M3|01;A7|01;M3|01"));
}

TEST_F(ProductItems, TypedTaxesMustBeCompleteAndSurviveSaving) {
    withItems([&] {
        keys("A7||10");
        user.showTab("Cálculos");
        user.type("TXTALIPISCPEM", "1,65");
        refused("BTNOKMAT", "BLOCO \"DADOS DO PIS DA OPERAÇÃO \" PORÉM NÃO TODOS", "TXTINCPISCPEM");
        keys("800||13,2");
        user.press("BTNOKMAT");
    });
    EXPECT_EQ(rows("FATURPEM", "INCPISCPEM ALIPISCPEM VALPISCPEM VALFINCPEM"), "800|1.65|13.2|30");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            EXPECT_EQ(user.text("TXTVALPISCPEM"), "13,20");
            EXPECT_EQ(user.text("TXTVALFINCPEM"), "0,00");
            user.showTab("Cálculos");
            for (const char* name : {"TXTINCPISCPEM", "TXTALIPISCPEM", "TXTVALPISCPEM"}) user.type(name, "0");
            user.press("BTNOKMAT");
            keys("||");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "INCPISCPEM ALIPISCPEM VALPISCPEM"), "1000|0.65|6.5");
}

// As a shop does that sends them back, and withholds none itself.
TEST_F(ProductItems, ATypedSubstitutionNeedsNoMargin) {
    change("LIVROFIS", {"5.102"}, {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    withItems([&] {
        keys("A7||10");
        refused("BTNOKMAT", "NÃO FOI LOCALIZADO O IVA", "TXTCODMATPEM");
        user.showTab("Cálculos");
        user.type("TXTINCSTRPEM", "1300");
        user.type("TXTVALSTRPEM", "54");
        user.press("BTNOKMAT");
    });
    EXPECT_EQ(rows("FATURPED", "VALSTRPED"), "54");
}

TEST_F(ProductItems, AContributionThatTheNoteHasNoPlaceForIsRefused) {
    change("LIVROFIS", {"5.102"}, {{"CSTFINFIS", "07"}});
    withItems([&] {
        keys("A7||10");
        user.showTab("Cálculos");
        for (const char* name : {"TXTINCFINCPEM", "TXTALIFINCPEM", "TXTVALFINCPEM"}) user.type(name, "3");
        refused("BTNOKMAT", "VALOR DO COFINS PARA UM CST SEM TRIBUTAÇÃO", "TXTVALFINCPEM");
        for (const char* name : {"TXTINCFINCPEM", "TXTALIFINCPEM", "TXTVALFINCPEM"}) user.type(name, "0");
        user.press("BTNOKMAT");
    });
}

TEST_F(ProductItems, DeletedLineShowsAndCanBeTypedAgain) {
    withItems([&] {
        keys("A7||1||M3||2||A7|");
        user.answer("Confirma EXCLUSÃO do Produto deste pedido ?", "Sim");
        user.press("BTNEXCLUSAOPRODUTO");
        EXPECT_EQ(line("LBXPRODUTOS", 0).section('|', 1, 1), "   * Excluído *");
        EXPECT_EQ(user.text("LBLVALMATPED"), "200,00");
        keys("A7|");
        EXPECT_EQ(user.text("TXTCUSDIGPEM"), "100,0000");
        keys("|4|90|");
        // One that has become inactive can still be taken out, from the list.
        change("ESTOQMAT", {"M3"}, {{"SITUATIMAT", "N"}});
        user.key(Qt::Key_Down);
        user.key(Qt::Key_Down);
        user.answer("Confirma EXCLUSÃO", "Sim");
        user.key(Qt::Key_Delete);
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM VALITEPEM"), "A7|4|360");
}

// Its deposit is locked, and the cursor goes on to the quantity.
TEST_F(ProductItems, OneThatIsTypedAgainTakesTheSameKeys) {
    withItems([&] {
        keys("A7||10||");
        const std::pair<const char*, const char*> cases[] = {{"A7||5|90|", "5,0000|90,0000"},
                                                             {"A7|01|6|80|", "6,0000|80,0000"},
                                                             {"A7|7|70|", "7,0000|70,0000"},
                                                             {"A7||||", "7,0000|70,0000"}};
        for (const auto& [typed, figures] : cases) {
            keys(typed);
            EXPECT_EQ(line("LBXPRODUTOS", 0).section('|', 4, 5), figures) << typed;
            EXPECT_EQ(user.focused(), "TXTCODMATPEM") << typed;
        }
        keys("A7|");
        EXPECT_TRUE(QToolTip::text().endsWith("substitui a anterior: 7,0000."));
        for (const char* tab : {"Outras informações", "Geral"}) user.showTab(tab);
        user.focus("TXTCODMATPEM");
        for (const char* typed : {"", "8", "60"}) {
            user.key(Qt::Key_Tab);
            user.typeHere(typed);
        }
        user.answer("JÁ ESTÁ NO PEDIDO, COM O DEPÓSITO 01");
        keys("|A7|02|9||");
    });
    EXPECT_EQ(rows("FATURPEM", "CODTDEPEM QTDITEPEM CUSDIGPEM"), "01|9|60");
}

TEST_F(ProductItems, EnterThatIsHeldTooLongCountsOnce) {
    const auto keysAndHold = [&](const char* typed) {
        keys(typed);
        QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, "\r", true);
        for (int i = 0; i < 5; ++i) QApplication::sendEvent(QApplication::focusWidget(), &held);
    };
    withItems([&] {
        for (const char* typed : {"A7||5|", "90|", "M3||1||"}) keysAndHold(typed);
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM CUSDIGPEM"), "A7|5|90;M3|1|100");
}

TEST_F(ProductItems, ItemRefusalsLeadToTheirField) {
    set(flg05ABREDESCR, "S");
    change("ESTOQTDE", {"02"}, {{"FLAG_TDE", "B"}});
    company.add("LIVROFIS", {{"CODIGOFIS", "5.152"}, {"DEPCPARFIS", "01"}});
    company.add("LIVROFIS", {{"CODIGOFIS", "5.949"}, {"CSTICMFIS", "000"}, {"CSTPISFIS", "50"}});
    const struct {
        const char *tab, *control, *wrong, *right, *message, *faulty;
    } cases[] = {
        {"Geral", "TXTQTDITEPEM", "0", "1", "QUANTIDADE DE PRODUTO NÃO", nullptr},
        {"Geral", "TXTCUSDIGPEM", "0", "100", "VALOR UNITÁRIO DO PRODUTO NÃO", nullptr},
        {"Geral", "TXTQTDITEPEM", "100000", "1", "Custo total do produto: 10.000.000,0000", nullptr},
        {"Geral", "TXTCODTDEPEM", "02", "01", "", nullptr},
        {"Geral", "TXTCODFISPEM", "5152", "", "CONTRA-PARTIDA", "TXTCODTDEPEM"},
        {"Geral", "TXTCODFISPEM", "5949", "", "PIS", nullptr},
        {"Geral", "TXTITEMPCOPEM", "3", "0", "SEM O RESPECTIVO NÚMERO", "TXTNUMPCOPEM"},
        {"Outras informações", "TXTVALDCOMPEM", "100,01", "0", "MAIOR QUE O VALOR", nullptr},
        {"Outras informações", "TXTCODCESTPEM", "12", "", "CEST", nullptr},
        {"Outras informações", "TXTCODNVEPEM", "1234", "AA0001", "CODIFICAÇÃO NVE INVÁLIDA", nullptr},
        {"Outras informações", "TXTPDEVMATPEM", "50", "0", "IPI DEVOLVIDO", "TXTVDEVIPIPEM"},
    };
    withItems([&] {
        keys("A7||1");
        for (const auto& [tab, control, wrong, right, message, faulty] : cases) {
            user.showTab(tab);
            user.type(control, wrong);
            refused("BTNOKMAT", message, faulty ? faulty : control);
            user.type(control, right);
        }
        // Its tax situations are completed there.
        user.showTab("Geral");
        user.focus("TXTCODFISPEM");
        user.inForm("TFRMZNMANUT", [&] {
            EXPECT_EQ(LIVROFIS.table.text("CODIGOFIS"), "5.102");
            user.press("BTNSAIDA");
        });
        user.key(Qt::Key_F8);
        change("ESTOQCLF", {"01"}, {{"CODNCMCLF", "0000.00.00"}});
        refused("BTNOKMAT", "NCM SOMENTE ZEROS", "TXTCODMATPEM");
        change("ESTOQCLF", {"01"}, {{"CODNCMCLF", "7318.15.00"}});
        user.press("BTNOKMAT");
    });
}

TEST_F(ProductItems, FollowTheirProductWhenItIsCorrectedMeanwhile) {
    const auto correct = [&](double price) {
        user.focus("TXTCODMATPEM");
        user.inForm("TFRMZNMANUT", [&] {
            change("ESTOQMAT", {"A7"}, {{"PRECOVEN", price}});
            user.press("BTNSAIDA");
        });
        user.key(Qt::Key_F8);
    };
    const TmanFATURPED order = withItems([&] {
        keys("A7||3|");
        correct(80);
        EXPECT_EQ(user.text("TXTCUSDIGPEM") + " " + user.text("TXTQTDITEPEM"), "80,0000 3,0000");
        user.type("TXTCUSDIGPEM", "75");  // agreed on
        correct(90);
        user.press("BTNOKMAT");
    });
    EXPECT_EQ(order.campVALMATPED, 225);
}

TEST_F(ProductItems, CustomersOwnPriceIsFixedUnlessTheTotalIsTypedOrGoodsComeBackOrWereConsigned) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 70.0}});
    EXPECT_EQ(withItems([&] { keys("A7||1|M3||1|95|A7||2|M3||1||"); }).campVALMATPED, 235);
    addCfop("1.913", {{"OPERAFIS", "O"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    addCfop("5.114");
    for (const char* cfop : {"1913", "5114"}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            typeItems("A7||3|65|");
            user.press("BTNOK");
        }));
        EXPECT_EQ(DMFATURA.TBFATURPED.number("VALMATPED"), 195) << cfop;
    }
    change("LIVROFIS", {"5.102"}, {{"OPERAFIS", "D"}});
    EXPECT_EQ(withItems([&] { keys("A7||2|65|"); }).campVALMATPED, 130);
    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", "      S"}});
    const TmanFATURPED order = withItems([&] {
        EXPECT_EQ(user.text("LBLCUSDIGPEM"), "Valor Total (R$)");
        keys("A7||300000|1000|");
    });
    EXPECT_EQ(order.campVALMATPED, 1000);
}

// 500 a hundred, and 5 each once the register counts so.
TEST_F(ProductItems, ALineKeepsItsPriceUnitUntilItsProductIsTypedAnew) {
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   C"}, {"PRECOVEN", 500}});
    withItems([&] { keys("A7||100||"); });
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   U"}, {"PRECOVEN", 5}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|");
            EXPECT_EQ(user.text("LBLUNIVALPEM"), "por Centena");
            keys("200||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    user.answer("Novo No. do Pedido", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    withItems([&] { keys("A7||100||"); });
    EXPECT_EQ(rows("FATURPEM", "UNIVALPEM CUSUNIPEM VALITEPEM"), "C|500|1000;C|500|1000;U|5|500");
}

TEST_F(ProductItems, GoodsByTheThousandAreWorthTheirPrice) {
    change("ESTOQMAT", {"A7"}, {{"FLAG_MAT", "   M"}, {"PRECOVEN", 120}});
    withItems([&] {
        user.answer("ULTRAPASSA A 10 MILHÕES");
        keys("A7||100000||M3||100000|100|1||");
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM VALITEPEM"), "A7|12000;M3|100");
}

TEST_F(ProductItems, PricesAreChosenFromTheirTables) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 70.0}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 85.0}});
    const auto chooseFirst = [&](int key) {
        user.inForm("TFRMZNOPCAOcomGRID", [&] { keys("|"); });
        user.key(key);
    };
    withItems([&] {
        chooseFirst(Qt::Key_F2);
        keys("||1|A7||1|");
        chooseFirst(Qt::Key_F8);
        keys("|");
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CODPREPEM VALITEPEM"), "A7|ATACADO|85;M3||70");

    change("LIVROFIS", {"5.102"}, {{"FLAGTBFIS", "      S"}});  // totals are typed
    withItems([&] {
        keys("A7||3|");
        chooseFirst(Qt::Key_F8);
        EXPECT_EQ(user.text("TXTCUSDIGPEM"), "255,0000");
        user.type("TXTQTDITEPEM", "5");
        keys("||");
    });
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSUNIPEM VALITEPEM").section(';', 2), "A7|85|425");
    // Also once it is stored, until somebody types a total.
    for (const auto& [typed, expected] : {std::pair{"A7|4||", "A7|85|340"},
                                          {"A7|4|300|A7|3||", "A7|100|300"},
                                          {"A7|2|100|A7|4||", "A7|25|100"}}) {
        EXPECT_TRUE(alter(2, kHeader, [&] {
            typeItems(typed);
            user.press("BTNOK");
        }));
        EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSUNIPEM VALITEPEM").section(';', 2), expected);
    }

    // A single kilo costs 12.35.
    change("ESTOQMPR", {"A7", "ATACADO"}, {{"PREVENMPR", 12.345}});
    withItems([&] {
        keys("A7||1|");
        chooseFirst(Qt::Key_F8);
        keys("||");
    });
    EXPECT_TRUE(alter(3, kHeader, [&] {
        typeItems("A7|1000||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(3).campVALMATPED, 12345);
}

// 1000 was typed for ten pieces. Only four of them come back, were sold by the shop, are fetched now or go
// back to their owner. Whoever sells four weighs them anew.
TEST_F(ProductItems, ATypedTotalFollowsTheQuantityWhereItWasAgreedOnBefore) {
    addReturnCfop("1.202");
    addCfop("5.114");
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    addCfop("5.906", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* cfop : {"5.102", "1.202", "5.114", "5.117", "5.906"})
        change("LIVROFIS", {cfop}, {{"FLAGTBFIS", "      S"}});  // totals are typed
    withItems([&] { keys("A7||10|1000|"); });
    for (const auto& [cfop, total] :
         {std::pair{"1202", 400}, {"5114", 400}, {"5117", 400}, {"5906", 400}, {"5102", 1000}})
        for (const bool isPartFirst : {false, true}) {
            user.answer("Confirma Duplicação", "Sim");
            EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
            const int copy = DMFATURA.TBFATURPED.integer("NUMEROPED");
            EXPECT_TRUE(alter(copy, kHeader, [&, main = cfop] {
                if (isPartFirst) typeItems("A7|4||");
                user.type("TXTCODFISPED1", main);
                if (!isPartFirst) typeItems("A7|4||");
                user.press("BTNOK");
            }));
            EXPECT_EQ(loaded(copy).campVALMATPED, total) << cfop << isPartFirst;
        }

    // Whoever leaves the part before he names the note has its price, too, less the discount of the sale.
    const int sale = withItems([&] {
                         keys("A7||10|1000");
                         user.showTab("Outras informações");
                         user.type("TXTVALDCOMPEM", "50");
                         user.press("BTNOKMAT");
                     }).campNUMEROPED;
    issued(loaded(sale), 55);
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, sale) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(sale + 1, kHeader, [&] {
        typeItems("A7|4||");
        user.type("TXTCODFISPED1", "1202");
        nameSale();
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(sale + 1).campVALMATPED, 380);
}

// Less than half of the goods came back, and the customer was credited all of their freight.
TEST_F(ProductItems, WhoCopiesASaleToReturnAPartReadsThatAllOfItsFreightWouldGoBack) {
    addReturnCfop("1.202");
    TmanFATURPED sale = goodsOrder({{"A7", 10}});
    sale.campVALFREPED = 40;
    issued(saved(sale), 55);
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    for (const auto& [goods, isTold] : {std::pair{"", false}, {"A7|4||", true}, {"A7|3||", false}})
        EXPECT_TRUE(alter(2, kHeader, [&, items = goods, told = isTold] {
            typeItems(items);
            user.type("TXTCODFISPED1", "1202");
            nameSale();
            if (told) user.answer("DA VENDA: 40,00");
            user.press("BTNOK");
        }));
    EXPECT_TRUE(include(kHeader, [&] {  // or types it all
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        nameSale();
        user.showTab("Volumes");
        user.choose("CMBCODFRETPED", "0-Remetente(CIF)");
        user.type("TXTVALFREPED", "40");
        typeItems("A7||4||");
        user.answer("DA VENDA: 40,00");
        user.press("BTNOK");
    }));
}

TEST_F(ProductItems, ATotalTypedForAReturnStaysWhenItsQuantityIsCorrected) {
    addReturnCfop("1.202", {{"FLAGTBFIS", "      S"}});  // totals are typed
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        typeItems("A7||1|1000|");
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("A7|10||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "QTDITEPEM VALITEPEM"), "10|1000");
}

TEST_F(ProductItems, ATotalMadeOfThePriceInAFileFollowsTheQuantity) {
    addCfop("5.101", {{"FLAGTBFIS", "      S"}});  // totals are typed
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 70.0}});
    OrderOfFile file{"A"};
    FATURPED_PREPVAR(file.order, fmINCLUSAO);
    file.order.campNUMEROPED = 1;
    file.take({lineWith({{1, "30A"}, {38, "1X"}, {77, "5.101"}, {93, "C1"}})});
    for (const auto& [product, cents] : {std::pair{"A7", ""}, {"M3", "000000008000"}, {"Z1", "000000009500"}})
        file.take({lineWith({{1, "36A"}, {32, "000010"}, {38, cents}, {110, product}})});
    EXPECT_EQ(recordOrderOfFile(file), QStringList());
    EXPECT_TRUE(alter(1, kHeader, [&] {
        typeItems("A7|9,5||M3|9,5||Z1|9,5||");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM VALITEPEM"), "A7|950;M3|760;Z1|902.5");
}

TEST_F(ProductItems, ImportOfACompanyInTheSimplesNeedsItsCodes) {
    znGERAL.TIPOEMPSIM = "S";
    company.add("LIVROFIS", {{"CODIGOFIS", "3.102"},
                             {"OPERAFIS", "C"},
                             {"CSTICMFIS", "000"},
                             {"CSTIPIFIS", "00"},
                             {"CSTPISFIS", "50"},
                             {"CSTFINFIS", "50"}});
    include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "3102");
        user.answer("PARA NOTA DE ENTRADA");
        user.press("BTNRECEBER");
        inItems([&] {
            keys("A7||1");
            refused("BTNOKMAT", "CSO no CFOP 3.102: F8", "TXTCODFISPEM");
            change("LIVROFIS", {"3.102"}, {{"CSOSNFIS", "900"}});
            refused("BTNOKMAT", "NÚMERO DA ADIÇÃO", "TXTNUMADICPEM");
            keys("1");
            refused("BTNOKMAT", "NÚMERO SEQUENCIAL", "TXTSEQADICPEM");
            keys("1|||||||");
        });
        giveUp();
    });
}

TEST_F(ProductItems, StockCountsWhatTheOrderHoldsAsAvailable) {
    saved(goodsOrder({{"A7", 5}}));
    change("ESTOQDEP", {"A7", "01"}, {{"QTDEATU", 6}});
    set(flg13QTDNAODIS, "B");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7|7");
            refused("BTNOKMAT", "Saldo após faturamento:         -1,000", "TXTQTDITEPEM");
            keys("6||");
            set(flg13QTDNAODIS, "S");
            user.answer("Saldo se for confirmado", "Sim");
            keys("M3||1||||");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM"), "A7|6;M3|1");
}

TEST_F(ProductItems, WhatAQuoteHoldsIsThereForTheOrdersThatDeliverIt) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"FLAG_CTV", " S"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 100}});
    limitStock(10, {{"QTDEJACOT", -10}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        inItems([&] {
            keys("A7||4");
            refused("BTNOKMAT", "Saldo após faturamento:         -4,000", "TXTQTDITEPEM");
            giveUp();
        });
        user.type("TXTNUMCOTPED", "7");
        inItems([&] {
            keys("A7||11");
            refused("BTNOKMAT", "Saldo após faturamento:         -1,000", "TXTQTDITEPEM");
            keys("4||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
}

TEST_F(ProductItems, WhatAQuoteHoldsLeavesThoughOthersWerePromisedMoreThanThereIs) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"FLAG_CTV", " S"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 100}});
    limitStock(12, {{"QTDEPED", -3}, {"QTDEJACOT", -15}});  // three wait in another order
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        inItems([&] {
            keys("A7||10");
            refused("BTNOKMAT", "Saldo após faturamento:         -6,000", "TXTQTDITEPEM");
            keys("9||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
}

TEST_F(ProductItems, ItemsOfAPurchaseOrderAreTypedOneAfterTheOther) {
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 95}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.showTab("outras Informações");
        user.type("TXTNUMPCOPED", "EMPENHO 1");
        inItems([&] {
            keys("A7||4||17|M3||2|5||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM NUMPCOPEM ITEMPCOPEM"),
              "A7|4|EMPENHO 1|17;M3|2|EMPENHO 1|5");
}

// A shop has a deposit of its own. What was sold from a van, or had been left with the customer, is unloaded.
TEST_F(ProductItems, GoodsComeBackToTheDepositFromWhichTheyWereSold) {
    addReturnCfop("1.202", {{"MATBASFFIS", "-"}});
    for (const char* sale : {"5.104", "5.117"}) addCfop(sale);
    company.add("ESTOQTDE", {{"CODTDE", "03"}, {"CODPOSTDE", "P"}});
    int note = 55;
    for (const auto& [cfop, deposit, expected] : {std::tuple{"5.102", "02", "02"},
                                                  {"5.102", "01", "01"},
                                                  {"5.102", "03", "01"},
                                                  {"5.117", "02", "02"},
                                                  {"5.104", "02", "01"}}) {
        TmanFATURPED sale = goodsOrder({{"A7", 5}});
        sale.campCODFISPED1 = sale.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        sale.KTBPEDPRODUTOS[0].PEM_CODTDEPEM = deposit;
        issued(saved(sale), note);
        for (const bool isNamedFirst : {true, false}) {
            const auto name = [&] {
                nameSale();
                user.type("TXTNFREFEPED", QString::number(note));
            };
            EXPECT_TRUE(include(kHeader, [&] {
                user.type("TXTCODCLIPED", "C1");
                user.type("TXTCODFISPED1", "1202");
                if (isNamedFirst) name();
                typeItems("A7||1||");
                if (!isNamedFirst) name();
                user.press("BTNOK");
            }));
            EXPECT_EQ(rows("FATURPEM", "CODTDEPEM").section(';', -1), expected)
                << cfop << " " << deposit << " " << isNamedFirst;
        }
        ++note;
    }
}

TEST_F(ProductItems, GoodsComeBackThatAreNoLongerSold) {
    addReturnCfop("1.202");
    issued(saved(goodsOrder({{"A7", 5}, {"M3", 5}})), 55);
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", QString(11, ' ') + "B"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        nameSale();
        inItems([&] {
            keys("A7||2||M3||3||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM QTDITEPEM"), "1|A7|5;1|M3|5;2|A7|2;2|M3|3");

    // So do those that were lent, and also with a copy. What others store here leaves in the same way.
    addCfop("1.909", {{"OPERAFIS", "O"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    // And what has expired is destroyed.
    for (const char* cfop : {"5.906", "5.923", "5.927"})
        addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const char* cfop : {"1909", "5906", "5923", "5927"}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", cfop);
            inItems([&] {
                for (const char* product : {"A7", "M3"}) {
                    user.type("TXTCODMATPEM", product);
                    user.type("TXTQTDITEPEM", "1");
                    user.press("BTNOKMAT");
                }
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        const int copy = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(rows("FATURPEM", "NUMPEDPEM CODMATPEM QTDITEPEM")
                        .endsWith(QString(";%1|A7|1;%1|M3|1;%2|A7|1;%2|M3|1").arg(copy - 1).arg(copy)))
            << cfop;
    }
}

TEST_F(ProductItems, OneThatHasEndedCanBeLoweredInAWaitingOrderButNotRaised) {
    withItems([&] { keys("A7||10||M3||10||"); });
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", QString(11, ' ') + "B"}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            for (const char* product : {"A7", "M3"}) {
                keys(QString(product) + "|");
                user.type("TXTQTDITEPEM", "11");
                refused("BTNOKMAT", "SÓ PODE DIMINUIR", "TXTQTDITEPEM");
                user.type("TXTQTDITEPEM", "3");
                user.press("BTNOKMAT");
                keys(QString(product) + "|");
                user.type("TXTQTDITEPEM", "4");  // as he meant
                user.press("BTNOKMAT");
            }
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM"), "A7|4;M3|4");
}

// And one month later some more.
TEST_F(ProductItems, AShopPaysForWhatItHasSoldOfATitleThatIsOutOfPrint) {
    addCfop("5.917", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("5.114");
    TmanFATURPED parcel = goodsOrder({{"A7", 10}});
    parcel.campCODFISPED1 = "5.917";
    issued(saved(parcel), 55);
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    for (const auto& [copied, quantity] : {std::pair{1, "4"}, {2, "3"}}) {
        user.answer("Confirma Duplicação", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, copied) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(alter(copied + 1, kHeader, [&] {
            user.type("TXTCODFISPED1", "5114");
            inItems([&] {
                keys(QString("A7|%1||").arg(quantity));
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
    }
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALMATPED"), "5.917|1000;5.114|400;5.114|300");
}

TEST_F(ProductItems, WhoCopiesABillInAdvanceOfEndedGoodsIsToldThatTheyCanOnlyBeDelivered) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    TmanFATURPED bill = goodsOrder({{"A7", 10}, {"M3", 10}, {"Z1", 10}});
    bill.campCODFISPED1 = "5.922";
    issued(saved(bill), 55);
    change("ESTOQMAT", {"A7"}, {{"SITUATIMAT", "N"}});
    change("ESTOQMAT", {"M3"}, {{"FLAG_MAT", QString(11, ' ') + "B"}});
    user.answer("bloqueado para venda: A7, M3.", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODFISPED1", "5117");
        inItems([&] {
            keys("A7|4||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "NUMPEDPEM CODMATPEM CODFISPEM QTDITEPEM"),
              "1|A7|5.922|10;1|M3|5.922|10;1|Z1|5.922|10;2|A7|5.117|4;2|M3|5.117|10;2|Z1|5.117|10");
}

TEST_F(ProductItems, GoodsComeBackAtThePriceOfTheirSale) {
    addCfop("1.202", {{"OPERAFIS", "D"}, {"CSTIPIFIS", "00"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    TmanFATURPED sale = goodsOrder({});
    addProduct(sale, "A7", 12000, 9.5).PEM_VALDCOMPEM = 50;
    addProduct(sale, "M3", 10, 95);
    issued(saved(sale), 55);
    for (const bool isNamedFirst : {true, false})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", "1202");
            if (isNamedFirst) nameSale();
            inItems([&] {
                keys("A7||12000||M3||1|97|Z1||1||");
                user.press("BTNSAIDA");
            });
            if (!isNamedFirst) nameSale();
            user.answer("Produto Z1: 0,0000 na nota");
            user.press("BTNOK");
        }));
    for (const int order : {2, 3}) {
        const auto lines = loaded(order).KTBPEDPRODUTOS;
        EXPECT_EQ(lines[0].PEM_VALITEPEM, 113950) << order;
        EXPECT_EQ(lines[1].PEM_CUSUNIPEM, 97) << "as it was typed";
        EXPECT_EQ(lines[2].PEM_CUSUNIPEM, 100) << "was not sold with that note";
    }

    TmanFATURPED other = goodsOrder({});
    for (const char* product : {"A7", "M3"}) addProduct(other, product, 10, 70);
    addProduct(other, "Z1", 1, 1200).PEM_CODUNIPEM = "CX";
    issued(saved(other), 56);
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.showTab("Finalidade");
        user.type("TXTNFREFEPED", "56");
        user.answer("nesta\nProduto Z1: 0,0000 na nota");  // beside A7; it was sold by the box
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, 70);
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[1].PEM_CUSUNIPEM, 97);
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[2].PEM_CUSUNIPEM, 100);
    addCfop("1.949", {{"OPERAFIS", "O"},
                      {"MATBASFFIS", "N"},
                      {"CSTIPIFIS", "03"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    const double returned = loaded(3).KTBPEDPRODUTOS[0].PEM_VALITEPEM;
    for (const auto& [order, cfop] : {std::pair{3, "1949"}, {2, "5102"}})
        EXPECT_TRUE(alter(order, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.showTab("Finalidade");
            user.choose("RADFINANFEPED", "1 - NFe Normal");
            user.type("TXTNFREFEPED", "0");
            user.type("TXTDTREFEPED", "");
            user.press("BTNOK");
        }));
    EXPECT_EQ(loaded(3).KTBPEDPRODUTOS[0].PEM_VALITEPEM, returned) << "were never delivered";
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, 100) << "was a sale";
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[1].PEM_CUSUNIPEM, 97);

    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 85.0}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        inItems([&] {
            keys("A7||12000|");
            user.inForm("TFRMZNOPCAOcomGRID", [&] { keys("|"); });
            user.key(Qt::Key_F8);
            keys("|");
            user.press("BTNSAIDA");
        });
        nameSale();
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(5).KTBPEDPRODUTOS[0].PEM_VALITEPEM, 113950) << "had the price of a table at first";
}

TEST_F(ProductItems, AKiloAndAHalfAndManyPiecesComeBackToTheCentAndWhatWasFreeForNothing) {
    addReturnCfop("1.202");
    TmanFATURPED sale = goodsOrder({});
    addProduct(sale, "A7", 1.5, 3.35).PEM_VALDCOMPEM = 1;
    addProduct(sale, "M3", 2).PEM_VALDCOMPEM = 200;
    addProduct(sale, "Z1", 36000, 0.45).PEM_VALDCOMPEM = 100;
    issued(saved(sale), 55);
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        nameSale();
        inItems([&] {
            keys("A7||1,5||M3||1||Z1||36000||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM QTDITEPEM VALITEPEM").section(';', 3),
              "A7|1.5|4.03;M3|1|0;Z1|36000|16100");
}

TEST_F(ProductItems, ThePartOfACopiedSaleThatComesBackHasItsPartOfDiscountAndTypedTaxes) {
    addReturnCfop("1.202");
    for (const double price : {100, 80}) {  // the list price, and a typed one
        TmanFATURPED sale = goodsOrder({});
        auto& line = addProduct(sale, "A7", 10, price);
        line.PEM_VALDCOMPEM = 50;
        line.PEM_ISICMSINFORMADO = true;
        line.PEM_INCICMPEM = 500;
        line.PEM_VALICMPEM = 90;
        const int number = issued(saved(sale), int(price)).campNUMEROPED;
        user.answer("Pedido selecionado", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(alter(number + 1, kHeader, [&] {
            user.type("TXTCODFISPED1", "1202");
            user.showTab("Finalidade");
            user.choose("RADFINANFEPED", "4 - NFe de Devolução");
            user.type("TXTNFREFEPED", QString::number(price));
            user.type("TXTDTREFEPED", "05032026");
            inItems([&] {
                keys("A7|1||");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_DOUBLE_EQ(loaded(number + 1).campVALCONTPED, (price - 5) * 1.1);
        EXPECT_EQ(loaded(number + 1).campVALICMPED, 9);
    }
}

// He reads that the discount stays, and gives the part its own before the note is named.
TEST_F(ProductItems, APartOfACopiedSaleThatGotItsPartOfTheDiscountComesBackForWhatWasPaid) {
    addReturnCfop("1.202");
    for (const double price : {100, 80}) {  // the list price, and a typed one
        TmanFATURPED sale = goodsOrder({});
        addProduct(sale, "A7", 10, price).PEM_VALDCOMPEM = 50;
        const int number = issued(saved(sale), int(price)).campNUMEROPED;
        user.answer("Pedido selecionado", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(alter(number + 1, kHeader, [&] {
            inItems([&] {
                keys("A7|2|");
                user.showTab("Outras informações");
                user.type("TXTVALDCOMPEM", "10");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.type("TXTCODFISPED1", "1202");
            user.showTab("Finalidade");
            user.choose("RADFINANFEPED", "4 - NFe de Devolução");
            user.type("TXTNFREFEPED", QString::number(price));
            user.type("TXTDTREFEPED", "05032026");
            user.press("BTNOK");
        }));
        EXPECT_DOUBLE_EQ(loaded(number + 1).campVALCONTPED, 2 * (price - 5) * 1.1);
    }
}

// Floss of 5.405 was sold beside a drill of 5.102. Its return was refused when the drill was deleted after
// 1.202 had been typed.
TEST_F(ProductItems, APartOfACopiedSaleComesBackUnderItsOwnCodeThoughWhatHadTheMainOneStays) {
    addCfop("5.405");
    for (const char* code : {"1.202", "1.411"}) addReturnCfop(code);
    TmanFATURPED sale = goodsOrder({{"A7", 1}, {"M3", 5}});
    sale.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "5.405";
    const int number = issued(saved(sale), 1).campNUMEROPED;
    user.answer("Pedido selecionado", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(number + 1, kHeader, [&] {
        user.type("TXTCODFISPED1", "1202");
        removeItem("A7");
        inItems([&] {
            keys("M3|2||");
            user.press("BTNSAIDA");
        });
        user.showTab("Finalidade");
        user.choose("RADFINANFEPED", "4 - NFe de Devolução");
        user.type("TXTNFREFEPED", "1");
        user.type("TXTDTREFEPED", "05032026");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(number + 1).campCODFISPED1, "1.411");
}

TEST_F(ProductItems, ThePartOfACopiedSaleHasItsPartOfDiscountAlsoWhereTotalsAreTyped) {
    const Installation::Values hasTotals{{"FLAGTBFIS", "      S"}},
        isReturn{{"OPERAFIS", "D"}, {"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}};
    addCfop("5.101", hasTotals);
    addCfop("1.201", isReturn + hasTotals);
    addCfop("1.202", isReturn);
    for (const auto& [cfop, typed] : {std::pair{"1202", "A7|1||"}, {"1201", "A7|1|5|"}}) {
        TmanFATURPED sale = goodsOrder({});
        sale.campCODFISPED1 = "5.101";
        takeMainCfop(sale);
        addProduct(sale, "A7", 10, 100).PEM_VALDCOMPEM = 50;
        const int number = issued(saved(sale), sale.campNUMEROPED).campNUMEROPED;
        user.answer("Pedido selecionado", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_TRUE(alter(number + 1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.showTab("Finalidade");
            user.choose("RADFINANFEPED", "4 - NFe de Devolução");
            user.type("TXTNFREFEPED", QString::number(number));
            user.type("TXTDTREFEPED", "05032026");
            inItems([&] {
                keys(typed);
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number + 1).campVALCONTPED, 5.5) << cfop;
    }
}

TEST_F(ProductItems, UsedGoodsComeBackUnderTheDescriptionWithWhichTheyWereSold) {
    addReturnCfop("1.202");
    TmanFATURPED sale = goodsOrder({{"A7", 1}, {"M3", 1}});
    sale.KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER = {"MESA REDONDA", "RESTAURADA"};
    issued(saved(sale), 1);
    change("ESTOQMAT", {"M3"}, {{"NOMEMAT", "PARAFUSO M3 ZINCADO"}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1202");
        user.showTab("Finalidade");
        user.choose("RADFINANFEPED", "4 - NFe de Devolução");
        user.type("TXTNFREFEPED", "1");
        user.type("TXTDTREFEPED", "05032026");
        typeItems("A7||1||M3||1||");
        user.press("BTNOK");
    }));
    const auto lines = loaded(2).KTBPEDPRODUTOS;
    EXPECT_EQ(lines[0].PEM_TBDESCRMATSER, sale.KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER);
    EXPECT_EQ(lines[1].PEM_TBDESCRMATSER, QStringList{"PARAFUSO M3 ZINCADO"});
}

TEST_F(ProductItems, GoodsComeBackFromAFreeTradeZoneForWhatWasPaid) {
    for (const char* situation : {"040", "050"}) company.add("ESTOQTRI", {{"CODIGOTRI", situation}});
    addCfop("2.202", {{"OPERAFIS", "D"},
                      {"CSTICMFIS", "050"},
                      {"CSTIPIFIS", "00"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    change("CONTACLI", {"C2"}, {{"FLAG_CLI", "   A" + QString(11, ' ') + "S"}});
    TmanFATURPED sale = goodsOrder({});
    sale.campCODCLIPED = "C2";
    sale.campCODFISPED1 = "6.102";
    addProduct(sale, "A7", 10).PEM_CSTICMPEM = "040";
    issued(saved(sale), 55);
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "2202");
        nameSale();
        inItems([&] {
            keys("A7||");
            EXPECT_EQ(user.text("LBLNOMECSTICMPEM").left(3), "040") << "as it was sold";
            keys("10||||");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALIPIPED VALDESCPED VALCONTPED"),
              "1000|100|220|880;1000|100|220|880");
}

TEST_F(ProductItems, GoodsGoBackAtThePriceOfTheirPurchase) {
    addCfop("5.202", {{"OPERAFIS", "D"}, {"CSTIPIFIS", "53"}, {"CSTPISFIS", "49"}, {"CSTFINFIS", "49"}});
    TmanLIVRODOC purchase = noteOfSupplier();
    TKTBMERSERePRO& item = purchase.KTBMERSERePRO.emplace_back();
    item.MER_CODMATMER = "A7";
    item.MER_QTDITEMER = 10;
    item.MER_CUSUNIMER = 60;
    item.MER_VALITEMER = 600;
    item.MER_VALDESCMER = 50;
    item.MER_OUTICMMER = 550;
    TKTBMERSERePRO otherLot = item;
    otherLot.MER_CUSUNIMER = 70;
    otherLot.MER_VALITEMER = 700;
    purchase.KTBMERSERePRO << otherLot;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "D"));
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5202");
        nameSale();
        user.press("CHKNFPROPRPED");
        inItems([&] {
            keys("A7||2||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, 60);

    // The supplier's price is corrected while the goods wait.
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");
    purchase.KTBMERSERePRO[0].MER_VALDESCMER = 250;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "D"));
    EXPECT_TRUE(faultOfWaitingOrder(loaded(1)).startsWith("O PREÇO DA COMPRA FOI CORRIGIDO"));
    user.answer("Confirma Duplicação", "Sim");
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, 50);
    for (const char* typed : {"", "A7||2|45|"}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            EXPECT_EQ(user.text("LBLVALMATPED"), "100,00");
            typeItems(typed);
            user.press("BTNOK");
        }));
    }
    purchase.KTBMERSERePRO[0].MER_VALDESCMER = 50;
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "D"));
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, 45) << "typed";
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");
}

// An order of ten pieces with 125.00 off was split into two of five, with 125.00 off each.
TEST_F(ProductItems, WhoChangesAQuantityReadsThatItsDiscountStays) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_VALDCOMPEM = 125;
    saved(order);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7||5|");
            EXPECT_TRUE(QToolTip::text().startsWith("O desconto continua R$ 125,00."));
            keys("|");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
}

// A refused load names its quote, too. Who typed the products before their note had those of 5.405 come back
// under 1.202.
TEST_F(ProductItems, WhatWasQuotedComesBackUnderTheCodeOfItsSaleInWhateverOrderItIsTyped) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    for (const char* code : {"1.202", "1.411"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    addQuote("5.405", {{"A7", "5.102"}, {"M3", ""}});
    deliverQuoted("C1", "A7||2||M3||2||");
    issued(loaded(1), 55);
    for (const bool isNamedFirst : {true, false}) {
        takeBack("C1", "1202", "A7||1||M3||1||", isNamedFirst);
        EXPECT_EQ(loaded(isNamedFirst ? 2 : 3).KTBPEDPRODUTOS[1].PEM_CODFISPEM, "1.411") << isNamedFirst;
    }
}

// A neighbour beyond the border has taken pipes that were quoted at home, and sends some back to be changed:
// the return was refused, as they came back under 2.411.
TEST_F(ProductItems, WhatWasQuotedAtHomeComesBackFromAnotherStateUnderTheCodeOfItsSale) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    for (const char* code : {"2.202", "2.411"}) addReturnCfop(code, {{"MATBASFFIS", "-"}});
    addQuote("5.102", {{"A7", ""}, {"M3", "5.405"}});
    deliverQuoted("C2", "A7||2||M3||2||");
    issued(loaded(1), 55);
    for (const bool isNamedFirst : {true, false}) takeBack("C2", "2202", "M3||0,5||", isNamedFirst);
    user.answer("Confirma Duplicação", "Sim");
    user.answer("mais uma entrega", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1));
    ASSERT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(4, kHeader, [&] {
        user.type("TXTCODFISPED1", "2202");
        nameSale();
        typeItems("M3||1||");
        removeItem("A7");
        user.press("BTNOK");
    }));
    for (const int number : {2, 3, 4}) {
        const TmanFATURPED back = loaded(number);
        EXPECT_EQ(back.campCODFISPED1, "2.202") << number;
        EXPECT_EQ(back.cfopOf(back.KTBPEDPRODUTOS[0]), "2.202") << number;
    }
}

// Whoever sent tyres of 1.403 back under 5.202 owed 18.00 of ICMS on 100.00 that he had never got back.
TEST_F(ProductItems, EachProductIsReturnedUnderTheCodeForWhatItWasWhateverIsTypedForAll) {
    for (const char* code : {"010", "060"}) company.add("ESTOQTRI", {{"CODIGOTRI", code}});
    for (const auto& [code, name] : {std::pair{"B1", "BOLO"},
                                     {"E1", "CASTANHA"},
                                     {"U1", "FORNO USADO"},
                                     {"T1", "TINTA"},
                                     {"G1", "GELADEIRA"}})
        company.add("ESTOQMAT", {{"CODIGOMAT", code},
                                 {"NOMEMAT", name},
                                 {"SITUATIMAT", "A"},
                                 {"CODUNIMAT", "UN"},
                                 {"CLASFISMAT", "01"},
                                 {"PRECOVEN", 100}});
    addCfop("1.403", {{"OPERAFIS", "C"}});
    for (const char* code : {"5.502", "5.551"}) addCfop(code);
    const auto addReturn = [&](const char* code) {
        addCfop(code, {{"OPERAFIS", "D"},
                       {"MATBASFFIS", *code == '1' ? "-" : "N"},
                       {"CSTICMFIS", QString(code).endsWith("411") ? "060" : "000"},
                       {"CSTIPIFIS", *code == '1' ? "03" : "53"},
                       {"CSTPISFIS", *code == '1' ? "98" : "49"},
                       {"CSTFINFIS", *code == '1' ? "98" : "49"}});
    };
    for (const char* code :
         {"1.201", "1.202", "1.202D", "1.410", "1.411", "1.504", "1.553", "5.202", "5.411", "5.553"})
        addReturn(code);
    for (const char* code : {"5.405", "5.104A", "5.120A"}) addCfop(code, {{"CSTICMFIS", "060"}});
    addCfop("5.103S", {{"CSTICMFIS", "010"}});
    addCfop("5.929A", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTICMFIS", "060"}});
    change("ESTOQRED", {"01", "TD"}, {{"STRPERRED", 40}});
    const TmanFATURPED sale = withItems([&] {
        keys("A7||10|");
        for (const auto& [product, cfop] : {std::pair{"M3||10|", "5405"},
                                            {"Z1||10|", "5104A"},
                                            {"B1||10|", "5103S"},
                                            {"E1||10|", "5502"},
                                            {"U1||10|", "5551"},
                                            {"T1||10|", "5929A"},
                                            {"G1||10|", "5120A"}}) {
            user.press("BTNOKMAT");
            keys(product);
            user.type("TXTCODFISPEM", cfop);
        }
        user.press("BTNOKMAT");
    });
    issued(sale, 55);
    TmanLIVRODOC purchase = noteOfSupplier();
    for (const auto& [product, cfop, icms] :
         {std::tuple{"A7", "1.102", 180}, {"M3", "1.403", 0}, {"Z1", "1.102", 0}, {"U1", "1.551", 180}}) {
        TKTBMERSERePRO& item = purchase.KTBMERSERePRO.emplace_back();
        item.MER_CODMATMER = product;
        item.MER_CODFISMER = cfop;
        item.MER_QTDITEMER = 10;
        item.MER_CUSUNIMER = 100;
        item.MER_VALITEMER = 1000;
        (icms == 0 ? item.MER_OUTICMMER : item.MER_INCICMMER) = 1000;
        item.MER_ALIQICMMER_AliquotaPropria = icms == 0 ? 0 : 18;
        item.MER_VALICMMER = icms;
    }
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "D"));

    const auto giveBack = [&](const QString& main, const char* products, bool isNamedFirst) {
        const auto name = [&] {
            nameSale();
            if (main.startsWith('5')) user.press("CHKNFPROPRPED");
        };
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", main);
            if (isNamedFirst) name();
            inItems([&] {
                keys(products);
                user.press("BTNSAIDA");
            });
            if (!isNamedFirst) name();
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
        QString found = order.campCODFISPED1;
        for (const TTKTBPEMSERePRO& line : order.KTBPEDPRODUTOS)
            found += QString("|%1 %2").arg(line.PEM_CODFISPEM).arg(line.PEM_VALICMPEM);
        return found;
    };
    for (const bool isNamedFirst : {true, false})
        for (const QString place : {"1", "5"}) {
            const auto expected = [&](const char* text) { return QString(text).replace('#', place); };
            for (const char* main : {"202", "411"}) {
                EXPECT_EQ(giveBack(place + main, "A7||1||M3||1||", isNamedFirst),
                          expected(*main == '2' ? "#.202|#.202 18|#.411 0" : "#.411|#.202 18|#.411 0"));
                EXPECT_EQ(giveBack(place + main, "M3||1||", isNamedFirst), expected("#.411|#.411 0"));
            }
        }
    // From a van, at the till or straight from the factory, only a letter told that the ICMS had been
    // withheld earlier, or was withheld then.
    for (const char* main : {"1202", "1411"})
        for (const char* product : {"Z1||1||", "T1||1||", "G1||1||"})
            EXPECT_EQ(giveBack(main, product, true), "1.411|1.411 0");
    for (const char* main : {"1202", "1410"}) EXPECT_EQ(giveBack(main, "B1||1||", true), "1.410|1.410 18");
    // Consumers bring back what has the same letter, and had nothing withheld.
    for (const auto& [added, expected] :
         {std::pair{"1.201S", "1.410|1.410 18"}, {"1.410S", "1.410S|1.410S 18"}}) {
        addReturn(added);
        EXPECT_EQ(giveBack("1202", "B1||1||", true), expected);
    }
    // Nobody has exported it.
    for (const char* main : {"1202", "1504"}) EXPECT_EQ(giveBack(main, "E1||1||", true), "1.504|1.504 18");
    for (const char* main : {"1202", "1553"}) EXPECT_EQ(giveBack(main, "U1||1||", true), "1.553|1.553 18");
    EXPECT_EQ(giveBack("5202", "U1||1||", true), "5.553|5.553 18");
    // The office has a variant for all that comes back, and has entered a whole purchase under 1.102.
    for (const bool isNamedFirst : {true, false}) {
        EXPECT_EQ(giveBack("1202D", "A7||1||M3||1||", isNamedFirst), "1.202D|1.202D 18|1.411 0");
        EXPECT_EQ(giveBack("5411", "Z1||1||", isNamedFirst), "5.411|5.411 0");
    }
}

TEST_F(ProductItems, GoodsAreBoughtGoBackMoveAndAreLostAtThePriceThatWasPaidLastAndPutIntoKitsAtTheirCost) {
    addCfop("5.202", {{"OPERAFIS", "D"}});
    addCfop("5.152", {{"OPERAFIS", "T"}, {"MATBASFFIS", "N"}});
    for (const char* cfop : {"5.926", "5.927"}) addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addReturnCfop("1.209");
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    change("ESTOQMAT", {"A7"}, {{"ULTVALENT", 0.4567}, {"CUSMEDENT", 0.4}, {"FLAG_MAT", "   M"}});
    company.add("ESTOQMOV", {{"CODMATMOV", "A7"},
                             {"TIPONFMOV", "E"},
                             {"ORIGEMMOV", KORIGEM_COMPRA},
                             {"DATACONT", znGERAL.DATADIA},
                             {"VALUNIMOV", 0.45672}});
    change("ESTOQMAT", {"M3"}, {{"ULTVALENT", 20}, {"CUSMEDENT", 17}});
    change("ESTOQMAT", {"Z1"}, {{"ULTVALENT", 19}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "Z1"}, {"PREVENTPR", 21}});
    for (const auto& [first, corrected] : {std::pair{"1102", "1102"},
                                           {"5102", "1102"},
                                           {"1102", "5102"},
                                           {"5202", "5202"},
                                           {"5102", "5152"},  // C1 is a branch with a price of its own
                                           {"5152", "1209"},
                                           {"5102", "5927"},
                                           {"5102", "5926"}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTCODFISPED1", first);
            inItems([&] {
                keys("A7||1000||M3||1||Z1||1||");
                user.press("BTNSAIDA");
            });
            user.type("TXTCODFISPED1", corrected);
            user.press("BTNOK");
        }));
    EXPECT_EQ(
        rows("FATURPEM", "CUSDIGPEM"),
        "456.72;20;21;456.72;20;21;100;100;21;456.72;20;19;456.72;20;21;456.72;20;21;456.72;20;19;400;17;60");
}

// Four kits made of goods for 1781.60 stood in the stock with 3196.00.
TEST_F(ProductItems, ANewKitIsNotProposedAtItsSalePrice) {
    addCfop("1.926", {{"OPERAFIS", "O"},
                      {"MATBASFFIS", "N"},
                      {"CSTIPIFIS", "03"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    change("ESTOQMAT", {"Z1"}, {{"CUSMEDENT", 0}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "1926");
        inItems([&] {
            keys("Z1||4");
            refused("BTNOKMAT", "VALOR UNITÁRIO", "TXTCUSDIGPEM");
            keys("445,40|A7||1||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "60;445.4");
}

// He was to be charged for the scrap that he had brought.
TEST_F(ProductItems, WhatAQuoteIsToBuyIsBoughtAtItsPrice) {
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    addCfop("2.102", {{"OPERAFIS", "C"},
                      {"MATBASFFIS", "N"},
                      {"CSTIPIFIS", "03"},
                      {"CSTPISFIS", "98"},
                      {"CSTFINFIS", "98"}});
    change("ESTOQMAT", {"A7"}, {{"ULTVALENT", 80}});
    addQuote("1.102", {{"A7", ""}});
    for (const char* seller : {"C1", "C2"}) deliverQuoted(seller, "A7||1||");
    EXPECT_EQ(rows("FATURPED", "CODFISPED1 VALLIQPED"), "1.102|0;2.102|0");
    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM CUSDIGPEM"), "M|100;M|100;C|0");
}

TEST_F(ProductItems, WhatWasStoredAsAPurchaseOrALossIsSoldAtItsSalePrice) {
    addCfop("5.927", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    for (const char* product : {"A7", "M3", "Z1"}) change("ESTOQMAT", {product}, {{"ULTVALENT", 20}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "Z1"}, {"PREVENTPR", 21}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTCODFISPED1", "5927");
        inItems([&] {
            keys("A7||1||M3||1|33|Z1||1||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "20;33;20");
    change("ESTOQMAT", {"A7"}, {{"ULTVALENT", 25}});
    const auto correct = [&] {
        for (const auto& [cfop, prices] : {std::pair{"5102", "100;33;21"},
                                           {"1102", "25;33;21"},
                                           {"5927", "25;33;20"},
                                           {"5102", "100;33;21"}}) {
            EXPECT_TRUE(alter(1, kHeader, [&] {
                user.type("TXTCODFISPED1", cfop);
                user.press("BTNOK");
            }));
            EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), prices) << cfop;
        }
    };
    correct();
    // Earlier versions haven't noted what was typed.
    for (const char* product : {"A7", "M3"})
        change("FATURPEM", {1, "M", product}, {{"FLAG_PEM", "NNSN NNNNNNS"}});
    correct();

    // For a quote that is only named by mistake.
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 1}, {"CUSUNIPEM", 81}});
    for (const char* cfop : {"1102", "5102"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODFISPED1", cfop);
            user.type("TXTNUMCOTPED", "7");
            typeItems("");
            user.type("TXTNUMCOTPED", "");
            user.press("BTNOK");
        }));
    EXPECT_EQ(figure("FATURPEM", {1, "M", "A7"}, "CUSDIGPEM"), 100);
}

TEST_F(ProductItems, AStoredPurchaseHasThePriceOfTheSellerToWhomItIsCorrected) {
    change("LIVROFIS", {"1.102"}, {{"CSTIPIFIS", "03"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    change("CONTACLI", {"C2"}, {{"CIDADECLI", "SÃO PAULO"}, {"ESTADOCLI", "SP"}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "Z1"}, {"PREVENTPR", 21}});
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PERCPRETPR", 10}});  // as a customer
    change("ESTOQMAT", {"M3"}, {{"ULTVALENT", 20}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "1102");
        inItems([&] {
            keys("A7||1|90|M3||1||Z1||1||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "90;20;100");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM"), "90;20;21");
}

TEST_F(ProductItems, ADeliveryOfAQuoteHasThePurchaseOrderThatWasTypedForIt) {
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"NUMPCOCTV", "PREGAO 12"}});
    const auto typePurchase = [&](const QString& number) {
        user.showTab("outras Informações");
        user.type("TXTNUMPCOPED", number);
    };
    int item = 0;
    for (const auto& [product, number] : {std::pair{"A7", "PREGAO 12"}, {"M3", "OBRA 5"}})
        company.add("FATURPEM", {{"NUMPEDPEM", 7},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"CUSUNIPEM", 90},
                                 {"NUMPCOPEM", number},
                                 {"ITEMPCOPEM", ++item}});
    for (const auto& [before, after] : {std::pair{"EMPENHO 1", "EMPENHO 1"}, {"", "EMPENHO 2"}, {"", ""}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            typePurchase(before);
            inItems([&] {
                keys("A7||4||M3||2||");
                user.press("BTNSAIDA");
            });
            typePurchase(after);
            user.press("BTNOK");
        }));
    user.answer("Confirma Duplicação", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    change("FATURCTV", {7}, {{"NUMPCOCTV", "PREGAO 13"}});  // while they wait
    change("FATURPEM", {7, "C", "A7"}, {{"NUMPCOPEM", "PREGAO 13"}});
    for (const int order : {3, 4})
        EXPECT_TRUE(alter(order, kHeader, [&] {
            user.type("TXTNUMCOTPED", "7");
            typePurchase(QString("EMPENHO %1").arg(order));
            user.press("BTNOK");
        }));
    for (const int order : {1, 2, 3, 4}) {
        const auto lines = loaded(order).KTBPEDPRODUTOS;
        EXPECT_EQ(lines[0].PEM_NUMPCOPEM, QString("EMPENHO %1").arg(order));
        EXPECT_EQ(lines[0].PEM_ITEMPCOPEM, 1);
        EXPECT_EQ(lines[1].PEM_NUMPCOPEM, "OBRA 5");
    }
}

TEST_F(ProductItems, AStoredOrderHasThePriceAndPurchaseOrderOfTheQuoteThatItGetsAfterwards) {
    for (const auto& [quote, number] : {std::pair{7, "4711"}, {8, "4800"}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", quote}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"NUMPCOCTV", number}});
        company.add("FATURPEM", {{"NUMPEDPEM", quote},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", "A7"},
                                 {"CUSUNIPEM", 90 + quote},
                                 {"NUMPCOPEM", number},
                                 {"ITEMPCOPEM", quote}});
    }
    withItems([&] { keys("A7||4||"); });
    for (const auto& [quote, expected] : {std::pair{"7", "97 4711 7"}, {"8", "98 4800 8"}, {"", "100  0"}}) {
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTNUMCOTPED", quote);
            user.press("BTNOK");
        }));
        const auto line = loaded(1).KTBPEDPRODUTOS[0];
        EXPECT_EQ(
            QString("%1 %2 %3").arg(line.PEM_CUSUNIPEM).arg(line.PEM_NUMPCOPEM).arg(line.PEM_ITEMPCOPEM),
            expected)
            << quote;
    }
    // Who has given a discount before has said what it costs, also off the customer's own price.
    for (const double price : {100, 99}) {
        if (price == 99)
            company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "A7"}, {"PREVENTPR", price}});
        withItems([&] {
            keys("A7||4");
            user.showTab("Outras informações");
            user.type("TXTVALDCOMPEM", "12,00");
            user.press("BTNOKMAT");
        });
        const int number = price == 99 ? 3 : 2;
        EXPECT_TRUE(alter(number, kHeader, [&] {
            user.type("TXTNUMCOTPED", "7");
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).KTBPEDPRODUTOS[0].PEM_CUSUNIPEM, price);
        // Once he takes it back, the quote has.
        EXPECT_TRUE(alter(number, kHeader, [&] {
            inItems([&] {
                keys("A7|");
                user.showTab("Outras informações");
                user.type("TXTVALDCOMPEM", "0");
                user.press("BTNOKMAT");
                user.press("BTNSAIDA");
            });
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(number).campVALMATPED, 4 * 97);
    }
}

// A town hall gives the number of its commitment when the goods are on their way, and another one next year.
TEST_F(ProductItems, AStoredDeliveryTakesThePurchaseOrderThatItsQuoteHadLacked) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"CUSUNIPEM", 90}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        inItems([&] {
            keys("A7||4||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    for (const char* number : {"EMPENHO 1", "EMPENHO 2"}) {
        change("FATURCTV", {7}, {{"NUMPCOCTV", number}});
        change("FATURPEM", {7, "C", "A7"}, {{"NUMPCOPEM", number}, {"ITEMPCOPEM", 3}});
        EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
        const auto line = loaded(1).KTBPEDPRODUTOS[0];
        EXPECT_EQ(QString("%1/%2").arg(line.PEM_NUMPCOPEM).arg(line.PEM_ITEMPCOPEM), "EMPENHO 1/3") << number;
    }
}

// Whoever repeats last month's order types this month's number, and so does who had a quote's rest annulled.
TEST_F(ProductItems, WhatDeliversNoQuoteAnyMoreTakesItsOwnPurchaseOrder) {
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"NUMPCOCTV", "4711"}});
    int item = 0;
    for (const char* product : {"A7", "M3"})
        company.add("FATURPEM", {{"NUMPEDPEM", 7},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"CUSUNIPEM", 90},
                                 {"NUMPCOPEM", "4711"},
                                 {"ITEMPCOPEM", ++item}});
    deliverQuoted("C1", "A7||4||M3||2||");
    user.answer("Pedido de Compra: 4711 (também na cópia)", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(2).campNUMCOTPED, 0);
    ASSERT_TRUE(seekByKey(DMFATURA.TBFATURCTV, {7}) && removeRecord(DMFATURA.TBFATURCTV));
    for (const int order : {1, 2}) {
        EXPECT_TRUE(alter(order, kHeader, [&] {
            user.showTab("outras Informações");
            user.type("TXTNUMPCOPED", "4712");
            user.press("BTNOK");
        }));
        item = 0;
        for (const auto& line : loaded(order).KTBPEDPRODUTOS) {
            EXPECT_EQ(line.PEM_NUMPCOPEM, "4712") << order;
            EXPECT_EQ(line.PEM_ITEMPCOPEM, ++item);
        }
    }
}

TEST_F(ProductItems, APartOfAQuoteCostsWhatWasQuotedAlsoWhereTheQuoteIsNamedLater) {
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    for (const char* product : {"A7", "M3"})
        company.add("FATURPEM", {{"NUMPEDPEM", 7},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", 10},
                                 {"CUSDIGPEM", 90},
                                 {"CUSUNIPEM", 81},
                                 {"NUMPCOPEM", "OBRA 12"},
                                 {"ITEMPCOPEM", 3},
                                 {"TOTHISTPEM", 2}});
    const QStringList madeToMeasure{"TAMPO DE GRANITO 2,40 X 0,60", "COM FURO PARA A CUBA"};
    for (const char* product : {"A7", "M3"})
        ASSERT_TRUE(FATUROPE_GRAVAITEM({7, opeCTV_DESCRICAOdoITEM, product}, madeToMeasure));
    company.add("CONTATPR", {{"CODCLITPR", "C1"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 95}});
    for (const auto& [customer, quote, items] : {std::tuple{"C1", "7", "A7||4||M3||2|Z1||1||"},
                                                 {"C1", "", "A7||4||M3||2|Z1||1||"},
                                                 {"C2", "7", "A7||4||M3||2||Z1||1||"}})
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTNUMCOTPED", quote);
            inItems([&] {
                keys(items);
                user.press("BTNSAIDA");
            });
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            user.focus("BTNOK");
            EXPECT_EQ(user.text("LBLVALCONTPED"), "644,60");
            user.press("BTNOK");
        }));
    EXPECT_TRUE(alter(1, kHeader, [&] {  // someone else pays for it
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTCODFISPED1", "6102");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM CUSUNIPEM"),
              QString("A7|81;M3|81;Z1|100;").repeated(3) + "A7|81;M3|81");
    EXPECT_TRUE(include(kHeader, [&] {  // or does so from the start, and pays for the next part, too
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1||M3||1||Z1||1||");
        EXPECT_EQ(user.text("LBLCLIENTECTV"), "(de outro cliente: C1)");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(4).campVALMATPED, 262);
    user.answer("Confirma Duplicação", "Sim");
    user.answer("mais uma entrega", "Sim");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_EQ(loaded(5).campNUMCOTPED, 7);
    for (const int order : {1, 2, 3, 4}) {
        const auto lines = loaded(order).KTBPEDPRODUTOS;
        EXPECT_EQ(lines[0].PEM_TBDESCRMATSER, madeToMeasure) << order;
        EXPECT_EQ(lines[0].PEM_NUMPCOPEM + lines[2].PEM_NUMPCOPEM, "OBRA 12") << order;
        EXPECT_EQ(lines[2].PEM_TBDESCRMATSER, QStringList{"PARAFUSO Z1"}) << order;
    }
    // All of a product is ordered, and left out before the rest is billed. Who pays has a price of his own.
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "M3"}, {"PREVENTPR", 60}});
    ASSERT_TRUE(seekByKey(DMFATURA.TBFATURPEM, {7, "C", "M3"}) && removeRecord(DMFATURA.TBFATURPEM));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).campVALMATPED, 586);
}

TEST_F(ProductItems, WhatWasBilledInAdvanceIsDeliveredWithCopiesTooAndHasItsValueOnce) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}});
    znGERAL.IS_I_ESTOQUE = false;
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "F"}, {"CODCLICTV", "C1"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 100}});
    const auto issue = [](const char* origin, const char* cfop, double quantity) {
        TmanFATURPED order = goodsOrder({{"A7", quantity}});
        order.campORIGEMPED = origin;
        order.campNUMCOTPED = 7;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = cfop;
        order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = *origin == 'D';
        issued(saved(order), order.campNUMEROPED);
    };
    issue("C", "5.922", 10);
    issue("D", "5.117", 4);
    for (const bool isStoredBefore : {false, true}) {
        if (isStoredBefore) {  // earlier versions have counted both
            change("FATURPEM", {7, "C", "A7"}, {{"QTDENTPEM", 14}});
            ASSERT_TRUE(GRAVAFLAG(flg77RESFALTAENT, "V"));
            releaseDeliveredGoods();
        }
        EXPECT_EQ(figure("FATURPEM", {7, "C", "A7"}, "QTDENTPEM"), 4);
        EXPECT_EQ(figure("FATURPEM", {7, "C", "A7"}, "VITEENTPEM"), 1000);
    }
    for (const int copied : {1, 2}) {
        ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, copied));
        user.answer("Confirma Duplicação", "Sim");
        user.answer("A7: 6,000", "Sim");
        EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0));
        EXPECT_EQ(loaded(2 + copied).campNUMCOTPED, 7);
    }
}

TEST_F(ProductItems, APartOfWhatWasBilledInAdvanceOrConsignedHasItsPartOfTheDiscount) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "53"}});
    for (const char* cfop : {"5.917", "5.114"}) addCfop(cfop);
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 100}});
    // The quantity is typed after the CFOP, before it, or saved without it.
    enum Typed { After, Before, Saved };
    for (const auto& [sent, next, quote, quantity] : {std::tuple("5.922", "5117", 0, After),
                                                      {"5.922", "5117", 0, Before},
                                                      {"5.922", "5117", 0, Saved},
                                                      {"5.922", "5117", 7, After},
                                                      {"5.922", "5117", 7, Saved},
                                                      {"5.917", "5114", 0, After}}) {
        TmanFATURPED bill = goodsOrder({});
        bill.campNUMCOTPED = quote;
        bill.campCODFISPED1 = sent;
        addProduct(bill, "A7", 10).PEM_VALDCOMPEM = 50;
        addProduct(bill, "M3", 2).PEM_VALDCOMPEM = 200;  // for nothing
        renewTaxSituations(bill);
        const int number = issued(saved(bill), bill.campNUMEROPED).campNUMEROPED;
        user.answer("Pedido selecionado", "Sim");
        if (quote != 0) user.answer("A cópia é mais uma entrega", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, number) && OrderEntry().FATURPED_DUPLICACAO(0));
        const auto change = [&](const Work& work) {
            EXPECT_TRUE(alter(number + 1, kHeader, [&] {
                work();
                user.press("BTNOK");
            }));
        };
        const auto takePart = [&] {
            inItems([&] {
                keys("A7|4||");
                user.press("BTNSAIDA");
            });
        };
        if (quantity == Saved) change(takePart);
        change([&] {
            if (quantity == After) user.type("TXTCODFISPED1", next);
            if (quantity != Saved) takePart();
            user.type("TXTCODFISPED1", next);
        });
        EXPECT_EQ(loaded(number + 1).campINCICMPED, 380) << sent << quote << quantity;
    }
}

// The price was raised after each of the two bills, and one piece of the first one was called off.
TEST_F(ProductItems, WhatWasBilledInAdvanceLeavesAtThePriceOfItsBillHoweverItIsTyped) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "53"}});
    addCfop("1.202", {{"OPERAFIS", "D"}, {"MATBASFFIS", "-"}, {"CSTPISFIS", "98"}, {"CSTFINFIS", "98"}});
    addQuote("5.102", {{"A7", ""}});
    const auto type = [&](const char* cfop, const char* items, bool isQuoteLast, const char* told = nullptr) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            if (!isQuoteLast) user.type("TXTNUMCOTPED", "7");
            user.type("TXTCODFISPED1", cfop);
            typeItems(items);
            user.type("TXTNUMCOTPED", "7");
            if (told) user.answer(told);
            user.press("BTNOK");
        }));
    };
    const auto copy = [&](int order) {
        user.answer("Pedido selecionado", "Sim");
        user.answer("A cópia é mais uma entrega", "Sim");
        EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, order) && OrderEntry().FATURPED_DUPLICACAO(0));
    };
    type("5922", "A7||5||", false);
    for (const int bill : {1, 2}) {
        issued(loaded(bill), bill);
        change("FATURPEM", {7, "C", "A7"}, {{"CUSUNIPEM", 100 + 10 * bill}});
        if (bill == 1) copy(1);  // the next one
    }
    TmanFATURPED back = goodsOrder({{"A7", 1}});
    back.campNUMCOTPED = 7;
    back.campTIPONFPED = "E";
    makeReturn(back, "1.202", 1);
    issued(saved(back), 3);
    type("5117", "A7||1||", false);
    type("5117", "A7||1||", true);
    copy(1);
    EXPECT_TRUE(alter(6, kHeader, [&] {
        user.type("TXTCODFISPED1", "5117");
        inItems([&] {
            keys("A7|2||");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    copy(6);
    // Once all of that has left, more of it is sold beside what else is delivered.
    type("5117", "A7||3||", false);
    type("5117", "A7||1||", false, "A7: 1,0000");
    EXPECT_EQ(rows("FATURPED", "VALMATPED"), "500;550;100;100;100;200;220;330;120");
}

// It was raised after the bill, and so was the quote's.
TEST_F(ProductItems, WhatWasBilledInAdvanceAtThePriceOfATableLeavesAtThat) {
    addCfop("5.922", {{"OPERAFIS", "O"}, {"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.117", {{"MATBASFFIS", "N"}, {"CSTIPIFIS", "53"}});
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 80}});
    addQuote("5.102", {{"A7", ""}});
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODFISPED1", "5922");
        inItems([&] {
            keys("A7||5|");
            user.inForm("TFRMZNOPCAOcomGRID", [&] { user.key(Qt::Key_Return); });
            user.key(Qt::Key_F8);
            user.press("BTNOKMAT");
            user.press("BTNSAIDA");
        });
        user.press("BTNOK");
    }));
    issued(loaded(1), 1);
    change("ESTOQMPR", {"A7", "ATACADO"}, {{"PREVENMPR", 88}});
    change("FATURPEM", {7, "C", "A7"}, {{"CUSUNIPEM", 110}});
    user.answer("Pedido selecionado", "Sim");
    user.answer("A cópia é mais uma entrega", "Sim");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODFISPED1", "5117");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALMATPED"), "400;400");
}

// Boxes of 12 were quoted for 80.00 in place of 100.00. Their copy cost the next shop 100.00.
TEST_F(ProductItems, TheNextCustomerPaysByTheTableFromWhichACopiedOrderWasQuoted) {
    company.add("ESTOQPRE", {{"CODIGOPRE", "CAIXA"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "CAIXA"}, {"PREVENMPR", 80}});
    addQuote("5.102", {{"A7", ""}});
    change("FATURPEM", {7, "C", "A7"}, {{"CUSUNIPEM", 80}, {"CODPREPEM", "CAIXA"}});
    deliverQuoted("C1", "A7||3||");
    issued(loaded(1), 1);
    change("ESTOQMPR", {"A7", "CAIXA"}, {{"PREVENMPR", 85}});
    user.answer("Pedido selecionado", "Sim");
    user.answer("A cópia é mais uma entrega", "Não");
    user.answer("Pelos de hoje custaria 15,00 a mais.");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALMATPED"), "240;255");
}

// The husband was quoted three instalments. His wife has no terms of her own, and the last order had one.
TEST_F(ProductItems, WhoPaysForAnotherOnesQuoteHasItsTermsAndNotThoseOfTheLastOrder) {
    addQuote("5.102", {{"A7", ""}});
    change("FATURCTV", {7}, {{"CODTCPCTV", "3X"}});
    deliverQuoted("C1", "A7||3||");
    company.change("FATURINS", {{"CODTCPINS", "1X"}});
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED"), "C2|3X");
    company.change("FATURINS", {{"CODTCPINS", "1X"}});
    deliverQuoted("C2", "A7||1||");
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED"), "C2|3X;C2|3X");
}

// 75.00 were agreed on in place of 100.00, and the wrong customer has 80.00.
TEST_F(ProductItems, APriceTypedInPlaceOfAQuotedOneOutlivesAWrongCustomerWhoHasHisOwn) {
    addQuote("5.102", {{"A7", ""}});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 80}});
    deliverQuoted("C1", "A7||3|75|");
    for (const char* customer : {"C2", "C1"})
        EXPECT_TRUE(alter(1, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
    EXPECT_EQ(loaded(1).KTBPEDPRODUTOS[0].PEM_CUSDIGPEM, 75);

    // What was typed for a wrong customer, before any quote was named, isn't for who has his own.
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||3|75|");
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTNUMCOTPED", "7");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(2).KTBPEDPRODUTOS[0].PEM_CUSDIGPEM, 100);
}

// The copy goes to the place where a present is unpacked, whose owner has no terms of his own.
TEST_F(ProductItems, TheCopyOfADeliveryKeepsItsQuotedTermsForWhoHasNone) {
    addQuote("5.102", {{"A7", ""}});
    change("FATURCTV", {7}, {{"CODTCPCTV", "3X"}});
    deliverQuoted("C1", "A7||3||");
    user.answer("Pedido selecionado", "Sim");
    user.answer("A cópia é mais uma entrega", "Não");
    EXPECT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && OrderEntry().FATURPED_DUPLICACAO(0));
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED"), "C1|3X;C2|3X");

    // Until something was quoted to him, too.
    company.add("FATURCTV", {{"NUMCOTCTV", 8}, {"SITUACTV", "A"}, {"CODCLICTV", "C2"}, {"CODTCPCTV", "2X"}});
    EXPECT_TRUE(alter(2, kHeader, [&] {
        user.type("TXTNUMCOTPED", "8");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED CODTCPPED"), "C1|3X;C2|2X");
}

// A firm in Curitiba has asked for it, and a private person there pays.
TEST_F(ProductItems, WhoPaysForAnotherOnesQuoteHasTheCfopOfWhatHeIs) {
    for (const char* code : {"6.108", "6.404"}) addCfop(code);
    change("CONTACLI", {"C1"},
           {{"CIDADECLI", "CURITIBA"},
            {"ESTADOCLI", "PR"},
            {"INSCRCLI", "ISENTO"},
            {"FLAG_CLI", QString(15, ' ') + "N"}});
    const auto items = cursorByKey(DMFATURA.TBFATURPEM);
    for (const auto& [number, main, own] : {std::tuple{1, "6.102", ""}, {2, "6.404", "6.102"}}) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", number}, {"SITUACTV", "A"}, {"CODCLICTV", "C2"}, {"CODFISCTV", main}});
        company.add("FATURPEM", {{"NUMPEDPEM", number},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", "A7"},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", 81},
                                 {"CODFISPEM", own}});
        EXPECT_TRUE(include(kHeader, [&, quote = number] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", QString::number(quote));
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        for (const auto& [customer, cfop] : {std::pair{"C1", "6.108"}, {"C2", "6.102"}, {"C1", "6.108"}}) {
            EXPECT_TRUE(alter(number, kHeader, [&, payer = customer] {
                user.type("TXTCODCLIPED", payer);
                user.press("BTNOK");
            }));
            EXPECT_TRUE(items->seek({number, "M"}));
            EXPECT_EQ(items->text("CODFISPEM"), cfop) << main;
        }
    }
}

// A factory has asked for it, and its head office in another state pays.
TEST_F(ProductItems, WhoPaysInAnotherStateBuysUnderTheQuotedKindOfCode) {
    for (const char* code : {"5.405", "6.404", "5.102A", "6.102A"}) addCfop(code);
    for (const auto& [number, customer, quoted, cfop] : {std::tuple{1, "C1", "5.405", "6.404"},
                                                         {2, "C1", "5.102A", "6.102A"},
                                                         {3, "C1", "5.101", "6.102"},
                                                         {4, "C2", "5.405", "6.404"}}) {  // he has moved
        company.add(
            "FATURCTV",
            {{"NUMCOTCTV", number}, {"SITUACTV", "A"}, {"CODCLICTV", customer}, {"CODFISCTV", quoted}});
        company.add("FATURPEM", {{"NUMPEDPEM", number},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", "A7"},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", 81}});
        EXPECT_TRUE(include(kHeader, [&, quote = number] {
            user.type("TXTCODCLIPED", "C2");
            user.type("TXTNUMCOTPED", QString::number(quote));
            typeItems("A7||1||");
            user.press("BTNOK");
        }));
        const TmanFATURPED order = loaded(number);
        EXPECT_EQ(order.campCODFISPED1, cfop) << quoted;
        EXPECT_EQ(order.cfopOf(order.KTBPEDPRODUTOS[0]), cfop) << quoted;
    }
}

// The ICMS of one was withheld earlier at home, and the company withholds that of both for the payer's state.
TEST_F(ProductItems, QuotedGoodsAreUnderSubstitutionWhereThePayerIs) {
    for (const char* code : {"5.405", "6.404"}) addCfop(code);
    addCfop("6.403", {{"CSTICMFIS", "010"}});
    company.add("ESTOQTRI", {{"CODIGOTRI", "010"}});
    company.add("ESTOQRED",
                {{"CLASFISRED", "01"}, {"ESTADORED", "PR"}, {"AICMINTRED", 18}, {"STRPERRED", 40}});
    addQuote("5.102", {{"M3", ""}, {"A7", "5.405"}});
    for (const bool isTyped : {true, false}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C2");
            user.type("TXTNUMCOTPED", "7");
            if (isTyped) user.type("TXTCODFISPED1", "6403");
            typeItems("M3||1||A7||1||");
            user.press("BTNOK");
        }));
        change("CONTACLI", {"C2"}, {{"CODFISCLI", "6.403"}});
        const QString wasUsual = withOrigin({}, Brought::Cfop, Origin::Usual);
        change("FATURCTV", {7}, {{"FLAG_CTV", withFlag({}, flg20a25ORIGENS, wasUsual)}});
    }
    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM CODMATPEM CODFISPEM"),
              "M|A7|6.403;M|M3|6.403;M|A7|6.403;M|M3|6.403;C|A7|5.405;C|M3|");
}

// A chain has asked for a freezer on loan and the goods in it, for its shop in another state.
TEST_F(ProductItems, WhatIsSoldBesideALoanIsSoldInAnotherStateToo) {
    for (const char* code : {"5.908", "6.908"}) addCfop(code, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addQuote("5.908", {{"M3", ""}, {"A7", "5.102"}});
    deliverQuoted("C2", "M3||1||A7||1||");
    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM CODMATPEM CODFISPEM"), "M|A7|6.102;M|M3|6.908;C|A7|5.102;C|M3|");
    EXPECT_EQ(loaded(1).campVALLIQPED, 110);

    addCfop("5.102A");  // the office has none for other states
    change("FATURPEM", {7, "C", "A7"}, {{"CODFISPEM", "5.102A"}});
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.type("TXTNUMCOTPED", "7");
        typeItems("M3||1||A7||1||");
        user.answer("INCOMPATÍVEL COM O INFORMADO - CFOP: 5.102A");
        user.press("BTNOK");
        giveUp();
    }));
}

// C1 is a university that buys free of ICMS, C2 the factory that pays for its research, or the other way round.
TEST_F(ProductItems, WhoPaysForAnotherOnesQuoteBuysUnderHisOwnCodeUnlessOneWasTypedThere) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "040"}});
    for (const char* code : {"5.102I", "5.102Z"}) addCfop(code, {{"CSTICMFIS", "040"}});
    change("CONTACLI", {"C1"}, {{"CODFISCLI", "5.102I"}});
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    for (int number = 0; const auto& [customer, quoted, origin, payer, icms] :
                         {std::tuple{"C1", "5.102I", Origin::Register, "C2", 180},
                          {"C2", "5.102", Origin::Usual, "C1", 0},
                          {"C1", "5.102Z", Origin::Typed, "C2", 0}}) {
        const QString flags = withFlag({}, flg20a25ORIGENS, withOrigin({}, Brought::Cfop, origin)),
                      quote = QString::number(++number);
        company.add("FATURCTV", {{"NUMCOTCTV", number},
                                 {"SITUACTV", "A"},
                                 {"CODCLICTV", customer},
                                 {"CODFISCTV", quoted},
                                 {"FLAG_CTV", flags}});
        company.add("FATURPEM", {{"NUMPEDPEM", number},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", "A7"},
                                 {"QTDITEPEM", 100},
                                 {"CUSUNIPEM", 100}});
        for (const QStringList& typed :
             {QStringList{payer, quote}, {customer, quote, payer}, {payer, "", quote}}) {
            EXPECT_TRUE(include(kHeader, [&] {
                for (const QString& text : typed)
                    if (text.isEmpty())
                        typeItems("A7||10||");
                    else
                        user.type(text.startsWith('C') ? "TXTCODCLIPED" : "TXTNUMCOTPED", text);
                if (!typed.contains("")) typeItems("A7||10||");
                user.press("BTNOK");
            }));
            const int order = DMFATURA.TBFATURPED.integer("NUMEROPED");
            EXPECT_EQ(loaded(order).campVALICMPED, icms) << quoted << typed.join(' ').toStdString();
            EXPECT_TRUE(alter(order, kHeader, [&] { user.press("BTNOK"); }));
            EXPECT_EQ(loaded(order).campVALICMPED, icms) << "opened again";
        }
        // Typed for who has asked, and corrected later.
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTNUMCOTPED", quote);
            typeItems("A7||10||");
            user.press("BTNOK");
        }));
        const int order = DMFATURA.TBFATURPED.integer("NUMEROPED");
        EXPECT_TRUE(alter(order, kHeader, [&, right = payer] {
            user.type("TXTCODCLIPED", right);
            user.press("BTNOK");
        }));
        EXPECT_EQ(loaded(order).campVALICMPED, icms) << quoted << " corrected";
    }
}

// To C1, while C2 pays the list price.
TEST_F(ProductItems, WhatWasQuotedToAnotherOneGoesWithTheNumberOfTheQuote) {
    addCfop("5.910", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    company.add("FATURCTV",
                {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", "5.102"}});
    for (const auto& [product, cfop] : {std::pair{"A7", ""}, {"M3", "5.910"}})
        company.add("FATURPEM", {{"NUMPEDPEM", 7},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", 81},
                                 {"CODFISPEM", cfop}});
    const auto correct = [&] {
        user.type("TXTCODCLIPED", "C2");
        typeItems("Z1||1||");
        user.type("TXTNUMCOTPED", "");
        user.press("BTNOK");
    };
    const auto type = [&](const Work& next) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            typeItems("A7||1||M3||1||");
            next();
        }));
    };
    type(correct);
    type([&] { user.press("BTNOK"); });
    EXPECT_TRUE(alter(2, kHeader, correct));

    // It was only named by mistake, in an order that is stored.
    withItems([&] { keys("Z1||1||"); });
    EXPECT_TRUE(alter(3, kHeader, [&] {
        user.type("TXTNUMCOTPED", "7");
        typeItems("A7||1||M3||1||");
        user.type("TXTNUMCOTPED", "");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPEM", "CUSDIGPEM CODFISPEM").section(';', 0, 8),
              QStringList(9, "100|5.102").join(';'));

    // A copy that is for no quote.
    type([&] { user.press("BTNOK"); });
    user.answer("Confirma Duplicação", "Sim");
    user.answer("mais uma entrega", "Não");
    user.answer("A cópia mantém preços que mudaram");
    EXPECT_TRUE(OrderEntry().FATURPED_DUPLICACAO(0) && alter(5, kHeader, correct));
    EXPECT_EQ(loaded(5).campVALMATPED, 300);

    // One who pays for the quote, until its number is found to be wrong.
    const auto alterQuoted = [&](const char* field, const char* value) {
        EXPECT_TRUE(alter(4, kHeader, [&] {
            user.type(field, value);
            user.press("BTNOK");
        }));
        return rows("FATURPEM", "CUSDIGPEM CODFISPEM").section(';', 9, 10);
    };
    EXPECT_EQ(alterQuoted("TXTCODCLIPED", "C2"), "81|5.102;81|5.910");
    EXPECT_EQ(alterQuoted("TXTNUMCOTPED", ""), "100|5.102;100|5.102");

    // An earlier version has not noted that its price was typed.
    type([&] { user.press("BTNOK"); });
    change("FATURPEM", {6, "M", "A7"}, {{"CUSDIGPEM", 90}});
    for (const char* product : {"A7", "M3"})
        ASSERT_TRUE(seekByKey(DMFATURA.TBFATURPEM, {6, "M", product}) && GRAVAFLAG(flg13a15INFORMADOS, "") &&
                    GRAVAFLAG(flg17a20INFORMADOS, ""));
    EXPECT_TRUE(alter(6, kHeader, correct));
    EXPECT_EQ(figure("FATURPEM", {6, "M", "A7"}, "CUSDIGPEM"), 90);
    EXPECT_EQ(figure("FATURPEM", {6, "M", "M3"}, "CUSDIGPEM"), 100);
}

// Of another building of the same customer. The right quote has no lamps, and nobody has typed their code.
TEST_F(ProductItems, WhatOnlyAWrongQuoteHasStaysUnderItsFiscalCode) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    const auto addQuote = [&](int number, const char* main, const char* product, const char* cfop) {
        if (!seekByKey(DMFATURA.TBFATURCTV, {number}))
            company.add("FATURCTV",
                        {{"NUMCOTCTV", number}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODFISCTV", main}});
        company.add("FATURPEM", {{"NUMPEDPEM", number},
                                 {"TIPODOCPEM", "C"},
                                 {"CODMATPEM", product},
                                 {"QTDITEPEM", 10},
                                 {"CUSUNIPEM", 100},
                                 {"CODFISPEM", cfop}});
    };
    addQuote(7, "5.102", "A7", "5.405");
    addQuote(7, "5.102", "Z1", "");
    addQuote(8, "5.405", "A7", "");
    addQuote(8, "5.405", "Z1", "5.102");
    addQuote(9, "5.102", "Z1", "");
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    const struct { const char *customer, *quote; } wrongs[] = {{"C1", "7"}, {"C1", "8"}, {"C2", "7"}};
    for (const auto& [customer, quote] : wrongs)
        for (const bool isStored : {false, true}) {
            const auto correct = [this] {
                user.type("TXTCODCLIPED", "C1");
                user.type("TXTNUMCOTPED", "9");
            };
            EXPECT_TRUE(include(kHeader, [&, code = customer, number = quote] {
                user.type("TXTCODCLIPED", code);
                user.type("TXTNUMCOTPED", number);
                typeItems("A7||1||Z1||1||");
                if (!isStored) correct();
                user.press("BTNOK");
            }));
            const int order = DMFATURA.TBFATURPED.integer("NUMEROPED");
            EXPECT_TRUE(alter(order, kHeader, [&] {
                if (isStored) correct();
                user.press("BTNOK");
            }));
            const auto products = loaded(order).KTBPEDPRODUTOS;
            EXPECT_EQ(products[0].PEM_CODFISPEM + products[1].PEM_CODFISPEM, "5.4055.102")
                << customer << quote << isStored;
        }
}

// Cement whose ICMS was paid before, a gift, and goods that are taxed.
TEST_F(ProductItems, APartOfAQuoteIsUnderItsFiscalCodes) {
    company.add("ESTOQTRI", {{"CODIGOTRI", "060"}});
    addCfop("5.405", {{"CSTICMFIS", "060"}});
    addCfop("5.910", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    addCfop("5.922", {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    addCfop("5.101");
    addCfop("6.910", {{"MATBASFFIS", "N"}, {"OPERAFIS", "O"}});
    const auto addQuote = [&](int number, const char* customer, const char* main,
                              const QStringList& ofProducts) {
        company.add("FATURCTV",
                    {{"NUMCOTCTV", number}, {"SITUACTV", "A"}, {"CODCLICTV", customer}, {"CODFISCTV", main}});
        for (int i = 0; i < 3; ++i)
            company.add("FATURPEM", {{"NUMPEDPEM", number},
                                     {"TIPODOCPEM", "C"},
                                     {"CODMATPEM", QStringList{"A7", "M3", "Z1"}[i]},
                                     {"QTDITEPEM", 10},
                                     {"CUSUNIPEM", 100},
                                     {"CODFISPEM", ofProducts[i]}});
    };
    addQuote(7, "C1", "5.102", {"5.405", "5.910", ""});
    addQuote(8, "C1", "5.405", {"", "5.910", "5.102"});
    addQuote(9, "C2", "5.102", {"5.405", "5.910", ""});
    addQuote(10, "C1", "5.405", {"", "", ""});
    const char* all = "A7||1||M3||1||Z1||1||";
    const struct {
        const char *quote, *main, *items;
        std::string cfops;
    } cases[] = {
        {"7", "", all, "5.102: 5.405 5.910 5.102"},        {"8", "", all, "5.405: 5.405 5.910 5.102"},
        {"9", "", all, "5.102: 5.405 5.910 5.102"},        {"", "", all, "5.102: 5.102 5.102 5.102"},
        {"7", "", "A7||1||M3||1||", "5.405: 5.405 5.910"}, {"7", "", "M3||1||", "5.910: 5.910"},
        {"7", "5405", all, "5.405: 5.405 5.910 5.102"},    {"7", "5101", all, "5.101: 5.405 5.910 5.101"},
        {"8", "5922", all, "5.922: 5.922 5.910 5.922"},    {"9", "6102", all, "6.102: 6.102 6.910 6.102"},
    };
    for (const auto& [quote, main, items, cfops] : cases)
        for (const bool isNamedFirst : {true, false}) {
            SCOPED_TRACE(quote + std::string(isNamedFirst ? " first" : " later"));
            EXPECT_TRUE(include(kHeader, [&] {
                // C2 has moved to another state since.
                user.type("TXTCODCLIPED", *main == '6' ? "C2" : "C1");
                // Whatever was named before leaves no trace.
                user.type("TXTNUMCOTPED", isNamedFirst ? quote : "7");
                if (isNamedFirst && *main) user.type("TXTCODFISPED1", main);
                typeItems(items);
                user.type("TXTNUMCOTPED", quote);
                if (*main) user.type("TXTCODFISPED1", main);
                user.type("TXTCODTCPPED", "");
                const QString shown = user.text("TXTCODFISPED1");
                refused("BTNOK", "CONDIÇÃO DE PAGAMENTO", "TXTCODTCPPED");
                EXPECT_EQ(user.text("TXTCODFISPED1"), shown);
                user.type("TXTCODTCPPED", "1X");
                user.press("BTNOK");
            }));
            const TmanFATURPED order = loaded(DMFATURA.TBFATURPED.integer("NUMEROPED"));
            QStringList found{order.campCODFISPED1 + ":"};
            for (const auto& line : order.KTBPEDPRODUTOS) {
                found << line.PEM_CODFISPEM;
                EXPECT_EQ(line.PEM_CSTICMPEM == "060", line.PEM_CODFISPEM == "5.405");
            }
            // The cement stays what the former quote said that it is.
            const bool knowsCement = !isNamedFirst && *quote == 0;
            EXPECT_EQ(found.join(' ').toStdString(), knowsCement ? "5.102: 5.405 5.102 5.102" : cfops);
            EXPECT_NE(LEITURA_CFOPdaINSTALACAO(KCODFISPADR), "5.910");  // for the next order
        }
    const auto cfopsOf = [](int number) {
        QStringList found;
        for (const auto& line : loaded(number).KTBPEDPRODUTOS) found << line.PEM_CODFISPEM;
        return found.join(' ');
    };
    change("CONTACLI", {"C2"}, {{"ESTADOCLI", "SP"}, {"INSCRCLI", "110042490114"}});
    for (const auto& [quote, customer, items, cfops] : {std::tuple{"8", "C1", all, "5.405 5.910 5.102"},
                                                        {"10", "C2", "A7||1||M3||1||", "5.405 5.405"},
                                                        {"7", "C1", "A7||1||M3||1||", "5.405 5.910"}}) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.type("TXTNUMCOTPED", quote);
            typeItems(items);
            user.type("TXTCODCLIPED", "C2");  // who pays for it
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfopsOf(DMFATURA.TBFATURPED.integer("NUMEROPED")), cfops);
    }
    // The cement alone, stored before somebody knows that it is quoted.
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||1||");
        user.press("BTNOK");
    }));
    const int cement = DMFATURA.TBFATURPED.integer("NUMEROPED");
    EXPECT_TRUE(alter(cement, kHeader, [&] {
        user.type("TXTNUMCOTPED", "7");
        user.press("BTNOK");
    }));
    EXPECT_EQ(loaded(cement).campCODFISPED1 + " " + cfopsOf(cement), "5.405 5.405");
    // Stored as billed in advance, by mistake.
    EXPECT_TRUE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        user.type("TXTNUMCOTPED", "7");
        user.type("TXTCODFISPED1", "5922");
        typeItems(all);
        user.press("BTNOK");
    }));
    const int number = DMFATURA.TBFATURPED.integer("NUMEROPED");
    EXPECT_EQ(cfopsOf(number), "5.922 5.910 5.922");
    EXPECT_TRUE(alter(number, kHeader, [&] {
        user.type("TXTCODFISPED1", "5102");
        user.press("BTNOK");
    }));
    EXPECT_EQ(cfopsOf(number), "5.405 5.910 5.102");
    // Altered again. The next time nobody changes anything.
    for (const bool isAltered : {true, false}) {
        EXPECT_TRUE(alter(number, kHeader, [&] {
            if (isAltered) user.type("TXTCODFISPED1", "5922");
            user.press("BTNOK");
        }));
        EXPECT_EQ(cfopsOf(number), "5.922 5.910 5.922");
    }
}

TEST_F(ProductItems, APartOfAQuoteInDollarsCostsItsShareOfTheWhole) {
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2026, 3, 2))},
                             {"VALORCOT", 5.4321}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"CODDESCTV", "A"},
                             {"CODMOECTV", "USD"},
                             {"DATCOTCTV", QDate(2026, 3, 2)}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7},
                             {"TIPODOCPEM", "C"},
                             {"CODMATPEM", "A7"},
                             {"QTDITEPEM", 10},
                             {"UNIVALPEM", "M"},
                             {"CUSUNIPEM", 15500}});
    Installation::change("FATURINS", {{"DESMAXINS", 10}});  // 100 in the list
    deliverQuoted("C1", "A7||4||");
    EXPECT_EQ(rows("FATURPED", "VALMATPED CODDESPED"), "336.79|A");
}

TEST_F(ProductItems, AWaitingDeliveryFollowsTheRateOfItsQuoteThatWasTypedWrong) {
    const QString day = TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2026, 3, 2));
    company.add("CONTAMOE", {{"CODMOE", "USD"}});
    const QString before = TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2025, 9, 1));  // it was right then
    for (const QString& each : {before, day})
        company.add("CONTACOT", {{"CODMOE", "USD"}, {"DATACLA", each}, {"VALORCOT", 55.82}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"VALFRECTV", 10},
                             {"CODFRETCTV", "2"},
                             {"CODMOECTV", "USD"},
                             {"DATSOLCTV", QDate(2026, 3, 2)},
                             {"DATCOTCTV", QDate(2026, 3, 2)},
                             {"DATAALT", znGERAL.DATADIA}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 20}});
    deliverQuoted("C1", "A7||4||M3||1|30|");
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALFREPED"), "4495.6|558.2");
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");
    change("CONTACOT", {"USD", day}, {{"VALORCOT", 5.582}, {"DATAALT", znGERAL.DATADIA}});
    EXPECT_TRUE(faultOfWaitingOrder(loaded(1)).startsWith("A COTAÇÃO DA MOEDA FOI CORRIGIDA"));
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
        EXPECT_EQ(rows("FATURPED", "VALMATPED VALFREPED"), "476.56|55.82");
    }
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");

    // The next delivery is for another day, whose rate was typed wrong, too.
    company.add("CONTACOT", {{"CODMOE", "USD"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, znGERAL.DATADIA)},
                             {"VALORCOT", 5.7},
                             {"DATAALT", znGERAL.DATADIA}});
    change("FATURCTV", {7}, {{"DATCOTCTV", znGERAL.DATADIA}, {"DATAALT", znGERAL.DATADIA}});
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODCLIPED", "C2");
        user.press("BTNOK");
    }));
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALFREPED"), "476.56|55.82");
}

TEST_F(ProductItems, ThePricesOfAnIndexCountFromItsFirstMonthWhichIsOne) {
    company.add("CONTAMOE", {{"CODMOE", "IND"}});
    for (const auto& [day, rate] : {std::pair{2, 1.0}, {3, 1.1}})
        company.add("CONTACOT", {{"CODMOE", "IND"},
                                 {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, QDate(2026, 3, day))},
                                 {"VALORCOT", rate}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7},
                             {"SITUACTV", "A"},
                             {"CODCLICTV", "C1"},
                             {"VALFRECTV", 300},
                             {"CODFRETCTV", "2"},
                             {"CODMOECTV", "IND"},
                             {"DATCOTCTV", QDate(2026, 3, 2)}});
    company.add(
        "FATURPEM",
        {{"NUMPEDPEM", 7}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}, {"QTDITEPEM", 10}, {"CUSUNIPEM", 200}});
    const auto deliver = [&] { deliverQuoted("C1", "A7||4||"); };
    deliver();
    change("FATURCTV", {7}, {{"DATCOTCTV", QDate(2026, 3, 3)}});
    EXPECT_TRUE(alter(1, kHeader, [&] { user.press("BTNOK"); }));
    deliver();
    EXPECT_EQ(rows("FATURPED", "VALMATPED VALFREPED"), "800|300;880|0");
    EXPECT_EQ(faultOfWaitingOrder(loaded(1)), "");
}

TEST_F(ProductItems, MoreThanWasQuotedByAPriceTableIsWithinItsLimitToo) {
    company.add("ESTOQPRE", {{"CODIGOPRE", "ATACADO"}});
    company.add("ESTOQMPR", {{"CODMATMPR", "A7"}, {"CODPREMPR", "ATACADO"}, {"PREVENMPR", 80}});
    company.add("FATURCTV", {{"NUMCOTCTV", 7}, {"SITUACTV", "A"}, {"CODCLICTV", "C1"}, {"CODDESCTV", "S"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 7},
                             {"TIPODOCPEM", "C"},
                             {"CODMATPEM", "A7"},
                             {"QTDITEPEM", 10},
                             {"CUSUNIPEM", 75},
                             {"CODPREPEM", "ATACADO"}});
    Installation::change("FATURINS", {{"DESMAXINS", 10}});
    const auto type = [&](const QStringList& corrections) {
        EXPECT_TRUE(include(kHeader, [&] {
            user.type("TXTCODCLIPED", "C1");
            user.type("TXTNUMCOTPED", "7");
            typeItems("A7||12||");
            for (const QString& quote : corrections) user.type("TXTNUMCOTPED", quote);
            user.press("BTNOK");
        }));
    };
    type({});
    type({""});
    change("ESTOQMAT", {"A7"}, {{"PRECOVEN", 0}, {"ULTCUSENT", 60}});  // has no other price than that table's
    for (const char* takesCost : {"N", "S"}) {
        set(flg52UTIULTCUS, takesCost);
        type({""});
    }
    type({"", "7"});
    company.add("CONTATPR", {{"CODCLITPR", "C2"}, {"CODMATTPR", "A7"}, {"PREVENTPR", 66}});
    for (const char* customer : {"C2", "C1"})
        EXPECT_TRUE(alter(4, kHeader, [&] {
            user.type("TXTCODCLIPED", customer);
            user.press("BTNOK");
        }));
    EXPECT_EQ(rows("FATURPED", "VALMATPED CODDESPED"), "900|D;1200|S;960|S;960|S;900|D");
}

TEST_F(ProductItems, WhatIsShortOnlySinceTheItemsWereTypedIsRefusedWithTheOrder) {
    addCfop("5.922", {{"FLAGTBFIS", QString(10, ' ') + "N"}});
    TmanFATURPED order = goodsOrder({{"A7", 8}});
    order.campCODFISPED1 = "5.922";
    order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = false;
    saved(order);
    saved(goodsOrder({{"M3", 2}}));
    change("ESTOQDEP", {"M3", "01"}, {{"QTDEATU", 1}});  // less than the order holds
    limitStock(8);
    EXPECT_TRUE(alter(1, kHeader, [&] {
        user.type("TXTCODFISPED1", "5102");
        saved(goodsOrder({{"A7", 5}}));  // at another station
        refused("BTNOK", "Saldo após faturamento:         -5,000", "BTNPRODUTOS");
        inItems([&] { keys("A7|3||||"); });
        user.press("BTNOK");
    }));
    EXPECT_TRUE(alter(2, kHeader, [&] { user.press("BTNOK"); }));
}

TEST_F(ProductItems, WhatAnotherStationSellsDuringAQuestionIsRefusedWithTheOrder) {
    accounting.addEventLine("VENDA", "ICMOP", Accounting::taxes, Accounting::taxesDue, "ICMS NF %", true);
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    limitStock(8);
    EXPECT_FALSE(include(kHeader, [&] {
        user.type("TXTCODCLIPED", "C1");
        typeItems("A7||8||");
        user.inForm("TFRMITCENTRACTB", [&] {
            change("ESTOQDEP", {"A7", "01"}, {{"QTDEPED", -5}});
            user.press("BTNOK");
        });
        user.answer("estão CORRETOS", "Sim");
        refused("BTNOK", "Saldo após faturamento:         -5,000", "BTNPRODUTOS");
        giveUp();
    }));
    EXPECT_EQ(figure("ESTOQDEP", {"A7", "01"}, "QTDEPED"), -5);
}

TEST_F(ProductItems, BalancesOfAStockYearThatHasEndedRefuseNothingUntilItIsClosed) {
    set(flg13QTDNAODIS, "B");
    znGERAL.DATADIA = {2027, 1, 4};
    EXPECT_EQ(withItems([&] { keys("A7||500||"); }).campVALMATPED, 50000);
    company.change("ESTOQINS", {{"PRIMESATUE", "01/2027"}});
    set(flg13QTDNAODIS, "S");
    withItems([&] {
        user.answer("Saldo se for confirmado", "Sim");
        keys("A7||500||");
    });
}

TEST_F(ProductItems, TakesAHundredProductsWithoutTheDeletedOnes) {
    TmanFATURPED order = goodsOrder({});
    for (int i = 0; i < KMAXIMOdeITENS; ++i) {
        company.add("ESTOQMAT", {{"CODIGOMAT", QString::number(i)}, {"CLASFISMAT", "01"}});
        addProduct(order, QString::number(i), 1);
    }
    saved(order);
    alter(1, kHeader, [&] {
        inItems([&] {
            keys("A7||1");
            refused("BTNOKMAT", "PERMITIDO NO PEDIDO DE VENDA: 100", "TXTCODMATPEM");
            keys("5|");
            user.answer("Confirma EXCLUSÃO", "Sim");
            user.press("BTNEXCLUSAOPRODUTO");
            keys("A7||1||");
            keys("5||1|1");
            refused("BTNOKMAT", "PERMITIDO NO PEDIDO DE VENDA: 100", "TXTCODMATPEM");
            giveUp();
        });
        giveUp();
    });
}

// Receivables

}  // namespace
