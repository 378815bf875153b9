// The values of columns, between the bytes of a record and the types of the suite.
#pragma once

#include <QDate>
#include <QDateTime>
#include <QString>
#include <QVariant>
#include <memory>

#include "platform/tables/column_key.h"
#include "platform/tables/engine/expressions.h"
#include "platform/tables/structure.h"

class MemoFile;

// Reads and writes the columns of one table. Texts that do not fit are cut, numbers throw ValueTooWide.
class ColumnValues {
  public:
    explicit ColumnValues(const RecordLayout& layout);
    // Where the texts of memo columns are; without it they are empty.
    void useMemos(const std::string& path);

    const QList<Column>& columns() const { return m_columns; }
    // Without regard to case; -1 when there is none.
    int indexOf(const char* name) const { return indexOf(name, ColumnKey(name)); }
    int indexOf(const char* name, const ColumnKey& key) const;

    QString text(const unsigned char* record, int column, bool trimmed) const;
    // Letters from the middle of a text column, without trailing blanks; none where it has ended.
    QString part(const unsigned char* record, int column, int from, int length) const;
    double number(const unsigned char* record, int column) const;
    QDate date(const unsigned char* record, int column) const;
    QDateTime dateTime(const unsigned char* record, int column) const;
    bool logical(const unsigned char* record, int column) const;
    QVariant value(const unsigned char* record, int column) const;
    bool isEmpty(const unsigned char* record, int column) const;

    void clear(unsigned char* record, int column) const;
    void setText(unsigned char* record, int column, const QString& value) const;
    void setNumber(unsigned char* record, int column, double value) const;
    void setDateTime(unsigned char* record, int column, const QDateTime& value) const;
    void setLogical(unsigned char* record, int column, bool value) const;

  private:
    const RecordLayout& m_layout;
    QList<Column> m_columns;
    std::vector<ColumnKey> m_keys;
    std::vector<short> m_places;  // by the hash of the key
    std::shared_ptr<MemoFile> m_memos;
};

// Page 1252 and back; texts of files in page 850 go through it.
QString fromStored(const unsigned char* bytes, int length, CharacterSet characters);
std::string toStored(const QString& text, CharacterSet characters);
