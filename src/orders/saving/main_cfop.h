// The main CFOP of an order or a quote, and those that some of its products have of their own.
//
// Each product notes how its CFOP was last typed, or proposed: its own one, or that it went with the main
// one, that main one, and for whom (TypedCfop). Whatever it has for the next customer, or beside another main
// CFOP, is made of that note in one step, and never of what it had in between. So a wrong customer leaves no
// trace, and whoever gets another one's order has it as if it had been typed for him. It is noted anew when
// somebody types
// - the product's CFOP;
// - another main CFOP, for the products that go with it. One of gifts, loans and the like only stands beside
//   the note, for it doesn't tell what the goods are, and neither does one that they would have had anyway.
//
// A code is taken apart, and put together anew (see cfop_parts.h). Three things make it: what the goods are;
// the operation, which is the main one unless another one was typed or quoted; and the customer: his place,
// whether he is a taxpayer, and how he buys by his register: with substitution, or exempt (see sold_goods.h).
// A product
// - is sold, or comes back, as what it is: beside 1.411 a tool of 5.102 has 1.202, and beside 5.116 oil that
//   was bought has 5.117, as far as the office uses that;
// - goes along with the others when they aren't sold any more;
// - keeps an operation of its own: a gift of 5.910 has 6.910 in another state, and what was lent under 5.908
//   comes back under 1.909;
// - keeps its variant where that is registered: beside 6.108 a book has "6.108LIVRO". So it does where the
//   office has that letter for most goods, and the customer's own code has none. Any other letter of his own,
//   as that of a public body, is for him alone.
// What isn't registered stays as it was.
#pragma once

#include "orders/record/order.h"
#include "orders/saving/proposals.h"

// By which an order is billed: the main one, or where nothing is charged under that, as for gifts,
// remittances and what was billed in advance, the one of what is sold or bought beside it, or comes back from
// a sale.
QString billedCfop(const StoredOrder& order);
// Whether anybody is to pay for it. As long as nobody has said what kind of sale it is, it is one.
bool isSold(const StoredOrder& order);

// The document's, unless none of its products has it: then that of one that is sold, if there is any, that
// went with the main one, and that neither has a letter nor was withheld earlier.
QString mainCfopOfItems(const QString& main, const TKTBPEMSERePRO& products);

// A main CFOP that is typed for that customer now. A stored document has noted whether it was proposed.
TypedCfop typedFor(const QString& customerCode, const QString& main, const QString& origins = {});
// Earlier versions haven't noted it in the products. His register may have changed since.
TypedCfop typedWhenStored(const QString& customerCode, const QString& main, const QString& origins,
                          const QString& state, const QString& wasTaxpayer);
// Who types the main one for a product means that, whatever it will be. A letter tells what the goods are,
// and stays.
bool meansMainCfop(const QString& typed, const QString& main);
// Products without a note have just been typed or proposed for the document's customer, or by an earlier
// version.
void noteTypedCfops(TKTBPEMSERePRO& products, const TypedCfop& document);
// Whoever types a main CFOP for a product that goes with it says what the goods are. Not so if it is for
// gifts or loans, nor if the product would have that one anyway. For the current customer.
void noteMainCfop(TTKTBPEMSERePRO& line, const TypedCfop& main);
// How the main one was typed that the products have: another customer may have had it first.
TypedCfop typedMain(const TypedCfop& document, const TKTBPEMSERePRO& products);

// What that is for the current customer.
QString mainCfopFor(const TypedCfop& typed);
// Who comes back to the proposed one has typed it, too, unless a quote has brought another one since.
bool isAsTyped(const QString& customer, const QString& main, const TypedCfop& typed);

// A document whose main CFOP isn't `former` any more, or whose customer is another one, or has changed.
struct ChangedMain {
    QString main, former;
    TypedCfop formerTyped;           // how that was typed; without a main one if no product went with it
    std::optional<TypedCfop> typed;  // the next one, where somebody has typed it since
};
// `typed` tells how the main one was typed, unless it was proposed.
ChangedMain changedMain(const QString& customer, const QString& main, const std::optional<TypedCfop>& typed,
                        const QString& formerCustomer, const QString& former,
                        const TKTBPEMSERePRO& formerProducts);
void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change);

// A usual sale whose code depends on who buys. That of work on his own goods, or of a sale from a van,
// doesn't.
bool isSaleOfBuyer(const QString& cfop);

// The current customer's own one holds for him as long as nobody types another one, also where he had none
// when the document was stored.
bool isOfRegister(const QString& origins);
// Of goods that were under substitution for the customer, and aren't any more. What had the next one beside
// the main one tells nothing about the others then.
bool withholdsNoMore(const QString& main, const QString& next);
// Goods without a margin in the customer's state make him buy under another code than his own, under which
// the ICMS is withheld. Who adds goods that have one may not think of that.
QString warningOfMissingSubstitution(const StoredOrder& order);
// Names products that follow the customer or the main CFOP to a code that may be wrong here, as their former
// one doesn't tell whether an earlier seller has withheld their ICMS. A new order is asked once.
QString warningOfGoodsComingHome(TmanFATURPED& order);
// Names products whose typed code is for special goods, and that owe less under the one that they have for
// this customer, or beside this main CFOP. `opened` is the order before anything was typed now.
QString remarkOnTypedCfops(const StoredOrder& order, const StoredOrder& opened);
// What is sold, or the work, goes back along with the customer's own goods under the main CFOP of these.
QString warningOfSoldGoodsGoingBack(const StoredOrder& order);

// Main CFOP and products of a stored document, which has noted its customer's state and kindOfTaxpayer(),
// as his register and the margins are today. Returns what is sold without substitution now.
QStringList followRegisters(QString& main, const QString& origins, TKTBPEMSERePRO& products,
                            const QString& customerCode, const QString& state, const QString& wasTaxpayer);
// And tells the user.
void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer);
QString remarkOnMissingMargins(const QStringList& changes);
