// Records of one version of a table that are likely to be asked for next: a call of the system, or over the
// network, costs many times what the copying of a record does.
#pragma once

#include <unordered_map>
#include <vector>

#include "platform/tables/engine/record_file.h"

// It keeps records that are looked up again and again, such as the products of a report's lines, and reads
// ahead of whoever moves along the file in small steps, such as from one order's items to the next one's.
class RecordCache {
  public:
    explicit RecordCache(const RecordFile& file) : m_file(file) {}

    // Copies neighbouring records as they are in this state; false when they are not at hand.
    bool find(const RecordFile::State& state, unsigned char* to, uint32_t first, uint32_t count);
    // Reads from the file what find() has just missed.
    void fetch(const RecordFile::State& state, unsigned char* to, uint32_t first, uint32_t count);
    // This station has made the state by writing its last record so.
    void follow(const RecordFile::State& state, const unsigned char* record);

  private:
    struct Span {
        uint32_t first = 0, count = 0;
        uint32_t end() const { return first + count; }
        bool holds(Span other) const { return other.first >= first && other.end() <= end(); }
    };

    size_t bytesOf(uint32_t records) const { return size_t(records) * m_file.recordLength(); }
    unsigned char* nearRecord(uint32_t record) { return m_nearBytes.data() + bytesOf(record - m_near.first); }
    Span worthReading(Span wanted, uint32_t records) const;
    void keepIfPopular(uint32_t record, uint32_t count, const unsigned char* bytes);
    void forget();

    const RecordFile& m_file;
    uint32_t m_version = 0;
    std::unordered_map<uint32_t, std::vector<unsigned char>> m_singles;
    std::vector<bool> m_wasRead;  // alone, by record number
    Span m_last, m_near;          // the last reading from the file, and the last one that was ahead
    std::vector<unsigned char> m_nearBytes;
};
