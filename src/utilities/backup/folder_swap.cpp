#include "utilities/backup/folder_swap.h"

#include "platform/files/file_operations.h"
#include "platform/tables/interrupted_changes.h"
#include "platform/tables/table_files.h"
#include "utilities/backup/backup_set.h"

QStringList filesIn(const QString& folder, const QString& extension) {
    QStringList names = files::list(folder + "\\*." + extension, files::Entries::Files);
    for (QString& name : names) name = name.toUpper();
    names.removeDuplicates();  // a Linux disk can hold both
    return names;
}

static QStringList tablesIn(const QString& folder) {
    return filesIn(folder, "DBF") + filesIn(folder, "ADT");
}

static bool moveFiles(const QStringList& names, const QString& from, const QString& to) {
    return std::ranges::all_of(
        names, [&](const QString& name) { return files::moveFile(from + "\\" + name, to + "\\" + name); });
}

bool FolderSwap::begin() const {
    return finish() && files::removeTree(newFolder()) && files::makeFolder(newFolder());
}

void FolderSwap::discard() const {
    files::removeTree(newFolder());
}

bool FolderSwap::commit() const {
    const bool isDone = files::removeTree(oldFolder()) && files::makeFolder(oldFolder()) &&
                        files::renameFile(newFolder(), readyFolder()) && finish();
    discard();
    return isDone;
}

bool FolderSwap::isPending() const {
    return files::folderExists(readyFolder()) || files::folderExists(movingFolder());
}

QStringList FolderSwap::replacedFiles() const {
    QStringList names = filesIn(m_folder);
    if (m_replaced == AllFiles) return names;
    QStringList coming = filesIn(readyFolder());
    for (const QString& table : tablesIn(readyFolder())) coming << indexPath(table);
    names.removeIf([&](const QString& name) { return !coming.contains(name); });
    return names;
}

// When one of them won't go, the others come back and the swap is called off. So it is when another station has a
// table open: it would go on writing into the old one. Once they have gone nobody can open them any more. A dead
// station's transaction is settled while neither set is there: later it would be rolled back into the new tables.
bool FolderSwap::retireOldFiles() const {
    if (moveFiles(replacedFiles(), m_folder, oldFolder()) && TablesHeld(oldFolder()).inUse().isEmpty() &&
        settleInterruptedChanges(m_folder) && files::renameFile(readyFolder(), movingFolder()))
        return true;
    if (moveFiles(filesIn(oldFolder()), oldFolder(), m_folder) &&
        files::renameFile(readyFolder(), newFolder()))
        files::removeFolder(oldFolder());
    return false;
}

// One that had been lost is replaced, too: whoever looks for it among the old files finds an empty one.
bool FolderSwap::noteLostTables() const {
    return std::ranges::all_of(tablesIn(movingFolder()), [&](const QString& name) {
        const QString old = oldFolder() + "\\" + name;
        return files::fileExists(old) || files::writeFile(old, {});
    });
}

bool FolderSwap::finish() const {
    if (files::folderExists(readyFolder()) && !retireOldFiles()) return false;
    if (!files::folderExists(movingFolder())) return true;
    if (m_replaced == SameTables && !noteLostTables()) return false;
    return moveFiles(filesIn(movingFolder()), movingFolder(), m_folder) && files::removeTree(movingFolder());
}
