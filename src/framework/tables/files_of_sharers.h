// The files of companies that work with a table in common.
#pragma once

#include <QStringList>

class Table;

// The files that hold the table's records, as ARQUIVOSdaTABELA() names them, and behind them those of the same names
// that there are in other companies' folders, as hooks.foldersOfSharers() tells these.
QStringList ARQUIVOSdaTABELA(const Table& table, const QStringList& foldersOfOthers);
