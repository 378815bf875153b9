// Pages of an index tree: how they lie in the file and how the engine works with them.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/tables/table_error.h"

constexpr uint32_t indexPageSize = 512;
constexpr uint32_t noPage = 0xFFFFFFFF;
constexpr int longestKey = 240;

// What the pages of one tree have in common.
struct KeyShape {
    int length = 0;
    unsigned char pad = ' ';  // left out at the end of keys in leaf pages
};

// A page in memory. An entry is the key, the record number, and in inner pages the child's offset, both
// numbers 4 bytes big-endian: entries compare with memcmp, equal keys by their records. The entry of an inner
// page is the last one below the child.
struct IndexPage {
    KeyShape shape;
    uint32_t offset = 0;  // in the file
    uint32_t left = noPage, right = noPage;
    bool isLeaf = true, isRoot = false;
    bool isNew = false, isChanged = false;  // not yet written
    int count = 0;
    int stride = 0;  // bytes of an entry
    std::vector<unsigned char> entries;
    std::vector<unsigned char> encoded;  // the bytes of a changed page, when they are known
    int freeBytes = 0;                   // of a leaf, at least
    int entryBytes = 0;                  // that each entry there takes beside its key

    const unsigned char* entry(int index) const { return entries.data() + index * stride; }
    const unsigned char* last() const { return entry(count - 1); }
    uint32_t child(int index) const;

    // Whether a leaf surely has the bytes for another entry there, so that it need not be encoded to find out.
    bool takesRoomFor(int index, const unsigned char* entry);
    void insert(int index, const unsigned char* entry);
    void erase(int begin, int end);
};

// Writes the page's 512 bytes; false when its entries take more room.
bool encodePage(IndexPage& page, unsigned char* to);

// Fills in all but the page's shape and offset. Throws CorruptFile when the bytes are no page of such keys.
void decodePage(const unsigned char* from, IndexPage& page);

// Packs entries into the 512 bytes of a leaf page, one after the other.
class LeafWriter {
  public:
    // `highestRecord` decides how many bits the record numbers get.
    LeafWriter(const KeyShape& shape, uint32_t highestRecord, unsigned char* page);
    bool add(const unsigned char* entry, int spare = 0);  // false when fewer than `spare` bytes would be left
    int count() const { return m_count; }
    int freeBytes() const { return m_tail - m_head; }
    int entryBytes() const { return m_entryBytes; }
    void finish(bool isRoot, uint32_t left, uint32_t right);

  private:
    KeyShape m_shape;
    unsigned char* m_page;
    int m_countBits, m_entryBytes, m_recordBits;
    int m_count = 0, m_head, m_tail;
    const unsigned char* m_previous = nullptr;
};

// The index does not agree with the records, or with itself, and has to be built anew.
class BrokenIndex : public TableError {
  public:
    BrokenIndex();
};

[[noreturn]] void throwCorruptIndex();
