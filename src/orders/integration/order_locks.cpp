#include "orders/integration/order_locks.h"

#include "finance/commitments/commitment_party.h"
#include "finance/commitments/commitment_tables.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "orders/integration/order_stock.h"
#include "orders/integration/quote_link.h"
#include "orders/order_tables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/stock/movements.h"

bool lockCustomersAndProducts(std::initializer_list<const StoredOrder*> orders) {
    QStringList customers, products;
    for (const StoredOrder* order : orders) {
        if (!order) continue;
        customers << order->campCODCLIPED;
        products << productsOf(*order);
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
    if (*stored.asLoaded == loaded) return holdQuote(loaded.campNUMCOTPED);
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
