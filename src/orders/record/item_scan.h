// For reports that need a few columns of many documents' items, and none of their texts.
#pragma once

#include "framework/tables/data_modules.h"
#include "platform/tables/steady_records.h"

// Calls `use` with the items table, which is open, on each item of this kind (see PEM_TIPODOCPEM).
template <class Use>
void forEachItem(int document, const QString& kind, Use use) {
    Table& items = DMFATURA.TBFATURPEM;
    const SteadyRecords steady(items);
    for (bool found = items.seek(document, kind);
         found && items.integer("NUMPEDPEM") == document && items.text("TIPODOCPEM") == kind;
         found = items.next())
        use(std::as_const(items));
}
