// An issued note goes to the other modules: one routine for NF-e, RPS and receipts.
#pragma once

#include <functional>

#include "orders/record/order.h"

class Cursor;
class Table;

// Call it outside any ChangeGroup. First `alongWith` writes what the issuer knows, such as situation, number,
// date and protocol, in one group with the orders that were billed within it and a mark that postings are
// outstanding: false, after the user was told, when not even that was written. `takeNumber` begins that
// group, for a counter is locked before the order.
//
// Then, in another group and only once for an order, the note as it is stored reaches receivables, accounting
// and stock as far as each is integrated, its customer's last billing and its quote; and at last the fiscal
// books, a service note once it has its NFS-e number. What fails of this is shown and stays outstanding: a
// note that the authority has accepted is never lost over a record in use. `order` is loaded anew.
[[nodiscard]] bool handOverIssuedOrder(TmanFATURPED& order, const std::function<bool()>& alongWith = {},
                                       const std::function<bool()>& takeNumber = {});

// The fiscal books alone: for an NFS-e that has got its number, and for denied and voided notes. False: it
// was shown why not, and stays outstanding.
bool GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(const TmanFATURPED& order);

// A note that is issued or cancelled, once the other modules have that: all those that can be reached.
// Accounting gets it later.
bool isPosted(const Cursor& order);
[[nodiscard]] bool markPosted(Table& table);

// Of a record of the orders. Such an order must not move to the history.
bool hasOutstandingPostings(const Cursor& order);
// Tries again for all orders that have some.
void postOutstandingNotes();
