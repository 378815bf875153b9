#include "orders/integration/open_orders.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"

static bool reservesItems(const Cursor& order) {
    const bool isWaiting = order.text("SITUAPED") == "N" || ABREFLAG(order, flg21INTEGRACAO) == "P";
    return isWaiting && (order.text("EMITENFPED") != "M" || ABREFLAG(order, flg23a29PEDCONTRATO).isEmpty());
}

void forEachReservedItem(const Table& orders, const Table& items,
                         const std::function<void(const Cursor& order, const Cursor& item)>& work,
                         std::optional<int> ofQuote) {
    const auto isOpen = [](const OrderStage& order) {
        return order.SITUAPED == "N" || (order.SITUAPED == "S" && order.hasOutstandingPostings);
    };
    const auto order = orders.newCursor(), item = cursorByKey(items);
    for (const quint32 record : ordersAt(orders, isOpen)) {
        if (!order->goTo(record) || (ofQuote && order->integer("NUMCOTPED") != *ofQuote) ||
            !reservesItems(*order))
            continue;
        const int number = order->integer("NUMEROPED");
        for (bool found = item->seek(number, "M");
             found && item->integer("NUMPEDPEM") == number && item->text("TIPODOCPEM") == "M";
             found = item->next())
            if (ABREFLAG(*item, flg03MOVESTPEM) != "N") work(*order, *item);
    }
}

WaitingProducts waitingForQuote(int quote, int exceptOrder) {
    WaitingProducts waiting;
    if (quote == 0) return waiting;
    const OpenTables tables(DMFATURA.TBFATURPED, {&DMFATURA.TBFATURPEM});
    if (!tables) return waiting;
    forEachReservedItem(
        DMFATURA.TBFATURPED, DMFATURA.TBFATURPEM,
        [&](const Cursor& order, const Cursor& item) {
            if (order.integer("NUMEROPED") != exceptOrder && ABREFLAG(order, flg07TIPONFPED) == "S")
                waiting[item.text("CODMATPEM")] += item.number("QTDITEPEM");
        },
        quote);
    return waiting;
}
