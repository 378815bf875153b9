#include "billing_tables/orders_without_note.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/ui/messages.h"

void tellOfWaitingOrders(const QString& remark, const std::function<bool(const Cursor&)>& hasFormer) {
    const OpenTables opened(DMFATURA.TBFATURPED);
    if (!opened) return;
    QStringList orders;
    const auto order = cursorByKey(DMFATURA.TBFATURPED);
    for (bool found = order->first(); found; found = order->next())
        if (order->text("SITUAPED") == "N" && hasFormer(*order)) orders << order->text("NUMEROPED");
    if (orders.isEmpty()) return;
    const int shown = 20;
    const QString more = orders.size() > shown ? QString(" E MAIS %1").arg(orders.size() - shown) : QString();
    tellAfterwards("PEDIDOS AINDA SEM NOTA CONTINUAM COM " + remark + ": " +
                   orders.first(qMin(shown, int(orders.size()))).join(", ") + more);
}
