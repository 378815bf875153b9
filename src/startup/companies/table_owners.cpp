#include "startup/companies/table_owners.h"

#include <optional>

#include "framework/state/state.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "startup/entry/table_folders.h"

QString folderOfCompany(const QString& EMPDIRETOR) {
    return znGERAL.KDIR_RAIZCOMDRIVE + "\\" + EMPDIRETOR.trimmed();
}

// Folders are compared in one form: whole, in upper case, ending in "\".
static QString comparable(const QString& folder) {
    QString whole = files::absolutePath(folder).toUpper();
    if (!whole.endsWith('\\')) whole += '\\';
    return whole;
}

// The table that a file belongs to, "LIVRODOC" for each of its months.
static QString tableOf(const QString& fileName) {
    const QString name = fileName.section('.', 0, 0).toUpper();
    constexpr int installationTables = 64;  // all modules' have this number
    const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(name);
    return number == 0 || number == installationTables ? name : TBNOMEARQ(number).file;
}

// What stands with the leading table of a column. Some tables follow one column or another, by the modules
// that take part: they count for both.
static QStringList tablesOf(const TableFolder& group) {
    QStringList tables;
    for (const QString& name : group.tables) tables << tableOf(name);
    if (group.column == "CADCLI" || group.column == "CADFOR")
        tables << "CONTAAFI"
               << "CONTAEND"
               << "CONTATOT";
    if (group.column == "CADPLA")
        tables << "CONTBCEN"
               << "CONTBRAT";
    return tables;
}

// Where a company has its tables, by the installation records of all its modules, which may differ. Nothing
// when one of them can't be read: the user may have come to restore it.
static std::optional<QMultiMap<QString, QString>> placesOfTables(const QString& companyFolder) try {
    QMultiMap<QString, QString> places;
    for (const QString& name : files::list(companyFolder + "*INS.DBF", files::Entries::Files)) {
        Table record(companyFolder + name);
        if (!record.open(OpenMode::Shared, IndexUse::Ignore)) return {};
        for (const TableFolder& group : tableFolders()) {
            if (record.columnIndex(group.column) < 0) continue;
            const QString path = record.text(group.column);
            const qsizetype end = path.lastIndexOf('\\') + 1;
            const QString folder = end ? comparable(path.left(end)) : companyFolder;
            for (const QString& table : tablesOf(group)) places.insert(table, folder);
        }
    }
    return places;
} catch (const TableError&) {
    return {};
}

// False when the register of companies is in use; without one there is only one company.
static bool forEachCompany(const std::function<void(const QString& name, const QString& folder)>& use) {
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    if (!companies.isOpen() && !files::fileExists(companies.path())) return true;
    const OpenTables opened(companies, ABRE_SEM_INDICE);
    if (!opened) return false;
    const auto company = companies.newCursor();
    company->setFilter("");
    for (bool found = company->first(); found; found = company->next())
        use(company->text("EMPNOME"), comparable(folderOfCompany(company->text("EMPDIRETOR"))));
    return true;
}

std::function<QStringList(const QString& table)> foldersOfSharers(const Table& shared) {
    const QString name = tableOf(shared.fileName()), here = comparable(files::absolutePath(shared.folder()));
    QMap<QString, QMultiMap<QString, QString>> sharers;  // by their own folder
    forEachCompany([&](const QString&, const QString& folder) {
        const auto places = placesOfTables(folder);
        if (places && places->contains(name, here)) sharers[folder] = *places;
    });
    return [sharers](const QString& table) {
        QStringList folders;
        for (const auto& [own, places] : sharers.asKeyValueRange())
            folders += places.contains(tableOf(table)) ? QStringList(places.values(tableOf(table)))
                                                       : QStringList{own};
        folders.removeDuplicates();
        return folders;
    };
}

TableOwners::TableOwners(const QString& folder) : m_folder(comparable(folder)) {
    m_places = placesOfTables(m_folder).value_or(QMultiMap<QString, QString>());
    bool isKnown = false, isWhole = false;
    try {
        isWhole = forEachCompany([&](const QString& company, const QString& other) {
            if (other != m_folder) {
                noteSharedTables(company, other);
            } else if (std::exchange(isKnown, true)) {
                // A second company in the same folder.
                m_isDoubtful = true;
                m_users << company;
            }
        });
    } catch (const TableError&) {
        // The register may be what is to be restored.
    }
    if (!isWhole) m_isDoubtful = true;
}

void TableOwners::noteSharedTables(const QString& company, const QString& folder) {
    const auto places = placesOfTables(folder);
    if (!places) m_isDoubtful = true;
    const QStringList shared = places ? places->keys(m_folder) : QStringList();
    if (!places || !shared.isEmpty()) m_users << company;
    m_shared += shared;
}

// Whether a file here was left behind when the company began to work with another one's table.
bool TableOwners::isLeftBehind(const QString& table, const QString& fileName) const {
    const QStringList places = m_places.values(table);
    return !places.isEmpty() && !places.contains(m_folder) &&
           std::any_of(places.begin(), places.end(),
                       [&](const QString& folder) { return files::fileExists(folder + fileName); });
}

TableOwner TableOwners::ownerOf(const QString& tableFile) const {
    const QString path = files::absolutePath(tableFile).toUpper();
    const QString fileName = path.section('\\', -1), table = tableOf(fileName);
    if (path != m_folder + fileName || isLeftBehind(table, fileName)) return TableOwner::Other;
    return m_isDoubtful || m_shared.contains(table) ? TableOwner::Shared : TableOwner::Company;
}

TableOwner TableOwners::ownerOf(const Table& table) const {
    return ownerOf(table.path());
}
