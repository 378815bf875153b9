// What stations that have died, and machines that have stopped, leave behind.
#include <algorithm>
#include <filesystem>

#include "platform/tables/engine/open_groups.h"
#include "platform/tables/engine/open_table.h"
#include "platform/tables/engine/table_locks.h"

// Whether the machine may have stopped with changes that were not yet on its disk.
bool OpenTable::hasRestarted(const RecordFile::State& state) const {
    const uint16_t start = state.machineStart, now = m_records.file().startOfMachine();
    return !m_records.isReadOnly() && start != 0 && (start != now || now == HostFile::unknownStart);
}

// What the stations had written may be on the disk only in part, in any order. Nobody has the table open, or
// somebody has been here before.
void OpenTable::settleAfterRestart() {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (!hasRestarted(m_records.readState()) || m_records.file().isLockedByOthers(holdByte)) return;
    finishTornRecord();
    settleRecordCount();
    // What stands behind a missing record must not come back when that place is taken.
    if (m_records.recordsBySize() > m_state.records) m_records.cutAfter(m_state.records);
    clearHoles();
    m_state.grouped = true;  // it may have been, and is looked after next
    m_state.lastRecord = 0;
    ++m_state.version;
    m_state.indexVersion += 2;
    m_records.writeState(m_state);
}

// Records whose beginning has never reached the disk become empty and deleted ones.
void OpenTable::clearHoles() {
    const uint32_t length = m_records.recordLength(), atOnce = std::max(1U, 256 * 1024 / length);
    std::vector<unsigned char> records(size_t(atOnce) * length), empty(length);
    m_records.clearRecord(empty.data());
    m_records.setDeleted(empty.data(), true);
    for (uint32_t first = 1; first <= m_state.records; first += atOnce) {
        const uint32_t count = std::min(atOnce, m_state.records - first + 1);
        m_records.readRecords(records.data(), first, count);
        for (uint32_t i = 0; i < count; ++i) {
            if (records[size_t(i) * length] != 0) continue;
            m_records.writeRecords(empty.data(), first + i, 1);
            noteLost(1);
        }
    }
}

// A station has died while it was writing: the index may have missed the change.
void OpenTable::recover() {
    if (m_records.isReadOnly()) return;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (!m_state.changing) return;
    finishTakingBack();
    finishTornRecord();
    m_state.changing = false;
    m_state.lastRecord = 0;
    ++m_state.version;
    m_state.indexVersion += 2;
    m_records.writeState(m_state);
    settleRecordCount();
    m_nextLookForTheDead = {};  // the records of its group may be half written
}

// A record that lies on two pages of the system may have been written half.
void OpenTable::finishTornRecord() {
    const std::filesystem::path file = path();
    for (const std::string& undo : UndoFile::ofOthers(folder())) {
        const UndoEntry entry = UndoFile::firstOf(undo);
        if (entry.kind != UndoEntry::Single || entry.mark != m_state.version ||
            entry.name != file.filename() || entry.image.size() != m_records.recordLength() ||
            entry.record > m_state.records)
            continue;
        m_records.writeRecords(reinterpret_cast<const unsigned char*>(entry.image.data()), entry.record, 1);
    }
}

// Cleans up after groups whose station has died. False when that has to wait.
bool OpenTable::settleGroups() {
    bool othersAlive = false;
    if (!settleDeadGroups(folder(), othersAlive)) return false;
    if (othersAlive || m_isInGroup || m_records.isReadOnly()) return true;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (m_state.grouped && !hasGroups(folder())) endGroups();
    return true;
}

// For readers, who would go on seeing half a group. Looking costs far more than reading a record, so that it
// is not done for each. True: what has been read is no longer so.
bool OpenTable::hasPutDeadGroupsBack() {
    using namespace std::chrono;
    if (m_still || m_records.isReadOnly() || steady_clock::now() < m_nextLookForTheDead) return false;
    const uint32_t version = m_state.version;
    try {
        settleGroups();
    } catch (const TableError&) {
        // Whoever opens the table, or wants one of those records, is told.
    }
    m_nextLookForTheDead = steady_clock::now() + milliseconds(m_records.file().isRemote() ? 250 : 1);
    refresh();
    return m_state.version != version;
}

void OpenTable::endGroups() {
    m_state.grouped = false;
    m_records.writeState(m_state);
}

// What a group had only begun would have been put back anyway.
void OpenTable::noteLost(uint32_t records) {
    if (!m_state.grouped) m_lostRecords += records;
}

// The count in the header is written last, so that a station's death may have left it behind.
void OpenTable::settleRecordCount() {
    const uint32_t there = m_records.recordsBySize();
    if (there == m_state.records) return;
    if (m_records.isReadOnly()) {
        m_state.records = std::min(there, m_state.records);
        return;
    }
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    std::vector<unsigned char> record(m_records.recordLength());
    const uint32_t last = m_records.recordsBySize();
    uint32_t whole = std::min(last, m_state.records);
    for (; whole < last; ++whole) {
        m_records.readRecords(record.data(), whole + 1, 1);
        if (!m_records.isRecord(record.data())) break;
    }
    if (whole == m_state.records) return;
    if (whole < m_state.records) noteLost(m_state.records - whole);
    m_state.records = whole;
    m_state.lastRecord = 0;
    ++m_state.version;
    m_records.writeState(m_state);
}
