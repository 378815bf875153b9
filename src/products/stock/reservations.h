// What open orders and quotes hold of a product and what purchase orders will bring, in its record and in the
// position of the company's own goods.
//
// fmINCLUSAO reserves, any other mode releases. ESTOQMAT and ESTOQDEP are open, and ESTOQMAT stays where it
// stands; an unknown product is passed over. Made for the caller's ChangeGroup, after lockProducts(). False:
// nothing was changed, the reason in KMENS_GERAL unless the user knows it.
#pragma once

#include <QString>

#include "framework/state/options.h"
#include "products/stock/positions.h"

struct Reservation {
    QString product, deposit;
    double quantity = 0;
};

// An outgoing order (note type "S") lowers what is available, an incoming one raises it.
[[nodiscard]] bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeVENDA(TfmINCALT mode, const QString& noteType,
                                                       const QList<Reservation>& reservations);
// The same in two steps, for several orders at once or along with what else changes the stock.
StockQuantities quantitiesInOrders(TfmINCALT mode, const QString& noteType,
                                   const QList<Reservation>& reservations);
[[nodiscard]] bool changeQuantitiesInOrders(const StockQuantities& quantities);
// Quotes always hold in the central deposit.
[[nodiscard]] bool ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(TfmINCALT mode,
                                                        const QList<Reservation>& reservations);
// Purchase orders raise what is available.
[[nodiscard]] bool ESTOQMAT_ATUALIZA_JAEMPEDIDOdeCOMPRA(TfmINCALT mode, const QList<Reservation>& expected);
