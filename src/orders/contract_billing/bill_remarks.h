// What the user has to know of a contract bill: what no bill charges, and what others have charged already.
// The tables stand on the customer, and on his service.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "orders/record/order_items.h"

class BilledMonths;
struct StoredOrder;

// Whether the month's contracts have been billed, on any day.
bool wasRunAtAll(const QDate& month);

// The month before that of the run has been billed, but not for this service.
QStringList remarksOnUnbilledDays(const ServiceSelection& run, const BilledMonths& billed, bool isPreview);

// The service was billed until `last`, and now is for so many months. `isNamed`: nobody else is billed.
QStringList remarksOnMonthBilledAgain(const QDate& month, int months, const QDate& last, bool isNamed);

// By what the run bills the customer for. `isLate`: one of it was billed for a later month before.
QStringList remarksOnOtherBills(const ServiceSelection& run, const TKTBPEMSERePRO& items, bool isLate);

// What somebody has typed into a contract's bill beside the contract, in one text: no run charges it again.
// Empty for other orders.
QString typedInBill(const TKTBPEMSERePRO& services);

// Which of its contracted services cost something else in the next run, as where a price was typed for this
// bill alone. Empty when there are none.
QString changedInBill(const StoredOrder& order);
