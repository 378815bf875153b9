#include "platform/tables/record_cursor.h"

#include <algorithm>

#include "platform/tables/table.h"

namespace {
constexpr uint32_t readAheadBytes = 64 * 1024;
}

bool RecordCursor::first() {
    return move(0, Forward);
}

bool RecordCursor::last() {
    const uint32_t former = m_record;
    m_record = 0;
    return prior() || (m_record = former, false);
}

bool RecordCursor::next() {
    if (!m_record) return false;
    if (move(m_record, Forward)) return true;
    m_record = 0;
    return false;
}

bool RecordCursor::prior() {
    return move(m_record, Backward);
}

bool RecordCursor::goTo(uint32_t record) {
    bool found = false;
    m_table->consistently([&] { found = record > 0 && record <= m_table->state().records; });
    if (found) m_record = record;
    return found;
}

bool RecordCursor::find(const Condition& wanted) {
    m_wanted = &wanted;
    const bool found = first();
    m_wanted = nullptr;
    return found;
}

bool RecordCursor::move(uint32_t from, Direction direction) {
    for (uint32_t record = from;;) {
        bool visible = false;
        m_table->consistently([&] {
            const uint32_t count = m_table->state().records;
            record = direction == Forward ? from + 1 : from ? from - 1 : count;
            if (record == 0 || record > count)
                record = 0;
            else
                visible = isVisible(load(record));
        });
        if (!record) return false;
        from = record;
        if (visible) break;
        if (direction == Backward && from == 1) return false;
    }
    m_record = from;
    return true;
}

const unsigned char* RecordCursor::bytes() {
    if (!m_record) return nullptr;
    const unsigned char* bytes = nullptr;
    m_table->consistently([&] { bytes = m_record <= m_table->state().records ? load(m_record) : nullptr; });
    return bytes;
}

// Called within consistently().
const unsigned char* RecordCursor::load(uint32_t record) {
    const uint32_t length = m_table->records().recordLength();
    const bool current = m_readCount && m_readVersion == m_table->state().version;
    if (!current || record < m_readFirst || record >= m_readFirst + m_readCount) {
        const bool onward = current && record == m_readFirst + m_readCount;
        const bool back = current && record + 1 == m_readFirst;
        const uint32_t most = std::max(1U, readAheadBytes / length);
        m_readAhead = onward || back ? std::min(most, m_readAhead * 2) : 1;
        m_readFirst = back ? record - std::min(record, m_readAhead) + 1 : record;
        const uint32_t wanted = std::min(m_readAhead, m_table->state().records - m_readFirst + 1);
        if (m_read.size() < size_t(wanted) * length) m_read.resize(size_t(wanted) * length);
        m_readVersion = m_table->state().version;
        m_readCount = m_table->readRecords(m_read.data(), m_readFirst, wanted);
        if (record >= m_readFirst + m_readCount) {
            m_readCount = 0;
            throw TableError(TableError::CorruptFile, QStringLiteral("O fim do arquivo está faltando."),
                             QString::fromStdString(m_table->records().file().path()));
        }
    }
    return m_read.data() + size_t(record - m_readFirst) * length;
}

bool RecordCursor::isVisible(const unsigned char* bytes) const {
    return (Table::showsDeleted() || !m_table->records().isDeleted(bytes)) &&
           (!m_filter || (*m_filter)(bytes)) && (!m_wanted || (*m_wanted)(bytes));
}
