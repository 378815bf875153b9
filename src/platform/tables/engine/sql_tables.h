// Shows the table files of a folder to SQLite as virtual tables.
#pragma once

#include <sqlite3.h>

#include <QVariant>
#include <exception>

#include "platform/tables/engine/sql_definition.h"

// A connection on which every table of the folder can be had by name.
class SqlTables {
  public:
    explicit SqlTables(const SqlFolder& folder);
    ~SqlTables();
    SqlTables(const SqlTables&) = delete;
    SqlTables& operator=(const SqlTables&) = delete;

    sqlite3* connection() const { return m_connection; }
    // Makes the table known under that name.
    void connect(const QString& name);
    // Throws what went wrong: the table's own error when there was one, else SQLite's words.
    [[noreturn]] void fail();

    // For the virtual tables.
    const SqlFolder& folder() const { return m_folder; }
    void keepError() { m_error = std::current_exception(); }
    bool isChanging = false;  // the statement changes records
    int affected = 0;

  private:
    const SqlFolder& m_folder;
    sqlite3* m_connection = nullptr;
    std::exception_ptr m_error;
};

// How dates stand in SQL: 'yyyy-mm-dd'; also read as 'dd/mm/yyyy'.
QDate sqlDate(const QString& text);
// The type under which date columns are declared, so that results can be told from texts.
inline constexpr char sqlDateType[] = "DATE_TEXT";
inline constexpr char sqlLogicalType[] = "LOGICAL";
