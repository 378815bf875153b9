// The data file of a table, DBF or ADT: its header and its records as bytes.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/tables/engine/expressions.h"
#include "platform/tables/host_file.h"

struct Structure;

class RecordFile {
  public:
    // The part of the header that changes with the records. All of it lies in one place and is written at
    // once; the bytes that the file formats leave free tell the stations of each other's writing.
    struct State {
        uint32_t records = 0;
        uint32_t version = 0;       // another one after every change
        uint32_t indexVersion = 0;  // of the index that agrees with the records
        uint32_t lastRecord = 0;    // the one record in which the last version differs; 0: in more
        bool changing = false;      // a station is writing, or died while it was
        bool grouped = false;       // a group of changes may be open, or its station have died
        // The start of the machine since which changes may not have reached the disk; 0: all have.
        uint16_t machineStart = 0;
        bool operator==(const State&) const = default;
    };

    // False when the file can't be opened; throws CorruptFile when it is no table.
    bool open(const std::string& path);
    // Makes an empty table with the same header.
    void openEmptyCopyOf(const RecordFile& other, const std::string& path);
    HostFile& file() { return m_file; }
    const HostFile& file() const { return m_file; }
    bool isReadOnly() const { return m_readOnly; }

    const RecordLayout& layout() const { return m_layout; }
    uint32_t recordLength() const { return m_recordLength; }
    bool hasMemo() const { return m_hasMemo; }

    State readState() const;
    State lastWritten() const { return stateIn(m_stateBytes.data()); }  // by this file, or when it was opened
    void writeState(const State& state);
    // How many records the file has room for, whatever its header counts.
    uint32_t recordsBySize() const { return recordsIn(m_file.size()); }
    uint32_t recordsWhenOpened() const { return recordsIn(m_file.sizeWhenOpened()); }

    // Records are numbered from 1. Throws CorruptFile when the file ends before the last one.
    void readRecords(unsigned char* to, uint32_t first, uint32_t count) const {
        readRecords(to, first, count, {0, int(m_recordLength)});
    }
    void readRecords(unsigned char* to, uint32_t first, uint32_t count, RecordPart wanted) const;
    // Brings a part of the record to its place in `to`, without a call of the system. False where that is not
    // possible, or not yet: readRecords() always can.
    bool readMapped(unsigned char* to, uint32_t record, RecordPart part) const;
    void expect(uint32_t record) const { m_file.fetchMapped(offsetOf(record)); }
    void writeRecords(const unsigned char* bytes, uint32_t first, uint32_t count);
    void appendRecords(std::vector<unsigned char>& bytes, uint32_t first);  // adds the mark behind them
    void writeEnd(uint32_t records);                                        // the mark after the last record
    void cutAfter(uint32_t records);                                        // takes all later ones out
    bool isIndexed() const { return m_indexed; }  // an index file belongs to the table
    void markIndexed(bool indexed);

    uint64_t offsetOf(uint32_t record) const { return m_firstRecord + uint64_t(record - 1) * m_recordLength; }

    bool isRecord(const unsigned char* record) const {  // not what happens to follow the last one
        return record[0] == m_validMark || record[0] == m_deletedMark;
    }
    // Or emptied by the repair of a disk.
    bool isDeleted(const unsigned char* record) const { return record[0] == m_deletedMark || record[0] == 0; }
    void setDeleted(unsigned char* record, bool deleted) const {
        record[0] = deleted ? m_deletedMark : m_validMark;
    }
    void clearRecord(unsigned char* record) const;  // an empty one, not deleted

  private:
    State stateIn(const unsigned char* bytes) const;
    uint32_t recordsIn(uint64_t fileSize) const;
    std::string bytesAt(uint64_t offset, size_t most) const;
    void readDbfHeader(const std::string& head);
    void readAdtHeader(const std::string& head);

    HostFile m_file;
    RecordLayout m_layout;
    bool m_readOnly = false, m_hasMemo = false, m_indexed = false;
    uint32_t m_firstRecord = 0, m_recordLength = 0;
    unsigned char m_validMark = ' ', m_deletedMark = '*';
    std::array<unsigned char, 32> m_stateBytes{};  // the bytes among which the state lies
};

void clearColumn(unsigned char* record, const StoredColumn& column, TableKind kind);

// Makes the file of an empty table in place of whatever had that name.
void createRecordFile(const std::string& path, const Structure& structure, CharacterSet characters);
