#include "platform/tables/table.h"

#include "platform/files/ansi_text.h"
#include "platform/files/stored_path.h"
#include "platform/tables/engine/closed_tables.h"
#include "platform/tables/engine/cursor_state.h"
#include "platform/tables/table_files.h"

namespace {

int deletedRecordsVisible = 0;

using Edit = CursorState::Edit;

TagText textOf(const Tag& tag) {
    return {tag.name.toUpper().toStdString(), files::toAnsiString(tag.key),
            files::toAnsiString(tag.condition), tag.descending};
}

}  // namespace

struct Table::File {
    QString folder = QStringLiteral("."), name;
    int refusal = 0;
};

Table::Table() : m_file(std::make_unique<File>()) {}

Table::Table(const QString& storedPath) : Table() {
    setFile(storedPath);
}

Table::~Table() {
    close();
}

void Table::setFile(const QString& storedPath) {
    const qsizetype end = std::max(storedPath.lastIndexOf(u'\\'), storedPath.lastIndexOf(u'/')) + 1;
    setFolder(storedPath.left(end));
    setFileName(storedPath.mid(end));
}

void Table::setFolder(const QString& folder) {
    close();
    m_file->folder = folder.isEmpty() ? QStringLiteral(".") : folder;
    if (folder.size() > 1 && !folder.endsWith(u'\\') && !folder.endsWith(u'/')) m_file->folder += u'\\';
}

void Table::setFileName(const QString& name) {
    close();
    m_file->name = name;
}

QString Table::folder() const {
    return m_file->folder;
}
QString Table::fileName() const {
    return m_file->name;
}
QString Table::path() const {
    return m_file->folder == u"." ? m_file->name : m_file->folder + m_file->name;
}

TableKind Table::kind() const {
    return m_file->name.endsWith(QStringLiteral(".ADT"), Qt::CaseInsensitive) ? TableKind::Adt
                                                                              : TableKind::Dbf;
}

QString Table::indexPath() const {
    return files::hostPath(::indexPath(path()));
}

// Opens the index and takes the order of the tag with the table's name.
void Table::openIndex(IndexUse use) {
    OpenTable& table = *d->session->table;
    const Structure* expected = Structure::expected(fileName());
    // Most of these have never had one, and looking for it takes many calls over the network.
    if (expected && expected->tags.isEmpty() && !table.records().isIndexed()) return;
    std::vector<TagText> tags;
    if (expected)
        for (const Tag& tag : expected->tags) tags.push_back(textOf(tag));
    const auto useAnyIndex = [&] {
        return table.useReadyIndex(files::likelyHostPath(::indexPath(path())).toStdString(), tags) ||
               table.useIndex(table.hasLookedForIndex() ? std::string() : indexPath().toStdString(), tags);
    };
    if (use == IndexUse::Ignore) {
        try {
            useAnyIndex();
        } catch (const TableError&) {
            // What is written without the index makes it out of date, and its next user builds it anew.
        }
        return;
    }
    if (useAnyIndex()) {
        const QString name = fileName().section(u'.', 0, 0);
        if (table.index()->tag(name.toStdString())) setTag(name);
    } else if (!tags.empty() || table.records().isIndexed()) {
        throw TableError(TableError::NoIndexFile, QStringLiteral("O arquivo de índice da tabela não existe."),
                         path());
    }
}

bool Table::open(OpenMode mode, IndexUse use) {
    close();
    OpenTable::Refusal refusal = OpenTable::Refusal::None;
    std::shared_ptr<OpenTable> opened;
    const std::string likely = files::likelyHostPath(path()).toStdString();
    if (mode == OpenMode::Shared) opened = OpenTable::known(likely);
    if (!opened) opened = OpenTable::open(likely, mode == OpenMode::Exclusive, refusal);
    if (refusal == OpenTable::Refusal::Missing)  // or it has its name in other letters
        opened = OpenTable::open(files::hostPath(path()).toStdString(), mode == OpenMode::Exclusive, refusal);
    if (refusal == OpenTable::Refusal::Missing)
        throw TableError(TableError::NoSuchTable, QStringLiteral("O arquivo da tabela não existe."), path());
    m_file->refusal = refusal == OpenTable::Refusal::InUse        ? TableError::InUse
                      : refusal == OpenTable::Refusal::Unreadable ? TableError::InUseOrMissing
                                                                  : 0;
    if (!opened) return false;
    d->begin(std::make_shared<TableSession>(std::move(opened)));
    if (d->session->table->records().hasMemo())
        d->session->values.useMemos(files::hostPath(memoPath(path())).toStdString());
    try {
        openIndex(use);
        d->cursor->goToFirst();
    } catch (...) {
        close();
        throw;
    }
    return true;
}

int Table::refusal() const {
    return m_file->refusal;
}

void Table::close() {
    if (!isOpen()) return;
    cancel();
    d->cursor.reset();
    closeSoon(std::exchange(d->session->table, nullptr));
    d->end();
}

bool Table::isOpen() const {
    return d->isOpen();
}
bool Table::isExclusive() const {
    return d->isOpen() && d->session->table->isExclusive();
}

quint32 Table::takeLostRecords() {
    const quint32 lost = d->isOpen() ? d->session->table->takeLostRecords() : 0;
    return lost > 5 ? lost : 0;
}

bool Table::edit() {
    return beginEdit(showsDeleted());
}

bool Table::beginEdit(bool evenDeleted) {
    if (d->edit != Edit::None) return true;
    const quint32 record = recordNumber();
    if (!record)
        throw TableError(TableError::NoCurrentRecord, QStringLiteral("Não há registro para alterar."),
                         path());
    OpenTable& table = *d->session->table;
    m_file->refusal = TableError::InUse;
    if (!table.lockRecord(record)) return false;
    auto unlock = qScopeGuard([&] { table.unlockRecord(record); });
    m_file->refusal = TableError::NoCurrentRecord;
    const unsigned char* bytes = d->cursor->rereadIfSame();
    if (!bytes || (!evenDeleted && table.records().isDeleted(bytes))) return false;
    unlock.dismiss();
    d->editLocked(bytes);
    return true;
}

bool Table::seekAndEdit(const QVariantList& values) {
    if (!d->isReadyToMove()) return false;
    const auto key = d->keyOf(values);
    if (!key || !d->cursor->seekAndLock(*key)) return false;
    d->moved(true);
    d->editLocked(d->cursor->bytes());
    return true;
}

void Table::lockAhead(const QList<QVariantList>& keys) {
    if (isOpen() && d->isRemote())
        d->session->table->lockForGroup(d->cursor->likelyRecordsOf(d->keysOf(keys)));
}

void Table::append() {
    if (!d->isReadyToMove())
        throw TableError(TableError::NoSuchTable, QStringLiteral("A tabela não está aberta."), path());
    d->edited.resize(d->session->table->records().recordLength());
    d->session->table->records().clearRecord(d->edited.data());
    d->beginEdit(Edit::Append);
}

bool Table::isEditing() const {
    return d->edit != Edit::None;
}
bool Table::isAppending() const {
    return d->edit == Edit::Append;
}

// The place of the column in the record that is being changed.
int Table::placeToSet(const ColumnRef& column) const {
    const int place = d->place(column);
    if (d->edit == Edit::None)
        throw TableError(TableError::NotEditing, QStringLiteral("O registro não está em alteração."), path(),
                         columns()[place].name);
    d->modified = true;
    return place;
}

void Table::set(const ColumnRef& column, const QString& value) {
    const int place = placeToSet(column);
    d->session->values.setText(d->edited.data(), place, value);
}

void Table::set(const ColumnRef& column, double value) {
    const int place = placeToSet(column);
    d->session->values.setNumber(d->edited.data(), place, value);
}

void Table::set(const ColumnRef& column, bool value) {
    const int place = placeToSet(column);
    d->session->values.setLogical(d->edited.data(), place, value);
}

void Table::set(const ColumnRef& column, const QDate& value) {
    set(column, value.startOfDay(Qt::UTC));  // local time would cost a look at the zone's file
}

void Table::set(const ColumnRef& column, const QDateTime& value) {
    const int place = placeToSet(column);
    d->session->values.setDateTime(d->edited.data(), place, value);
}

void Table::set(const ColumnRef& column, const QVariant& value) {
    switch (value.typeId()) {
        case QMetaType::UnknownType:
            return clear(column);
        case QMetaType::Bool:
            return set(column, value.toBool());
        case QMetaType::QDate:
            return set(column, value.toDate());
        case QMetaType::QDateTime:
            return set(column, value.toDateTime());
        case QMetaType::Int:
        case QMetaType::UInt:
        case QMetaType::LongLong:
        case QMetaType::ULongLong:
        case QMetaType::Double:
            return set(column, value.toDouble());
        default:
            return set(column, value.toString());
    }
}

void Table::clear(const ColumnRef& column) {
    const int place = placeToSet(column);
    d->session->values.clear(d->edited.data(), place);
}

void Table::post() {
    d->post();
}
void Table::cancel() {
    d->cancel();
}

bool Table::remove() {
    return markDeleted(true);
}
bool Table::recall() {
    return markDeleted(false);
}

bool Table::markDeleted(bool deleted) {
    // What has been changed in the record does not count; a lock that is only held stays.
    if (isAppending() || d->modified) cancel();
    if (!beginEdit(true)) return false;
    d->session->table->records().setDeleted(d->edited.data(), deleted);
    post();
    if (deleted && kind() == TableKind::Adt && !showsDeleted()) next();
    return true;
}

// The open table, which nobody else may have open.
OpenTable& Table::requireExclusive() {
    if (!isExclusive())
        throw TableError(TableError::InUse,
                         QStringLiteral("A tabela precisa estar aberta em modo exclusivo."), path());
    cancel();
    if (d->session->table->isInGroup())
        throw TableError(TableError::InUse,
                         QStringLiteral("A tabela tem alterações que ainda não são definitivas."), path());
    return *d->session->table;
}

void Table::pack() {
    requireExclusive().pack();
    first();
}

void Table::zap() {
    requireExclusive().zap();
    first();
}

void Table::reindex() {
    if (requireExclusive().index()) setTags(structure().tags);
}

void Table::createTag(const Tag& tag) {
    QList<Tag> tags = structure().tags;
    tags.removeIf([&](const Tag& other) { return other.name.compare(tag.name, Qt::CaseInsensitive) == 0; });
    setTags(tags << tag);
}

void Table::setTags(const QList<Tag>& tags) {
    OpenTable& table = requireExclusive();
    const QString order = tag();
    setTag({});  // a tag ends with its index
    std::vector<TagText> texts;
    for (const Tag& tag : tags) texts.push_back(textOf(tag));
    table.setTags(indexPath().toStdString(), texts);
    if (table.index() && table.index()->tag(order.toStdString())) setTag(order);
}

void Table::addTemporaryTag(const Tag& tag) {
    if (!d->isOpen())
        throw TableError(TableError::NoSuchTable, QStringLiteral("A tabela não está aberta."), path());
    removeTemporaryTag(tag.name);
    d->session->temporaryTags.push_back(d->session->table->makeTemporaryTag(textOf(tag)));
}

void Table::removeTemporaryTag(const QString& name) {
    if (!d->isOpen()) return;
    std::erase_if(d->session->temporaryTags, [&](const std::shared_ptr<IndexTag>& tag) {
        const bool isIt = name.compare(QString::fromStdString(tag->text.name), Qt::CaseInsensitive) == 0;
        if (isIt && d->cursor->tag() == tag.get()) d->cursor->setTag(nullptr);
        return isIt;
    });
}

QList<Tag> Table::tags() const {
    QList<Tag> tags;
    if (!d->isOpen()) return tags;
    const auto add = [&](const std::shared_ptr<IndexTag>& tag) {
        const TagText& text = tag->text;
        tags.append({QString::fromStdString(text.name), files::fromAnsi(text.key),
                     files::fromAnsi(text.condition), text.descending});
    };
    if (const IndexFile* index = d->session->table->index())
        for (const auto& tag : index->tags()) add(tag);
    for (const auto& tag : d->session->temporaryTags) add(tag);
    return tags;
}

Structure Table::structure() const {
    Structure structure{fileName().section(u'.', 0, 0), kind(), {}, columns(), {}};
    if (d->isOpen() && d->session->table->index())
        structure.tags = tags().first(qsizetype(d->session->table->index()->tags().size()));
    return structure;
}

bool Table::showsDeleted() {
    return deletedRecordsVisible > 0;
}

Position::Position(Table& table)
    : m_table(table), m_record(table.recordNumber()), m_tag(table.tag()), m_filter(table.filter()) {}

Position::~Position() {
    if (!m_table.isOpen()) return;
    try {
        m_table.setTag(m_tag);
        m_table.setFilter(m_filter);
        if (!m_record || !m_table.goTo(m_record)) CursorState::of(m_table).cursor->goToEnd();
    } catch (const TableError&) {
        // The place is gone with the table that had it.
    }
}

DeletedRecordsVisible::DeletedRecordsVisible() {
    ++deletedRecordsVisible;
}
DeletedRecordsVisible::~DeletedRecordsVisible() {
    --deletedRecordsVisible;
}
