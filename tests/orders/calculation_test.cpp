// Taxes, totals and instalments, as functions of an order and its rates.
#include <gtest/gtest.h>

#include <random>

#include "framework/state/state.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/order_stock.h"

namespace {

using Line = TTKTBPEMSERePRO;

struct Calculation : testing::Test {
    TmanFATURPED order;
    OrderRates rates;

    Calculation() {
        order.campREGITRIPED = "3";
        order.campCODFISPED1 = "5.102";
        order.campDATAPED = order.campDBASFATPED = QDate(2024, 1, 10);
    }
    Line& product(double price, double quantity = 1, const ProductRates& ofLine = {}) {
        rates.products << ofLine;
        Line& line = FATURPEM_PREPITEM(order.KTBPEDPRODUTOS, "M");
        line.PEM_CUSDIGPEM = price;
        line.PEM_QTDITEPEM = quantity;
        line.PEM_ALIQICMPEM_AliquotaPropria = 18;
        return line;
    }
    Line& service(double price) {
        Line& line = FATURPEM_PREPITEM(order.KTBPEDSERVICOS, "S");
        line.PEM_CUSDIGPEM = price;
        line.PEM_QTDITEPEM = 1;
        return line;
    }
    void compute() {
        CALCULA_VALORES_E_IMPOSTOSdosSERVICOS(order, rates);
        KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(order, rates);
        CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(order, rates);
    }
    void spread(const PaymentCondition& terms, const WithholdingLimit& limit = {}) {
        compute();
        planInstalments(order, terms);
        spreadOverInstalments(order);
        completeInstalments(order, limit, false);
    }
    const Line& line(int index = 0) const { return order.KTBPEDPRODUTOS[index]; }
    QList<double> ofLines(double Line::*field) const {
        QList<double> values;
        for (const Line& line : liveLines(order.KTBPEDPRODUTOS)) values << line.*field;
        return values;
    }
    QList<double> ofInstalments(double TKTBFATURA::*field) const {
        QList<double> values;
        for (const TKTBFATURA& instalment : order.KTBFATURA) values << instalment.*field;
        return values;
    }
};
using Values = QList<double>;

TEST_F(Calculation, PricesAreForTheirUnitOrForTheWholeLine) {
    product(10, 250).PEM_UNIVALPEM = "C";
    compute();
    EXPECT_EQ(line().PEM_VALITEPEM, 25);

    order.KISINFVALTOT = true;
    order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = 25;
    product(7, 0);
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_CUSUNIPEM), Values({10, 0}));
    EXPECT_EQ(order.campVALMATPED, 32);
}

TEST_F(Calculation, TheLastLiveLineTakesWhatIsLeftOfTheExpenses) {
    for (int i = 0; i < 4; ++i) product(50);
    order.KTBPEDPRODUTOS[3].PEM_FLAGALT = fmEXCLUSAO;
    order.campVALFREPED = 100;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALFRETPEM), Values({33.33, 33.33, 33.34}));

    for (Line& line : order.KTBPEDPRODUTOS) line.PEM_CUSDIGPEM = 0;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALFRETPEM), Values({0, 0, 100}));
}

TEST_F(Calculation, NoShareFallsBelowZeroWhereTheOthersWereRoundedUp) {
    for (int i = 0; i < 4; ++i) product(0.01);
    order.campVALFREPED = order.campVALPISIMPP = 0.02;
    order.KIS_NFdeIMPORTACAO = true;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALFRETPEM), Values({0.01, 0.01, 0, 0}));
    EXPECT_EQ(ofLines(&Line::PEM_VALPISCPEM), Values({0.01, 0.01, 0, 0}));
    spread({.TOTPARCTCP = 6});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALLIQPAR), Values({0.02, 0.02, 0.02, 0, 0, 0}));
}

// Car parts pay more than the rest of their declaration, which is typed for them alone.
TEST_F(Calculation, WhatCustomsChargedIsSharedByTheGoodsForWhichNothingWasTyped) {
    for (const double price : {1000, 100, 300}) product(price);
    order.KIS_NFdeIMPORTACAO = order.KTBPEDPRODUTOS[0].PEM_ISPISINFORMADO = true;
    order.KTBPEDPRODUTOS[0].PEM_VALPISCPEM = 31.2;
    order.campVALPISIMPP = 39.6;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALPISCPEM), Values({31.2, 2.1, 6.3}));
}

TEST_F(Calculation, TheRestGoesToTheLastCodeInWhateverOrderTheLinesWereTyped) {
    for (const char* code : {"Z", "A", "M"}) product(50).PEM_CODMATPEM = code;
    order.campVALFREPED = 100;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALFRETPEM), Values({33.34, 33.33, 33.33}));
}

TEST_F(Calculation, FreightIsPaidForTheWorkAndNotForTheMaterialThatGoesBackWithIt) {
    const ProductRates goesBack{.countsAsBilling = false, .icmsTaxation = "Isento"};
    product(900, 1, goesBack);
    product(100, 1, {.ipiRate = 10});
    product(100, 1, {.countsAsBilling = false});  // a gift bears ICMS
    order.campVALFREPED = 50;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALFRETPEM), Values({0, 25, 25}));
    EXPECT_EQ(ofLines(&Line::PEM_VALCONTPEM), Values({900, 137.5, 125}));
    EXPECT_EQ(order.campINCICMPED, 250);

    order.KTBPEDPRODUTOS[1].PEM_FLAGALT = order.KTBPEDPRODUTOS[2].PEM_FLAGALT = fmEXCLUSAO;
    compute();
    EXPECT_EQ(line().PEM_VALFRETPEM, 50);
}

TEST_F(Calculation, AnExemptImportHasNoIcmsInItsAmount) {
    product(820, 1, {.icmsTaxation = "Isento"});
    order.KIS_NFdeIMPORTACAO = true;
    compute();
    EXPECT_EQ(order.campISEICMPED, 820);
}

TEST_F(Calculation, IcmsByItsSituation) {
    product(1000, 1, {.icmsReduction = 33.33});
    product(1000, 1, {.icmsTaxation = "Isento"}).PEM_VALDCOMPEM = 50;
    product(1000, 1, {.icmsTaxation = "Outras"}).PEM_VALDCOMPEM = 50;
    product(1000, 1, {.ipiRate = 10});
    order.campDESTMERPED = "S";  // the IPI is part of the base
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_INCICMPEM), Values({666.70, 0, 0, 1100}));
    EXPECT_EQ(ofLines(&Line::PEM_ISEICMPEM), Values({0, 950, 0, 0}));
    EXPECT_EQ(ofLines(&Line::PEM_OUTICMPEM), Values({333.30, 50, 1000, 0}));
    EXPECT_EQ(ofLines(&Line::PEM_VALICMPEM), Values({120.01, 0, 0, 198}));
}

TEST_F(Calculation, HalfACentOfADifferenceIsRoundedUp) {
    Line& discounted = product(7500.73, 1, {.burden = {.state = 25}});
    discounted.PEM_VALDCOMPEM = 7416.99;
    discounted.PEM_ALIQICMPEM_AliquotaPropria = 25;  // of 83.74: 20.935
    compute();
    EXPECT_EQ(order.campVALICMPED, 20.94);
    EXPECT_EQ(order.TRIBESTPED, 20.94);

    order.KTBPEDPRODUTOS.clear();
    rates.products.clear();
    service(63.41);
    service(6000.03).PEM_ISCRIPARSER = false;
    spread({.TOTPARCTCP = 2});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALTOTPAR), Values({31.71, 6031.73}));
}

TEST_F(Calculation, AnImportUnderTwoCfopsIsTheSameAtEachSave) {
    product(1000, 1, {.icmsEntersItsOwnBase = false, .ipiRate = 10});
    product(820);
    order.KIS_NFdeIMPORTACAO = true;
    for (int save = 0; save < 2; ++save) {
        compute();
        EXPECT_EQ(ofLines(&Line::PEM_INCICMPEM), Values({1100, 1000}));
    }
}

TEST_F(Calculation, TheIcmsOfAnImportIsPartOfItsOwnBase) {
    Line& imported = product(1000);
    imported.PEM_ISIPIINFORMADO = true;
    imported.PEM_VALIPIPEM = 100;
    imported.PEM_VALSISCOMM = 10;
    imported.PEM_VALIMPIMPM = 200;
    order.KIS_NFdeIMPORTACAO = true;
    order.campVALPISIMPP = 16.5;
    order.campVALFINIMPP = 76;
    compute();
    EXPECT_EQ(order.campINCICMPED, 1710.37);
    EXPECT_EQ(order.campVALICMPED, 307.87);
    EXPECT_EQ(order.campVALCONTPED, 1710.37);
}

// A base of 61.11 %, and a margin of 50 % for who has no contract with the maker.
TEST_F(Calculation, TypedTaxesStayTheSamePartOfWhatTheirLineIsWorth) {
    Line& typed = product(100, 10, {.hasSubstitution = true, .margin = 30});
    compute();
    typed.PEM_ISICMSINFORMADO = typed.PEM_ISSTRINFORMADO = typed.PEM_ISIPIINFORMADO = true;
    typed.PEM_INCIPIPEM = 1000;
    typed.PEM_ALIQIPIPEM = 5;
    typed.PEM_VALIPIPEM = 50;
    typed.PEM_INCICMPEM = 611.1;
    typed.PEM_VALICMPEM = 110;
    typed.PEM_INCSTRPEM = 1575;
    typed.PEM_STRPERPEM_IVAdoST = 18;
    typed.PEM_VALSTRPEM = 173.5;
    const auto change = [&](double quantity, double price, double discount, double freight) {
        typed.PEM_QTDITEPEM = quantity;
        typed.PEM_CUSDIGPEM = price;
        typed.PEM_VALDCOMPEM = discount;
        order.campVALFREPED = freight;
        compute();
        return Values{typed.PEM_VALIPIPEM, typed.PEM_INCICMPEM, typed.PEM_VALICMPEM, typed.PEM_INCSTRPEM,
                      typed.PEM_VALSTRPEM};
    };
    const Values first = change(10, 100, 0, 0);
    EXPECT_EQ(first, Values({50, 611.1, 110, 1575, 173.5}));
    EXPECT_EQ(change(1, 90, 0, 0), Values({4.5, 55, 9.9, 141.75, 15.62}));
    EXPECT_EQ(change(10, 100, 100, 100), Values({50, 611.1, 110, 1725, 200.5}));
    EXPECT_EQ(change(10, 100, 0, 0), first);
    order.campFINANFEPED = "D";
    EXPECT_EQ(change(10, 100, 0, 54), first) << "as the note has them that goes back";
    order.KIS_NFdeIMPORTACAO = true;
    EXPECT_EQ(change(10, 95, 0, 0), first) << "as customs have charged them";
}

// One piece may have a cent more than its 12 %. Ten pieces with ten cents more are refused.
TEST_F(Calculation, ATypedTaxKeepsItsRateWhateverWasRounded) {
    Line& typed = product(33.35);
    compute();
    typed.PEM_ISICMSINFORMADO = true;
    typed.PEM_ALIQICMPEM_AliquotaPropria = 12;
    typed.PEM_VALICMPEM = 4.01;
    typed.PEM_QTDITEPEM = 10;
    compute();
    EXPECT_EQ(typed.PEM_VALICMPEM, 40.02);
}

TEST_F(Calculation, ATypedBaseMayHaveTheFreightThatIsTypedNext) {
    Line& typed = product(1000);
    compute();
    typed.PEM_ISICMSINFORMADO = true;
    typed.PEM_INCICMPEM = 1100;
    typed.PEM_VALICMPEM = 132;
    order.campVALFREPED = 100;
    compute();
    EXPECT_EQ(typed.PEM_INCICMPEM, 1100);
    EXPECT_EQ(typed.PEM_VALICMPEM, 132);
}

// Also where the price is for a thousand.
TEST_F(Calculation, WhatAnEarlierSellerHasWithheldIsToldForEachPieceWhateverItCostsNow) {
    for (const auto& [unit, pieces] : {std::pair{"U", 1}, {"M", 1000}}) {
        Line& told = product(100 * pieces, 10, {.icmsTaxation = "Outras"});
        told.PEM_UNIVALPEM = unit;
        told.PEM_CSTICMPEM = "060";
        told.PEM_ISSTRINFORMADO = true;
        told.PEM_INCSTRPEM = 1300;
        told.PEM_VALSTRPEM = 54;
        compute();
        told.PEM_QTDITEPEM = 5;
        told.PEM_CUSDIGPEM = 80 * pieces;
        told.PEM_VALDCOMPEM = 100;
        compute();
        EXPECT_EQ(told.PEM_INCSTRPEM, 650) << unit;
        EXPECT_EQ(told.PEM_VALSTRPEM, 27) << unit;
    }
}

TEST_F(Calculation, ACompanyInTheSimplesPaysTheIpiOfItsImports) {
    product(1000, 1, {.ipiRate = 10});
    order.campREGITRIPED = "1";
    order.KIS_NFdeIMPORTACAO = true;
    compute();
    EXPECT_EQ(order.VALIPIPED, 100);
    EXPECT_EQ(order.campVALICMPED, 241.46);  // 18 % of 1100 / 0.82
}

// It was typed by mistake, or the order was an import at first: its note would be refused.
TEST_F(Calculation, ASaleBearsNoImportTax) {
    product(100).PEM_VALIMPIMPM = 20;
    product(100).PEM_VALSISCOMM = 5;
    compute();
    EXPECT_EQ(order.campVALIMPIMPP + order.campVALSISCOMP, 0);
    EXPECT_EQ(ofLines(&Line::PEM_VALCONTPEM), Values({100, 100}));
    order.KIS_NFdeIMPORTACAO = true;
    compute();
    EXPECT_EQ(order.campVALIMPIMPP, 20);
}

TEST_F(Calculation, TaxSubstitution) {
    const struct {
        const char *cfop, *destination, *regime;
        double own, margin;
        const char* kind;
        double base, value, storedMargin, internal = 18;
    } cases[] = {
        {"5.401", "N", "3", 18, 40, "P", 1400, 72, 40},
        {"6.401", "N", "3", 12, 40, "P", 1502.44, 150.4392, 50.2439},
        {"6.401", "N", "1", 12, 40, "P", 1400, 132, 40},      // the Simples has the margin as it is
        {"6.401", "N", "3", 12, 100, "P", 2000, 20, 100, 7},  // and so have goods with a low rate there
        {"6.401", "S", "3", 12, 0, "P", 1000, 60, 6},
        {"6.401", "S", "3", 12, 40, "P", 1000, 60, 6},  // for his own use: no margin
        {"6.401", "S", "1", 12, 12.5, "V", 1000, 60, 6},
        {"5.401", "S", "3", 18, 40, "P", 0, 0, 0},
        {"5.401", "N", "3", 18, 12.5, "V", 1250, 45, 12.5},
        {"5.401", "N", "3", 18, 2.5, "V", 0, 0, 2.5},  // less than the own ICMS
        {"5.401", "N", "1", 18, 40, "P", 1400, 72, 40},
        {"5.401", "N", "1", 18, 0, "P", 0, 0, 0},  // one state has no difference
        {"5.401", "N", "3", 7, 0, "P", 0, 0, 0},
        {"5.401", "N", "3", 18, 0, "P", 0, 0, 0, 0},
        {"5.401", "N", "3", 18, 0.002, "P", 0, 0, 0.002},  // less than half a cent
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        order.KTBPEDPRODUTOS.clear();
        rates.products.clear();
        order.campCODFISPED1 = c.cfop;
        order.campDESTMERPED = c.destination;
        order.campREGITRIPED = c.regime;
        order.INSSUBTPED = "123";
        Line& sold = product(10, 100,
                             {.icmsTaxation = *c.regime == '1' ? "Outras" : "Tributado",
                              .hasSubstitution = true,
                              .margin = c.margin,
                              .marginKind = c.kind});
        sold.PEM_ALIQICMPEM_AliquotaPropria = c.own;
        sold.PEM_AICMUFDPEM_AliquotaInterna = c.internal;
        compute();
        EXPECT_EQ(line().PEM_INCSTRPEM, c.base);
        EXPECT_EQ(line().PEM_VALSTRPEM, c.value);
        EXPECT_NEAR(line().PEM_STRPERPEM_IVAdoST, c.storedMargin, 0.0001);
        EXPECT_EQ(order.campVALCONTPED, cents(1000 + c.value));
    }
    // With freight and IPI a margin is higher, and a price that the state has fixed is not.
    order.campVALFREPED = 100;
    for (const auto& [kind, base] : {std::pair{"P", 1694}, {"V", 1250}}) {
        order.KTBPEDPRODUTOS.clear();
        rates.products.clear();
        product(
            10, 100,
            {.ipiRate = 10, .hasSubstitution = true, .margin = *kind == 'P' ? 40 : 12.5, .marginKind = kind});
        compute();
        EXPECT_EQ(order.campINCSTRPED, base) << kind;
    }
}

TEST_F(Calculation, ATypedIcmsLeavesTheSubstitutionItsReducedBase) {
    Line& line = product(1000, 1, {.icmsReduction = 33.33, .hasSubstitution = true, .margin = 40});
    for (const bool isTyped : {false, true}) {
        line.PEM_ISICMSINFORMADO = isTyped;  // as it was computed
        compute();
        EXPECT_EQ(order.campVALSTRPED, 48) << isTyped;  // 18 % of 933.38, less 120.01
    }
}

TEST_F(Calculation, AConsumerInAnotherStateBringsItTheDifferenceOfTheRates) {
    for (const double own : {12, 17}) {
        Line& sold = product(1000, 1, {.hasSubstitution = true, .margin = 40});
        sold.PEM_ALIQICMPEM_AliquotaPropria = own;
        sold.PEM_AICMUFDPEM_AliquotaInterna = 18;
        sold.PEM_PICMFCPPEM = 2;
    }
    order.campCODFISPED1 = "6.108";
    order.campDESTMERPED = "S";
    rates.customerIsNoTaxpayer = true;
    order.campDATAPED = QDate(2017, 5, 1);
    compute();
    EXPECT_EQ(Values({order.campVICMUFDPED, order.campVICMUFRPED, order.campVICMFCPPED}),
              Values({36, 24, 20}));
    EXPECT_EQ(order.campVALSTRPED, 0) << "the difference is paid once";
    order.campDATAPED = QDate(2019, 5, 1);
    compute();
    EXPECT_EQ(Values({order.campVICMUFDPED, order.campVICMUFRPED}), Values({60, 0}));
    order.KTBPEDPRODUTOS[0].PEM_AICMUFDPEM_AliquotaInterna = 7;
    compute();
    EXPECT_EQ(order.campVICMUFDPED, 0);

    // What is only lent to him needs no rate of his state, though the note tells whose the difference would be.
    product(1000, 1, {.icmsTaxation = "Isento"}).PEM_ALIQICMPEM_AliquotaPropria = 12;
    compute();
    EXPECT_EQ(order.KTBPEDPRODUTOS.last().PEM_PICMPRVPEM, 100);
    EXPECT_EQ(order.campVICMUFDPED, 0);
}

TEST_F(Calculation, CustomersInAFreeZoneSaveTheTaxesThatTheyWouldPay) {
    const auto sell = [&](const char* icms, double ipi) {
        product(1000, 1,
                {.ipiRate = ipi, .freeZoneIcmsRate = 7, .icmsTaxation = icms, .burden = {.federal = 10}})
            .PEM_VALDCOMPEM = 100;
    };
    sell("Isento", 0);
    sell("Isento", 10);
    sell("Tributado", 0);  // as imported goods are
    for (Line& line : order.KTBPEDPRODUTOS) {
        line.PEM_TIPPISCPEM = "P";
        line.PEM_ALIPISCPEM = 1;
    }
    rates.isFreeZoneForIcms = rates.isFreeZoneForIpi = true;
    order.campVALFREPED = 30;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALZICMPEM), Values({63.7, 63.7, 0}));
    EXPECT_EQ(ofLines(&Line::PEM_VALZIPIPEM), Values({0, 91, 0}));
    EXPECT_EQ(order.campVALCONTPED, 2602.6);

    order.campVALFREPED = 60000;  // has a relief of its own, which is more than the goods are worth
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_INCPISCPEM), Values({837, 837, 900}));
    EXPECT_EQ(ofLines(&Line::PEM_TRIBTOTPEM), Values({83.7, 83.7, 90}));

    rates.products[1].ipiTaxation = "Imune";        // a book
    for (const char* situation : {"050", "060"}) {  // to be repaired there, or bought with substitution
        order.KTBPEDPRODUTOS[0].PEM_CSTICMPEM = situation;
        compute();
        EXPECT_EQ(ofLines(&Line::PEM_VALZICMPEM), Values({0, 0, 0})) << situation;
    }

    order.campREGITRIPED = "1";
    compute();
    EXPECT_EQ(order.campVALDESCPED, 300);
}

TEST_F(Calculation, TheSimplesGivesACreditAndWithholdsForWhatTheCustomerPays) {
    product(1000, 1,
            {.ipiRate = 10,
             .icmsTaxation = "Outras",
             .allowsSimplesCredit = true,
             .hasSubstitution = true,
             .margin = 40})
        .PEM_VALDCOMPEM = 100;
    product(100, 1, {.allowsSimplesCredit = true});
    rates.simplesCredit = 2;
    order.campREGITRIPED = "1";
    order.campVALFREPED = 50;
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALCREICMM), Values({19, 2}));
    EXPECT_EQ(order.campVALSTRPED, 93.27);  // 18 % of 1463.63, less 18 % of 945.45
    EXPECT_EQ(order.VALIPIPED, 0);

    rates.products[0].allowsSimplesCredit = false;
    compute();
    EXPECT_EQ(order.campVALCREICMP, 2.09) << "with its own part of the freight";
}

TEST_F(Calculation, NoTaxIsDueOnADiscount) {
    Line& line = product(1000, 1, {.icmsReduction = 33.33, .hasSubstitution = true, .margin = 40});
    line.PEM_VALDCOMPEM = 100;
    line.PEM_TIPPISCPEM = "P";
    line.PEM_ALIPISCPEM = 1.65;
    product(1000, 1, {.ipiRate = 10, .icmsTaxation = "Isento"}).PEM_VALDCOMPEM = 100;
    compute();
    EXPECT_EQ(order.VALPISCPED, 14.85);
    EXPECT_EQ(order.VALIPIPED, 90);
    EXPECT_EQ(order.campINCICMPED, 600.03);
    EXPECT_EQ(order.campVALICMPED, 108.01);
    EXPECT_EQ(order.campVALSTRPED, 60);  // of 933.38

    order.campCODFISPED1 = "6.102";
    order.campDESTMERPED = "S";
    order.KTBPEDPRODUTOS[0].PEM_AICMUFDPEM_AliquotaInterna = 23;
    compute();
    EXPECT_EQ(order.campVALSTRPED, 30);  // 5 % of 600.03
}

TEST_F(Calculation, ComplementaryNotesKeepWhatWasTypedAndAreOwedLikeTheirNote) {
    rates.mainCfopCountsAsBilling = true;
    const struct {
        QString purpose;
        double StoredOrder::*typed;
        Values owed;
    } cases[] = {{"S", &StoredOrder::campVALICMPED, {0, 0}},  {"A", &StoredOrder::campVALICMPED, {0, 0}},
                 {"T", &StoredOrder::campVALSTRPED, {12, 0}}, {"P", &StoredOrder::VALIPIPED, {12, 0}},
                 {"U", &StoredOrder::campVALMATPED, {6, 6}},  {"Q", &StoredOrder::campVALMATPED, {0, 0}}};
    for (const auto& [purpose, typed, owed] : cases) {
        SCOPED_TRACE(purpose.toStdString());
        const double total = owed[0] + owed[1];
        order.campFINANFEPED = purpose;
        order.*typed = 12;
        order.campINCICMPED = 100;
        spread({.TOTPARCTCP = 2});
        EXPECT_EQ(Values({order.*typed, order.campVALCONTPED, order.campVALLIQPED}),
                  Values({12, total, total}));
        EXPECT_EQ(order.campINCICMPED, purpose == "S" ? 100 : 0);
        EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALLIQPAR), owed);
        order.campMEIOPAGPED = "90";
        compute();
        EXPECT_EQ(order.campVALLIQPED, 0);
        order.campMEIOPAGPED = "99";
    }
}

TEST_F(Calculation, LinesHaveTheirOwnReturnedIpiAndNothingOfTheServices) {
    product(100).PEM_VDEVIPIPEM = 10;
    product(200, 1, {.countsAsBilling = false}).PEM_VDEVIPIPEM = 20;
    service(500);
    order.campCONTEUDPED = "A";
    compute();
    EXPECT_EQ(ofLines(&Line::PEM_VALCONTPEM), Values({110, 220}));
    EXPECT_EQ(Values({order.campVALCONTPED, order.campVALLIQPED}), Values({830, 600}));

    order.campMEIOPAGPED = "90";
    compute();
    EXPECT_EQ(order.campVALLIQPED, 0);
    EXPECT_EQ(order.campMATBASFATP, "N");
}

TEST_F(Calculation, ServicesAreBilledWhateverIsGivenBesideThem) {
    product(200, 1, {.countsAsBilling = false});
    order.campVALFREPED = 10;
    compute();
    EXPECT_EQ(order.campMATBASFATP, "N");
    EXPECT_EQ(order.campVALLIQPED, 0) << "nobody collects the freight of a gift";

    service(500);  // a repair, with which the customer's machine goes back
    order.campCONTEUDPED = "A";
    compute();
    EXPECT_EQ(order.campMATBASFATP, "+");
    EXPECT_EQ(Values({order.campVALLIQPED, order.valueOfBilledGoods()}), Values({510, 0}));
}

TEST_F(Calculation, TaxBurdenAndItsSource) {
    product(100, 1, {.burden = {.state = 18, .federal = 13.5, .isCompanysOwn = true}}).PEM_VALDCOMPEM = 10;
    product(500);
    service(10);
    rates.services.burden = {.municipal = 5, .tableKey = "K1"};
    compute();
    EXPECT_EQ(Values({order.TRIBESTPED, order.TRIBFEDPED, order.TRIBMUNPED, order.TRIBTOTPED}),
              Values({16.2, 12.15, 0.5, 28.85}));
    EXPECT_DOUBLE_EQ(order.ALIQTOTPED, 28.85);
    EXPECT_EQ(order.ORIGALIPED + order.CHVIBPTPED, "PK1");

    rates.services.burden.tableKey.clear();
    rates.products[0].burden.isCompanysOwn = false;
    compute();
    EXPECT_EQ(order.ORIGALIPED + order.CHVIBPTPED, "I");
}

TEST_F(Calculation, ServicesAndTheirWithholdings) {
    Line& work = service(50);
    work.PEM_DIASCONPEM = 3;
    work.PEM_HORASERPEM = 2;
    work.PEM_QTDITEPEM = 1.5;
    work.PEM_ISCODBASIRF = work.PEM_ISCODBASINS = true;
    service(333.33).PEM_ISCODBASISS = true;
    rates.services = {.irrf = 1.5,
                      .inss = 11,
                      .iss = 2,
                      .customerWithholdsIrrf = true,
                      .leastGuide = 6.74,
                      .retainedDiscount = 5};
    compute();
    EXPECT_EQ(order.KTBPEDSERVICOS[0].PEM_CUSUNIPEM, 300);
    EXPECT_EQ(Values({order.VRETIRFPED, order.VRETINSPED, order.VRETISSPED, order.VALISSCPED,
                      order.campDESRETPED, order.campVALLIQPED}),
              Values({6.75, 49.5, 6.67, 15.67, 39.17, 681.24}));
    rates.services.leastGuide = 6.75;
    rates.services.issIsTruncated = true;
    compute();
    EXPECT_EQ(Values({order.VRETIRFPED, order.VRETISSPED}), Values({0, 6.66}));
    order.KTBPEDSERVICOS[0].PEM_QTDITEPEM = -0.1;  // a shift that was missed
    compute();
    EXPECT_EQ(Values({order.VALBASINSP, order.VRETINSPED}), Values({0, 0}));
}

TEST_F(Calculation, DiscountCodes) {
    for (const auto& [price, before, code] : QList<std::tuple<double, QString, QString>>{
             {110, "F", "S"}, {100, "S", "D"}, {99.99, "S", "F"}, {50, "A", "F"}}) {
        order.KTBPEDPRODUTOS.clear();
        rates.products.clear();
        product(price, 1, {.listPrice = 110, .maximumDiscount = 10});
        order.campCODDESPED = before;
        compute();
        EXPECT_EQ(discountCodeOf(order), code) << price;
    }
    // 10 and 11 less for each hundred.
    for (const auto& [discount, code] : {std::pair{20, "D"}, {22, "F"}}) {
        order.KTBPEDPRODUTOS.clear();
        rates.products.clear();
        Line& goods = product(110, 200, {.listPrice = 110, .maximumDiscount = 10});
        goods.PEM_UNIVALPEM = "C";
        goods.PEM_VALDCOMPEM = discount;
        compute();
        EXPECT_EQ(discountCodeOf(order), code) << discount;
    }
}

// 100 was agreed on, within the limit or approved; then the list went up from 105 to 200.
TEST_F(Calculation, AnAgreedPriceStaysWithinTheLimitWhenTheListRises) {
    const struct {
        double price, quantity;
        const char *saved, *code;
    } cases[] = {{100, 10, "D", "D"}, {100, 8, "S", "S"},  {100, 11, "D", "F"},
                 {99, 10, "D", "F"},  {200, 10, "D", "S"}, {100, 10, "F", "F"},
                 {100, 8, "A", "A"},  {195, 11, "A", "A"}, {99, 10, "A", "F"}};
    for (const auto& [price, quantity, saved, code] : cases) {
        order = {};
        rates.products.clear();
        product(100, 10, {.listPrice = 200, .maximumDiscount = 10});
        compute();
        order.campCODDESPED = saved;
        order.asLoaded = std::make_shared<StoredOrder>(order);
        order.KTBPEDPRODUTOS[0].PEM_CUSDIGPEM = price;
        order.KTBPEDPRODUTOS[0].PEM_QTDITEPEM = quantity;
        compute();
        EXPECT_EQ(discountCodeOf(order), code) << price << " x " << quantity;
    }
}

TEST_F(Calculation, CostOfAPurchase) {
    Line& bought = product(100, 10);
    bought.PEM_CUSUNIPEM = 100;
    bought.PEM_VALITEPEM = 1000;
    bought.PEM_VALFRETPEM = 50;
    bought.PEM_VALIPIPEM = 20;
    bought.PEM_VALICMPEM = 18;
    // The discount of another line is not this one's.
    product(1000).PEM_VALDESCPEM = order.campVALDESCPED = 100;
    order.campVALMATPED = 2000;
    EXPECT_EQ(purchaseCostOf(order, line(), {.deductsIcms = true}), 105.2);
    EXPECT_EQ(purchaseCostOf(order, line(), {.includesIpi = false}), 105);
    order.KTBPEDPRODUTOS[0].PEM_UNIVALPEM = "C";
    EXPECT_EQ(purchaseCostOf(order, line(), {.includesIpi = false}), 6);
}

TEST(DueDates, FollowTheKindOfTheTerms) {
    const struct {
        PaymentCondition terms;
        QDate base;
        const char* dates;
    } cases[] = {
        {{"D", 3, continuedDays({30, 60}, "D", 3)}, {2024, 1, 10}, "09/02 10/03 09/04"},
        {{"D", 0, {}}, {2024, 1, 10}, "10/01"},
        {{"S", 2, {0, 7}, {}, "6"}, {2024, 5, 8}, "10/05 17/05"},
        {{"S", 1, {}, {}, "2"}, {2024, 5, 6}, "06/05"},
        {{"Q", 1, {10}}, {2024, 5, 3}, "25/05"},
        {{"Q", 1, {10}}, {2024, 5, 20}, "10/06"},
        {{"Q", 1, {10, 25}}, {2024, 5, 3}, "10/06"},
        {{"Q", 1, {10, 25}}, {2024, 12, 20}, "25/01"},
        {{"Q", 1, {20, 5}}, {2024, 5, 3}, "20/05"},
        {{"Q", 1, {10, 31}}, {2024, 5, 20}, "30/06"},
        {{"M", 1, {10}}, {2024, 5, 3}, "10/06"},
        {{"F", 3, {31, 31, 31}}, {2024, 1, 15}, "31/01 01/02 31/03"},
        {{"F", 1, {}, {}, {}, "20/07/2024"}, {2024, 1, 15}, "20/07"},
    };
    for (const auto& c : cases) {
        QStringList dates;
        for (const QDate& date : CALCULA_VENCIMENTOS(c.terms, c.base, c.base))
            dates << date.toString("dd/MM");
        EXPECT_EQ(dates.join(' '), c.dates) << &c - cases;
    }
}

TEST_F(Calculation, GrossValuesOfTheInstalments) {
    service(100);
    spread({.TOTPARCTCP = 3});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALTOTPAR), Values({33.33, 33.33, 33.34}));
    spread({.TOTPARCTCP = 3, .KTBPERCONTCP = {30, 30}});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALTOTPAR), Values({30, 30, 40}));
    service(100).PEM_ISCRIPARSER = false;
    spread({.TOTPARCTCP = 2});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALTOTPAR), Values({50, 150}));
}

TEST_F(Calculation, WithholdingsOfTheInstalments) {
    Line& work = service(1000);
    work.PEM_ISCODBASIRF = work.PEM_ISCODBASPCC = true;
    rates.services = {.irrf = 1.5, .pis = 0.65, .cofins = 3, .csll = 1, .customerWithholdsIrrf = true};
    order.campCOMIVENPED = 5;
    spread({.TOTPARCTCP = 2});
    EXPECT_EQ(Values({order.VRETPISPED, order.VRETFINPED, order.VRETCSOPED}), Values({6.5, 30, 10}));
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALLIQPAR), Values({461.75, 476.75}));
    EXPECT_EQ(order.campVALCOMIPED, 50);

    // With 4000 billed in the month, the second 800 pass the limit.
    const QDate month(2024, 2, 1);
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 1600;
    spread({.TOTPARCTCP = 2}, {5000, {month, month}, {{month, {4000, 0}}}});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALBASCSO), Values({0, 5600}));
    EXPECT_EQ(order.campVALLIQPED, cents(1600 - 24 - 260.4));
    completeInstalments(order, {5000, {month, month}}, false);
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALLIQPAR), Values({776, 800}));

    // Exactly the limit is not beyond it, however its thirds are rounded.
    order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = 5000;
    spread({.TOTPARCTCP = 3}, {5000, {month, month, month}});
    EXPECT_EQ(order.VRETFINPED, 0);

    // The first instalment, of 50, can't bear the IRRF of 75.
    spread({.TOTPARCTCP = 2, .KTBPERCONTCP = {1, 99}});
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VALLIQPAR), Values({50, 4644.82}));
    EXPECT_EQ(ofInstalments(&TKTBFATURA::PAR_VRETIRFPAR), Values({0, 75}));

    // What comes to 10,00 or less is exempt, each payment by itself.
    for (const auto& [value, withheld] : {std::pair{430.2, 0.0}, {430.4, 20.02}}) {
        order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = value;
        spread({.TOTPARCTCP = 2});
        EXPECT_EQ(cents(order.VRETPISPED + order.VRETFINPED + order.VRETCSOPED), withheld) << value;
    }
    order.campMEIOPAGPED = "90";  // nothing is paid
    spread({.TOTPARCTCP = 2});
    EXPECT_EQ(order.campVALLIQPED, 0);
}

TEST_F(Calculation, AnInstalmentIsWorthItsTitleAndWhatIsWithheldFromIt) {
    Line& work = service(0);
    work.PEM_ISCODBASINS = work.PEM_ISCODBASISS = work.PEM_ISCODBASIRF = work.PEM_ISCODBASPCC = true;
    rates.services = {.irrf = 1.5,
                      .pis = 0.65,
                      .cofins = 3,
                      .csll = 1,
                      .inss = 11,
                      .iss = 2.5,
                      .customerWithholdsIrrf = true,
                      .retainedDiscount = 5};
    for (int value = 935; value < 940; ++value) {
        order.KTBPEDSERVICOS[0].PEM_CUSDIGPEM = value;
        spread({.TOTPARCTCP = 3});
        for (const TKTBFATURA& part : order.KTBFATURA)
            EXPECT_EQ(
                cents(part.PAR_VALLIQPAR + part.PAR_VRETINSPAR + part.PAR_VRETISSPAR + part.PAR_VRETIRFPAR +
                      part.PAR_VRETPISPAR + part.PAR_VRETFINPAR + part.PAR_VRETCSOPAR + part.PAR_DESRETPAR),
                part.PAR_VALTOTPAR)
                << value;
    }
}

class RandomOrders : public Calculation {
  protected:
    int upTo(int most) { return int(m_random() % unsigned(most + 1)); }
    bool oneIn(int times) { return upTo(times - 1) == 0; }
    double sometimes(int mostCents) { return oneIn(3) ? upTo(mostCents) / 100.0 : 0; }

    void makeOrder() {
        order = {};
        order.campREGITRIPED = oneIn(4) ? "1" : "3";
        order.campCODFISPED1 = oneIn(2) ? "5.102" : "6.102";
        order.campDESTMERPED = oneIn(2) ? "S" : "N";
        order.INSSUBTPED = oneIn(2) ? "1" : "";
        order.campDATAPED = order.campDBASFATPED = QDate(2016 + upTo(4), 5, 1);
        order.campVALFREPED = sometimes(50000);
        order.campVALSEGPED = sometimes(5000);
        order.campVALOUTPED = sometimes(5000);
        order.campCOMIVENPED = sometimes(1000);
        order.KIS_NFdeIMPORTACAO = oneIn(6);
        order.campVALPISIMPP = sometimes(9999);
        rates = {
            .isFreeZoneForIcms = oneIn(8),
            .customerIsNoTaxpayer = oneIn(2),
            .simplesCredit = 2.56,
            .services = {1.5, 0.65, 3, 1, 11, 2.5, true, 10, oneIn(2), sometimes(500), {.federal = 13.45}}};
        for (int count = 1 + upTo(12); count > 0; --count) {
            Line& line = product(upTo(9'999'999) / 10000.0, (1 + upTo(99'999)) / 1000.0,
                                 {.ipiRate = sometimes(2000),
                                  .freeZoneIcmsRate = 7,
                                  .icmsReduction = sometimes(6000),
                                  .allowsSimplesCredit = oneIn(2),
                                  .hasSubstitution = oneIn(2),
                                  .margin = sometimes(9000),
                                  .burden = {.state = 18, .federal = sometimes(3000)}});
            line.PEM_ALIQICMPEM_AliquotaPropria = oneIn(2) ? 12 : 18;
            line.PEM_AICMUFDPEM_AliquotaInterna = 17.5;
            line.PEM_PICMFCPPEM = 2;
            line.PEM_ALIPISCPEM = 1.65;
            line.PEM_VALDCOMPEM = sometimes(500);
            line.PEM_VDEVIPIPEM = sometimes(500);
            if (count > 1 && oneIn(6)) line.PEM_FLAGALT = fmEXCLUSAO;
        }
        for (int count = upTo(3); count > 0; --count) {
            Line& line = service(upTo(999'999) / 100.0);
            for (bool* option : {&line.PEM_ISCODBASINS, &line.PEM_ISCODBASIRF, &line.PEM_ISCODBASISS,
                                 &line.PEM_ISCODBASPCC, &line.PEM_ISCRIPARSER})
                *option = oneIn(2);
        }
    }

    // In whole cents, as the tables hold them.
    static qint64 sum(const Values& values) {
        qint64 total = 0;
        for (const double value : values) total += qRound64(cents(value) * 100);
        return total;
    }

  private:
    std::mt19937 m_random{14};
};

TEST_F(RandomOrders, AddUpToTheCent) {
    const std::pair<double Line::*, double StoredOrder::*> ofItems[] = {
        {&Line::PEM_VALITEPEM, &StoredOrder::campVALMATPED},
        {&Line::PEM_VALFRETPEM, &StoredOrder::campVALFREPED},
        {&Line::PEM_VALSEGUPEM, &StoredOrder::campVALSEGPED},
        {&Line::PEM_VALOUTRPEM, &StoredOrder::campVALOUTPED},
        {&Line::PEM_VALDESCPEM, &StoredOrder::campVALDESCPED},
        {&Line::PEM_INCICMPEM, &StoredOrder::campINCICMPED},
        {&Line::PEM_VALICMPEM, &StoredOrder::campVALICMPED},
        {&Line::PEM_VALSTRPEM, &StoredOrder::campVALSTRPED},
        {&Line::PEM_VALIPIPEM, &StoredOrder::VALIPIPED},
        {&Line::PEM_VALPISCPEM, &StoredOrder::VALPISCPED},
        {&Line::PEM_VICMUFDPEM, &StoredOrder::campVICMUFDPED},
        {&Line::PEM_VICMFCPPEM, &StoredOrder::campVICMFCPPED},
        {&Line::PEM_VALCREICMM, &StoredOrder::campVALCREICMP}};
    const std::pair<double TKTBFATURA::*, double StoredOrder::*> ofParts[] = {
        {&TKTBFATURA::PAR_VALLIQPAR, &StoredOrder::campVALLIQPED},
        {&TKTBFATURA::PAR_DESRETPAR, &StoredOrder::campDESRETPED},
        {&TKTBFATURA::PAR_VRETISSPAR, &StoredOrder::VRETISSPED},
        {&TKTBFATURA::PAR_VRETINSPAR, &StoredOrder::VRETINSPED},
        {&TKTBFATURA::PAR_VRETIRFPAR, &StoredOrder::VRETIRFPED},
        {&TKTBFATURA::PAR_VRETCSOPAR, &StoredOrder::VRETCSOPED},
        {&TKTBFATURA::PAR_VALCOMIPAR, &StoredOrder::campVALCOMIPED}};

    for (int round = 0; round < 500 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        makeOrder();
        spread({.TOTPARCTCP = 1 + upTo(23)});
        for (const auto& [item, total] : ofItems) EXPECT_EQ(sum(ofLines(item)) / 100.0, order.*total);
        for (const auto& [part, total] : ofParts) EXPECT_EQ(sum(ofInstalments(part)) / 100.0, order.*total);
        EXPECT_EQ(sum(ofLines(&Line::PEM_VALCONTPEM) << order.campVALSERPED) / 100.0, order.campVALCONTPED);
        EXPECT_EQ(sum(ofInstalments(&TKTBFATURA::PAR_VALTOTPAR)),
                  sum({order.campVALMATPED, order.campVALSERPED}));
        // What the customer pays and what he withholds is the whole note.
        if (order.KIS_NFdeIMPORTACAO) continue;
        EXPECT_EQ(
            sum({order.campVALLIQPED, order.VRETIRFPED, order.VRETINSPED, order.VRETISSPED, order.VRETPISPED,
                 order.VRETFINPED, order.VRETCSOPED, order.campDESRETPED, order.VDEVIPIPED}),
            sum({order.campVALCONTPED}));
    }
}

}  // namespace
