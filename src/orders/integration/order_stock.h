// An open order reserves its products; an issued one has moved them. All of these have nothing to do without
// the integration with the stock, and belong inside a ChangeGroup that has locked the products. False puts it
// back, with the reason in KMENS_GERAL unless the user was told.
#pragma once

#include "orders/integration/open_orders.h"
#include "orders/record/order.h"

// Of an alteration: in place of what the order has reserved before it.
[[nodiscard]] bool reserveProducts(const StoredOrder& order, const StoredOrder* before = nullptr);
[[nodiscard]] bool releaseProducts(const StoredOrder& order);
// A contract order that bills another one holds the goods in its place.
[[nodiscard]] bool passToContractOrder(const StoredOrder& grouped);
[[nodiscard]] bool takeFromContractOrder(const StoredOrder& grouped);

// In place of the reservation.
[[nodiscard]] bool moveProducts(const TmanFATURPED& note);
[[nodiscard]] bool takeBackMovements(const StoredOrder& note);
// Whether that finds none, though the note has moved goods: they went from a register that the company has
// left since.
bool hasLostMovements(const StoredOrder& note);

// The products whose stock the order changes, and the unit cost of one that is bought.
QStringList productsOf(const StoredOrder& order);
struct CostRules {
    bool includesIpi = true, deductsIcms = false, isImport = false;
};
double purchaseCostOf(const StoredOrder& order, const TTKTBPEMSERePRO& line, const CostRules& rules);
