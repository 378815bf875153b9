#include "platform/tables/engine/index_file.h"

#include <algorithm>
#include <cstring>

#include "platform/tables/engine/little_endian.h"
#include "platform/tables/table_error.h"

namespace {

// Header of the file and of every tag; the root page of each tree follows at once.
constexpr uint32_t headerLength = 1024;
constexpr uint32_t directoryRoot = headerLength;
// Between the directory and the tags: for each of the table's last versions its number and the record
// written.
constexpr uint32_t changeList = directoryRoot + indexPageSize, listedChanges = 1024, changeLength = 8;
constexpr uint32_t firstTag = changeList + listedChanges * changeLength;
constexpr uint32_t tagLength = headerLength + indexPageSize;
constexpr KeyShape directoryShape{10, ' '};

constexpr uint32_t ownMark = 0x33584449;  // in bytes that other programs leave 0
enum Option { hasCondition = 8, compact = 32, compound = 64, directory = 128 };

// Of the header's own part. Wrong values there could destroy what is sound.
uint32_t sumOf(const unsigned char* header) {
    uint32_t sum = 1;
    for (int i = 0; i < 36; ++i) sum = sum * 31 + header[i];
    return sum;
}

// Tells a station that has the file open that another one has given it other tags.
uint32_t sumOf(const std::vector<TagText>& tags) {
    uint32_t sum = 1;
    for (const TagText& tag : tags)
        for (const char letter : tag.name + '\n' + tag.key + '\n' + tag.condition + "+-"[tag.descending])
            sum = sum * 31 + uint8_t(letter);
    return sum;
}

std::string upperCase(std::string text) {
    for (char& letter : text)
        if (letter >= 'a' && letter <= 'z') letter = char(letter - 32);
    return text;
}

void writeTexts(unsigned char* header, const TagText& text) {
    store16(header + 502, text.descending);
    store16(header + 506, uint32_t(text.condition.size() + 1));
    store16(header + 510, uint32_t(text.key.size() + 1));
    std::copy(text.key.begin(), text.key.end(), header + 512);
    std::copy(text.condition.begin(), text.condition.end(), header + 512 + text.key.size() + 1);
}

TagText readTexts(const unsigned char* header) {
    const char* pool = reinterpret_cast<const char*>(header) + 512;
    TagText text;
    text.descending = load16(header + 502) != 0;
    text.key.assign(pool, strnlen(pool, 511));
    const size_t begin = text.key.size() + 1;
    if (header[14] & hasCondition) text.condition.assign(pool + begin, strnlen(pool + begin, 512 - begin));
    return text;
}

// An entry with those of its bytes that nearly always decide, as one number.
struct SortedEntry {
    uint64_t beginning;
    const unsigned char* entry;
};

// They are the eight after what all keys have in common. `items` is room for the work.
void sortEntries(std::vector<const unsigned char*>& entries, int length, std::vector<SortedEntry>& items) {
    int common = length;
    for (const unsigned char* entry : entries)
        common = int(std::mismatch(entry, entry + common, entries[0]).first - entry);
    items.resize(entries.size());
    for (size_t i = 0; i < entries.size(); ++i) {
        uint64_t beginning = 0;
        for (int byte = common; byte < common + 8; ++byte)
            beginning = beginning << 8 | (byte < length ? entries[i][byte] : 0);
        items[i] = {beginning, entries[i]};
    }
    std::sort(items.begin(), items.end(), [length](const SortedEntry& a, const SortedEntry& b) {
        return a.beginning != b.beginning ? a.beginning < b.beginning
                                          : std::memcmp(a.entry, b.entry, size_t(length)) < 0;
    });
    for (size_t i = 0; i < entries.size(); ++i) entries[i] = items[i].entry;
}

}  // namespace

bool IndexTag::makeEntry(const unsigned char* record, uint32_t number, unsigned char* entry) const {
    if (condition && !(*condition)(record)) return false;
    key.evaluate(record, entry);
    storeBig32(entry + key.width(), number);
    return true;
}

std::vector<TagText> IndexFile::readTags(const std::string& path) {
    std::vector<TagText> tags;
    IndexPages pages;
    if (!pages.file().open(path, HostFile::Access::Read)) return tags;
    unsigned char header[headerLength];
    try {
        if (pages.file().read(header, sizeof header, 0) != sizeof header) return tags;
        pages.setRoom(noPage, uint32_t(std::min<uint64_t>(pages.file().size(), 0x7FFFFE00)));
        const IndexTree names(pages, load32(header), directoryShape);
        for (auto place = names.first(); place && tags.size() < 100; place = names.next(place)) {
            const unsigned char* entry = names.entry(place);
            std::string name(reinterpret_cast<const char*>(entry), 10);
            name.erase(name.find_last_not_of(' ') + 1);
            if (pages.file().read(header, sizeof header, loadBig32(entry + 10)) != sizeof header) break;
            tags.push_back(readTexts(header));
            tags.back().name = name;
        }
    } catch (const TableError&) {
        // What was read until here has to do.
    }
    return tags;
}

bool IndexFile::open(const std::string& path) {
    m_isJustOpen = true;
    return m_pages.file().open(path, HostFile::Access::ReadWrite) ||
           m_pages.file().open(path, HostFile::Access::Read);
}

void IndexFile::create(const std::string& path) {
    if (!m_pages.file().open(path, HostFile::Access::Ensure))
        throw TableError(
            TableError::NoSpace,
            QStringLiteral("O índice não pode ser criado. Verifique a pasta, o espaço e as permissões."),
            QString::fromStdString(path));
}

std::shared_ptr<IndexTag> IndexFile::makeTag(const TagText& text, uint32_t header) {
    KeyExpression key(text.key, *m_layout);
    if (key.width() > longestKey || text.name.empty() || text.name.size() > 10 ||
        text.key.size() + text.condition.size() > 500)
        throw TableError(TableError::BadExpression,
                         QStringLiteral("O índice %1 tem nome ou chave longa demais: %2")
                             .arg(QString::fromLatin1(text.name), QString::fromLatin1(text.key)));
    std::optional<Condition> condition;
    if (!text.condition.empty()) condition.emplace(text.condition, *m_layout);
    const KeyShape shape{key.width(), key.padByte()};
    return std::make_shared<IndexTag>(IndexTag{text, std::move(key), std::move(condition),
                                               IndexTree(m_pages, header + headerLength, shape), this});
}

std::shared_ptr<IndexTag> IndexFile::tag(const std::string& name) const {
    for (const auto& tag : m_tags)
        if (upperCase(tag->text.name) == upperCase(name)) return tag;
    return nullptr;
}

std::vector<TagText> IndexFile::tagTexts() const {
    std::vector<TagText> texts;
    for (const auto& tag : m_tags) texts.push_back(tag->text);
    return texts;
}

std::vector<TagText> IndexFile::possibleTags(std::vector<TagText> tags) {
    std::erase_if(tags, [this](const TagText& text) {
        try {
            makeTag(text, 0);
            return false;
        } catch (const TableError&) {
            return true;
        }
    });
    return tags;
}

std::vector<TagText> IndexFile::completedBy(const std::vector<TagText>& wanted) {
    std::vector<TagText> tags = tagTexts();
    for (const TagText& text : wanted) {
        if (std::ranges::count(tags, text) || possibleTags({text}).empty()) continue;
        std::erase_if(tags, [&](const TagText& former) { return former.name == text.name; });
        tags.push_back(text);
    }
    return tags;
}

bool IndexFile::readHeader() {
    unsigned char header[64];
    m_pages.forget();
    m_pages.hasReadFile = true;
    if (!std::exchange(m_isJustOpen, false)) m_pages.file().meetOthers();
    constexpr size_t usualTags = 6;  // over the network they come with it
    if (m_pages.file().isRemote()) m_pages.readAhead(0, firstTag + usualTags * tagLength);
    if (!m_pages.readBytes(header, sizeof header, 0)) return false;
    if (load32(header + 24) != ownMark || load32(header) != directoryRoot ||
        load32(header + 36) != sumOf(header))
        return false;
    m_version = load32(header + 8);
    m_deleted = m_writtenDeleted = load32(header + 16);
    m_tagsInFile = load32(header + 20);
    m_records = load32(header + 28);
    m_pages.setRoom(load32(header + 4), load32(header + 32));
    return true;
}

void IndexFile::writeHeader(const RecordFile::State& state) {
    unsigned char header[64]{};
    store32(header, directoryRoot);
    store32(header + 4, m_pages.firstFree());
    store32(header + 8, state.indexVersion);
    store16(header + 12, uint32_t(directoryShape.length));
    header[14] = compact | compound | directory;
    header[15] = 1;
    store32(header + 16, m_deleted);
    store32(header + 20, m_tagsInFile = m_tagsLoaded);
    store32(header + 24, ownMark);
    store32(header + 28, state.records);
    store32(header + 32, m_pages.end());
    store32(header + 36, sumOf(header));
    m_pages.file().write(header, sizeof header, 0);
    m_pages.file().handOver();
    m_pages.confirm();
    m_version = state.indexVersion;
    m_records = state.records;
    m_writtenDeleted = m_deleted;
}

bool IndexFile::isOurs() {
    return readHeader();
}

void IndexFile::loadTags() {
    std::vector<std::shared_ptr<IndexTag>> tags;
    std::vector<TagText> texts;
    const IndexTree names(m_pages, directoryRoot, directoryShape);
    for (auto place = names.first(); place; place = names.next(place)) {
        const unsigned char* entry = names.entry(place);
        const uint32_t offset = loadBig32(entry + directoryShape.length);
        unsigned char header[headerLength];
        if (!m_pages.readBytes(header, sizeof header, offset)) throwCorruptIndex();
        TagText text = readTexts(header);
        text.name.assign(reinterpret_cast<const char*>(entry), 10);
        text.name.erase(text.name.find_last_not_of(' ') + 1);
        tags.push_back(makeTag(text, offset));
        texts.push_back(text);
    }
    // An earlier program may have built the file without a tag that this one is using.
    const auto isKept = [&](const auto& tag) { return std::ranges::count(texts, tag->text) != 0; };
    if (sumOf(texts) != m_tagsInFile || !std::ranges::all_of(m_tags, isKept)) throwCorruptIndex();
    m_tags = std::move(tags);
    m_tagsLoaded = m_tagsInFile;
}

void IndexFile::follow(const RecordFile::State& state) {
    m_pages.keepWithinMemory();
    const auto agrees = [&] { return m_version == state.indexVersion && m_records == state.records; };
    if (agrees() && m_tagsLoaded == m_tagsInFile) return;
    if (!readHeader() || !agrees()) throwCorruptIndex();
    if (m_tagsLoaded != m_tagsInFile) loadTags();
}

void IndexFile::replace(uint32_t record, const unsigned char* before, const unsigned char* after) {
    m_deleted += isDeleted(after) - isDeleted(before);
    for (const auto& tag : m_tags) {
        unsigned char former[longestKey + 4], entry[longestKey + 4];
        const bool was = before && tag->makeEntry(before, record, former);
        const bool is = after && tag->makeEntry(after, record, entry);
        if (was && is && std::memcmp(former, entry, size_t(tag->entryLength())) == 0) continue;
        if (was) tag->tree.erase(former);
        if (is) tag->tree.insert(entry);
    }
}

void IndexFile::discard() {
    m_pages.discard();
    m_deleted = m_writtenDeleted;
}

void IndexFile::eraseUnknown(const std::set<uint32_t>& records) {
    for (const auto& tag : m_tags) {
        const int length = tag->entryLength();
        std::vector<std::vector<unsigned char>> found;
        tag->tree.forEach(tag->tree.first(), [&](const unsigned char* entry) {
            if (records.contains(loadBig32(entry + length - 4))) found.emplace_back(entry, entry + length);
            return true;
        });
        for (const auto& entry : found) tag->tree.erase(entry.data());
    }
}

void IndexFile::listChanges(uint32_t firstVersion, const std::vector<uint32_t>& records) {
    std::vector<unsigned char> changes(records.size() * changeLength);
    for (size_t i = 0; i < records.size(); ++i) {
        store32(changes.data() + i * changeLength, firstVersion + uint32_t(i));
        store32(changes.data() + i * changeLength + 4, records[i]);
    }
    const size_t begin = firstVersion % listedChanges * changeLength,
                 untilEnd = std::min(changes.size(), listedChanges * changeLength - begin);
    try {
        m_pages.file().write(changes.data(), untilEnd, changeList + begin);
        if (untilEnd < changes.size())
            m_pages.file().write(changes.data() + untilEnd, changes.size() - untilEnd, changeList);
    } catch (const TableError&) {
        // Who misses it reads all records.
    }
}

void IndexFile::handOverList() {
    try {
        m_pages.file().handOver();
    } catch (const TableError&) {
        // As above.
    }
}

std::optional<std::set<uint32_t>> IndexFile::changedRecords(uint32_t since, uint32_t until) {
    unsigned char list[listedChanges * changeLength];
    m_pages.file().meetOthers();
    if (until - since > listedChanges || m_pages.file().read(list, sizeof list, changeList) != sizeof list)
        return {};
    std::set<uint32_t> records;
    for (uint32_t version = since; version++ != until;) {
        const unsigned char* change = list + version % listedChanges * changeLength;
        if (load32(change) != version || load32(change + 4) == 0) return {};
        records.insert(load32(change + 4));
    }
    return records;
}

void IndexFile::write(const RecordFile::State& state) {
    m_pages.write();
    writeHeader(state);
}

void IndexFile::build(std::vector<TagText> tags, const ReadRecords& readRecords, uint32_t recordLength,
                      const RecordFile::State& state) {
    // All checks come before the first byte is written. The same tags get the same places, so that the tags
    // that cursors have stay good.
    std::sort(tags.begin(), tags.end(), [](const TagText& a, const TagText& b) { return a.name < b.name; });
    std::vector<std::shared_ptr<IndexTag>> made;
    if (tagTexts() == tags)
        made = m_tags;
    else
        for (const TagText& text : tags)
            made.push_back(makeTag(text, firstTag + uint32_t(made.size()) * tagLength));

    std::vector<std::string> entries(tags.size());
    std::vector<bool> isSorted(tags.size(), true);
    for (size_t i = 0; i < tags.size(); ++i)
        entries[i].reserve(size_t(state.records) * size_t(made[i]->entryLength()));
    RecordPart wanted{0, 1};  // the mark
    for (const auto& tag : made) wanted = wanted.with(tag->part());
    const uint32_t atOnce = std::max(1U, 256 * 1024 / recordLength);
    std::vector<unsigned char> records(size_t(atOnce) * recordLength);
    uint32_t deleted = 0;
    for (uint32_t first = 1; first <= state.records; first += atOnce) {
        const uint32_t count = std::min(atOnce, state.records - first + 1);
        readRecords(records.data(), first, count, wanted);
        for (uint32_t n = 0; n < count; ++n) deleted += isDeleted(records.data() + size_t(n) * recordLength);
        for (size_t i = 0; i < made.size(); ++i) {
            const size_t length = size_t(made[i]->entryLength());
            std::string& all = entries[i];
            for (uint32_t n = 0; n < count; ++n) {
                unsigned char entry[longestKey + 4];
                if (!made[i]->makeEntry(records.data() + size_t(n) * recordLength, first + n, entry))
                    continue;
                if (isSorted[i] && !all.empty() &&
                    std::memcmp(all.data() + all.size() - length, entry, length) > 0)
                    isSorted[i] = false;
                all.append(reinterpret_cast<const char*>(entry), length);
            }
        }
    }

    // The same tags stay readable all the time, for whoever has to go on when this station dies.
    if (!readHeader() || readTags(m_pages.file().path()) != tags) m_pages.file().resize(0);
    m_pages.forget();
    m_pages.setRoom(noPage, firstTag + uint32_t(tags.size()) * tagLength);
    const std::string noChanges(firstTag - changeList, '\0');
    m_pages.file().write(noChanges.data(), noChanges.size(), changeList);
    std::string names;
    for (const auto& tag : made) {
        const uint32_t offset = firstTag + uint32_t(&tag - made.data()) * tagLength;
        unsigned char header[headerLength]{};
        store32(header, offset + headerLength);
        store32(header + 4, noPage);
        store16(header + 12, uint32_t(tag->key.width()));
        header[14] = uint8_t(compact | compound | (tag->condition ? hasCondition : 0));
        header[15] = 1;
        writeTexts(header, tag->text);
        m_pages.file().write(header, sizeof header, offset);
        std::string name = tag->text.name;
        name.resize(10, ' ');
        unsigned char number[4];
        storeBig32(number, offset);
        names += name.append(reinterpret_cast<const char*>(number), 4);
    }
    // Used for all tags: what comes new from the system costs more than the sorting.
    std::vector<const unsigned char*> order;
    std::vector<SortedEntry> items;
    const auto buildTree = [&](IndexTree tree, const std::string& all, size_t length, bool sorted,
                               uint32_t highest) {
        order.resize(all.size() / length);
        for (size_t i = 0; i < order.size(); ++i)
            order[i] = reinterpret_cast<const unsigned char*>(all.data()) + i * length;
        if (!sorted) sortEntries(order, int(length), items);
        tree.build(order, highest);
    };
    buildTree(IndexTree(m_pages, directoryRoot, directoryShape), names, 14, false, m_pages.end());
    for (size_t i = 0; i < made.size(); ++i)
        buildTree(made[i]->tree, entries[i], size_t(made[i]->entryLength()), isSorted[i], state.records);

    m_pages.file().resize(m_pages.end());
    unsigned char rest[headerLength]{};
    writeTexts(rest, {});
    m_pages.file().write(rest + 64, headerLength - 64, 64);
    // Nothing in such a table says that its index may not have reached the disk.
    if (state.machineStart == 0) m_pages.file().sync();
    m_tags = std::move(made);
    m_tagsLoaded = sumOf(tags);
    m_deleted = deleted;
    writeHeader(state);
}
