#include <QScopeGuard>
#include <algorithm>
#include <filesystem>

#include "platform/tables/engine/open_table.h"
#include "platform/tables/table_error.h"

namespace {

// The name under which a table or an index grows that will take the place of this one.
std::string unfinished(std::string path) {
    return path.insert(path.rfind('/') + 1, 1, '~');
}

}  // namespace

bool OpenTable::isComplete(IndexFile& index, const std::vector<TagText>& tags) const {
    return m_records.isReadOnly() || index.completedBy(tags) == index.tagTexts();
}

bool OpenTable::useReadyIndex(const std::string& path, const std::vector<TagText>& tags) {
    if (hasLookedForIndex()) return m_index != nullptr;
    auto index = openIndex(path);
    if (!index || !isComplete(*index, tags)) return false;
    m_index = std::move(index);
    return true;
}

bool OpenTable::useIndex(const std::string& path, const std::vector<TagText>& tags) {
    if (hasLookedForIndex()) return m_index != nullptr;
    if (useReadyIndex(path, tags)) return true;
    HeaderLock lock(*this, HostFile::Lock::Exclusive, HeaderLock::Writes::Perhaps);
    auto index = openIndex(path);
    if (!index) {
        // A new structure came with a new index, and its maker died before he could put that in its place. On
        // a file server it has become out of date by that, but still tells the tags.
        const std::string waiting = unfinished(path);
        HostFile outOfDate;
        if ((index = openIndex(waiting)))
            index->file().replace(path);
        else if (!std::filesystem::exists(unfinished(this->path())) &&
                 outOfDate.open(waiting, HostFile::Access::ReadWrite))
            outOfDate.replace(path);
    }
    if (!index) {
        index = std::make_unique<IndexFile>(m_records.layout());
        if (!index->open(path)) {
            m_lacksIndex = !m_exclusive;
            return false;
        }
        m_index = std::move(index);
        const auto wanted = tags.empty() ? m_index->possibleTags(IndexFile::readTags(path)) : tags;
        // Another program's table stays as it is until somebody changes it. No station can be reading that
        // program's index, so that none has to be told.
        if (isUntouched() && !m_index->isOurs()) {
            writeIndexAnew(wanted, m_state);
        } else {
            expectChanges();
            buildIndex(wanted);
        }
        return true;
    }
    m_index = std::move(index);
    if (!isComplete(*m_index, tags)) {
        expectChanges();
        buildIndex(m_index->completedBy(tags));
    }
    return true;
}

// Null when there is no index file that agrees with the records.
std::unique_ptr<IndexFile> OpenTable::openIndex(const std::string& path) {
    auto index = std::make_unique<IndexFile>(m_records.layout());
    bool isGood = index->open(path);
    try {
        if (isGood)
            consistently([&] {
                // The header of an untouched table does not tell it from another one put in its place.
                isGood = index->isOurs() && !(isUntouched() && index->file().isOlderThan(m_records.file()));
                if (!isGood) return;
                index->loadTags();
                index->follow(m_state);
            });
    } catch (const TableError&) {
        isGood = false;
    }
    return isGood ? std::move(index) : nullptr;
}

void OpenTable::writeIndexAnew(const std::vector<TagText>& tags, const RecordFile::State& state) {
    const auto read = [&](unsigned char* to, uint32_t first, uint32_t count, RecordPart wanted) {
        m_records.readRecords(to, first, count, wanted);
    };
    m_index->build(tags, read, m_records.recordLength(), state);
}

void OpenTable::buildIndex(const std::vector<TagText>& tags) {
    const uint32_t broken = m_state.indexVersion;
    HeaderLock lock(*this, HostFile::Lock::Exclusive);
    try {
        // Another station may have done it meanwhile.
        if (m_state.indexVersion != broken && m_index->isOurs()) {
            m_index->loadTags();
            m_index->follow(m_state);
            return;
        }
    } catch (const TableError&) {
    }
    RecordFile::State next = m_state;
    next.changing = true;
    m_records.writeState(next);
    next.changing = false;
    next.version++;
    next.indexVersion++;
    try {
        writeIndexAnew(tags, next);
    } catch (...) {
        m_records.writeState(m_state = next);
        throw;
    }
    m_records.writeState(m_state = next);
}

std::shared_ptr<IndexTag> OpenTable::makeTemporaryTag(const TagText& text) {
    auto index = std::make_shared<TemporaryIndex>(m_records.layout());
    index->file.openInMemory();
    index->text = text;
    consistently([&] { buildTemporary(*index); });
    std::erase_if(m_temporary, [](const auto& other) { return other.expired(); });
    m_temporary.push_back(index);
    return {index, index->file.tags().front().get()};
}

// Other stations have written. The records change their places where it is known which ones they are.
void OpenTable::updateTemporary(TemporaryIndex& index) {
    std::optional<std::set<uint32_t>> changed;
    if (index.version + 1 == m_state.version && m_state.lastRecord)
        changed = std::set{m_state.lastRecord};
    else if (m_index)
        changed = m_index->changedRecords(index.version, m_state.version);
    if (!changed) return buildTemporary(index);
    auto failed = qScopeGuard([&] { index.file.discard(); });
    index.file.eraseUnknown(*changed);
    std::vector<unsigned char> now(m_records.recordLength());
    for (const uint32_t record : *changed) {
        if (record > m_state.records) break;
        readRecords(now.data(), record, 1);
        index.file.replace(record, nullptr, now.data());
    }
    failed.dismiss();
    index.file.write(m_state);
    index.version = m_state.version;
}

void OpenTable::buildTemporary(TemporaryIndex& index) {
    const auto read = [&](unsigned char* to, uint32_t first, uint32_t count, RecordPart) {
        readRecords(to, first, count);
    };
    index.file.build({index.text}, read, m_records.recordLength(), m_state);
    index.version = m_state.version;
}

void OpenTable::updateIndex() {
    if (m_hasAppended && m_index->lacksOnlyNewRecords(m_state)) takeUpNewRecords();
    m_index->follow(m_state);
}

// Where they are many, the index is left out of date, and built anew.
void OpenTable::takeUpNewRecords() {
    const uint32_t known = m_index->records(), few = std::max(100U, known / 10);
    if (m_state.records - known > few) return;
    std::vector<unsigned char> bytes(m_records.recordLength());
    try {
        for (uint32_t record = known + 1; record <= m_state.records; ++record) {
            m_records.readRecords(bytes.data(), record, 1);
            m_index->replace(record, nullptr, bytes.data());
        }
        m_index->write(m_state);
    } catch (const TableError&) {
        m_index->discard();
        m_state.indexVersion += 2;
    }
}

void OpenTable::prepare(std::shared_ptr<IndexTag>& tag) {
    if (m_index && tag->file == m_index.get()) {
        updateIndex();
        const auto& tags = m_index->tags();
        if (std::find(tags.begin(), tags.end(), tag) != tags.end()) return;
        // The index has got other tags.
        if (auto sameName = m_index->tag(tag->text.name)) {
            tag = sameName;
            return;
        }
    }
    for (const auto& known : m_temporary) {
        const auto index = known.lock();
        if (!index || &index->file != tag->file) continue;
        if (index->version != m_state.version) updateTemporary(*index);
        return;
    }
    throw TableError(
        TableError::NoSuchTag,
        QStringLiteral("O índice %1 não existe mais.").arg(QString::fromStdString(tag->text.name)),
        QString::fromStdString(m_records.file().path()));
}

void OpenTable::setTags(const std::string& indexPath, const std::vector<TagText>& tags) {
    if (tags.empty()) {
        m_index.reset();
        std::filesystem::remove(indexPath);
        m_records.markIndexed(false);
        return;
    }
    std::unique_ptr<IndexFile> former = std::move(m_index);
    m_index = std::make_unique<IndexFile>(m_records.layout());
    try {
        m_index->create(indexPath);
        buildIndex(tags);
    } catch (...) {
        m_index = std::move(former);
        if (!m_index) std::filesystem::remove(indexPath);
        throw;
    }
    m_records.markIndexed(true);
}

// Prepares the records' new places in the index. Without the index, or with a broken one, it fails, and the
// next user of the index has to see that it has missed something.
bool OpenTable::followWithIndex(std::span<const Change> changes) {
    if (!m_index) return false;
    try {
        updateIndex();
        for (const auto& [record, before, after] : changes) m_index->replace(record, before, after);
        return true;
    } catch (const TableError&) {
        m_index->discard();
        return false;
    }
}

void OpenTable::followTemporarily(uint32_t record, const unsigned char* before, const unsigned char* after,
                                  const RecordFile::State& next) {
    for (const auto& known : m_temporary) {
        const auto index = known.lock();
        if (!index || index->version != m_state.version) continue;
        try {
            index->file.replace(record, before, after);
            index->file.write(next);
            index->version = next.version;
        } catch (const TableError&) {
            // Built anew when it is used next.
        }
    }
}
