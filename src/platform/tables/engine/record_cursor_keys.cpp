// What the index can tell, so that the records need not be read.
#include <QScopeGuard>
#include <algorithm>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/engine/record_cursor.h"
#include "platform/tables/table.h"

namespace {

// The entries that have one key.
struct Run {
    std::string key;
    IndexTree::Place begin, end;
};

std::vector<Run> runsOf(const IndexTag& tag) {
    std::vector<Run> runs;
    for (auto place = tag.tree.first(); place; place = runs.back().end) {
        const unsigned char* entry = tag.tree.entry(place);
        std::string key(entry, entry + tag.key.width());
        if (!runs.empty() && key <= runs.back().key) throwCorruptIndex();
        runs.push_back({std::move(key), place, tag.tree.after(entry, tag.key.width())});
    }
    return runs;
}

}  // namespace

// A tag without condition has an entry for each record, so that the class that looks largest need not be
// counted: it is what the others leave.
std::map<int, uint32_t> RecordCursor::countKeys(const std::function<int(std::string_view key)>& classOf) {
    std::map<int, uint32_t> counts;
    m_table->consistently([&] {
        counts.clear();
        m_table->prepare(m_tag);
        const IndexTree& tree = m_tag->tree;
        const auto fractionOf = [&](IndexTree::Place at) { return at ? tree.fractionOf(tree.entry(at)) : 1; };
        const std::vector<Run> runs = runsOf(*m_tag);
        std::map<int, double> shares;
        for (const Run& run : runs) shares[classOf(run.key)] += fractionOf(run.end) - fractionOf(run.begin);
        std::optional<int> largest;
        if (!runs.empty() && !m_tag->condition)
            largest = std::ranges::max_element(shares, {}, [](const auto& one) { return one.second; })->first;
        uint32_t rest = m_table->state().records;
        for (const Run& run : runs) {
            const int kind = classOf(run.key);
            const uint32_t entries = kind == largest ? 0 : tree.count(run.begin, run.end);
            counts[kind] += entries;
            rest -= entries;
        }
        if (largest) counts[*largest] = rest;
    });
    return counts;
}

std::vector<uint32_t> RecordCursor::recordsOfKeys(const std::function<bool(std::string_view key)>& isWanted) {
    std::vector<uint32_t> records;
    m_table->consistently([&] {
        records.clear();
        m_table->prepare(m_tag);
        const IndexTree& tree = m_tag->tree;
        for (const auto& [key, begin, end] : runsOf(*m_tag)) {
            if (!isWanted(key)) continue;
            for (auto at = begin; at && (at.page != end.page || at.index != end.index); at = tree.next(at))
                records.push_back(loadBig32(tree.entry(at) + key.size()));
        }
    });
    return records;
}

std::optional<uint32_t> RecordCursor::countFromIndex() {
    IndexFile* index = m_table->index();
    if (!index || index->tags().empty() || m_filter || (m_tag && m_tag->condition)) return {};
    uint32_t records = 0;
    m_table->consistently([&] {
        m_table->updateIndex();
        records = m_table->state().records - (Table::showsDeleted() ? 0 : index->deletedRecords());
    });
    return records;
}

// Of all records that the other tag leads to, the first in the cursor's own order.
bool RecordCursor::findAlong(std::shared_ptr<IndexTag> shortCut) {
    const std::shared_ptr<IndexTag> own = std::exchange(m_tag, std::move(shortCut));
    auto putBack = qScopeGuard([this, own, at = m_at] {
        m_tag = own;
        m_at = at;
    });
    uint32_t best = 0;
    std::string bestEntry;
    for (bool found = first(); found; found = next()) {
        std::string entry(size_t(own ? own->entryLength() : 4), 0);
        auto* to = reinterpret_cast<unsigned char*>(entry.data());
        const unsigned char* record = bytes();
        if (!own) storeBig32(to, m_at.record);
        if (!record || (own && !own->makeEntry(record, m_at.record, to))) continue;
        if (best && (entry < bestEntry) == (own && own->text.descending)) continue;
        best = m_at.record;
        bestEntry = entry;
    }
    if (!best) return false;
    putBack.dismiss();
    m_tag = own;
    standOn(At(best));
    return true;
}
