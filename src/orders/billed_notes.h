// What the company has billed in a period, for reports.
#pragma once

#include "billing_tables/order_scan.h"
#include "framework/reports/selection_form.h"
#include "orders/order_history.h"

// The one table that has the orders of the period. Null, after a message, when they lie in two.
inline Table* ordersOf(const DateRange& period) {
    return period.isOpen() ? REL_ABRE_PEDouHPE({}, {}) : REL_ABRE_PEDouHPE(period.from, period.to);
}

// Whether a note belongs to the current account that the user has typed; all do when he has typed none.
inline bool isOfAccount(const Table& note, const QLineEdit& account) {
    const QString code = account.text().trimmed();
    return code.isEmpty() || code == note.text("CODCCCPED");
}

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
