// What the query window shows, as a report.
#pragma once

#include "platform/ui/table_page.h"

// Lists the table's records in its order and filter; the table stays where it stands. Columns that are drawn show
// the text of their cells.
void LISTAGEMdaCONSULTA(Table& table, const QList<GridColumn>& columns);
