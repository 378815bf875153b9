// Work on whole table files: making, copying, comparing and changing them. Paths are stored paths.
#pragma once

#include <QMap>
#include <QStringList>
#include <functional>

#include "platform/tables/table.h"

enum class CharacterSet { Oem, Ansi };

// Makes an empty table with its index; replaces nothing: an existing file is an error. Tags named after the
// structure's table are named after the new one.
void createTable(const QString& path, const Structure& structure,
                 CharacterSet characters = CharacterSet::Oem);

// Removes the table with its index and memo file; false when another station holds it.
[[nodiscard]] bool deleteTable(const QString& path);

bool tableExists(const QString& path);
// The index file that belongs to the table: ".CDX" beside a DBF, ".ADI" beside an ADT file.
QString indexPath(const QString& path);
QString memoPath(const QString& path);
Structure readStructure(const QString& path);
// Opens for all stations, with the index when there is one; InUse when another station holds the table alone.
void openWithAnyIndex(Table& table);

// An empty table with the columns of another one, or a copy with all its records. The index is made too
// unless it is to be ignored.
void copyStructure(Table& source, const QString& path, IndexUse index = IndexUse::Open);
void copyTable(Table& source, const QString& path, IndexUse index = IndexUse::Open);

// Appends the source's visible records to the target, columns matched by name and converted; returns their
// number.
int appendRecords(Table& source, Table& target);
// Appends one record for each line of text, the line in the given column.
int appendLines(const QStringList& lines, Table& target, const QString& column);

// The differences between two structures, one readable line each; empty when they agree.
QStringList compareStructures(const Structure& actual, const Structure& wanted);

// Gives the table another structure and keeps the data of the columns that stay; `renamed` maps former to new
// names. Either done wholly or, after any failure or death, not at all. False when another station holds the
// table.
[[nodiscard]] bool changeStructure(const QString& path, const Structure& wanted,
                                   const QMap<QString, QString>& renamed = {});

// Work on the records of a table that is being made: it is open exclusively, has no index yet and does not
// bear its name until the work is done. Whatever the work throws leaves nothing behind. No memos.
using Completion = std::function<void(Table& unfinished)>;

// The same for a table that the caller holds exclusively, and that is closed afterwards.
void changeStructure(Table& held, const Structure& wanted, const QMap<QString, QString>& renamed,
                     const Completion& complete);
// Makes a table that is there whole, with its records and index, or not at all. The tags keep their names.
void createWholeTable(const QString& path, const Structure& structure, const Completion& complete = {});
