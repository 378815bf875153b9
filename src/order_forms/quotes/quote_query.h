// Finding quotes, current ones or those of the history, and looking at all that is stored of one.
#pragma once

#include "orders/record/order.h"
#include "platform/ui/table_page.h"

// cadFATURCTV or cadFATURHCT.
void FATURCTV_CONSULTA(TcadARQUIVO which);
// The current record of either.
void FATURCTV_MOSTRA(const Table& quotes);

// For grids of quotes, in the colour of the situation.
GridColumn totalColumn(const QString& title, const Table& quotes);
GridColumn situationColumn(const Table& quotes);
