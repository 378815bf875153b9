#include "platform/tables/undo_log.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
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

// Puts all records of a dead station's group back. False: a table is in exclusive use.
bool putGroupBack(const HostFile& file, const std::string& folder) {
    std::vector<UndoEntry> entries;
    uint64_t offset = 0;
    for (;;) {
        UndoEntry entry = UndoFile::read(file, offset);
        if (entry.kind == UndoEntry::None || (!entries.empty() && entry.mark != entries[0].mark)) break;
        entries.push_back(std::move(entry));
    }
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry) {
        if (entry->kind != UndoEntry::Change && entry->kind != UndoEntry::Append) continue;
        OpenTable::Refusal refusal;
        const auto table = OpenTable::openToPutBack((fs::path(folder) / entry->name).string(), refusal);
        if (table)
            table->putBack(*entry);
        else if (refusal != OpenTable::Refusal::Missing)
            return false;
    }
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

UndoLog* UndoLog::current() {
    return openLog;
}

UndoLog::UndoLog() {
    openLog = this;
}

void UndoLog::join(const std::shared_ptr<OpenTable>& table) {
    if (!m_tables.insert(table).second) return;
    const std::string folder = folderOf(table->path());
    auto file = UndoFile::of(folder, UndoFile::Use::Groups);
    table->joinGroup(file);
    if (!m_file) {
        static std::mt19937_64 random(std::random_device{}() ^ uint64_t(getpid()) << 32);
        m_number = random();
        m_file = file;
        m_end = m_file->write({UndoEntry::GroupBegin, {}, 0, m_number, {}}, 0);
        m_lastSync = milliseconds();
    }
    if (file == m_file || std::find(m_elsewhere.begin(), m_elsewhere.end(), file) != m_elsewhere.end())
        return;
    file->write({UndoEntry::GroupElsewhere, fs::relative(m_file->path(), folder).string(), 0, m_number, {}},
                0);
    m_elsewhere.push_back(std::move(file));
}

void UndoLog::remember(const std::shared_ptr<OpenTable>& table, uint32_t record, const unsigned char* before,
                       const unsigned char* after) {
    join(table);
    const uint32_t length = table->records().recordLength();
    const uint64_t sum = before ? 0 : checkSum(after, length);
    std::string image(before ? reinterpret_cast<const char*>(before) : reinterpret_cast<const char*>(&sum),
                      before ? length : sizeof sum);
    const uint64_t end = m_file->write({before ? UndoEntry::Change : UndoEntry::Append,
                                        fs::path(table->path()).lexically_relative(m_file->folder()).string(),
                                        record, m_number, std::move(image)},
                                       m_end);
    m_changes.push_back({table, m_end});
    m_end = end;
    if (milliseconds() - m_lastSync < millisecondsToSync) return;
    m_file->sync();
    m_lastSync = milliseconds();
}

void UndoLog::putBackTo(size_t size) {
    while (m_changes.size() > size) {
        const Change& change = m_changes.back();
        uint64_t offset = change.offset;
        const UndoEntry entry = UndoFile::read(m_file->file(), offset);
        change.table->putBack(entry);
        m_end = change.offset;
        m_file->cut(m_end);
        m_changes.pop_back();
    }
}

void UndoLog::commit() {
    if (!m_file) return;
    m_file->sync();
    for (const auto& table : m_tables) table->sync();
    endFile(*m_file);
    // From here on the group is final.
    m_changes.clear();
    m_file->sync();
}

// Overwriting the beginning is quicker than cutting the file, whose place on the disk serves the next group.
void UndoLog::endFile(UndoFile& file) {
    constexpr uint64_t longest = 1 << 20;
    if (m_end > longest)
        file.cut(0);
    else
        file.write({}, 0);
}

UndoLog::~UndoLog() {
    openLog = nullptr;
    if (!m_file) return;
    if (m_changes.empty()) {
        try {
            endFile(*m_file);
            for (const auto& file : m_elsewhere) endFile(*file);
        } catch (const TableError&) {
            // What stands in them then puts nothing back.
        }
    } else {
        // They could not be put back; whoever opens one of the tables next does it.
        m_file->abandon();
        for (const auto& file : m_elsewhere) file->abandon();
    }
    m_elsewhere.clear();
    m_file.reset();
    for (const auto& table : m_tables) {
        try {
            table->leaveGroup();
        } catch (const TableError&) {
            // The table's mark stays, and the next one to lock a record looks after it.
        }
    }
}
