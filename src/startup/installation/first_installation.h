// The installation that the program makes for itself where there is none.
#pragma once

#include <QString>

// The folder of the first company below the root folder; the program starts in it.
inline const QString KDIR_PRIMEIRA_EMPRESA = "EMPRESA1";

// When the root folder ("C:\ZUNO") does not exist or is empty: makes it, with one company, all its tables and
// one user. Whatever stands in a root folder is left alone. The whole installation appears at once, so that a
// start which was interrupted leaves none behind. Returns whether one was made; what goes wrong (no room on
// the disk, no right to write) is thrown.
bool makeFirstInstallation(const QString& rootFolder);
