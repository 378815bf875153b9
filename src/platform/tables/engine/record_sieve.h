// The records that a filter can show at all, as far as the keys of a tag tell: looking for a part of a name
// reads the index of the names, and then only the records that have it.
#pragma once

#include <optional>
#include <vector>

#include "platform/tables/engine/open_table.h"

// The tag that leads to the fewest records for a condition, since that gives the first bytes of its key one
// value; null when there is none.
std::shared_ptr<IndexTag> tagLeadingTo(const IndexFile& index, const Condition& condition);
size_t fixedBytes(const IndexTag& tag, const Condition& condition);

// One object serves one filter.
class RecordSieve {
  public:
    // Brings it up to date, inside consistently(). False when no tag helps.
    bool prepare(OpenTable& table, const Condition& filter);
    bool lets(uint32_t record) const { return record >= m_passes.size() || m_passes[record]; }

  private:
    bool siftByValue(const IndexFile& index, const Condition& filter);
    bool siftByText(const IndexFile& index, const ColumnBound& bound);
    void pass(const IndexTag& tag, const unsigned char* entry);

    std::vector<bool> m_passes;  // by record number
    std::optional<uint32_t> m_indexVersion;
    bool m_helps = true;
};
