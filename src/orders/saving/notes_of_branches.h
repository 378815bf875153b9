// The orders of other companies that have the same stock or customers: goods come back to any of them.
#pragma once

#include <functional>

#include "orders/record/order.h"

// Until told to stop. Leaves out those whose tables are damaged.
void forEachBranch(
    const std::function<bool(const QString& folder, const Table& orders, TcadARQUIVO kind)>& goesOn);
// Of one of its orders. Where it has products of its own, those that are the same here.
TKTBPEMSERePRO goodsOfBranch(const QString& folder, int order);
