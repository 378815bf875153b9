#include "products/stock/reservations.h"

#include "framework/state/trace.h"
#include "products/catalogue/products.h"
#include "products/stock/balances.h"

static bool commit(const char* column, const StockPosition& position, double quantity) {
    return changeStock([&] {
        if (!lockProducts({position.product})) return false;
        return !ESTOQMAT.seek({position.product}) ||
               (seekOrCreatePosition(position) && addQuantity(column, quantity));
    });
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(TfmINCALT mode, const QString& noteType,
                                         const Reservation& reservation) {
    const auto& [product, deposit, quantity] = reservation;
    VARIAVELREG("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA|KQTDEMOV: " + QString::number(quantity));
    const bool lowers = (mode == fmINCLUSAO) == (noteType == "S");
    return commit("QTDEPED", {product, deposit}, lowers ? -quantity : quantity);
}

bool ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(TfmINCALT mode, const QString& product, double quantity) {
    REGISTRA("ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA");
    return commit("QTDEJACOT", {product}, mode == fmINCLUSAO ? -quantity : quantity);
}

bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(TfmINCALT mode, const Reservation& expected) {
    REGISTRA("ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA");
    const auto& [product, deposit, quantity] = expected;
    return commit("QTDEJACOM", {product, deposit}, mode == fmINCLUSAO ? quantity : -quantity);
}
