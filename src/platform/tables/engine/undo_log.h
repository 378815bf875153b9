// The changes of this station's open group.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "platform/tables/engine/undo_file.h"

class OpenTable;

// The group of changes of this program that is under way.
class UndoLog {
  public:
    static UndoLog* current();  // null: changes are final at once
    UndoLog();
    ~UndoLog();
    UndoLog(const UndoLog&) = delete;
    UndoLog& operator=(const UndoLog&) = delete;

    size_t size() const { return m_changes.size(); }
    // Keeps what is needed to put records back, before they are written: a former image, or of a new one what
    // it is known by. A new one that changes again needs both; what it has become matters only to who
    // cleans up after this station, and is no step of putBackTo(). `isIndivisible`: a disk that loses its power
    // has the whole change or nothing of it.
    struct Former {
        UndoEntry::Kind kind;
        uint32_t record;
        std::string image;
        bool isStep = true;
    };
    void remember(const std::shared_ptr<OpenTable>& table, std::vector<Former> formers, bool isIndivisible);
    bool isNew(const std::shared_ptr<OpenTable>& table, uint32_t record) const {
        return m_new.contains({table, record});
    }
    // Until the group's end the table keeps the locks of records that it has not changed.
    void holdRecordsOf(const std::shared_ptr<OpenTable>& table) { m_holding.insert(table); }
    bool holdsRecords() const { return m_file || !m_holding.empty(); }
    void syncImages();
    void putBackTo(size_t size);
    void commit();  // throws when some of what was to be put back is still there

  private:
    struct Change {
        std::shared_ptr<OpenTable> table;
        uint64_t offset;
    };
    struct Elsewhere {
        std::shared_ptr<UndoFile> file;
        UndoEntry entry;
    };
    UndoEntry beginning() const { return {UndoEntry::GroupBegin, {}, 0, m_number, {}}; }
    std::string beginningOfNext() const;
    void write(const std::string& entries);
    const std::string& join(const std::shared_ptr<OpenTable>& table);
    void end();
    void giveUpImages(const std::vector<std::shared_ptr<OpenTable>>& tables);

    std::shared_ptr<UndoFile> m_file;    // in the folder of the first table
    std::vector<Elsewhere> m_elsewhere;  // in the folders of the others
    std::vector<Change> m_changes;
    std::set<std::pair<std::shared_ptr<OpenTable>, uint32_t>> m_new;  // records of this group
    std::map<std::shared_ptr<OpenTable>, std::string> m_tables;
    std::set<std::shared_ptr<OpenTable>> m_holding;
    uint64_t m_number = 0, m_end = 0, m_syncedEnd = 0;
    int64_t m_lastSync = 0;
    bool m_hasFailed = false;  // to put back
    bool m_isIndivisible = false;
};
