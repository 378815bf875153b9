// The tables of a folder that have lost records. The user was told, and the files don't show it any more, but
// the former backup may have their last whole copy.
#pragma once

#include <QStringList>

#include "framework/state/ini.h"

// A backup has a copy of these settings under another name.
QStringList damagedTablesOf(const QString& folder, const QString& settings = kCompanySettings);
void noteDamagedTables(const QString& folder, const QStringList& names);
