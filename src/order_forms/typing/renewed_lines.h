// The items of an order when its header changes after they were typed.
#pragma once

#include "orders/record/order.h"

// What a line has from customer, main CFOP, purchase order or municipality it has from those of the order
// now. What the clerk has typed himself stays. `typed` is the order as it was when he left its items last:
// from there each change begins, so that one which is taken back leaves no trace. A main CFOP that he has
// typed is for all of them, and that of a quote for its own goods.
void renewLines(TmanFATURPED& order, const TmanFATURPED& typed, const std::optional<TypedCfop>& typedMain);
