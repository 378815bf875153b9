#include "platform/tables/engine/index_tree.h"

#include <algorithm>
#include <cstring>

#include "platform/tables/engine/little_endian.h"

namespace {
constexpr int deepestTree = 40;  // only a broken file is deeper
constexpr size_t mostPagesInMemory = 40000, mostBytesAhead = 64 << 10;
constexpr size_t neighbourhood = 8 << 10, mostReadAhead = 16;
}  // namespace

void IndexPages::setRoom(uint32_t firstFree, uint32_t end) {
    m_firstFree = m_writtenFirstFree = firstFree;
    m_end = m_writtenEnd = end;
}

const unsigned char* IndexPages::bytesAhead(uint32_t offset, size_t size) const {
    for (const Ahead& ahead : m_ahead)
        if (offset >= ahead.offset && offset + size <= ahead.end())
            return ahead.bytes.data() + (offset - ahead.offset);
    return nullptr;
}

// The leaves of a tree that was built in one go follow each other: who walks along them gets twice as many
// with each call. Over the network the page's neighbours come with it, for the upper pages of the trees lie
// close to each other.
const unsigned char* IndexPages::bytesAt(uint32_t offset) {
    const unsigned char* known = bytesAhead(offset, indexPageSize);
    if (!known) {
        const size_t least = m_file.isRemote() ? neighbourhood : indexPageSize;
        if (!m_ahead.empty() && offset == m_ahead.back().end())
            readAhead(offset, std::clamp<size_t>(m_ahead.back().bytes.size() * 2, least, mostBytesAhead));
        else
            readAhead(uint32_t(offset / least * least), least);
        known = bytesAhead(offset, indexPageSize);
    }
    if (!known) throwCorruptIndex();
    return known;
}

void IndexPages::readAhead(uint32_t offset, size_t size) {
    hasReadFile = true;
    // Another call would be needed to see that there is no more.
    const size_t end = std::max<size_t>(m_end, m_file.sizeWhenOpened());
    std::vector<unsigned char> bytes(end > offset ? std::min(size, end - offset) : size);
    bytes.resize(m_file.read(bytes.data(), bytes.size(), offset) / indexPageSize * indexPageSize);
    if (m_ahead.size() == (m_file.isRemote() ? mostReadAhead : 1)) m_ahead.pop_front();
    m_ahead.push_back({offset, std::move(bytes)});
}

bool IndexPages::readBytes(unsigned char* to, size_t size, uint32_t offset) const {
    const unsigned char* known = bytesAhead(offset, size);
    if (known) std::copy_n(known, size, to);
    return known || m_file.read(to, size, offset) == size;
}

IndexPage& IndexPages::page(uint32_t offset, const KeyShape& shape) {
    const size_t place = offset / indexPageSize;
    if (place < m_pages.size() && m_pages[place]) {
        if (m_pages[place]->shape.length != shape.length) throwCorruptIndex();
        return *m_pages[place];
    }
    if (offset % indexPageSize || offset == 0 || offset >= m_end) throwCorruptIndex();
    const unsigned char* bytes = bytesAt(offset);
    auto read = std::make_unique<IndexPage>();
    read->shape = shape;
    read->offset = offset;
    decodePage(bytes, *read);
    if (place >= m_pages.size()) m_pages.resize(place + 1);
    m_pages[place] = std::move(read);
    ++m_inMemory;
    return *m_pages[place];
}

const IndexPage& IndexPages::read(uint32_t offset, const KeyShape& shape) {
    return page(offset, shape);
}

IndexPage& IndexPages::change(uint32_t offset, const KeyShape& shape) {
    IndexPage& changed = page(offset, shape);
    if (!changed.isChanged) m_changed.push_back(offset);
    changed.isChanged = true;
    changed.encoded.clear();
    return changed;
}

IndexPage& IndexPages::add(const KeyShape& shape, bool isLeaf) {
    auto added = std::make_unique<IndexPage>();
    added->shape = shape;
    added->isLeaf = isLeaf;
    added->stride = shape.length + (isLeaf ? 4 : 8);
    added->isChanged = true;
    if (m_firstFree != noPage) {
        unsigned char next[4];
        added->offset = m_firstFree;
        const size_t place = m_firstFree / indexPageSize;
        if (place < m_pages.size() && m_pages[place]) {
            // Freed by this very change.
            m_firstFree = m_pages[place]->left;
        } else {
            if (m_file.read(next, 4, m_firstFree + 4) != 4) throwCorruptIndex();
            m_firstFree = load32(next);
        }
        if (m_firstFree != noPage && (m_firstFree % indexPageSize || m_firstFree >= m_end))
            throwCorruptIndex();
    } else {
        added->offset = m_end;
        added->isNew = true;
        m_end += indexPageSize;
    }
    m_pages.resize(std::max<size_t>(m_pages.size(), m_end / indexPageSize));
    m_changed.push_back(added->offset);
    std::unique_ptr<IndexPage>& page = m_pages[added->offset / indexPageSize];
    page = std::move(added);
    ++m_inMemory;
    return *page;
}

// A free page is an inner one without entries, with the next free page on its left.
void IndexPages::remove(IndexPage& page) {
    ++m_generation;
    change(page.offset, page.shape);
    page.isLeaf = page.isRoot = false;
    page.count = 0;
    page.entries.clear();
    page.left = m_firstFree;
    page.right = noPage;
    m_firstFree = page.offset;
}

void IndexPages::write() {
    m_ahead.clear();
    ++m_generation;
    // What makes the file longer comes first: when the disk is full, nothing has been touched yet.
    std::stable_partition(m_changed.begin(), m_changed.end(),
                          [&](uint32_t offset) { return m_pages[offset / indexPageSize]->isNew; });
    for (const uint32_t offset : m_changed) {
        IndexPage& page = *m_pages[offset / indexPageSize];
        if (!page.isChanged) continue;
        if (page.encoded.empty()) {
            page.encoded.resize(indexPageSize);
            if (!encodePage(page, page.encoded.data())) throwCorruptIndex();
        }
        m_torn |= !page.isNew;
        m_file.write(page.encoded.data(), indexPageSize, offset);
        page.encoded = {};
        page.isNew = page.isChanged = false;
    }
    m_changed.clear();
    // Free pages are read as what they will be next.
    for (uint32_t offset = m_firstFree; offset / indexPageSize < m_pages.size();) {
        std::unique_ptr<IndexPage>& page = m_pages[offset / indexPageSize];
        if (!page) break;
        offset = page->left;
        page.reset();
    }
}

void IndexPages::confirm() {
    m_torn = false;
    m_writtenFirstFree = m_firstFree;
    m_writtenEnd = m_end;
}

void IndexPages::discard() {
    ++m_generation;
    for (const uint32_t offset : m_changed) m_pages[offset / indexPageSize].reset();
    m_changed.clear();
    m_firstFree = m_writtenFirstFree;
    m_end = m_writtenEnd;
}

void IndexPages::forget() {
    ++m_generation;
    m_pages.clear();
    m_ahead.clear();
    m_changed.clear();
    m_inMemory = 0;
    m_torn = false;
}

void IndexPages::keepWithinMemory() {
    if (m_inMemory > mostPagesInMemory && m_changed.empty()) forget();
}

int IndexTree::childIndex(const IndexPage& page, const unsigned char* bytes, int length, bool after) const {
    int low = 0, high = page.count;
    while (low < high) {
        const int middle = (low + high) / 2;
        const int order = std::memcmp(page.entry(middle), bytes, size_t(length));
        if (order < 0 || (after && order == 0))
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

// With an entry before and one behind it on the page, nothing that begins so is elsewhere.
bool IndexTree::isOnLastLeaf(const unsigned char* bytes, int length) const {
    if (m_lastLeaf == noPage || m_leafGeneration != m_pages->generation()) return false;
    const IndexPage& page = m_pages->read(m_lastLeaf, m_shape);
    return page.isLeaf && page.count > 0 && std::memcmp(page.entry(0), bytes, size_t(length)) < 0 &&
           std::memcmp(page.last(), bytes, size_t(length)) > 0;
}

IndexTree::Place IndexTree::find(const unsigned char* bytes, int length, bool after) const {
    uint32_t offset = isOnLastLeaf(bytes, length) ? m_lastLeaf : m_root;
    for (int depth = 0; depth < deepestTree; ++depth) {
        const IndexPage& page = m_pages->read(offset, m_shape);
        const int index = childIndex(page, bytes, length, after);
        if (index == page.count) {
            if (offset != m_root) throwCorruptIndex();  // the page above promised one
            return {};
        }
        if (page.isLeaf) {
            m_lastLeaf = offset;
            m_leafGeneration = m_pages->generation();
            return {offset, index};
        }
        offset = page.child(index);
    }
    throwCorruptIndex();
}

IndexTree::Place IndexTree::first() const {
    return atFraction(0);
}

IndexTree::Place IndexTree::last() const {
    return atFraction(1);
}

IndexTree::Place IndexTree::atFraction(double fraction) const {
    uint32_t offset = m_root;
    for (int depth = 0; depth < deepestTree; ++depth) {
        const IndexPage& page = m_pages->read(offset, m_shape);
        if (page.count == 0) return {};
        const int index = std::clamp(int(fraction * page.count), 0, page.count - 1);
        fraction = fraction * page.count - index;
        if (page.isLeaf) return {offset, index};
        offset = page.child(index);
    }
    throwCorruptIndex();
}

double IndexTree::fractionOf(const unsigned char* entry) const {
    uint32_t offset = m_root;
    double fraction = 0, width = 1;
    for (int depth = 0; depth < deepestTree; ++depth) {
        const IndexPage& page = m_pages->read(offset, m_shape);
        const int index = childIndex(page, entry, m_shape.length + 4, false);
        if (page.count == 0 || index == page.count) return fraction + width;
        width /= page.count;
        fraction += width * index;
        if (page.isLeaf) return fraction;
        offset = page.child(index);
    }
    throwCorruptIndex();
}

const unsigned char* IndexTree::entry(Place place) const {
    return m_pages->read(place.page, m_shape).entry(place.index);
}

const unsigned char* IndexTree::entryBeyond(Place place, int steps) const {
    if (!place) return nullptr;
    const IndexPage& page = m_pages->read(place.page, m_shape);
    const int index = place.index + steps;
    return index >= 0 && index < page.count ? page.entry(index) : nullptr;
}

IndexTree::Place IndexTree::next(Place place) const {
    const IndexPage& page = m_pages->read(place.page, m_shape);
    if (place.index + 1 < page.count) return {place.page, place.index + 1};
    if (page.right == noPage) return {};
    const IndexPage& neighbour = m_pages->read(page.right, m_shape);
    if (!neighbour.isLeaf || neighbour.count == 0 ||
        std::memcmp(neighbour.entry(0), page.last(), size_t(page.stride)) <= 0)
        throwCorruptIndex();
    return {page.right, 0};
}

IndexTree::Place IndexTree::prior(Place place) const {
    const IndexPage& page = m_pages->read(place.page, m_shape);
    if (place.index > 0) return {place.page, place.index - 1};
    if (page.left == noPage) return {};
    const IndexPage& neighbour = m_pages->read(page.left, m_shape);
    if (!neighbour.isLeaf || neighbour.count == 0 ||
        std::memcmp(neighbour.last(), page.entry(0), size_t(page.stride)) >= 0)
        throwCorruptIndex();
    return {page.left, neighbour.count - 1};
}

uint32_t IndexTree::count(Place begin, Place end) const {
    uint32_t entries = 0;
    while (begin && begin.page != end.page) {
        const int onPage = m_pages->read(begin.page, m_shape).count;
        entries += uint32_t(onPage - begin.index);
        begin = next({begin.page, onPage - 1});
    }
    return entries + uint32_t(end.index - begin.index);
}

// What the page above says of a page.
std::string IndexTree::innerEntry(uint32_t child) const {
    const IndexPage& page = m_pages->read(child, m_shape);
    std::string entry(reinterpret_cast<const char*>(page.last()), size_t(m_shape.length + 4));
    unsigned char offset[4];
    storeBig32(offset, child);
    return entry.append(reinterpret_cast<const char*>(offset), 4);
}

void IndexTree::insert(const unsigned char* entry) {
    growRoot(insertBelow(m_root, entry, 0));
}

// Returns the pages that now follow this one because it had become too small.
std::vector<uint32_t> IndexTree::insertBelow(uint32_t offset, const unsigned char* entry, int depth) {
    const IndexPage& seen = m_pages->read(offset, m_shape);
    int index = childIndex(seen, entry, m_shape.length + 4, false);
    if (seen.isLeaf) {
        IndexPage& leaf = m_pages->change(offset, m_shape);
        const bool fits = leaf.takesRoomFor(index, entry);
        leaf.insert(index, entry);
        if (fits) return {};
        return splitUntilItFits(leaf, index == leaf.count - 1 && leaf.right == noPage);
    }
    if (depth > deepestTree) throwCorruptIndex();
    index = std::min(index, seen.count - 1);
    return updateEntry(offset, index, insertBelow(seen.child(index), entry, depth + 1));
}

// Says of a changed child what is true now, and of the pages that have been added behind it.
std::vector<uint32_t> IndexTree::updateEntry(uint32_t offset, int index, const std::vector<uint32_t>& added) {
    const IndexPage& seen = m_pages->read(offset, m_shape);
    std::string above = innerEntry(seen.child(index));
    if (added.empty() && std::memcmp(seen.entry(index), above.data(), above.size()) == 0) return {};
    IndexPage& page = m_pages->change(offset, m_shape);
    std::copy(above.begin(), above.end(), page.entries.begin() + index * page.stride);
    for (const uint32_t next : added) {
        above = innerEntry(next);
        page.insert(++index, reinterpret_cast<const unsigned char*>(above.data()));
    }
    return splitUntilItFits(page, index == page.count - 1 && page.right == noPage);
}

// At the end of the tree keys mostly come in order: the full page stays full.
std::vector<uint32_t> IndexTree::splitUntilItFits(IndexPage& page, bool atEnd) {
    page.encoded.resize(indexPageSize);
    if (encodePage(page, page.encoded.data())) return {};
    page.encoded.clear();
    if (page.count < 2) throwCorruptIndex();
    IndexPage& added = m_pages->add(m_shape, page.isLeaf);
    const int kept = atEnd ? page.count - 1 : page.count / 2;
    added.entries.assign(page.entries.begin() + kept * page.stride, page.entries.end());
    added.count = page.count - kept;
    page.erase(kept, page.count);
    added.left = page.offset;
    added.right = page.right;
    if (page.right != noPage) m_pages->change(page.right, m_shape).left = added.offset;
    page.right = added.offset;
    std::vector<uint32_t> all = splitUntilItFits(page, atEnd);
    all.push_back(added.offset);
    const std::vector<uint32_t> more = splitUntilItFits(added, atEnd);
    all.insert(all.end(), more.begin(), more.end());
    return all;
}

// The root has become too small: its entries move to a page of their own, which it then points to beside the
// added ones.
void IndexTree::growRoot(std::vector<uint32_t> added) {
    while (!added.empty()) {
        IndexPage& root = m_pages->change(m_root, m_shape);
        IndexPage& moved = m_pages->add(m_shape, root.isLeaf);
        moved.entries.swap(root.entries);
        moved.count = root.count;
        moved.right = added.front();
        m_pages->change(added.front(), m_shape).left = moved.offset;
        root.isLeaf = false;
        root.right = noPage;
        root.count = 0;
        root.stride = m_shape.length + 8;
        added.insert(added.begin(), moved.offset);
        for (const uint32_t next : added) {
            const std::string above = innerEntry(next);
            root.insert(root.count, reinterpret_cast<const unsigned char*>(above.data()));
        }
        added = splitUntilItFits(root, false);
    }
}

void IndexTree::erase(const unsigned char* entry) {
    growRoot(eraseBelow(m_root, entry, 0));
    for (;;) {
        const IndexPage& seen = m_pages->read(m_root, m_shape);
        if (seen.isLeaf || seen.count > 1) return;
        IndexPage& root = m_pages->change(m_root, m_shape);
        if (root.count == 0) {
            root.isLeaf = true;
            root.stride = m_shape.length + 4;
            return;
        }
        // The only page below takes the root's place.
        IndexPage& child = m_pages->change(root.child(0), m_shape);
        root.entries.swap(child.entries);
        root.count = child.count;
        root.isLeaf = child.isLeaf;
        root.stride = child.stride;
        m_pages->remove(child);
    }
}

// Like insertBelow(): without the entry, the one behind it may share less with its neighbour and need more
// room.
std::vector<uint32_t> IndexTree::eraseBelow(uint32_t offset, const unsigned char* entry, int depth) {
    const IndexPage& seen = m_pages->read(offset, m_shape);
    const int length = m_shape.length + 4;
    const int index = childIndex(seen, entry, length, false);
    if (index == seen.count || depth > deepestTree) throwCorruptIndex();
    if (seen.isLeaf) {
        if (std::memcmp(seen.entry(index), entry, size_t(length)) != 0) throwCorruptIndex();
        IndexPage& leaf = m_pages->change(offset, m_shape);
        leaf.erase(index, index + 1);
        return splitUntilItFits(leaf, false);
    }
    const uint32_t below = seen.child(index);
    const std::vector<uint32_t> added = eraseBelow(below, entry, depth + 1);
    const IndexPage& child = m_pages->read(below, m_shape);
    if (child.count > 0) return updateEntry(offset, index, added);
    if (child.left != noPage) m_pages->change(child.left, m_shape).right = child.right;
    if (child.right != noPage) m_pages->change(child.right, m_shape).left = child.left;
    m_pages->remove(m_pages->change(below, m_shape));
    m_pages->change(offset, m_shape).erase(index, index + 1);
    return {};
}

void IndexTree::build(const std::vector<const unsigned char*>& entries, uint32_t highestRecord) {
    struct Below {
        const unsigned char* last;
        uint32_t offset;
    };
    constexpr int spare = 24;  // room for the first keys to come
    constexpr size_t atOnce = 64 << 10;
    std::string bytes;  // of the last pages, whose place begins at `offset`
    uint32_t offset = m_pages->end(), levelBegin = offset;
    std::vector<Below> level;
    const auto addPage = [&] {
        if (bytes.size() == atOnce) {
            m_pages->file().write(bytes.data(), atOnce, offset);
            offset += uint32_t(atOnce);
            bytes.clear();
        }
        bytes.resize(bytes.size() + indexPageSize);
        return reinterpret_cast<unsigned char*>(bytes.data()) + bytes.size() - indexPageSize;
    };
    const auto neighbours = [&](size_t number, bool more) {
        const uint32_t page = levelBegin + uint32_t(number) * indexPageSize;
        return std::pair(number ? page - indexPageSize : noPage, more ? page + indexPageSize : noPage);
    };

    for (size_t next = 0; next < entries.size() || level.empty();) {
        LeafWriter writer(m_shape, highestRecord, addPage());
        while (next < entries.size() && writer.add(entries[next], writer.count() ? spare : 0)) ++next;
        const auto [left, right] = neighbours(level.size(), next < entries.size());
        writer.finish(level.empty() && right == noPage, left, right);
        level.push_back(
            {next ? entries[next - 1] : nullptr, levelBegin + uint32_t(level.size()) * indexPageSize});
    }

    const size_t width = size_t(m_shape.length) + 8;
    const size_t most = (indexPageSize - 12) / width;
    while (level.size() > 1) {
        levelBegin = offset + uint32_t(bytes.size());
        std::vector<Below> above;
        for (size_t next = 0; next < level.size();) {
            unsigned char* page = addPage();
            const size_t count = std::min(most, level.size() - next);
            const auto [left, right] = neighbours(above.size(), next + count < level.size());
            page[0] = above.empty() && right == noPage ? 1 : 0;
            store16(page + 2, uint32_t(count));
            store32(page + 4, left);
            store32(page + 8, right);
            for (size_t i = 0; i < count; ++i, ++next) {
                unsigned char* to = page + 12 + i * width;
                std::copy_n(level[next].last, width - 4, to);
                storeBig32(to + width - 4, level[next].offset);
            }
            above.push_back({level[next - 1].last, levelBegin + uint32_t(above.size()) * indexPageSize});
        }
        level.swap(above);
    }

    // The last page made is the root.
    const size_t below = bytes.size() - indexPageSize;
    m_pages->file().write(bytes.data(), below, offset);
    m_pages->file().write(bytes.data() + below, indexPageSize, m_root);
    m_pages->forget();
    m_pages->setRoom(m_pages->firstFree(), offset + uint32_t(below));
}
