// A place in an open table as the engine sees it: record numbers and bytes.
#pragma once

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/tables/engine/record_sieve.h"

class RecordCursor {
  public:
    explicit RecordCursor(OpenTable& table) : m_table(&table) {}

    OpenTable& table() const { return *m_table; }

    // The order; null: that of the records in the file. Keeps the current record.
    void setTag(std::shared_ptr<IndexTag> tag);
    const IndexTag* tag() const { return m_tag.get(); }
    // Only records that meet the condition are seen; nothing: all.
    void setFilter(std::optional<Condition> filter);

    // All return whether they have found a record, and keep their place when not; only next() is then at the
    // end.
    bool first();
    void goToFirst();  // or to the end; on a file server only when somebody asks for the record
    bool last();
    bool next();
    bool prior();
    bool goTo(uint32_t record);
    bool find(const Condition& wanted);       // the first one that also meets this, by any tag
    bool seek(const std::string& beginning);  // the first one whose key begins so
    // The same; without one, the first that another station has deleted in a group that may be put back.
    bool seekTaken(const std::string& beginning);
    // The same record, and its lock, without having read it before. False: use seek(), which tells more.
    bool seekAndLock(const std::string& beginning);
    // Those whose keys begin so, for whoever locks them next, and makes sure of them then; the cursor stays.
    std::vector<uint32_t> likelyRecordsOf(const std::vector<std::string>& beginnings);
    void readAhead(const std::vector<std::string>& beginnings);  // so that look-ups find them in memory
    // The first one whose key is not before, or with `isWhole` begins so.
    bool seekFrom(const std::string& beginning, bool isWhole = false);
    void goToEnd() { m_at = {}; }

    uint32_t record() { return here().record; }  // 0 at the end

    uint32_t
    count();  // of the records that are seen; walks by them unless nothing has changed since the last time

    // From the tag alone: how many entries each class of keys has, and the records of the wanted keys.
    std::map<int, uint32_t> countKeys(const std::function<int(std::string_view key)>& classOf);
    std::vector<uint32_t> recordsOfKeys(const std::function<bool(std::string_view key)>& isWanted);

    // How far along the order, 0 to 1.
    double position();
    bool goToPosition(double position);

    // The current record as it is in the file now; null at the end.
    const unsigned char* bytes() { return bytes(whole()); }
    const unsigned char* bytes(RecordPart wanted);  // the others may be those of any record
    // As it was when this was first asked for it.
    const unsigned char* bytesOnce() {
        // This program's own changes count at once: they give the table another version.
        const bool isKnown = m_seen && m_seen == m_at.record && m_seenVersion == m_table->state().version;
        return isKnown ? m_seenBytes : bytesOfNow();
    }
    // The whole record from the file; null when it has been taken out, or has lost the key it was sought by.
    const unsigned char* rereadIfSame();

  private:
    enum Direction { Nowhere, Forward, Backward };

    // A record's place in the order. Its entry in the tag is what counts: the place in the tree is only good
    // for one generation of the tree.
    struct Entry {
        Entry() = default;
        Entry(const Entry& other) { *this = other; }
        Entry& operator=(const Entry& other) {
            assign(other.bytes.data(), other.length);
            return *this;
        }
        void assign(const unsigned char* from, int size) {
            length = size;
            std::copy_n(from, size, bytes.begin());
        }
        unsigned char* data() { return bytes.data(); }
        const unsigned char* data() const { return bytes.data(); }

        int length = 0;  // of most it is a small part that is copied with every step
        std::array<unsigned char, longestKey + 4> bytes;
    };
    struct At {
        At(uint32_t number = 0) : record(number) {}
        uint32_t record;
        bool isFirst = false;  // and still to be looked for
        bool hasEntry = false;
        uint32_t sought = 0;    // bytes of the entry that a seek has asked for
        uint32_t takenOut = 0;  // how often the table had taken records out when the cursor came here
        uint32_t generation = 0;
        IndexTree::Place place;
        Entry entry;
    };

    const unsigned char* bytesOfNow();
    At likelyAt(const std::string& beginning);
    bool seekLocked(const std::string& wholeKey);
    At& here();
    std::optional<uint32_t> countFromIndex();
    bool findAlong(std::shared_ptr<IndexTag> shortCut);
    void standOn(const At& at, size_t sought = 0);
    bool settle(At at, Direction direction, const std::string& beginning = {});
    bool isSifting();
    void step(At& at, Direction direction);
    IndexTree::Place neighbourOf(At& at, bool back);
    IndexTree::Place withinRange(IndexTree::Place place, bool back);
    const KeyRange& range();
    At atPlace(IndexTree::Place place);
    void makeEntry(At& at);
    bool isBackward(Direction direction) const {
        return (direction == Backward) != (m_tag && m_tag->text.descending);
    }
    const unsigned char* load(const At& at, RecordPart wanted, Direction walk = Nowhere);
    const unsigned char* loadMapped(uint32_t record, RecordPart wanted);
    void read(const At& at, Direction walk);
    void addNextNumbers(const At& at, Direction walk, size_t wanted);
    uint32_t length() const { return m_table->records().recordLength(); }
    RecordPart whole() const { return {0, int(length())}; }
    bool isSeen(const At& at, Direction walk = Nowhere);

    OpenTable* m_table;
    std::shared_ptr<IndexTag> m_tag;
    std::optional<Condition> m_filter;
    RecordSieve m_sieve;
    const Condition* m_wanted = nullptr;
    KeyRange m_range;                     // of the keys that the conditions leave to look at
    std::shared_ptr<IndexTag> m_rangeOf;  // null: not yet worked out
    At m_at;
    uint32_t m_seen = 0, m_seenVersion = 0;  // what bytesOnce() has given since the cursor came to the record
    const unsigned char* m_seenBytes = nullptr;

    struct Count {
        uint32_t records = 0, version = 0;
        bool withDeleted = false;
    };
    std::optional<Count> m_count;

    // Records read last, in the order in which a walk comes by them; the more, the longer it goes on.
    std::vector<unsigned char> m_read;
    std::vector<uint32_t> m_readNumbers;
    size_t m_readPlace = 0;
    uint32_t m_readVersion = 0;

    // Of the record that was last read without a call of the system, what was wanted.
    std::vector<unsigned char> m_mapped;
    RecordPart m_mappedPart;
    uint32_t m_mappedRecord = 0, m_mappedVersion = 0;
};
