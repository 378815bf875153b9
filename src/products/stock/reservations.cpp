#include "products/stock/reservations.h"

#include "framework/state/trace.h"
#include "products/catalogue/products.h"
#include "products/stock/stock_changes.h"

static StockQuantities quantitiesOf(const QList<Reservation>& reservations, int sign) {
    StockQuantities quantities;
    for (const auto& [product, deposit, quantity] : reservations)
        quantities.append({{product, deposit}, sign * quantity});
    return quantities;
}

static bool add(const QString& column, const StockQuantities& quantities) {
    QStringList products;
    for (const auto& [position, quantity] : quantities) products << position.product;
    return changeStock([&] { return lockProducts(products) && addQuantities(column, quantities); });
}

StockQuantities quantitiesInOrders(TfmINCALT mode, const QString& noteType,
                                   const QList<Reservation>& reservations) {
    return quantitiesOf(reservations, (mode == fmINCLUSAO) == (noteType == "S") ? -1 : 1);
}

bool changeQuantitiesInOrders(const StockQuantities& quantities) {
    REGISTRA("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA");
    return add("QTDEPED", quantities);
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(TfmINCALT mode, const QString& noteType,
                                         const QList<Reservation>& reservations) {
    return changeQuantitiesInOrders(quantitiesInOrders(mode, noteType, reservations));
}

bool ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(TfmINCALT mode, const QList<Reservation>& reservations) {
    REGISTRA("ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA");
    return add("QTDEJACOT", quantitiesOf(reservations, mode == fmINCLUSAO ? -1 : 1));
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(TfmINCALT mode, const QList<Reservation>& expected) {
    REGISTRA("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA");
    return add("QTDEJACOM", quantitiesOf(expected, mode == fmINCLUSAO ? 1 : -1));
}
