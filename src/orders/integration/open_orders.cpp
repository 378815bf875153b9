#include "orders/integration/open_orders.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"
#include "orders/record/order_store.h"
#include "products/fiscal/cfop.h"
#include "products/stock/positions.h"

static bool isWithinContractOrder(const Cursor& order) {
    return order.text("EMITENFPED") == "M" && !ABREFLAG(order, flg23a29PEDCONTRATO).isEmpty();
}

bool leavesForCustomer(const Cursor& order) {
    return ABREFLAG(order, flg07TIPONFPED) == "S" && ABREFLAG(order, flg13FINANFEPED) != "D" &&
           !IDENTIFICAseCFOPdePERDA(order.text("CODFISPED1"));
}

// What is within a contract's note is delivered with its postings.
bool isWaiting(const Cursor& order) {
    const QString situation = order.text("SITUAPED"), postings = ABREFLAG(order, flg21INTEGRACAO);
    return situation == "N" ||
           (situation == "S" && (postings == "P" || (postings != "S" && isWithinContractOrder(order))));
}

using Work = std::function<void(const Cursor& order, const Cursor& item)>;

bool leavesStock(const Cursor& item) {
    return ABREFLAG(item, flg03MOVESTPEM) != "N";
}

void forEachProductOf(const Cursor& order, Cursor& item, const std::function<void(const Cursor&)>& work) {
    const int number = order.integer("NUMEROPED");
    for (bool found = item.seek(number, "M");
         found && item.integer("NUMPEDPEM") == number && item.text("TIPODOCPEM") == "M"; found = item.next())
        work(item);
}

QList<quint32> ordersThatMayWait(const Table& orders) {
    return ordersAt(orders, [](const OrderStage& order) {
        return order.SITUAPED == "N" ||
               (order.SITUAPED == "S" && (order.hasOutstandingPostings || order.EMITENFPED == "M"));
    });
}

void forEachWaitingItem(const Table& orders, const Table& items, const Work& work) {
    const auto order = orders.newCursor(), item = cursorByKey(items);
    for (const quint32 record : ordersThatMayWait(orders))
        if (order->goTo(record) && isWaiting(*order))
            forEachProductOf(*order, *item, [&](const Cursor& product) {
                if (leavesStock(product)) work(*order, product);
            });
}

void forEachReservedItem(const Table& orders, const Table& items, const Work& work) {
    forEachWaitingItem(orders, items, [&](const Cursor& order, const Cursor& item) {
        if (!isWithinContractOrder(order)) work(order, item);
    });
}

bool wasSentBefore(int quote, const QString& product, const QString& cfop, const QString& deposit) {
    const bool isConsigned = IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop),
               isFromElsewhere = !deposit.isEmpty() && deposit != KDEPOSITO_CENTRAL;
    if (quote == 0 || !(isConsigned || isFromElsewhere)) return false;
    const OpenTables codes({&LIVROFIS.table});
    const auto sent = cursorByKey(DMFATURA.TBFATURPEM), remittance = cursorByKey(LIVROFIS.table);
    const auto isWhereSent = [&] {
        const QString code = sent->text("CODFISPEM");
        return (isConsigned && IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(code)) ||
               (isFromElsewhere && remittance->seek(code) && remittance->text("DEPCPARFIS") == deposit);
    };
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        const OpenTables opened(tableOfOrders(table));
        const auto other = cursorByQuote(table);
        for (bool found = other->seek(quote); found && other->integer("NUMCOTPED") == quote;
             found = other->next())
            if (!isCancelledOrder(*other) && leavesForCustomer(*other) &&
                sent->seek({other->integer("NUMEROPED"), "M", product}) && isWhereSent())
                return true;
    }
    return false;
}

bool wasSentBefore(const Cursor& order, const Cursor& item) {
    return wasSentBefore(order.integer("NUMCOTPED"), item.text("CODMATPEM"), item.text("CODFISPEM"),
                         item.text("CODTDEPEM"));
}

static WaitingProducts takenFrom(int quote, const std::function<bool(const Cursor& order)>& isWanted,
                                 bool (*counts)(const Cursor& item), bool isSentBefore = false) {
    WaitingProducts taken;
    if (quote == 0) return taken;
    const OpenTables tables(DMFATURA.TBFATURPED, {&DMFATURA.TBFATURPEM});
    if (!tables) return taken;
    const auto order = cursorByQuote(cadFATURPED), item = cursorByKey(DMFATURA.TBFATURPEM);
    for (bool found = order->seek(quote); found && order->integer("NUMCOTPED") == quote;
         found = order->next())
        if (leavesForCustomer(*order) && isWanted(*order))
            forEachProductOf(*order, *item, [&](const Cursor& product) {
                if (counts(product) && wasSentBefore(*order, product) == isSentBefore)
                    taken[product.text("CODMATPEM")] += product.number("QTDITEPEM");
            });
    return taken;
}

static auto waitingBeside(int exceptOrder) {
    return [=](const Cursor& order) { return order.integer("NUMEROPED") != exceptOrder && isWaiting(order); };
}

static bool reachesCustomer(const Cursor& item) {
    return isDelivered(item.text("CODFISPEM"), leavesStock(item));
}

WaitingProducts waitingForQuote(int quote, int exceptOrder) {
    return takenFrom(quote, waitingBeside(exceptOrder), leavesStock);
}

WaitingProducts orderedForQuote(int quote, int exceptOrder) {
    return takenFrom(quote, waitingBeside(exceptOrder), reachesCustomer);
}

WaitingProducts billedAfterSending(int quote, int exceptOrder) {
    const auto isOther = [=](const Cursor& order) {
        return order.integer("NUMEROPED") != exceptOrder && !isCancelledOrder(order);
    };
    return takenFrom(
        quote, isOther, [](const Cursor&) { return true; }, true);
}

bool hasWaitingOrders(int quote) {
    const auto order = cursorByQuote(cadFATURPED);
    for (bool found = order->seek(quote); found && order->integer("NUMCOTPED") == quote;
         found = order->next())
        if (isWaiting(*order)) return true;
    return false;
}

WaitingProducts orderedSince(int quote, int ownOrder) {
    const auto isLater = [=](const Cursor& order) {
        return order.integer("NUMEROPED") > ownOrder && !isCancelledOrder(order);
    };
    return takenFrom(quote, isLater, reachesCustomer);
}

bool isDelivered(const QString& cfop, bool leavesStock) {
    return leavesStock || IDENTIFICAseCFOPdeENTREGA_PELO_FORNECEDOR(cfop) ||
           IDENTIFICAseCFOPdeCUPOM_FISCAL(cfop) || (LIVROFIS.seek({cfop}) && ABREFLAG(flg11MOVESTFIS) == "I");
}
