// The receivables of an order, one for each instalment. All that writes belongs inside a ChangeGroup; false
// puts it back, with the reason in KMENS_GERAL unless the user was told.
#pragma once

#include "orders/record/order.h"

// Of the instalment, counted from 1: "DUP000123-03/01", or the typed reference.
QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const TmanFATURPED& order, int instalment);

// Those under which the order's receivables were filed.
QStringList receivablesOf(const StoredOrder& order);

// One that has been paid goes only when the user says so, also when that happens during the question about
// another. For before the ChangeGroup. All of the order's, or those that he doesn't keep.
[[nodiscard]] bool mayDeleteReceivables(const StoredOrder& order);
[[nodiscard]] QStringList receivablesToDelete(const QString& customer, QStringList references);

// Of a note that never came to be: deletes them. One that has been paid, or that may not be deleted, stays, and
// the user is told.
[[nodiscard]] bool withdrawReceivables(const StoredOrder& order);

// Whether the order may file its receivables under the reference typed: under that of another order they would
// take the place of that one's. Inside a ChangeGroup.
[[nodiscard]] bool isReferenceFree(const TmanFATURPED& order);

// Makes or rewrites them, and notes their references in the instalments, here and in their table. A typed
// reference that has been paid is an advance payment: nothing is made then.
[[nodiscard]] bool FATURPED_TRATA_INTEGRACAOcomCONTASaRECEBER(TmanFATURPED& order);

// For a note that was issued without them: makes those that are nowhere, open, settled or suspended, and
// leaves the others as they are. Notes the references as above.
struct AddedReceivables {
    int written = 0, existing = 0;
};
[[nodiscard]] bool addMissingReceivables(TmanFATURPED& order, AddedReceivables& added);

// Before an alteration is written: deletes the receivables that the order had and has no longer; the others
// remain its own. Refuses to change what is owed when a part of it has been paid.
[[nodiscard]] bool dropFormerReceivables(TmanFATURPED& order, const StoredOrder& stored);
