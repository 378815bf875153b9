// A walk along a table, in its order and filter, that does not read what its caller is sure to pass over.
//
//   RangeWalk walk(orders, {{"DATCONTPED", firstDay, lastDay}, {"CODCLIPED", "A", "B"}});
//   while (walk.next())
//       if (isSelected(orders)) print(orders);
//
// Of the ranges whose column begins a tag the narrowest one is used. The others are not tested, and without
// one that saves work all records come by: the caller still tests each. Each record is read once: see
// SteadyRecords.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/tables/steady_records.h"
#include "platform/tables/table.h"

struct ColumnRange {
    const char* column = nullptr;  // null: the range is open
    QVariant from = {}, to = {};   // texts, whole numbers or dates; both belong to it
};

class RangeWalk {
  public:
    // Looks the range's records up. `goesOn` is called for each; false ends the walk before it has begun.
    RangeWalk(Table& table, const QList<ColumnRange>& ranges, const std::function<bool()>& goesOn = {});

    // Puts the table on the next record, at first on the first one; false after the last. Whoever moves the
    // table meanwhile puts it back.
    bool next();
    int size() const;  // at most so many

  private:
    Table& m_table;
    const SteadyRecords m_steady{m_table};
    std::optional<std::vector<quint32>> m_records;  // nothing: all of them
    size_t m_passed = 0;
};
