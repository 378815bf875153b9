#include "framework/tables/damaged_tables.h"

#include "platform/files/ini_file.h"

constexpr const char *kSection = "BACKUP", *kKey = "ARQUIVOSDANIFICADOS";

QStringList damagedTablesOf(const QString& folder, const QString& settings) {
    return IniFile(folder + "\\" + settings).value(kSection, kKey).split(' ', Qt::SkipEmptyParts);
}

void noteDamagedTables(const QString& folder, const QStringList& names) {
    if (names != damagedTablesOf(folder))
        (void)IniFile(folder + "\\" + kCompanySettings).setValue(kSection, kKey, names.join(' '));
}
