// Whose data a table holds. Companies may share tables: one keeps them in its folder, and the installation
// records of the others point there. Whatever empties, copies or deletes the data of a company asks here
// first.
#pragma once

#include <QMap>
#include <QStringList>
#include <functional>

class Table;

enum class TableOwner {
    Company,  // this company's alone
    Shared,   // it keeps the table, but others work with it too: may be copied, nothing else
    Other,    // it stands elsewhere: another company's, or in a folder that is nobody's
};

// The tables of one company, as the installation records were when this was made.
class TableOwners {
  public:
    // Its folder with drive, "C:\DADOS\EMP01". Opens the companies register when it is closed.
    explicit TableOwners(const QString& folder);

    TableOwner ownerOf(const QString& tableFile) const;  // the path of the file
    TableOwner ownerOf(const Table& table) const;        // where the program has it now

    // In which folders this company has the table, by its name.
    QStringList placesOf(const QString& table) const { return m_places.values(table); }
    // The names of the companies that work with tables of this one. One whose records can't be read now
    // counts as well.
    QStringList otherUsers() const { return m_users; }

  private:
    void noteSharedTables(const QString& company, const QString& folder);
    bool isLeftBehind(const QString& table, const QString& fileName) const;

    QString m_folder;
    QMultiMap<QString, QString> m_places;  // where this company has its tables
    QStringList m_shared;                  // tables here that others work with
    QStringList m_users;
    bool m_isDoubtful = false;  // somebody's records can't be read: everything may be shared
};

// For a table that other companies may work with too: tells in which folders those have another table, by its
// name.
std::function<QStringList(const QString& table)> foldersOfSharers(const Table& shared);

// "C:\DADOS\EMP01", for a folder as the companies register names it.
QString folderOfCompany(const QString& EMPDIRETOR);
