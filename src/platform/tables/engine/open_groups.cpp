#include "platform/tables/engine/open_groups.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <map>

#include "platform/tables/engine/open_table.h"

namespace {

namespace fs = std::filesystem;

struct TableFolders : std::set<std::string> {};

// What has been read of a group's file so far: a long one is read once, not for every record asked about.
struct KnownGroup {
    uint64_t mark = 0, end = 0;
    std::map<std::pair<std::string, uint32_t>, unsigned char> formerStates;  // by table and record
};

// The folder of tables that an undo file belongs to.
std::string tablesOf(const std::string& undoFile) {
    return fs::path(undoFile).parent_path().parent_path().string();
}

std::vector<std::string> placesToLook(const std::string& from, const std::string& relative) {
    const TableFolders& known = ofThisProcess<TableFolders>();
    std::vector<std::string> folders{
        (fs::path(from) / relative / "").lexically_normal().parent_path().string()};
    folders.insert(folders.end(), known.begin(), known.end());
    return folders;
}

// The file with the images of a group that began in another folder; empty when it is not found.
std::string imagesOf(const UndoEntry& pointer, const std::string& folder) {
    for (const std::string& place : placesToLook(folder, tablesOf(pointer.name))) {
        const std::string path = (fs::path(place) / "undo" / fs::path(pointer.name).filename()).string();
        if (HostFile().open(path, HostFile::Access::Read)) return path;
    }
    return {};
}

// The file that a group has left in one of its other folders, by which alone that folder is known for sure.
std::string pointerIn(const std::string& otherFolder, const std::string& folder, uint64_t mark) {
    for (const std::string& place : placesToLook(folder, otherFolder))
        for (const std::string& path : UndoFile::ofOthers(place)) {
            const UndoEntry first = UndoFile::firstOf(path);
            if (first.kind == UndoEntry::GroupElsewhere && first.mark == mark && first.image == otherFolder)
                return path;
        }
    return {};
}

[[noreturn]] void failToReach(const std::string& otherFolder, const std::string& undoFile) {
    throw TableError(
        TableError::NoSuchTable,
        QStringLiteral(
            "Uma gravação interrompida não pode ser desfeita, porque este equipamento não encontra a pasta %1. Entre no Sistema pelo equipamento que parou.")
            .arg(QString::fromStdString(otherFolder)),
        QString::fromStdString(undoFile));
}

// The group's entries from `offset` on, which is left behind the last one.
std::vector<UndoEntry> entriesOf(const HostFile& file, uint64_t mark, uint64_t& offset) {
    std::vector<UndoEntry> entries;
    uint64_t next = offset;
    if (UndoFile::read(file, next).mark != mark) return entries;
    // With one call: the file may lie on another machine.
    std::string bytes(std::max(file.size(), offset) - offset, '\0');
    bytes.resize(file.read(bytes.data(), bytes.size(), offset));
    HostFile copy;
    copy.openInMemory();
    copy.write(bytes.data(), bytes.size(), 0);
    const uint64_t begin = offset;
    for (next = 0;; offset = begin + next) {
        UndoEntry entry = UndoFile::read(copy, next);
        if (entry.kind == UndoEntry::None || entry.mark != mark) return entries;
        entries.push_back(std::move(entry));
    }
}

// New records go, whatever else the group has done to them. Their places may have been taken already, when
// somebody has begun with this and died too.
std::vector<UndoEntry> stepsBack(std::vector<UndoEntry> entries) {
    std::map<std::pair<std::string, uint32_t>, UndoEntry> added;
    for (const UndoEntry& entry : entries) {
        if (entry.kind != UndoEntry::Append) continue;
        const auto [known, isFirst] = added.try_emplace({entry.name, entry.record}, entry);
        if (!isFirst) known->second.image += entry.image;
    }
    std::erase_if(entries, [&](const UndoEntry& entry) {
        return entry.kind != UndoEntry::Change || added.contains({entry.name, entry.record});
    });
    std::vector<UndoEntry> steps;
    for (auto& [place, entry] : added) steps.push_back(std::move(entry));
    std::ranges::move(entries, std::back_inserter(steps));
    std::ranges::reverse(steps);
    return steps;
}

void markAsEnding(const std::string& pointer) {
    UndoEntry entry = UndoFile::firstOf(pointer);
    entry.record = UndoEntry::ending;
    HostFile file;
    if (!file.open(pointer, HostFile::Access::ReadWrite)) return;
    UndoFile::write(file, entry, 0);
    file.sync();
}

// Puts all records of a dead station's group back, or none. False: a table is in exclusive use.
bool putGroupBack(const HostFile& file, uint64_t mark) {
    const std::string folder = tablesOf(file.path());
    uint64_t offset = 0;
    std::vector<UndoEntry> entries = entriesOf(file, mark, offset);
    std::map<std::string, std::string> pointers;  // by the names of their folders; empty: not found
    for (const UndoEntry& entry : entries)
        if (entry.kind == UndoEntry::GroupElsewhere)
            pointers[entry.name] = pointerIn(entry.name, folder, mark);
    const std::vector<UndoEntry> steps = stepsBack(std::move(entries));
    std::map<std::string, std::shared_ptr<OpenTable>> tables;  // null: removed since
    for (const UndoEntry& step : steps) {
        if (tables.contains(step.name)) continue;
        const fs::path name = step.name;
        const std::string other = name.parent_path().string();
        if (!other.empty() && pointers[other].empty()) failToReach(other, file.path());
        const fs::path place = other.empty() ? folder : tablesOf(pointers[other]);
        OpenTable::Refusal refusal = OpenTable::Refusal::None;
        tables[step.name] = OpenTable::openToPutBack((place / name.filename()).string(), refusal);
        if (!tables[step.name] && refusal != OpenTable::Refusal::Missing) return false;
    }
    for (const UndoEntry& step : steps)
        if (tables[step.name]) tables[step.name]->putBack(step);
    std::vector<std::shared_ptr<OpenTable>> changed;
    for (const auto& [name, table] : tables)
        if (table) changed.push_back(table);
    OpenTable::sync(changed);
    for (const auto& [other, pointer] : pointers) markAsEnding(pointer);
    return true;
}

bool settleFile(const std::string& path, bool& isAlive) {
    auto file = UndoFile::takeOver(path, isAlive);
    if (!file) {
        isAlive = isAlive && UndoFile::firstOf(path).isOfGroup();
        return true;
    }
    const std::string folder = tablesOf(path);
    uint64_t offset = 0;
    const UndoEntry first = UndoFile::read(*file, offset);
    if (first.kind == UndoEntry::GroupBegin) {
        if (!putGroupBack(*file, first.mark)) return false;
    } else if (first.kind == UndoEntry::GroupElsewhere) {
        // The group is over when its own file has begun another one, or is gone after notice was given here.
        const std::string images = imagesOf(first, folder);
        if (images.empty() && UndoFile::firstOf(path).record != UndoEntry::ending)
            failToReach(tablesOf(first.name), path);
        if (UndoFile::firstOf(images).mark == first.mark && !settleFile(images, isAlive)) return false;
        if (isAlive) return true;  // the locks of a dying station do not go all at once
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

const KnownGroup& readOn(const std::string& path, uint64_t mark) {
    constexpr size_t mostGroups = 100;
    auto& groups = ofThisProcess<std::map<std::string, KnownGroup>>();
    if (groups.size() > mostGroups) groups.clear();
    KnownGroup& group = groups[path];
    if (group.mark != mark) group = {mark, 0, {}};
    HostFile file;
    if (!file.open(path, HostFile::Access::Read)) return group = {};
    for (const UndoEntry& entry : entriesOf(file, mark, group.end))
        group.formerStates.try_emplace({entry.name, entry.record},
                                       entry.kind == UndoEntry::Change ? entry.image[0] : 0);
    return group;
}

}  // namespace

void noteTableFolder(const std::string& folder) {
    ofThisProcess<TableFolders>().insert(folder);
}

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
    return std::ranges::any_of(UndoFile::ofOthers(folder),
                               [](const std::string& path) { return UndoFile::firstOf(path).isOfGroup(); });
}

FormerStates formerStatesInOpenGroups(const std::string& folder, const std::string& table,
                                      std::span<const uint32_t> records) {
    FormerStates found(records.size());
    for (std::string path : UndoFile::ofOthers(folder)) {
        const UndoEntry first = UndoFile::firstOf(path);
        if (!first.isOfGroup()) continue;
        std::string name = table;
        if (first.kind == UndoEntry::GroupElsewhere) {
            path = imagesOf(first, folder);
            if (path.empty()) return FormerStates(records.size(), 0);
            if (UndoFile::firstOf(path).mark != first.mark) continue;
            name = (fs::path(first.image) / table).string();
        }
        const auto& states = readOn(path, first.mark).formerStates;
        for (size_t i = 0; i < records.size(); ++i) {
            const auto state =
                records[i] == anyRecord ? states.lower_bound({name, 0}) : states.find({name, records[i]});
            if (!found[i] && state != states.end() && state->first.first == name) found[i] = state->second;
        }
    }
    return found;
}
