// The lines of a quote while it is typed: what they must have, what they are worth, and their discounts.
// Totals follow with CALCULA_VALOR_TOTALdaCOTACAO().
#pragma once

#include "orders/quotes/quote.h"
#include "products/catalogue/prices.h"

DocumentCurrency currencyOf(const StoredQuote& quote);

// A line of the current product as it is proposed to the customer: description, price, limit of the discount.
// May ask for a missing quotation.
struct ProposedProduct {
    TTKTBPEMSERePRO line;
    bool isCustomersPrice = false;
};
ProposedProduct proposeProduct(const StoredQuote& quote);

// Check a line that was typed, and put it into the quote in place of the one with its code. False: the user
// was told why not, or has given up.
[[nodiscard]] bool PRODUTOS_MANUT_KMENS(TmanFATURCTV& quote, const TTKTBPEMSERePRO& typed);
[[nodiscard]] bool SERVICOS_MANUT_KMENS(StoredQuote& quote, int itemNumber, TTKTBPEMSERePRO typed);

// When reserving is switched on: each line that was typed without it needs its stock.
[[nodiscard]] bool acceptsReservations(const StoredQuote& quote);
// Of one that is being written, where a shortage is refused: another station may have taken what there was when its
// lines were typed. Under the locks of its products, and before it gives up what it held; the reason is in KMENS_GERAL.
bool areReservationsStillInStock(const StoredQuote& quote);

// Products follow the quote's CFOP and its customer, as in an order. `typed` is the quote as it was when its
// lines were typed last: a change that is taken back leaves no trace.
void followCfop(StoredQuote& quote, const StoredQuote& typed, const std::optional<TypedCfop>& typedMain);

// After a change of the customer: what has the price that was proposed to the former one gets that of the new
// one, less the quote's discount. Prices that were typed stay, unless he has his own; so do the usual ones of a
// stored quote, which were agreed on.
void renewPrices(TmanFATURCTV& quote);

// The prices of a copy, or of a quote in another currency, are judged by what the products cost now.
void judgeAnew(TmanFATURCTV& quote);
// The price of the current product by the lists.
double listPriceToday(const StoredQuote& quote, const TTKTBPEMSERePRO& line);

// Lowers all prices by campPERDESCTV. A line's discount is always what it is worth less than as it was typed.
enum class DiscountBase { TypedPrice, CurrentPrice };
void applyDiscount(StoredQuote& quote, DiscountBase base);
// Only those of the lines that have been typed since, by as much as the others: they may have been lowered
// more than once. What was left without a discount before stays so.
void completeDiscount(StoredQuote& quote, const QSet<QString>& typedSince);
// Whether a line that was just typed lacks the discount of the others: not where it was agreed on without.
bool lacksDiscount(const TmanFATURCTV& quote, const TTKTBPEMSERePRO& line);
void restoreTypedPrices(StoredQuote& quote);
