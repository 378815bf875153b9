// The instalments, services and products of an order with all their figures, as rows of fixed pitch.
#pragma once

#include "orders/record/order.h"

// Whether anything is kept back from what the customer pays.
bool hasWithholdings(const StoredOrder& order);

// An empty row ends each instalment and each line.
QStringList instalmentRows(const StoredOrder& order);
QStringList serviceRows(const StoredOrder& order);
QStringList productRows(const StoredOrder& order);
