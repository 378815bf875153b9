// Issuing an order of services: the one way in which it becomes an RPS, an NFS-e or a receipt.
#pragma once

#include "orders/record/order.h"

enum class ServiceDocument { Rps, Nfse, Receipt, RentalReceipt };

// What the order is issued as, or was: never an NFS-e, which the city makes of an RPS. Leaves the customers
// on the order's.
ServiceDocument documentOf(const StoredOrder& order);

// The day that it was issued on, or would be.
QDate issueDayOf(const StoredOrder& order);

// Why the order can't be issued, or an issued one not printed again; empty when it can.
QString objectionToIssuing(const TmanFATURPED& order);
QString objectionToPrinting(const StoredOrder& order);

// Number, situation and the orders grouped into it are written together, and the note is handed over to the
// other modules. `order` is loaded anew. False: nothing was written, and the user knows why. Outside any
// ChangeGroup, with the tables of tablesOfOrderChanges() open.
[[nodiscard]] bool issueServiceOrder(TmanFATURPED& order);
