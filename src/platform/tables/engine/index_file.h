// The index file of a table: its tags, each an order of the records.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/tables/engine/expressions.h"
#include "platform/tables/engine/index_tree.h"
#include "platform/tables/engine/record_file.h"

class IndexFile;

struct TagText {
    std::string name, key, condition;
    bool descending = false;
    bool operator==(const TagText&) const = default;
};

struct IndexTag {
    TagText text;
    KeyExpression key;
    std::optional<Condition> condition;
    IndexTree tree;
    IndexFile* file;

    // The record's entry in the tree; false when its condition leaves the record out.
    bool makeEntry(const unsigned char* record, uint32_t number, unsigned char* entry) const;
    int entryLength() const { return key.width() + 4; }
    RecordPart part() const { return condition ? key.part().with(condition->part()) : key.part(); }
};

// The file knows the change of the records that it agrees with. One that another program has written, or that
// has missed a change, is out of date and has to be built anew.
class IndexFile {
  public:
    // The tags of any program's index file, as far as they can be read.
    static std::vector<TagText> readTags(const std::string& path);

    explicit IndexFile(const RecordLayout& layout) : m_layout(&layout) {}
    IndexFile(const IndexFile&) = delete;
    IndexFile& operator=(const IndexFile&) = delete;

    bool open(const std::string& path);  // false when there is none
    void create(const std::string& path);
    bool isOurs();  // written by this engine, so that its tags can be used
    void loadTags();
    void openInMemory() { m_pages.file().openInMemory(); }
    HostFile& file() { return m_pages.file(); }

    const std::vector<std::shared_ptr<IndexTag>>& tags() const { return m_tags; }
    std::vector<TagText> tagTexts() const;
    // Those whose columns the table has.
    std::vector<TagText> possibleTags(std::vector<TagText> tags);
    // Its own tags with those possible ones that it lacks, or has in another form.
    std::vector<TagText> completedBy(const std::vector<TagText>& wanted);
    std::shared_ptr<IndexTag> tag(const std::string& name) const;  // without regard to case; or null

    // Writes everything anew. `readRecords` reads `count` records from `first` on, at least this part.
    using ReadRecords =
        std::function<void(unsigned char* to, uint32_t first, uint32_t count, RecordPart wanted)>;
    void build(std::vector<TagText> tags, const ReadRecords& readRecords, uint32_t recordLength,
               const RecordFile::State& state);

    // To be called before the trees are used: throws BrokenIndex when the file does not agree with the
    // records. Takes up the tags that another station has added.
    void follow(const RecordFile::State& state);
    uint32_t records() const { return m_records; }  // of the table, when it agreed
    bool lacksOnlyNewRecords(const RecordFile::State& state) const {
        return m_version == state.indexVersion && m_records < state.records;
    }
    uint32_t deletedRecords() const { return m_deleted; }  // of the table
    uint32_t generation() const { return m_pages.generation(); }
    // Whether the file was read since the last call.
    bool hasRead() { return std::exchange(m_pages.hasReadFile, false); }

    // Puts a changed record in its new places. Null: there was none, or there is none any more.
    void replace(uint32_t record, const unsigned char* before, const unsigned char* after);
    // Takes out records of whose places nothing is known; walks through the whole trees.
    void eraseUnknown(const std::set<uint32_t>& records);
    // The file also lists the records of the table's last changes, for the temporary tags of other stations.
    // Nothing: not all of the versions after `since` are listed.
    void listChanges(uint32_t firstVersion, const std::vector<uint32_t>& records);
    void handOverList();
    std::optional<std::set<uint32_t>> changedRecords(uint32_t since, uint32_t until);
    bool isChanged() const { return m_pages.isChanged() || m_deleted != m_writtenDeleted; }
    void write(const RecordFile::State& state);  // the state that it agrees with from now on
    void discard();
    bool isTorn() const { return m_pages.isTorn(); }  // a write has failed halfway

  private:
    bool isDeleted(const unsigned char* record) const {
        return record && (*record == deletionMark(m_layout->kind) || *record == 0);
    }
    bool readHeader();
    void writeHeader(const RecordFile::State& state);
    std::shared_ptr<IndexTag> makeTag(const TagText& text, uint32_t header);

    const RecordLayout* m_layout;
    IndexPages m_pages;
    std::vector<std::shared_ptr<IndexTag>> m_tags;
    uint32_t m_version = 0, m_records = 0;
    uint32_t m_deleted = 0, m_writtenDeleted = 0;
    bool m_isJustOpen = false;                    // what others have written is seen without more ado
    uint32_t m_tagsLoaded = 0, m_tagsInFile = 0;  // check sums of their texts
};
