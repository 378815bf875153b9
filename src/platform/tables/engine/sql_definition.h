// CREATE, ALTER and DROP TABLE, which SQLite cannot do on our files.
#pragma once

#include <optional>

#include "platform/tables/engine/sql_text.h"
#include "platform/tables/structure.h"

// Which file of a folder a table's name means.
class SqlFolder {
  public:
    SqlFolder(const QString& folder, std::optional<TableKind> kind) : m_folder(folder), m_kind(kind) {}
    // The stored path, whether or not the file exists; throws when the name would leave the folder.
    QString pathOf(const QString& name) const;

  private:
    QString m_folder;
    std::optional<TableKind> m_kind;
};

// Runs the statement if it is one of these; false for all others.
bool runDefinition(const QList<SqlToken>& tokens, const SqlFolder& folder);
