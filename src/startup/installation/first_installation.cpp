#include "startup/installation/first_installation.h"

#include <QDir>
#include <QFile>

#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/delivered_records.h"
#include "platform/files/file_operations.h"
#include "platform/files/ini_file.h"
#include "platform/tables/table_files.h"
#include "startup/installation/first_records.h"

static constexpr const char* workFolderStem = "NOVAINST";

static bool isEmpty(const QString& folder) {
    return files::list(folder + "\\*").isEmpty();
}

// What interrupted starts have left; younger ones may belong to a station that is at work.
static void removeLeftovers(const QString& parent) {
    for (const QString& name : files::list(parent + workFolderStem + "*", files::Entries::Folders)) {
        if (files::fileTime(parent + name) < QDateTime::currentDateTime().addSecs(-3600))
            files::removeTree(parent + name);
    }
}

// A table of which there is one for each month has a file for each.
static QStringList filesOf(const QString& table) {
    const QString monthly = table == "LIVRODOC" ? "LIVRON" : table == "CONTBLXX" ? "CONTBL" : "";
    if (monthly.isEmpty()) return {table};
    QStringList names;
    for (int month = 1; month <= 12; ++month)
        names << monthly + QString::number(month).rightJustified(2, '0');
    return names;
}

static void makeTables(const QString& folder) {
    for (const QString& file : QDir(":/schema").entryList({"*.txt"})) {
        const QString table = file.section('.', 0, 0);
        const Structure& structure = *Structure::expected(table);
        for (const QString& name : filesOf(table))
            createTable(folder + name + (structure.kind == TableKind::Adt ? ".ADT" : ".DBF"), structure);
    }
}

static void makeInstallation(const QString& root, const QString& finalRoot) {
    const QString company = "\\" + KDIR_PRIMEIRA_EMPRESA + "\\";
    const QString folder = root + company;
    const QString finalFolder = (finalRoot.startsWith('\\') ? finalRoot : finalRoot.mid(2)) + company;
    if (!files::makeFolder(folder))
        throw std::runtime_error(("Não foi possível criar a pasta " + folder).toStdString());
    makeTables(folder);
    fillDeliveredTables(folder);
    addFirstRecords(folder, finalFolder);
    QFile logo(":/resources/pictures/ZUNOLOGO.BMP");  // companies may put their own in its place
    if (!logo.open(QFile::ReadOnly) || !files::writeFile(root + "\\ZUNOLOGO.BMP", logo.readAll()) ||
        !IniFile(root + "\\ZUNOINST.INI").setValue("EMPRESAS", "DIRTABEMP", finalFolder + "ZUNOEMPR.DBF"))
        throw std::runtime_error(("Não foi possível gravar na pasta " + root).toStdString());
}

bool makeFirstInstallation(const QString& rootFolder) {
    REGISTRA("makeFirstInstallation");
    if (files::folderExists(rootFolder) && !isEmpty(rootFolder)) return false;
    const QString parent = rootFolder.left(rootFolder.lastIndexOf('\\') + 1);
    files::makeFolder(parent);
    removeLeftovers(parent);
    const QString work = files::temporaryPath(parent, workFolderStem, "");
    try {
        makeInstallation(work, rootFolder);
    } catch (...) {
        files::removeTree(work);
        throw;
    }
    files::removeFolder(rootFolder);  // only when it is still empty
    if (files::renameFile(work, rootFolder)) return true;
    files::removeTree(work);
    // Another station was quicker.
    if (files::folderExists(rootFolder) && !isEmpty(rootFolder)) return false;
    throw std::runtime_error(("Não foi possível criar a pasta " + rootFolder).toStdString());
}
