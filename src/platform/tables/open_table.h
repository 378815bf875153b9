// An open table file with all that belongs to it, shared by the tables and cursors of this program that use
// it.
#pragma once

#include <chrono>
#include <memory>
#include <set>
#include <string>

#include "platform/tables/record_file.h"

// Reading takes no locks. Every change bumps a version in the file's header: what was read counts only when
// the version is still the same afterwards, so that nobody sees half a change or a state that is gone.
class OpenTable {
  public:
    enum class Refusal { None, Missing, InUse, Unreadable };

    // Null, with the reason, when there is no such file, or another station or another table of this program
    // holds it. Throws CorruptFile.
    static std::shared_ptr<OpenTable> open(const std::string& path, bool exclusive, Refusal& refusal);
    ~OpenTable();
    OpenTable(const OpenTable&) = delete;
    OpenTable& operator=(const OpenTable&) = delete;

    RecordFile& records() { return m_records; }
    bool isExclusive() const { return m_exclusive; }

    // Runs `read` until it has seen one state of the table, the one of now. It may run several times.
    template <class Read>
    void consistently(Read&& read);
    // For use inside `read`: the state that it sees, and the records from `first` on.
    const RecordFile::State& state() const { return m_state; }
    uint32_t readRecords(unsigned char* to, uint32_t first, uint32_t count);

    // Nobody else changes a locked record. False when another station or table has it.
    bool lockRecord(uint32_t record);
    void unlockRecord(uint32_t record);

    // Writes a record that is locked, or a new one, whose number it returns. Done wholly or, when it throws,
    // not at all.
    void change(uint32_t record, const unsigned char* bytes);
    uint32_t append(const unsigned char* bytes);

  private:
    class Writing;  // the moments in which only this station may write, and nobody reads

    OpenTable() = default;
    bool isFresh() const;
    bool refresh();  // whether anything has been written since the last look
    RecordFile::State settledState();
    void settleRecordCount();

    RecordFile m_records;
    RecordFile::State m_state;
    HostFile::Identity m_identity;
    bool m_exclusive = false;
    bool m_writing = false;      // what is read now cannot change
    bool m_unconfirmed = false;  // something was read since the last look at the version
    std::chrono::steady_clock::time_point m_lastLook;
    std::set<uint32_t> m_lockedRecords;
};

template <class Read>
void OpenTable::consistently(Read&& read) {
    if (m_exclusive || m_writing) return read();
    do {
        try {
            read();
        } catch (...) {
            // Half-written pages look like a broken file.
            if (refresh()) continue;
            throw;
        }
        if (!m_unconfirmed && isFresh()) return;
    } while (refresh());
}
