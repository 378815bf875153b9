// The notes of a period, for reports.
#pragma once

#include "framework/reports/report.h"
#include "orders/order_history.h"
#include "orders/order_scan.h"
#include "orders/record/item_scan.h"

// Whether a note belongs to the current account that the user has typed; all do when he has typed none.
inline bool isOfAccount(const Table& note, const QLineEdit& account) {
    const QString code = account.text().trimmed();
    return code.isEmpty() || code == note.text("CODCCCPED");
}

// The CFOP by which it is billed: the main one, or where nothing is sold under that, the one of what is sold
// beside it.
inline QString billedCfopOf(const Table& note) {
    const QString main = note.text("CODFISPED1");
    if (main.isEmpty() || note.number("VALLIQPED") == note.number("VALCONTPED")) return main;
    QStringList sold;
    bool isAllSold = true;
    forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
        isAllSold &= isSold(item);
        if (isSold(item)) sold << cfopOf(note, item);
    });
    return isAllSold || sold.contains(main) ? main : sold.value(0, main);
}

// For Report::forEach: the issued notes that count as billing, with a day of the period in this column.
class BilledNotes : public OrdersOfPeriod {
  public:
    // Clean-ups go by the day of issue: a note with a later day of another kind may be in the history already.
    explicit BilledNotes(const DateRange& period, const QList<ColumnRange>& further = {},
                         const char* day = "DATCONTPED")
        : OrdersOfPeriod(qstrcmp(day, "DATCONTPED") == 0 ? period.from : QDate(), within(day, period),
                         further) {}

    bool ARQNEXT() {
        while (OrdersOfPeriod::ARQNEXT())
            if (!NAOeBASEFATURAMENTO()) return true;
        return false;
    }
};
