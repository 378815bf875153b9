#include <QScopeGuard>
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <ranges>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/engine/open_table.h"
#include "platform/tables/engine/table_locks.h"
#include "platform/tables/engine/undo_log.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_sync.h"

namespace {

// The system searches all locks of a file for each new one, whoever asks: thousands of them slow every
// station down. Beyond the first ones the undo file alone says that a record is taken.
constexpr size_t mostGroupLocks = 200;

// From one version of the index to the next. Two copies of a table that go on apart would soon have the same
// ones, and each other's index pass for their own. It is odd, so that no table which has left its index
// behind meets it.
uint32_t stepOfIndex() {
    return 1 + 2 * (uint32_t(std::chrono::system_clock::now().time_since_epoch().count() / 1000) & 0xFFFF);
}

// The bytes in which a record changes: from `begin` to before `end`.
RecordPart changedPart(const unsigned char* before, const unsigned char* after, uint32_t length) {
    int end = int(length);
    while (end > 0 && before[end - 1] == after[end - 1]) --end;
    return {int(std::mismatch(before, before + length, after).first - before), end};
}

// A group is put back on a full disk too: the index is then built anew when there is room.
void writeIndex(IndexFile& index, RecordFile::State& next, bool isPuttingBack) {
    try {
        index.write(next);
    } catch (const TableError&) {
        if (!isPuttingBack) throw;
        index.discard();
        next.indexVersion += 2;
    }
}

}  // namespace

void OpenTable::zap() {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    // Shorter first: a count without records is put right, records without a count would come back.
    m_records.cutAfter(0);
    m_state.records = m_state.lastRecord = 0;
    ++m_state.version;
    m_state.indexVersion += 2;
    m_records.writeState(m_state);
    if (m_index) buildIndex(m_index->tagTexts());
}

// The records that stay are written to a new file, which then takes the table's place.
void OpenTable::pack() {
    const std::string path = m_records.file().path(), newPath = path + ".PACK";
    RecordFile packed;
    RecordFile::State state = m_state;
    state.records = state.lastRecord = 0;
    ++state.version;
    state.indexVersion += 2;
    try {
        packed.openEmptyCopyOf(m_records, newPath);
        const uint32_t length = m_records.recordLength(), atOnce = std::max(1U, 256 * 1024 / length);
        std::vector<unsigned char> records(size_t(atOnce) * length);
        for (uint32_t first = 1; first <= m_state.records; first += atOnce) {
            const uint32_t count = std::min(atOnce, m_state.records - first + 1);
            m_records.readRecords(records.data(), first, count);
            uint32_t kept = 0;
            for (uint32_t i = 0; i < count; ++i) {
                const unsigned char* record = records.data() + size_t(i) * length;
                if (!m_records.isDeleted(record))
                    std::copy_n(record, length, records.data() + size_t(kept++) * length);
            }
            packed.writeRecords(records.data(), state.records + 1, kept);
            state.records += kept;
        }
        packed.writeEnd(state.records);
        packed.writeState(state);
        packed.file().sync();
        packed.file().lock(holdByte, HostFile::Lock::Exclusive);
        packed.file().replace(path, &m_records.file());
    } catch (...) {
        std::filesystem::remove(newPath);
        throw;
    }
    continueWith(std::move(packed));
    m_state = state;
    if (m_index) buildIndex(m_index->tagTexts());
}

void OpenTable::write(std::span<Written> records) {
    const uint32_t length = m_records.recordLength();
    std::vector<Change> changes;
    std::vector<Written*> added, changed;
    for (Written& written : records) (written.record ? changed : added).push_back(&written);
    std::vector<unsigned char> formerBytes(changed.size() * length);
    unsigned char* before = formerBytes.data();
    for (const Written* written : changed) {
        const unsigned char* after = written->bytes.data();
        readRecords(before, written->record, 1);
        if (!std::equal(before, before + length, after) || !holdForGroup(written->record))
            changes.push_back({written->record, before, after});
        before += length;
    }
    if (changes.empty() && added.empty()) return;

    HeaderLock lock(*this, HostFile::Lock::Exclusive, HeaderLock::Writes::Perhaps);
    countOn(added);
    std::ranges::sort(changes, {}, &Change::record);
    uint32_t last = m_state.records;
    for (const Written* written : added) changes.push_back({++last, nullptr, written->bytes.data()});
    m_exclusive && !changes.front().before && !UndoLog::current() ? append(changes) : store(changes);
    for (Written* written : std::views::reverse(added)) written->record = last--;
}

// Gives new records their automatic numbers.
void OpenTable::countOn(const std::vector<Written*>& added) const {
    for (const StoredColumn& column : m_records.layout().columns) {
        if (column.type != ColumnType::AutoNumber || added.empty()) continue;
        std::vector<unsigned char> last(m_records.recordLength());
        if (m_state.records) m_records.readRecords(last.data(), m_state.records, 1);
        uint32_t number = load32(last.data() + column.offset);
        for (Written* written : added) store32(written->bytes.data() + column.offset, ++number);
    }
}

uint32_t OpenTable::bytesOnFirstPage(uint32_t record) const {
    constexpr uint64_t page = 4096;
    return uint32_t(std::min<uint64_t>(m_records.recordLength(), page - m_records.offsetOf(record) % page));
}

// Nobody else sees a table that this station has for itself: its count is written, and its index takes up the
// new records, when that is needed. When the station dies, the next one finds them behind the count.
void OpenTable::append(std::span<const Change> changes) {
    expectChanges();
    try {
        writeRecords(changes);
    } catch (...) {
        takeBack(changes);
        throw;
    }
    m_hasAppended = true;
    RecordFile::State next = m_state;
    next.records = next.lastRecord = changes.back().record;
    next.version += uint32_t(changes.size());
    if (!m_index) next.indexVersion += 2;
    publish(next, changes);
    syncSoon(path());
}

void OpenTable::finishAppending() {
    try {
        if (m_index) consistently([&] { updateIndex(); });
        m_records.writeState(m_state);
    } catch (const TableError&) {
        // The next one to open the table does it.
    }
}

// Several records are always those of a group.
void OpenTable::store(std::span<const Change> changes) {
    UndoLog* group = m_isPuttingBack ? nullptr : UndoLog::current();
    const bool needsSync = markAsUnsynced();
    RecordFile::State next = m_state;
    next.records = std::max(next.records, changes.back().record);
    next.lastRecord = changes.back().record;
    next.version += uint32_t(changes.size());
    if (group && !m_state.grouped) m_soleVersion = m_state.version;
    if (group) next.grouped = true;

    const bool follows = followWithIndex(changes);
    const bool writesIndex = follows && (m_index->isChanged() || !changes.back().before);
    next.indexVersion += !follows ? 2 : writesIndex ? stepOfIndex() : 0;

    RecordFile::State changing = m_state;
    changing.changing = true;
    changing.grouped = next.grouped;
    for (const Change& change : changes) m_lockedBytes.erase(change.record);
    bool isIndexWritten = false;
    try {
        m_records.writeState(changing);
        if (needsSync) m_records.file().sync();
        if (group) keepForGroup(changes, *group);
        writeRecords(changes);
        if (follows && !m_exclusive) listChanges(changes, !group && !writesIndex);
        if (writesIndex) writeIndex(*m_index, next, m_isPuttingBack);
        isIndexWritten = writesIndex;
        m_records.writeState(next);
    } catch (...) {
        RecordFile::State former = m_state;
        if (isIndexWritten || (m_index && m_index->isTorn())) former.indexVersion += 2;
        if (m_index) m_index->discard();
        takeBack(changes);
        // Somebody may have read what is gone again. The group may know of these records already.
        former.grouped = next.grouped;
        ++former.version;
        former.lastRecord = changes.size() == 1 ? changes.front().record : 0;
        m_records.writeState(m_state = former);
        throw;
    }
    publish(next, changes);
    if (!group) syncSoon(path());
}

// A change that has failed. On a disk that goes on failing, recover() does it.
void OpenTable::takeBack(std::span<const Change> changes) {
    m_unwanted = Unwanted{m_state.version, {}};
    for (const auto& [record, before, after] : changes)
        if (before) m_unwanted->formers.push_back({record, {before, before + m_records.recordLength()}});
    m_state.changing = true;
    finishTakingBack();
    m_state.changing = false;
}

void OpenTable::finishTakingBack() {
    if (!m_unwanted || m_unwanted->version != m_state.version) return;
    for (const auto& [record, bytes] : m_unwanted->formers) m_records.writeRecords(bytes.data(), record, 1);
    if (m_records.recordsBySize() > m_state.records) m_records.cutAfter(m_state.records);
    m_unwanted.reset();
}

// A disk writes a sector wholly or not at all, whatever happens to its power.
bool OpenTable::isInOneSector(const Change& change) const {
    constexpr uint64_t sector = 512;
    if (!change.before) return false;
    const auto [begin, end] = changedPart(change.before, change.after, m_records.recordLength());
    const uint64_t place = m_records.offsetOf(change.record);
    return (place + uint64_t(begin)) / sector == (place + uint64_t(end) - 1) / sector;
}

void OpenTable::keepForGroup(std::span<const Change> changes, UndoLog& group) {
    const auto self = shared_from_this();
    const uint32_t length = m_records.recordLength();
    std::vector<UndoLog::Former> formers;
    for (const auto& [record, before, after] : changes) {
        if (before) formers.push_back({UndoEntry::Change, record, std::string(before, before + length)});
        if (!before || group.isNew(self, record))
            formers.push_back({UndoEntry::Append, record, marksOf(record, after), !before});
    }
    group.remember(self, std::move(formers), changes.size() == 1 && isInOneSector(changes.front()));
    keepLocksForGroup(changes);
}

// One lock does for the new ones, which follow each other.
void OpenTable::keepLocksForGroup(std::span<const Change> changes) {
    const size_t room = mostGroupLocks - std::min(m_groupRecords.size(), mostGroupLocks);
    std::span added(std::ranges::find(changes, nullptr, &Change::before), changes.end());
    added = added.first(std::min(added.size(), room));
    if (added.size() > 1 && !m_exclusive &&
        m_groupRecords.lower_bound(added.front().record) == m_groupRecords.end() &&
        m_records.file().tryLock(recordByte(added.back().record), recordByte(added.front().record),
                                 HostFile::Lock::Exclusive))
        for (const Change& change : added) m_groupRecords.insert(change.record);
    for (const Change& change : changes) keepLockForGroup(change.record);
}

// Neighbours go with one call, unless they are very many, and of the first and the last one only what differs.
void OpenTable::writeRecords(std::span<const Change> changes) {
    const uint32_t length = m_records.recordLength(), atOnce = std::max(1U, 64 * 1024 / length);
    std::vector<unsigned char> bytes;
    for (size_t first = 0, behind; first < changes.size(); first = behind) {
        const auto [record, before, after] = changes[first];
        bytes.assign(after, after + length);
        const size_t most = std::min(changes.size(), first + atOnce);
        for (behind = first + 1; behind < most && !changes[behind].before == !before &&
                                 changes[behind].record == record + (behind - first);
             ++behind)
            bytes.insert(bytes.end(), changes[behind].after, changes[behind].after + length);
        if (!before) {
            m_records.appendRecords(bytes, record);
            continue;
        }
        const Change& last = changes[behind - 1];
        const auto begin = size_t(changedPart(before, after, length).begin),
                   end = size_t(changedPart(last.before, last.after, length).end) + bytes.size() - length;
        if (end <= begin) continue;
        if (changes.size() == 1) keepTornRecord(changes.front(), begin, end);
        m_records.file().write(bytes.data() + begin, end - begin, m_records.offsetOf(record) + begin);
    }
}

// The system writes a page at once, or not at all when the program is killed. What is put back, and several
// records, have their images in the group's file.
void OpenTable::keepTornRecord(const Change& change, size_t begin, size_t end) {
    const uint32_t firstPage = bytesOnFirstPage(change.record);
    if (m_isPuttingBack || begin >= firstPage || end <= firstPage) return;
    if (!m_undoFile) m_undoFile = UndoFile::of(folder(), UndoFile::Use::SingleRecords);
    m_undoFile->write({UndoEntry::Single, std::filesystem::path(path()).filename().string(), change.record,
                       m_state.version, std::string(change.before, change.before + m_records.recordLength())},
                      0);
}

void OpenTable::listChanges(std::span<const Change> changes, bool handsOver) {
    std::vector<uint32_t> records;
    for (const Change& change : changes) records.push_back(change.record);
    m_index->listChanges(m_state.version + 1, records);
    if (handsOver) m_index->handOverList();
}

void OpenTable::lockForGroup(std::span<const uint32_t> records) {
    UndoLog* group = UndoLog::current();
    if (!group || m_exclusive) return;
    std::vector<uint32_t> wanted;
    for (const uint32_t record : records)
        if (!isLockedHere(record) && !std::ranges::count(wanted, record) &&
            m_groupRecords.size() + wanted.size() < mostGroupLocks)
            wanted.push_back(record);
    // Neighbours are locked with one call.
    size_t locked = 0;
    std::vector<std::pair<uint64_t, uint64_t>> ranges;
    const auto lockUpTo = [&](size_t behind) {
        const std::pair range(recordByte(wanted[behind - 1]), recordByte(wanted[locked]));
        if (!m_records.file().tryLock(range.first, range.second, HostFile::Lock::Exclusive)) return false;
        ranges.push_back(range);
        locked = behind;
        return true;
    };
    for (size_t behind = 1; behind <= wanted.size(); ++behind)
        if ((behind == wanted.size() || wanted[behind] != wanted[behind - 1] + 1) && !lockUpTo(behind)) break;
    auto unlock = qScopeGuard([&] {
        for (const auto& [first, last] : ranges) m_records.file().unlock(first, last);
    });
    const std::span known(wanted.data(), locked);
    if (known.empty() || areHeldByGroupOfOthers(known)) return;
    unlock.dismiss();
    m_groupRecords.insert(known.begin(), known.end());
    group->holdRecordsOf(shared_from_this());
}

// A group keeps a record that is posted as it was too: its owner relies on what he has read there. False:
// only an image in the undo file can do it.
bool OpenTable::holdForGroup(uint32_t record) {
    UndoLog* group = UndoLog::current();
    if (!group) return true;
    if (!keepLockForGroup(record)) return false;
    group->holdRecordsOf(shared_from_this());
    return true;
}

bool OpenTable::keepLockForGroup(uint32_t record) {
    if (m_exclusive || m_groupRecords.contains(record)) return true;
    if (m_groupRecords.size() >= mostGroupLocks ||
        !(m_lockedRecords.contains(record) ||
          m_records.file().tryLock(recordByte(record), HostFile::Lock::Exclusive)))
        return false;
    m_groupRecords.insert(record);
    return true;
}

// What is in the files now becomes what this program knows.
void OpenTable::publish(const RecordFile::State& next, std::span<const Change> changes) {
    const bool isSole = m_soleVersion == m_state.version;
    for (const auto& [record, before, after] : changes) {
        RecordFile::State step = next;
        step.version = m_state.version + 1;
        step.lastRecord = record;
        followTemporarily(record, before, after, step);
        if (after) m_cache.follow(step, after);
        if (after && isLockedHere(record))
            m_lockedBytes[record].assign(after, after + m_records.recordLength());
        m_state = step;
    }
    if (isSole) m_soleVersion = next.version;
}

// A new record is known by its check sums, one for each side of where it passes from one page of the system
// to the next.
std::string OpenTable::marksOf(uint32_t record, const unsigned char* bytes) const {
    const uint32_t length = m_records.recordLength(), first = bytesOnFirstPage(record);
    const uint64_t marks[] = {checkSum(bytes, first), checkSum(bytes + first, length - first)};
    return {reinterpret_cast<const char*>(marks), sizeof marks};
}

// One that was changed again is known by several of them. When the machine has stopped, its sides may be of
// different ages, and the second one may not have reached the disk at all.
bool OpenTable::hasMarks(uint32_t record, const std::vector<unsigned char>& bytes,
                         const std::string& marks) const {
    const std::string now = marksOf(record, bytes.data());
    const auto isKnown = [&](size_t side) {
        for (size_t at = side; at + 8 <= marks.size(); at += now.size())
            if (now.compare(side, 8, marks, at, 8) == 0) return true;
        return false;
    };
    return isKnown(0) && (isKnown(8) || std::all_of(bytes.begin() + bytesOnFirstPage(record), bytes.end(),
                                                    [](unsigned char byte) { return byte == 0; }));
}

void OpenTable::putBack(const UndoEntry& entry) {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    const uint32_t record = entry.record, length = m_records.recordLength();
    if (record == 0 || record > m_state.records) return;
    std::vector<unsigned char> now(length), former(entry.image.begin(), entry.image.end());
    m_records.readRecords(now.data(), record, 1);
    if (entry.kind == UndoEntry::Append) {
        // Taken out already, unless its beginning has never arrived: then nobody has the number.
        if (m_records.isRecord(now.data()) && !hasMarks(record, now, entry.image)) return;
        if (record == m_state.records && (m_exclusive || m_records.file().isSurelySoleHolderOf(holdByte)))
            return removeLast(now.data());
        // Others have added records behind it, or may be waiting for it. Its automatic number stays: the next
        // one is counted from it.
        former.resize(length);
        m_records.clearRecord(former.data());
        for (const StoredColumn& column : m_records.layout().columns)
            if (column.type == ColumnType::AutoNumber)
                std::copy_n(now.data() + column.offset, column.length, former.data() + column.offset);
        m_records.setDeleted(former.data(), true);
    }
    if (former.size() != length) return;
    m_isPuttingBack = true;
    const auto done = qScopeGuard([this] { m_isPuttingBack = false; });
    const Change change{record, now.data(), former.data()};
    if (!std::ranges::equal(now, former)) store({&change, 1});
}

void OpenTable::removeLast(const unsigned char* before) {
    RecordFile::State next = m_state;
    next.lastRecord = next.records--;
    next.version++;
    const Change change{next.lastRecord, before, nullptr};
    const bool follows = followWithIndex({&change, 1});
    next.indexVersion += follows ? stepOfIndex() : 2;
    RecordFile::State changing = m_state;
    changing.changing = true;
    m_records.writeState(changing);
    m_records.cutAfter(next.records);
    if (follows) writeIndex(*m_index, next, true);
    m_records.writeState(next);
    m_takenOut[next.lastRecord] = ++m_timesTakenOut;
    publish(next, {&change, 1});
    // The number may soon be that of another station's record.
    m_lockedBytes.erase(next.lastRecord);
    if (m_groupRecords.erase(next.lastRecord)) m_records.file().unlock(recordByte(next.lastRecord));
}

void OpenTable::joinGroup(std::shared_ptr<UndoFile> file) {
    m_isInGroup = true;
    m_groupFile = std::move(file);
}

void OpenTable::leaveGroup(bool isSettled) {
    bool isDone = false;
    if (isSettled) try {
            HeaderLock lock(*this, HostFile::Lock::Exclusive);
            // Nothing has to be searched for when no other group has changed the table meanwhile.
            if (hasSoleGroup()) {
                endGroups();
                isDone = true;
            }
            freeGroupRecords();
        } catch (const TableError&) {
            // The records must be free all the same. What has failed here is tried once more below.
        }
    m_isInGroup = false;
    freeGroupRecords();
    if (!isSettled) {
        // From now on it is like a dead station's.
        m_soleVersion = m_state.version - 1;
        m_nextLookForTheDead = {};
    }
    if (!isDone) settleGroups();
    if (m_index) m_index->handOverList();
}

// The header's lock, if it is held, goes with those of the first ones.
void OpenTable::freeGroupRecords() {
    const std::set<uint32_t> records = std::exchange(m_groupRecords, {});
    std::erase_if(m_lockedBytes, [&](const auto& known) { return !m_lockedRecords.contains(known.first); });
    uint64_t end = headerByte;
    for (auto first = records.begin(); first != records.end();) {
        // Up to the next one that somebody is changing.
        const auto stays = m_lockedRecords.lower_bound(*first);
        const auto behind = stays == m_lockedRecords.end() ? records.end() : records.lower_bound(*stays);
        if (stays != m_lockedRecords.begin()) end = recordByte(*first);
        if (first != behind) m_records.file().unlock(recordByte(*std::prev(behind)), end);
        first = behind != records.end() && *behind == *stays ? std::next(behind) : behind;
    }
}
