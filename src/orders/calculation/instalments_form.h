// The dialog in which the user changes due dates and gross values of an order's instalments.
#pragma once

#include "orders/record/order.h"

// False, and the instalments are as they were: he has cancelled.
[[nodiscard]] bool editInstalments(TmanFATURPED& order);
