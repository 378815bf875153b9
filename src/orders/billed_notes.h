// What the company has billed in a period, for reports.
#pragma once

#include "billing_tables/order_scan.h"
#include "framework/reports/report.h"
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

// For Report::forEach: the issued notes of the period that count as billing, in the orders and then in their
// history. Further ranges, which the caller tests himself, may shorten the walk.
class BilledNotes : public OrdersSince {
  public:
    explicit BilledNotes(const DateRange& period, QList<ColumnRange> further = {})
        : OrdersSince(period.from, further << within("DATCONTPED", period)), m_period(period) {}

    bool ARQNEXT() {
        while (OrdersSince::ARQNEXT())
            if (m_period.contains(oARQparaSKIPGERAL->date("DATCONTPED")) && !NAOeBASEFATURAMENTO())
                return true;
        return false;
    }

  private:
    const DateRange& m_period;
};
