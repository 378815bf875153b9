#include "order_forms/typing/renewed_lines.h"

#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customer_prices.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;

// A customer's own price is not for others, and holds for him whatever was typed for another: he can't have one typed.
void renewPrice(Line& line, const QString& customer, const QString& former) {
    const auto hasOwn = [&](const QString& code) { return CONTATPR.seek({code, line.PEM_CODMATPEM}); };
    if (!(hasOwn(customer) || hasOwn(former)) || !ESTOQMAT.seek({line.PEM_CODMATPEM})) return;
    const QString& table = line.PEM_CODPREPEM;
    const auto priceOf = [&](const QString& code) {
        const SalePrice price = table.isEmpty() ? proposedPrice(code) : IDENTIFICA_PRECOdeVENDA(table, code);
        return priceFor(line.PEM_UNIVALPEM, price.value, ABREFLAG(flg04UNIVALMAT));
    };
    const double proposed = priceOf(former), renewed = priceOf(customer);
    const auto asTyped = [](double price) { return FLOAT_ROUND(price, 4); };
    // One that nobody knows for the new customer is 0, and has to be typed before the order is saved.
    const bool wasProposed = asTyped(line.PEM_CUSDIGPEM) == asTyped(proposed);
    if (wasProposed || (hasOwn(customer) && renewed != 0)) line.PEM_CUSDIGPEM = renewed;
}

void renewProducts(Order& order, const Order& typed) {
    const bool isTotal = order.KISINFVALTOT, wasTotal = typed.KISINFVALTOT;
    const QString &customer = order.campCODCLIPED, &former = typed.campCODCLIPED;
    const bool isReturn = IDENTIFICAseCFOPdeDEVOLUCAO(order.campCODFISPED1);  // at the price of its sale
    for (Line& line : order.KTBPEDPRODUTOS) {
        if (customer != former) {
            takeIcmsRates(order, line.PEM_CLASFISPEM, line);
            if (!wasTotal && !isReturn && line.isLive()) renewPrice(line, customer, former);
        }
        if (isTotal != wasTotal) restateTypedValue(line, isTotal);
    }
    followHeader(order, typed, Followers::AllLines);
}

}  // namespace

void renewLines(TmanFATURPED& order, const TmanFATURPED& typed) {
    order.KTBPEDPRODUTOS = typed.KTBPEDPRODUTOS;
    order.KTBPEDSERVICOS = typed.KTBPEDSERVICOS;
    renewProducts(order, typed);
    followCustomersState(order, typed);
    renewWithholdings(order.KTBPEDSERVICOS, typed, order);
}
