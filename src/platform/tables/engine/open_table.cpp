#include "platform/tables/engine/open_table.h"

#include <QScopeGuard>
#include <filesystem>
#include <map>
#include <thread>

#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/engine/open_groups.h"
#include "platform/tables/engine/table_locks.h"
#include "platform/tables/engine/undo_log.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_sync.h"

namespace {

using Clock = std::chrono::steady_clock;

// Looking at the version costs calls over the network where the table lies on another machine. What was true
// this short while ago is taken for true, unless the program has seen something new in any table since, or
// taken a record's lock: what another station has written before that must then be seen too.
constexpr auto oneMoment = std::chrono::milliseconds(20);
Clock::time_point lastNews;

// Tables that are shorter are looked through in no time after the machine's restart.
constexpr uint64_t longTable = 4 << 20;

std::map<HostFile::Identity, std::weak_ptr<OpenTable>>& openTables() {
    return ofThisProcess<std::map<HostFile::Identity, std::weak_ptr<OpenTable>>>();
}

struct RealFolders : std::map<std::string, std::string> {};  // by the paths that lead to them

std::string fileNameOf(const std::string& path) {
    return std::filesystem::path(path).filename().string();
}

}  // namespace

OpenTable::HeaderLock::HeaderLock(OpenTable& table, HostFile::Lock lock, Writes writes)
    : m_table(table), m_isMine(!table.m_still) {
    if (!m_isMine) return;
    if (lock == HostFile::Lock::Exclusive && table.m_records.isReadOnly())
        throw TableError(TableError::NoSpace, QStringLiteral("O arquivo está protegido contra gravação."),
                         QString::fromStdString(table.path()));
    try {
        while (!table.m_exclusive) {
            table.m_records.file().lock(headerByte, lock);
            table.learn(table.m_records.readState());
            const bool hasWriterDied = table.m_state.changing && !table.m_records.isReadOnly();
            if (lock == HostFile::Lock::Exclusive || !hasWriterDied) break;
            table.m_records.file().unlock(headerByte);
            table.recover();
        }
        table.m_still = true;
        if (lock == HostFile::Lock::Exclusive) {
            if (table.m_state.changing) table.recover();
            if (writes == Writes::Surely) table.expectChanges();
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
    if (std::exchange(m_table.m_still, false)) m_table.noteAllIsTrue();
    if (!m_table.m_exclusive) m_table.m_records.file().unlock(headerByte);
}

std::shared_ptr<OpenTable> OpenTable::open(const std::string& path, bool exclusive, Refusal& refusal) {
    auto table = openFile(path, exclusive, refusal);
    if (!table || !table->m_state.grouped) return table;
    // A dying station may let go of the table before its group is known to be dead.
    if (table->settleGroups() &&
        !(exclusive && formerStateInOpenGroup(table->folder(), fileNameOf(path), anyRecord)))
        return table;
    refusal = Refusal::InUse;
    return nullptr;
}

std::shared_ptr<OpenTable> OpenTable::known(const std::string& path) {
    for (const auto& [identity, table] : openTables()) {
        const auto open = table.lock();
        if (!open || open->m_exclusive || open->path() != path || HostFile::identityOf(path) != identity)
            continue;
        // As with any opening, all that others have written is seen, and what the dead have left put back.
        open->m_lastLook = open->m_nextLookForTheDead = {};
        return open;
    }
    return nullptr;
}

std::shared_ptr<OpenTable> OpenTable::openToPutBack(const std::string& path, Refusal& refusal) {
    HostFile file;
    if (file.open(path, HostFile::Access::Read))
        if (auto known = openTables()[file.identity()].lock()) {
            if (!known->m_exclusive && !known->m_still) known->refresh();
            return known;
        }
    return openFile(path, false, refusal);
}

std::shared_ptr<OpenTable> OpenTable::openFile(const std::string& path, bool exclusive, Refusal& refusal) {
    std::shared_ptr<OpenTable> table(new OpenTable);
    if (!table->m_records.open(path)) {
        refusal = std::filesystem::exists(path) ? Refusal::Unreadable : Refusal::Missing;
        return nullptr;
    }
    HostFile& file = table->m_records.file();
    table->m_identity = file.identity();
    closeNow(table->m_identity);  // it is wanted alone, or has got another name
    noteTableFolder(table->folder());
    refusal = Refusal::InUse;
    if (auto other = openTables()[table->m_identity].lock()) {
        if (exclusive || other->m_exclusive) return nullptr;
        refusal = Refusal::None;
        return other;
    }
    if (table->hasRestarted(table->m_records.lastWritten()) && !file.isLockedByOthers(holdByte))
        table->settleAfterRestart();
    if (!table->hold(exclusive ? HostFile::Lock::Exclusive : HostFile::Lock::Shared)) return nullptr;
    // Its former user may have put a new file in its place just now, or be bringing this one to the disk.
    if (file.isRemoved()) return openFile(path, exclusive, refusal);
    if (exclusive) HeaderLock(*table, HostFile::Lock::Shared);
    table->m_state = table->m_records.lastWritten();
    table->m_state.changing ? void(table->refresh()) : table->refreshAfterLocking();
    if (table->m_records.recordsWhenOpened() != table->m_state.records) table->settleRecordCount();
    table->m_exclusive = exclusive;
    openTables()[table->m_identity] = table;
    refusal = Refusal::None;
    return table;
}

void OpenTable::continueWith(RecordFile records) {
    openTables().erase(m_identity);
    m_records = std::move(records);
    m_identity = m_records.file().identity();
    openTables()[m_identity] = weak_from_this();
}

// Some file servers can only tell whether anybody has a byte locked by locking it for a moment. Who wants the
// table for himself also waits for those who have just closed it, but only once for a whole row of tables.
bool OpenTable::hold(HostFile::Lock lock) {
    constexpr auto patience = momentAfterClosing + std::chrono::seconds(1);
    static Clock::time_point lastVainWait;
    const auto begin = Clock::now();
    const bool waits = lock == HostFile::Lock::Exclusive && begin - lastVainWait > patience;
    const auto limit = begin + (waits ? patience : std::chrono::milliseconds(10));
    while (!m_records.file().tryLock(holdByte, lock)) {
        if (!m_records.file().isRemote()) return false;
        closeAllNow();
        if (Clock::now() > limit) {
            if (lock == HostFile::Lock::Exclusive) lastVainWait = Clock::now();
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(waits ? 20 : 2));
    }
    return true;
}

OpenTable::~OpenTable() {
    const auto known = openTables().find(m_identity);
    if (known == openTables().end() || !known->second.expired()) return;
    openTables().erase(known);
    if (m_hasAppended) finishAppending();
    const bool isLong = m_records.offsetOf(m_state.records + 1) > longTable;
    if (!isLong && !m_records.file().isRemote()) return;
    m_records.file().close();  // of two that close at once, one is the last
    finishTable(path(), m_index ? m_index->file().path() : std::string());
}

void OpenTable::expectChanges() {
    if (!markAsUnsynced()) return;
    m_records.writeState(m_state);
    m_records.file().sync();
}

// True: the mark of the machine's run is new, and has to be on the disk before any change.
bool OpenTable::markAsUnsynced() {
    return std::exchange(m_state.machineStart, m_records.file().startOfMachine()) == 0;
}

void OpenTable::sync(const std::vector<std::shared_ptr<OpenTable>>& tables, std::vector<HostFile*> others) {
    // Nobody who writes has the locks of two tables, so that all of them can be had.
    std::vector<std::unique_ptr<HeaderLock>> locks;
    for (const auto& table : tables) {
        locks.push_back(std::make_unique<HeaderLock>(*table, HostFile::Lock::Shared));
        if (table->m_state.grouped && !table->hasSoleGroup()) UndoFile::syncGroups(table->folder());
        others.push_back(&table->m_records.file());
    }
    HostFile::sync(others);
}

bool OpenTable::isTrue() {
    if (m_exclusive || m_still) return true;
    if (m_index && m_index->hasRead()) m_unconfirmed = true;
    if (m_records.file().isRemote() && !m_unconfirmed && m_lastLook >= lastNews &&
        Clock::now() - m_lastLook < oneMoment)
        return true;
    closeOneOverdue();
    return !refresh();
}

bool OpenTable::refresh() {
    const RecordFile::State former = m_state;
    learn(settledState());
    m_unconfirmed = false;
    return m_state != former;
}

// What was read until now, for nobody else has written since.
void OpenTable::noteAllIsTrue() {
    m_lastLook = Clock::now();
    m_unconfirmed = false;
    if (m_index) m_index->hasRead();
}

void OpenTable::learn(const RecordFile::State& state) {
    if (m_records.file().isRemote()) {
        m_lastLook = Clock::now();
        if (state != m_state) lastNews = m_lastLook;
    }
    m_state = state;
}

// The lock has brought here what others had written until then: mostly that is nothing.
void OpenTable::refreshAfterLocking() {
    if (m_records.readState() != m_state) {
        refresh();
        return;
    }
    noteAllIsTrue();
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
        if (ask || state == m_state || m_records.readState() == state) return state;
    }
}

void OpenTable::readRecords(unsigned char* to, uint32_t first, uint32_t count) {
    if (count == 1 && !m_exclusive && isLockedHere(first)) return readLocked(to, first);
    if (m_cache.find(m_state, to, first, count)) return;
    m_unconfirmed = true;
    m_cache.fetch(m_state, to, first, count);
}

void OpenTable::readLocked(unsigned char* to, uint32_t record) {
    auto known = m_lockedBytes.find(record);
    if (known == m_lockedBytes.end()) {
        // The look that followed the lock has told whether the version has stayed.
        std::vector<unsigned char> bytes(m_records.recordLength());
        if (!m_cache.find(m_state, bytes.data(), record, 1)) m_records.readRecords(bytes.data(), record, 1);
        known = m_lockedBytes.emplace(record, std::move(bytes)).first;
    }
    std::ranges::copy(known->second, to);
}

bool OpenTable::lockRecord(uint32_t record) {
    if (m_lockedRecords.contains(record)) return false;
    // The caller will wait, and the system write back meanwhile what his group has changed so far.
    const auto refuse = [] {
        if (UndoLog::current()) UndoLog::current()->syncImages();
        return false;
    };
    const bool isNew = !m_exclusive && !m_groupRecords.contains(record);
    if (isNew && !m_records.file().tryLock(recordByte(record), HostFile::Lock::Exclusive)) return refuse();
    m_lockedRecords.insert(record);
    auto unlock = qScopeGuard([&] { unlockRecord(record); });
    if (isNew && areHeldByGroupOfOthers({&record, 1})) return refuse();
    unlock.dismiss();
    return true;
}

// Whether a group of another station has any of these records, which have just been locked. Their free locks
// do not say so: the station may have died, or its group be too long to keep them all.
bool OpenTable::areHeldByGroupOfOthers(std::span<const uint32_t> locked) {
    const auto areHeld = [&] {
        return hasGroupsOfOthers() &&
               std::ranges::any_of(formerStatesInOpenGroups(folder(), fileNameOf(path()), locked),
                                   [](const auto& state) { return state.has_value(); });
    };
    lastNews = Clock::now();
    refreshAfterLocking();
    if (!hasGroupsOfOthers()) return false;
    const bool isHeld = areHeld() && (!settleGroups() || areHeld());
    // Whoever puts a dead station's group back takes no locks for it, and may have done so since the look.
    refresh();
    return isHeld;
}

bool OpenTable::mayComeBack(uint32_t deletedRecord) {
    if (!hasGroupsOfOthers()) return false;
    const auto mark = formerStateInOpenGroup(folder(), fileNameOf(path()), deletedRecord);
    return mark && m_records.isRecord(&*mark) && !m_records.isDeleted(&*mark);
}

bool OpenTable::wasTakenOutSince(uint32_t record, uint32_t times) const {
    const auto last = m_takenOut.find(record);
    return last != m_takenOut.end() && last->second > times;
}

const std::string& OpenTable::folder() {
    if (!m_folder.empty()) return m_folder;
    const std::string given = std::filesystem::path(path()).parent_path().string();
    auto& known = ofThisProcess<RealFolders>()[given];
    std::error_code error;
    if (known.empty()) known = std::filesystem::canonical(given, error).string();
    return m_folder = known.empty() ? given : known;
}

void OpenTable::unlockRecord(uint32_t record) {
    if (!m_lockedRecords.erase(record) || m_exclusive || m_groupRecords.contains(record)) return;
    m_lockedBytes.erase(record);
    m_records.file().unlock(recordByte(record));
}
