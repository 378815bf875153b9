#include "framework/tables/damaged_tables.h"

#include "platform/files/ini_file.h"

constexpr const char *kSection = "BACKUP", *kKey = "ARQUIVOSDANIFICADOS";

static IniFile settingsIn(const QString& folder) {
    return IniFile(folder + "\\EMPREINI.INI");
}

QStringList damagedTablesOf(const QString& folder) {
    return settingsIn(folder).value(kSection, kKey).split(' ', Qt::SkipEmptyParts);
}

void noteDamagedTables(const QString& folder, const QStringList& names) {
    if (names != damagedTablesOf(folder)) (void)settingsIn(folder).setValue(kSection, kKey, names.join(' '));
}
