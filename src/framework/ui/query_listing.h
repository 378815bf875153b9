// What the query window shows, as a report.
#pragma once

#include "platform/ui/table_page.h"

// Lists the table's records in its order and filter; the table stays where it stands. Columns without a field
// are left out.
void LISTAGEMdaCONSULTA(const Table& table, const QList<GridColumn>& columns);
