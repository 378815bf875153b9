// Record tables that many stations share: opening, moving, looking up, changing.
//
// A Table is one table file with one cursor that the whole program shares: a look-up leaves it on the record
// found and the callers read there. Whoever must not move his caller puts a Position around his work; whoever
// walks the records beside others (a grid on the screen) takes a Cursor of his own.
#pragma once

#include <QDate>
#include <QDateTime>
#include <QStringList>
#include <QVariant>
#include <memory>

#include "platform/tables/column_key.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"

// A column by name or by place; names are compared without regard to case. Unknown names throw NoSuchColumn.
// It refers to the name, and is meant for arguments.
class ColumnRef {
  public:
    ColumnRef(const char* name) : m_name(name), m_key(name) {}
    ColumnRef(const QString& name) : m_text(&name) {}
    ColumnRef(int place) : m_place(place) {}

  private:
    friend struct CursorState;
    const char* m_name = nullptr;
    ColumnKey m_key;
    const QString* m_text = nullptr;
    int m_place = -1;
};

class OpenTable;
struct CursorState;

// A place in an open table: an order, a filter, and the record it stands on.
// Reading always shows the record as it is in the file now, other stations' changes included.
class Cursor {
  public:
    virtual ~Cursor();
    Cursor(const Cursor&) = delete;
    Cursor& operator=(const Cursor&) = delete;

    // Order. An empty name is the order of the records in the file. Keeps the current record.
    void setTag(const QString& name);
    QString tag() const;

    // Only records that meet the condition are seen: comparisons with = <> < > <= >= and $ (contained in),
    // AND, OR, NOT, CTOD("dd/mm/yyyy"), SUBSTR, PLAIN (capitals without accents), texts in single or double
    // quotes. "" shows all. Keeps the current record, even when it does not meet the condition. Values that a
    // user typed go through quoted().
    void setFilter(const QString& condition);
    QString filter() const;
    static QString quoted(const QString& value);  // the value as a text literal of a condition
    static QString quoted(const QDate& value);    // CTOD("...")

    // Moving. Each returns whether it has found a record; when there is none, the cursor is at the end. A
    // change that is still pending is written first, or put away when no column was set.
    bool first();
    bool last();
    bool next();                      // from the last record to the end
    bool prior();                     // on the first record: false, stays there and sets atBegin()
    bool goTo(quint32 recordNumber);  // the filter does not matter; false when there is no such record
    void goToEnd();                   // on no record
    bool atEnd() const;
    bool atBegin() const;

    quint32 recordNumber() const;  // 0 at the end
    quint32 recordCount() const;   // of the file, deleted ones included
    quint32 count() const;  // records that the order and filter show; walks them when there is a filter
    bool isDeleted() const;

    // How far along the order the record stands, 0 to 1, and back: for a scroll bar. Quick on any size of
    // table.
    double relativePosition() const;
    bool goToRelativePosition(double position);

    // Look-up along the tag. Values stand for the leading columns or parts of the key, each compared whole (a
    // text shorter than its column is padded). Stands on the first match; without one, keeps its place and
    // returns false. A key whose deletion by another station is not yet final is still found.
    [[nodiscard]] bool seek(const QVariantList& values);
    template <class... Values>
    [[nodiscard]] bool seek(const Values&... values) {
        return seek(QVariantList{QVariant(values)...});
    }
    // The key text as the tag's expression makes it, or its beginning: "a record whose key starts so".
    [[nodiscard]] bool seekPrefix(const QString& keyText);
    // The first record at or after the values; at the end when all are before.
    bool seekNearest(const QVariantList& values);
    // For whoever is about to look up many records by keys that begin so: over the network they come with
    // fewer calls.
    void readAhead(const QList<QVariantList>& keys) const;
    // The first record in the current order whose columns have these values, whole, without need of a tag.
    [[nodiscard]] bool locate(const QStringList& columns, const QVariantList& values);

    // The current record. At the end: empty texts, 0, null dates. Texts come without trailing blanks, numbers
    // in their stored form, dates as dd/mm/yyyy.
    QString text(const ColumnRef& column) const;
    QString text(const ColumnRef& column, int first, int width) const;  // a part, counted from 1
    QString rawText(const ColumnRef& column) const;  // with trailing blanks, as wide as the column
    double number(const ColumnRef& column) const;    // of a text column: the number it begins with, else 0
    int integer(const ColumnRef& column) const;      // rounded
    QDate date(const ColumnRef& column) const;
    bool logical(const ColumnRef& column) const;
    QVariant value(const ColumnRef& column) const;  // QString, double, int, QDate, QDateTime, bool
    bool isEmpty(const ColumnRef& column) const;    // never filled, or blank
    // The value of any key expression for the current record, as text.
    QString evaluate(const QString& expression) const;

    const QList<Column>& columns() const;
    int columnIndex(const QString& name) const;  // -1 when there is none

    // A second cursor in the same open table, in this one's order, filter and place. It ends with the table's
    // closing: from then on it is at the end.
    std::unique_ptr<Cursor> newCursor() const;

  protected:
    friend struct CursorState;
    Cursor();
    std::unique_ptr<CursorState> d;
};

enum class OpenMode { Shared, Exclusive };

enum class IndexUse {
    Open,    // the index must exist: NoIndexFile, NoSuchTag
    Ignore,  // do not use it; what is written meanwhile still reaches it before its next use
};

class Table : public Cursor {
  public:
    Table();
    explicit Table(const QString& storedPath);
    ~Table() override;

    // The file: a folder in stored form ending in "\", or "." for the current one, and a name with extension.
    // Changing either closes the table.
    void setFile(const QString& storedPath);
    void setFolder(const QString& folder);
    void setFileName(const QString& name);
    QString folder() const;
    QString fileName() const;
    QString path() const;    // folder and name, the name alone in the current folder
    TableKind kind() const;  // by the extension: ADT or DBF

    // A number by which its owner knows the table, free for his use.
    using Cursor::number;
    int number() const { return m_number; }
    void setNumber(int number) { m_number = number; }

    // Opens and stands on the first record, in the order of the tag with the file's own name when there is
    // one. False: another station holds it (see refusal()). Anything else that is wrong throws.
    [[nodiscard]] bool open(OpenMode mode = OpenMode::Shared, IndexUse index = IndexUse::Open);
    // Why the last open() has returned false: InUse, InUseOrMissing; or edit(): InUse, NoCurrentRecord.
    int refusal() const;
    void close();  // puts a pending change away (cancel); closed already: nothing
    bool isOpen() const;
    bool isExclusive() const;
    // How many records the file turned out to lack when it was opened, once: a failing disk or its repair has
    // taken them, or a copy that was not finished. 0 when they are so few that a power failure explains it.
    quint32 takeLostRecords();

    // Changing the current record. edit() takes its lock and reads it anew. False: another station has it, or
    // it is no longer the one that was found (deleted, taken back, given another key): seek again.
    [[nodiscard]] bool edit();
    // seek() and edit() with fewer calls over the network. False: nothing has happened, and these tell why.
    [[nodiscard]] bool seekAndEdit(const QVariantList& values);
    // In a group of changes that is going to edit() all records whose keys begin so, in this order: takes
    // their locks with fewer calls over the network. Those that another station has are left to edit(), which
    // tells.
    void lockAhead(const QList<QVariantList>& keys);
    void append();           // a new empty record, written by post(); a change still pending is written first
    bool isEditing() const;  // between edit() or append() and post() or cancel()
    bool isAppending() const;
    void set(const ColumnRef& column, const QString& value);  // cut at the column's width
    void set(const ColumnRef& column, const char* value) { set(column, QString::fromUtf8(value)); }
    void set(const ColumnRef& column, double value);  // ValueTooWide when it does not fit
    void set(const ColumnRef& column, int value) { set(column, double(value)); }
    void set(const ColumnRef& column, bool value);
    void set(const ColumnRef& column, const QDate& value);
    void set(const ColumnRef& column, const QDateTime& value);
    void set(const ColumnRef& column, const QVariant& value);
    void clear(const ColumnRef& column);
    void post();  // writes, updates all tags, frees the lock; stays on the record. Puts the change away when
                  // it throws
    void cancel();

    // Marks the current record as deleted; false: another station has it. DBF cursors stay on it,
    // ADT cursors go to the next one.
    [[nodiscard]] bool remove();
    [[nodiscard]] bool recall();

    // Whole-table work; the table must be open exclusively.
    void pack();                           // takes deleted records out for good and makes the tags anew
    void zap();                            // takes all records out
    void reindex();                        // makes all tags anew
    void createTag(const Tag& tag);        // a lasting one, in the table's own index file
    void setTags(const QList<Tag>& tags);  // these in place of all former ones

    // A tag of this station only, for as long as the table is open; other stations notice nothing.
    // The name is then good for setTag(). It follows later changes, this station's and others'.
    void addTemporaryTag(const Tag& tag);
    void removeTemporaryTag(const QString& name);
    QList<Tag> tags() const;

    Structure structure() const;

    // Deleted records are visible while any DeletedRecordsVisible lives, in all tables of the program.
    static bool showsDeleted();

  private:
    struct File;
    QString indexPath() const;
    void openIndex(IndexUse use);
    OpenTable& requireExclusive();
    int placeToSet(const ColumnRef& column) const;
    bool beginEdit(bool evenDeleted);
    bool markDeleted(bool deleted);

    std::unique_ptr<File> m_file;
    int m_number = 0;
};

// Puts record, tag and filter of a table back at the end of a scope, also when the table was reopened
// meanwhile.
class Position {
  public:
    explicit Position(Table& table);
    ~Position();
    Position(const Position&) = delete;
    Position& operator=(const Position&) = delete;

  private:
    Table& m_table;
    quint32 m_record;
    QString m_tag, m_filter;
};

class DeletedRecordsVisible {
  public:
    DeletedRecordsVisible();
    ~DeletedRecordsVisible();
    DeletedRecordsVisible(const DeletedRecordsVisible&) = delete;
    DeletedRecordsVisible& operator=(const DeletedRecordsVisible&) = delete;
};
