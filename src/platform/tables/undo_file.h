// Former images of records, kept until what replaced them is whole.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/tables/host_file.h"

// One entry of an undo file. A file holds either the image of the last single record that was written, or all
// images of a group of changes, or only names the file that has them, in the folder where the group began.
struct UndoEntry {
    enum Kind : unsigned char { None, Single, GroupBegin, GroupElsewhere, Change, Append } kind = None;
    std::string name;  // the table or the other file, from the folder that has the "undo" folder
    uint32_t record = 0;
    uint64_t mark = 0;  // Single: the table's version; otherwise the group's own number
    std::string image;  // of the record before its change; of an appended one a check sum
};

uint64_t checkSum(const void* bytes, size_t length);

// An undo file of this station for tables of one folder, in a folder "undo" beside them. It is locked as long
// as the station lives, and goes with this object.
class UndoFile {
  public:
    explicit UndoFile(const std::string& folder);
    // The one for single records, shared by all tables of the folder.
    static std::shared_ptr<UndoFile> forSingleRecords(const std::string& folder);
    ~UndoFile();
    UndoFile(const UndoFile&) = delete;
    UndoFile& operator=(const UndoFile&) = delete;

    const std::string& folder() const { return m_folder; }
    const std::string& path() const { return m_file.path(); }
    const HostFile& file() const { return m_file; }
    // Writes the entry at the offset and returns the one behind it.
    uint64_t write(const UndoEntry& entry, uint64_t offset);
    void cut(uint64_t end) { m_file.resize(end); }
    void sync() { m_file.sync(); }

    static UndoEntry read(const HostFile& file, uint64_t& offset);  // None where there is no whole one

    // Leaves the file to whoever cleans up after this station.
    void abandon() { m_isAbandoned = true; }

    // All files of a folder, this station's too.
    static std::vector<std::string> allOf(const std::string& folder);
    static UndoEntry firstOf(const std::string& path);
    // Locks the file of a dead station. Nothing when its owner lives, or when the file is gone; waits for
    // others who are cleaning up.
    static std::optional<HostFile> takeOver(const std::string& path, bool& isAlive);
    static void remove(const std::string& path);  // with its folder when that is empty

  private:
    std::string m_folder;
    HostFile m_file;
    bool m_isAbandoned = false;
};
