#include "upgrades/versions/table_upgrade.h"

#include "framework/text/texts.h"
#include "upgrades/versions/version_change.h"

Fill everyRecord(std::function<void(Table&)> fill) {
    return [fill](TverTROCAVERSAO& change, Table& copy) { change.fillRecords(copy, fill); };
}

Fill everyRecordGets(const char* column, const char* value) {
    return everyRecord([=](Table& record) { record.set(column, value); });
}

static Marker hasColumnThat(const char* name, std::function<bool(const Column&)> test) {
    return [=](const Structure& structure) {
        const int place = structure.indexOf(name);
        return place >= 0 && test(structure.columns[place]);
    };
}

Marker has(const char* column) {
    return [=](const Structure& structure) { return structure.indexOf(column) >= 0; };
}

Marker lacks(const char* column) {
    return std::not_fn(has(column));
}

Marker hasOtherWidth(const char* column, int width) {
    return hasColumnThat(column, [=](const Column& found) { return found.length != width; });
}

Marker isNarrower(const char* column, int width) {
    return hasColumnThat(column, [=](const Column& found) { return found.length < width; });
}

Marker hasDecimals(const char* column) {
    return hasColumnThat(column, [](const Column& found) { return found.decimals != 0; });
}

Marker both(Marker first, Marker second) {
    return [=](const Structure& structure) { return first(structure) && second(structure); };
}

const char* presentName(const Cursor& table, std::initializer_list<const char*> names) {
    for (const char* name : names)
        if (table.columnIndex(name) >= 0) return name;
    return *names.begin();  // for the error of whoever reads it
}

void blankPositions(Table& record, const char* column, int start, int count) {
    record.set(column, record.rawText(column).replace(start - 1, count, SPACE(count)));
}
