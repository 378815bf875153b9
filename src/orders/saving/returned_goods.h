// Goods that come back to the company, or that it sends back to their seller. Where it has the note with
// which they went the other way, they have its prices (orders/saving/proposed_product.h) and taxes, whatever
// the registers say by now.
#pragma once

#include <optional>

#include "orders/record/order.h"

struct OrderRates;
struct ReferencedNote;

// Of a stored return whose note was typed wrong: those of another sale don't stay.
void renewRatesOfReturn(TmanFATURPED& order);
// Of a return that is opened or copied: the books may have got another price for its purchase. A typed one
// stays.
void takeCorrectedPurchase(TmanFATURPED& order);
// What was imported of a product, and on which sheet (FCI), goes with the origin under which it was sold.
void takeImportedPart(const ReferencedNote& note, TTKTBPEMSERePRO& line);
// First the tax situations and rates of a line, which has those of its CFOP and of today; then the rates by
// which the order is computed.
void takeTaxesOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note, TTKTBPEMSERePRO& line);
void takeTaxesOfReturnedNote(TmanFATURPED& order, const ReferencedNote& note, OrderRates& rates);

// What speaks against the note, for the current customer.
QString warningOfReturnedNote(const TmanFATURPED& order, const ReferencedNote& note);
// More comes back than the note has, mostly because somebody has typed the return before. The authority takes
// that.
QString warningOfExcess(const TmanFATURPED& order, const ReferencedNote& note);
// Only a part comes back, with all of the freight, as in a copy of the sale. Told once.
QString warningOfWholeExpenses(const TmanFATURPED& order, const ReferencedNote& note);
// Nobody has typed the price, and neither orders nor books have that of the note: it is from the company's
// former program, say, or has the goods in another unit.
QString warningOfProposedPrices(const TmanFATURPED& order, const std::optional<ReferencedNote>& note);
// What was lent beside a sale comes back as if it had been sold: in the stock the customer would keep it.
QString warningOfLentGoods(const TmanFATURPED& order, const ReferencedNote& note);
// What goes back to its seller, as computed, lacks an IPI or a substitution that he charged beside the price:
// under the situations of who sells the goods on, neither has a place by itself.
QString warningOfMissingTaxes(const TmanFATURPED& order, const ReferencedNote& note);
