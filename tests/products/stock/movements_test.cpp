#include <QRandomGenerator>
#include <QScopedValueRollback>
#include <QTimer>

#include "framework/codes/dates.h"
#include "framework/state/pending_work.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "platform/tables/change_group.h"
#include "products/catalogue/products.h"
#include "products/stock/compositions.h"
#include "products/stock/monthly_position.h"
#include "products/stock/reservations.h"
#include "products/stock/stock_document.h"
#include "products/stock/stock_flags.h"
#include "products/stock/stock_survey.h"
#include "products/stock/typed_movements.h"
#include "stock_fixture.h"

namespace {

struct StockMovements : StockTest {
    void open(const QString& code, double quantity, double value) {
        ASSERT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({code}, {{}, quantity, value}));
    }
    void expectWorth(const QString& code, double quantity, double average, double value) {
        EXPECT_EQ((QList{product(code, "QTDEATU"), product(code, "CUSMEDENT"), product(code, "VALESTATU")}),
                  (QList{quantity, average, value}));
    }
};

TEST_F(StockMovements, OnlyPurchasesAndTheirLikeMoveTheAverageCost) {
    open("A", 10, 100);
    write(movement("A", "1", "50", 10, 12));
    expectWorth("A", 20, 11, 220);
    EXPECT_EQ(ESTOQMOV.table.number("CUSMEDENT"), 10);
    EXPECT_EQ(product("A", "VALESTREP"), 240);
    write(movement("A", "2", "60", 5, 11));
    expectWorth("A", 15, 11, 165);
    EXPECT_EQ(position({"A"}, "VALESTATU"), 165);

    open("B", 10, 100);
    write(movement("B", "1", "54", 10, 12));
    expectWorth("B", 20, 10, 200);

    write(movement("C", "1", "60", 4));
    expectWorth("C", -4, 0, 0);
    write(movement("C", "2", "50", 10, 7));
    expectWorth("C", 6, 7, 42);
    write(movement("C", "3", "50", 6, 9, {2026, 1, 2}));
    EXPECT_EQ(product("C", "ULTCUSENT"), 7) << "an older entry is not the last one";

    write(movement("KIT", "1", "50", 0.1, 0.04));  // less than half a cent
    expectWorth("KIT", 0.1, 0.04, 0);
}

TEST_F(StockMovements, TheFirstPurchaseSaysWhatCountedGoodsAreWorth) {
    write(movement("A", "1", "51", 37, 11));
    expectWorth("A", 37, 0, 0);
    write(movement("A", "2", "50", 10, 12));
    expectWorth("A", 47, 12, 564);
    write(movement("A", "2", "50", 10, 13));
    expectWorth("A", 47, 13, 611);

    // Earlier versions took them for worthless, until somebody corrects that.
    open("B", 37, 0);
    write(movement("B", "1", "50", 10, 12));
    ASSERT_TRUE(ESTOQMAT.seek({"B"}));
    company.change(ESTOQMAT.table, {{"CUSMEDENT", 2.553191}, {"VALESTATU", 120.0}});
    write(movement("B", "2", "60", 3));
    write(movement("B", "2", "60", 4));
    expectWorth("B", 43, 2.553191, 109.79);
    write(movement("B", "1", "50", 10, 24));
    expectWorth("B", 43, 5.106383, 219.57);
    write(movement("B", "1", "50", 10, 12));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("B", "2", "01"));
    open("B", 37, 370);
    expectWorth("B", 47, 10.425532, 490);
}

TEST_F(StockMovements, AlteringTakesTheStoredMovementBackFirst) {
    open("A", 10, 100);
    write(movement("A", "1", "50", 10, 12));
    write(movement("A", "1", "50", 10, 14));
    expectWorth("A", 20, 12, 240);

    write(movement("A", "2", "60", 15));
    write(movement("A", "1", "50", 10, 14, {2026, 2, 3}));
    expectWorth("A", 5, 12, 60);
    EXPECT_EQ(month({"A"}, "QTDEENT01"), 0);
    EXPECT_EQ(month({"A"}, "QTDEENT02"), 10);
    const Table& installation = DMESTOQUE.TBESTOQins;
    EXPECT_EQ(
        installation.text("SITUAPRO") + installation.text("MESLACTOE") + installation.text("ULTMESATUE"),
        "M02/202602/2026");

    write(movement("A", "1", "50", 10, 14, {2027, 1, 1}));
    EXPECT_EQ(product("A", "QTDEATU"), -5) << "beyond the fiscal year it no longer counts";
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "1", "01") && ESTOQMOV_EXCLUSAO("A", "2", "01") &&
                ESTOQMOV_EXCLUSAO("A", "3", "01"));
    expectWorth("A", 10, 10, 100);
    EXPECT_EQ(month({"A"}, "QTDEENT02") + month({"A"}, "QTDESAI01") + position({"A"}, "QTDEENT"), 0);
    EXPECT_EQ(movements(), QStringList());
}

// 100 pieces at 10 and a purchase of 50 at 20, of which `sold` have left since.
TEST_F(StockMovements, ACorrectedPurchaseCountsForItsShareOfWhatIsLeft) {
    const struct {
        const char* product;
        double sold, quantity, cost, average, value;
        const char* origin = "50";
    } cases[] = {{"A", 120, 50, 21, 13.666667, 410},
                 {"B", 60, 50, 21, 13.666667, 1230},
                 {"C", 150, 50, 21, 13.666667, 0},
                 {"KIT", 120, 50, 20, 10, 300, "54"}};
    for (const auto& [code, sold, quantity, cost, average, value, origin] : cases) {
        open(code, 100, 1000);
        write(movement(code, "1", "50", 50, 20));
        write(movement(code, "2", "60", sold));
        write(movement(code, "1", origin, quantity, cost));
        EXPECT_NEAR(product(code, "CUSMEDENT"), average, 1e-6) << code;
        EXPECT_EQ(product(code, "VALESTATU"), value) << code;
    }

    // A later purchase has its part in the average, and a new one in an empty stock the whole.
    write(movement("B", "3", "50", 90, 30));
    write(movement("B", "1", "50", 50, 24));
    EXPECT_NEAR(product("B", "CUSMEDENT"), (90 * (1000 + 50 * 24) / 150.0 + 90 * 30) / 180, 1e-5);
    write(movement("C", "3", "50", 10, 7));
    write(movement("C", "1", "50", 50, 99));
    expectWorth("C", 10, 7, 70);
}

TEST_F(StockMovements, GoodsThatAreWithACustomerOrComeBackBringNoCostOfTheirOwn) {
    open("A", 10, 500);
    write(movement("A", "1", "50", 10, 60));
    write(movement("A", "2", "50", 20, 65));
    expectWorth("A", 40, 60, 2400);
    const auto billed = [&](const char* document, const char* origin, const char* deposit,
                            const char* otherDeposit) {
        TmanESTOQMOV goods = movement("A", document, origin, 20, 60);
        goods.ORIGDOMOV = "F";
        goods.CODTDEMOV = deposit, goods.SGCODTDEMV = otherDeposit;
        return goods;
    };
    write(billed("3", "69", "01", "03"));
    write(billed("3", "57", "03", "01"));
    write(billed("4", "69", "01", ""));
    write(billed("5", "59", "01", ""));
    EXPECT_EQ(product("A", "ULTCUSENT"), 65);
    write(movement("A", "1", "50", 10, 100));
    expectWorth("A", 40, 70, 2800);
}

TEST_F(StockMovements, ACorrectedQuantityLeavesLaterPurchasesTheirPart) {
    open("A", 100, 1000);
    write(movement("A", "1", "50", 500, 20));
    write(movement("A", "2", "50", 100, 30));
    write(movement("A", "1", "50", 50, 20));
    expectWorth("A", 250, 20, 5000);

    // A deleted one has none, whatever was sold or bought since.
    write(movement("B", "1", "50", 100, 10));
    write(movement("B", "2", "50", 100, 300));
    write(movement("B", "3", "60", 20));
    write(movement("B", "4", "50", 20, 20));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("B", "2", "01"));
    expectWorth("B", 100, 12, 1200);
}

TEST_F(StockMovements, ACorrectedPurchaseLeavesTheStockAsIfTypedRightAtOnce) {
    const struct {
        double quantity, cost, rightQuantity, rightCost, sold;
    } cases[] = {{12.35, 5.43, 20, 1.23, 0}, {0.72, 11.69, 49.94, 1.75, 0.72}, {8, 3, 8, 0.07, 5}};
    for (int i = 0; const auto& [quantity, cost, rightQuantity, rightCost, sold] : cases) {
        const QString first = QString("1-%1").arg(++i), sale = QString("2-%1").arg(i);
        const auto goOn = [&](const QString& code) {
            if (sold != 0) write(movement(code, sale, "60", sold));
            write(movement(code, QString("3-%1").arg(i), "50", 28.65, 19.42));
        };
        write(movement("A", first, "50", quantity, cost));
        goOn("A");
        write(movement("A", first, "50", rightQuantity, rightCost));
        write(movement("B", first, "50", rightQuantity, rightCost));
        goOn("B");
        expectWorth("A", product("B", "QTDEATU"), product("B", "CUSMEDENT"), product("B", "VALESTATU"));
    }
    write(movement("C", "1", "50", 12.35, 5.43));
    write(movement("C", "1", "50", 20, 1.23));
    expectWorth("C", 20, 1.23, 24.6);
}

TEST_F(StockMovements, PurchasesThatAreTakenBackInAnyOrderLeaveWhatTheProductWasWorthBefore) {
    for (const double former : {0, 7}) {  // of a year that ended with an empty stock
        QStringList purchases{"1", "2", "3"};
        do {
            ASSERT_TRUE(ESTOQMAT.seek({"A"}));
            company.change(ESTOQMAT.table, {{"CUSMEDENT", former}, {"ULTCUSENT", former}});
            write(movement("A", "0", "54", 5, former));
            for (const QString& purchase : {"1", "2", "3"})
                write(movement("A", purchase, "50", 10, 10 * purchase.toInt()));
            for (const QString& purchase : std::as_const(purchases))
                ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", purchase, "01"));
            expectWorth("A", 5, former, 5 * former);
            EXPECT_EQ(product("A", "ULTCUSENT"), former);
            ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "0", "01"));
        } while (std::ranges::next_permutation(purchases).found);
    }
    write(movement("A", "1", "50", 10, 14));
    write(movement("A", "2", "50", 10, 20));
    write(movement("A", "1", "54", 10, 14));  // had come back, and wasn't bought
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "2", "01"));
    expectWorth("A", 10, 7, 70);

    write(movement("B", "1", "50", 20, 8, {2025, 1, 5}));  // of another year by mistake
    write(movement("B", "2", "50", 20, 10));
    write(movement("B", "3", "60", 10));
    write(movement("B", "1", "50", 20, 8));
    expectWorth("B", 30, 9, 270);

    // The year's closing has rounded the value of 100 labels.
    ASSERT_TRUE(ESTOQMAT.seek({"KIT"}));
    company.change(ESTOQMAT.table, {{"QTDEANT", 100},
                                    {"QTDEATU", 100},
                                    {"VALESTANT", 2.35},
                                    {"VALESTATU", 2.35},
                                    {"CUSMEDENT", 0.023457}});
    write(movement("KIT", "1", "60", 90));
    write(movement("KIT", "2", "50", 100, 1));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("KIT", "1", "01"));
    expectWorth("KIT", 200, 0.51175, 102.35);

    write(movement("C", "1", "50", 30, 9));
    TmanESTOQMOV moved = movement("C", "2-E", "55", 19, 18);  // at a cost that was typed wrong
    moved.ORIGDOMOV = "T", moved.SGCODTDEMV = "02";
    write(moved);
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("C", "2-E", "01"));
    expectWorth("C", 30, 9, 270);
}

TEST_F(StockMovements, AnAverageIsCorrectedAlsoAfterOldMovementsWereCleanedUp) {
    write(movement("A", "1", "50", 10, 10));
    write(movement("A", "2", "60", 5));
    write(movement("A", "3", "50", 5, 20));
    ASSERT_TRUE(ESTOQMOV.seek({"A", "1", "01"}) && removeRecord(ESTOQMOV.table));
    write(movement("A", "2", "60", 8));
    expectWorth("A", 7, 17.142857, 120);
}

TEST_F(StockMovements, WhatHasLeftOrComeBackFollowsACorrectedAverage) {
    for (const auto& [code, typed] : {std::pair{"A", 98.0}, {"B", 9.8}}) {
        write(movement(code, "1", "50", 100, 10));
        write(movement(code, "2", "60", typed));
        write(movement(code, "2", "60", 9.8));
        expectWorth(code, 90.2, 10, 902);
        write(movement(code, "2", "60", typed));
        write(movement(code, "3", "50", 52, 12));
    }
    write(movement("A", "2", "60", 9.8));
    EXPECT_NEAR(product("A", "CUSMEDENT"), product("B", "CUSMEDENT"), 1e-5);
    EXPECT_NEAR(product("A", "VALESTATU"), 902 + 624, 0.01);
    write(movement("A", "2", "60", 9.8, 10, {2026, 1, 20}));  // only its day is another one
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "2", "01"));           // as a cancelled sale
    EXPECT_NEAR(product("A", "VALESTATU"), 1000 + 624, 0.01);

    // The average may have become the same again since.
    write(movement("KIT", "1", "50", 10, 10));
    write(movement("KIT", "2", "60", 10));
    write(movement("KIT", "3", "50", 10, 5));
    write(movement("KIT", "4", "60", 10, 5));
    write(movement("KIT", "5", "50", 10, 10));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("KIT", "2", "01"));
    expectWorth("KIT", 20, 8.75, 175);

    open("C", 10, 100);
    write(movement("C", "1", "50", 10, 100));
    write(movement("C", "2", "54", 10));  // came back at the wrong average
    write(movement("C", "1", "50", 10, 10));
    expectWorth("C", 30, 10, 300);

    write(movement("D", "1", "50", 99, 8));
    write(movement("D", "2", "54", 30));
    write(movement("D", "3", "50", 31, 14));
    const double average = product("D", "CUSMEDENT");
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("D", "1", "01"));  // what came back was of these
    write(movement("D", "2", "54", 1));
    EXPECT_EQ(product("D", "CUSMEDENT"), average);
}

TEST_F(StockMovements, ACorrectedOpeningBalanceIsTheStocksValueAndThenAPartOfIt) {
    open("A", 10, 100);
    write(movement("A", "1", "60", 4));
    open("A", 10, 120);
    expectWorth("A", 6, 12, 72);
    EXPECT_EQ(product("A", "ULTCUSENT"), 12);
    open("A", 0, 0);
    open("A", 10, 150);  // typed again
    expectWorth("A", 6, 15, 90);
    open("A", 10, 120);
    write(movement("A", "2", "50", 6, 14));
    open("A", 10, 150);
    expectWorth("A", 12, 14.5, 174);
    ASSERT_TRUE(CALCULA_SALDO_ATUALdoPRODUTO({"A"}, "R"));  // before all is counted once more
    expectWorth("A", 12, 15, 180);

    ASSERT_TRUE(ESTOQMAT.seek({"B"}));
    company.change(ESTOQMAT.table, {{"CUSMEDENT", 7}});  // of a year that ended with an empty stock
    write(movement("B", "1", "54", 10, 7));
    ASSERT_TRUE(ATUALIZA_POSICAOdoESTOQUEdoDEPOSITO({"B"}, {"A-12", 0, 0}));
    expectWorth("B", 10, 7, 70);
}

TEST_F(StockMovements, TheLastCostFollowsADateThatIsCorrected) {
    write(movement("A", "1", "50", 1, 10, {2026, 1, 10}));
    write(movement("A", "2", "50", 1, 12, {2026, 12, 20}));
    write(movement("A", "2", "50", 1, 12, {2026, 1, 20}));
    write(movement("A", "3", "50", 1, 13, {2026, 1, 25}));
    write(movement("A", "1", "50", 1, 10, {2026, 1, 9}));
    const OpenTables tables(ESTOQMAT.table);
    ASSERT_TRUE(ESTOQMAT.seek({"A"}));
    EXPECT_EQ(ESTOQMAT.table.date("DTULTENT"), QDate(2026, 1, 25));
    EXPECT_EQ(ESTOQMAT.table.number("ULTCUSENT"), 13);

    write(movement("A", "4", "50", 1, 15, {2026, 12, 20}));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "4", "01"));  // and typed again
    write(movement("A", "4", "50", 1, 16, {2026, 1, 26}));
    EXPECT_EQ(product("A", "ULTCUSENT"), 16);

    write(movement("A", "5", "50", 1, 17, {2026, 12, 20}));
    write(movement("A", "5", "50", 1, 17, {2025, 12, 20}));  // of the year before
    write(movement("A", "6", "50", 1, 18, {2026, 1, 27}));
    EXPECT_EQ(product("A", "ULTCUSENT"), 18);

    write(movement("A", "6", "50", 1, 18, {2026, 1, 8}));  // is older than the others
    EXPECT_EQ(product("A", "ULTCUSENT"), 16);
}

TEST_F(StockMovements, TheLastCostIsThatOfTheLatestPurchaseWhateverHasComeBackSince) {
    write(movement("A", "1", "50", 10, 9, {2026, 1, 10}));
    write(movement("A", "2", "50", 10, 850, {2026, 1, 12}));
    write(movement("A", "3", "54", 1, 9, {2026, 1, 14}));
    write(movement("A", "2", "50", 10, 8.5, {2026, 1, 12}));
    EXPECT_EQ(product("A", "ULTCUSENT"), 8.5);
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "2", "01"));
    EXPECT_EQ(product("A", "ULTCUSENT"), 9);
    EXPECT_EQ(product("A", "ULTVALENT"), 9);
    write(movement("A", "4", "50", 10, 8.6, {2026, 1, 13}));
    write(movement("A", "5", "50", 10, 7, {2026, 1, 11}));
    const double average = product("A", "CUSMEDENT");
    TmanESTOQMOV moved = movement("A", "6", "55", 2, FLOAT_ROUND(average, 4));
    moved.SGCODTDEMV = "02";
    write(moved);
    EXPECT_EQ(product("A", "ULTCUSENT"), 8.6);
    EXPECT_EQ(product("A", "CUSMEDENT"), average);

    for (const double quantity : {10, 9}) {
        write(movement("C", "2", "50", quantity, 12, {2026, 1, 12}));
        write(movement("C", "1", "50", quantity, 14, {2026, 1, 12}));  // the later one of that day
        write(movement("C", "2", "50", quantity - 1, 12, {2026, 1, 12}));
        EXPECT_EQ(product("C", "ULTCUSENT"), 14);
    }
    write(movement("C", "3", "54", 1, 14, {2026, 1, 15}));
    for (const double cost : {16, 15}) {
        write(movement("C", QString::number(cost), "50", 1, cost, {2026, 1, 13}));
        EXPECT_EQ(product("C", "ULTCUSENT"), cost);
    }

    open("B", 1000, 100);
    write(movement("B", "0", "50", 10, 500));
    write(movement("B", "0", "54", 10, 500));  // has come back, and wasn't bought
    EXPECT_EQ(product("B", "ULTCUSENT"), 0.1);
    write(movement("B", "1", "50", 10, 500));  // of another product
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("B", "1", "01"));
    EXPECT_EQ(product("B", "ULTCUSENT"), 0.1);
    EXPECT_EQ(product("B", "VALESTREP"), 101);

    write(movement("B", "2", "50", 10, 0.12, {2025, 12, 20}));
    write(movement("B", "3", "50", 10, 0.12));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("B", "3", "01"));
    EXPECT_EQ(product("B", "ULTCUSENT"), 0.12);
}

TEST_F(StockMovements, ARefusalChangesNothing) {
    EXPECT_FALSE(ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement("A", "1", "50", 0)));
    EXPECT_EQ(KMENS_GERAL, "QUANTIDADE DE ENTRADA NÃO FOI INFORMADA.");
    write(movement("A", "1", "50", 2));
    EXPECT_FALSE(ESTOQMOV_ATUALIZA_MOVIMENTACAO(movement("A", "1", "50", 999999, 999999999)));
    EXPECT_TRUE(KMENS_GERAL.contains("VALORTOT"));
    {
        const ChangeGroup abandoned;
        write(movement("A", "2", "60", 1));
    }
    company.change("ESTOQINS", {{"CODMOEPAD", "US"}});
    DMCONTAS.TBCONTACOT.close();
    Installation::Station other([](auto& station) {
        Table quotations(DMCONTAS.TBCONTACOT.path());
        ASSERT_TRUE(quotations.open(OpenMode::Exclusive));
        station.ready();
        station.stay();
    });
    user.answer("");
    EXPECT_FALSE(ESTOQMOV_PREPARA_GRAVACAO({2026, 1, 15}));
    expectWorth("A", 2, 10, 20);
    EXPECT_EQ(movements(), QStringList{"A 1 01 E 2"});
}

TEST_F(StockMovements, AProductThatAnotherStationDeletesWhileAQuestionIsOpenGetsNone) {
    TmanESTOQMOV exit = movement("A", "1", "60", 5);
    QTimer::singleShot(0, [] { ASSERT_TRUE(ESTOQMAT.seek({"A"}) && removeRecord(ESTOQMAT.table)); });
    user.answer("Saldo final do Produto", "Sim");
    user.answer("INEXISTENTE");
    EXPECT_FALSE(includeMovement(exit));
    EXPECT_EQ(movements(), QStringList());
}

TEST_F(StockMovements, AYearThatHasEndedIsToldOnceThatNothingCounts) {
    EXPECT_TRUE(ESTOQMOV_PREPARA_GRAVACAO({2026, 12, 31}));
    user.answer("O EXERCÍCIO ABERTO DO ESTOQUE VAI ATÉ 31/12/2026");
    EXPECT_TRUE(ESTOQMOV_PREPARA_GRAVACAO({2027, 1, 2}) && ESTOQMOV_PREPARA_GRAVACAO({2027, 1, 3}));
    znGERAL.KDIR_EMPRESAATUAL = "C:\\DADOS\\EMP02";  // with the same stock
    EXPECT_TRUE(ESTOQMOV_PREPARA_GRAVACAO({2027, 1, 3}));
}

TEST_F(StockMovements, BalancesThatAreNoLongerKeptStopNoExit) {
    company.change("ESTOQINS", {{"PRIMESATUE", "01/2025"}});
    TmanESTOQMOV exit = movement("A", "1", "65", 5);
    user.answer("O EXERCÍCIO ABERTO DO ESTOQUE");
    EXPECT_TRUE(includeMovement(exit));
    EXPECT_EQ(movements(), QStringList{"A 1 01 S 5"});
}

TEST_F(StockMovements, CostsAreKeptInTheCurrencyToo) {
    company.change("ESTOQINS", {{"CODMOEPAD", "US"}, {"FLAG_EST", "    10"}});
    company.add("CONTAMOE", {{"CODMOE", "US"}});
    company.add("CONTACOT", {{"CODMOE", "US"},
                             {"DATACLA", TznDATAS::DATA_TO_STRING(dtDATAtoJULIANA, {2026, 1, 15})},
                             {"VALORCOT", 3}});
    write(movement("A", "1", "50", 10, 11));
    EXPECT_EQ(ESTOQMOV.table.number("VALTOTMOE"), 36.667);
    EXPECT_EQ(product("A", "CUSMEDMOE"), 3.666667);

    ASSERT_TRUE(DMESTOQUE.TBESTOQmat.seek("A"));
    for (const auto& [cost, passes] : {std::pair{9.9, true}, {12.1, true}, {9.89, false}, {12.11, false}})
        EXPECT_EQ(CONSISTE_CUSTO_UNITARIOnoINTERVALO(msgSEM_MENSAGEM, cost), passes) << cost;
}

TEST_F(StockMovements, ProductionFindsItsExitsWhateverTheCompositionHasBecome) {
    QList<TKTBCOMPONENTES> components;
    for (int i = 1; i <= 12; ++i) components.append({QString("A%1").arg(i, 2, 10, QChar('0')), 1});
    components.last() = {"B", 0.5};
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", components));
    open("B", 10, 30);
    write(movement("KIT", "PROD-0000000001", "52", 4));
    EXPECT_TRUE(movements().contains("B D-0000000001-12 01 S 2"));
    expectWorth("B", 8, 3, 24);

    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}) && ESTOQEXP_EXCLUSAO("KIT", {"A05"}));
    write(movement("KIT", "PROD-0000000001", "52", 6));
    EXPECT_EQ(movements().size(), 13);
    EXPECT_EQ(product("B", "QTDEATU"), 7);

    ASSERT_TRUE(ESTOQEXP_EXCLUSAO("KIT", {"B"}) && ESTOQMOV_EXCLUSAO("KIT", "PROD-0000000001", "01"));
    EXPECT_EQ(movements(), QStringList());
    EXPECT_EQ(product("A", "QTDEATU") + product("B", "QTDEATU"), 10);
}

TEST_F(StockMovements, ComponentsAreWorthWhatTheyWouldBeHadTheirProductionBeenTypedRight) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}, {"B", 2}}));
    for (const char* code : {"A", "B"}) write(movement(code, "1", "50", 100, 10));
    write(movement("KIT", "OP7", "52", 49));
    for (const char* code : {"A", "B"}) write(movement(code, "2", "50", 52, 12));
    ASSERT_TRUE(ESTOQEXP_EXCLUSAO("KIT", {"B"}));
    write(movement("KIT", "OP7", "52", 4.9));
    expectWorth("A", 142.2, 10.731364, 1526);
    expectWorth("B", 152, 10.684211, 1624);
    write(movement("A", "1", "50", 100, 20));
    expectWorth("A", 142.2, 17.074543, 2428);
}

TEST_F(StockMovements, TwoProductsOfOneProductionKeepTheirOwnExits) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}) &&
                ESTOQEXP_ATUALIZA_MANUT("C", {{"A", 3}, {"B", 1}}));
    write(movement("KIT", "OP7", "52", 1));
    write(movement("C", "OP7", "52", 1));
    EXPECT_EQ(product("A", "QTDEATU"), -5);
    // As the stock module writes them, without the product that they went into.
    ASSERT_TRUE(ESTOQMOV.seek({"B"}) && writeColumn(ESTOQMOV.table, "REFEMOV", ""));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("KIT", "OP7", "01"));
    EXPECT_EQ(movements(), (QStringList{"A OP7-2 01 S 3", "B OP7-2 01 S 1", "C OP7 01 E 1"}));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("C", "OP7", "01"));
    EXPECT_EQ(movements(), QStringList());
}

TEST_F(StockMovements, ProductionsWhoseExitsNobodyCouldTellApartAreRefused) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}}));
    const auto produce = [](const char* document) {
        TmanESTOQMOV entry = movement("KIT", document, "52", 1);
        return includeMovement(entry);
    };
    ASSERT_TRUE(produce("1-COZINHA-SILVA"));
    user.answer("SÓ DIFERE NOS PRIMEIROS CARACTERES");
    EXPECT_FALSE(produce("2-COZINHA-SILVA"));
    EXPECT_TRUE(produce("1-COZINHA-SOUZA") && produce("2-SILVA"));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("KIT", "1-COZINHA-SILVA", "01"));
    EXPECT_EQ(product("A", "QTDEATU"), -4);
}

TEST_F(StockMovements, DocumentsNeverOverwriteEachOther) {
    const auto post = [](const QString& supplier, const QList<double>& quantities) {
        StockDocument note("NFE-4711", "F", supplier);
        for (const double quantity : quantities) {
            TmanESTOQMOV line = movement("A", {}, "50", quantity), mirror = movement("A", {}, "66", quantity);
            line.SGCODTDEMV = mirror.CODTDEMOV = "02";
            mirror.SGCODTDEMV = "01";
            EXPECT_TRUE(note.write(line) && note.writeCounterpart(mirror));
        }
    };
    post("F1", {1, 0, 2});
    post("F2", {4});
    post("F2", {8});
    EXPECT_EQ(position({"A"}, "QTDEATU"), 11);
    ASSERT_TRUE(StockDocument("NFE-4711", "F", "F1").remove("A"));
    EXPECT_EQ(movements(), (QStringList{"A NFE-4711/3 01 E 8", "A NFE-4711/3 02 S 8"}));
    post("F2", {5});
    EXPECT_EQ(position({"A"}, "QTDEATU"), 5);
    ASSERT_TRUE(StockDocument("NFE-4711", "F", "F2").remove("A"));
    EXPECT_EQ(movements(), QStringList());

    write(movement("A", "NFE-123456789-12", "50", 1));
    ASSERT_TRUE(ESTOQMOV_EXCLUSAO("A", "NFE-123456789-12", "01"));
    EXPECT_EQ(product("A", "QTDEATU"), 0);
}

TEST_F(StockMovements, LinesAndReservationsMadeTogetherEqualSingleOnes) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 2}, {"B", 1}}));
    open("A", 10, 100);
    TmanESTOQMOV consigned = movement("C", {}, "54", 2);
    consigned.CODTDEMOV = "03", consigned.CODPOSMOV = "P";
    const QList<TmanESTOQMOV> lines{movement("A", {}, "50", 10, 12),
                                    movement("B", {}, "60", 3),
                                    movement("A", {}, "50", 4, 20),
                                    movement("KIT", {}, "52", 1),
                                    movement("KIT", {}, "52", 2),
                                    consigned,
                                    movement("B", {}, "60", 5, 10, {2027, 1, 1})};
    const QList<Reservation> reservations{{"A", "01", 1}, {"B", "01", 2}, {"A", "02", 3}, {"A ", "01", 4}};
    const auto figures = [] {
        QStringList all = movements();
        for (Table* table : {&DMESTOQUE.TBESTOQmat, &DMESTOQUE.TBESTOQdep, &DMESTOQUE.TBESTOQsal}) {
            const auto record = table->newCursor();
            for (bool found = record->first(); found; found = record->next())
                for (int column = 0; column < record->columns().size(); ++column)
                    all << record->columns()[column].name + "=" + record->text(column);
        }
        return all;
    };
    const auto make = [&](bool isTogether) {
        const ChangeGroup abandoned;
        StockDocument note("NFE-4711", "F", "F1");
        if (isTogether) {
            EXPECT_TRUE(note.write(lines));
            EXPECT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(fmINCLUSAO, "S", reservations));
        } else {
            for (const TmanESTOQMOV& line : lines) EXPECT_TRUE(note.write(line));
            for (const Reservation& reservation : reservations)
                EXPECT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(fmINCLUSAO, "S", {reservation}));
        }
        return figures();
    };
    const QStringList before = figures(), expected = make(false);
    EXPECT_GT(expected.size(), before.size() + 100);
    EXPECT_EQ(make(true), expected);
    EXPECT_EQ(figures(), before);
}

TEST_F(StockMovements, ReservationsCarryTheirSign) {
    open("A", 10, 100);
    ASSERT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(fmINCLUSAO, "S", {{"A", "01", 4}}));
    ASSERT_TRUE(ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(fmINCLUSAO, {{"A", "01", 1}}));
    ASSERT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(fmINCLUSAO, {{"A", "01", 5}}) &&
                ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(fmEXCLUSAO, {{"A", "01", 3}}));
    ASSERT_TRUE(ESTOQDEP_LESALDOS({"A", "01", "E", "C", "IGNORED"}));
    EXPECT_EQ(TRADUZ_LITERALdaPOSSE(), "Da empresa em seu poder");
    EXPECT_EQ(availabilityOf({"A"}).quantity, 7);
    EXPECT_TRUE(availabilityOf({"A"}, 3).shortage.simplified().contains("Vendas: -1,000 -Já em Cotações"));

    ASSERT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(fmINCLUSAO, "E", {{"A", "02", 3}}));
    EXPECT_EQ(product("A", "QTDEPED"), -1);
    EXPECT_FALSE(ESTOQDEP_EXCLUSAO({"A", "02"}));
    ASSERT_TRUE(ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(fmEXCLUSAO, "E", {{"A", "02", 3}}));
    EXPECT_TRUE(ESTOQDEP_EXCLUSAO({"A", "02"}));
    EXPECT_EQ(availabilityOf({"A", "02"}).quantity, 0);
    EXPECT_EQ(positionsOf("A").size(), 1);
}

TEST_F(StockMovements, PositionOfAMonthFollowsTheFiscalYear) {
    company.change("ESTOQINS", {{"PRIMESATUE", "04/2025"}, {"ULTMESATUE", "04/2025"}, {"MESFECEXEE", "03"}});
    open("A", 10, 100);
    write(movement("A", "1", "50", 10, 12, {2025, 5, 2}));
    TmanESTOQMOV consigned = movement("A", "2", "54", 2, 11, {2025, 6, 2});
    consigned.CODTDEMOV = "03", consigned.CODPOSMOV = "P", consigned.TIPCODMOV = "C",
    consigned.CLIFORMOV = "C1";
    write(consigned);
    write(movement("A", "3", "60", 25, 11, {2026, 2, 2}));

    ASSERT_TRUE(DMESTOQUE.TBESTOQmat.seek("A"));
    const struct {
        int period;
        const char* deposit;
        QList<double> expected;
    } cases[] = {{4, "ZZ", {10, 10, 100}},
                 {6, "ZZ", {20, 22, 242}},
                 {1, "01", {20, 20, 220}},
                 {2, "ZZ", {22, -3, 0}},
                 {KPERIODO_ABERTURA, "ZZ", {0, 10, 100}},
                 {KPERIODO_ATUAL, "03", {0, 2, 22}}};
    for (const auto& [period, deposit, expected] : cases) {
        const TmatCALCMES found = APURA_POSICAOdoPERIODO(period, deposit);
        EXPECT_EQ(
            (QList{found.vtQTDEdoSALDO_ANTERIOR, found.vtQTDEdoSALDO_ATUAL, found.vtVALORdoSALDO_ATUAL}),
            expected)
            << period;
    }
    ASSERT_TRUE(ESTOQDEP_LESALDOS(consigned.position()));
    EXPECT_EQ(TRADUZ_LITERALdaPOSSE(), "Em: C-C1");
    for (const auto& [period, quantity, value] :
         {std::tuple{5, 0, 0}, {7, 2, 22}, {KPERIODO_ATUAL, 2, 22}, {KPERIODO_ABERTURA, 0, 0}}) {
        const TmatCALCMES found = APURA_POSICAOdoPOSSUIDOR(period);
        EXPECT_EQ((QList{found.vtQTDEdoSALDO_ATUAL, found.vtVALORdoSALDO_ATUAL}),
                  (QList<double>{double(quantity), double(value)}))
            << period;
    }
    EXPECT_EQ(IDENTIFICAoMESdoINVENTARIO("03/2025"), KPERIODO_ABERTURA);
    EXPECT_EQ(IDENTIFICAoMESdoINVENTARIO("03/2026"), KPERIODO_ATUAL);
    EXPECT_EQ(IDENTIFICAoMESdoINVENTARIO("02/2026"), 2);
}

TEST_F(StockMovements, AMonthKnowsDepositsThatAProductHasLeftForGood) {
    TmanESTOQMOV entry = movement("A", "1", "50", 10, 10, {2026, 1, 20}),
                 exit = movement("A", "2", "60", 10, 10, {2026, 2, 4});
    entry.CODTDEMOV = exit.CODTDEMOV = "02";
    write(entry);
    write(exit);
    write(movement("A", "3", "50", 5, 10, {2026, 2, 5}));
    ASSERT_TRUE(ESTOQDEP_EXCLUSAO({"A", "02"}) && ESTOQMAT.seek({"A"}));
    EXPECT_EQ(APURA_POSICAOdoPERIODO(1).vtVALORdoSALDO_ATUAL, 100);
    EXPECT_EQ(APURA_POSICAOdoPERIODO(1, "02").vtQTDEdoSALDO_ATUAL, 10);
    EXPECT_EQ(APURA_POSICAOdoPERIODO(2).vtQTDEdoSALDO_ATUAL, 5);
}

TEST_F(StockMovements, WhatIsTypedLateLeavesTheMonthItsOwnCost) {
    write(movement("A", "1", "50", 10, 10, {2026, 1, 20}));
    write(movement("A", "2", "50", 90, 20, {2026, 2, 4}));
    write(movement("A", "3", "60", 1, 0, {2026, 1, 30}));
    write(movement("B", "1", "50", 10, 20, {2026, 1, 20}));
    open("B", 100, 1000);
    for (const auto& [code, month, value] :
         {std::tuple{"A", 1, 90.0}, {"A", 2, 1881.0}, {"B", 1, 1200.0}, {"B", 2, 1200.0}}) {
        ASSERT_TRUE(DMESTOQUE.TBESTOQmat.seek(code));
        EXPECT_EQ(APURA_POSICAOdoPERIODO(month).vtVALORdoSALDO_ATUAL, value) << code << month;
    }
}

TEST_F(StockMovements, TheModulesSwitchesStandInItsInstallation) {
    company.change("ESTOQINS", {{"FLAG_EST", "3 NS5"}});
    Table& installation = DMARQUIVOS.TBARQINS;
    installation.setFile(DMESTOQUE.TBESTOQins.path());
    ASSERT_TRUE(installation.open(OpenMode::Shared, IndexUse::Ignore) && installation.first());
    ASSERT_TRUE(GRAVAFLAG(flg05a06PERLIMENT, "10"));
    EXPECT_EQ(describeStockFlags(), (QStringList{"Solicitação de Cotação - No. por Folha: 3",
                                                 "Limite para valor unitário das entradas: 10 %"}));
    installation.close();
}

TEST_F(StockMovements, SurveyCountsActiveProducts) {
    company.add("ESTOQMAT", {{"CODIGOMAT", "N"}, {"QTDEATU", -1}, {"QTDEPED", -1}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "I"}, {"QTDEATU", -1}, {"QTDEPED", -1}, {"SITUATIMAT", "N"}});
    company.add("ESTOQMAT", {{"CODIGOMAT", "M"}, {"ESTMINMAT", 5}});
    APURA_SALDO_NEGATIVOdoESTOQUE();
    QString counts;
    for (int line = 8; line <= 13; ++line) counts += TznADM::KTBMENSPRINCIPAL(line).back();
    EXPECT_EQ(counts, "010141");
}

// Two stations work on the same few products and documents.
struct StockOfTwoStations : StockTest {
    static void work(quint32 seed, int steps) {
        // On a busy machine one station may get no turn for half a minute while the other goes on and on.
        const QScopedValueRollback pause(KPAUSAdoLOCK_REG, 10'000);
        QRandomGenerator random(seed);
        const auto oneOf = [&](const QStringList& all) { return all[random.bounded(all.size())]; };
        int done = 0;
        for (int step = 0; step < steps; ++step) {
            TmanESTOQMOV chosen =
                movement(oneOf({"A", "B", "C", "KIT"}), QString::number(random.bounded(6)),
                         oneOf({"50", "52", "54", "60", "65"}), random.bounded(1, 99999) / 10000.0,
                         random.bounded(1, 9999) / 100.0, QDate(2025, 12, 10).addDays(random.bounded(420)));
            chosen.CODTDEMOV = oneOf({"01", "02", "03"});
            if (chosen.CODTDEMOV == "03")
                chosen.CODPOSMOV = "P", chosen.TIPCODMOV = "C", chosen.CLIFORMOV = oneOf({"C1", "C2"});
            const int action = random.bounded(11);
            if (action == 10)
                done += correctCost(chosen);
            else if (action < 2)
                done += ESTOQMOV_EXCLUSAO(chosen.CODMATMOV, chosen.NUMNOTAMOV + oneOf({"", "-E", "-S"}),
                                          chosen.CODTDEMOV);
            else if (action < 4)
                done += transfer(chosen, action == 2);
            else
                done += ESTOQMOV_ATUALIZA_MOVIMENTACAO(chosen);
        }
        EXPECT_EQ(done, steps);
    }

    // No piece in the stock changes its value by more than the purchase's do.
    static bool correctCost(const TmanESTOQMOV& like) {
        ChangeGroup changes;
        if (!lockProducts(productsMovedBy(like))) return false;
        if (!ESTOQMOV.seek(like.key()) || TmanESTOQMOV::of(ESTOQMOV.table).ORIGEMMOV != "50") return true;
        TmanESTOQMOV stored = TmanESTOQMOV::of(ESTOQMOV.table);
        const double before = product(like.CODMATMOV, "VALESTATU"),
                     limit = std::max(stored.QTDEMOV, product(like.CODMATMOV, "QTDEATU")) *
                             std::abs(like.CUSUNITMOV - stored.CUSUNITMOV);
        stored.CUSUNITMOV = like.CUSUNITMOV;
        if (!ESTOQMOV_ATUALIZA_MOVIMENTACAO(stored)) return false;
        EXPECT_LE(std::abs(product(like.CODMATMOV, "VALESTATU") - before), limit + 0.02)
            << qPrintable(stored.key().at(0).toString());
        changes.commit();
        return true;
    }

    static bool transfer(const TmanESTOQMOV& like, bool isKept) {
        TmanESTOQMOV entry =
            movement(like.CODMATMOV, like.NUMNOTAMOV + "-E", "55", like.QTDEMOV, 5, like.DATCONTMOV);
        TmanESTOQMOV exit =
            movement(like.CODMATMOV, like.NUMNOTAMOV + "-S", "66", like.QTDEMOV, 5, like.DATCONTMOV);
        entry.ORIGDOMOV = exit.ORIGDOMOV = "T";
        entry.CODTDEMOV = exit.SGCODTDEMV = "02";
        entry.SGCODTDEMV = "01";
        ChangeGroup changes;
        if (!ESTOQMOV_ATUALIZA_MOVIMENTACAO(entry) || !ESTOQMOV_ATUALIZA_MOVIMENTACAO(exit)) return false;
        if (isKept) changes.commit();
        return true;
    }

    // Quantities in thousandths by "key column"; none that is zero.
    using Sums = QMap<QString, qint64>;
    static void add(Sums& sums, const QStringList& name, double quantity) {
        if ((sums[name.join(' ')] += qRound64(FLOAT_ROUND(quantity, 3) * 1000)) == 0)
            sums.remove(name.join(' '));
    }
    static Sums sumsOfMovements() {
        Sums sums;
        for (bool found = ESTOQMOV.table.first(); found; found = ESTOQMOV.table.next()) {
            const TmanESTOQMOV moved = TmanESTOQMOV::of(ESTOQMOV.table);
            if (moved.DATCONTMOV.year() != 2026) continue;
            const QString column = moved.isEntry() ? "QTDEENT" : "QTDESAI";
            const QString where = QVariant(moved.position().key()).toStringList().join('|');
            for (const QString& key : {moved.CODMATMOV, where}) {
                add(sums, {key, column}, moved.QTDEMOV);
                add(sums, {key, "QTDEATU"}, moved.isEntry() ? moved.QTDEMOV : -moved.QTDEMOV);
            }
            add(sums, {where, column + moved.DATCONTMOV.toString("MM")}, moved.QTDEMOV);
        }
        return sums;
    }
    static Sums balances() {
        Sums sums;
        for (const auto& [table, keyLength] :
             {std::pair{&DMESTOQUE.TBESTOQmat, 1}, {&DMESTOQUE.TBESTOQdep, 4}, {&DMESTOQUE.TBESTOQsal, 4}})
            for (bool found = table->first(); found; found = table->next()) {
                QStringList key;
                for (int place = 0; place < keyLength; ++place) key << table->text(place);
                for (const Column& column : table->columns())
                    if (column.name.startsWith("QTDE"))
                        add(sums, {key.join('|'), column.name}, table->number(column.name));
            }
        return sums;
    }
};

TEST_F(StockOfTwoStations, EveryBalanceEqualsTheSumOfItsMovements) {
    ASSERT_TRUE(ESTOQEXP_ATUALIZA_MANUT("KIT", {{"A", 0.333}, {"C", 2}}) &&
                ESTOQEXP_ATUALIZA_MANUT("B", {{"C", 1.5}, {"KIT", 1}}));
    for (Table* table : DMESTOQUE.tables()) table->close();
    DMARQUIVOS.TBZUNOPLOG.close();
    {
        const Installation::Station other([](auto& station) {
            const OpenTables tables(stockMovementTables());
            station.ready();
            work(1, 600);
        });
        const OpenTables tables(stockMovementTables());
        work(2, 600);
    }
    const OpenTables tables(stockMovementTables());
    EXPECT_GT(movements().size(), 50);
    EXPECT_EQ(balances(), sumsOfMovements());
    EXPECT_EQ(movements().filter("-E ").size(), movements().filter("-S ").size());
}

}  // namespace
