// The receivables of an order, one for each instalment. All that writes belongs inside a ChangeGroup; false
// puts it back, with the reason in KMENS_GERAL unless the user was told.
#pragma once

#include "orders/record/order.h"

// Of the instalment, counted from 1: "DUP000123-03/01", or the typed reference.
QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const TmanFATURPED& order, int instalment);

// Makes or rewrites them, and notes their references in the instalments.
[[nodiscard]] bool FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(TmanFATURPED& order);
