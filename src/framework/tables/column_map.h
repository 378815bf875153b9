// Which field of a plain struct stands in which column: one list, by which it is both read and written.
//
//   const ColumnMap<Quote> kColumns = {{"NUMCOTCTV", &Quote::NUMCOTCTV}, {"DATSOLCTV", &Quote::DATSOLCTV}};
//   readColumns(kColumns, table, quote);
#pragma once

#include <variant>
#include <vector>

#include "framework/text/numbers.h"
#include "platform/tables/table.h"

template <class Record>
struct MappedColumn {
    const char* column;
    std::variant<QString Record::*, double Record::*, int Record::*, QDate Record::*> field;
};
template <class Record>
using ColumnMap = std::vector<MappedColumn<Record>>;

namespace column_map {

inline void read(const Cursor& table, const char* column, QString& field) {
    field = table.text(column);
}
inline void read(const Cursor& table, const char* column, double& field) {
    field = table.number(column);
}
inline void read(const Cursor& table, const char* column, int& field) {
    field = table.integer(column);
}
inline void read(const Cursor& table, const char* column, QDate& field) {
    field = table.date(column);
}

inline void write(Table& table, const char* column, const auto& field) {
    table.set(column, field);
}
// Rounded as all money is, so that what is stored adds up like what was computed. A column of floating
// numbers tells no places: it takes the value whole.
inline void write(Table& table, const char* column, double field) {
    const Column layout = table.columns().value(table.columnIndex(column));
    table.set(column, layout.type == ColumnType::Numeric ? FLOAT_ROUND(field, layout.decimals) : field);
}

}  // namespace column_map

template <class Record>
void readColumns(const ColumnMap<Record>& map, const Cursor& table, std::type_identity_t<Record>& record) {
    for (const auto& mapped : map)
        std::visit([&](auto field) { column_map::read(table, mapped.column, record.*field); }, mapped.field);
}

// Into the record that is being edited.
template <class Record>
void writeColumns(const ColumnMap<Record>& map, Table& table, const std::type_identity_t<Record>& record) {
    for (const auto& mapped : map)
        std::visit([&](auto field) { column_map::write(table, mapped.column, record.*field); }, mapped.field);
}
