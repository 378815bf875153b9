#include "platform/tables/range_walk.h"

#include <algorithm>

#include "platform/tables/cursor_state.h"

namespace {

// The records of a range are read twice and one by one, so a wider one costs more than the whole table.
constexpr double kWidestShare = 0.4;

QString tagBeginningWith(const Table& table, const QString& column) {
    for (const Tag& tag : table.tags())
        if (tag.condition.isEmpty() && !tag.descending && tag.key.section('+', 0, 0) == column)
            return tag.name;
    return {};
}

QString literal(const QVariant& value) {
    return value.typeId() == QMetaType::QDate     ? Cursor::quoted(value.toDate())
           : value.typeId() == QMetaType::QString ? Cursor::quoted(value.toString())
                                                  : value.toString();
}

// A cursor that shows the records of the narrowest range; null when none is worth it.
std::unique_ptr<Cursor> narrowest(const Table& table, const QList<ColumnRange>& ranges) {
    std::unique_ptr<Cursor> best;
    double least = kWidestShare;
    for (const auto& [column, from, to] : ranges) {
        const QString tag = column ? tagBeginningWith(table, column) : QString();
        if (tag.isEmpty()) continue;
        auto cursor = table.newCursor();
        cursor->setFilter({});
        cursor->setTag(tag);
        const auto placeOf = [&](const QVariant& value) {
            return cursor->seekNearest({value}) ? cursor->relativePosition() : 1;
        };
        const double share = placeOf(to) - placeOf(from);
        if (share >= least) continue;
        least = share;
        const QString range = QString("%1 >= %2 AND %1 <= %3").arg(column, literal(from), literal(to));
        cursor->setFilter(table.filter().isEmpty() ? range : range + " AND (" + table.filter() + ")");
        best = std::move(cursor);
    }
    return best;
}

}  // namespace

RangeWalk::RangeWalk(Table& table, const QList<ColumnRange>& ranges, const std::function<bool()>& goesOn)
    : m_table(table) {
    const std::unique_ptr<Cursor> cursor = narrowest(table, ranges);
    if (!cursor) return;
    const std::shared_ptr<IndexTag> order =
        table.tag().isEmpty() ? nullptr : CursorState::of(table).session->tag(table.tag());
    if (order && (order->condition || order->text.descending)) return;

    m_records.emplace();
    std::vector<std::pair<std::string, quint32>> entries;  // as the table's tag has them
    for (bool found = cursor->first(); found; found = cursor->next()) {
        if (goesOn && !goesOn()) return;
        const unsigned char* record = CursorState::of(*cursor).record();
        if (!record) continue;
        std::string key(order ? size_t(order->key.width()) : 0, '\0');
        if (order) order->key.evaluate(record, reinterpret_cast<unsigned char*>(key.data()));
        entries.emplace_back(std::move(key), cursor->recordNumber());
    }
    if (!std::ranges::is_sorted(entries)) std::ranges::sort(entries);
    for (const auto& [key, record] : entries) m_records->push_back(record);
}

bool RangeWalk::next() {
    if (!m_records) return m_passed++ == 0 ? m_table.first() : m_table.next();
    while (m_passed < m_records->size())
        // Another station may have deleted it since it was looked up.
        if (m_table.goTo((*m_records)[m_passed++]) && (!m_table.isDeleted() || Table::showsDeleted()))
            return true;
    return false;
}

int RangeWalk::size() const {
    return int(m_records ? m_records->size() : m_table.recordCount());
}
