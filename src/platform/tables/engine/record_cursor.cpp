#include "platform/tables/engine/record_cursor.h"

#include <QScopeGuard>
#include <algorithm>
#include <cstring>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/table.h"

namespace {
constexpr uint32_t readAheadBytes = 64 * 1024;
constexpr int soon = 6;  // so many steps from now a walk needs what is fetched today
}  // namespace

void RecordCursor::setTag(std::shared_ptr<IndexTag> tag) {
    here();
    m_tag = std::move(tag);
    m_rangeOf.reset();
    m_at.hasEntry = false;
    m_at.sought = 0;
    m_count.reset();
}

void RecordCursor::setFilter(std::optional<Condition> filter) {
    here();
    m_filter = std::move(filter);
    m_sieve = {};
    m_rangeOf.reset();
    m_count.reset();
}

uint32_t RecordCursor::count() {
    if (const auto known = countFromIndex()) return *known;
    uint32_t version = 0;
    m_table->consistently([&] { version = m_table->state().version; });
    if (m_count && m_count->version == version && m_count->withDeleted == Table::showsDeleted())
        return m_count->records;
    // The order of the file is the quickest one, unless the tag leaves records out or lets them be skipped.
    const auto putBack = [this, at = m_at, tag = m_tag] {
        m_at = at;
        m_tag = tag;
    };
    if (m_tag && !m_tag->condition && range().low.empty() && range().high.empty()) m_tag.reset();
    uint32_t records = 0;
    try {
        for (bool found = first(); found; found = next()) ++records;
    } catch (...) {
        putBack();
        throw;
    }
    putBack();
    m_count = Count{records, version, Table::showsDeleted()};
    return records;
}

bool RecordCursor::first() {
    return settle({}, Forward);
}

bool RecordCursor::last() {
    return settle({}, Backward);
}

void RecordCursor::goToFirst() {
    m_at = {};
    m_at.isFirst = true;
    if (!m_table->records().file().isRemote()) here();
}

RecordCursor::At& RecordCursor::here() {
    if (m_at.isFirst && !first()) m_at = {};
    return m_at;
}

bool RecordCursor::next() {
    if (!here().record) return false;
    if (settle(m_at, Forward)) return true;
    m_at = {};
    return false;
}

bool RecordCursor::prior() {
    return settle(here(), Backward);
}

bool RecordCursor::goTo(uint32_t record) {
    bool found = m_table->isLockedHere(record);
    if (!found) m_table->consistently([&] { found = record > 0 && record <= m_table->state().records; });
    if (found) standOn(At(record));
    return found;
}

bool RecordCursor::find(const Condition& wanted) {
    const auto want = [this](const Condition* condition) {
        m_wanted = condition;
        m_rangeOf.reset();
    };
    const auto end = qScopeGuard([&] { want(nullptr); });
    want(&wanted);
    const bool needsOtherTag = m_table->index() && !(m_tag && fixedBytes(*m_tag, wanted));
    const auto shortCut = needsOtherTag ? tagLeadingTo(*m_table->index(), wanted) : nullptr;
    return shortCut ? findAlong(shortCut) : first();
}

bool RecordCursor::seek(const std::string& beginning) {
    return seekFrom(beginning, true);
}

bool RecordCursor::seekFrom(const std::string& beginning, bool isWhole) {
    if (isWhole && seekLocked(beginning)) return true;
    At at;
    bool isFound = false;
    const auto* bytes = reinterpret_cast<const unsigned char*>(beginning.data());
    const int length = int(beginning.size());
    m_table->consistently([&] {
        m_table->prepare(m_tag);
        const IndexTree& tree = m_tag->tree;
        if (m_tag->text.descending) {
            const auto after = tree.after(bytes, length);
            at = atPlace(after ? tree.prior(after) : tree.last());
        } else {
            at = atPlace(tree.notBefore(bytes, length));
        }
        if (isWhole && at.record && std::memcmp(at.entry.data(), bytes, beginning.size()) != 0) at = {};
        isFound = at.record && isSeen(at);
    });
    if (!at.record) return false;
    if (!isFound) return settle(at, Forward, isWhole ? beginning : std::string());
    standOn(at, isWhole ? beginning.size() : 0);
    return true;
}

bool RecordCursor::seekTaken(const std::string& beginning) {
    const uint32_t version = m_table->state().version;
    if (seek(beginning)) return true;
    // A deletion may also have been put back while the seek was passing by.
    if (!m_table->hasGroupsOfOthers() && m_table->state().version == version) return false;
    const auto* key = reinterpret_cast<const unsigned char*>(beginning.data());
    At at;
    m_table->consistently([&] {
        m_table->prepare(m_tag);
        const IndexTree& tree = m_tag->tree;
        for (auto place = tree.notBefore(key, int(beginning.size())); place; place = tree.next(place)) {
            at = atPlace(place);
            if (std::memcmp(at.entry.data(), key, beginning.size()) != 0) break;
            const unsigned char* record = load(at, whole());
            if (m_filter && !(*m_filter)(record)) continue;
            if (!m_table->records().isDeleted(record) || m_table->mayComeBack(at.record)) return;
        }
        at = {};
    });
    if (at.record) standOn(at, beginning.size());
    return at.record != 0;
}

// Where the key was when this program last looked at the table, and perhaps still is. Who locks the record
// there, or has it locked, finds out with rereadIfSame().
RecordCursor::At RecordCursor::likelyAt(const std::string& beginning) {
    At at;
    try {
        m_table->prepare(m_tag);
        at = atPlace(m_tag->tree.notBefore(reinterpret_cast<const unsigned char*>(beginning.data()),
                                           int(beginning.size())));
    } catch (const TableError&) {
        return {};  // another station is changing the tree
    }
    return at.record && std::memcmp(at.entry.data(), beginning.data(), beginning.size()) == 0 ? at : At();
}

// Nobody else can take its key from a record that is locked here: the table itself, on another machine, need
// not be looked at.
bool RecordCursor::seekLocked(const std::string& wholeKey) {
    if (!m_table->hasLocks() || !m_table->records().file().isRemote() || m_tag->text.descending ||
        int(wholeKey.size()) != m_tag->key.width())
        return false;
    const At at = likelyAt(wholeKey), former = m_at;
    if (!m_table->isLockedHere(at.record)) return false;
    standOn(at, wholeKey.size());
    if (rereadIfSame() && isSeen(at)) return true;
    m_at = former;
    return false;
}

bool RecordCursor::seekAndLock(const std::string& beginning) {
    if (m_filter || m_tag->text.descending) return false;
    const uint32_t version = m_table->state().indexVersion;
    const At at = likelyAt(beginning);
    if (!at.record || !m_table->lockRecord(at.record)) return false;
    auto putBack = qScopeGuard([this, record = at.record, former = m_at] {
        m_table->unlockRecord(record);
        m_at = former;
    });
    // The lock has shown what others have written: one of their records may come first now.
    if (m_table->state().indexVersion != version && likelyAt(beginning).record != at.record) return false;
    standOn(at, beginning.size());
    const unsigned char* record = rereadIfSame();
    if (!record || (m_table->records().isDeleted(record) && !Table::showsDeleted())) return false;
    putBack.dismiss();
    return true;
}

std::vector<uint32_t> RecordCursor::likelyRecordsOf(const std::vector<std::string>& beginnings) {
    std::vector<uint32_t> records;
    for (const std::string& beginning : beginnings) try {
            const At first = likelyAt(beginning);
            if (!first.record) continue;
            m_tag->tree.forEach(first.place, [&](const unsigned char* entry) {
                const uint32_t record = loadBig32(entry + m_tag->key.width());
                const bool isThere = record > 0 && record <= m_table->state().records &&
                                     std::memcmp(entry, beginning.data(), beginning.size()) == 0;
                if (isThere) records.push_back(record);
                return isThere;
            });
        } catch (const TableError&) {
            break;  // as above
        }
    return records;
}

void RecordCursor::readAhead(const std::vector<std::string>& beginnings) {
    std::vector<unsigned char> bytes(length());
    m_table->consistently([&] {
        for (const uint32_t record : likelyRecordsOf(beginnings))
            m_table->readRecords(bytes.data(), record, 1);
    });
}

void RecordCursor::standOn(const At& at, size_t sought) {
    m_at = at;
    m_at.sought = uint32_t(sought);
    m_at.takenOut = m_table->timesTakenOut();
    m_seen = 0;
}

const unsigned char* RecordCursor::rereadIfSame() {
    here();
    m_readNumbers.clear();
    m_mappedRecord = 0;
    const unsigned char* record = bytes();
    if (!record || m_table->wasTakenOutSince(m_at.record, m_at.takenOut)) return nullptr;
    if (!m_at.sought) return record;
    unsigned char key[longestKey];
    m_tag->key.evaluate(record, key);
    return std::memcmp(key, m_at.entry.data(), m_at.sought) == 0 ? record : nullptr;
}

double RecordCursor::position() {
    double position = 0;
    if (!here().record) return 1;
    m_table->consistently([&] {
        const double count = m_table->state().records;
        if (m_tag) {
            m_table->prepare(m_tag);
            makeEntry(m_at);
            position = m_tag->tree.fractionOf(m_at.entry.data());
            if (m_tag->text.descending) position = 1 - position - 1 / count;
        } else {
            position = (m_at.record - 1) / count;
        }
        // The last one counts as 1.
        position = count > 1 ? position * count / (count - 1) : 0;
    });
    return std::clamp(position, 0.0, 1.0);
}

bool RecordCursor::goToPosition(double position) {
    position = std::clamp(position, 0.0, 1.0);
    At at;
    bool visible = false;
    m_table->consistently([&] {
        if (m_tag) {
            m_table->prepare(m_tag);
            at = atPlace(m_tag->tree.atFraction(m_tag->text.descending ? 1 - position : position));
        } else if (const uint32_t count = m_table->state().records) {
            at = At(1 + uint32_t(position * (count - 1) + 0.5));
        }
        visible = at.record && isSeen(at);
    });
    if (!at.record) return false;
    if (!visible) return settle(at, Forward) || settle(at, Backward);
    standOn(at);
    return true;
}

// Goes on from `at` (from the end or the beginning when it is nowhere) to the next record that is seen, as
// long as the keys begin so, and stands on it.
bool RecordCursor::settle(At at, Direction direction, const std::string& beginning) {
    constexpr int betweenLooks = 50;  // records; who meets another station's change begins with them again
    bool isVisible = false, isOver = false;
    while (!isVisible && !isOver) {
        At next;
        m_table->consistently([&] {
            const bool sifts = isSifting();
            next = at;
            isVisible = isOver = false;
            for (int passed = 0; passed < betweenLooks && !isVisible && !isOver; ++passed) {
                step(next, direction);
                while (sifts && next.record && !m_sieve.lets(next.record)) step(next, direction);
                isOver =
                    !next.record || std::memcmp(next.entry.data(), beginning.data(), beginning.size()) != 0;
                isVisible = !isOver && isSeen(next, sifts ? Nowhere : direction);
            }
        });
        at = next;
    }
    if (isVisible) standOn(at, beginning.size());
    return isVisible;
}

// Not where the cursor's own tag narrows the walk. Called within consistently(), like all that follow.
bool RecordCursor::isSifting() {
    if (!m_filter || (m_tag && !(range().low.empty() && range().high.empty()))) return false;
    return m_sieve.prepare(*m_table, *m_filter);
}

// To the record after or before this one in the order.
void RecordCursor::step(At& at, Direction direction) {
    if (!m_tag) {
        const uint32_t count = m_table->state().records;
        const uint32_t next = direction == Forward ? at.record + 1 : at.record ? at.record - 1 : count;
        at = At(next <= count ? next : 0);
        return;
    }
    m_table->prepare(m_tag);
    const bool back = isBackward(direction);
    at = atPlace(withinRange(neighbourOf(at, back), back));
    if (const unsigned char* entry = m_tag->tree.entryBeyond(at.place, back ? -soon : soon))
        m_table->records().expect(loadBig32(entry + m_tag->key.width()));
}

IndexTree::Place RecordCursor::neighbourOf(At& at, bool back) {
    const IndexTree& tree = m_tag->tree;
    if (!at.record) return back ? tree.last() : tree.first();
    if (at.hasEntry && at.generation == m_tag->file->generation())
        return back ? tree.prior(at.place) : tree.next(at.place);
    makeEntry(at);
    if (!back) return tree.after(at.entry.data(), m_tag->entryLength());
    const auto place = tree.notBefore(at.entry.data(), m_tag->entryLength());
    return place ? tree.prior(place) : tree.last();
}

// A walk jumps to where the range begins for it, and ends with the range.
IndexTree::Place RecordCursor::withinRange(IndexTree::Place place, bool back) {
    if (!place || (!m_filter && !m_wanted)) return place;
    const IndexTree& tree = m_tag->tree;
    const auto& [low, high] = range();
    const auto bytesOf = [](const std::string& key) {
        return reinterpret_cast<const unsigned char*>(key.data());
    };
    const auto order = [&](const std::string& key) {
        return std::memcmp(tree.entry(place), key.data(), key.size());
    };
    if (!back && order(low) < 0) {
        place = tree.notBefore(bytesOf(low), int(low.size()));
    } else if (back && order(high) > 0) {
        place = tree.after(bytesOf(high), int(high.size()));
        if (place) place = tree.prior(place);
    }
    return place && order(low) >= 0 && order(high) <= 0 ? place : IndexTree::Place();
}

const KeyRange& RecordCursor::range() {
    if (m_rangeOf == m_tag) return m_range;
    std::vector<ColumnBound> bounds;
    if (m_filter) bounds = m_filter->bounds();
    if (m_wanted) bounds.insert(bounds.end(), m_wanted->bounds().begin(), m_wanted->bounds().end());
    m_rangeOf = m_tag;
    return m_range = m_tag->key.rangeWithin(bounds);
}

RecordCursor::At RecordCursor::atPlace(IndexTree::Place place) {
    At at;
    if (!place) return at;
    const unsigned char* entry = m_tag->tree.entry(place);
    at.entry.assign(entry, m_tag->entryLength());
    at.record = loadBig32(entry + m_tag->key.width());
    at.hasEntry = true;
    at.place = place;
    at.generation = m_tag->file->generation();
    if (at.record == 0 || at.record > m_table->state().records) throwCorruptIndex();
    return at;
}

void RecordCursor::makeEntry(At& at) {
    if (at.hasEntry) return;
    m_tag->key.evaluate(load(at, whole()), at.entry.data());
    storeBig32(at.entry.data() + m_tag->key.width(), at.record);
    at.entry.length = m_tag->entryLength();
    at.hasEntry = true;
    at.generation = 0;
}

const unsigned char* RecordCursor::bytes(RecordPart wanted) {
    if (!here().record) return nullptr;
    const unsigned char* bytes = nullptr;
    const auto read = [&] { bytes = m_at.record <= m_table->state().records ? load(m_at, wanted) : nullptr; };
    m_table->isLockedHere(m_at.record) ? read() : m_table->consistently(read);
    return bytes;
}

const unsigned char* RecordCursor::bytesOfNow() {
    m_seenBytes = bytes();
    m_seen = m_seenBytes ? m_at.record : 0;
    m_seenVersion = m_table->state().version;
    return m_seenBytes;
}

// The record's bytes. Where they need a call, those that come next on a walk are read with them, more each
// time.
const unsigned char* RecordCursor::load(const At& at, RecordPart wanted, Direction walk) {
    m_seen = 0;
    const auto isAt = [&](size_t place) {
        return place < m_readNumbers.size() && m_readNumbers[place] == at.record;
    };
    if (m_readVersion != m_table->state().version)
        m_readNumbers.clear();
    else if (isAt(m_readPlace + 1))
        ++m_readPlace;
    if (!isAt(m_readPlace)) {
        if (const unsigned char* mapped = loadMapped(at.record, wanted)) return mapped;
        read(at, walk);
    }
    return m_read.data() + m_readPlace * length();
}

// What was wanted of the record before is likely to be asked of this one too, and comes with it.
const unsigned char* RecordCursor::loadMapped(uint32_t record, RecordPart wanted) {
    constexpr int little = 256;
    const uint32_t version = m_table->state().version;
    if (m_mappedRecord == record && m_mappedVersion == version && m_mappedPart.holds(wanted))
        return m_mapped.data();
    const RecordPart more = m_mappedPart.with(wanted);
    m_mappedPart = more.length() <= little ? more : wanted;
    m_mapped.resize(length());
    m_mappedRecord = m_table->readMapped(m_mapped.data(), record, m_mappedPart) ? record : 0;
    m_mappedVersion = version;
    return m_mappedRecord ? m_mapped.data() : nullptr;
}

void RecordCursor::read(const At& at, Direction walk) {
    const size_t most = std::max(1U, readAheadBytes / length());
    const size_t wanted = walk == Nowhere ? 1 : std::min(most, m_readNumbers.size() * 2);
    m_readNumbers.assign(1, at.record);
    addNextNumbers(at, walk, wanted);
    m_read.resize(m_readNumbers.size() * length());
    m_readPlace = 0;
    m_readVersion = m_table->state().version;
    // Neighbours in the file come with one call.
    try {
        for (size_t begin = 0, end; begin < m_readNumbers.size(); begin = end) {
            for (end = begin + 1;
                 end < m_readNumbers.size() && m_readNumbers[end] == m_readNumbers[end - 1] + 1;)
                ++end;
            m_table->readRecords(m_read.data() + begin * length(), m_readNumbers[begin],
                                 uint32_t(end - begin));
        }
    } catch (...) {
        m_readNumbers.clear();
        throw;
    }
}

void RecordCursor::addNextNumbers(const At& at, Direction walk, size_t wanted) {
    if (!m_tag) {
        const uint32_t count = m_table->state().records;
        for (uint32_t next = at.record; m_readNumbers.size() < wanted; m_readNumbers.push_back(next)) {
            next += walk == Forward ? 1U : -1U;
            if (next == 0 || next > count) return;
        }
        return;
    }
    IndexTree::Place place = at.place;
    while (m_readNumbers.size() < wanted) {
        place = isBackward(walk) ? m_tag->tree.prior(place) : m_tag->tree.next(place);
        if (!place) return;
        const uint32_t next = loadBig32(m_tag->tree.entry(place) + m_tag->key.width());
        if (next == 0 || next > m_table->state().records) throwCorruptIndex();
        m_readNumbers.push_back(next);
    }
}

bool RecordCursor::isSeen(const At& at, Direction walk) {
    constexpr RecordPart mark{0, 1};
    const auto meets = [&](const Condition& condition) {
        return condition(load(at, condition.part(), walk));
    };
    return (Table::showsDeleted() || !m_table->records().isDeleted(load(at, mark, walk))) &&
           (!m_filter || meets(*m_filter)) && (!m_wanted || meets(*m_wanted));
}
