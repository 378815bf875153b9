// A product item while it is typed, without its window: what is proposed for it, what must be right, and how
// it enters the order.
#pragma once

#include "orders/saving/referenced_note.h"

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

// Goods come back, or go back to their maker, also when they are no longer sold. Customers also pay for what
// they have sold of a consignment, and get what they have paid before or had stored. All of that has its
// price already.
bool followsAnotherNote(const QString& mainCfop);
// And what has expired or was recalled is written off.
bool isForEndedGoods(const QString& mainCfop);
// What waits in the order already can be lowered to the last pieces that are left.
bool mayHaveEnded(const TmanFATURPED& order, const QString& code);
bool seekProductToType(const TmanFATURPED& order, const QString& code, TmsgOPCAO option);

// For the product on which their table stands: the order's line of it, or what is proposed for a new one.
TypedProduct productToType(const TmanFATURPED& order, const std::optional<ReferencedNote>& returned);

// Taxes that were typed under the item's former CFOP go with that, where they go with the order's, too.
void dropPaidTaxes(const TmanFATURPED& order, const TypedProduct& shown, TypedProduct& item);

// Whatever is neither as it was shown first nor as it is proposed was typed.
void noteTypedValues(const TmanFATURPED& order, const TypedProduct& shown, TTKTBPEMSERePRO& line);

struct ItemFault {
    QString text = {};            // empty: there is none
    const void* value = nullptr;  // of the item, where it can be put right
};
ItemFault DIGPRODUTO_MANUT_KMENS(const TmanFATURPED& order, const TypedProduct& item);

TTKTBPEMSERePRO& storeProduct(TmanFATURPED& order, const TypedProduct& item);

// Once all items are typed: their taxes are for the order as it is, and follow a freight that is typed later.
void noteAmountsOfTypedTaxes(TmanFATURPED& order);
