#include "company/company_record.h"
#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/document_entries.h"
#include "fiscal_books/books/document_store.h"
#include "fiscal_books/books/purchases.h"
#include "framework/state/state.h"
#include "products/stock/movements.h"
#include "support/accounting.h"
#include "support/trading_company.h"
#include "support/ui/test_user.h"

namespace {

struct BookIntegrationsTest : testing::Test, TradingCompany {
    TestUser user;
    TmanLIVRODOC purchase;
    QString warning;

    BookIntegrationsTest() {
        for (const char* table : {"LIVRON03", "LIVROMER", "LIVROOBS", "CONTAAFI", "LIVROINS", "ESTOQPDC"})
            company.create({table});
        company.add("CONTAFOR", {{"CODIGOFOR", "F1"}, {"RAZSOCFOR", "METALÚRGICA SUL"}});
        purchase.NUMNOTADOC = "4711";
        purchase.DATCONTDOC = purchase.DATAEMIDOC = znGERAL.DATADIA;
        purchase.TIPONFDOC = "E";
        purchase.CLIFORDOC = "F1";
        purchase.VALCONTDOC = 1000;
    }
    TKTBMERSERePRO& addItem(const QString& product, double quantity, double cost,
                            const QString& cfop = "1.102") {
        TKTBMERSERePRO& item = purchase.KTBMERSERePRO.emplace_back();
        item.MER_CODMATMER = product;
        item.MER_CODFISMER = cfop;
        item.MER_QTDITEMER = quantity;
        item.MER_CUSUNIMER = cost;
        item.MER_VALITEMER = item.MER_VALCONTMER = quantity * cost;
        return item;
    }
    static void addInstalments(TmanLIVRODOC& document, const QString& prefix, const QList<double>& values) {
        document.PREFCOMDOC = prefix;
        for (const double value : values) {
            const int number = document.omanTBPARCCONTAS.PARCELA_PREPITEM();
            auto& instalment = document.omanTBPARCCONTAS.KTBPARCELASdePAGTOS(number);
            instalment.P01_REFECOM = REFERENCIAdaPARCELA(prefix, number);
            instalment.P01_VALTITCZ = value;
            instalment.P01_VECTOCOM = znGERAL.DATADIA.addMonths(number);
        }
    }
    static void writePayables(TmanLIVRODOC& document) {
        PurchasePayables payables;
        EXPECT_TRUE(payables.LIVROS_TRATA_INTEGRACAOcomCONTASaPAGAR(document) && payables.write())
            << KMENS_GERAL.toStdString();
    }
    void writeEntries(TfmINCALT mode) {
        DocumentEntries entries;
        EXPECT_TRUE(entries.LIVROS_TRATA_INTEGRACAOcomCONTABIL(purchase, mode, orilctLEITURA_ARQUIVO) &&
                    entries.write())
            << KMENS_GERAL.toStdString();
    }
};

TEST_F(BookIntegrationsTest, ItemsEnterTheStockWithTheirCostsAndAreReplaced) {
    ASSERT_TRUE(GRAVAFLAG(flg18SUBICMENTR, "S"));
    addItem("A7", 2, 240).MER_FATORdeCORRECAO = 12;
    addItem("M3", 5, 24).MER_VALFRETMER = 22;
    addItem("A7", 4, 100).MER_VALICMMER = 72;
    addItem("UNKNOWN", 1, 0);
    purchase.VALDESCDOC = 100;
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, nullptr, warning));
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV NUMNOTA QTDEMOV CUSUNIT VALUNIMOV"),
              "A7|NFE-4711-1|24|18|20;A7|NFE-4711-2|4|72|100;M3|NFE-4711|5|26|24");

    const TmanLIVRODOC before = purchase;
    purchase.KTBMERSERePRO.remove(0, 2);
    change("LIVROFIS", {"1.102"}, {{"DEPCPARFIS", "02"}});
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, &before, warning));
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA CODTDEMOV TIPONFMOV QTDEMOV"), "NFE-4711|01|E|4;NFE-4711|02|S|4");
}

TEST_F(BookIntegrationsTest, ACorrectedPriceCountsForItsShareOfWhatIsLeft) {
    company.change("ESTOQMAT", {{"QTDEANT", 0}, {"QTDEENT", 0}, {"QTDESAI", 0}, {"QTDEATU", 0}});
    addItem("A7", 50, 20);
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, nullptr, warning));
    ASSERT_TRUE(ESTOQMOV_ATUALIZA_MOVIMENTACAO({.CODMATMOV = "A7",
                                                .NUMNOTAMOV = "1",
                                                .TIPONFMOV = "S",
                                                .ORIGEMMOV = "60",
                                                .DATCONTMOV = znGERAL.DATADIA,
                                                .QTDEMOV = 30}));
    TmanLIVRODOC other = purchase;
    other.NUMNOTADOC = "4712";
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(other, nullptr, warning));
    const TmanLIVRODOC before = purchase;
    purchase.KTBMERSERePRO[0].MER_CUSUNIMER = 27;
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, &before, warning));
    EXPECT_EQ(rows("ESTOQMAT", "CODIGOMAT CUSMEDENT").section(';', 0, 0), "A7|22");
    EXPECT_EQ(rows("ESTOQMOV", "NUMNOTA CUSUNIT"), "1|0;NFE-4711|27;NFE-4712|20");
}

TEST_F(BookIntegrationsTest, TheDiscountOfOneItemDoesNotCheapenTheOthers) {
    addItem("A7", 5, 100).MER_VALDESCMER = purchase.VALDESCDOC = 50;
    addItem("M3", 5, 100);
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, nullptr, warning));
    EXPECT_EQ(rows("ESTOQMOV", "CODMATMOV CUSUNIT"), "A7|90;M3|100");
}

TEST_F(BookIntegrationsTest, InstalmentsShareTheWithholdingsAndReplaceThoseOfTheOrder) {
    TmanLIVRODOC foreseen = purchase;
    addInstalments(foreseen, "PDC-7", {1000});
    writePayables(foreseen);
    company.add("ESTOQPDC",
                {{"NUMEROPDC", 7}, {"CODFORPDC", "F1"}, {"PREFCOMPDC", "PDC-7"}, {"TOTPARPDC", 1}});

    purchase.NUMPEDDOC = 7;
    purchase.VRETIRFDOC = 10;
    addInstalments(purchase, "NF-4711", {333.33, 333.33, 333.34});
    writePayables(purchase);
    EXPECT_EQ(rows("CONTACOM", "REFECOM VRETIRFCOM"), "NF-471101|3.33;NF-471102|3.33;NF-471103|3.34");
    EXPECT_EQ(rows("ESTOQPDC", "PREFCOMPDC TOTPARPDC"), "NF-4711|3");
}

TEST_F(BookIntegrationsTest, EachCfopIsASetAndDeletingTheDocumentLeavesNothing) {
    const Accounting accounting(company);
    for (const char* kind : {"LIQUI", "IRFRT"})
        Accounting::addEventLine("COMPRA", kind, Accounting::taxes, Accounting::taxesDue, "COMPRA %");
    company.add("LIVROFIS", {{"CODIGOFIS", "1.403"}, {"CODEVEFIS", "COMPRA"}, {"OPERAFIS", "C"}});
    change("LIVROFIS", {"1.102"}, {{"CODEVEFIS", "COMPRA"}});
    addItem("A7", 6, 100);
    addItem("M3", 4, 100, "1.403");
    purchase.VALLIQDOC = 900;
    purchase.VRETIRFDOC = 15;
    writeEntries(fmINCLUSAO);
    EXPECT_EQ(rows("CONTBLOG", "VALLANLOG"), "9;540;6;360");
    EXPECT_EQ(company.count("CONTBINT"), 0);

    company.change("LIVROINS", {{"FLAG_LIV", withFlag({}, flg10PLIVGERLANDIG, "S")}});
    purchase.VRETIRFDOC = 0;
    writeEntries(fmALTERACAO);
    EXPECT_EQ(rows("CONTBINT", "VALORLAN"), "540;360");

    addInstalments(purchase, "NF-4711", {1000});
    writePayables(purchase);
    ASSERT_TRUE(LIVROS_TRATA_INTEGRACAOcomESTOQUE(purchase, nullptr, warning));
    ASSERT_TRUE(LIVRODOC_ATUALIZA_MANUT(purchase, "D"));
    purchase.KTBMERSERePRO.clear();  // what is undone is what is stored
    purchase.TOTPARDOC = 0;
    ASSERT_TRUE(LIVRODOC_FINALIZAEXCLUSAO(purchase)) << KMENS_GERAL.toStdString();
    EXPECT_EQ(rows("LIVRON03", "NUMNOTADOC"), "");
    for (const char* table : {"LIVROMER", "CONTBLOG", "CONTBINT", "CONTACOM", "ESTOQMOV"})
        EXPECT_EQ(company.count(table), 0) << table;
}

TEST_F(BookIntegrationsTest, OnlyCentsAndTheSituationAskForNewEntries) {
    purchase.VALCONTDOC = 100;
    TmanLIVRODOC changed = purchase;
    changed.VALCONTDOC = 100.001;
    changed.VALDESCDOC = 5;
    EXPECT_FALSE(changesAccounting(purchase, changed));
    changed.VALCONTDOC = 100.01;
    EXPECT_TRUE(changesAccounting(purchase, changed));
    changed = purchase;
    changed.SITUADOC = "C";
    EXPECT_TRUE(changesAccounting(purchase, changed));
}

}  // namespace
