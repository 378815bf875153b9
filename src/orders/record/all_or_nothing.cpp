#include "orders/record/all_or_nothing.h"

#include <QScopedValueRollback>

#include "framework/ui/messages.h"
#include "platform/tables/change_group.h"

bool allOrNothing(const std::function<bool()>& work) {
    static bool isRunning = false;
    const bool isOutermost = !isRunning;
    const QScopedValueRollback running(isRunning, true);
    KMENS_GERAL.clear();
    ChangeGroup changes;
    if (work()) {
        changes.commit();
        return true;
    }
    if (isOutermost) tellAfterwards(KMENS_GERAL);
    return false;
}

bool refuse(const QString& reason) {
    KMENS_GERAL = reason;
    return false;
}
