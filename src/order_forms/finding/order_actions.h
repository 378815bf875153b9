// What the grids do to the current order without a form of their own. True: it has changed.
#pragma once

#include "orders/record/order.h"

// Releases a pending order for its note.
bool FATURPED_LIBERACAO();
// Cancels the note of an order of either table.
bool FATURPED_CANCELAMENTO(TcadARQUIVO table);
// Voids the number of a note that was never authorised.
bool FATURPED_INUTILIZACAO();
