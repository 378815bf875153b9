// An order that a file has brought, on its way into the tables. Those of orders are open.
#pragma once

#include "fiscal_files/imports/order_records.h"

// The order that was made of it before, in this file or another: its day, value and number, for senders may
// begin with their keys anew. Empty: none. One that was cancelled, or may be the same, becomes a warning.
QString placeInRegister(OrderOfFile& read);

// Checks it, completes it from the registers as typing would, and saves it. Returns all that is wrong with
// it; nothing of it was written then.
QStringList recordOrderOfFile(OrderOfFile& read);
