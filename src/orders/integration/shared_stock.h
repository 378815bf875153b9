// What the documents of companies with one stock hold of its products. Those stand in each company's folder: a restore,
// or a change of folders, gives a stock other documents than it had.
#pragma once

#include <list>
#include <optional>

#include "platform/tables/table.h"
#include "products/stock/reservations.h"

// The documents of one of them.
struct StockSharer {
    explicit StockSharer(const QString& folder);
    bool open();
    bool hold();  // for the rest of the group no document begins or ceases to hold goods
    int waitingOrders();
    QList<Reservation> ofOpenQuotes();
    StockQuantities inOpenOrders();
    bool movesStock();

    Table counters, quotes, orders, items;
};
// The others that have the stock in use; nothing, after a message, when one of their tables can't be read.
std::optional<std::list<StockSharer>> otherStockSharers();

// Counts anew what the open orders and quotes of all companies hold of the stock in use. False, after the user was told:
// nothing was changed.
[[nodiscard]] bool recountReservations();
// Does so in a company where an earlier version may have left quotes that hold what has been delivered, also
// with a contract, or waits in orders, too, or no longer what came back; and once more at the first start of
// another day, for until then some stations may still work with that. What quotes have delivered is put right
// without a stock, too.
void releaseDeliveredGoods();
