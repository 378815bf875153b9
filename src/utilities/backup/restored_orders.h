// After a restore common tables that stand with another company, and aren't in the backup, have what this company's orders
// did since.
#pragma once

#include <QStringList>

// They get what goes with the orders and quotes as the backup has them: goods, titles, monthly billing, accounting
// entries, reservations. Notes whose orders are lost stay as they are. `former` is the folder with the replaced tables.
void followRestoredOrders(const QString& former);

// No file tells of them, as it does of goods.
QStringList serviceNotesCancelledSince(const QString& former);
