#include "platform/tables/table_files.h"

#include "platform/files/ansi_text.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "platform/tables/change_group.h"
#include "platform/tables/engine/column_values.h"
#include "platform/tables/engine/cursor_state.h"
#include "platform/tables/engine/memo_file.h"
#include "platform/tables/engine/open_table.h"
#include "platform/tables/table.h"
#include "platform/tables/table_sync.h"

namespace {

bool isAdtPath(const QString& path) {
    return path.endsWith(QStringLiteral(".ADT"), Qt::CaseInsensitive);
}

QString withExtension(const QString& path, const QString& extension) {
    qsizetype dot = path.lastIndexOf('.');
    return (dot > path.lastIndexOf('\\') ? path.left(dot) : path) + extension;
}

std::string hostPath(const QString& path) {
    return files::hostPath(path).toStdString();
}

CharacterSet charactersOf(const QString& path) {
    RecordFile file;
    if (!file.open(hostPath(path)))
        throw TableError(TableError::InUseOrMissing,
                         QStringLiteral("A tabela %1 não pode ser lida").arg(path), path);
    return file.layout().characters;
}

// Fills the index of a table that nobody else knows of yet. The table stays held as long as the result lives.
std::shared_ptr<OpenTable> createTags(const QString& path, const QList<Tag>& tags) {
    OpenTable::Refusal refusal;
    auto table = OpenTable::open(hostPath(path), true, refusal);
    if (!table)
        throw TableError(TableError::InUse, QStringLiteral("A tabela %1 está em uso").arg(path), path);
    std::vector<TagText> texts;
    for (const Tag& tag : tags)
        texts.push_back({tag.name.toUpper().toStdString(), files::toAnsiString(tag.key),
                         files::toAnsiString(tag.condition), tag.descending});
    table->setTags(hostPath(indexPath(path)), texts);
    return table;
}

// The tags for a table of that path: the ones with the table's name, or beginning with it, get the new one's.
QList<Tag> tagsFor(const QString& path, const Structure& structure) {
    QString name = path.mid(path.lastIndexOf('\\') + 1).section('.', 0, 0);
    QList<Tag> tags = structure.tags;
    for (Tag& tag : tags)
        if (!structure.name.isEmpty() && tag.name.startsWith(structure.name, Qt::CaseInsensitive))
            tag.name.replace(0, structure.name.size(), name);
    return tags;
}

bool hasMemo(const Structure& structure) {
    return std::ranges::any_of(structure.columns,
                               [](auto& column) { return column.type == ColumnType::Memo; });
}

void removeFiles(const QString& path) {
    files::removeFile(path);
    files::removeFile(indexPath(path));
    // An ADT table has none, but a DBF table may have the same name.
    if (!isAdtPath(path)) files::removeFile(memoPath(path));
}

// A column as an ADT or DBF file can keep it.
Column storedColumn(Column column, TableKind kind) {
    if (kind == TableKind::Adt && column.type == ColumnType::Numeric) column.type = ColumnType::Float;
    if (kind == TableKind::Adt && column.type == ColumnType::Float) column.length = 8, column.decimals = 0;
    return column;
}

QString described(const Column& column, TableKind kind) {
    Structure one;
    one.kind = kind;
    one.columns = {column};
    return one.toText().section('\n', 1, 1).simplified();
}

// Carries the records of one file over to another one with other columns, byte by byte where both are alike.
class RecordConverter {
  public:
    RecordConverter(const RecordFile& source, const RecordFile& target,
                    const QMap<QString, QString>& renamed = {}, const std::string& memoFile = {})
        : m_source(source), m_target(target), m_from(source.layout()), m_to(target.layout()) {
        m_from.useMemos(memoFile);
        m_to.useMemos(memoFile);
        for (int to = 0; to < m_to.columns().size(); ++to) {
            QString name = m_to.columns()[to].name;
            QString former = renamed.key(name, renamed.contains(name) ? QString() : name);
            int from = m_from.indexOf(former.toLatin1());
            if (from < 0) continue;
            const auto &a = source.layout().columns[size_t(from)], &b = target.layout().columns[size_t(to)];
            bool isAlike = a.type == b.type && a.length == b.length && a.decimals == b.decimals;
            m_pairs.push_back({from, to, isAlike});
        }
    }

    void convert(const unsigned char* from, unsigned char* to) const {
        m_target.clearRecord(to);
        m_target.setDeleted(to, m_source.isDeleted(from));
        for (const Pair& pair : m_pairs) {
            if (pair.isAlike) {
                const auto& column = m_source.layout().columns[size_t(pair.from)];
                std::copy_n(from + column.offset, column.length,
                            to + m_target.layout().columns[size_t(pair.to)].offset);
            } else if (!m_from.isEmpty(from, pair.from)) {
                try {
                    convert(from, pair.from, to, pair.to);
                } catch (const TableError& error) {
                    // Nobody can see or mend the value of a deleted record.
                    if (error.code() != TableError::ValueTooWide || !m_source.isDeleted(from)) throw;
                }
            }
        }
    }

  private:
    void convert(const unsigned char* from, int column, unsigned char* to, int newColumn) const {
        switch (m_from.columns()[column].type) {
            case ColumnType::Text:
            case ColumnType::Memo:
                return m_to.setText(to, newColumn, m_from.text(from, column, true));
            case ColumnType::Date:
            case ColumnType::DateTime:
                return m_to.setDateTime(to, newColumn, m_from.dateTime(from, column));
            case ColumnType::Logical:
                return m_to.setLogical(to, newColumn, m_from.logical(from, column));
            default:
                return m_to.setNumber(to, newColumn, m_from.number(from, column));
        }
    }

    struct Pair {
        int from, to;
        bool isAlike;
    };
    const RecordFile &m_source, &m_target;
    ColumnValues m_from, m_to;
    std::vector<Pair> m_pairs;
};

// Fills a new table file, many records at a time.
class RecordWriter {
  public:
    explicit RecordWriter(RecordFile& file) : m_file(file), m_buffer(atOnce * file.recordLength()) {}

    unsigned char* next() {
        if (m_waiting == atOnce) flush();
        return &m_buffer[m_waiting++ * m_file.recordLength()];
    }

    void finish(uint32_t indexVersion) {
        flush();
        m_file.writeEnd(m_written);
        RecordFile::State state = m_file.readState();
        state.records = m_written;
        state.indexVersion = indexVersion;
        m_file.writeState(state);
    }

  private:
    static constexpr uint32_t atOnce = 1000;

    void flush() {
        m_file.writeRecords(m_buffer.data(), m_written + 1, m_waiting);
        m_written += std::exchange(m_waiting, 0);
    }

    RecordFile& m_file;
    std::vector<unsigned char> m_buffer;
    uint32_t m_waiting = 0, m_written = 0;
};

RecordFile openToWrite(const QString& path) {
    RecordFile file;
    if (!file.open(hostPath(path)))
        throw TableError(TableError::InUseOrMissing,
                         QStringLiteral("A tabela %1 não pode ser gravada").arg(path), path);
    return file;
}

// All records, deleted ones included, under their numbers.
void convertRecords(OpenTable& from, const QString& path, const QMap<QString, QString>& renamed,
                    const std::string& memoFile) {
    const RecordFile& source = from.records();
    RecordFile target = openToWrite(path);
    RecordConverter converter(source, target, renamed, memoFile);
    RecordWriter writer(target);
    constexpr uint32_t atOnce = 1000;
    std::vector<unsigned char> records(atOnce * source.recordLength());
    const RecordFile::State& state = from.state();
    for (uint32_t first = 1; first <= state.records; first += atOnce) {
        uint32_t count = std::min(atOnce, state.records - first + 1);
        source.readRecords(records.data(), first, count);
        for (uint32_t i = 0; i < count; ++i)
            converter.convert(&records[i * source.recordLength()], writer.next());
    }
    // The former index must not pass for the new table's, should the station die before it is replaced.
    writer.finish(state.indexVersion + 1000);
}

QString unfinishedPath(const QString& path) {
    return QString(path).insert(path.lastIndexOf('\\') + 1, '~');
}

// The unfinished table completed, indexed and on the disk. It stays held as long as the result lives.
std::shared_ptr<OpenTable> finished(const QString& path, const QList<Tag>& tags, const Completion& complete) {
    if (complete) {
        Table unfinished(path);
        if (!unfinished.open(OpenMode::Exclusive, IndexUse::Ignore))
            throw TableError(TableError::InUse, QStringLiteral("A tabela %1 está em uso").arg(path), path);
        complete(unfinished);
    }
    auto table = createTags(path, tags);
    table->records().file().sync();
    return table;
}

// Gives the index of the unfinished table the name that goes with the path.
void placeIndex(OpenTable& table, const QString& path) {
    if (!table.index())
        files::removeFile(indexPath(path));
    else if (!files::moveFile(indexPath(unfinishedPath(path)), indexPath(path)))
        table.setTags(hostPath(indexPath(path)), table.index()->tagTexts());
}

}  // namespace

void createTable(const QString& path, const Structure& structure, CharacterSet characters) {
    if (tableExists(path))
        throw TableError(TableError::BadStatement, QStringLiteral("A tabela %1 já existe").arg(path), path);
    Structure wanted = structure;
    wanted.kind = isAdtPath(path) ? TableKind::Adt : TableKind::Dbf;
    try {
        createRecordFile(hostPath(path), wanted, characters);
        if (hasMemo(wanted)) MemoFile::create(hostPath(memoPath(path)));
        createTags(path, tagsFor(path, structure));
        syncSoon(hostPath(path));
    } catch (...) {
        removeFiles(path);
        throw;
    }
}

bool deleteTable(const QString& path) {
    if (!tableExists(path)) return true;
    Table table(path);
    if (!table.open(OpenMode::Exclusive, IndexUse::Ignore)) return false;
    removeFiles(path);
    return true;
}

bool tableExists(const QString& path) {
    return files::fileExists(path);
}

QString indexPath(const QString& path) {
    return withExtension(path, isAdtPath(path) ? QStringLiteral(".ADI") : QStringLiteral(".CDX"));
}

QString memoPath(const QString& path) {
    return withExtension(path, QStringLiteral(".FPT"));
}

void openWithAnyIndex(Table& table) {
    bool hasIndex = files::fileExists(indexPath(table.path()));
    if (!table.open(OpenMode::Shared, hasIndex ? IndexUse::Open : IndexUse::Ignore))
        throw TableError(table.refusal(), QStringLiteral("A tabela %1 está em uso").arg(table.path()),
                         table.path());
}

Structure readStructure(const QString& path) {
    Table table(path);
    openWithAnyIndex(table);
    return table.structure();
}

void copyStructure(Table& source, const QString& path, IndexUse index) {
    Structure structure = source.structure();
    if (index == IndexUse::Ignore) structure.tags.clear();
    createTable(path, structure, charactersOf(source.path()));
}

void copyTable(Table& source, const QString& path, IndexUse index) {
    Structure structure = source.structure();
    QList<Tag> tags = tagsFor(path, structure);
    structure.tags.clear();
    createTable(path, structure, charactersOf(source.path()));
    try {
        RecordFile target = openToWrite(path);
        auto cursor = source.newCursor();
        CursorState& state = CursorState::of(*cursor);
        RecordConverter converter(state.session->table->records(), target);
        RecordWriter writer(target);
        for (bool found = cursor->first(); found; found = cursor->next())
            converter.convert(state.record(), writer.next());
        writer.finish(0);
        if (hasMemo(structure) && !files::copyFile(memoPath(source.path()), memoPath(path)))
            throw TableError(TableError::NoSpace,
                             QStringLiteral("Os memos de %1 não podem ser copiados").arg(path), path);
        if (index == IndexUse::Open) createTags(path, tags);
    } catch (...) {
        removeFiles(path);
        throw;
    }
}

int appendRecords(Table& source, Table& target) {
    QList<std::pair<int, int>> pairs;
    for (int from = 0; from < source.columns().size(); ++from)
        if (int to = target.columnIndex(source.columns()[from].name); to >= 0) pairs.append({from, to});
    int appended = 0;
    // A table may be appended to itself.
    const quint32 last = source.recordCount();
    ChangeGroup group;
    auto cursor = source.newCursor();
    for (bool found = cursor->first(); found; found = cursor->next()) {
        if (cursor->recordNumber() > last) continue;
        target.append();
        for (auto [from, to] : pairs)
            if (!cursor->isEmpty(from)) target.set(to, cursor->value(from));
        target.post();
        if (cursor->isDeleted() && !target.remove())
            throw TableError(TableError::InUse, QStringLiteral("A tabela %1 está em uso").arg(target.path()),
                             target.path());
        ++appended;
    }
    group.commit();
    return appended;
}

int appendLines(const QStringList& lines, Table& target, const QString& column) {
    ChangeGroup group;
    for (const QString& line : lines) {
        target.append();
        target.set(column, line);
        target.post();
    }
    group.commit();
    return int(lines.size());
}

QStringList compareStructures(const Structure& actual, const Structure& wanted) {
    QStringList differences;
    for (const Column& column : wanted.columns) {
        int place = actual.indexOf(column.name);
        QString expected = described(column, wanted.kind);
        if (place < 0)
            differences += QStringLiteral("Falta a coluna %1").arg(expected);
        else if (storedColumn(actual.columns[place], actual.kind) != storedColumn(column, wanted.kind))
            differences += QStringLiteral("Coluna %1 em vez de %2")
                               .arg(described(actual.columns[place], actual.kind), expected);
    }
    for (const Column& column : actual.columns)
        if (wanted.indexOf(column.name) < 0)
            differences += QStringLiteral("Sobra a coluna %1").arg(described(column, actual.kind));
    return differences;
}

bool changeStructure(const QString& path, const Structure& wanted, const QMap<QString, QString>& renamed) {
    Table table(path);
    if (!table.open(OpenMode::Exclusive, IndexUse::Ignore)) return false;
    changeStructure(table, wanted, renamed, {});
    return true;
}

void changeStructure(Table& held, const Structure& wanted, const QMap<QString, QString>& renamed,
                     const Completion& complete) {
    // The new table grows beside the old one and takes its place in one step. Whatever a dead station has
    // left under that name is in nobody's use, since only the holder of the table gets here.
    const QString path = held.path(), newPath = unfinishedPath(path);
    removeFiles(newPath);
    try {
        Structure structure = wanted;
        structure.kind = held.kind();
        createRecordFile(hostPath(newPath), structure, charactersOf(path));
        // The memos stay where they are.
        std::string memoFile = hostPath(memoPath(path));
        if (hasMemo(structure) && !files::fileExists(memoPath(path))) MemoFile::create(memoFile);
        OpenTable& source = *CursorState::of(held).session->table;
        convertRecords(source, newPath, renamed, memoFile);
        const auto changed = finished(newPath, wanted.tags, complete);
        changed->records().file().replace(hostPath(path), &source.records().file());
        held.close();
        placeIndex(*changed, path);
    } catch (...) {
        removeFiles(newPath);
        throw;
    }
}

void createWholeTable(const QString& path, const Structure& structure, const Completion& complete) {
    const QString newPath = unfinishedPath(path);
    if (tableExists(path))
        throw TableError(TableError::BadStatement, QStringLiteral("A tabela %1 já existe").arg(path), path);
    removeFiles(newPath);
    try {
        Structure wanted = structure;
        wanted.kind = isAdtPath(path) ? TableKind::Adt : TableKind::Dbf;
        createRecordFile(hostPath(newPath), wanted, CharacterSet::Oem);
        const auto made = finished(newPath, structure.tags, complete);
        // The index first: without its table it is in nobody's way.
        placeIndex(*made, path);
        made->records().file().replace(hostPath(path));
    } catch (...) {
        removeFiles(newPath);
        throw;
    }
}
