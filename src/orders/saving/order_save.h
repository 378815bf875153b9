// The one door by which a typed or imported order reaches the tables.
#pragma once

#include <functional>

#include "orders/record/numbering.h"
#include "orders/record/order.h"

// Completes, checks and computes the order, asks what there is to ask, and then writes it together with its
// reservations, receivables, monthly totals and accounting entries, or nothing. fmINCLUSAO or fmALTERACAO.
//
// False: the user has given up or was told why, which refusedSave and KMENS_GERAL have. An order that another
// station has issued, sent, changed or removed since it was loaded is refused. `numbers` has drawn the number
// of a new order; after one that was typed, the counter goes on from there.
[[nodiscard]] bool FATURPED_MANUT_KMENS(
    TmanFATURPED& order, TfmINCALT mode,
    const DocumentNumbers& numbers = DocumentNumbers(NumberSeries::Orders));

// The same for orders that stand or fall together, new ones unless they were loaded: all are checked before
// any is written. `alongWith` writes in their group of changes, once they are locked. `warnings` takes what is
// shown otherwise, for those who list it.
[[nodiscard]] bool saveOrdersTogether(QList<TmanFATURPED>& orders, const std::function<bool()>& alongWith,
                                      QStringList* warnings = nullptr);

// What a new order is refused for before it is computed, as a typed one would be; empty when nothing. For those
// who list it in place of a message. The order has items. `warnings` takes the shortages that a clerk would confirm.
QString faultOfNewOrder(TmanFATURPED order, QStringList& warnings);

// A delivery is beyond the limit of discounts while others have more of its quote than is left, or as long as
// that is not approved itself. Writes what it is by now.
void renewDiscountCode(int number);

// The order that is being typed with the values that saving it would compute. Nothing is checked, asked or
// written.
TmanFATURPED withTotals(TmanFATURPED order);

// Of an order that is to be saved, for the maker's support. Not for use inside a ChangeGroup.
void showTotalsInTestMode(const TmanFATURPED& order);

// Content, model, series and taxation code. False, and shown: the order has no item, and needs one.
[[nodiscard]] bool FATURPED_COMPLEMENTA_KMENS(TmanFATURPED& order);

// An order whose current account the office has closed since gets the one that it would have today.
void leaveClosedAccount(TmanFATURPED& order);

// The event of its main CFOP or, without one, of its municipal service: what an order that names none gets.
QString accountingEventFor(const StoredOrder& order);
// What to tell of an order that has no event because the company lacks the one that these name; empty otherwise.
QString warningOfMissingEvent(const StoredOrder& order);

// The entries of a new order that a run has made, as its event has them: nobody is asked to confirm them.
// Inside the order's group of changes, when its values are final.
[[nodiscard]] bool logAccountingEntries(const TmanFATURPED& order);
// When the values of a stored one have changed. Who wanted no entries for it still has none.
[[nodiscard]] bool renewAccountingEntries(const TmanFATURPED& order);
// Whether those that it has are of its values.
bool areAccountingEntriesCurrent(const TmanFATURPED& order);
