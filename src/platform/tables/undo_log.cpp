#include "platform/tables/undo_log.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>

#include "platform/tables/open_table.h"

namespace {

namespace fs = std::filesystem;

struct Open {
    UndoLog* log = nullptr;
};

// Until the images are on the disk, the machine must not die with the new records there. The system writes
// nothing back earlier than after some seconds.
constexpr int64_t millisecondsToSync = 1000;

int64_t milliseconds() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

}  // namespace

UndoLog* UndoLog::current() {
    return ofThisProcess<Open>().log;
}

UndoLog::UndoLog() {
    ofThisProcess<Open>().log = this;
}

// Returns what the undo file calls the table.
const std::string& UndoLog::join(const std::shared_ptr<OpenTable>& table) {
    if (const auto known = m_tables.find(table); known != m_tables.end()) return known->second;
    const auto file = UndoFile::of(table->folder(), UndoFile::Use::Groups);
    if (!m_file) {
        std::random_device random;
        m_number = uint64_t(random()) << 32 | random();
        m_end = 0;
        m_file = file;
        m_lastSync = milliseconds();
    }
    fs::path folder;
    if (file != m_file) folder = fs::path(table->folder()).lexically_relative(m_file->folder());
    if (file != m_file && std::ranges::find(m_elsewhere, file, &Elsewhere::file) == m_elsewhere.end()) {
        const std::string images = fs::path(m_file->path()).lexically_relative(table->folder()).string();
        const UndoEntry entry{UndoEntry::GroupElsewhere, images, 0, m_number, folder.string()};
        // Each file names the other, after a power failure too.
        write(UndoFile::bytesOf({UndoEntry::GroupElsewhere, folder.string(), 0, m_number, {}}));
        m_file->sync();
        file->write(entry, 0);
        m_elsewhere.push_back({file, entry});
        file->sync();
    }
    table->joinGroup(file);
    return m_tables[table] = (folder / fs::path(table->path()).filename()).string();
}

void UndoLog::syncImages() {
    if (!m_file || m_syncedEnd == m_end) return;
    m_file->sync();
    m_syncedEnd = m_end;
    m_lastSync = milliseconds();
}

// Returns where they are. The first ones bring the group's beginning along.
uint64_t UndoLog::write(const std::string& entries) {
    std::string begin;
    if (m_end == 0) begin = UndoFile::bytesOf(beginning());
    m_file->writeEntries(begin + entries, m_end);
    const uint64_t place = m_end + begin.size();
    m_end = place + entries.size();
    return place;
}

void UndoLog::remember(const std::shared_ptr<OpenTable>& table, std::vector<Former> formers) {
    const std::string& name = join(table);
    std::string entries;
    std::vector<uint64_t> offsets;
    for (Former& former : formers) {
        offsets.push_back(entries.size());
        entries += UndoFile::bytesOf({former.kind, name, former.record, m_number, std::move(former.image)});
    }
    const uint64_t end = m_end;
    uint64_t place = 0;
    try {
        place = write(entries);
        if (milliseconds() - m_lastSync >= millisecondsToSync) syncImages();
    } catch (const TableError&) {
        // The records are not the group's, and must not be put back with it.
        m_file->cut(m_end = end);
        throw;
    }
    for (size_t i = 0; i < formers.size(); ++i) {
        if (formers[i].kind == UndoEntry::Append) m_new.insert({table, formers[i].record});
        if (formers[i].isStep) m_changes.push_back({table, place + offsets[i]});
    }
}

// The images stay in the file until the records are on the disk as they were.
void UndoLog::putBackTo(size_t size) {
    const bool hadFailed = std::exchange(m_hasFailed, true);
    while (m_changes.size() > size) {
        const Change& change = m_changes.back();
        uint64_t offset = change.offset;
        const UndoEntry entry = UndoFile::read(m_file->file(), offset);
        change.table->putBack(entry);
        if (entry.kind == UndoEntry::Append) m_new.erase({change.table, entry.record});
        m_changes.pop_back();
    }
    m_hasFailed = hadFailed;
}

void UndoLog::commit() {
    if (m_hasFailed)
        throw TableError(TableError::NoSpace,
                         QStringLiteral("A gravação não pode ser concluída. Verifique o disco ou a rede."));
    if (m_file) end();
    m_changes.clear();
}

// Whatever the group has come to is on the disk before its images go. Their file keeps its place there for
// the next group, unless that is large.
void UndoLog::end() {
    constexpr uint64_t large = 1 << 20;
    syncImages();
    std::vector<std::shared_ptr<OpenTable>> tables;
    std::vector<HostFile*> pointers;
    for (const auto& [table, name] : m_tables) tables.push_back(table);
    for (auto& [file, entry] : m_elsewhere) {
        entry.record = UndoEntry::ending;
        file->write(entry, 0);
        pointers.push_back(&file->file());
    }
    OpenTable::sync(tables, pointers);
    if (m_end) giveUpImages();
    try {
        if (m_end > large) m_file->cut(0);
        for (const auto& other : m_elsewhere) other.file->write({}, 0);
    } catch (const TableError&) {
        // Whoever comes by them finds a group that is over.
    }
    m_file.reset();
    m_elsewhere.clear();
}

// The group is over for all stations as soon as they read so, whether that has reached the disk or not. When
// it has not, the images become good again, if that can still be written.
void UndoLog::giveUpImages() {
    try {
        m_file->writeToDisk({}, 0);
    } catch (const TableError&) {
        try {
            m_file->write(beginning(), 0);
        } catch (const TableError&) {
        }
        uint64_t offset = 0;
        if (UndoFile::read(m_file->file(), offset).isOfGroup()) throw;
    }
}

UndoLog::~UndoLog() {
    ofThisProcess<Open>().log = nullptr;
    try {
        if (m_file && m_changes.empty()) end();
    } catch (const TableError&) {
        // Putting back once more does no harm.
    }
    const bool isSettled = !m_file;
    if (m_file) {
        // Whoever opens one of the tables next does it.
        m_file->abandon();
        for (const auto& other : m_elsewhere) other.file->abandon();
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
    for (const auto& table : m_holding) table->freeGroupRecords();
}
