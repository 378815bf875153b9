#include <QApplication>
#include <QMessageBox>
#include <QScopedValueRollback>
#include <QTimer>

#include "billing_tables/billing_parameters.h"
#include "finance/commitments/commitment_tables.h"
#include "fiscal_books/books/document_store.h"
#include "fiscal_books/books/month_book.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/referenced_note.h"
#include "platform/ui/dialogs.h"
#include "products/stock/movements.h"
#include "support/accounting.h"
#include "support/failing_disk.h"
#include "support/order_company.h"
#include "support/ui/test_user.h"

namespace {

using Order = TmanFATURPED;

struct IssuedOrder : testing::Test, OrderCompany {
    TestUser user;

    static QString stock() { return rows("ESTOQMAT", "QTDEPED QTDEATU").section(';', 0, 0); }
    static QString movements() { return rows("ESTOQMOV", "NUMNOTA CODTDEMOV TIPONFMOV QTDEMOV CUSUNIT"); }
    static QString receivables() { return rows("CONTACOM", "REFECOM VALTITCZ"); }
    static bool deletes(int number, TcadARQUIVO table = cadFATURPED) {
        return seekOrder(tableOfOrders(table), number) && FATURPED_EXCLUSAO(table);
    }
    void typePassword() {
        user.inForm("TFRMZUNOCONFSENHA", [this] {
            user.typeHere("SEGREDO");
            user.press("BTNOK");
        });
    }
    static Order contractOrder(const char* kind) {
        Order order = serviceOrder(100);
        order.campEMITENFPED = kind;
        order.campMESREFFAT = "03/2026";
        if (order.campEMITENFPED == "S") order.campORIGEMPED = "T";
        return saved(order);
    }
};

TEST_F(IssuedOrder, ReferencesOfReceivables) {
    const auto reference = [](const char* species, const char* typed, int count, int instalment) {
        Order order;
        order.campNUMNFPED = 123;
        order.campESPECIEPED = species;
        order.campPREREFEPED = typed;
        order.campTOTPARCPED = count;
        return PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, instalment);
    };
    EXPECT_EQ(reference("DUPLICATA", "", 3, 1), "DUP000123-03/01");
    EXPECT_EQ(reference("DUPLICATA", "", 1, 1), "DUP-000123");
    EXPECT_EQ(reference("", "", 2, 2), "NF-000123-02/02");
    EXPECT_EQ(reference("M55", "CONTRATO-ANUAL", 2, 1), "CONTRATO-ANU-01");
    EXPECT_EQ(reference("M55", "CONTRATO-ANUAL", 1, 1), "CONTRATO-ANUAL");
}

TEST_F(IssuedOrder, NotesBeyondTheMillionthAreNotMixedUpWithThoseOfTheirLastDigits) {
    Order first = goodsOrder(), late = goodsOrder();
    late.campCODTCPPED = "2X";
    first = issued(saved(first), 234567);
    late = issued(saved(late), 1'234'567);
    EXPECT_EQ(rows("CONTACOM", "REFECOM NUMNOTACOM"),
              "M51234567-02/01|1234567;M51234567-02/02|1234567;M55-234567|234567");
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA"), "NFS-1234567;NFS-234567");

    ASSERT_TRUE(cancelIssuedOrder(first));
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA"), "NFS-1234567");
    change("ESTOQMOV", {"A7", "NFS-1234567", "01"}, {{"NUMNOTA", "NFS-234567"}});  // as older versions did
    ASSERT_TRUE(cancelIssuedOrder(late));
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA") + rows("CONTACOM", "REFECOM"), "");
}

TEST_F(IssuedOrder, ReachesEveryModuleOnceAndCancellingTakesItAllBack) {
    const Accounting accounting(company);
    company.add("FATURCTV", {{"NUMCOTCTV", 9}, {"SITUACTV", "F"}});
    company.add("FATURPEM", {{"NUMPEDPEM", 9}, {"TIPODOCPEM", "C"}, {"CODMATPEM", "A7"}});
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}, {"DEPCPARFIS", "02"}});
    Order order = goodsOrder();
    order.campCODTCPPED = "2X";
    order.campNUMCOTPED = 9;
    order = saved(order);
    EXPECT_EQ(stock() + rows("CONTBINT", "VALORLAN"), "-10|0");

    issued(issued(order, 123), 123);
    EXPECT_EQ(receivables(), "M55000123-02/01|550;M55000123-02/02|550");
    EXPECT_EQ(movements(), "NFS-000123|01|S|10|60;NFS-000123|02|E|10|60");
    EXPECT_EQ(stock(), "0|0");
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "1100");
    EXPECT_EQ(rows("CONTACLI", "ULTNNFCLI ULTFATCLI TOTALCZCLI"), "123|1100|1100;0|0|0");
    EXPECT_EQ(figure("FATURPEM", {9}, "QTDENTPEM"), 10);

    moveToHistory(1);
    user.answer("ESSE PROCEDIMENTO É IRREVERSIVEL", "Sim");
    ASSERT_TRUE(seekOrder(DMFATURA.TBFATURHPE, 1) && VALIDACAOdoCANCELAMENTO(order, cadFATURHPE));
    EXPECT_EQ(order.campESPECIEPED, "M55");
    order.campPROTNFECAN = "135";
    order.KTBDESCRCANPED = {"CLIENTE DESISTIU"};
    ASSERT_TRUE(cancelIssuedOrder(order, true) && cancelIssuedOrder(order));
    EXPECT_EQ(rows("FATURHPE", "SITUAPED PROTNFECAN DATACAN"), "C|135|05/03/2026");
    EXPECT_EQ(order.KTBDESCRCANPED, QStringList{"CLIENTE DESISTIU"});
    EXPECT_EQ(receivables() + movements() + rows("CONTBINT", "VALORLAN") + stock(), "0|0");
    EXPECT_EQ(figure("FATURPEM", {9}, "QTDENTPEM"), 0);
    EXPECT_EQ(rows("FATURCTV", "SITUACTV"), "N");
}

TEST_F(IssuedOrder, GoodsOfACancelledNoteComeBackAlsoWhenTheStockHasClosedItsYear) {
    company.create({"ESTOQHMO"});
    for (const bool areInHistory : {false, true}) {
        znGERAL.DATADIA = QDate(2026, 3, 5);
        Installation::change("ESTOQINS", {{"PRIMESATUE", "01/2026"}});
        Order order = issued(saved(goodsOrder()), areInHistory ? 124 : 123);
        const double left = figure("ESTOQMAT", {"A7"}, "QTDEATU");
        for (const auto& [table, key] :
             {std::pair{"ESTOQMAT", QVariantList{"A7"}}, {"ESTOQDEP", {"A7", "01"}}})
            change(table, key, {{"QTDEANT", left}, {"QTDEENT", 0}, {"QTDESAI", 0}});
        Installation::change(
            "ESTOQINS", {{"PRIMESATUE", "04/2026"}, {"ULTMESATUE", "04/2026"}, {"MESLACTOE", "04/2026"}});
        if (areInHistory) {
            Table &moved = ESTOQMOV.table, &history = DMESTOQUE.TBESTOQhmo;
            const OpenTables opened(history);
            ASSERT_TRUE(ESTOQMOV.seek({"A7", "NFS-000124", "01"}));
            history.append();
            for (const Column& column : moved.columns()) history.set(column.name, moved.value(column.name));
            history.post();
            ASSERT_TRUE(removeRecord(moved));
        }
        znGERAL.DATADIA = QDate(2026, 4, 2);
        const int sold = areInHistory ? 3 : 0;  // with the same number, in the new year's series
        if (sold) issued(saved(goodsOrder({{"A7", sold}})), 124);
        ASSERT_TRUE(cancelIssuedOrder(order));
        EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), left + 10 - sold);
        EXPECT_EQ(figure("ESTOQDEP", {"A7", "01"}, "QTDEATU"), left + 10 - sold);
    }
    EXPECT_EQ(movements(),
              "CNFS-000123|01|E|10|60;CNFS-000124|01|E|10|60;NFS-000123|01|S|10|60;NFS-000124|01|S|3|60");

    // After a restore it is issued, and cancelled once more.
    const Order restored = loaded(1);
    const double before = figure("ESTOQMAT", {"A7"}, "QTDEATU");
    EXPECT_TRUE(moveProducts(restored));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), before - 10);
    EXPECT_TRUE(takeBackMovements(restored));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), before);
}

TEST_F(IssuedOrder, LeavesTheInventoryOfAMonthAloneThatTheStockHasBlocked) {
    Order order = issued(saved(goodsOrder()), 123);
    Installation::change("ESTOQINS", {{"BLOMESINS", "BBBLLLLLLLLL"}});
    znGERAL.DATADIA = QDate(2026, 4, 2);
    ASSERT_TRUE(cancelIssuedOrder(order));
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA DATACONT TIPONFMOV QTDEMOV"),
              "CNFS-000123|02/04/2026|E|10;NFS-000123|05/03/2026|S|10");
    EXPECT_EQ(rows("ESTOQSAL", "QTDESAI03 QTDEENT04"), "10|10");
    EXPECT_EQ(stock(), "0|0");

    // What was bought leaves no cost behind.
    znGERAL.DATADIA = QDate(2026, 3, 5);
    Order purchase = goodsOrder({});
    purchase.campCODFISPED1 = "1.102";
    addProduct(purchase, "M3", 10, 500);
    purchase = issued(saved(purchase), 124);
    znGERAL.DATADIA = QDate(2026, 4, 2);
    ASSERT_TRUE(cancelIssuedOrder(purchase));
    EXPECT_EQ(figure("ESTOQMAT", {"M3"}, "CUSMEDENT"), 60);
}

// A note of December whose answer was collected in January, or one that is issued again after a restore.
TEST_F(IssuedOrder, LeavesTheStockAlsoWhenItsYearWasClosedBefore) {
    Installation::change("ESTOQINS",
                         {{"PRIMESATUE", "04/2026"}, {"ULTMESATUE", "04/2026"}, {"MESLACTOE", "04/2026"}});
    znGERAL.DATADIA = QDate(2026, 3, 31);
    Order order = issued(saved(goodsOrder()), 123);
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), -10);
    EXPECT_EQ(rows("ESTOQMOV", "DATACONT"), "01/04/2026");
    ASSERT_TRUE(cancelIssuedOrder(order));
    EXPECT_EQ(figure("ESTOQMAT", {"A7"}, "QTDEATU"), 0);
    EXPECT_EQ(movements(), "");
}

TEST_F(IssuedOrder, IsBookedUnderAnEventThatItsCfopHasGotSinceItWasSaved) {
    Order order = saved(goodsOrder());
    const Accounting accounting(company);
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    issued(order, 123);
    EXPECT_EQ(rows("CONTBINT", "CONTAD VALORLAN HISTLAN"), "1.01.02.001|1100|VENDA NF 123");
    EXPECT_EQ(rows("FATURPED", "CODEVEPED") + rows("CONTACOM", "CODEVECOM"), "VENDAVENDA");
}

TEST_F(IssuedOrder, IsBookedAlsoWhenTheSaleStandsBesideAGiftOrARemittance) {
    const Accounting accounting(company);
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    int note = 122;
    for (const char* main : {"5.910", "5.917", "5.117"}) {
        addCfop(main, {{"OPERAFIS", main[2] == '9' ? "O" : "V"}, {"MATBASFFIS", "N"}});
        Order order = goodsOrder({{"A7", 1}});
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = main;
        order = saved(order);
        EXPECT_EQ(order.campCODEVEPED, "");
        addProduct(order, "M3", 2).PEM_CODFISPEM = "5.102";
        issued(saved(order), ++note);
    }
    Order sale = goodsOrder({{"A7", 1}, {"M3", 2}});
    sale.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.910";
    issued(saved(sale), ++note);
    EXPECT_EQ(rows("CONTBINT", "HISTLAN VALORLAN") + " " + rows("CONTACOM", "CODEVECOM VALCONTCOM"),
              "VENDA NF 123|220;VENDA NF 124|220;VENDA NF 125|220;VENDA NF 126|220 "
              "VENDA|220;VENDA|220;VENDA|220;VENDA|220");

    // What goes back to its owner may have an event, too, and be the main operation beside the work on it.
    // That of the work may have been typed.
    Accounting::addEventLine("RETORNO", "OPERA", Accounting::taxes, Accounting::sales, "RETORNO NF %");
    addCfop("5.902", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CODEVEFIS", "RETORNO"}});
    addCfop("5.124");
    for (const auto& [ofWork, typed] : {std::pair{"5.102", ""}, {"5.124", "VENDA"}, {"5.902", ""}}) {
        Order order = goodsOrder({{"A7", 10}, {"M3", 2}});
        order.campCODEVEPED = typed;
        order.campCODFISPED1 = order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.902";
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = ofWork;
        issued(saved(order), ++note);
    }
    EXPECT_EQ(rows("CONTBINT", "HISTLAN VALORLAN").section(';', -3),
              "VENDA NF 127|220;VENDA NF 128|220;RETORNO NF 129|1320");
}

TEST_F(IssuedOrder, AReturnIsBookedAsItsSaleWasWithoutTheConsignedGoodsBesideIt) {
    const Accounting accounting(company);
    Accounting::addEventLine("DEVOL", "OPERA", Accounting::sales, "C.LI.E", "DEVOLUÇÃO NF %");
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    addCfop("5.917", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    for (const auto& [cfop, base, event] : {std::tuple{"1.202", "-", "DEVOL"}, {"1.918", "N", ""}})
        addCfop(cfop, {{"OPERAFIS", "D"},
                       {"MATBASFFIS", base},
                       {"CODEVEFIS", event},
                       {"CSTIPIFIS", "03"},
                       {"CSTPISFIS", "98"},
                       {"CSTFINFIS", "98"}});
    const auto mixed = [](const char* ofConsigned) {
        Order order = goodsOrder({{"M3", 2}, {"A7", 1}});
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = ofConsigned;
        return order;
    };
    issued(saved(mixed("5.917")), 123);
    for (const auto& [main, ofConsigned] :
         {std::pair{"1.202", "1.202"}, {"1.202", "1.918"}, {"1.918", "1.918"}}) {
        Order back = mixed(ofConsigned);
        back.campTIPONFPED = "E";
        makeReturn(back, "1.202", 123);
        back.campCODFISPED1 = main;
        renewTaxSituations(back);
        back = issued(saved(back), 124);
        EXPECT_EQ(rows("CONTBINT", "HISTLAN VALORLAN"), "VENDA NF 123|220;DEVOLUÇÃO NF 124|220")
            << main << ofConsigned;
        ASSERT_TRUE(cancelIssuedOrder(back));
    }

    // The till has sold and booked what another note repeats.
    addCfop("5.929", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    Order repeated = mixed("5.929");
    repeated.campCODFISPED1 = repeated.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "5.929";
    repeated.campNFREFEPED = repeated.campNFFAZREFE = 1;  // its coupon
    issued(saved(repeated), 125);
    Order back = mixed("1.202");
    back.campTIPONFPED = "E";
    makeReturn(back, "1.202", 125);
    renewTaxSituations(back);
    issued(saved(back), 126);
    EXPECT_EQ(rows("CONTBINT", "HISTLAN VALORLAN"), "VENDA NF 123|220;DEVOLUÇÃO NF 126|330");
}

// Members of a cooperative bring their honey in its drums. But who buys pens for the office pays for them.
TEST_F(IssuedOrder, APurchaseIsBookedWithoutThePackagingInWhichItCame) {
    const Accounting accounting(company);
    Accounting::addEventLine("COMPRA", "OPERA", Accounting::taxes, Accounting::sales, "COMPRA NF %");
    Accounting::addEventLine("COMPRA", "TOTMT", Accounting::taxes, Accounting::sales, "PRODUTOS NF %");
    change("LIVROFIS", {"1.102"}, {{"CODEVEFIS", "COMPRA"}});
    int note = 122;
    for (const char* cfop : {"1.921", "1.556", "1.917"})
        addCfop(cfop, {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}, {"CSTIPIFIS", "03"}});
    for (const auto& [main, beside] :
         {std::pair{"1.102", "1.921"}, {"1.921", "1.921"}, {"1.102", "1.556"}, {"1.102", "1.917"}}) {
        Order order = goodsOrder({{"A7", 1}, {"M3", 2}});
        order.campCODFISPED1 = main;
        order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = beside;
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "1.102";
        renewTaxSituations(order);
        issued(saved(order), ++note);
    }
    EXPECT_EQ(rows("CONTBINT", "HISTLAN VALORLAN"),
              "COMPRA NF 123|220;PRODUTOS NF 123|200;COMPRA NF 124|220;PRODUTOS NF 124|200;"
              "COMPRA NF 125|320;PRODUTOS NF 125|300;COMPRA NF 126|220;PRODUTOS NF 126|200");
}

// Whoever starts the program while the accountant has his tables for himself works without accounting at
// first.
TEST_F(IssuedOrder, IsBookedAlsoWhenItWasSavedWithoutAccounting) {
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    const Order order = saved(goodsOrder());
    const Accounting accounting(company);
    issued(order, 123);
    Order altered = saved(goodsOrder());
    altered.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = 5;
    znGERAL.STR_I_CONTABIL = defintSEM_INTEGRACAO;
    altered = saved(altered);
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    issued(altered, 124);
    EXPECT_EQ(rows("CONTBINT", "CONTAD VALORLAN HISTLAN"),
              "1.01.02.001|1100|VENDA NF 123;1.01.02.001|550|VENDA NF 124");
}

TEST_F(IssuedOrder, IsBookedLaterWhatWasIssuedOrCancelledWhileAccountingCouldNotBeReached) {
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "VENDA"}});
    const Accounting accounting(company);
    ASSERT_TRUE(GRAVAFLAG(flg36PFAT_I_CONTABIL, "S"));
    Order before = issued(saved(goodsOrder()), 123);
    const Order meanwhile = saved(goodsOrder({{"A7", 5}}));
    znGERAL.STR_I_CONTABIL = defintSEM_INTEGRACAO;
    issued(issued(meanwhile, 124), 124);
    ASSERT_TRUE(cancelIssuedOrder(before));
    postOutstandingNotes();
    EXPECT_EQ(receivables() + movements(), "M55-000124|550NFS-000124|01|S|5|60");
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "1100");
    znGERAL.STR_I_CONTABIL = defintCOM_INTEGRACAO_LOCAL;
    postOutstandingNotes();
    EXPECT_EQ(rows("CONTBINT", "VALORLAN HISTLAN"), "550|VENDA NF 124");
    EXPECT_TRUE(ordersAt(&OrderStage::hasOutstandingPostings).isEmpty());
}

TEST_F(IssuedOrder, IsBookedUnderTheUsualEventWhereItsCompanyLacksThatOfACommonCfop) {
    const Accounting accounting(company);
    change("LIVROFIS", {"5.102"}, {{"CODEVEFIS", "MATRIZ"}});
    Order order = goodsOrder();
    order.defcliCODEVEPED = "VENDA";
    issued(saved(order), 123);
    EXPECT_EQ(rows("CONTBINT", "VALORLAN") + rows("CONTACOM", "CODEVECOM"), "1100VENDA");
    order.campNUMEROPED = 2;
    order.defcliCODEVEPED.clear();
    user.answer("NÃO SERÁ LANÇADA NA CONTABILIDADE: ESTA EMPRESA NÃO TEM O EVENTO CONTÁBIL MATRIZ");
    saved(order);
}

// Its CFOP's event is the one for notes of suppliers.
TEST_F(IssuedOrder, APurchaseIsBookedOnTheAccountsForSuppliersAndExpenses) {
    const Accounting accounting(company);
    company.change("CONTAINS",
                   {{"CONTASINS", QString(20, ' ') + QString(Accounting::taxesDue).leftJustified(40) +
                                      Accounting::taxes}});
    accounting.addEventLine("COMPRA", "OPERA", "D.ES.P", "F.OR.N", "DE NOME_DO_FORNECEDOR");
    change("LIVROFIS", {"1.102"}, {{"CODEVEFIS", "COMPRA"}});
    Order order = goodsOrder();
    order.campCODFISPED1 = "1.102";
    issued(saved(order), 5);
    EXPECT_EQ(rows("CONTBINT", "CONTAD CONTAC HISTLAN"), "4.01.01.001|2.01.01.001|DE MERCADO CENTRAL LTDA");
}

TEST_F(IssuedOrder, APurchaseEntersAtItsCostAndOwesNothing) {
    Order order = goodsOrder();
    order.campCODFISPED1 = "1.102";
    order.campVALFREPED = 50;
    order = saved(order);
    EXPECT_EQ(stock(), "10|0");
    issued(order, 5);
    EXPECT_EQ(movements() + receivables(), "NFE-000005|01|E|10|115.5");

    // What comes beside it and was never bought before is worth its price.
    addCfop("1.949", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    change("ESTOQMAT", {"Z1"}, {{"CUSMEDENT", 0}});
    order = goodsOrder({{"A7", 10}, {"M3", 1}, {"Z1", 1}});
    order.campCODFISPED1 = "1.102";
    order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = order.KTBPEDPRODUTOS[2].PEM_CODFISPEM = "1.949";
    issued(saved(order), 6);
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV CUSUNIT"), "A7|115.5;A7|110;M3|60;Z1|110");
}

TEST_F(IssuedOrder, MaterialComesBackFromItsProcessorAtItsOwnCostBesideHisWork) {
    addCfop("1.902", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    addCfop("1.124", {{"OPERAFIS", "C"}, {"MATBASFFIS", "N"}});
    for (const char* mainCfop : {"1.124", "1.902"}) {
        Order order = goodsOrder();
        addProduct(order, "M3", 10, 5);
        order.campCODFISPED1 = mainCfop;
        order.KTBPEDPRODUTOS[0].PEM_CODFISPEM = "1.902";
        order.KTBPEDPRODUTOS[1].PEM_CODFISPEM = "1.124";
        issued(saved(order), order.campNUMEROPED);
    }
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV CUSUNIT"), "A7|60;A7|60;M3|5.5;M3|5.5");
}

TEST_F(IssuedOrder, AKitIsWorthTheGoodsThatItWasMadeOf) {
    addCfop("1.926", {{"OPERAFIS", "O"}, {"MATBASFFIS", "N"}});
    change("ESTOQMAT", {"Z1"}, {{"CUSMEDENT", 0}});
    Order order = goodsOrder({{"Z1", 5}});
    order.campCODFISPED1 = "1.926";
    order.KTBPEDPRODUTOS[0].PEM_CSTIPIPEM = "03";
    issued(saved(order), 1);
    EXPECT_EQ(figure("ESTOQMAT", {"Z1"}, "VALESTATU"), 500);
}

TEST_F(IssuedOrder, TheSimplesHasAnOwnIcmsOnlyUnderCode900) {
    znGERAL.TIPOEMPSIM = "M";
    Order order = goodsOrder({{"A7", 10}, {"M3", 1}});
    order.KTBPEDPRODUTOS[0].PEM_CSOSNPEM = "102";
    order.KTBPEDPRODUTOS[1].PEM_CSOSNPEM = "900";
    saved(order);
    EXPECT_EQ(rows("FATURPED", "REGITRIPED VALICMPED ICMOUTRAS"), "1|18|1000");
}

TEST_F(IssuedOrder, NotesOfTwoKindsWithOneNumberKeepTheirOwnReceivables) {
    znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO = "01";
    ASSERT_TRUE(GRAVAFLAG(flg51TRMODporEMP, "S"));
    issued(saved(goodsOrder()), 123);
    Order service = issued(saved(serviceOrder(80)), 123);
    EXPECT_EQ(receivables(), "01-000123|1100;P0000002|80");
    ASSERT_TRUE(cancelIssuedOrder(service));
    EXPECT_EQ(receivables(), "01-000123|1100");
    EXPECT_EQ(rows("CONTATOT", "FATACUMES"), "0");
}

// The company has got another one's products since.
TEST_F(IssuedOrder, WhoCancelsANoteIsToldThatItsGoodsDontComeBackToTheStock) {
    Order order = issued(saved(goodsOrder()), 123);
    ASSERT_TRUE(removeRecords(DMESTOQUE.TBESTOQmov, {"A7"}));
    user.answer("NÃO VOLTARAM AO ESTOQUE");
    EXPECT_TRUE(cancelIssuedOrder(order));
}

TEST_F(IssuedOrder, NotesOfTwoSeriesWithOneNumberKeepTheirOwnMovements) {
    issued(saved(goodsOrder()), 123);
    Order second = saved(goodsOrder({{"A7", 1}}));
    change("FATURPED", {2}, {{"SERIEPED", "9"}});
    second = issued(loaded(2), 123);
    EXPECT_EQ(movements() + " " + stock(), "NFS-000123|01|S|10|60;NFS-P0000002|01|S|1|60 0|-11");
    ASSERT_TRUE(cancelIssuedOrder(second));
    EXPECT_EQ(movements() + " " + stock(), "NFS-000123|01|S|10|60 0|-10");
}

TEST_F(IssuedOrder, AnAdvancePaymentIsNotOwedAgain) {
    company.add("CONTAHCO", {{"CLIFORCOM", "C1"}, {"REFECOM", "SINAL"}, {"SITUACOM", "T"}});
    Order order = goodsOrder();
    order.campPREREFEPED = "SINAL";
    order.campCODTCPPED = "2X";
    issued(saved(order), 1);
    EXPECT_EQ(receivables(), "");
}

TEST_F(IssuedOrder, StaysIssuedWhenItsPostingsFailAndGetsThemLater) {
    const QScopedValueRollback quickly(KPAUSAdoLOCK_REG, 1);
    const Order first = saved(goodsOrder()), second = saved(goodsOrder({{"A7", 1}}));
    {
        const Installation::Station other([](Installation::Station& station) {
            Table products(Installation::folder() + "ESTOQMAT.DBF");
            ASSERT_TRUE(products.open() && products.edit());
            station.stay();
        });
        for (const Order& order : {first, second}) {
            user.answer("");
            user.answer("AINDA NÃO FOI LANÇADA");
            issued(order, order.campNUMEROPED);
        }
    }
    EXPECT_EQ(rows("FATURPED", "SITUAPED") + receivables(), "S;S");
    Order cancelled = loaded(2);
    EXPECT_TRUE(hasOutstandingPostings(DMFATURA.TBFATURPED));
    ASSERT_TRUE(cancelIssuedOrder(cancelled));
    postOutstandingNotes();
    postOutstandingNotes();
    EXPECT_EQ(receivables() + " " + stock(), "M55-000001|1100 0|-10");
}

TEST_F(IssuedOrder, WaitsForBooksThatAreNotAvailableAndIsFollowedThere) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVROMER", "LIVROOBS", "CONTAAFI"});
    user.answer("");
    user.answer("AINDA NÃO FOI LANÇADA NOS LIVROS FISCAIS");
    Order note = issued(saved(goodsOrder()), 123);
    EXPECT_EQ(receivables(), "M55-000123|1100");

    company.create({"LIVRON03"});
    const auto books = [] {
        const TabrfecLIVRODOC march(3);
        QStringList all;
        for (Table& book = DMLIVROS.TBLIVRODOC; !book.atEnd(); book.next())
            all << book.text("NUMNOTADOC") + book.text("SITUADOC");
        return all.join(' ');
    };
    postOutstandingNotes();
    EXPECT_FALSE(hasOutstandingPostings(DMFATURA.TBFATURPED));
    // A service note waits for the number that the town gives it.
    Order service = issued(saved(serviceOrder(10)), 7);
    EXPECT_EQ(books(), "000123S");
    service.campNUMNFEPED = 123;
    ASSERT_TRUE(ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(service) && GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(service));

    Order giveBack;
    giveBack.campISNFPROPRPED = false;
    giveBack.campNFREFEPED = 123;
    giveBack.campDTREFEPED = znGERAL.DATADIA;
    EXPECT_EQ(PESQUISA_NF_REFERENCIADA(giveBack).value_or(ReferencedNote()).vtpedNFR_CODFIS1, "5.102");

    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(books(), "00000123S 000123C");
    user.answer("Nota fiscal No.: 123", "Sim");
    EXPECT_TRUE(deletes(1));
    EXPECT_EQ(books(), "00000123S");
}

TEST_F(IssuedOrder, ADeniedNoteHoldsNothingAnyMore) {
    Order order = saved(goodsOrder());
    ASSERT_TRUE(CANCELAMENTOdoPEDIDOdeVENDA(order, "D") && CANCELAMENTOdoPEDIDOdeVENDA(order, "D"));
    EXPECT_EQ(stock(), "0|0");
    user.answer("JÁ ESTÁ CANCELADA/DENEGADA/INUTILIZADA");
    EXPECT_FALSE(VALIDACAOdoCANCELAMENTO(order, cadFATURPED));
    user.answer("Código Cliente: C1", "Sim");
    EXPECT_TRUE(deletes(1));
    EXPECT_EQ(stock(), "0|0");
}

TEST_F(IssuedOrder, ANoteThatNeverCameToBeIsOwedByNobody) {
    for (const char* typed : {"PED1", "PED2", "PED3"}) {
        Order order = goodsOrder();
        order.campPREREFEPED = typed;
        saved(order);
    }
    {
        const OpenTables titles(CONTACOM.table);
        ASSERT_TRUE(CONTACOM.seek({"C1", "PED3"}) && removeRecord(CONTACOM.table));
        company.add("CONTASUS",
                    {{"CLIFORCOM", "C1"}, {"REFECOM", "PED3"}, {"TIPOCOMCOM", "R"}, {"VALTITCZ", 1100}});
        company.change("CONTACLI", {{"TOTALCZCLI", 2200}});
    }
    EXPECT_EQ(receivables() + " " + rows("CONTACLI", "TOTALCZCLI"), "PED1|1100;PED2|1100 2200;0");
    change("CONTACOM", {"C1", "PED2"}, {{"SITUACOM", "T"}});  // paid in advance
    Order denied = loaded(1), voided = loaded(2);
    ASSERT_TRUE(CANCELAMENTOdoPEDIDOdeVENDA(denied, "D"));
    user.answer("Referência: PED2");
    ASSERT_TRUE(CANCELAMENTOdoPEDIDOdeVENDA(voided, "I"));
    Order suspended = loaded(3);
    ASSERT_TRUE(CANCELAMENTOdoPEDIDOdeVENDA(suspended, "I"));
    EXPECT_EQ(receivables(), "PED2|1100");
    EXPECT_EQ(rows("CONTASUS", "REFECOM"), "");
    EXPECT_EQ(figure("CONTACLI", {"C1"}, "TOTALCZCLI"), 1100);
}

// Another station has settled its title while the authority answered.
TEST_F(IssuedOrder, WhatWasPaidOfANoteStaysWhenThatIsCancelled) {
    Order order = issued(saved(goodsOrder()), 5);
    change("CONTACOM", {"C1", "M55-000005"}, {{"SITUACOM", "T"}, {"CZLIQUI", 1100}});
    user.answer("Referência: M55-000005");
    ASSERT_TRUE(cancelIssuedOrder(order));
    EXPECT_EQ(receivables(), "M55-000005|1100");
}

TEST_F(IssuedOrder, WhoCancelsANoteOfAWeekThatIsPaidInOneTitleLeavesTheOthersOwed) {
    for (const int note : {5, 6}) issued(saved(goodsOrder()), note);
    Order inTwo = goodsOrder();
    inTwo.campCODTCPPED = "2X";
    issued(saved(inTwo), 7);
    const auto join = [](const char* into, double value, const QStringList& others) {
        change("CONTACOM", {"C1", into}, {{"VALTITCZ", value}, {"VALLIQCZ", value}});
        for (const QString& other : others) ASSERT_TRUE(removeRecords(DMCONTAS.TBCONTACOM, {"C1", other}));
    };
    join("M55000007-02/02", 3300, {"M55-000005", "M55-000006", "M55000007-02/01"});
    const auto cancels = [&](int number, const char* told) {
        Order note = loaded(number);
        user.answer(told);
        EXPECT_TRUE(cancelIssuedOrder(note));
    };
    cancels(3, "E A DIFERENÇA CONTINUA NELE");
    EXPECT_EQ(receivables(), "M55000007-02/02|2200");
    EXPECT_EQ(figure("CONTACLI", {"C1"}, "TOTALCZCLI"), 2200);
    cancels(1, "podem cobrar a diferença: M55000007-02/02");  // only the clerk knows
}

// What the user reads is true from whichever write on the disk fails: the note is issued or not, and posted once.
TEST_F(IssuedOrder, ADiskThatFailsBehindTheIssueOnlyDelaysThePostings) {
    struct : dialogs::User {
        int answer(QDialog& dialog) override {
            dialog.accept();
            return dialog.result();
        }
    } patient;
    int delayed = 0;
    bool hasFailed = true;
    for (int first = 1; hasFailed && !HasFailure(); first += 29) {
        SCOPED_TRACE(first);
        Order order = saved(goodsOrder({{"A7", 1}}));
        const auto issue = [&] {
            order.campSITUAPED = "S";
            order.campNUMNFPED = first;
            order.campDATCONTPED = znGERAL.DATADIA;
            return handOverIssuedOrder(order, [&] { return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(order); });
        };
        const auto issueOnFailingDisk = [&] {
            const FailingDisk disk(first);
            const auto look = qScopeGuard([&] { hasFailed = disk.hasFailed(); });
            try {
                return issue();
            } catch (const TableError&) {
                return false;
            }
        };
        dialogs::User* const before = dialogs::setUser(&patient);
        const bool isIssued = issueOnFailingDisk();
        dialogs::setUser(before);
        // Whoever locks the record puts back first what the disk has kept this station from putting back.
        EXPECT_TRUE(allOrNothing([&] { return lockAndReload(order, order); }));
        EXPECT_EQ(order.campSITUAPED, isIssued ? "S" : "N");
        delayed += isIssued && hasFailed;
        if (!isIssued) EXPECT_TRUE(issue());
        postOutstandingNotes();
        EXPECT_EQ(company.count("CONTACOM"), order.campNUMEROPED);
        EXPECT_EQ(company.count("ESTOQMOV"), order.campNUMEROPED);
    }
    EXPECT_GT(delayed, 0);
}

TEST_F(IssuedOrder, WhatMayNotBeCancelledOrDeleted) {
    Order order = saved(goodsOrder());
    const auto expectNoCancelling = [&](const char* message) {
        user.answer(message);
        EXPECT_FALSE(seekOrder(DMFATURA.TBFATURPED, 1) && VALIDACAOdoCANCELAMENTO(order, cadFATURPED));
    };
    expectNoCancelling("AINDA NÃO EMITIDA");
    issued(order, 1);
    change("CONTACOM", {"C1"}, {{"SITUACOM", "T"}});
    expectNoCancelling("M55-000001");
    user.answer("JÁ FOI EMITIDA. NÃO PODE SER EXCLUÍDA.");
    EXPECT_FALSE(deletes(1));
    company.logIn("MARIA", {89, 108});
    expectNoCancelling("");
    user.answer("");
    EXPECT_FALSE(deletes(1));
}

// Or they would be in the stock twice.
TEST_F(IssuedOrder, GoodsComeBackWithAReturnOrWithTheCancellation) {
    addReturnCfop("1.202");
    znGERAL.KNFEmAMBIENTE = "P";
    const QString key = "35260311222333000181550010000000071070012346";
    const auto returnOfSale = [&](bool isGivenByKey) {
        Order order = goodsOrder();
        makeReturn(order, "1.202", 7, isGivenByKey ? key : QString());
        return order;
    };
    Order sale = issued(saved(goodsOrder()), 7);
    change("FATURPED", {1}, {{"IDENFEPED", key}});
    const auto mayCancelSale = [&] {
        return seekOrder(DMFATURA.TBFATURPED, 1) && VALIDACAOdoCANCELAMENTO(sale, cadFATURPED);
    };
    for (const bool isGivenByKey : {true, false}) {
        Order back = issued(saved(returnOfSale(isGivenByKey)), 8 + isGivenByKey);
        if (isGivenByKey) moveToHistory(back.campNUMEROPED);
        user.answer(QString("DEVOLVIDAS COM O PEDIDO %1").arg(back.campNUMEROPED));
        EXPECT_FALSE(mayCancelSale());
        back = loaded(back.campNUMEROPED, isGivenByKey ? cadFATURHPE : cadFATURPED);
        EXPECT_TRUE(cancelIssuedOrder(back));
    }
    const int refused = saved(returnOfSale(false)).campNUMEROPED;
    change("FATURPED", {refused},
           {{"DATCONTPED", znGERAL.DATADIA}, {"RECNFEPED", "351"}, {"PROTNFEPED", "Lote_pendente"}});
    user.answer("ESSE PROCEDIMENTO É IRREVERSIVEL", "Sim");
    EXPECT_TRUE(mayCancelSale() && cancelIssuedOrder(sale));
    issued(saved(serviceOrder(10)), 7);  // numbered by the city
    for (const bool isGivenByKey : {true, false}) {
        Order back = returnOfSale(isGivenByKey);
        user.answer("A NOTA FISCAL REFERENCIADA FOI CANCELADA");
        EXPECT_FALSE(FATURPED_MANUT_KMENS(back, fmINCLUSAO));
    }
    EXPECT_EQ(stock(), "10|0") << "a refused return waits";
}

// The books have moved them into the stock.
TEST_F(IssuedOrder, GoodsThatTheCustomerReturnsWithHisOwnNoteDontComeBackWithACancellation) {
    znGERAL.STR_I_LIVROS = defintCOM_INTEGRACAO_LOCAL;
    company.create({"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI"});
    Order sale = issued(saved(goodsOrder()), 7);
    TmanLIVRODOC back;
    back.NUMNOTADOC = "0000044";
    back.DATCONTDOC = znGERAL.DATADIA;
    back.TIPONFDOC = "E";
    back.CLIFORDOC = "F1";
    back.FINANFEDOC = "D";
    back.NFREFEDOC = "35260311222333000181550010000000071070012346";
    change("FATURPED", {1}, {{"IDENFEPED", back.NFREFEDOC}});
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(back, "X"));
    const auto mayCancelSale = [&] {
        return seekOrder(DMFATURA.TBFATURPED, 1) && VALIDACAOdoCANCELAMENTO(sale, cadFATURPED);
    };
    user.answer("COM A NOTA FISCAL 0000044");
    EXPECT_FALSE(mayCancelSale());
    ASSERT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(back));
    user.answer("ESSE PROCEDIMENTO É IRREVERSIVEL", "Sim");
    EXPECT_TRUE(mayCancelSale());
}

// Its customer would go on owing what was added to a sale that is none.
TEST_F(IssuedOrder, WhoCancelsANoteReadsOfItsComplements) {
    znGERAL.KNFEmAMBIENTE = "P";
    Order sale = issued(saved(goodsOrder()), 7), complement = goodsOrder({});
    complement.campFINANFEPED = "U";
    complement.campNFREFEPED = 7;
    complement.campDTREFEPED = znGERAL.DATADIA;
    complement.campVALMATPED = 5;
    complement = issued(saved(complement), 8);
    for (const char* text : {"CANCELE-OS TAMBÉM. Pedidos: 2", "SER CANCELAMENTO.\n\nConfirma"}) {
        user.answer(text, "Não");
        EXPECT_FALSE(seekOrder(DMFATURA.TBFATURPED, 1) && VALIDACAOdoCANCELAMENTO(sale, cadFATURPED));
        EXPECT_TRUE(complement.isCancelled() || cancelIssuedOrder(complement));
    }
}

TEST_F(IssuedOrder, DeletingAnOpenOrderLeavesNothing) {
    Order order = goodsOrder();
    order.KTBPEDSERVICOS = serviceOrder(6000).KTBPEDSERVICOS;
    order.campCODSERPED = "1401";
    order.campMUNPREPED = "SPAUL";
    order.campPREREFEPED = "PED1";
    order.KTBOBSPEDEMPRESA = {"URGENTE"};
    saved(order);
    user.answer("Número Pedido: 1", "Não");
    EXPECT_FALSE(deletes(1));
    change("CONTACOM", {"C1", "PED1"}, {{"NUMARQREM", 7}, {"NOSNUMCOM", 123}});
    for (const char* answer : {"Não", "Sim"}) {
        EXPECT_EQ(company.count("FATURPED"), 1);
        user.answer("Número Pedido: 1", "Sim");
        user.answer("JÁ ENVIADO AO BANCO", answer);
        EXPECT_EQ(deletes(1), answer == QString("Sim"));
    }
    for (const char* table : {"FATURPED", "FATURPEM", "FATURPAR", "FATUROPE", "CONTACOM"})
        EXPECT_EQ(company.count(table), 0) << table;
    EXPECT_EQ(stock() + " " + rows("CONTATOT", "FATACUMES FATBASMES"), "0|0 0|0");
}

// A couple that calls its wedding off has paid the first instalment. The second is paid while the clerk reads
// the question about the third.
TEST_F(IssuedOrder, WhatWasPaidOfADeletedOrderPaysTheNextOne) {
    Order order = goodsOrder();
    order.campPREREFEPED = "FESTA";
    order.campCODTCPPED = "3X";
    order = saved(order);
    const auto pay = [](const char* reference) {
        change("CONTACOM", {"C1", reference}, {{"SITUACOM", "T"}, {"CZLIQUI", 366.66}});
    };
    pay("FESTA-01");
    change("CONTACOM", {"C1", "FESTA-03"}, {{"NUMARQREM", 7}, {"NOSNUMCOM", 123}});
    QTimer otherStation;
    QObject::connect(&otherStation, &QTimer::timeout, [&] {
        const auto* question = qobject_cast<QMessageBox*>(QApplication::activeWindow());
        if (question && question->text().contains("FESTA-03")) pay("FESTA-02");
    });
    otherStation.start(0);
    user.answer("Número Pedido", "Sim");
    user.answer("JÁ ENVIADO AO BANCO", "Sim");
    user.answer("Saldo (R$): 733,32");
    EXPECT_TRUE(deletes(order.campNUMEROPED));
    EXPECT_EQ(receivables(), "FESTA-01|366.66;FESTA-02|366.66");
    otherStation.stop();
    order = goodsOrder();
    order.campPREREFEPED = "FESTA";
    EXPECT_EQ(takenFromAdvance(saved(order)), 733.32);
}

TEST_F(IssuedOrder, ADivergentNoteGoesAloneAfterThePassword) {
    company.logIn("MARIA");
    znGERAL.KSENHAdoUSUARIO_ATUAL = "SEGREDO";
    Order order = goodsOrder();
    order.KTBOBSPEDEMPRESA = {" DIVERGENTE "};
    order = saved(order);
    user.answer("NÃO ESTÁ EMITIDO");
    EXPECT_FALSE(deletes(1));
    issued(order, 4);
    user.answer("NORMALMENTE NÃO DEVERIA SER EXCLUÍDO", "Sim");
    typePassword();
    EXPECT_TRUE(deletes(1));
    EXPECT_EQ(receivables() + " " + stock(), "M55-000004|1100 0|-10");
}

TEST_F(IssuedOrder, OnlyOrdersBilledInAContractNoteShareItsEnd) {
    for (int i = 0; i < 4; ++i) contractOrder("M");
    user.answer("Número Pedido: 1", "Sim");
    EXPECT_TRUE(deletes(1));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED"), "2;3;4");

    Order note = issued(contractOrder("S"), 50);
    for (const int grouped : {2, 3}) change("FATURPED", {grouped}, {{"SITUAPED", "S"}, {"NUMNFPED", 50}});
    // Billed in another contract order, whose receipt has the same number.
    change("FATURPED", {4}, {{"NUMNFPED", 50}, {"FLAG_PED", withFlag("", flg23a29PEDCONTRATO, "8000001")}});
    ASSERT_TRUE(cancelIssuedOrder(note));
    EXPECT_EQ(rows("FATURPED", "SITUAPED"), "C;C;N;C");
    user.answer("DEVERÁ SER EXCLUÍDA A NOTA FISCAL DO CONTRATO.");
    EXPECT_FALSE(deletes(2));
    user.answer("DUPLIQUE-OS ANTES, SE AINDA NÃO O FEZ. Pedidos: 2, 3", "Sim");
    EXPECT_TRUE(deletes(5));
    EXPECT_EQ(rows("FATURPED", "NUMEROPED") + rows("FATURPEM", "NUMPEDPEM"), "44");
}

}  // namespace
