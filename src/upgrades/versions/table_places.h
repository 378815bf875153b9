// Where the files of a table are while the version changes: the data modules have no folders yet.
#pragma once

#include <QStringList>

struct TableFile;

// The table's file, or its twelve, whether they exist or not. Where the installation record, which is open,
// names a file that is called otherwise, that one too, or that one alone when the usual one is not there.
QStringList pathsToUpgrade(const TableFile& file);
