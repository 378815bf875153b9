#include <QScopeGuard>
#include <algorithm>
#include <cstring>
#include <filesystem>

#include "platform/tables/little_endian.h"
#include "platform/tables/open_table.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_locks.h"
#include "platform/tables/table_sync.h"
#include "platform/tables/undo_log.h"

namespace {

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

void OpenTable::change(uint32_t record, const unsigned char* bytes) {
    std::vector<unsigned char> before(m_records.recordLength());
    readRecords(before.data(), record, 1);
    if (std::equal(before.begin(), before.end(), bytes) && holdForGroup(record)) return;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    store(record, before.data(), bytes);
}

uint32_t OpenTable::append(const unsigned char* bytes) {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    const uint32_t record = m_state.records + 1;
    std::vector<unsigned char> numbered;
    for (const StoredColumn& column : m_records.layout().columns) {
        if (column.type != ColumnType::AutoNumber) continue;
        std::vector<unsigned char> last(m_records.recordLength());
        if (record > 1) m_records.readRecords(last.data(), record - 1, 1);
        if (numbered.empty()) numbered.assign(bytes, bytes + last.size());
        store32(numbered.data() + column.offset, load32(last.data() + column.offset) + 1);
        bytes = numbered.data();
    }
    store(record, nullptr, bytes);
    return record;
}

// The system writes a page at once, or not at all when the program is killed.
uint32_t OpenTable::bytesOnFirstPage(uint32_t record) const {
    constexpr uint64_t page = 4096;
    return uint32_t(std::min<uint64_t>(m_records.recordLength(), page - m_records.offsetOf(record) % page));
}

void OpenTable::store(uint32_t record, const unsigned char* before, const unsigned char* after) {
    UndoLog* group = m_isPuttingBack ? nullptr : UndoLog::current();
    const uint32_t length = m_records.recordLength();
    uint32_t begin = 0, end = length;
    if (before) {
        begin = uint32_t(std::mismatch(before, before + length, after).first - before);
        if (begin == length && !group) return;
        while (end > begin && before[end - 1] == after[end - 1]) --end;
    }
    RecordFile::State next = m_state;
    next.records = std::max(next.records, record);
    next.lastRecord = record;
    next.version++;
    if (group && !m_state.grouped) m_soleVersion = m_state.version;
    if (group) next.grouped = true;

    const bool follows = followWithIndex(record, before, after);
    const bool writesIndex = follows && (m_index->isChanged() || !before);
    next.indexVersion += !follows ? 2 : writesIndex ? 1 : 0;

    RecordFile::State changing = m_state;
    changing.changing = true;
    changing.grouped = next.grouped;
    m_lockedBytes.erase(record);
    try {
        m_records.writeState(changing);
        const uint64_t offset = m_records.offsetOf(record);
        if (group) {
            const auto self = shared_from_this();
            if (before)
                group->remember(self, UndoEntry::Change, record, std::string(before, before + length), true);
            if (!before || group->isNew(self, record))
                group->remember(self, UndoEntry::Append, record, marksOf(record, after), !before);
            keepLockForGroup(record);
        }
        // What is put back has its image in the group's file.
        if (before && !m_isPuttingBack && begin < bytesOnFirstPage(record) &&
            end > bytesOnFirstPage(record)) {
            const std::filesystem::path file = path();
            if (!m_undoFile) m_undoFile = UndoFile::of(folder(), UndoFile::Use::SingleRecords);
            m_undoFile->write({UndoEntry::Single, file.filename().string(), record, m_state.version,
                               std::string(reinterpret_cast<const char*>(before), length)},
                              0);
        }
        if (before)
            m_records.file().write(after + begin, end - begin, offset + begin);
        else
            m_records.appendRecord(after, record);
        if (follows && !m_exclusive) m_index->listChange(next);
        if (writesIndex) writeIndex(*m_index, next, m_isPuttingBack);
    } catch (...) {
        if (m_index && m_index->isTorn()) m_state.indexVersion += 2;
        if (m_index) m_index->discard();
        if (before)
            m_records.writeRecords(before, record, 1);
        else
            m_records.cutAfter(m_state.records);
        // Somebody may have read what is gone again. The group may know of this record already.
        m_state.grouped = next.grouped;
        ++m_state.version;
        m_state.lastRecord = record;
        m_records.writeState(m_state);
        throw;
    }
    publish(next, before, after);
    if (isLockedHere(record)) m_lockedBytes[record].assign(after, after + length);
    if (!group) syncSoon(path());
}

// A group keeps a record that is posted as it was too: its owner relies on what he has read there. False: only
// an image in the undo file can do it.
bool OpenTable::holdForGroup(uint32_t record) {
    UndoLog* group = UndoLog::current();
    if (!group) return true;
    if (!keepLockForGroup(record)) return false;
    group->holdRecordsOf(shared_from_this());
    return true;
}

// The system searches all locks of a file for each new one, whoever asks: thousands of them slow every
// station down. Beyond the first ones the undo file alone says that a record is taken.
bool OpenTable::keepLockForGroup(uint32_t record) {
    constexpr size_t mostLocks = 200;
    if (m_exclusive || m_groupRecords.contains(record)) return true;
    if (m_groupRecords.size() >= mostLocks ||
        !(m_lockedRecords.contains(record) ||
          m_records.file().tryLock(recordByte(record), HostFile::Lock::Exclusive)))
        return false;
    m_groupRecords.insert(record);
    return true;
}

void OpenTable::publish(const RecordFile::State& next, const unsigned char* before,
                        const unsigned char* after) {
    m_records.writeState(next);
    followTemporarily(next.lastRecord, before, after, next);
    if (after) m_cache.follow(next, after);
    if (m_soleVersion == m_state.version) m_soleVersion = next.version;
    m_state = next;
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
        if (!hasMarks(record, now, entry.image)) return;  // taken out already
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
    store(record, now.data(), former.data());
}

void OpenTable::removeLast(const unsigned char* before) {
    RecordFile::State next = m_state;
    next.lastRecord = next.records--;
    next.version++;
    const bool follows = followWithIndex(m_state.records, before, nullptr);
    next.indexVersion += follows ? 1 : 2;
    RecordFile::State changing = m_state;
    changing.changing = true;
    m_records.writeState(changing);
    m_records.cutAfter(next.records);
    if (follows) writeIndex(*m_index, next, true);
    m_takenOut[next.lastRecord] = ++m_timesTakenOut;
    publish(next, before, nullptr);
    // The number may soon be that of another station's record.
    m_lockedBytes.erase(next.lastRecord);
    if (m_groupRecords.erase(next.lastRecord)) m_records.file().unlock(recordByte(next.lastRecord));
}

void OpenTable::joinGroup(std::shared_ptr<UndoFile> file) {
    m_isInGroup = true;
    m_groupFile = std::move(file);
}

void OpenTable::leaveGroup(bool isSettled) {
    const bool isDone = isSettled && endSoleGroup();
    m_isInGroup = false;
    if (!isSettled) m_soleVersion = m_state.version - 1;  // from now on it is like a dead station's
    freeGroupRecords();
    if (!isDone) settleGroups();
}

void OpenTable::freeGroupRecords() {
    const std::set<uint32_t> records = std::exchange(m_groupRecords, {});
    std::erase_if(m_lockedBytes, [&](const auto& known) { return !m_lockedRecords.contains(known.first); });
    if (!records.empty() && m_lockedRecords.empty())
        m_records.file().unlock(recordByte(*records.rbegin()), recordByte(*records.begin()));
    else
        for (const uint32_t record : records)
            if (!m_lockedRecords.contains(record)) m_records.file().unlock(recordByte(record));
}

// Nothing has to be searched for when no other group has changed the table meanwhile.
bool OpenTable::endSoleGroup() {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    const bool isSole = hasSoleGroup();
    if (isSole) endGroups();
    return isSole;
}
