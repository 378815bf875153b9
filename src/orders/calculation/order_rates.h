// All that the computations of an order need from the registers, read once and handed to them.
#pragma once

#include "orders/record/order.h"
#include "products/catalogue/prices.h"

// Rates of the approximate tax burden, percent, and where they come from.
struct BurdenRates {
    double state = 0, federal = 0, municipal = 0;
    bool isCompanysOwn = false;
    QString tableKey = {};
};

// Of one product line, for its CFOP, its tax situations and the customer's state. Reductions of goods that
// come back are below zero where a larger base was typed for their sale.
struct ProductRates {
    double listPrice = 0, maximumDiscount = 0;  // the price for the line's own units

    bool isCfopKnown = true;
    bool countsAsBilling = true;
    bool wasBilledBefore = false;      // and is delivered now
    bool bearsNoIcmsAnywhere = false;  // goods that are lent, say, or to be exported
    bool expensesEnterIpiBase = true;
    bool icmsEntersItsOwnBase = true;  // of imports

    double ipiRate = 0, ipiReduction = 0;
    QString ipiTaxation = "Tributado";  // or "Isento", "Outras"...

    double icmsRate = 0;          // for a line that has none of its own
    double freeZoneIcmsRate = 0;  // of the discount
    bool hadIcmsRelief = false;   // of goods that come back: has the discount, whatever the situation is
    // Of goods that come back, whatever their customer is by now.
    bool wasForResale = false;    // their IPI was no part of the base
    bool hadIpi = false;          // which the company may not owe any more
    bool sharedNoIcms = false;    // with his state; nor is any of what is bought
    double paid = 0;              // for all of them, when all come back
    double returnedIpi = 0;       // as it is stated for the line, in place of an IPI of its own
    double icmsReduction = 0;     // 0 unless the line's situation has one
    double fcpRate = 0;           // of the destination, for a line that has none of its own
    QString icmsTaxation = "Tributado";
    bool allowsSimplesCredit = false;

    bool hasSubstitution = false;
    double margin = 0;
    QString marginKind = "P";  // "P" percent, "V" a fixed base for each unit
    // Of goods that come back, for each unit: what was withheld when they were sold.
    double withheldBase = 0, withheld = 0;
    double expenses = 0;  // their share of freight, insurance and others

    BurdenRates burden = {};
};

struct ServiceRates {
    // Withholdings, percent; 0 where the customer or the company is exempt.
    double irrf = 0, pis = 0, cofins = 0, csll = 0, inss = 0, iss = 0;
    bool customerWithholdsIrrf = false;
    double leastGuide = 0;  // no guide pays less, so neither IRRF nor INSS of less is withheld
    bool issIsTruncated = false;
    double retainedDiscount = 0;
    BurdenRates burden = {};
    bool customerWithholdsIss = true;
    bool owesIss = true;
};

struct OrderRates {
    bool isFreeZoneForIpi = false, isFreeZoneForIcms = false;
    bool customerIsNoTaxpayer = false;
    bool mainCfopCountsAsBilling = false;
    double simplesCredit = 0;
    double expensesBilledBefore = 0;
    QList<ProductRates> products = {};  // one for each product line, removed ones too
    ServiceRates services = {};
};

// Leaves the customers on the order's. List prices only judge the discount, and may need a quotation from the
// user.
enum class ListPrices { Read, LeaveOut };
OrderRates ratesOf(const TmanFATURPED& order, ListPrices prices = ListPrices::Read);

// Of the credit that a company in the Simples Nacional gives the current customer: another one each month.
// Lines tell whether they allow it; for the difference of a price, the main CFOP does.
double simplesCreditRate(const StoredOrder& order);

// That of the last service that has one: it may have an activity and an ISS rate of its own.
QString billingServiceOf(const StoredOrder& order);

struct IcmsRates {
    double own = 0;
    double vtALIQUOTA_INTERNAdoDESTINO = 0, vtALIQUTAdoFCP = 0;
};
// Of a fiscal classification, for a recipient: his state, his registration and his flag as a taxpayer.
IcmsRates IDENTIFICA_ALIQUOTASdoICMS(const QString& state, const QString& registration,
                                     const QString& classification, const QString& taxpayer);
// Whether the order buys in another state, gets gifts or others' goods from there, or sends back what it has
// bought: that has the rate at which it comes, and owes that state nothing, whoever sends it.
bool isPurchaseElsewhere(const QString& mainCfop);
// Of a product in that order of the current customer. Imported goods go to other states at a rate of their
// own, which the table can't have where national ones share their classification.
IcmsRates icmsRatesFor(const StoredOrder& order, const TTKTBPEMSERePRO& line);

// What is proposed for the current product: the customer's price, or what it has cost last.
SalePrice proposedPrice(const QString& customer);
// What the current product costs in lists, for the units of the line's price. A product that has prices in tables
// only has the lowest of them where none was chosen.
double listPriceOf(const TTKTBPEMSERePRO& line, const QString& customer,
                   const DocumentCurrency& currency = {}, Quotations quotations = Quotations::OfTheDay);
// Of the current product, percent.
double APURA_PERC_DESCONTO_MAXIMO();
// Only companies in the country withhold taxes, and the federal ones not from the Simples. Of the current customer.
bool withholdsTaxes();
bool withholdsFederalTaxes();
// Rentals and exports owe none, nor what the register calls exempt, immune or suspended. For the current customer.
bool owesIss(const StoredOrder& order);
// Whether the current customer withholds the ISS of a service rendered in that municipality.
bool APURA_FLAGdaRETENCAOdoISS(const QString& municipality);
// Whether a line with that own rate owes ICMS to the state of the current customer.
bool VERIFICAseOPERACAO_INTERESTADUAL(const TmanFATURPED& order, double ownRate);

// From the products' register, unless the weights are to stay.
void CALCULA_PESO_LIQUIDO_BRUTO(TmanFATURPED& order);
