#include "platform/tables/engine/record_sieve.h"

#include <algorithm>
#include <cstring>

#include "platform/tables/engine/characters.h"
#include "platform/tables/engine/little_endian.h"

size_t fixedBytes(const IndexTag& tag, const Condition& condition) {
    const KeyRange range = tag.key.rangeWithin(condition.bounds());
    return range.low == range.high ? range.low.size() : 0;
}

std::shared_ptr<IndexTag> tagLeadingTo(const IndexFile& index, const Condition& condition) {
    std::shared_ptr<IndexTag> best;
    for (const auto& tag : index.tags())
        if (!tag->condition && fixedBytes(*tag, condition) > (best ? fixedBytes(*best, condition) : 0))
            best = tag;
    return best;
}

bool RecordSieve::prepare(OpenTable& table, const Condition& filter) {
    IndexFile* index = table.index();
    if (!m_helps || !index || index->tags().empty() || filter.bounds().empty()) return false;
    if (m_indexVersion == table.state().indexVersion) return true;
    m_indexVersion.reset();
    table.updateIndex();
    m_passes.assign(table.state().records + 1, false);
    m_helps = siftByValue(*index, filter) ||
              std::ranges::any_of(filter.bounds(),
                                  [&](const ColumnBound& bound) { return siftByText(*index, bound); });
    m_indexVersion = table.state().indexVersion;
    return m_helps;
}

bool RecordSieve::siftByValue(const IndexFile& index, const Condition& filter) {
    const auto tag = tagLeadingTo(index, filter);
    if (!tag) return false;
    const std::string value = tag->key.rangeWithin(filter.bounds()).low;
    const IndexTree& tree = tag->tree;
    for (auto at = tree.notBefore(reinterpret_cast<const unsigned char*>(value.data()), int(value.size()));
         at && std::memcmp(tree.entry(at), value.data(), value.size()) == 0; at = tree.next(at))
        pass(*tag, tree.entry(at));
    return true;
}

bool RecordSieve::siftByText(const IndexFile& index, const ColumnBound& bound) {
    if (bound.side != ColumnBound::Contains) return false;
    const std::string wanted = bound.value.text.substr(0, bound.value.text.find_last_not_of(' ') + 1);
    for (const auto& tag : index.tags()) {
        const KeyExpression::Part& part = tag->key.parts().front();
        if (tag->condition || part.column != bound.column || part.kind != KeyExpression::Part::Text) continue;
        std::string plain(size_t(part.width), ' ');
        tag->tree.forEach(tag->tree.first(), [&](const unsigned char* entry) {
            std::transform(entry, entry + part.width, plain.begin(),
                           [](unsigned char letter) { return plainOfAnsi[letter]; });
            if (plain.find(wanted) != std::string::npos) pass(*tag, entry);
            return true;
        });
        return true;
    }
    return false;
}

void RecordSieve::pass(const IndexTag& tag, const unsigned char* entry) {
    const uint32_t record = loadBig32(entry + tag.key.width());
    if (record >= m_passes.size()) throwCorruptIndex();
    m_passes[record] = true;
}
