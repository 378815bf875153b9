// A place in an open table as the engine sees it: record numbers and bytes.
#pragma once

#include <optional>
#include <vector>

#include "platform/tables/open_table.h"

class RecordCursor {
  public:
    explicit RecordCursor(OpenTable& table) : m_table(&table) {}

    OpenTable& table() const { return *m_table; }

    // Only records that meet the condition are seen; nothing: all.
    void setFilter(std::optional<Condition> filter) { m_filter = std::move(filter); }

    // All return whether they have found a record. next() then stands at the end; prior() stays where it is.
    bool first();
    bool last();
    bool next();
    bool prior();
    bool goTo(uint32_t record);
    bool find(const Condition& wanted);  // the first that also meets this one; without one, keeps its place
    void goToEnd() { m_record = 0; }

    uint32_t record() const { return m_record; }  // 0 at the end

    // The current record as it is in the file now; null at the end.
    const unsigned char* bytes();
    // Forgets what it has read of the record.
    void reread() { m_readCount = 0; }

  private:
    enum Direction { Backward = -1, Forward = 1 };
    bool move(uint32_t from, Direction direction);
    const unsigned char* load(uint32_t record);
    bool isVisible(const unsigned char* bytes) const;

    OpenTable* m_table;
    std::optional<Condition> m_filter;
    const Condition* m_wanted = nullptr;
    uint32_t m_record = 0;

    // Records read last, all at once; the more, the longer a walk goes on.
    std::vector<unsigned char> m_read;
    uint32_t m_readFirst = 0, m_readCount = 0, m_readVersion = 0;
    uint32_t m_readAhead = 1;
};
