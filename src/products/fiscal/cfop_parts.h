// What the digits behind a CFOP's point are made of: the operation, and what the goods are. The first digit
// says where they go or come from, and letters behind them are the office's own.
#pragma once

#include <QString>
#include <optional>

// Whoever buys them. Under substitution, their ICMS is withheld by the company, or was so by an earlier
// seller: for the customer's state, or for the company's own.
enum class KindOfGoods { Made, Bought, MadeSubstituted, WithheldThere, BoughtSubstituted, WithheldHere };
constexpr bool isMade(KindOfGoods goods) {
    return goods == KindOfGoods::Made || goods == KindOfGoods::MadeSubstituted;
}

// An operation is known by its codes, one for each kind of goods as far as it has them. Most have a single
// one, such as gifts, ".910". Sales, and what comes back from them; the same codes are for purchases and for
// returns to suppliers:
inline constexpr const char *kSale = ".101 .102 .401 .404 .403 .405",
                            *kSaleBack = ".201 .202 .410 .411 .411 .411", *kSaleToZones = ".109 .110",
                            *kSaleForExport = ".501 .502", *kSaleToMembers = ".159 .160",
                            *kSaleOfAssets = ".551", *kSaleBilledBefore = ".116 .117",
                            *kSaleByOrder = ".118 .119",
                            *kTransfer = ".151 .152 .408 .409 .409 .409";  // to a branch
// Sales to consumers of other states are sales.
QString operationOf(const QString& cfop);
// The one by which the goods come back, and the other way round. The same where it has no other.
QString reverseOf(const QString& operation);
// Empty where the operation has no code for them.
QString codeOf(const QString& operation, KindOfGoods goods);
// Null where their code doesn't tell it.
std::optional<KindOfGoods> goodsOf(const QString& cfop);
