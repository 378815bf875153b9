#include "platform/tables/engine/record_cache.h"

#include <algorithm>

namespace {

constexpr size_t mostSingleBytes = 24 << 20, mostNewBytes = 8 << 20, mostNearBytes = 128 << 10;
constexpr size_t widestStep = 8 << 10;  // reading this much in vain costs less than another call
constexpr size_t pageOfHost = 4 << 10;  // which it reads whole from another machine

}  // namespace

void RecordCache::forget() {
    if (!m_singles.empty()) m_singles = decltype(m_singles)();
    m_near = m_last = {};
}

bool RecordCache::find(const RecordFile::State& state, unsigned char* to, uint32_t first, uint32_t count) {
    if (count == 1 && m_file.readMapped(to, first, {0, int(m_file.recordLength())})) return true;
    if (std::exchange(m_version, state.version) != state.version) forget();
    if (m_near.holds({first, count})) {
        std::copy_n(nearRecord(first), bytesOf(count), to);
        keepIfPopular(first, count, to);
        return true;
    }
    for (uint32_t record = first; record < first + count; ++record, to += bytesOf(1)) {
        const auto single = m_singles.find(record);
        if (single == m_singles.end()) return false;
        std::ranges::copy(single->second, to);
    }
    return true;
}

void RecordCache::fetch(const RecordFile::State& state, unsigned char* to, uint32_t first, uint32_t count) {
    const Span wanted{first, count};
    m_last = worthReading(wanted, state.records);
    if (m_last.count == count) {
        m_file.readRecords(to, first, count);
    } else {
        m_near = {};
        m_nearBytes.resize(std::max(m_nearBytes.size(), bytesOf(m_last.count)));
        m_file.readRecords(m_nearBytes.data(), m_last.first, m_last.count);
        m_near = m_last;
        std::copy_n(nearRecord(first), bytesOf(count), to);
    }
    keepIfPopular(first, count, to);
}

// Twice as much each time that the reader has stayed close, most of it on the side to which he is moving. Who
// asks for much at once needs no help.
RecordCache::Span RecordCache::worthReading(Span wanted, uint32_t records) const {
    const auto step = uint32_t(widestStep / bytesOf(1));
    const bool isClose = wanted.first <= m_last.end() + step && m_last.first <= wanted.end() + step;
    const auto least = uint32_t(m_file.file().isRemote() ? pageOfHost / bytesOf(1) : 0);
    const uint32_t count = std::min(
        {isClose ? std::max(m_last.count * 2, least) : least, uint32_t(mostNearBytes / bytesOf(1)), records});
    if (count <= wanted.count || bytesOf(wanted.count) > mostNearBytes / 4 || wanted.end() > records + 1)
        return wanted;
    const uint32_t more = count - wanted.count;
    const uint32_t before = isClose && wanted.first < m_last.first ? more - more / 16 : more / 16;
    const uint32_t first = wanted.first - std::min(before, wanted.first - 1);
    return {first, std::min(wanted.end() + (more - before), records + 1) - first};
}

// Only over the network, where no file is mapped.
void RecordCache::keepIfPopular(uint32_t record, uint32_t count, const unsigned char* bytes) {
    constexpr size_t placeInMap = 80;
    if (count != 1 || !m_file.file().isRemote()) return;
    if (record >= m_wasRead.size()) m_wasRead.resize(record + 1);
    // Also those that may become popular, but not all that a long run passes by.
    const size_t most = m_wasRead[record] ? mostSingleBytes : mostNewBytes;
    if (m_singles.size() * (bytesOf(1) + placeInMap) < most)
        m_singles[record].assign(bytes, bytes + bytesOf(1));
    m_wasRead[record] = true;
}

void RecordCache::follow(const RecordFile::State& state, const unsigned char* record) {
    if (m_version + 1 != state.version) forget();
    m_version = state.version;
    if (const auto single = m_singles.find(state.lastRecord); single != m_singles.end())
        single->second.assign(record, record + bytesOf(1));
    else
        keepIfPopular(state.lastRecord, 1, record);
    if (m_near.holds({state.lastRecord, 1})) std::copy_n(record, bytesOf(1), nearRecord(state.lastRecord));
}
