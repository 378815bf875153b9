#include "orders/integration/open_orders.h"

#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "orders/record/item_scan.h"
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
            forEachItem(*item, order->integer("NUMEROPED"), "M", [&](const Cursor& product) {
                if (leavesStock(product)) work(*order, product);
            });
}

void forEachReservedItem(const Table& orders, const Table& items, const Work& work) {
    forEachWaitingItem(orders, items, [&](const Cursor& order, const Cursor& item) {
        if (!isWithinContractOrder(order)) work(order, item);
    });
}

// Whether one of a quote's orders is such.
static bool hasNote(int quote, const std::function<bool(const Cursor& order)>& isMeant,
                    std::initializer_list<TcadARQUIVO> tables = {cadFATURPED, cadFATURHPE}) {
    for (const TcadARQUIVO table : tables) {
        const OpenTables opened(tableOfOrders(table));
        const auto order = cursorByQuote(table);
        for (bool found = order->seek(quote); found && order->integer("NUMCOTPED") == quote;
             found = order->next())
            if (isMeant(*order)) return true;
    }
    return false;
}

void forEachNoteOf(int quote, const std::function<void(const Cursor& order)>& work) {
    hasNote(quote, [&](const Cursor& order) { return work(order), false; });
}

constexpr const char* kInConsignment = "917";

static std::set<std::pair<QString, QString>> placesOfSentGoods(int quote) {
    std::set<std::pair<QString, QString>> places;
    const OpenTables codes({&LIVROFIS.table});
    const auto item = cursorByKey(DMFATURA.TBFATURPEM), remittance = cursorByKey(LIVROFIS.table);
    forEachNoteOf(quote, [&](const Cursor& order) {
        if (isCancelledOrder(order) || !leavesForCustomer(order)) return;
        forEachItem(*item, order.integer("NUMEROPED"), "M", [&](const Cursor& sent) {
            const QString product = sent.text("CODMATPEM"), cfop = sent.text("CODFISPEM");
            if (IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(cfop)) places.insert({product, kInConsignment});
            if (remittance->seek(cfop)) places.insert({product, remittance->text("DEPCPARFIS")});
        });
    });
    return places;
}

bool SentGoods::include(const QString& product, const QString& cfop, const QString& deposit) {
    const bool isConsigned = IDENTIFICAseCFOPdeBAIXAdeCONSIGNACAO(cfop),
               isFromElsewhere = !deposit.isEmpty() && deposit != KDEPOSITO_CENTRAL;
    if (m_quote == 0 || !(isConsigned || isFromElsewhere)) return false;
    if (!m_places) m_places = placesOfSentGoods(m_quote);
    return (isConsigned && m_places->contains({product, kInConsignment})) ||
           (isFromElsewhere && m_places->contains({product, deposit}));
}

bool SentGoods::include(const Cursor& item) {
    return include(item.text("CODMATPEM"), item.text("CODFISPEM"), item.text("CODTDEPEM"));
}

static WaitingProducts takenFrom(int quote, const std::function<bool(const Cursor& order)>& isWanted,
                                 bool (*counts)(const Cursor& item, bool wasSentBefore)) {
    WaitingProducts taken;
    if (quote == 0) return taken;
    const OpenTables tables(DMFATURA.TBFATURPED, {&DMFATURA.TBFATURPEM});
    if (!tables) return taken;
    SentGoods sent(quote);
    const auto order = cursorByQuote(cadFATURPED), item = cursorByKey(DMFATURA.TBFATURPEM);
    for (bool found = order->seek(quote); found && order->integer("NUMCOTPED") == quote;
         found = order->next())
        if (isWanted(*order) && leavesForCustomer(*order))
            forEachItem(*item, order->integer("NUMEROPED"), "M", [&](const Cursor& product) {
                if (counts(product, sent.include(product)))
                    taken[product.text("CODMATPEM")] += product.number("QTDITEPEM");
            });
    return taken;
}

static auto waitingBeside(int exceptOrder) {
    return [=](const Cursor& order) { return order.integer("NUMEROPED") != exceptOrder && isWaiting(order); };
}

static bool reachesCustomer(const Cursor& item, bool wasSentBefore) {
    return !wasSentBefore && isDelivered(item.text("CODFISPEM"), leavesStock(item));
}

WaitingProducts waitingForQuote(int quote, int exceptOrder) {
    return takenFrom(quote, waitingBeside(exceptOrder), [](const Cursor& item, bool wasSentBefore) {
        return !wasSentBefore && leavesStock(item);
    });
}

WaitingProducts orderedForQuote(int quote, int exceptOrder) {
    return takenFrom(quote, waitingBeside(exceptOrder), reachesCustomer);
}

WaitingProducts billedForQuote(int quote, int exceptOrder) {
    const auto isOther = [=](const Cursor& order) {
        return order.integer("NUMEROPED") != exceptOrder && !isCancelledOrder(order);
    };
    return takenFrom(quote, isOther, [](const Cursor& item, bool wasSentBefore) {
        return wasSentBefore || !isFree(item.text("CODFISPEM"));
    });
}

bool hasWaitingOrders(int quote) {
    return hasNote(quote, isWaiting, {cadFATURPED});
}

bool isDelivered(const QString& cfop, bool leavesStock) {
    return leavesStock || IDENTIFICAseCFOPdeENTREGA_PELO_FORNECEDOR(cfop) ||
           IDENTIFICAseCFOPdeCUPOM_FISCAL(cfop) || isWorkOnMaterialOfOthers(cfop) ||
           IDENTIFICAseCFOPdeRETORNOaTERCEIROS(cfop) ||
           (LIVROFIS.seek({cfop}) && ABREFLAG(flg11MOVESTFIS) == "I");
}
