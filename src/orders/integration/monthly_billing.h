// What a customer has been billed in each month: under a limit he withholds no PIS, COFINS and CSLL.
// Both belong inside the ChangeGroup that writes the order. False: another station has the record.
#pragma once

#include "orders/record/order.h"

// Locks the months of the instalments, computes their withholding anew from what stands there now, and adds
// them. Call it before the order is written.
[[nodiscard]] bool CONTAATL_SOMA_PARCELASdoPEDIDO(TmanFATURPED& order);

// Takes the instalments of an order out again, as they are stored.
[[nodiscard]] bool CONTAATL_SUBTRAI_PARCELA_ANTERIOR(const StoredOrder& stored);
