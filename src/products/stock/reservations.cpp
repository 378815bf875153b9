#include "products/stock/reservations.h"

#include "framework/state/trace.h"
#include "products/catalogue/products.h"
#include "products/stock/balances.h"

static bool commit(const char* column, const QList<Reservation>& reservations, int sign) {
    QList<std::pair<StockPosition, double>> quantities;
    QStringList products;
    for (const auto& [product, deposit, quantity] : reservations) {
        quantities.append({{product, deposit}, sign * quantity});
        products << product;
    }
    return changeStock([&] { return lockProducts(products) && addQuantities(column, quantities); });
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(TfmINCALT mode, const QString& noteType,
                                         const QList<Reservation>& reservations) {
    REGISTRA("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA");
    return commit("QTDEPED", reservations, (mode == fmINCLUSAO) == (noteType == "S") ? -1 : 1);
}

bool ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(TfmINCALT mode, const QList<Reservation>& reservations) {
    REGISTRA("ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA");
    return commit("QTDEJACOT", reservations, mode == fmINCLUSAO ? -1 : 1);
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(TfmINCALT mode, const QList<Reservation>& expected) {
    REGISTRA("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA");
    return commit("QTDEJACOM", expected, mode == fmINCLUSAO ? 1 : -1);
}
