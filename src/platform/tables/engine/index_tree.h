// The search trees of an index file.
#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "platform/tables/engine/index_page.h"
#include "platform/tables/host_file.h"

// The pages of an index file. Those read stay in memory until forget(); those changed reach the file with
// write(), or never, with discard().
class IndexPages {
  public:
    HostFile& file() { return m_file; }
    uint32_t firstFree() const { return m_firstFree; }
    uint32_t end() const { return m_end; }  // where the next page is added
    void setRoom(uint32_t firstFree, uint32_t end);

    const IndexPage& read(uint32_t offset, const KeyShape& shape);
    IndexPage& change(uint32_t offset, const KeyShape& shape);
    IndexPage& add(const KeyShape& shape, bool isLeaf);
    void remove(IndexPage& page);

    bool isChanged() const { return !m_changed.empty(); }
    void write();                           // they count once the file's header does
    void confirm();                         // that it does
    bool isTorn() const { return m_torn; }  // write() has touched former pages, and confirm() not followed
    void discard();
    void forget();
    void keepWithinMemory();  // forgets all when that is too much; between two operations

    // Reads several pages with one call, for whoever asks for them next.
    void readAhead(uint32_t offset, size_t size);
    bool readBytes(unsigned char* to, size_t size, uint32_t offset) const;  // false when they are not there

    bool hasReadFile = false;  // set whenever the file was needed
    // Places in the trees are good as long as this number is the same.
    uint32_t generation() const { return m_generation; }

  private:
    struct Ahead {
        uint32_t offset;
        std::vector<unsigned char> bytes;
        size_t end() const { return offset + bytes.size(); }
    };

    const unsigned char* bytesAhead(uint32_t offset, size_t size) const;
    const unsigned char* bytesAt(uint32_t offset);
    IndexPage& page(uint32_t offset, const KeyShape& shape);

    HostFile m_file;
    uint32_t m_firstFree = noPage, m_end = 0;
    uint32_t m_writtenFirstFree = noPage, m_writtenEnd = 0;
    std::vector<std::unique_ptr<IndexPage>> m_pages;  // by offset / 512
    std::vector<uint32_t> m_changed;
    std::deque<Ahead> m_ahead;  // what was last read of the file, the newest behind
    size_t m_inMemory = 0;
    uint32_t m_generation = 1;
    bool m_torn = false;
};

// One tree. Its root page never moves, so that nobody has to look for it anew.
class IndexTree {
  public:
    struct Place {
        uint32_t page = noPage;  // noPage: there is no entry
        int index = 0;
        explicit operator bool() const { return page != noPage; }
    };

    IndexTree(IndexPages& pages, uint32_t root, KeyShape shape)
        : m_pages(&pages), m_root(root), m_shape(shape) {}
    const KeyShape& shape() const { return m_shape; }

    Place first() const;
    Place last() const;
    Place next(Place place) const;
    Place prior(Place place) const;
    // The first entry whose beginning is not before, or is after, the given bytes.
    Place notBefore(const unsigned char* bytes, int length) const { return find(bytes, length, false); }
    Place after(const unsigned char* bytes, int length) const { return find(bytes, length, true); }
    const unsigned char* entry(Place place) const;
    const unsigned char* entryBeyond(Place place, int steps) const;  // null where that is another page
    // The entries from there on, until `take` returns false.
    template <class Take>
    void forEach(Place from, Take take) const {
        while (from) {
            const IndexPage& page = m_pages->read(from.page, m_shape);
            for (int index = from.index; index < page.count; ++index)
                if (!take(page.entry(index))) return;
            from = next({from.page, page.count - 1});
        }
    }

    // How far along the tree, 0 to 1, and back.
    double fractionOf(const unsigned char* entry) const;
    Place atFraction(double fraction) const;

    // Of the entries from one place up to another, which is left out. Reads their pages.
    uint32_t count(Place begin, Place end) const;

    void insert(const unsigned char* entry);
    void erase(const unsigned char* entry);  // throws CorruptFile when it is not there

    // Writes the whole tree from entries in order, behind the pages that there are.
    void build(const std::vector<const unsigned char*>& entries, uint32_t highestRecord);

  private:
    Place find(const unsigned char* bytes, int length, bool after) const;
    bool isOnLastLeaf(const unsigned char* bytes, int length) const;
    int childIndex(const IndexPage& page, const unsigned char* bytes, int length, bool after) const;
    std::vector<uint32_t> insertBelow(uint32_t offset, const unsigned char* entry, int depth);
    std::vector<uint32_t> splitUntilItFits(IndexPage& page, bool atEnd);
    std::vector<uint32_t> eraseBelow(uint32_t offset, const unsigned char* entry, int depth);
    std::vector<uint32_t> updateEntry(uint32_t offset, int index, const std::vector<uint32_t>& added);
    void growRoot(std::vector<uint32_t> added);
    std::string innerEntry(uint32_t child) const;

    IndexPages* m_pages;
    uint32_t m_root;
    KeyShape m_shape;
    // Where find() ended: whoever looks up neighbours is there again.
    mutable uint32_t m_lastLeaf = noPage, m_leafGeneration = 0;
};
