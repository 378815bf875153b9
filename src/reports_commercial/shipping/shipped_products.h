// What a note takes to its customer.
#pragma once

#include "orders/record/order_items.h"

// The products of an order without those that stay where they are. Who names an order that has no others
// wants to see them all the same.
TKTBPEMSERePRO productsToShip(int order, bool isNamed);
