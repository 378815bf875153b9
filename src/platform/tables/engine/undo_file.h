// Former images of records, kept until what replaced them is whole.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/tables/host_file.h"

// One entry of an undo file. A file holds either the image of the last single record that was written, or all
// images of a group of changes with the names of its other folders, or only points to the file that has them,
// in the folder where the group began.
struct UndoEntry {
    enum Kind : unsigned char { None, Single, GroupBegin, GroupElsewhere, Change, Append } kind = None;
    std::string name;     // the table or the other file, from the folder that has the "undo" folder
    uint32_t record = 0;  // GroupElsewhere: `ending` once the other file may be gone
    uint64_t mark = 0;    // Single: the table's version; otherwise the group's own number
    // Of the record before its change; of an appended one what it is known by. GroupElsewhere: what the other
    // file calls this folder.
    std::string image;

    static constexpr uint32_t ending = 1;

    bool isOfGroup() const { return kind > Single; }
};

uint64_t checkSum(const void* bytes, size_t length);

// An undo file of this station for the tables of one folder, in a folder "undo" beside them. It is locked as
// long as the station lives, and goes when the last table that has needed it is closed.
class UndoFile {
  public:
    enum class Use { SingleRecords, Groups };
    static std::shared_ptr<UndoFile> of(const std::string& folder, Use use);
    ~UndoFile();
    UndoFile(const UndoFile&) = delete;
    UndoFile& operator=(const UndoFile&) = delete;

    const std::string& folder() const { return m_folder; }
    const std::string& path() const { return m_file.path(); }
    HostFile& file() { return m_file; }
    // Writes the entry at the offset and returns the one behind it. It outlives this machine where the disk
    // is that of another one.
    uint64_t write(const UndoEntry& entry, uint64_t offset) { return write(m_file, entry, offset); }
    void writeEntries(const std::string& entries, uint64_t offset);  // several, as appendTo() gives them
    void end();  // its images are good for no station any more; after a power failure only once it is synced
    void cut(uint64_t size) { m_file.resize(size); }
    void sync() { m_file.sync(); }

    static UndoEntry read(const HostFile& file, uint64_t& offset);  // None where there is no whole one
    static uint64_t write(HostFile& file, const UndoEntry& entry, uint64_t offset);
    static void appendTo(std::string& bytes, const UndoEntry& entry);

    // Leaves the file to whoever cleans up after this station.
    void abandon();

    // The files of other stations for a folder.
    static std::vector<std::string> ofOthers(const std::string& folder);
    static UndoEntry firstOf(const std::string& path);
    // Locks the file of a dead station. Nothing when its owner lives, or when the file is gone; waits for
    // others who are cleaning up.
    static std::optional<HostFile> takeOver(const std::string& path, bool& isAlive);
    static void remove(const std::string& path);  // with its folder when that is empty
    // Brings the images of all open groups in the folder's tables to the disk, whichever station's they are.
    static void syncGroups(const std::string& folder);

  private:
    explicit UndoFile(const std::string& folder);
    static std::vector<std::string> all(const std::string& folder);
    void removeUseless(const std::string& path);

    std::string m_folder;
    HostFile m_file;
};
