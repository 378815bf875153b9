// The main CFOP of an order or a quote, and those that some of its products have of their own.
//
// A product's code is taken apart, and put together anew (see cfop_parts.h). Three things make it: what the
// goods are, which the product notes where its code doesn't tell it; the operation, which is the main one
// unless another one was typed or quoted; and the customer: his place, whether he is a taxpayer, and how he
// buys by his register: with substitution, or exempt. One rule says what goods are for a customer: it makes
// the next code, and tells what somebody meant by the former one. So who gets another one's order has it as
// if it had been typed for him, and the main CFOP, too, is made of what somebody has typed there. A product
// - is sold, or comes back, as what it is: beside 1.411 a tool of 5.102 has 1.202, and beside 5.116 oil that
//   was bought has 5.117, as far as the office uses that;
// - goes along with the others when they aren't sold any more, and is sold as before with them again;
// - keeps an operation of its own: a gift of 5.910 has 6.910 in another state, and what was lent under 5.908
//   comes back under 1.909;
// - keeps its variant where that is registered: beside 6.108 a book has "6.108LIVRO". Else a longer one is
//   forgotten, and a single letter noted for the next operation that has it, until somebody types another
//   CFOP.
// What isn't registered stays as it was.
//
// For goods bought with substitution, 5.405, the ICMS was paid. A consumer elsewhere owes it once more, and
// has 6.108 as for any others, which he gives back under 2.202. Products note that they were under 5.405 as
// the main one, too. Nothing is withheld of what he buys, nor where his state has no margin for it.
#pragma once

#include "orders/record/order.h"
#include "orders/saving/proposals.h"

// By which an order is billed: the main one, or where nothing is charged under that, as for gifts,
// remittances and what was billed in advance, the one of what is sold beside it, or comes back from a sale.
QString billedCfop(const StoredOrder& order);
// Whether anybody is to pay for it. As long as nobody has said what kind of sale it is, it is one.
bool isSold(const StoredOrder& order);

// The document's, unless none of its products has it: then that of one that is sold, if there is any.
QString mainCfopOfItems(const QString& main, const TKTBPEMSERePRO& products);
// After they have followed it: that of what was under the former one.
QString nextMainCfop(const QString& main, const TKTBPEMSERePRO& products, const QString& former,
                     const TKTBPEMSERePRO& formerProducts);

// Of the main CFOP for that customer. Only a stored document has noted where it came from.
TypedCfop typedFor(const QString& customerCode, const QString& main, const QString& origins = {});
// Whatever was typed, proposed or stored by an earlier version without that note is for the document's customer.
void noteTypedCfops(TKTBPEMSERePRO& products, const TypedCfop& document);
// How the main one was typed that the products have.
TypedCfop typedMain(const TypedCfop& document, const TKTBPEMSERePRO& products);

// The main CFOP for the current customer.
QString mainCfopFor(const TypedCfop& typed);

// A document whose main CFOP isn't `former` any more, or whose customer is another one, or has changed.
struct ChangedMain {
    QString main, former;
    TypedCfop formerTyped;           // how that was typed; without a main one if no product went with it
    std::optional<TypedCfop> typed;  // the next one, where somebody has typed it since
};
// `typed` says how the main one was typed that isn't proposed.
ChangedMain changedMain(const QString& customer, const QString& main, const std::optional<TypedCfop>& typed,
                        const QString& formerCustomer, const QString& former,
                        const TKTBPEMSERePRO& formerProducts);
void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change);

// A usual sale whose code depends on who buys. That of work on his own goods, or of a sale from a van, doesn't.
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
// What was sold to another state tells nothing of an earlier seller, who may have withheld the ICMS for home.
QString warningOfGoodsComingHome(const TmanFATURPED& order);

// Main CFOP and products of a stored document, which has noted its customer's state and kindOfTaxpayer(),
// as his register and the margins are today. Returns what is sold without substitution now.
QStringList followRegisters(QString& main, const QString& origins, TKTBPEMSERePRO& products,
                            const QString& customerCode, const QString& state, const QString& wasTaxpayer);
// And tells the user.
void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer);
