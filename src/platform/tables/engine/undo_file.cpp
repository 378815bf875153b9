#include "platform/tables/engine/undo_file.h"

#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <map>
#include <random>
#include <set>

#include "platform/tables/engine/record_file.h"
#include "platform/tables/table_error.h"

namespace {

// The owner holds the first as long as he lives, who cleans up after him holds both.
constexpr uint64_t aliveByte = 0x7FFFFFFE, cleaningByte = 0x7FFFFFFF;

using OwnPaths = std::set<std::string>;

// What stands before an entry's texts.
struct Head {
    uint64_t check;  // of all that follows
    uint64_t mark;
    uint32_t record, imageLength, nameLength;
    uint32_t kind;
};

std::string undoFolder(const std::string& folder) {
    return (std::filesystem::path(folder) / "undo").string();
}

std::string newName() {
    std::random_device random;
    return std::to_string(uint64_t(random()) << 32 | random()) + ".tmp";
}

}  // namespace

uint64_t checkSum(const void* data, size_t length) {
    const auto* bytes = static_cast<const char*>(data);
    uint64_t check = 14695981039346656037U;
    for (; length >= 8; bytes += 8, length -= 8) {
        uint64_t eight;
        std::memcpy(&eight, bytes, 8);
        check = (check ^ eight) * 1099511628211U;
        check ^= check >> 29;
    }
    for (; length; ++bytes, --length) check = (check ^ uint8_t(*bytes)) * 1099511628211U;
    return check;
}

UndoFile::UndoFile(const std::string& folder) : m_folder(folder) {
    const std::string place = undoFolder(folder);
    for (int tries = 0; tries < 20; ++tries) {
        // Another station may be removing the folder, or take the new file for a dead one's, at this moment.
        std::error_code ignored;
        std::filesystem::create_directory(place, ignored);
        if (m_file.open(place + "/" + newName(), HostFile::Access::Create) &&
            m_file.tryLock(aliveByte, HostFile::Lock::Exclusive) && !m_file.isRemoved()) {
            ofThisProcess<OwnPaths>().insert(m_file.path());
            return;
        }
    }
    throw TableError(TableError::NoSpace,
                     QStringLiteral("A pasta não pode ser gravada. Verifique o espaço e as permissões."),
                     QString::fromStdString(folder));
}

std::shared_ptr<UndoFile> UndoFile::of(const std::string& folder, Use use) {
    using Files = std::map<std::pair<std::string, Use>, std::weak_ptr<UndoFile>>;
    std::weak_ptr<UndoFile>& known = ofThisProcess<Files>()[{folder, use}];
    auto file = known.lock();
    if (!file || !file->m_file.isOpen()) known = file = std::shared_ptr<UndoFile>(new UndoFile(folder));
    return file;
}

UndoFile::~UndoFile() {
    if (!m_file.isOpen()) return;
    remove(m_file.path());
    ofThisProcess<OwnPaths>().erase(m_file.path());
    std::error_code error;
    for (std::filesystem::directory_iterator entry(undoFolder(m_folder), error), end; !error && entry != end;
         entry.increment(error))
        if (!ofThisProcess<OwnPaths>().contains(entry->path())) removeUseless(entry->path());
}

// Stations that die between their changes leave files that nobody needs, and so nobody would look into.
void UndoFile::removeUseless(const std::string& path) {
    try {
        HostFile file;
        uint64_t offset = 0;
        if (!file.open(path, HostFile::Access::ReadWrite) ||
            !file.tryLock(cleaningByte, HostFile::Lock::Exclusive) ||
            !file.tryLock(aliveByte, HostFile::Lock::Exclusive) || file.isRemoved())
            return;
        const UndoEntry first = read(file, offset);
        RecordFile table;
        const bool isNeeded = first.isOfGroup() ||
                              (first.kind == UndoEntry::Single && table.open(m_folder + "/" + first.name) &&
                               table.readState().version == first.mark);
        if (!isNeeded) remove(path);
    } catch (const TableError&) {
        // Whoever needs it will tell.
    }
}

void UndoFile::abandon() {
    ofThisProcess<OwnPaths>().erase(m_file.path());
    m_file.close();
}

void UndoFile::appendTo(std::string& bytes, const UndoEntry& entry) {
    const Head head{
        0, entry.mark, entry.record, uint32_t(entry.image.size()), uint32_t(entry.name.size()), entry.kind};
    const size_t begin = bytes.size();
    bytes.append(reinterpret_cast<const char*>(&head), sizeof head).append(entry.name).append(entry.image);
    const uint64_t check = checkSum(bytes.data() + begin + 8, bytes.size() - begin - 8);
    std::memcpy(bytes.data() + begin, &check, sizeof check);
}

uint64_t UndoFile::write(HostFile& file, const UndoEntry& entry, uint64_t offset) {
    std::string bytes;
    appendTo(bytes, entry);
    file.write(bytes.data(), bytes.size(), offset);
    file.handOver();
    return offset + bytes.size();
}

void UndoFile::end() {
    std::string nothing;
    appendTo(nothing, {});
    m_file.write(nothing.data(), nothing.size(), 0);
}

void UndoFile::writeEntries(const std::string& entries, uint64_t offset) {
    m_file.write(entries.data(), entries.size(), offset);
    m_file.handOver();
}

UndoEntry UndoFile::read(const HostFile& file, uint64_t& offset) {
    Head head;
    if (file.read(&head, sizeof head, offset) != sizeof head) return {};
    if (head.imageLength > 65536 || head.nameLength > 65536 || head.kind > UndoEntry::Append) return {};
    std::string bytes(sizeof head + head.nameLength + head.imageLength, '\0');
    if (file.read(bytes.data(), bytes.size(), offset) != bytes.size()) return {};
    if (checkSum(bytes.data() + 8, bytes.size() - 8) != head.check) return {};
    offset += bytes.size();
    return {UndoEntry::Kind(head.kind), bytes.substr(sizeof head, head.nameLength), head.record, head.mark,
            bytes.substr(sizeof head + head.nameLength)};
}

std::vector<std::string> UndoFile::all(const std::string& folder) {
    // A host remembers what it has seen in another machine's folder until it changes something there itself.
    HostFile probe;
    if (HostFile::isRemoteFolder(folder) &&
        probe.open(undoFolder(folder) + "/" + newName(), HostFile::Access::Create))
        remove(probe.path());
    std::vector<std::string> files;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(undoFolder(folder), error), end; !error && entry != end;
         entry.increment(error))
        files.push_back(entry->path().string());
    return files;
}

std::vector<std::string> UndoFile::ofOthers(const std::string& folder) {
    std::vector<std::string> files = all(folder);
    const OwnPaths& own = ofThisProcess<OwnPaths>();
    std::erase_if(files, [&](const std::string& path) { return own.contains(path); });
    return files;
}

void UndoFile::syncGroups(const std::string& folder) {
    for (const std::string& path : all(folder)) {
        HostFile file, images;
        uint64_t offset = 0;
        if (!file.open(path, HostFile::Access::ReadWrite)) continue;
        const UndoEntry first = read(file, offset);
        if (first.isOfGroup()) file.sync();
        if (first.kind == UndoEntry::GroupElsewhere &&
            images.open((std::filesystem::path(folder) / first.name).string(), HostFile::Access::ReadWrite))
            images.sync();
    }
}

UndoEntry UndoFile::firstOf(const std::string& path) {
    HostFile file;
    uint64_t offset = 0;
    return file.open(path, HostFile::Access::Read) ? read(file, offset) : UndoEntry();
}

std::optional<HostFile> UndoFile::takeOver(const std::string& path, bool& isAlive) {
    isAlive = false;
    HostFile file;
    if (!file.open(path, HostFile::Access::ReadWrite)) return {};
    file.lock(cleaningByte, HostFile::Lock::Exclusive);
    if (file.isRemoved()) return {};
    isAlive = !file.tryLock(aliveByte, HostFile::Lock::Exclusive);
    if (isAlive) return {};
    return file;
}

void UndoFile::remove(const std::string& path) {
    std::error_code ignored;
    std::filesystem::remove(path, ignored);
    std::filesystem::remove(std::filesystem::path(path).parent_path(), ignored);
}
