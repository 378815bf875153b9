// Looking for orders by any of their main columns, among the orders or in their history.
#pragma once

#include "orders/record/order.h"
#include "platform/ui/table_page.h"

// Begins on the current record of the table when that is open.
void FATURPED_CONSULTA(TcadARQUIVO table);

// For grids over either table: the number of a note, with points between the thousands; ...
GridColumn noteNumberColumn(const QString& title, const Table& orders, const char* column);
// ... the due date, or the month of a contract's order, in the situation's colour.
GridColumn dueDateColumn(const Table& orders);
