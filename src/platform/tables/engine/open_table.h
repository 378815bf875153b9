// An open table file with all that belongs to it, shared by the tables and cursors of this program that use
// it.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <set>
#include <span>
#include <string>

#include "platform/tables/engine/index_file.h"
#include "platform/tables/engine/record_cache.h"
#include "platform/tables/engine/record_file.h"
#include "platform/tables/engine/undo_file.h"

class UndoLog;

// Reading takes no locks. Every change bumps a version in the file's header: what was read counts only when
// the version is still the same afterwards, so that nobody sees half a change or a state that is gone.
class OpenTable : public std::enable_shared_from_this<OpenTable> {
  public:
    enum class Refusal { None, Missing, InUse, Unreadable };

    // Null, with the reason, when there is no such file, or another station or another table of this program
    // holds it. Throws CorruptFile.
    static std::shared_ptr<OpenTable> open(const std::string& path, bool exclusive, Refusal& refusal);
    // One that this program has open already, and shares; null when there is none.
    static std::shared_ptr<OpenTable> known(const std::string& path);
    ~OpenTable();
    OpenTable(const OpenTable&) = delete;
    OpenTable& operator=(const OpenTable&) = delete;

    // For putting records back only: shared with whoever has it in this program. As with any opening, a
    // record that a dead station has left half written is whole afterwards.
    static std::shared_ptr<OpenTable> openToPutBack(const std::string& path, Refusal& refusal);

    const std::string& path() const { return m_records.file().path(); }
    const HostFile::Identity& identity() const { return m_identity; }
    const std::string& folder();  // without symbolic links
    RecordFile& records() { return m_records; }
    bool isExclusive() const { return m_exclusive; }
    // Which the file turned out to lack.
    uint32_t takeLostRecords() { return std::exchange(m_lostRecords, 0); }

    // The index file, kept right from now on by every change. One that other programs wrote is built anew
    // with the given tags, or its own when there are none; one that lacks any of them gets it. False when
    // there is no such file.
    bool useIndex(const std::string& path, const std::vector<TagText>& tags);
    bool useReadyIndex(const std::string& path, const std::vector<TagText>& tags);  // only one that has them
    bool hasLookedForIndex() const { return m_index || m_lacksIndex; }  // then the path does not matter
    IndexFile* index() { return m_index.get(); }
    // Whole-table work, for exclusively opened tables only.
    void setTags(const std::string& indexPath, const std::vector<TagText>& tags);  // none: removes the file
    void pack();
    void zap();
    // A tag for this program only; it lives as long as somebody has it.
    std::shared_ptr<IndexTag> makeTemporaryTag(const TagText& text);

    // Runs `read` until it has seen one state of the table, the one of now. It may run several times.
    template <class Read>
    void consistently(Read&& read);
    // For use inside `read`: the state that it sees, records that are neighbours, and a tag to look into.
    const RecordFile::State& state() const { return m_state; }
    void readRecords(unsigned char* to, uint32_t first, uint32_t count);
    bool readMapped(unsigned char* to, uint32_t record, RecordPart part) {  // false: take readRecords()
        return (m_exclusive || !isLockedHere(record)) && m_records.readMapped(to, record, part);
    }
    void prepare(std::shared_ptr<IndexTag>& tag);
    void updateIndex();  // for use of the index without a tag

    // Nobody else changes a locked record, so that it is read only once. False when another station or table
    // has it.
    bool lockRecord(uint32_t record);
    void unlockRecord(uint32_t record);
    bool hasLocks() const { return !m_lockedRecords.empty() || !m_groupRecords.empty(); }
    bool isLockedHere(uint32_t record) const {
        return m_lockedRecords.contains(record) || m_groupRecords.contains(record);
    }

    // The same for many that the open group of changes is going to need, in this order, with few calls over
    // the network. They stay locked until its end, but those behind the first that another station has.
    void lockForGroup(std::span<const uint32_t> records);

    // Writes records that are locked, and new ones, which come without a number and get one. Done wholly or,
    // when it throws, not at all. Several only within a group of changes: on a file server they take hardly
    // more calls than one.
    struct Written {
        uint32_t record = 0;
        std::vector<unsigned char> bytes;
    };
    void write(std::span<Written> records);

    // What a group of changes needs. putBack() gives a changed record its former image again, and takes a new
    // one out that is still as it was written.
    void putBack(const UndoEntry& entry);
    void joinGroup(std::shared_ptr<UndoFile> file);
    // `isSettled`: the group is final, or all of it has been put back.
    void leaveGroup(bool isSettled);
    void freeGroupRecords();
    bool isInGroup() const { return m_isInGroup; }
    bool hasGroupsOfOthers() const { return m_state.grouped && !m_exclusive && !hasSoleGroup(); }  // perhaps
    bool mayComeBack(uint32_t deletedRecord);  // when another station's open group is put back
    // The number of a new record that was put back is used again only where no other station can have seen
    // it. The cursors of this program learn of it here.
    uint32_t timesTakenOut() const { return m_timesTakenOut; }
    bool wasTakenOutSince(uint32_t record, uint32_t times) const;
    // Brings their records to the disk; an index that has not reached it is built anew after a power failure.
    // The former images of this program's group are there already. `others` go with them.
    static void sync(const std::vector<std::shared_ptr<OpenTable>>& tables,
                     std::vector<HostFile*> others = {});

  private:
    // An order of this program only, in memory.
    struct TemporaryIndex {
        explicit TemporaryIndex(const RecordLayout& layout) : file(layout) {}
        IndexFile file;
        TagText text;
        uint32_t version = 0;  // of the table, with which it agrees
    };
    class HeaderLock;
    struct Change {
        uint32_t record;
        const unsigned char *before, *after;  // null: there was none, or there is none any more
    };

    OpenTable() = default;
    bool isTrue();
    bool refresh();  // whether anything has been written since the last look
    void refreshAfterLocking();
    void noteAllIsTrue();
    void learn(const RecordFile::State& state);
    RecordFile::State settledState();
    void continueWith(RecordFile records);
    bool hold(HostFile::Lock lock);
    void expectChanges();
    bool markAsUnsynced();
    void recover();
    bool hasRestarted(const RecordFile::State& state) const;
    void settleAfterRestart();
    void clearHoles();
    void finishTornRecord();
    bool settleGroups();
    bool hasPutDeadGroupsBack();
    bool areHeldByGroupOfOthers(std::span<const uint32_t> locked);
    bool holdForGroup(uint32_t record);
    bool keepLockForGroup(uint32_t record);
    void keepLocksForGroup(std::span<const Change> changes);
    void readLocked(unsigned char* to, uint32_t record);
    void endGroups();
    // Whether all changes of groups that are still open are this program's.
    bool hasSoleGroup() const { return m_isInGroup && m_state.grouped && m_soleVersion == m_state.version; }
    static std::shared_ptr<OpenTable> openFile(const std::string& path, bool exclusive, Refusal& refusal);
    void settleRecordCount();
    void noteLost(uint32_t records);
    void countOn(const std::vector<Written*>& added) const;
    void append(std::span<const Change> changes);
    void finishAppending();
    void takeUpNewRecords();
    void store(std::span<const Change> changes);
    void takeBack(std::span<const Change> changes);
    void finishTakingBack();
    bool isInOneSector(const Change& change) const;
    void keepForGroup(std::span<const Change> changes, UndoLog& group);
    void writeRecords(std::span<const Change> changes);
    void keepTornRecord(const Change& change, size_t begin, size_t end);
    void listChanges(std::span<const Change> changes, bool handsOver);
    void publish(const RecordFile::State& next, std::span<const Change> changes);
    void removeLast(const unsigned char* before);
    uint32_t bytesOnFirstPage(uint32_t record) const;
    std::string marksOf(uint32_t record, const unsigned char* bytes) const;
    bool hasMarks(uint32_t record, const std::vector<unsigned char>& bytes, const std::string& marks) const;
    bool followWithIndex(std::span<const Change> changes);
    void followTemporarily(uint32_t record, const unsigned char* before, const unsigned char* after,
                           const RecordFile::State& next);
    std::unique_ptr<IndexFile> openIndex(const std::string& path);
    bool isComplete(IndexFile& index, const std::vector<TagText>& tags) const;
    bool isUntouched() const { return m_state.version == 0 && m_state.machineStart == 0; }  // by this engine
    void writeIndexAnew(const std::vector<TagText>& tags, const RecordFile::State& state);
    void buildIndex(const std::vector<TagText>& tags);
    void updateTemporary(TemporaryIndex& index);
    void buildTemporary(TemporaryIndex& index);

    RecordFile m_records;
    RecordFile::State m_state;
    RecordCache m_cache{m_records};
    HostFile::Identity m_identity;
    std::unique_ptr<IndexFile> m_index;  // null: there is none, or nobody has asked for it
    std::vector<std::weak_ptr<TemporaryIndex>> m_temporary;
    bool m_exclusive = false;
    bool m_hasAppended = false;  // alone, so that the file's count and the index may be behind
    bool m_lacksIndex = false;   // and gets none while others can open the table
    bool m_still = false;        // nobody else can write now
    bool m_unconfirmed = false;  // something was read since the last look at the version
    std::chrono::steady_clock::time_point m_lastLook, m_nextLookForTheDead;
    std::string m_folder;
    uint32_t m_timesTakenOut = 0, m_lostRecords = 0;
    std::map<uint32_t, uint32_t> m_takenOut;                       // records, and which time that was
    std::set<uint32_t> m_lockedRecords;                            // by tables that are changing them
    std::set<uint32_t> m_groupRecords;                             // by the group of changes, until its end
    std::map<uint32_t, std::vector<unsigned char>> m_lockedBytes;  // of these records, as far as read
    bool m_isInGroup = false, m_isPuttingBack = false;
    uint32_t m_soleVersion = 0;                         // the last one until which hasSoleGroup()
    std::shared_ptr<UndoFile> m_undoFile, m_groupFile;  // kept for the next time
    struct Unwanted {
        uint32_t version;  // of the table while it was changed
        std::vector<Written> formers;
    };
    std::optional<Unwanted> m_unwanted;  // what a failing disk has kept this station from taking back
};

// Holds the header's lock: shared, nobody writes; exclusive, only this station may.
class OpenTable::HeaderLock {
  public:
    enum class Writes { Surely, Perhaps };  // Perhaps: the holder calls expectChanges() before he does
    HeaderLock(OpenTable& table, HostFile::Lock lock, Writes writes = Writes::Surely);
    ~HeaderLock();
    HeaderLock(const HeaderLock&) = delete;
    HeaderLock& operator=(const HeaderLock&) = delete;

  private:
    void release();

    OpenTable& m_table;
    bool m_isMine;
};

template <class Read>
void OpenTable::consistently(Read&& read) {
    constexpr int patience = 5;
    std::unique_ptr<HeaderLock> lock;
    for (int tries = 1;; ++tries) {
        // Among busy writers the reader gets his turn like them.
        if (tries >= patience && !m_still) lock = std::make_unique<HeaderLock>(*this, HostFile::Lock::Shared);
        try {
            read();
            if (isTrue() && !(hasGroupsOfOthers() && hasPutDeadGroupsBack())) return;
        } catch (const BrokenIndex&) {
            if (!m_still && !m_exclusive && refresh()) continue;
            lock.reset();
            if (!m_index || m_still || tries > patience + 1) throw;
            buildIndex(m_index->tagTexts());
        } catch (const TableError&) {
            // Half-written records look like a broken file.
            if (m_still || m_exclusive || !refresh()) throw;
        }
    }
}
