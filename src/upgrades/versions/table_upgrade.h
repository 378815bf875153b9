// How the history of a table's structure is written down. The histories stand in upgrades/steps; the engine
// in version_change.h runs them.
#pragma once

#include <QVariant>
#include <functional>

#include "platform/tables/table.h"

class TverTROCAVERSAO;

// Work on the records of a table's new copy, which has the columns of after the step and no index. It runs
// again when the program dies before the copy has taken the table's place.
using Fill = std::function<void(TverTROCAVERSAO& change, Table& copy)>;
Fill everyRecord(std::function<void(Table& record)> fill);  // the record is in edit mode
Fill everyRecordGets(const char* column, const char* value);

// Tells from a table's columns whether a step is still due. Other companies and modules share the table, so
// it must say "no" after any later step too.
using Marker = std::function<bool(const Structure&)>;
Marker lacks(const char* column);
Marker has(const char* column);
Marker hasOtherWidth(const char* column, int width);  // false without the column
Marker isNarrower(const char* column, int width);     // false without the column
Marker hasDecimals(const char* column);
Marker both(Marker first, Marker second);

// 1 to 49 number the steps of each table; they have nothing to do with the versions of the program.
constexpr int tiptrcTROCA_GERAL_VERSOES = 0;  // all steps

struct Step {
    int number;
    Marker isDue;
    const char* clauses;  // see clauses.h
    Fill fill = {};
    // Repeatable work in other tables: once before the step when a file still needs it; and once after it,
    // even when another company has taken the step already.
    void (*before)(TverTROCAVERSAO&) = nullptr;
    void (*after)(TverTROCAVERSAO&) = nullptr;
    const char* advice = nullptr;  // shown once the step was taken
};

enum class WhenMissing {
    Stop,
    StopWithOwnAccounting,  // only a company that keeps its accounts here must have it
    StopWithFiscalBooks,    // likewise for the fiscal books
    Create,                 // as schema/ has it, so that no step is due
    CreateLikeFirst,        // with the columns of the upgrade's first file
};

// A table, or twelve monthly ones, and where the company keeps it.
struct TableFile {
    const char* name;  // as in schema/
    const char* column =
        nullptr;  // of the module's installation record, with the folder; none: the company's
    WhenMissing whenMissing = WhenMissing::Stop;
    int firstStep = 0;       // earlier steps are not for this file
    Fill firstRecords = {};  // of a table that is created
    bool isNamedByColumn = false;
};
// The table whose whole name stands in the column.
inline TableFile namedBy(const char* column, const char* name, WhenMissing whenMissing = WhenMissing::Stop) {
    return {.name = name, .column = column, .whenMissing = whenMissing, .isNamedByColumn = true};
}

struct TableUpgrade {
    const char* name;          // of the table that it is about
    QList<TableFile> files;    // a table with its histories; each step goes through all of them
    QList<Step> steps = {};    // ascending; none for a table that is only created
    bool (*gate)() = nullptr;  // whether the company works with the table at all
};

// For fills that read other tables, which may stand at any step: the first of a column's names that it has.
const char* presentName(const Cursor& table, std::initializer_list<const char*> names);
// Packed flags that have moved to columns of their own; from 1.
void blankPositions(Table& record, const char* column, int start, int count);
