#include "upgrades/versions/table_places.h"

#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/opening.h"
#include "platform/tables/table_files.h"
#include "upgrades/versions/table_upgrade.h"

static QString storedPath(const TableFile& file) {
    const Table& installation = DMARQUIVOS.TBARQINS;
    if (!file.column || installation.columnIndex(file.column) < 0) return {};
    const QString path = installation.text(file.column).trimmed();
    // As at the entry: the system's tables are the company's own when they are not where the record says.
    const bool isLost = file.column == QLatin1String("ZUNINS") &&
                        !tableExists(ARQUIVO_TRATAMENTOdoNOME(path, dirDIRETORIO_COMPLETO) + "ZUNOPINS.DBF");
    return isLost ? QString() : path;
}

static QStringList filesOf(const TableFile& file, const QString& path) {
    Table table;
    PREPENDENTRADA(table, path);
    table.setNumber(ARQUIVO_IDENTIFICAseuNUMEROdeTAG(file.name));
    return ARQUIVOSdaTABELA(table);
}

static QStringList usualPaths(const TableFile& file) {
    if (file.name == QLatin1String("FATURINS")) return {DMARQUIVOS.TBARQINS.path()};
    const QString folder = ARQUIVO_TRATAMENTOdoNOME(storedPath(file), dirDIRETORIO_COMPLETO);
    return filesOf(file, folder + DataModule::find(file.name)->fileName());
}

QStringList pathsToUpgrade(const TableFile& file) {
    const QStringList usual = usualPaths(file);
    const QString stored = storedPath(file);
    const QString storedName = ARQUIVO_TRATAMENTOdoNOME(stored, dirTIRAARQUIVO);
    if (!file.isNamedByColumn || storedName.isEmpty()) return usual;

    const QStringList named = filesOf(file, stored);
    QStringList paths;
    for (int i = 0; i < usual.size(); ++i) {
        const bool hasOther = named[i].compare(usual[i], Qt::CaseInsensitive) != 0 && tableExists(named[i]);
        if (hasOther) paths << named[i];
        if (!hasOther || tableExists(usual[i])) paths << usual[i];
    }
    return paths;
}
