// Spreads an order whose totals are computed over its instalments, asking the user where the terms say so.
#pragma once

#include "orders/record/order.h"

// False: the user gave up. With ftEMISSAO the dialog never opens. A due date that the first instalment has
// already is the reference of terms with fixed days, and stays when the order has no terms.
//
// Writes nothing: the withholding follows the customer's monthly billing as it is now, without what the order
// itself has put there. Whoever writes the order posts it with CONTAATL_SOMA_PARCELASdoPEDIDO.
[[nodiscard]] bool PED_CALCULA_FATURAMENTO(TftFUNCOES function, TmanFATURPED& order);
