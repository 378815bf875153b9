#include "platform/tables/range_walk.h"

#include <algorithm>
#include <cstring>

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/cursor_state.h"
#include "platform/tables/engine/little_endian.h"

namespace {

// The records of a range are read one by one, so a wider one costs more than the whole table.
constexpr double kWidestShare = 0.4;
// To put fewer records in order, reading them costs less than going along all of the table's tag.
constexpr double kShareWorthTheTag = 0.03;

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

struct Range {
    std::unique_ptr<Cursor> cursor;  // shows its records
    double share = kWidestShare;     // of the table
};

// Without a cursor when none is worth it.
Range narrowest(const Table& table, const QList<ColumnRange>& ranges) {
    Range best;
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
        if (share >= best.share) continue;
        const QString range = QString("%1 >= %2 AND %1 <= %3").arg(column, literal(from), literal(to));
        cursor->setFilter(table.filter().isEmpty() ? range : range + " AND (" + table.filter() + ")");
        best = {std::move(cursor), share};
    }
    return best;
}

// Takes the entries whose keys are within the range; with an empty one, all.
template <class Take>
void forEachRecord(const IndexTag& tag, const KeyRange& range, Take take) {
    const auto& [low, high] = range;
    const auto* const bytes = reinterpret_cast<const unsigned char*>(low.data());
    const auto first = low.empty() ? tag.tree.first() : tag.tree.notBefore(bytes, int(low.size()));
    tag.tree.forEach(first, [&, width = tag.key.width()](const unsigned char* entry) {
        if (!high.empty() && std::memcmp(entry, high.data(), high.size()) > 0) return false;
        take(loadBig32(entry + width));
        return true;
    });
}

// Reads no record: the range's tag says which they are, deleted ones too, and the other one their order.
std::vector<quint32> recordsByTags(const Cursor& range, std::shared_ptr<IndexTag> order) {
    const TableSession& session = *CursorState::of(range).session;
    OpenTable& table = *session.table;
    std::shared_ptr<IndexTag> tag = session.tag(range.tag());
    const Condition within(files::toAnsiString(range.filter()), table.records().layout());
    std::vector<quint32> records;
    table.consistently([&] {
        records.clear();
        std::vector<bool> isWithin(table.state().records + 1);
        const auto markOf = [&](quint32 record) {
            if (record == 0 || record >= isWithin.size()) throwCorruptIndex();
            return isWithin[record];
        };
        const auto take = [&](quint32 record) {
            if (markOf(record)) records.push_back(record);
        };
        table.prepare(tag);
        forEachRecord(*tag, tag->key.rangeWithin(within.bounds()),
                      [&](quint32 record) { markOf(record) = true; });
        if (order) {
            table.prepare(order);
            forEachRecord(*order, {}, take);
        } else {
            for (quint32 record = 1; record < isWithin.size(); ++record) take(record);
        }
    });
    return records;
}

}  // namespace

RangeWalk::RangeWalk(Table& table, const QList<ColumnRange>& ranges, const std::function<bool()>& goesOn)
    : m_table(table) {
    const auto [cursor, share] = narrowest(table, ranges);
    if (!cursor) return;
    const std::shared_ptr<IndexTag> order =
        table.tag().isEmpty() ? nullptr : CursorState::of(table).session->tag(table.tag());
    if (order && (order->condition || order->text.descending)) return;

    if (share >= kShareWorthTheTag && table.filter().isEmpty()) {
        m_records = recordsByTags(*cursor, order);
        if (goesOn && !std::ranges::all_of(*m_records, [&](quint32) { return goesOn(); })) m_records->clear();
        return;
    }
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
