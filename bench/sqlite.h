// What we measure against: SQLite, set up to win on a local disk (its write-ahead log does not work in a
// shared folder).
#pragma once

#include <sqlite3.h>

#include <QStringList>
#include <cstdio>
#include <map>

class Sqlite {
  public:
    explicit Sqlite(const QString& path) {
        sqlite3_open(path.toUtf8(), &m_database);
        for (const char* setting :
             {"PRAGMA journal_mode=WAL", "PRAGMA synchronous=NORMAL", "PRAGMA temp_store=MEMORY",
              "PRAGMA mmap_size=2000000000", "PRAGMA cache_size=-262144"})
            sqlite3_exec(m_database, setting, nullptr, nullptr, nullptr);
    }
    ~Sqlite() {
        for (const auto& [text, statement] : m_statements) sqlite3_finalize(statement);
        sqlite3_close(m_database);
    }

    // Runs the statement and gives each row to `row`.
    template <class Row>
    void run(const char* text, const QStringList& values, Row row) {
        auto known = m_statements.find(std::string_view(text));
        if (known == m_statements.end()) known = m_statements.emplace(text, nullptr).first;
        sqlite3_stmt*& statement = known->second;
        if (!statement && sqlite3_prepare_v2(m_database, text, -1, &statement, nullptr) != SQLITE_OK) fail();
        for (int i = 0; i < values.size(); ++i) {
            const QByteArray value = values[i].toUtf8();
            sqlite3_bind_text(statement, i + 1, value.data(), int(value.size()), SQLITE_TRANSIENT);
        }
        int result;
        while ((result = sqlite3_step(statement)) == SQLITE_ROW) row(statement);
        if (result != SQLITE_DONE) fail();
        sqlite3_reset(statement);
    }
    void run(const char* text, const QStringList& values = {}) {
        run(text, values, [](sqlite3_stmt*) {});
    }

    static QString text(sqlite3_stmt* row, int column) {
        return QString::fromUtf8(reinterpret_cast<const char*>(sqlite3_column_text(row, column)),
                                 sqlite3_column_bytes(row, column));
    }

  private:
    [[noreturn]] void fail() {
        std::fprintf(stderr, "%s\n", sqlite3_errmsg(m_database));
        std::exit(1);
    }
    sqlite3* m_database = nullptr;
    std::map<std::string, sqlite3_stmt*, std::less<>> m_statements;
};
