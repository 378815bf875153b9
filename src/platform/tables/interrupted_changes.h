// For whoever exchanges table files from outside.
#pragma once

#include <QString>

// Puts back what dead stations have left half done in a folder's tables, and forgets it for the tables that
// are not there: former images must never reach another file that gets such a table's name. False when a
// table or a folder that is needed for it can't be had.
[[nodiscard]] bool settleInterruptedChanges(const QString& folder);
