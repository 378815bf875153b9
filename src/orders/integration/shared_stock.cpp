#include "orders/integration/shared_stock.h"

#include "billing_tables/billing_parameters.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/ui/progress.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/numbering.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_stages.h"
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

bool StockSharer::hold() {
    return holdRecord(counters);
}

bool StockSharer::movesStock() {
    return ABREFLAG(counters, flg37PFAT_I_ESTOQUE) == "S";
}

int StockSharer::waitingOrders() {
    orders.setFilter("SITUAPED = 'N'");
    return int(orders.count());
}

static void forEachItem(Table& items, int document, const char* kind, const std::function<void()>& work) {
    for (bool found = items.seekPrefix(QString::number(document).rightJustified(7) + kind);
         found && items.integer("NUMPEDPEM") == document && items.text("TIPODOCPEM") == kind;
         found = items.next())
        work();
}

QList<Reservation> StockSharer::ofOpenQuotes() {
    QList<Reservation> reservations;
    for (bool found = quotes.first(); found; found = quotes.next())
        if (holdsProducts(quotes))
            forEachItem(items, quotes.integer("NUMCOTCTV"), "C", [&] {
                reservations.append({items.text("CODMATPEM"), KDEPOSITO_CENTRAL, leftToDeliver(items)});
            });
    return reservations;
}

// Also in those whose note is issued and not posted yet, but not in those that a contract's order has taken over.
StockQuantities StockSharer::inOpenOrders() {
    const auto holds = [](const OrderStage& order) {
        return order.SITUAPED == "N" || (order.SITUAPED == "S" && order.hasOutstandingPostings);
    };
    StockQuantities quantities;
    for (const quint32 record : ordersAt(orders, holds)) {
        if (!orders.goTo(record) ||
            (orders.text("SITUAPED") == "S" && ABREFLAG(orders, flg21INTEGRACAO) != "P") ||
            (orders.text("EMITENFPED") == "M" && !ABREFLAG(orders, flg23a29PEDCONTRATO).isEmpty()))
            continue;
        QList<Reservation> reservations;
        forEachItem(items, orders.integer("NUMEROPED"), "M", [&] {
            if (ABREFLAG(items, flg03MOVESTPEM) != "N")
                reservations.append(
                    {items.text("CODMATPEM"), items.text("CODTDEPEM"), items.number("QTDITEPEM")});
        });
        quantities += quantitiesInOrders(fmINCLUSAO, ABREFLAG(orders, flg07TIPONFPED), reservations);
    }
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
        if (!lockCounters() || !std::ranges::all_of(*companies, &StockSharer::hold)) return false;
        StockQuantities inOrders;
        QList<Reservation> ofQuotes;
        for (auto* some : {&own, &*companies})
            for (StockSharer& company : *some) {
                inOrders += company.inOpenOrders();
                ofQuotes += company.ofOpenQuotes();
            }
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
    if (!opened || !znGERAL.IS_I_ESTOQUE) return;
    // In the morning all stations are started together: while one is at it, the others don't wait for their turn.
    if (ABREFLAG(flg77RESFALTAENT) == "S" || !installation.edit()) return;
    installation.cancel();
    if (recountReservations()) (void)GRAVAFLAG(flg77RESFALTAENT, "S");
}
