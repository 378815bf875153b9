#include "platform/tables/engine/undo_log.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>

#include "platform/tables/engine/open_table.h"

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
        std::string other = beginningOfNext();
        UndoFile::appendTo(other, {UndoEntry::GroupElsewhere, folder.string(), 0, m_number, {}});
        write(other);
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

// The first entries bring the group's beginning along.
std::string UndoLog::beginningOfNext() const {
    std::string bytes;
    if (m_end == 0) UndoFile::appendTo(bytes, beginning());
    return bytes;
}

void UndoLog::write(const std::string& entries) {
    m_file->writeEntries(entries, m_end);
    m_end += entries.size();
}

void UndoLog::remember(const std::shared_ptr<OpenTable>& table, std::vector<Former> formers,
                       bool isIndivisible) {
    const std::string& name = join(table);
    const uint64_t end = m_end;
    m_isIndivisible = isIndivisible && end == 0;
    std::string entries = beginningOfNext();
    std::vector<uint64_t> places;
    for (Former& former : formers) {
        places.push_back(end + entries.size());
        UndoFile::appendTo(entries, {former.kind, name, former.record, m_number, std::move(former.image)});
    }
    try {
        write(entries);
        if (milliseconds() - m_lastSync >= millisecondsToSync) syncImages();
    } catch (const TableError&) {
        // The records are not the group's, and must not be put back with it.
        m_file->cut(m_end = end);
        throw;
    }
    for (size_t i = 0; i < formers.size(); ++i) {
        if (formers[i].kind == UndoEntry::Append) m_new.insert({table, formers[i].record});
        if (formers[i].isStep) m_changes.push_back({table, places[i]});
    }
}

// The images stay in the file until the records are on the disk as they were.
void UndoLog::putBackTo(size_t size) {
    const bool hadFailed = std::exchange(m_hasFailed, true);
    if (m_changes.size() > size) m_isIndivisible = false;  // the disk may already have what is put back here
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

// The images are on the disk before whatever the group has come to, and stay until that is there too: three waits,
// one after the other. What the disk has wholly or not at all needs no images, and waits once. Their file keeps
// its place there for the next group, unless that is large.
void UndoLog::end() {
    constexpr uint64_t large = 1 << 20;
    std::vector<std::shared_ptr<OpenTable>> tables;
    std::vector<HostFile*> pointers;
    for (const auto& [table, name] : m_tables) tables.push_back(table);
    for (auto& [file, entry] : m_elsewhere) {
        entry.record = UndoEntry::ending;
        file->write(entry, 0);
        pointers.push_back(&file->file());
    }
    if (!m_isIndivisible) {
        syncImages();
        OpenTable::sync(std::exchange(tables, {}), pointers);
    }
    if (m_end) giveUpImages(tables);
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
// it has not, the images become good again, if that can still be written. These tables go to the disk with it.
void UndoLog::giveUpImages(const std::vector<std::shared_ptr<OpenTable>>& tables) {
    try {
        m_file->end();
        OpenTable::sync(tables, {&m_file->file()});
    } catch (const TableError&) {
        try {
            m_file->write(beginning(), 0);
        } catch (const TableError&) {
        }
        uint64_t offset = 0;
        if (!tables.empty() || UndoFile::read(m_file->file(), offset).isOfGroup()) throw;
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
