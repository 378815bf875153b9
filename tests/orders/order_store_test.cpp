#include "orders/record/order_store.h"

#include "framework/tables/catalogue.h"
#include "orders/record/numbering.h"
#include "orders/record/order_flags.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

struct OrderStore : testing::Test, OrderCompany {
    TestUser user;

    static TmanFATURPED written(TmanFATURPED order) {
        EXPECT_TRUE(FATURPED_ATUALIZA1PARTE(order));
        return order;
    }
};

// Gives every column of the current record a value of its own.
void fillEveryColumn(Table& table, const QStringList& except) {
    ASSERT_TRUE(table.edit());
    int serial = 0;
    for (const Column& column : table.columns()) {
        if (except.contains(column.name)) continue;
        ++serial;
        if (column.type == ColumnType::Date)
            table.set(column.name, QDate(2025, 1, 1).addDays(serial));
        else if (column.type == ColumnType::Text)
            table.set(column.name, QString::number(serial));
        else
            table.set(column.name, serial % 90 + (column.decimals ? 0.25 : 1));
    }
    table.post();
}

QStringList differingColumns(const Table& table, const QVariantList& one, const QVariantList& other) {
    const auto first = table.newCursor(), second = table.newCursor();
    EXPECT_TRUE(first->seek(one) && second->seek(other));
    QStringList names;
    for (const Column& column : table.columns())
        if (first->text(column.name) != second->text(column.name)) names << column.name;
    return names;
}

TEST_F(OrderStore, EveryColumnComesBackFromEitherTable) {
    TmanFATURPED order = goodsOrder();
    order.KTBFATURA.resize(1);
    order.KTBOBSPEDFISCO = {"PARA O FISCO"};
    order.campIDEREFEPED = QString(44, '7');
    order.NFDOCLIPEDNUM = "123";
    order.NFDOCLIPEDDAT = QDate(2015, 2, 1);
    written(order);
    fillEveryColumn(DMFATURA.TBFATURPED,
                    {"NUMEROPED", "FLAG_PED", "NFDOCLIPED", "TOTPARCPED", "TOTHISTPED", "SITUAPED"});
    ASSERT_TRUE(DMFATURA.TBFATURPEM.first() && DMFATURA.TBFATURPAR.first());
    fillEveryColumn(DMFATURA.TBFATURPEM, {"NUMPEDPEM", "TIPODOCPEM", "CODMATPEM", "FLAG_PEM", "TOTHISTPEM"});
    fillEveryColumn(DMFATURA.TBFATURPAR, {"NUMPEDPAR", "NUMPARCPAR", "FLAG_PAR"});

    TmanFATURPED copy = loaded(1);
    const StoredOrder original = copy;
    EXPECT_EQ(copy.NFDOCLIPEDNUM + copy.NFDOCLIPEDDAT.toString(" yyyyMMdd ") + copy.campIDEREFEPED,
              "123 20150201 " + QString(44, '7'));
    copy.asLoaded.reset();
    copy.campNUMEROPED = 2;
    written(copy);
    // What a copy does not take along: what has happened to the order, and spare columns.
    EXPECT_EQ(differingColumns(DMFATURA.TBFATURPED, {1}, {2}).join(' '),
              "NUMEROPED NUMNFPED DATCONTPED DATLIMPED QUEMDES ALIINTICMP DTFAZREFE IDENFEPED DATNFEPED "
              "HORNFEPED NUMLOTEPED "
              "RECNFEPED PROTNFEPED DATGRANFE ARQRPSPED NUMNFEPED CODVERNFEP DATEMINFE HOREMINFE NUMEVECCEP "
              "DATCCEPED "
              "PROTNFECCE QUEMCCE DATACAN QUEMCAN PROTNFECAN DATAIMP QUEMIMP QUEMINC DATAINC "
              "HORAINC QUEMALT DATAALT");
    EXPECT_EQ(differingColumns(DMFATURA.TBFATURPEM, {1}, {2}).join(' '),
              "NUMPEDPEM QTDENTPEM DESADICPEM PEMVALOR5");
    EXPECT_EQ(differingColumns(DMFATURA.TBFATURPAR, {1}, {2}).join(' '), "NUMPEDPAR VALSALPIS VALSALFIN");

    moveToHistory(1);
    ASSERT_TRUE(loadOrder(copy, 1, cadFATURHPE));
    EXPECT_TRUE(original == copy);
}

TEST_F(OrderStore, ItemsComeBackByTheirCodeAndRemovedOnesLeaveNothing) {
    TmanFATURPED order = goodsOrder({{"Z1", 1}, {"A7", 2}, {"M3", 3}});
    order.KTBPEDPRODUTOS[0].PEM_PICMPRVPEM = 100;
    order.KTBPEDPRODUTOS[0].PEM_ISMOVESTPEM = false;
    order.KTBPEDPRODUTOS[1].PEM_TBINFADICPROD = {"LOTE 7"};
    order.KTBPEDPRODUTOS[2].PEM_TBDESCRMATSER.clear();
    written(order);
    order = loaded(1);
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM PICMPRVPEM"), "A7|0;M3|0;Z1|99.99");
    EXPECT_EQ(order.KTBPEDPRODUTOS[1].PEM_TBDESCRMATSER, QStringList{""});
    EXPECT_TRUE(order.KTBPEDPRODUTOS[2].PEM_PICMPRVPEM == 100 && !order.KTBPEDPRODUTOS[2].PEM_ISMOVESTPEM);

    order.KTBPEDPRODUTOS[0].PEM_FLAGALT = fmEXCLUSAO;
    addProduct(order, "NEW", 1).PEM_FLAGALT = fmEXCLUSAO;
    written(order);
    EXPECT_EQ(rows("FATURPEM", "CODMATPEM"), "M3;Z1");
    EXPECT_FALSE(rows("FATUROPE", "HISTOPE").contains("LOTE 7"));

    addProduct(order, "M3", 9);
    user.answer("MAIS DE UMA VEZ NO MESMO DOCUMENTO: M3");
    EXPECT_FALSE(FATURPED_ATUALIZA1PARTE(order));
}

TEST_F(OrderStore, ItemsThatAnEarlierProgramHasWrittenTwiceCanBeRemoved) {
    TmanFATURPED order = goodsOrder({{"A7", 1}, {"M3", 1}});
    order.KTBPEDPRODUTOS[0].PEM_TBINFADICPROD = {"LOTE 7"};
    order = written(order);
    Table& items = DMFATURA.TBFATURPEM;
    ASSERT_TRUE(items.seek(1, "M", "A7"));
    const QVariantList key{items.value("NUMPEDPEM"), items.value("TIPODOCPEM"), items.value("CODMATPEM")};
    items.append();
    items.set("NUMPEDPEM", key[0]);
    items.set("TIPODOCPEM", key[1]);
    items.set("CODMATPEM", key[2]);
    items.post();
    order.KTBPEDPRODUTOS.removeFirst();
    written(order);
    EXPECT_EQ(loaded(1).KTBPEDPRODUTOS.size(), 1);
}

TEST_F(OrderStore, AQuoteOfTheSameNumberKeepsItsItems) {
    written(goodsOrder());
    TKTBPEMSERePRO lines;
    auto& line = FATURPEM_PREPITEM(lines, "C");
    line.PEM_CODMATPEM = "A7";
    line.CTV_PRECOVENCTV = 120;
    line.CTV_TBDESCRMATSER = {"COTADO"};
    ASSERT_TRUE(FATURPEM_GRAVAITEMdeCOTACAOVENDA(1, "C", lines));
    company.logIn("MARIA");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCMESMO(fmEXCLUSAO));

    EXPECT_EQ(rows("FATURPEM", "TIPODOCPEM VALICMPEM") + rows("FATUROPE", "HISTOPE"), "C|120COTADO");
    EXPECT_EQ(FATURPEM_LEITEMdeCOTACAOVENDA(1, "C").value(0).CTV_PRECOVENCTV, 120);
}

// Else the next function that reorganises what is marked would lock everybody out of the orders.
TEST_F(OrderStore, TakingOutALineOrAnOrderMarksNoTableForReorganisation) {
    company.logIn("MARIA");
    TmanFATURPED order = written(goodsOrder({{"A7", 1}, {"M3", 1}}));
    order.KTBPEDPRODUTOS.removeFirst();
    written(order);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && FATURPED_EXCMESMO(fmEXCLUSAO));
    for (int number = 1; number <= KTOTALdeARQUIVOS; ++number)
        EXPECT_FALSE(TBZNTABELAS(number).ISTEVEEXCLUSAO) << number;
}

TEST_F(OrderStore, ANewOrderNeverTakesThePlaceOfAnother) {
    TmanFATURPED first = goodsOrder(), second = first;
    written(first);
    second.campCODCLIPED = "C2";
    user.answer("JÁ EXISTENTE NO CADASTRO DE PEDIDOS DE VENDAS - No.: 1");
    EXPECT_FALSE(FATURPED_ATUALIZA1PARTE(second));
    EXPECT_EQ(rows("FATURPED", "CODCLIPED"), "C1");
}

TEST_F(OrderStore, ANewOrderKeepsAFewValuesOfTheOneBefore) {
    TmanFATURPED order = goodsOrder();
    order.campCODVENPED = "ANA";
    order.campVALFREPED = 10;
    FATURPED_PREPVAR(order, fmINCLUSAO);
    EXPECT_EQ(order.campCODFRETPED + order.campCODVENPED + order.campCODCLIPED, "1ANA");
    EXPECT_TRUE(order.campVALFREPED == 0 && order.KTBPEDPRODUTOS.isEmpty());
    order.antISCODVENPED = true;
    FATURPED_PREPVAR(order, fmINCLUSAO);
    EXPECT_EQ(order.campCODVENPED, "");
}

TEST_F(OrderStore, CorrectionsAndAnswersWriteOnlyWhatIsTheirs) {
    TmanFATURPED order = issued(saved(goodsOrder()), 7);
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURPED, 1) && GRAVAFLAG(flg14JAEMIFICEMB, "S"));
    DMFATURA.TBFATURPED.setFilter("NUMEROPED = 99");
    order.campPLACAPED = "ABC1234";
    order.campVALCONTPED = 1;
    order.campCODVERNFEP = "XYZ";
    EXPECT_TRUE(FATURPED_ATUALIZA2PARTE(order));
    EXPECT_TRUE(ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(order));
    EXPECT_FALSE(ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(order));
    EXPECT_EQ(ABREFLAG(flg14JAEMIFICEMB), "S");
    DMFATURA.TBFATURPED.setFilter({});
    EXPECT_EQ(rows("FATURPED", "SITUAPED PLACAPED VALCONTPED CODVERNFEP"), "S|ABC1234|1100|XYZ");
}

TEST_F(OrderStore, NumbersPassOverThoseInUseAndStartAgain) {
    written(goodsOrder());
    written(goodsOrder());
    moveToHistory(1);
    company.change(DMARQUIVOS.TBARQINS, {{"NUMPEDINS", 999'998}, {"NUMCONINS", 8'999'999}});
    DocumentNumbers mine(NumberSeries::Orders), others(NumberSeries::Orders);
    EXPECT_EQ(mine.draw(), 999'999);
    EXPECT_EQ(mine.draw(), 3);
    mine.giveBack();
    EXPECT_EQ(mine.draw(), 3);
    EXPECT_EQ(others.draw(), 4);
    mine.giveBack();
    EXPECT_EQ(mine.draw(), 5);
    EXPECT_EQ(DocumentNumbers(NumberSeries::ContractOrders).draw(), 8'000'001);
    company.add("FATURHCT", {{"NUMCOTCTV", 1}});
    EXPECT_EQ(DocumentNumbers(NumberSeries::Quotes).draw(), 2);
}

TEST_F(OrderStore, ATypedNumberThatFillsAGapIsNotContinuedFrom) {
    company.change(DMARQUIVOS.TBARQINS, {{"NUMPEDINS", 1}});
    written(goodsOrder());
    written(goodsOrder());
    DocumentNumbers mine(NumberSeries::Orders), others(NumberSeries::Orders);
    EXPECT_EQ(others.draw(), 4);  // is still being typed
    EXPECT_EQ(mine.draw(), 5);
    EXPECT_TRUE(mine.continueFrom(1));
    EXPECT_EQ(mine.draw(), 5);
    // Whoever has typed a wrong one can go back.
    for (const int typed : {900'000, 5}) {
        EXPECT_TRUE(mine.continueFrom(typed));
        EXPECT_EQ(mine.draw(), typed + 1);
    }
}

TEST_F(OrderStore, DescriptionLinesAreCountedWithRoomBetweenTheKinds) {
    TmanFATURPED order = goodsOrder();
    order.KTBPEDPRODUTOS[0].PEM_TBDESCRMATSER = {"A", "B"};
    EXPECT_EQ(order.PED_APURACAOdoTOTALdeLINHAS("MS"), 2);
    order.KTBPEDSERVICOS = serviceOrder(100).KTBPEDSERVICOS.first(1);
    order.KTBPEDSERVICOS[0].PEM_TBDESCRMATSER = {"C"};
    EXPECT_EQ(order.PED_APURACAOdoTOTALdeLINHAS("S"), 1);
    EXPECT_EQ(order.PED_APURACAOdoTOTALdeLINHAS("MS"), 6);
}

}  // namespace
