// What must be right before an order is saved. Each check answers with the text for the user, the tab of the
// faulty field in front of it, or with nothing.
#pragma once

#include "orders/record/order.h"
#include "orders/saving/order_fault.h"
#include "orders/saving/referenced_note.h"

// Whether the authority will see it. What it contains is known.
bool becomesNfe(const TmanFATURPED& order);

// For the current customer.
QString faultOfDestination(const TmanFATURPED& order);

// Everything but the items. Leaves the customers on the order's.
OrderFault checkHeader(const TmanFATURPED& order, TfmINCALT mode);

// Bank collection and automatic debit need one. Without a tab.
QString faultOfCurrentAccount(const TmanFATURPED& order);

// Books and other goods without ICMS have the rate of their classification all the same, until they are computed.
bool bearsIcms(const TTKTBPEMSERePRO& line);
// Imported goods go to other states at 4 % at the most.
bool isAboveImportedRate(const TTKTBPEMSERePRO& line);

// The first tax that was typed for a line although its note, by the line's situation codes, has no place for it:
// the totals would differ from the items. Without a reason: there is none.
struct MisplacedTax {
    bool TTKTBPEMSERePRO::*isTyped = nullptr;
    QString reason = {};
};
MisplacedTax misplacedTax(const TTKTBPEMSERePRO& line);

// For a line of the current product and customer: tax situations that don't suit its CFOP, or ask for a rate
// that nobody has registered. The note would go out without the tax. Merchants owe no IPI: their quotes and
// files are right without a code for it, or with one of "Outras" that has no rate. `returned` is the product
// in the note that is returned: goods come back with its taxes, and need no rates of today.
enum class TaxesOf { TypedProduct, SavedOrder };
QString faultOfTaxSituations(const TmanFATURPED& order, const TTKTBPEMSERePRO& line,
                             const TTKTBPEMSERePRO& returned, TaxesOf taxes);
// The same for what the product's classification must tell: its NCM, reduction and margin.
QString faultOfClassification(const TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO& returned);
// Both, for an order that is saved. The note of a company of the Simples has none of these taxes.
QString faultOfTaxes(const TmanFATURPED& order, const TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO& returned);
// Of a line with substitution: nothing tells how much that is.
bool lacksMargin(const TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO& returned);
// What was free by its discount comes back for nothing.
bool lacksPrice(const TTKTBPEMSERePRO& line, const TTKTBPEMSERePRO& returned);

// Of a line's deposit, by its CFOP, on which their table stands: goods don't go where they are.
QString faultOfCounterpart(const QString& deposit);
// Nothing while they don't move.
QString faultOfCounterpart(const TTKTBPEMSERePRO& line);

// Of a copy: whether its products may go into a new document, as those that are typed must. Tells why not, or asks.
bool areReleasedForBilling(const TKTBPEMSERePRO& products);

// Completes the product lines from the order and the registers, too.
struct ProductCheck {
    QString fault, warning;
    std::optional<ReferencedNote> returned = {};  // whose taxes the lines have got
};
ProductCheck checkProducts(TmanFATURPED& order);
// Reliefs of the IPI name their legal ground, which the CFOP knows.
QString ipiFramingOf(const TTKTBPEMSERePRO& line);

// Of the computed order: before its instalments, and with them.
QString checkBasesOfProducts(const TmanFATURPED& order);
QString checkTotals(const TmanFATURPED& order);
// Of products that have the unit in which they were priced: the office may have found out since that one is
// sold by the piece, and not by the box.
QString warningOfOtherUnits(const TKTBPEMSERePRO& products);
// The customer may pay more than the state has listed as the consumers' price. Told once.
QString warningOfListedPrices(const TmanFATURPED& order);
// Typed for a customer of another state, where the next one may owe it, too: cattle are taxed by a list of
// their own. Or before a wrong CFOP. Told once.
QString warningOfForgottenTaxes(TmanFATURPED& order);

// What quotes must meet too; these answer without a tab.
// The customer's: its number and the product's item in it, or none. That of the document will do for an item.
QString faultOfPurchaseOrder(const TTKTBPEMSERePRO& product, const QString& ofDocument = {});
QString faultOfDestination(const QString& destination);  // for the current customer
// Of an export. `fields` are those of the place, its state and the day.
OrderFault faultOfShipment(const QString& place, const QString& state, const QDate& day,
                           const std::array<const char*, 3>& fields);
