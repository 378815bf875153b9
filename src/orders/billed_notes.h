// What the company has billed in a period, for reports.
#pragma once

#include "billing_tables/order_scan.h"
#include "framework/reports/selection_form.h"

// Calls `use` with the orders, or their history, on each issued note of the period that counts as billing.
// False: a table is in use, which was shown.
template <class Use>
[[nodiscard]] bool forEachBilledNote(const DateRange& period, Use use) {
    TarqPEDHPESKIP scan;
    if (!scan.ABREARQeDATAINICIAL(period.from)) return false;
    while (scan.ARQNEXT()) {
        Table& note = *scan.oARQparaSKIPGERAL;
        if (!scan.NAOeBASEFATURAMENTO() && period.contains(note.date("DATCONTPED"))) use(note);
    }
    return true;
}
