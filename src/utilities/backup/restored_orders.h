// After a restore common tables that stand with another company, and aren't in the backup, have what this company's orders
// did since.
#pragma once

#include <QStringList>

// Orders that are open again find the titles of the note that they had; quotes that were written off are not owed any more.
// What left the stock for them, and would leave once more, is taken back, and what they hold is counted anew. `former` is the folder with the replaced tables.
void followRestoredOrders(const QString& former);

// No file tells of them, as it does of goods.
QStringList serviceNotesCancelledSince(const QString& former);
