// What went wrong in a table, with the number that the suite knows it by.
#pragma once

#include <QString>
#include <stdexcept>

// A failure that the user cannot cure on the spot. Records and tables in use are results, not errors.
class TableError : public std::runtime_error {
  public:
    enum Code {
        CorruptFile = 3010,
        NoSpace = 3011,  // disk full or a failing write
        NoSuchColumn = 2150,
        BadExpression = 2151,
        BadStatement = 7200,  // SQL that cannot be run
        NotOpen = 5018,
        NotEditing = 5034,
        NoCurrentRecord = 5068,
        NoSuchTable = 5004,
        NoSuchTag = 5016,
        NoIndexFile = 5093,
        ValueTooWide = 5154,
        InUse = 7008,  // held by another station
        InUseOrMissing = 7041,
    };

    TableError(int code, const QString& text, const QString& table = {}, const QString& column = {});

    int code() const { return m_code; }
    QString text() const { return m_text; }  // one sentence for the error report
    QString table() const { return m_table; }
    QString column() const { return m_column; }

  private:
    int m_code;
    QString m_text, m_table, m_column;
};
