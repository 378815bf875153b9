// An order that a file has brought, on its way into the tables. Those of orders are open.
#pragma once

#include "fiscal_files/imports/order_records.h"

// Checks it, completes it from the registers as typing would, and saves it. Returns all that is wrong with
// it; nothing of it was written then.
QStringList recordOrderOfFile(OrderOfFile& read);
