// A backup as it lies in its folder: the company's files under other extensions, between two control tables.
#pragma once

#include <QDate>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>

inline const QString KARQUIVO_HEADER = "ZUNOHEAD.DBF", KARQUIVO_TRAILLER = "ZUNOBACK.DBF";

// "CONTACLI.DBF" is kept as "CONTACLI.D01"; a name of no such form comes back as it is.
QString nameInBackup(const QString& name);
QString restoredName(const QString& name);
// Those files of a folder that have such a name.
QStringList backupFilesIn(const QString& folder);

// What a backup of the folder takes, in its order, with the control tables at both ends.
QStringList filesToBackUp(const QString& dataFolder);

class Table;

// Keeps all other stations, also this user's own, out of the tables of a folder. What one of them writes into
// several tables would else be copied by halves.
class TablesHeld {
  public:
    explicit TablesHeld(const QString& folder);
    ~TablesHeld();
    const QString& inUse() const { return m_inUse; }  // the table that another station has; empty: none

  private:
    std::vector<std::unique_ptr<Table>> m_tables;
    QString m_inUse;
};

struct BackupLabel {
    static constexpr int FolderWidth = 30;
    QString sourceFolder;  // cut at that width
    QDate day;
    int files = 0;   // 0: not known
    QString digest;  // of all files before the trailer; older backups have none
};
// Nothing when the trailer is missing, or a control table can't be read.
std::optional<BackupLabel> readBackupLabel(const QString& folder);

// Called before each file.
using FileStep = std::function<void(const QString& name)>;

// Both copy into an empty folder and compare each copy with its source. They return what went wrong, in words
// for the user; nothing when the copy is whole.
[[nodiscard]] QString writeBackup(const QString& dataFolder, const QStringList& names, const QString& target,
                                  const FileStep& step);
[[nodiscard]] QString unpackBackup(const QString& folder, const BackupLabel& label, const QString& target,
                                   const FileStep& step);

// Opens the table and closes it again, which puts back what a dead station has left half written.
enum class TableState { Usable, InUse, Damaged };
TableState probeTable(const QString& path, bool exclusively);
