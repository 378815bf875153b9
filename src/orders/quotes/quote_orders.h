// The orders that a quote becomes: one for its products and one for its services.
#pragma once

#include <optional>

#include "orders/quotes/quote.h"
#include "orders/record/order.h"

// Those that have been made of it, loaded from the orders or from their history.
QList<TmanFATURPED> ordersOf(const StoredQuote& quote);

// The orders to be saved for a quote that has just got the situation "D" (they are pending) or "F" (they are
// to be issued), the products first: `made` brought up to date, and new ones with their numbers. Those of
// `made` that have been issued or cancelled stay as they are. Nothing: the user was told why.
std::optional<QList<TmanFATURPED>> GRAVACAOdoPEDIDOdeVENDA_GERAL(StoredQuote quote,
                                                                 const QList<TmanFATURPED>& made);
