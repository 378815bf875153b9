// The locks that follow that of an order itself, in the order in which every station takes them.
#pragma once

#include "framework/tables/opening.h"
#include "orders/record/order.h"

// All that hangs on orders which are locked, or new, until the caller's ChangeGroup ends: what was billed in
// them, the quotes of all, then customers and products. Of an alteration: those before and after it.
[[nodiscard]] bool lockAllOf(const QList<const StoredOrder*>& orders);
// The customer's lock stands for his receivables and monthly totals too.
[[nodiscard]] bool lockCustomersAndProducts(const QStringList& customers, const QStringList& products);
// Under these locks: false when another station has deleted one of them since the document was checked, with
// the reason in KMENS_GERAL. Its user may have taken his time over a question.
[[nodiscard]] bool areStillRegistered(const QString& customer, const TKTBPEMSERePRO& products);

// All that changing an order may write to, or read on the way, by the company's settings as they are now: these are
// taken over before, so every change begins with it.
Tables tablesOfOrderChanges();

// Locks an order that was loaded, and refuses one that another station has changed since.
[[nodiscard]] bool lockUnchanged(const TmanFATURPED& order);
