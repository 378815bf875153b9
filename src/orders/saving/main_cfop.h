// The main CFOP of an order or a quote, and those that some of its products have of their own.
//
// A code tells the kind of operation, where the goods go, and whether a consumer there buys them: 5.102,
// 6.102 and 6.108 are the same sale, and "5.102LIVRO" is a variant of it. When the customer or the main CFOP
// changes, a product
// - has the main one, unless another one was typed or quoted for it;
// - follows with its variant of the main one: beside 6.108 a book has "6.108LIVRO";
// - goes along with the others when they aren't sold any more, and is sold as before with them again;
// - goes along with 6.403, under which the company withholds the ICMS, if its customer's state has a margin for it,
//   and it has no 6.404 that was typed for him;
// - otherwise stays the same kind of operation, and goes where the main one goes: a gift of 5.910 has 6.910.
//   What was sold comes back with the others: beside 1.411 a tool of 5.102 has 1.202, and so has a book of
//   "5.102LIVRO", unless there is a "1.202LIVRO". What was lent under 5.908 has 1.909 there.
// What isn't registered stays as it was.
//
// For goods bought with substitution, 5.405, the ICMS was paid. A consumer elsewhere owes it once more, and
// has 6.108 as for any others. So products note that they were under 5.405, for the next customer.
#pragma once

#include "orders/record/order.h"

// By which an order is billed: the main one, or where nothing is charged under that, as for gifts,
// remittances and what was billed in advance, the one of what is sold beside it, or comes back from a sale.
QString billedCfop(const StoredOrder& order);

// The main CFOP, if any of the products is under it, before it becomes the next one. Empty where each has one of its
// own, as when it is only typed right after them: then nothing goes with the others. Those that were under it may have
// been deleted since: what is left goes with it, unless something has the next one already.
QString followedCfop(const QString& main, const QString& next, const TKTBPEMSERePRO& products);
// A product of a document whose main CFOP is no longer `former`, or whose customer is another one.
void followMainCfop(TTKTBPEMSERePRO& line, const QString& customerCode, const QString& main,
                    const QString& former, bool isForAnother);

// The main CFOP as it was before that, if somebody has typed it.
QString typedOperation(const QString& main, const QString& origins, const TKTBPEMSERePRO& products);

// The main CFOP of a document that another one buys now, or who has moved or is a taxpayer no more. The
// customers stand on him. What nobody has typed is proposed anew, and what was typed stays the same kind of
// operation.
QString mainCfopForAnother(const QString& cfop, const QString& origins);

// Main CFOP and products of a stored document, which has noted its customer's state, and as "S" or "N"
// whether he was a taxpayer.
void renewCfops(QString& main, const QString& origins, TKTBPEMSERePRO& products, const QString& customerCode,
                const QString& state, const QString& wasTaxpayer);
