#include "orders/integration/issue_dates.h"

#include "framework/text/conversions.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/order_locks.h"
#include "orders/record/order_store.h"

using TznOBRVCL::DTOC;

void dateNote(StoredOrder& order, const QDate& issued) {
    order.campDATCONTPED = issued;
    if (order.campVECTOPED.isValid()) order.campVECTOPED = qMax(order.campVECTOPED, issued);
    for (TKTBFATURA& instalment : order.KTBFATURA) {
        QDate& due = instalment.PAR_VECTOPAR;
        if (!due.isValid() || due >= issued) continue;
        if (instalment.PAR_VECPARTXT == DTOC(due)) instalment.PAR_VECPARTXT = DTOC(issued);
        due = issued;
    }
}

bool writeDueDates(const TmanFATURPED& order) {
    const StoredOrder& former = *order.asLoaded;
    if (std::ranges::equal(order.KTBFATURA, former.KTBFATURA, {}, &TKTBFATURA::PAR_VECTOPAR,
                           &TKTBFATURA::PAR_VECTOPAR))
        return true;
    const OpenTables tables(tablesOfOrderChanges());
    return tables && writeOrderColumns(order, {"VECTOPED"}) &&
           lockCustomersAndProducts({order.campCODCLIPED}, {}) && moveBilledInstalments(former, order) &&
           FATURPAR_GRAVAITEM(order.campNUMEROPED, order.KTBFATURA);
}
