// What is proposed for a product of an order, whether somebody types it, a file brings it or a quote is
// billed.
#pragma once

#include "orders/saving/referenced_note.h"
#include "products/catalogue/prices.h"

// Of a return, and of all else that comes in, such as goods from a demonstration: they are worth what they
// left or were bought for, and not what the customer would pay today.
bool hasPricesOfAnotherNote(const TmanFATURPED& order);
// Goods that the company buys with a note of its own, as from a collector or abroad, sends back to their
// seller, moves to a branch or has back from there, has lost, or makes a kit of.
bool hasPricesOfPurchase(const TmanFATURPED& order);
// Of the current product, for its price unit. The first of these that is known:
// - what it cost in the returned note, less discounts
// - what was paid for it last, where it goes back to its seller, was lost, or is bought from or moved to one
//   who has no price of his own; where it is put into a kit or taken out of one, its average cost
// - the one in the price table that was chosen for it
// - what was quoted, the customer's own, or the list price
SalePrice proposedPriceOfItem(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned,
                              const QString& priceTable);

// The current product as a new line of the order, but for its price and what follows from its CFOP. Where the
// order takes a sale back, the note of that tells the CFOP, and not the quote.
TTKTBPEMSERePRO proposedProduct(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned);
// What the company has sold goes back where it was taken from, but not to a van, a fair or a customer. What
// a branch has sold stays where it is brought.
QString depositFor(const TmanFATURPED& order, const TTKTBPEMSERePRO& line,
                   const std::optional<ReferencedNote>& returned);
// That: codes, taxes, its deposit, and whether it moves stock. Its CFOP is known by now.
void completeProduct(const TmanFATURPED& order, TTKTBPEMSERePRO& line);
// The current product comes back from a sale, or goes back to its seller, under the return of the CFOP that
// it had there, as far as the office uses that. Empty where that is the main one.
QString cfopOfReturn(const QString& main, const std::optional<ReferencedNote>& returned);
