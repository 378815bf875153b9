#include "platform/tables/open_table.h"

#include <QCoreApplication>
#include <QTimer>
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <vector>

#include "platform/tables/little_endian.h"
#include "platform/tables/structure.h"
#include "platform/tables/table_error.h"
#include "platform/tables/undo_log.h"

namespace {

// Locks lie where no data ever is.
constexpr uint64_t headerByte = 0x7FFFFFFE;  // held by who writes; record n has the n-th byte before it
constexpr uint64_t holdByte = 0x80000000;    // shared by all who have the table open

// Looking at the version costs a call over the network where the table lies on another machine. What was true
// this short while ago is true now: no other station can have written since then and told anybody of it.
constexpr auto oneMoment = std::chrono::microseconds(10);

// What the system writes at once, or not at all when the program is killed.
constexpr uint64_t systemPage = 4096;

// A table that is shorter is sooner looked through after the machine's restart than synced at every closing.
constexpr uint64_t longTable = 4 << 20;

// Nothing tells when the machine that has the disk was started.
constexpr uint16_t unknownStart = 0xFFFF;

uint16_t startOfMachine(const HostFile& file) {
    static const uint16_t here = [] {
        std::string id;
        std::ifstream("/proc/sys/kernel/random/boot_id") >> id;
        return id.empty() ? unknownStart : uint16_t(1 + checkSum(id.data(), id.size()) % (unknownStart - 1));
    }();
    return file.isRemote() ? unknownStart : here;
}

std::map<HostFile::Identity, std::weak_ptr<OpenTable>>& openTables() {
    return ofThisProcess<std::map<HostFile::Identity, std::weak_ptr<OpenTable>>>();
}

}  // namespace

OpenTable::HeaderLock::HeaderLock(OpenTable& table, HostFile::Lock lock)
    : m_table(table), m_isMine(!table.m_still) {
    if (!m_isMine) return;
    if (lock == HostFile::Lock::Exclusive && table.m_records.isReadOnly())
        throw TableError(TableError::NoSpace, QStringLiteral("O arquivo está protegido contra gravação."),
                         QString::fromStdString(table.path()));
    try {
        while (!table.m_exclusive) {
            table.m_records.file().lock(headerByte, lock);
            table.m_state = table.m_records.readState();
            const bool hasWriterDied = table.m_state.changing && !table.m_records.isReadOnly();
            if (lock == HostFile::Lock::Exclusive || !hasWriterDied) break;
            table.m_records.file().unlock(headerByte);
            table.recover();
        }
        table.m_still = true;
        if (lock == HostFile::Lock::Exclusive) {
            if (table.m_state.changing) table.recover();
            // It goes into the file with the first change.
            table.m_state.machineStart = startOfMachine(table.m_records.file());
        }
    } catch (...) {
        release();
        throw;
    }
}

OpenTable::HeaderLock::~HeaderLock() {
    if (m_isMine) release();
}

void OpenTable::HeaderLock::release() {
    m_table.m_still = false;
    m_table.m_unconfirmed = false;
    if (!m_table.m_exclusive) m_table.m_records.file().unlock(headerByte);
}

std::shared_ptr<OpenTable> OpenTable::open(const std::string& path, bool exclusive, Refusal& refusal) {
    auto table = openFile(path, exclusive, refusal);
    if (table && table->m_state.grouped && !table->settleGroups()) {
        refusal = Refusal::InUse;
        return nullptr;
    }
    return table;
}

std::shared_ptr<OpenTable> OpenTable::openToPutBack(const std::string& path, Refusal& refusal) {
    HostFile file;
    if (file.open(path, HostFile::Access::Read))
        if (auto known = openTables()[file.identity()].lock()) return known;
    return openFile(path, false, refusal);
}

std::shared_ptr<OpenTable> OpenTable::openFile(const std::string& path, bool exclusive, Refusal& refusal) {
    std::shared_ptr<OpenTable> table(new OpenTable);
    refusal = std::filesystem::exists(path) ? Refusal::Unreadable : Refusal::Missing;
    if (!table->m_records.open(path)) return nullptr;
    HostFile& file = table->m_records.file();
    table->m_identity = file.identity();
    refusal = Refusal::InUse;
    if (auto other = openTables()[table->m_identity].lock()) {
        if (exclusive || other->m_exclusive) return nullptr;
        refusal = Refusal::None;
        return other;
    }
    const uint16_t start = table->m_records.readState().machineStart;
    const bool hasRestarted =
        start && (start == unknownStart || start != startOfMachine(file)) && !table->m_records.isReadOnly();
    // One after the other, so that the first one sees that he is.
    if (hasRestarted) file.lock(headerByte, HostFile::Lock::Exclusive);
    if (!file.tryLock(holdByte, exclusive ? HostFile::Lock::Exclusive : HostFile::Lock::Shared))
        return nullptr;
    // Its former user may have put a new file in its place just now.
    if (file.isRemoved()) return openFile(path, exclusive, refusal);
    if (hasRestarted) table->settleAfterRestart();
    table->m_state = table->settledState();
    table->settleRecordCount();
    table->m_exclusive = exclusive;
    openTables()[table->m_identity] = table;
    refusal = Refusal::None;
    return table;
}

OpenTable::~OpenTable() {
    const auto known = openTables().find(m_identity);
    if (known == openTables().end() || !known->second.expired()) return;
    openTables().erase(known);
    try {
        syncAtEnd();
    } catch (const TableError&) {
        // After a restart of the machine the table is looked through.
    }
}

// The last one to close a table says that all of it is on the disk.
void OpenTable::syncAtEnd() {
    HostFile& file = m_records.file();
    if (!m_state.machineStart || m_records.isReadOnly() || file.isLockedByOthers(holdByte)) return;
    if (!file.isRemote() && m_records.offsetOf(m_state.records + 1) < longTable) return;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    file.syncAll();
    if (m_index) m_index->file().syncAll();
    m_state.machineStart = 0;
    m_records.writeState(m_state);
}

// The machine has stopped, and nobody has the table open: what its stations had written may be on the disk
// only in part, in any order.
void OpenTable::settleAfterRestart() {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (!m_records.readState().machineStart || m_records.file().isLockedByOthers(holdByte)) return;
    finishTornRecord();
    settleRecordCount();
    clearHoles();
    m_state.machineStart = 0;
    m_state.grouped = true;  // it may have been, and is looked after next
    m_state.lastRecord = 0;
    ++m_state.version;
    m_state.indexVersion += 2;
    m_records.writeState(m_state);
}

// Records whose bytes have never reached the disk become deleted ones.
void OpenTable::clearHoles() {
    const uint32_t length = m_records.recordLength(), atOnce = std::max(1U, 256 * 1024 / length);
    std::vector<unsigned char> records(size_t(atOnce) * length), empty(length);
    m_records.clearRecord(empty.data());
    m_records.setDeleted(empty.data(), true);
    for (uint32_t first = 1; first <= m_state.records; first += atOnce) {
        const uint32_t count = std::min(atOnce, m_state.records - first + 1);
        m_records.readRecords(records.data(), first, count);
        for (uint32_t i = 0; i < count; ++i) {
            const unsigned char* record = records.data() + size_t(i) * length;
            if (std::all_of(record, record + length, [](unsigned char byte) { return byte == 0; }))
                m_records.writeRecords(empty.data(), first + i, 1);
        }
    }
}

bool OpenTable::isTrue() {
    if (m_exclusive || m_still) return true;
    if (m_index && m_index->hasRead()) m_unconfirmed = true;
    const bool isQuick = m_records.file().isQuick();
    if (!isQuick && !m_unconfirmed && std::chrono::steady_clock::now() - m_lastLook < oneMoment) return true;
    return !refresh();
}

bool OpenTable::refresh() {
    const RecordFile::State former = m_state;
    m_state = settledState();
    if (!m_records.file().isQuick()) m_lastLook = std::chrono::steady_clock::now();
    m_unconfirmed = false;
    return m_state != former;
}

RecordFile::State OpenTable::settledState() {
    HostFile& file = m_records.file();
    for (;;) {
        const bool ask = file.isRemote() && !m_exclusive;
        if (ask) file.lock(headerByte, HostFile::Lock::Shared);
        const RecordFile::State state = m_records.readState();
        if (ask) file.unlock(headerByte);
        if (state.changing) {
            // Waits for the writer, or cleans up after him.
            HeaderLock wait(*this, HostFile::Lock::Shared);
            if (!m_records.isReadOnly()) continue;
            m_state.changing = false;
            return m_state;
        }
        // A header caught while it was written looks different the next time.
        if (state == m_state || m_records.readState() == state) return state;
    }
}

// A station has died while it was writing: the index may have missed the change.
void OpenTable::recover() {
    if (m_records.isReadOnly()) return;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (!m_state.changing) return;
    finishTornRecord();
    m_state.changing = false;
    m_state.lastRecord = 0;
    ++m_state.version;
    m_state.indexVersion += 2;
    m_records.writeState(m_state);
    settleRecordCount();
}

// A record that lies on two pages of the system may have been written half.
void OpenTable::finishTornRecord() {
    const std::filesystem::path file = path();
    for (const std::string& undo : UndoFile::ofOthers(file.parent_path().string())) {
        const UndoEntry entry = UndoFile::firstOf(undo);
        if (entry.kind != UndoEntry::Single || entry.mark != m_state.version ||
            entry.name != file.filename() || entry.image.size() != m_records.recordLength() ||
            entry.record > m_state.records)
            continue;
        m_records.writeRecords(reinterpret_cast<const unsigned char*>(entry.image.data()), entry.record, 1);
    }
}

// Cleans up after groups whose station has died. False when that has to wait.
bool OpenTable::settleGroups() {
    const std::string folder = std::filesystem::path(path()).parent_path().string();
    bool othersAlive = false;
    if (!settleDeadGroups(folder, othersAlive)) return false;
    if (othersAlive || m_isInGroup || m_records.isReadOnly()) return true;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    if (!m_state.grouped || hasGroups(folder)) return true;
    m_state.grouped = false;
    ++m_state.version;
    m_records.writeState(m_state);
    return true;
}

// The count in the header is written last, so that a station's death may have left it behind.
void OpenTable::settleRecordCount() {
    const uint32_t there = m_records.recordsBySize();
    if (there == m_state.records) return;
    if (m_records.isReadOnly()) {
        m_state.records = std::min(there, m_state.records);
        return;
    }
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    std::vector<unsigned char> record(m_records.recordLength());
    const uint32_t last = m_records.recordsBySize();
    uint32_t whole = std::min(last, m_state.records);
    for (; whole < last; ++whole) {
        m_records.readRecords(record.data(), whole + 1, 1);
        if (!m_records.isRecord(record.data())) break;
    }
    if (whole == m_state.records) return;
    m_state.records = whole;
    m_state.lastRecord = 0;
    ++m_state.version;
    m_records.writeState(m_state);
}

void OpenTable::readRecords(unsigned char* to, uint32_t first, size_t size) {
    m_unconfirmed = true;
    m_records.readBytes(to, first, size);
}

bool OpenTable::useIndex(const std::string& path, const std::vector<TagText>& tags) {
    if (m_index) return true;
    if (auto index = openIndex(path)) {
        m_index = std::move(index);
        return true;
    }
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    // A new structure came with a new index, and its maker died before he could put that in its place.
    std::string waiting = path;
    waiting.insert(waiting.rfind('/') + 1, 1, '~');
    auto index = openIndex(path);
    if (!index && (index = openIndex(waiting))) index->file().replace(path);
    if (!index) {
        index = std::make_unique<IndexFile>(m_records.layout());
        if (!index->open(path)) return false;
        m_index = std::move(index);
        buildIndex(tags.empty() ? m_index->possibleTags(IndexFile::readTags(path)) : tags);
    }
    if (index) m_index = std::move(index);
    return true;
}

// Null when there is no index file that agrees with the records.
std::unique_ptr<IndexFile> OpenTable::openIndex(const std::string& path) {
    auto index = std::make_unique<IndexFile>(m_records.layout());
    bool isGood = index->open(path);
    try {
        if (isGood)
            consistently([&] {
                isGood = index->isOurs();
                if (!isGood) return;
                index->loadTags();
                index->follow(m_state);
            });
    } catch (const TableError&) {
        isGood = false;
    }
    return isGood ? std::move(index) : nullptr;
}

void OpenTable::buildIndex(const std::vector<TagText>& tags) {
    const uint32_t broken = m_state.indexVersion;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    try {
        // Another station may have done it meanwhile.
        if (m_state.indexVersion != broken && m_index->isOurs()) {
            m_index->loadTags();
            m_index->follow(m_state);
            return;
        }
    } catch (const TableError&) {
    }
    RecordFile::State next = m_state;
    next.changing = true;
    m_records.writeState(next);
    next.changing = false;
    next.version++;
    next.indexVersion++;
    const auto read = [&](unsigned char* to, uint32_t first, uint32_t count) {
        m_records.readRecords(to, first, count);
    };
    try {
        m_index->build(tags, read, m_records.recordLength(), next);
    } catch (...) {
        m_records.writeState(m_state = next);
        throw;
    }
    m_records.writeState(m_state = next);
}

std::shared_ptr<IndexTag> OpenTable::makeTemporaryTag(const TagText& text) {
    auto index = std::make_shared<TemporaryIndex>(m_records.layout());
    index->file.openInMemory();
    index->text = text;
    consistently([&] { buildTemporary(*index); });
    std::erase_if(m_temporary, [](const auto& other) { return other.expired(); });
    m_temporary.push_back(index);
    return {index, index->file.tags().front().get()};
}

// Another station has written. When it was one record, that one changes its place; whoever walks along the
// order sees nearly every change by itself.
void OpenTable::updateTemporary(TemporaryIndex& index) {
    if (index.version + 1 != m_state.version || m_state.lastRecord == 0) return buildTemporary(index);
    std::vector<unsigned char> now(m_records.recordLength());
    const bool isThere = m_state.lastRecord <= m_state.records;
    if (isThere) readRecords(now.data(), m_state.lastRecord, now.size());
    index.file.replaceUnknown(m_state.lastRecord, isThere ? now.data() : nullptr);
    index.file.write(m_state);
    index.version = m_state.version;
}

void OpenTable::buildTemporary(TemporaryIndex& index) {
    const auto read = [&](unsigned char* to, uint32_t first, uint32_t count) {
        readRecords(to, first, size_t(count) * m_records.recordLength());
    };
    index.file.build({index.text}, read, m_records.recordLength(), m_state);
    index.version = m_state.version;
}

void OpenTable::prepare(std::shared_ptr<IndexTag>& tag) {
    if (m_index && tag->file == m_index.get()) {
        m_index->follow(m_state);
        const auto& tags = m_index->tags();
        if (std::find(tags.begin(), tags.end(), tag) != tags.end()) return;
        // The index has got other tags.
        if (auto sameName = m_index->tag(tag->text.name)) {
            tag = sameName;
            return;
        }
    }
    for (const auto& known : m_temporary) {
        const auto index = known.lock();
        if (!index || &index->file != tag->file) continue;
        if (index->version != m_state.version) updateTemporary(*index);
        return;
    }
    throw TableError(
        TableError::NoSuchTag,
        QStringLiteral("O índice %1 não existe mais.").arg(QString::fromStdString(tag->text.name)),
        QString::fromStdString(m_records.file().path()));
}

void OpenTable::setTags(const std::string& indexPath, const std::vector<TagText>& tags) {
    if (tags.empty()) {
        m_index.reset();
        std::filesystem::remove(indexPath);
        m_records.markIndexed(false);
        return;
    }
    std::unique_ptr<IndexFile> former = std::move(m_index);
    m_index = std::make_unique<IndexFile>(m_records.layout());
    try {
        m_index->create(indexPath);
        buildIndex(tags);
    } catch (...) {
        m_index = std::move(former);
        if (!m_index) std::filesystem::remove(indexPath);
        throw;
    }
    m_records.markIndexed(true);
}

void OpenTable::zap() {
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
        packed.file().replace(path);
    } catch (...) {
        std::filesystem::remove(newPath);
        throw;
    }
    std::weak_ptr<OpenTable> self = openTables()[m_identity];
    openTables().erase(m_identity);
    m_records = std::move(packed);
    m_state = state;
    m_identity = m_records.file().identity();
    openTables()[m_identity] = self;
    if (m_index) buildIndex(m_index->tagTexts());
}

bool OpenTable::lockRecord(uint32_t record) {
    if (m_lockedRecords.contains(record)) return false;
    const bool isNew = !m_exclusive && !m_groupRecords.contains(record);
    if (isNew && !m_records.file().tryLock(headerByte - record, HostFile::Lock::Exclusive)) return false;
    m_lockedRecords.insert(record);
    // A station that has died with the record in a group of changes had the lock until now.
    if (!isNew || (refresh(), !m_state.grouped) || settleGroups()) return true;
    unlockRecord(record);
    return false;
}

void OpenTable::unlockRecord(uint32_t record) {
    if (m_lockedRecords.erase(record) && !m_exclusive && !m_groupRecords.contains(record))
        m_records.file().unlock(headerByte - record);
}

void OpenTable::change(uint32_t record, const unsigned char* bytes) {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    std::vector<unsigned char> before(m_records.recordLength());
    m_records.readRecords(before.data(), record, 1);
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

void OpenTable::store(uint32_t record, const unsigned char* before, const unsigned char* after) {
    // Only what differs is written.
    const uint32_t length = m_records.recordLength();
    uint32_t begin = 0, end = length;
    if (before) {
        begin = uint32_t(std::mismatch(before, before + length, after).first - before);
        if (begin == length) return;
        while (before[end - 1] == after[end - 1]) --end;
    }
    RecordFile::State next = m_state;
    next.records = std::max(next.records, record);
    next.lastRecord = record;
    next.version++;
    UndoLog* group = m_isPuttingBack ? nullptr : UndoLog::current();
    if (group) next.grouped = true;

    const bool follows = followWithIndex(record, before, after);
    const bool writesIndex = follows && (m_index->isChanged() || !before);
    next.indexVersion += !follows ? 2 : writesIndex ? 1 : 0;

    RecordFile::State changing = m_state;
    changing.changing = true;
    changing.grouped = next.grouped;
    try {
        m_records.writeState(changing);
        const uint64_t offset = m_records.offsetOf(record);
        if (group) {
            group->remember(shared_from_this(), record, before, after);
            if (!m_exclusive && !m_groupRecords.contains(record) && !m_lockedRecords.contains(record))
                m_records.file().tryLock(headerByte - record, HostFile::Lock::Exclusive);
            m_groupRecords.insert(record);
        }
        if (before && (offset + begin) / systemPage != (offset + end - 1) / systemPage) {
            const std::filesystem::path file = path();
            if (!m_undoFile)
                m_undoFile = UndoFile::of(file.parent_path().string(), UndoFile::Use::SingleRecords);
            m_undoFile->write({UndoEntry::Single, file.filename().string(), record, m_state.version,
                               std::string(reinterpret_cast<const char*>(before), length)},
                              0);
        }
        if (before)
            m_records.file().write(after + begin, end - begin, offset + begin);
        else
            m_records.appendRecord(after, record);
        if (writesIndex) m_index->write(next);
    } catch (...) {
        if (m_index && m_index->isTorn()) m_state.indexVersion += 2;
        if (m_index) m_index->discard();
        if (before)
            m_records.writeRecords(before, record, 1);
        else
            m_records.cutAfter(m_state.records);
        // Somebody may have read what is gone again.
        ++m_state.version;
        m_state.lastRecord = record;
        m_records.writeState(m_state);
        throw;
    }
    m_records.writeState(next);
    followTemporarily(record, before, after, next);
    m_state = next;
    if (!group) syncSoon();
}

// Prepares the record's new places in the index. Without the index, or with a broken one, it fails, and the
// next user of the index has to see that it has missed something.
bool OpenTable::followWithIndex(uint32_t record, const unsigned char* before, const unsigned char* after) {
    if (!m_index) return false;
    try {
        m_index->follow(m_state);
        m_index->replace(record, before, after);
        return true;
    } catch (const TableError&) {
        m_index->discard();
        return false;
    }
}

void OpenTable::followTemporarily(uint32_t record, const unsigned char* before, const unsigned char* after,
                                  const RecordFile::State& next) {
    for (const auto& known : m_temporary) {
        const auto index = known.lock();
        if (!index || index->version != m_state.version) continue;
        try {
            index->file.replace(record, before, after);
            index->file.write(next);
            index->version = next.version;
        } catch (const TableError&) {
            // Built anew when it is used next.
        }
    }
}

void OpenTable::putBack(const UndoEntry& entry) {
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    const uint32_t record = entry.record, length = m_records.recordLength();
    const bool wasNew = entry.kind == UndoEntry::Append;
    if (record == 0 || record > m_state.records || entry.image.size() != (wasNew ? sizeof(uint64_t) : length))
        return;
    std::vector<unsigned char> now(length), former(entry.image.begin(), entry.image.end());
    m_records.readRecords(now.data(), record, 1);
    if (wasNew) {
        const uint64_t sum = checkSum(now.data(), length);
        if (std::memcmp(&sum, former.data(), sizeof sum) != 0) return;  // taken out already
        if (record == m_state.records) return removeLast(now.data());
        // Others have added records behind it. Its automatic number stays: the next one is counted from it
        // when those go too.
        former.resize(length);
        m_records.clearRecord(former.data());
        for (const StoredColumn& column : m_records.layout().columns)
            if (column.type == ColumnType::AutoNumber)
                std::copy_n(now.data() + column.offset, column.length, former.data() + column.offset);
        m_records.setDeleted(former.data(), true);
    }
    m_isPuttingBack = true;
    try {
        store(record, now.data(), former.data());
    } catch (...) {
        m_isPuttingBack = false;
        throw;
    }
    m_isPuttingBack = false;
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
    if (follows) m_index->write(next);
    m_records.writeState(next);
    followTemporarily(m_state.records, before, nullptr, next);
    m_state = next;
}

void OpenTable::joinGroup(std::shared_ptr<UndoFile> file) {
    m_isInGroup = true;
    m_groupFile = std::move(file);
}

void OpenTable::leaveGroup() {
    m_isInGroup = false;
    if (!m_exclusive)
        for (const uint32_t record : m_groupRecords)
            if (!m_lockedRecords.contains(record)) m_records.file().unlock(headerByte - record);
    m_groupRecords.clear();
    settleGroups();
}

void OpenTable::sync() {
    UndoFile::syncGroups(std::filesystem::path(path()).parent_path().string());
    m_records.file().sync();
}

// What is written until one second from now is on the disk within two, unless the program is busy. Groups of
// changes are synced at their end.
void OpenTable::syncSoon() {
    const auto now = std::chrono::steady_clock::now();
    if (now < m_nextSync || !QCoreApplication::instance()) return;
    m_nextSync = now + std::chrono::seconds(1);
    // Opened anew, since the table may be closed by then.
    auto file = std::make_shared<HostFile>();
    if (!file->open(path(), HostFile::Access::ReadWrite)) return;
    QTimer::singleShot(1500, QCoreApplication::instance(), [file] {
        try {
            UndoFile::syncGroups(std::filesystem::path(file->path()).parent_path().string());
            file->syncAll();
        } catch (const TableError&) {
            // The system tries it again by itself.
        }
    });
}
