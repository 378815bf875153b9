#include "platform/tables/engine/index_page.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

#include "platform/tables/engine/little_endian.h"

namespace {

constexpr int pageSize = int(indexPageSize), innerHeader = 12, leafHeader = 24;

void writeHeader(unsigned char* to, bool isLeaf, bool isRoot, int count, uint32_t left, uint32_t right) {
    store16(to, (isLeaf ? 2U : 0U) + (isRoot ? 1U : 0U));
    store16(to + 2, uint32_t(count));
    store32(to + 4, left);
    store32(to + 8, right);
}

int countBits(const KeyShape& shape) {
    return std::bit_width(unsigned(shape.length));
}

// What an entry takes beside the bytes of its key, when no record of the page has a higher number.
int bytesBesideKey(const KeyShape& shape, uint32_t highestRecord) {
    return (int(std::bit_width(highestRecord | 1)) + 2 * countBits(shape) + 7) / 8;
}

// The bytes of a key that are stored: from where it differs from the one before up to its padding.
std::pair<int, int> storedBytes(const KeyShape& shape, const unsigned char* key,
                                const unsigned char* previous) {
    int end = shape.length, same = 0;
    while (end > 0 && key[end - 1] == shape.pad) --end;
    if (previous)
        while (same < end && key[same] == previous[same]) ++same;
    return {same, end};
}

void decodeLeaf(const unsigned char* from, IndexPage& page) {
    const KeyShape& shape = page.shape;
    const int recordBits = from[20], sameBits = from[21], padBits = from[22], bytes = from[23];
    if (recordBits > 32 || sameBits > 8 || padBits > 8 || bytes < 1 || bytes > 8 ||
        recordBits + sameBits + padBits > bytes * 8 || leafHeader + page.count * bytes > pageSize)
        throwCorruptIndex();
    const unsigned char* packedAt = from + leafHeader;
    int tail = pageSize;
    unsigned char* key = page.entries.data();
    for (int i = 0; i < page.count; ++i, key += page.stride) {
        uint64_t packed = 0;
        std::memcpy(&packed, packedAt, size_t(bytes));
        packedAt += bytes;
        const auto record = uint32_t(packed & ((uint64_t(1) << recordBits) - 1));
        const int same = int(packed >> recordBits & ((1U << sameBits) - 1));
        const int pads = int(packed >> (recordBits + sameBits) & ((1U << padBits) - 1));
        const int stored = shape.length - same - pads;
        tail -= stored;
        if (stored < 0 || (i == 0 && same > 0) || tail < packedAt - from) throwCorruptIndex();
        if (same > 0) std::memcpy(key, key - page.stride, size_t(same));
        std::memcpy(key + same, from + tail, size_t(stored));
        std::memset(key + same + stored, shape.pad, size_t(pads));
        storeBig32(key + shape.length, record);
    }
    page.freeBytes = tail - int(packedAt - from);
    const bool isLikeOurs = sameBits == countBits(shape) && padBits == sameBits;
    page.entryBytes = isLikeOurs ? bytes : 0;
}

}  // namespace

uint32_t IndexPage::child(int index) const {
    return loadBig32(entry(index) + stride - 4);
}

bool IndexPage::takesRoomFor(int index, const unsigned char* entry) {
    if (bytesBesideKey(shape, loadBig32(entry + shape.length)) > entryBytes) return false;
    const auto [begin, end] = storedBytes(shape, entry, index > 0 ? this->entry(index - 1) : nullptr);
    const int needed = entryBytes + end - begin;
    if (needed > freeBytes) return false;
    freeBytes -= needed;  // at most: the entry behind it may now share more with the one before
    return true;
}

void IndexPage::insert(int index, const unsigned char* entry) {
    entries.insert(entries.begin() + index * stride, entry, entry + stride);
    ++count;
}

void IndexPage::erase(int begin, int end) {
    entries.erase(entries.begin() + begin * stride, entries.begin() + end * stride);
    count -= end - begin;
}

bool encodePage(IndexPage& page, unsigned char* to) {
    page.freeBytes = 0;
    if (page.isLeaf) {
        uint32_t highest = 0;
        for (int i = 0; i < page.count; ++i)
            highest = std::max(highest, loadBig32(page.entry(i) + page.shape.length));
        LeafWriter writer(page.shape, highest, to);
        for (int i = 0; i < page.count; ++i)
            if (!writer.add(page.entry(i))) return false;
        writer.finish(page.isRoot, page.left, page.right);
        page.freeBytes = writer.freeBytes();
        page.entryBytes = writer.entryBytes();
        return true;
    }
    const int used = innerHeader + page.count * page.stride;
    if (used > pageSize) return false;
    writeHeader(to, false, page.isRoot, page.count, page.left, page.right);
    std::copy_n(page.entries.data(), page.count * page.stride, to + innerHeader);
    std::fill(to + used, to + pageSize, 0);
    return true;
}

void decodePage(const unsigned char* from, IndexPage& page) {
    page.isLeaf = (from[0] & 2) != 0;
    page.isRoot = (from[0] & 1) != 0;
    page.count = load16(from + 2);
    page.left = load32(from + 4);
    page.right = load32(from + 8);
    page.stride = page.shape.length + (page.isLeaf ? 4 : 8);
    if (from[0] > 3 || page.count > pageSize) throwCorruptIndex();
    if (!page.isLeaf && (page.count == 0 || innerHeader + page.count * page.stride > pageSize))
        throwCorruptIndex();
    page.entries.resize(size_t(page.count * page.stride));
    if (page.isLeaf)
        decodeLeaf(from, page);
    else
        std::copy_n(from + innerHeader, page.entries.size(), page.entries.data());
}

LeafWriter::LeafWriter(const KeyShape& shape, uint32_t highestRecord, unsigned char* page)
    : m_shape(shape),
      m_page(page),
      m_countBits(countBits(shape)),
      m_entryBytes(bytesBesideKey(shape, highestRecord)),
      m_recordBits(std::min(32, m_entryBytes * 8 - 2 * m_countBits)),
      m_head(leafHeader),
      m_tail(pageSize) {}

bool LeafWriter::add(const unsigned char* entry, int spare) {
    const auto [same, used] = storedBytes(m_shape, entry, m_previous);
    if (m_head + m_entryBytes + spare > m_tail - (used - same)) return false;
    m_tail -= used - same;
    std::copy(entry + same, entry + used, m_page + m_tail);
    uint64_t packed = loadBig32(entry + m_shape.length) | uint64_t(same) << m_recordBits |
                      uint64_t(m_shape.length - used) << (m_recordBits + m_countBits);
    for (int i = 0; i < m_entryBytes; ++i, packed >>= 8) m_page[m_head++] = uint8_t(packed);
    m_previous = entry;
    ++m_count;
    return true;
}

void LeafWriter::finish(bool isRoot, uint32_t left, uint32_t right) {
    writeHeader(m_page, true, isRoot, m_count, left, right);
    store16(m_page + 12, uint32_t(m_tail - m_head));
    store32(m_page + 14, uint32_t((uint64_t(1) << m_recordBits) - 1));
    m_page[18] = m_page[19] = uint8_t((1 << m_countBits) - 1);
    m_page[20] = uint8_t(m_recordBits);
    m_page[21] = m_page[22] = uint8_t(m_countBits);
    m_page[23] = uint8_t(m_entryBytes);
    std::fill(m_page + m_head, m_page + m_tail, 0);
}

BrokenIndex::BrokenIndex()
    : TableError(CorruptFile, QStringLiteral("O índice está danificado. Reorganize os arquivos.")) {}

void throwCorruptIndex() {
    throw BrokenIndex();
}
