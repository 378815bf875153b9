// Orders of the kind "M" become no note of their own: they are billed within the customer's next contract
// order. Each keeps that order's number, so that it is billed once.
#pragma once

#include "orders/record/order.h"

// Those of the customer that are due in the month ("mm/yyyy") and that no contract order has taken, or only
// one that has been cancelled or deleted since.
QList<TmanFATURPED> ordersToGroup(const QString& customer, const QString& month);

// Those due in the month that were cancelled with a note of that or a later one: nobody pays for them.
QList<int> cancelledWithTheirNote(const QString& customer, const QString& month);

// Before a cancelled order is copied: what was billed within a note may be charged by a copy of it already,
// or by one of that note, which has all that was in it. Empty where it isn't.
QString remarkOnOtherCopy(const TmanFATURPED& cancelled);

// Whether that contract order's document takes no goods: they need one of their own.
bool leavesOutGoods(const StoredOrder& contractOrder);
// Why it can't be billed within that contract order; empty when it can. A document has one line for each
// product, which is either sold or given.
QString objectionToFolding(const TmanFATURPED& contractOrder, const TmanFATURPED& grouped);
// What its customer has paid, or agreed to, for its quote comes off an order of its own only.
bool hasAdvanceOfQuote(StoredOrder order);
// Whether that was agreed on since the contract order has taken another one in.
bool billsInSpiteOfAdvance(const StoredOrder& contractOrder);
// Whether its items and remarks can be stored: a fleet may have more of them in a month.
bool hasRoomForAll(const StoredOrder& order);
// Adds items, remarks, and the totals of the goods as they were computed for the grouped order.
void foldInto(TmanFATURPED& contractOrder, TmanFATURPED grouped);

// The orders that are billed within a contract order, current or in the history. One that was postponed, and
// billed with the next, brings its own. Moves no table.
QList<TmanFATURPED> ordersGroupedIn(const StoredOrder& contractOrder);

// Why they can't be saved like that: a quote still has to deliver what its own order doesn't.
QString objectionToAlteredGoods(const TmanFATURPED& contractOrder);

// Its reservations and its place in the monthly billing have then passed to a contract order.
bool wasGrouped(int number);

// These belong inside a ChangeGroup that holds the order named; false has its reason in KMENS_GERAL.
//
// Whether the order may still be altered, deleted or grouped.
[[nodiscard]] bool isFreeOfContractOrder(int number);
// Notes the number of the contract order, and gives back what the grouped one holds. That keeps its month:
// the contract order may have been made for a wrong one.
[[nodiscard]] bool markAsGrouped(const TmanFATURPED& grouped, const StoredOrder& contractOrder);
// What changes them there changes their quotes, too.
[[nodiscard]] bool changeGroupedOrders(QList<TmanFATURPED> grouped,
                                       const std::function<bool(TmanFATURPED&)>& change);
// The contract order is issued: the orders in it get its number, day and situation, and post nothing.
[[nodiscard]] bool issueGroupedOrders(const StoredOrder& note);
// Its postings: what the orders in it deliver of their quotes.
[[nodiscard]] bool deliverGroupedOrders(const StoredOrder& note);
// Of contract orders that earlier versions have made, and that still wait for their notes: what is in them
// would be due again. Outside any group.
[[nodiscard]] bool findFormerContractOrders();
// For all notes whose postings earlier versions have made without that. Outside any group.
[[nodiscard]] bool deliverFormerGroupedOrders();
// The contract order goes: the orders in it are due again, and those that are pending hold what they held.
[[nodiscard]] bool releaseGroupedOrders(const StoredOrder& contractOrder);
