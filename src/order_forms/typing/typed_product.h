// A product item while it is typed, without its window: what is proposed for it, what must be right, and how
// it enters the order.
#pragma once

#include "orders/saving/referenced_note.h"
#include "products/catalogue/prices.h"

// Values that the user may type in place of the computed ones.
struct TypedTax {
    double base = 0, rate = 0, value = 0;
    double ownIcms = 0;  // of the substitute
    bool operator==(const TypedTax&) const = default;
};

struct TypedProduct {
    TTKTBPEMSERePRO line;
    TypedTax icms, substitution, pis, cofins, ipi;
    bool isInOrder = false;
    bool hasCustomersPrice = false;  // from his own table: in a new item it is fixed
    TTKTBPEMSERePRO returned = {};   // the same product in the note that is returned, if that is known
    bool operator==(const TypedProduct&) const = default;
};

// Of a return, and of all else that comes in, such as goods from a demonstration: they are worth what they
// left or were bought for, and not what the customer would pay today.
bool hasPricesOfAnotherNote(const TmanFATURPED& order);
// Goods that the company buys with a note of its own, as from a collector or abroad, sends back to their
// seller, moves to a branch, has lost, or makes a kit of.
bool hasPricesOfPurchase(const TmanFATURPED& order);
// Of the current product, for its price unit. The first of these that is known:
// - what it cost in the returned note, less discounts
// - what was paid for it last, where it goes back to its seller, was lost, or is bought from or moved to one
//   who has no price of his own; where it is put into a kit or taken out of one, its average cost
// - the one in the price table that was chosen for it
// - what was quoted, the customer's own, or the list price
SalePrice proposedPriceOfItem(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned,
                              const QString& priceTable);

// The current product as a new line of the order, but for its price.
TTKTBPEMSERePRO proposedProduct(const TmanFATURPED& order);
// For the product on which their table stands: the order's line of it, or what is proposed for a new one.
TypedProduct productToType(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned);

// Whatever is neither as it was shown first nor as it is proposed was typed.
void noteTypedValues(const TmanFATURPED& order, const TypedProduct& shown, TTKTBPEMSERePRO& line);

struct ItemFault {
    QString text = {};            // empty: there is none
    const void* value = nullptr;  // of the item, where it can be put right
};
ItemFault DIGPRODUTO_MANUT_KMENS(const TmanFATURPED& order, const TypedProduct& item);

TTKTBPEMSERePRO& storeProduct(TmanFATURPED& order, const TypedProduct& item);
