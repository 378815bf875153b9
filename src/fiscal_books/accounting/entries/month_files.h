// The entries that accounting has posted: twelve files, CONTBL01 to CONTBL12, used again year after year.
#pragma once

#include "platform/tables/table.h"

QString CONTBLXX_ARQUIVO(int month);  // its path
// Opens a month in DMCTGERAL.TBCONTBLXX, in place of the one before. A refusal is shown.
[[nodiscard]] bool CONTBLXX_ABRE_ARQUIVO(int month, OpenMode mode = OpenMode::Shared);

// For the entry on which a month's file stands; neither opens a window.
// Adds its value to the balances of its accounts, or takes it out with the sign -1.
[[nodiscard]] bool postToAccounts(const Cursor& entry, int sign);
// Deletes it with its history; CONTBH00 is open.
[[nodiscard]] bool CONTBLXX_EXCLUSAO(Table& entry);
