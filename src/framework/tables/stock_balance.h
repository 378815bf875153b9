// The balance record of a product in a place.
#pragma once

#include <QString>

// Puts DMESTOQUE.TBESTOQsal, open in its usual order, on the balance of the item in that deposit, ownership
// ("E" own, "P" with others, "T" of others) and owner; creates an empty one when there is none. False: it
// could not be created.
[[nodiscard]] bool ESTOQSAL_LESALDOS(const QString& item, const QString& deposit, const QString& ownership,
                                     const QString& owner, const QString& ownerKind);
// The same for whoever holds the lock of the item: the balance is left in edit mode.
[[nodiscard]] bool editStockBalance(const QString& item, const QString& deposit, const QString& ownership,
                                    const QString& owner, const QString& ownerKind);
