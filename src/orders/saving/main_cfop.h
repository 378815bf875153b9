// The main CFOP of an order or a quote, and those that some of its products have of their own.
//
// A product's code is taken apart, and put together anew (see cfop_parts.h). Three things make it: what the
// goods are, which the product notes where its code doesn't tell it; the operation, which is the main one
// unless another one was typed or quoted; and the customer: his place, whether he is a taxpayer, and whether
// the company withholds the ICMS for his state. One rule says what goods are for a customer: it makes the next code,
// and tells what somebody meant by the former one. So a product
// - is sold, or comes back, as what it is: beside 1.411 a tool of 5.102 has 1.202, and beside 5.116 oil that
//   was bought has 5.117, as far as the office uses that;
// - goes along with the others when they aren't sold any more, and is sold as before with them again;
// - keeps an operation of its own: a gift of 5.910 has 6.910 in another state, and what was lent under 5.908
//   comes back under 1.909;
// - keeps its variant where that is registered: beside 6.108 a book has "6.108LIVRO". Else a longer one is
//   forgotten, and a single letter noted for the next operation that has it, until somebody types another CFOP.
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

// The main CFOP, if any of the products is under it, before it becomes the next one. Empty where each has one of its
// own, as when it is only typed right after them: then nothing goes with the others. Those that were under it may have
// been deleted since: what is left goes with it, unless something has the next one already. What was sold beside it is
// sold to another customer as he buys it, whatever the others have.
QString followedCfop(const QString& main, const QString& next, const TKTBPEMSERePRO& products,
                     bool isForAnother);
// A document whose main CFOP is no longer `former`, or whose customer is another one, or has changed. Earlier
// versions haven't noted the state of the former one.
struct ChangedMain {
    QString customerCode, main, former, formerState;
    bool isForAnother;
};
// Before the products follow another customer or his register: of those under the former main CFOP some may
// have no margin in his state, or were added to goods that are under substitution at home only. They note
// what they are, and are sold beside the others without substitution. So do taxed goods beside exempt ones.
void tellApartUnderMain(TKTBPEMSERePRO& products, const ChangedMain& change);
void followMainCfop(TTKTBPEMSERePRO& line, const ChangedMain& change);

// The main CFOP as it was before that, if somebody has typed it.
QString typedOperation(const QString& main, const QString& origins, const TKTBPEMSERePRO& products);

// The main CFOP of a document that another one buys now, or who has moved or is a taxpayer no more. The
// customers stand on him. What nobody has typed is proposed anew, and what was typed stays the same kind of
// operation.
QString mainCfopForAnother(const QString& cfop, const QString& origins, const QString& wasTaxpayer);

// Who typed a sale without substitution of goods that have no margin with the former customer hasn't said
// that nothing is withheld of them for the current one. If his own CFOP withholds, and any has a margin, it
// is that.
QString mainCfopWithMargin(const QString& cfop, const QString& former, const QString& formerState,
                           const TKTBPEMSERePRO& products);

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
// But what was sold stays a sale, and nothing else becomes one. Who has typed that code for one of the
// products knows that the others are sold under the main one. And without a margin nothing is withheld.
QString mainCfopOfRegister(const QString& cfop, const QString& origins, const TKTBPEMSERePRO& products);

// Main CFOP and products of a stored document, which has noted its customer's state and kindOfTaxpayer().
// What has no margin there any more is sold without substitution, and the user is told.
void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer);
