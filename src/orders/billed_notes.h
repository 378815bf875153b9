// The orders of a period, for reports.
#pragma once

#include "billing_tables/order_scan.h"
#include "framework/reports/report.h"
#include "orders/order_history.h"

// Whether a note belongs to the current account that the user has typed; all do when he has typed none.
inline bool isOfAccount(const Table& note, const QLineEdit& account) {
    const QString code = account.text().trimmed();
    return code.isEmpty() || code == note.text("CODCCCPED");
}

// For Report::forEach: the orders with a day of the period in this column, among the current ones and then in
// their history. Further ranges, which the caller tests himself, may shorten the walk.
class OrdersOfPeriod : public OrdersSince {
  public:
    static constexpr const char* kIssued = "DATCONTPED";

    // Clean-ups go by the day of issue: a note with a later day of another kind may be in the history already.
    explicit OrdersOfPeriod(const DateRange& period, QList<ColumnRange> further = {},
                            const char* day = kIssued)
        : OrdersSince(qstrcmp(day, kIssued) == 0 ? period.from : QDate(), further << within(day, period)),
          m_period(period),
          m_day(day) {}

    bool ARQNEXT() {
        while (OrdersSince::ARQNEXT())
            if (m_period.contains(oARQparaSKIPGERAL->date(m_day))) return true;
        return false;
    }

  private:
    const DateRange& m_period;
    const char* const m_day;
};

// Those of them that are issued notes and count as billing.
class BilledNotes : public OrdersOfPeriod {
  public:
    using OrdersOfPeriod::OrdersOfPeriod;

    bool ARQNEXT() {
        while (OrdersOfPeriod::ARQNEXT())
            if (!NAOeBASEFATURAMENTO()) return true;
        return false;
    }
};
