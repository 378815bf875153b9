// What the goods of an order are for their customer, and what a CFOP of the office tells of them.
#pragma once

#include "orders/record/order_items.h"
#include "products/fiscal/cfop_parts.h"

KindOfGoods withoutSubstitution(KindOfGoods goods);

// Whether the company withholds the ICMS of what it sells under that code.
bool withholds(const QString& cfop);
// Only the letter tells it, as in 5.103S, a sale from a van. The next customer may buy without.
bool isWithheldByLetter(const QString& cfop);
// The code tells that it does so for the customer. 6.404 is for what was withheld earlier.
bool isForSubstitutes(const QString& cfop);
// Whose ICMS was withheld by an earlier seller. A code with that tax situation is for no others. What is
// billed in advance owes its ICMS once it leaves, so the code of that tells it.
bool isForWithheldGoods(const QString& cfop);
bool isExempt(const QString& cfop);
// Its goods are exempt, or their base is reduced, whoever withholds the ICMS.
bool owesLess(const QString& cfop, const QString& than);
bool owesIpi(const QString& cfop);
// Its ICMS is deferred, or its IPI suspended, for whoever makes something of the goods.
bool isReliefOfBuyer(const QString& cfop);

// What such goods have for anybody else. Imported ones have another letter, if the office has a single one
// for them.
QString withoutLetter(const QString& cfop);

// In the current customer's state. Of what has none there, nothing is withheld.
bool hasMargin(const TTKTBPEMSERePRO& line);
// It can't be sold under that code: the company would withhold its ICMS, but the state has no margin for it.
bool isWithoutMargin(const TTKTBPEMSERePRO& line, const QString& cfop);
// Nor what has no rate of IPI under a code for what the company makes, if that owes it.
bool lacksIpi(const TTKTBPEMSERePRO& line, const QString& cfop);
// Where the letter of a CFOP only tells what owes IPI from what has it at zero, the product's rate tells it,
// too. Other goods may have one that makes no difference but at home. For the current customer, whose relief
// from the IPI has a code of its own.
QString cfopForIpiOf(const QString& product, const QString& cfop);
// Who imports owes the IPI of what he sells, too. What he buys at home has none, though its classification
// may have a rate: only one of the product's own tells that it is imported.
QString cfopOfImports(const QString& product, const QString& cfop);

// What goods are for the current customer. Of what has a margin in his state the company withholds the ICMS,
// if it does so for him at all. At home, goods that are always under substitution have codes of their own.
KindOfGoods soldAs(KindOfGoods goods, const TTKTBPEMSERePRO& line, const QString& main, bool isWithheld);
// What a code tells that was typed beside the main one. Variants, and what isn't sold as usual, may have only
// a tax situation to tell it: that of their code, or of the main one whose variant they lack. And where the
// ICMS is withheld for the customer, it doesn't tell that it is so whoever buys them.
std::optional<KindOfGoods> goodsUnder(const QString& own, const QString& main);
// Given away, sold from a van or after a consignment, only a variant tells that the ICMS of goods is
// withheld, or was. Empty where there is none, or the code tells it.
QString variantFor(const QString& main, KindOfGoods goods, const QString& letter);
// Those for the current customer, if he owes the substitution of the product, and the code is without. Each
// van may have its own, and so may goods with another PIS.
QStringList variantsWithSubstitution(const TTKTBPEMSERePRO& line, const QString& cfop);
