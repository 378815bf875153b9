#include "orders/integration/order_locks.h"

#include <set>

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/order_tables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/stock/movements.h"

static QStringList productsOfQuote(int quote) {
    QStringList products;
    if (znGERAL.IS_I_ESTOQUE)
        forEachItem(*cursorByKey(DMFATURA.TBFATURPEM), quote, "C",
                    [&](const Cursor& item) { products << item.text("CODMATPEM"); });
    return products;
}

// What a quote holds of the stock, its orders don't. Also one that holds nothing: another station may just be
// changing that.
static bool holdQuote(int quote) {
    const Position position(DMFATURA.TBFATURCTV);
    return !seekQuote(quote) || holdRecord(DMFATURA.TBFATURCTV);
}

bool lockAllOf(const QList<const StoredOrder*>& orders) {
    const Position ofOrders(DMFATURA.TBFATURPED), ofHistory(DMFATURA.TBFATURHPE);
    std::set<int> quotes;
    QStringList customers, products;
    const auto take = [&](const StoredOrder& order) {
        quotes.insert(order.campNUMCOTPED);
        customers << order.campCODCLIPED;
        products << productsOf(order);
    };
    for (const StoredOrder* order : orders) {
        take(*order);
        for (TmanFATURPED& grouped : ordersGroupedIn(*order)) {
            if (!lockAndReload(grouped, grouped)) return false;
            take(grouped);
        }
    }
    for (const int number : quotes) {
        if (!holdQuote(number)) return false;
        const auto quote = recordOfQuote(number);
        if (!quote) continue;
        customers << quote->text("CODCLICTV");
        products << productsOfQuote(number);
    }
    return lockCustomersAndProducts(customers, products);
}

bool lockCustomersAndProducts(const QStringList& customers, const QStringList& products) {
    return lockPartiesOfCommitments("R", customers) && (products.isEmpty() || lockProducts(products));
}

bool areStillRegistered(const QString& customer, const TKTBPEMSERePRO& products) {
    return CONTACLI.DBSEEK(customer, msgSEM_MENSAGEM) &&
           std::ranges::all_of(liveLines(products), [](const auto& line) {
               return ESTOQMAT.DBSEEK(line.PEM_CODMATPEM, msgSEM_MENSAGEM);
           });
}

Tables tablesOfOrderChanges() {
    hooks.followSettings();
    Tables tables = PEDIDOdeVENDAS_ARQUIVOS();
    tables << &DMARQUIVOS.TBZUNOPINS;
    if (znGERAL.IS_I_ESTOQUE) tables << stockMovementTables();
    if (znGERAL.IS_I_CONTAS) tables << GRAVACAO_COMPROMISSOS_ARQUIVOS();
    return tables;
}

bool lockUnchanged(const TmanFATURPED& order) {
    TmanFATURPED stored;
    if (!lockAndReload(order, stored)) return false;
    const StoredOrder& loaded = *order.asLoaded;
    if (*stored.asLoaded == loaded) return true;
    const bool wasSent =
        stored.campRECNFEPED != loaded.campRECNFEPED || stored.campIDENFEPED != loaded.campIDENFEPED;
    const QString what = stored.campSITUAPED != loaded.campSITUAPED
                             ? (stored.isCancelled() ? "CANCELADO" : "EMITIDO")
                         : wasSent ? "ENVIADO PARA APROVAÇÃO"
                                   : "ALTERADO";
    return refuse(
        QString(
            "O PEDIDO DE VENDA FOI %1 POR OUTRA ESTAÇÃO ENQUANTO ESTAVA ABERTO NESTA. NADA FOI GRAVADO.\r\n"
            "Abra o pedido novamente.\r\nNúmero Pedido: %2")
            .arg(what)
            .arg(order.campNUMEROPED));
}
