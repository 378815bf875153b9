// Once an order is issued its fiscal content is fixed: these forms correct transport and management data.
#pragma once

#include "orders/record/order.h"

// True: the correction was written. The first is for the orders, the second for their history.
bool correctIssuedOrder(const TmanFATURPED& order);
bool correctOrderOfHistory(const TmanFATURPED& order);
