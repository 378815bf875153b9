#include "orders/integration/shared_stock.h"

#include <set>

#include "billing_tables/billing_parameters.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/progress.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/numbering.h"
#include "orders/record/order_flags.h"
#include "platform/files/stored_path.h"
#include "products/catalogue/products.h"

StockSharer::StockSharer(const QString& folder)
    : counters(folder + DMARQUIVOS.TBARQINS.fileName()),
      quotes(folder + DMFATURA.TBFATURCTV.fileName()),
      orders(folder + DMFATURA.TBFATURPED.fileName()),
      items(folder + DMFATURA.TBFATURPEM.fileName()) {}

bool StockSharer::open() {
    return ABRE_NAO_TEM_INDICE(counters, OpenMode::Shared) && ABRE_COM_INDICE(quotes, OpenMode::Shared) &&
           ABRE_COM_INDICE(orders, OpenMode::Shared) && ABRE_COM_INDICE(items, OpenMode::Shared);
}

// One that goes meanwhile holds nothing any more.
static bool holdDocument(Table& documents, int number) {
    const Sought sought = seekAndLock(documents, {number});
    if (sought == Sought::Locked) documents.post();
    return sought != Sought::Refused;
}

// A contract's order comes before those that are billed in it, of which one may be that of an earlier month.
static bool isLockedBefore(int order, int other) {
    return std::max(order, other) < kFirstContractOrder ? order < other : order > other;
}

bool StockSharer::hold() {
    if (!holdRecord(counters)) return false;
    const auto order = orders.newCursor(), quote = cursorByKey(quotes);
    std::set<int, decltype(&isLockedBefore)> numbers(isLockedBefore);
    for (const quint32 record : ordersThatMayWait(orders))
        if (order->goTo(record)) numbers.insert(order->integer("NUMEROPED"));
    for (const int number : numbers)
        if (!holdDocument(orders, number)) return false;
    for (bool found = quote->first(); found; found = quote->next())
        if (quote->text("SITUACTV") == "A" && !holdDocument(quotes, quote->integer("NUMCOTCTV")))
            return false;
    return true;
}

bool StockSharer::movesStock() {
    return ABREFLAG(counters, flg37PFAT_I_ESTOQUE) == "S";
}

int StockSharer::waitingOrders() {
    orders.setFilter("SITUAPED = 'N'");
    return int(orders.count());
}

QList<Reservation> StockSharer::ofOpenQuotes() {
    QMap<int, WaitingProducts> waiting;
    forEachWaitingItem(orders, items, [&](const Cursor& order, const Cursor& item) {
        if (leavesForCustomer(order))
            waiting[order.integer("NUMCOTPED")][item.text("CODMATPEM")] += item.number("QTDITEPEM");
    });
    QList<Reservation> reservations;
    for (bool found = quotes.first(); found; found = quotes.next()) {
        if (!holdsProducts(quotes)) continue;
        const int number = quotes.integer("NUMCOTCTV");
        forEachItem(items, number, "C", [&](const Cursor& item) {
            const QString product = item.text("CODMATPEM");
            reservations.append(
                {product, KDEPOSITO_CENTRAL, leftToOrder(item, waiting.value(number).value(product))});
        });
    }
    return reservations;
}

StockQuantities StockSharer::inOpenOrders() {
    StockQuantities quantities;
    forEachReservedItem(orders, items, [&](const Cursor& order, const Cursor& item) {
        quantities +=
            quantitiesInOrders(fmINCLUSAO, ABREFLAG(order, flg07TIPONFPED),
                               {{item.text("CODMATPEM"), item.text("CODTDEPEM"), item.number("QTDITEPEM")}});
    });
    return quantities;
}

static QString ownFolder() {
    return files::absolutePath(DMFATURA.TBFATURPED.folder()).toUpper() + "\\";
}

// Empty without a register of companies.
static QStringList foldersOfAll() {
    return hooks.foldersOfSharers(ESTOQMAT.table)("FATURPED");
}

std::optional<std::list<StockSharer>> otherStockSharers() {
    std::list<StockSharer> others;
    for (const QString& folder : foldersOfAll())
        if (folder != ownFolder() && !others.emplace_back(folder).open()) return {};
    return others;
}

// Of products that hold something, or are to.
static bool lockProductsOf(const StockQuantities& inOrders, const QList<Reservation>& ofQuotes) {
    QStringList codes;
    for (const auto& [position, quantity] : inOrders) codes << position.product;
    for (const Reservation& reservation : ofQuotes) codes << reservation.product;
    for (const auto& [table, code] :
         {std::pair{&ESTOQMAT.table, "CODIGOMAT"}, {&DMESTOQUE.TBESTOQdep, "CODMATDEP"}}) {
        const auto record = cursorByKey(*table);
        for (bool found = record->first(); found; found = record->next())
            if (record->number("QTDEPED") != 0 || record->number("QTDEJACOT") != 0)
                codes << record->text(code);
    }
    return lockProducts(codes);
}

static bool release(Table& table, const char* column) {
    return visitRecords(table, "Aguarde. Verificando o " + OBTENCAOdoNOMEdoARQUIVO(table) + "...",
                        [&] { return table.number(column) == 0 || writeColumn(table, column, 0); });
}

bool recountReservations() {
    REGISTRA("recountReservations");
    if (!znGERAL.IS_I_ESTOQUE) return true;
    const OpenTables tables(DMARQUIVOS.TBARQINS, ESTOQMAT_ARQUIVOS());
    auto companies = otherStockSharers();
    if (!tables || !companies) return false;
    std::list<StockSharer> own;
    const QStringList folders = foldersOfAll();
    if ((folders.isEmpty() || folders.contains(ownFolder())) && !own.emplace_back(ownFolder()).open())
        return false;
    for (auto* some : {&own, &*companies})
        some->remove_if([](StockSharer& company) { return !company.movesStock(); });
    return allOrNothing([&] {
        if (!lockCounters() || !std::ranges::all_of(own, &StockSharer::hold) ||
            !std::ranges::all_of(*companies, &StockSharer::hold))
            return false;
        StockQuantities inOrders;
        QList<Reservation> ofQuotes;
        for (auto* some : {&own, &*companies})
            for (StockSharer& company : *some) {
                inOrders += company.inOpenOrders();
                ofQuotes += company.ofOpenQuotes();
            }
        if (!lockProductsOf(inOrders, ofQuotes)) return false;
        for (const char* column : {"QTDEPED", "QTDEJACOT"})
            for (Table* table : Tables{&ESTOQMAT.table, &DMESTOQUE.TBESTOQdep})
                if (!release(*table, column)) return false;
        return changeQuantitiesInOrders(inOrders) &&
               ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(fmINCLUSAO, ofQuotes);
    });
}

void releaseDeliveredGoods() {
    Table& installation = DMARQUIVOS.TBARQINS;
    const OpenTables opened(installation, ABRE_NAO_TEM_INDICE);
    if (!opened) return;
    // In the morning all stations are started together: while one is at it, the others don't wait for their turn.
    const QString done = kReservationsCounted, doneToday = kReservationsCountedToday,
                  state = ABREFLAG(flg77RESFALTAENT);
    const bool isNextDay = znGERAL.DATADIA > znGERAL.KDATAanteriorDIA;
    if (state == done || (state == doneToday && !isNextDay) || !installation.edit()) return;
    installation.cancel();
    if (correctFormerDeliveries() && findFormerContractOrders() && deliverFormerGroupedOrders() &&
        recountReservations())
        (void)GRAVAFLAG(flg77RESFALTAENT, state == doneToday ? done : doneToday);
}
