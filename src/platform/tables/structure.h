// What a table is made of: its columns and its index tags, and the text form in which schema/ keeps them.
#pragma once

#include <QHash>
#include <QList>
#include <QString>

enum class TableKind { Dbf, Adt };

// The letters are those of the schema files.
enum class ColumnType : char {
    Text = 'C',
    Numeric = 'N',  // decimal text of `length` characters with `decimals` places
    Float = 'F',    // the same in DBF files; in ADT files an 8-byte double
    Date = 'D',
    Logical = 'L',
    Memo = 'M',        // DBF only
    Integer = 'I',     // 4 bytes
    Double = 'B',      // 8 bytes
    Short = 'S',       // ADT only, 2 bytes
    DateTime = 'T',    // ADT only
    AutoNumber = 'A',  // ADT only, given by the engine when a record is appended
};

// The length that a column of the type always has; 0 for types whose columns tell it.
int fixedLength(ColumnType type, TableKind kind);

struct Column {
    QString name;
    ColumnType type = ColumnType::Text;
    int length = 0;  // in bytes, as the record has it
    int decimals = 0;
    bool operator==(const Column&) const = default;
};

// An order of the records by a key expression such as "CODCLIPED+EMITENFPED+STR( NUMEROPED, 7 )",
// in ADT tables also "CODMATCRE;TIPCODCRE". A tag with a condition holds only the records that meet it.
struct Tag {
    QString name;
    QString key;
    QString condition;
    bool descending = false;
    bool operator==(const Tag&) const = default;
};

struct Structure {
    QString name;  // the table's file name without extension
    TableKind kind = TableKind::Dbf;
    QString description;
    QList<Column> columns;
    QList<Tag> tags;
    // What the program does with the table, by the first word of a line: "number 3", "folder CADCLI".
    QHash<QString, QString> facts = {};

    // The column's place, names compared without regard to case; -1 when there is none.
    int indexOf(const QString& column) const;

    // Reads the text form of schema/; a faulty line throws TableError with its number. The form has no
    // directions of tags, since no lasting tag descends.
    static Structure parse(const QString& text);
    QString toText() const;

    // The structure that the program expects a table to have, from schema/: "CONTACLI", "CONTACLI.DBF",
    // and for the monthly files "LIVRON07" too. Null when the suite has no such table.
    static const Structure* expected(const QString& tableName);

    // All tables of schema/ in the order of their names, without their columns.
    static const QList<Structure>& all();
};
