#include "platform/tables/undo_log.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iterator>
#include <map>
#include <random>

#include "platform/tables/open_table.h"

namespace {

namespace fs = std::filesystem;

UndoLog* openLog = nullptr;

// Until the images are on the disk, the machine must not die with the new records there. The system writes
// nothing back earlier than after some seconds.
constexpr int64_t millisecondsToSync = 1000;

int64_t milliseconds() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

std::string folderOf(const std::string& path) {
    return fs::path(path).parent_path().string();
}

std::vector<UndoEntry> entriesOf(const HostFile& file) {
    // With one call: the file may lie on another machine.
    std::string bytes(file.size(), '\0');
    bytes.resize(file.read(bytes.data(), bytes.size(), 0));
    HostFile copy;
    copy.openInMemory();
    copy.write(bytes.data(), bytes.size(), 0);
    std::vector<UndoEntry> entries;
    uint64_t offset = 0;
    for (;;) {
        UndoEntry entry = UndoFile::read(copy, offset);
        if (entry.kind == UndoEntry::None || (!entries.empty() && entry.mark != entries[0].mark))
            return entries;
        entries.push_back(std::move(entry));
    }
}

// Puts all records of a dead station's group back. False: a table is in exclusive use.
bool putGroupBack(const HostFile& file, const std::string& folder) {
    std::vector<UndoEntry> entries = entriesOf(file);
    // New records go, whatever else the group has done to them. Their places may have been taken already,
    // when somebody has begun with this and died too.
    std::map<std::pair<std::string, uint32_t>, UndoEntry> added;
    for (const UndoEntry& entry : entries) {
        if (entry.kind != UndoEntry::Append) continue;
        const auto [known, isFirst] = added.try_emplace({entry.name, entry.record}, entry);
        if (!isFirst) known->second.image += entry.image;
    }
    std::erase_if(entries, [&](const UndoEntry& entry) {
        return entry.kind != UndoEntry::Change || added.contains({entry.name, entry.record});
    });
    std::vector<UndoEntry> all;
    for (auto& [place, entry] : added) all.push_back(std::move(entry));
    std::move(entries.begin(), entries.end(), std::back_inserter(all));

    std::map<std::string, std::shared_ptr<OpenTable>> tables;
    for (auto entry = all.rbegin(); entry != all.rend(); ++entry) {
        const auto [known, isNew] = tables.try_emplace(entry->name);
        OpenTable::Refusal refusal = OpenTable::Refusal::Missing;
        if (isNew)
            known->second = OpenTable::openToPutBack((fs::path(folder) / entry->name).string(), refusal);
        if (known->second)
            known->second->putBack(*entry);
        else if (refusal != OpenTable::Refusal::Missing)
            return false;
    }
    for (const auto& [name, table] : tables)
        if (table) table->sync();
    return true;
}

bool settleFile(const std::string& path, bool& isAlive) {
    auto file = UndoFile::takeOver(path, isAlive);
    if (!file) {
        isAlive = isAlive && UndoFile::firstOf(path).isOfGroup();
        return true;
    }
    const std::string folder = folderOf(folderOf(path));
    uint64_t offset = 0;
    const UndoEntry first = UndoFile::read(*file, offset);
    if (first.kind == UndoEntry::GroupBegin) {
        if (!putGroupBack(*file, folder)) return false;
    } else if (first.kind == UndoEntry::GroupElsewhere) {
        // The group is final when its own file is gone or has begun another one.
        const std::string group = (fs::path(folder) / first.name).lexically_normal().string();
        if (UndoFile::firstOf(group).mark == first.mark && !settleFile(group, isAlive)) return false;
    } else if (first.kind == UndoEntry::Single) {
        // Whoever opens the table finishes what its writer has left half done.
        OpenTable::Refusal refusal;
        if (!OpenTable::openToPutBack((fs::path(folder) / first.name).string(), refusal) &&
            refusal != OpenTable::Refusal::Missing)
            return false;
    }
    UndoFile::remove(path);
    return true;
}

}  // namespace

bool settleDeadGroups(const std::string& folder, bool& othersAlive) {
    othersAlive = false;
    for (const std::string& path : UndoFile::ofOthers(folder)) {
        bool isAlive = false;
        if (!settleFile(path, isAlive)) return false;
        othersAlive |= isAlive;
    }
    return true;
}

bool hasGroups(const std::string& folder) {
    const std::vector<std::string> files = UndoFile::ofOthers(folder);
    return std::any_of(files.begin(), files.end(),
                       [](const std::string& path) { return UndoFile::firstOf(path).isOfGroup(); });
}

bool isInOpenGroup(const std::string& table, uint32_t record) {
    const std::string folder = folderOf(table);
    for (std::string path : UndoFile::ofOthers(folder)) {
        const UndoEntry first = UndoFile::firstOf(path);
        if (!first.isOfGroup()) continue;
        if (first.kind == UndoEntry::GroupElsewhere)
            path = (fs::path(folder) / first.name).lexically_normal().string();
        HostFile file;
        if (!file.open(path, HostFile::Access::Read)) continue;
        const std::string name = fs::path(table).lexically_relative(folderOf(folderOf(path))).string();
        for (const UndoEntry& entry : entriesOf(file))
            if (entry.mark == first.mark && entry.record == record && entry.name == name) return true;
    }
    return false;
}

UndoLog* UndoLog::current() {
    return openLog;
}

UndoLog::UndoLog() {
    openLog = this;
}

// Returns what the undo file calls the table.
const std::string& UndoLog::join(const std::shared_ptr<OpenTable>& table) {
    if (const auto known = m_tables.find(table); known != m_tables.end()) return known->second;
    const std::string folder = folderOf(table->path());
    const auto file = UndoFile::of(folder, UndoFile::Use::Groups);
    if (!m_file) {
        std::random_device random;
        m_number = uint64_t(random()) << 32 | random();
        m_end = file->write({UndoEntry::GroupBegin, {}, 0, m_number, {}}, 0);
        m_file = file;
        m_lastSync = milliseconds();
    } else if (file != m_file &&
               std::find(m_elsewhere.begin(), m_elsewhere.end(), file) == m_elsewhere.end()) {
        const std::string begin = fs::relative(m_file->path(), folder).string();
        file->write({UndoEntry::GroupElsewhere, begin, 0, m_number, {}}, 0);
        m_elsewhere.push_back(file);
    }
    table->joinGroup(file);
    return m_tables[table] = fs::path(table->path()).lexically_relative(m_file->folder()).string();
}

void UndoLog::remember(const std::shared_ptr<OpenTable>& table, UndoEntry::Kind kind, uint32_t record,
                       std::string image) {
    const std::string& name = join(table);
    const uint64_t end = m_file->write({kind, name, record, m_number, std::move(image)}, m_end);
    if (milliseconds() - m_lastSync >= millisecondsToSync) {
        m_file->sync();
        m_lastSync = milliseconds();
    }
    // Only now: when that has failed, the record is not the group's. What a new record has become matters
    // only to who cleans up after this station.
    if (kind == UndoEntry::Change || m_new.insert({table, record}).second)
        m_changes.push_back({table, m_end});
    m_end = end;
}

// The images stay in the file until the records are on the disk as they were.
void UndoLog::putBackTo(size_t size) {
    while (m_changes.size() > size) {
        const Change& change = m_changes.back();
        uint64_t offset = change.offset;
        const UndoEntry entry = UndoFile::read(m_file->file(), offset);
        change.table->putBack(entry);
        if (entry.kind == UndoEntry::Append) m_new.erase({change.table, entry.record});
        m_changes.pop_back();
    }
}

void UndoLog::commit() {
    if (m_file) end();
    m_changes.clear();
}

// Whatever the group has come to is on the disk before its images go. Their file keeps its place there for
// the next group, unless that is large.
void UndoLog::end() {
    constexpr uint64_t large = 1 << 20;
    m_file->sync();
    for (const auto& [table, name] : m_tables) table->sync();
    m_file->write({}, 0);
    m_file->sync();
    if (m_end > large) m_file->cut();
    for (const auto& file : m_elsewhere) file->write({}, 0);
    m_file.reset();
    m_elsewhere.clear();
}

UndoLog::~UndoLog() {
    openLog = nullptr;
    try {
        if (m_file && m_changes.empty()) end();
    } catch (const TableError&) {
        // Putting back once more does no harm.
    }
    const bool isSettled = !m_file;
    if (m_file) {
        // Whoever opens one of the tables next does it.
        m_file->abandon();
        for (const auto& file : m_elsewhere) file->abandon();
        m_file.reset();
        m_elsewhere.clear();
    }
    for (const auto& [table, name] : m_tables) {
        try {
            table->leaveGroup(isSettled);
        } catch (const TableError&) {
            // The table's mark stays, and the next one to lock a record looks after it.
        }
    }
}
