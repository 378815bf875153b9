#include "platform/tables/engine/sql_tables.h"

#include <QDate>
#include <QThread>
#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "platform/files/ansi_text.h"
#include "platform/tables/engine/expression_code.h"
#include "platform/tables/engine/expressions.h"
#include "platform/tables/table.h"
#include "platform/tables/table_files.h"

namespace {

// A tag along which records can be found by the values of its leading columns.
struct LookUp {
    QString tag;
    std::vector<int> columns;
};

// How a query reads a table: everything, one record by number, or along a look-up.
constexpr int readAll = 0, readRecord = 1, readLookUp = 2;

using ReadValues = std::vector<std::pair<int, QVariant>>;  // by column

struct QueryTable : sqlite3_vtab {
    SqlTables* owner = nullptr;
    Table table;
    std::vector<LookUp> lookUps;
    // What a change of records is built on, by record number.
    std::unordered_map<quint32, ReadValues> read;
};

struct QueryCursor : sqlite3_vtab_cursor {
    std::unique_ptr<Cursor> cursor;
    bool isAtEnd = true;
    bool isSingle = false;  // ends after the first record
    std::vector<int> columns;
    QVariantList values;  // the records end where the columns have other ones
    ReadValues read;      // what the statement has seen of the current record
};

QueryTable& tableOf(sqlite3_vtab* table) {
    return *static_cast<QueryTable*>(table);
}

QueryCursor& cursorOf(sqlite3_vtab_cursor* cursor) {
    return *static_cast<QueryCursor*>(cursor);
}

// No exception may pass through SQLite.
template <class Work>
int guarded(SqlTables& owner, Work work) {
    try {
        work();
        return SQLITE_OK;
    } catch (...) {
        owner.keepError();
        return SQLITE_ERROR;
    }
}

QString textOf(sqlite3_value* value) {
    auto bytes = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return QString::fromUtf8(bytes, sqlite3_value_bytes(value));
}

// Texts compare as in the tables: by page 1252, the shorter one padded with blanks.
int compareSqlTexts(void*, int lengthA, const void* a, int lengthB, const void* b) {
    auto inAnsi = [](const void* bytes, int length) {
        QByteArray text = QByteArray::fromRawData(static_cast<const char*>(bytes), length);
        bool isPlain = std::ranges::all_of(text, [](char byte) { return byte >= 0; });
        return isPlain ? text : files::toAnsi(QString::fromUtf8(text));
    };
    QByteArray left = inAnsi(a, lengthA), right = inAnsi(b, lengthB);
    auto bytes = [](const QByteArray& text) {
        return reinterpret_cast<const unsigned char*>(text.constData());
    };
    return compareTexts({bytes(left), int(left.size())}, {bytes(right), int(right.size())});
}

// CONVERT( 'dd/mm/yyyy', SQL_DATE )
void convert(sqlite3_context* context, int, sqlite3_value** arguments) {
    if (textOf(arguments[1]).compare("SQL_DATE", Qt::CaseInsensitive) != 0)
        return sqlite3_result_error(context, "CONVERT: SQL_DATE", -1);
    QDate date = sqlDate(textOf(arguments[0]));
    if (date.isValid())
        sqlite3_result_text(context, date.toString(Qt::ISODate).toLatin1(), -1, SQLITE_TRANSIENT);
}

const char* declaredType(const Column& column) {
    switch (column.type) {
        case ColumnType::Text:
        case ColumnType::Memo:
            return "TEXT COLLATE TABLES";
        case ColumnType::Date:
            return sqlDateType;
        case ColumnType::DateTime:
            return "MOMENT_TEXT";
        case ColumnType::Logical:
            return sqlLogicalType;
        default:
            return "NUMERIC";
    }
}

// Which tags begin with columns whose values a query can state. A number written as text serves only when
// nothing of it is rounded away.
std::vector<LookUp> lookUpsOf(const Table& table) {
    std::vector<LookUp> lookUps;
    RecordLayout layout = layoutOf(table.structure(), CharacterSet::Ansi);
    for (const Tag& tag : table.tags()) {
        if (!tag.condition.isEmpty() || tag.descending) continue;
        LookUp lookUp{tag.name, {}};
        KeyExpression key(tag.key.toStdString(), layout);
        for (const auto& part : key.parts()) {
            if (part.column < 0) break;
            const Column& column = table.columns()[part.column];
            bool isExact = column.type == ColumnType::Integer ||
                           (column.type == ColumnType::Numeric && column.decimals <= part.decimals);
            if (part.kind == KeyExpression::Part::NumberAsText && !isExact) break;
            lookUp.columns.push_back(part.column);
        }
        if (!lookUp.columns.empty()) lookUps.push_back(lookUp);
    }
    return lookUps;
}

int connectTable(sqlite3* connection, void* owner, int, const char* const* arguments, sqlite3_vtab** result,
                 char**) {
    auto& tables = *static_cast<SqlTables*>(owner);
    return guarded(tables, [&] {
        auto created = std::make_unique<QueryTable>();
        created->owner = &tables;
        created->table.setFile(tables.folder().pathOf(QString::fromUtf8(arguments[2])));
        openWithAnyIndex(created->table);
        created->lookUps = lookUpsOf(created->table);
        QStringList columns;
        for (const Column& column : created->table.columns())
            columns += QStringLiteral("\"%1\" %2").arg(column.name, declaredType(column));
        QString declaration = QStringLiteral("CREATE TABLE t(%1)").arg(columns.join(','));
        if (sqlite3_declare_vtab(connection, declaration.toUtf8()) != SQLITE_OK)
            failStatement(QString::fromUtf8(sqlite3_errmsg(connection)));
        *result = created.release();
    });
}

int disconnectTable(sqlite3_vtab* table) {
    delete &tableOf(table);
    return SQLITE_OK;
}

// The place of a usable "column = value" among the query's conditions, -1 when there is none. One that
// compares texts in another way, such as COLLATE NOCASE, does not count.
int equalityWith(int column, sqlite3_index_info& query) {
    for (int i = 0; i < query.nConstraint; ++i) {
        const auto& constraint = query.aConstraint[i];
        if (!constraint.usable || constraint.op != SQLITE_INDEX_CONSTRAINT_EQ || constraint.iColumn != column)
            continue;
        QByteArrayView collation = sqlite3_vtab_collation(&query, i);
        if (collation == "TABLES" || collation == "BINARY") return i;
    }
    return -1;
}

// The conditions stay with SQLite too: what is found here needs to be complete, not exact.
int chooseAccess(sqlite3_vtab* base, sqlite3_index_info* query) {
    QueryTable& table = tableOf(base);
    return guarded(*table.owner, [&] {
        double records = double(table.table.recordCount()) + 1;
        query->idxNum = readAll;
        query->estimatedCost = records * 10;
        query->estimatedRows = sqlite3_int64(records);
        if (int place = equalityWith(-1, *query); place >= 0) {
            query->aConstraintUsage[place].argvIndex = 1;
            query->idxNum = readRecord;
            query->idxFlags = SQLITE_INDEX_SCAN_UNIQUE;
            query->estimatedCost = query->estimatedRows = 1;
            return;
        }
        std::vector<int> best;
        for (size_t i = 0; i < table.lookUps.size(); ++i) {
            std::vector<int> places;
            for (int column : table.lookUps[i].columns) {
                int place = equalityWith(column, *query);
                if (place < 0) break;
                places.push_back(place);
            }
            if (places.size() <= best.size()) continue;
            best = places;
            query->idxNum = readLookUp + int(i);
        }
        if (best.empty()) return;
        for (size_t i = 0; i < best.size(); ++i) query->aConstraintUsage[best[i]].argvIndex = int(i) + 1;
        query->estimatedRows = sqlite3_int64(std::max(1.0, records / std::pow(100.0, double(best.size()))));
        query->estimatedCost = 10 + double(query->estimatedRows) * 12;
    });
}

int openCursor(sqlite3_vtab* base, sqlite3_vtab_cursor** result) {
    QueryTable& table = tableOf(base);
    return guarded(*table.owner, [&] {
        auto created = std::make_unique<QueryCursor>();
        created->cursor = table.table.newCursor();
        *result = created.release();
    });
}

int closeCursor(sqlite3_vtab_cursor* cursor) {
    delete &cursorOf(cursor);
    return SQLITE_OK;
}

// The value as the column has it; nothing when it is of another type, which SQLite then compares in its way.
QVariant columnValue(const Column& column, sqlite3_value* value) {
    bool isText = sqlite3_value_type(value) == SQLITE_TEXT;
    bool isNumber = sqlite3_value_type(value) == SQLITE_INTEGER || sqlite3_value_type(value) == SQLITE_FLOAT;
    if (column.type == ColumnType::Text && isText) {
        QString text = textOf(value);
        while (text.endsWith(' ')) text.chop(1);
        return text;
    }
    if (column.type == ColumnType::Date && isText) {
        QDate date = QDate::fromString(textOf(value), Qt::ISODate);
        return date.isValid() ? QVariant(date) : QVariant();
    }
    bool isNumeric = column.type == ColumnType::Numeric || column.type == ColumnType::Float ||
                     column.type == ColumnType::Integer || column.type == ColumnType::Double;
    return isNumeric && isNumber ? QVariant(sqlite3_value_double(value)) : QVariant();
}

// Goes to the record; false when it is gone or marked as deleted.
bool isVisible(Cursor& cursor, quint32 record) {
    return cursor.goTo(record) && (!cursor.isDeleted() || Table::showsDeleted());
}

bool isWithinLookUp(const QueryCursor& cursor) {
    for (size_t i = 0; i < cursor.columns.size(); ++i) {
        const QVariant& wanted = cursor.values[qsizetype(i)];
        int column = cursor.columns[i];
        bool isSame = wanted.typeId() == QMetaType::QDate ? cursor.cursor->date(column) == wanted.toDate()
                      : wanted.typeId() == QMetaType::Double
                          ? cursor.cursor->number(column) == wanted.toDouble()
                          : cursor.cursor->text(column) == wanted.toString();
        if (!isSame) return false;
    }
    return true;
}

// The leading values of the look-up that the tag can be asked for.
void prepareLookUp(QueryCursor& reading, const LookUp& lookUp, int count, sqlite3_value** arguments) {
    for (int i = 0; i < count; ++i) {
        int column = lookUp.columns[size_t(i)];
        QVariant value = columnValue(reading.cursor->columns()[column], arguments[i]);
        if (!value.isValid()) break;
        reading.columns.push_back(column);
        reading.values.append(value);
    }
}

int startReading(sqlite3_vtab_cursor* base, int access, const char*, int count, sqlite3_value** arguments) {
    QueryCursor& reading = cursorOf(base);
    QueryTable& table = tableOf(base->pVtab);
    return guarded(*table.owner, [&] {
        Cursor& cursor = *reading.cursor;
        reading.isSingle = access == readRecord;
        reading.columns.clear();
        reading.values.clear();
        reading.read.clear();
        if (reading.isSingle) {
            sqlite3_int64 record = sqlite3_value_int64(arguments[0]);
            reading.isAtEnd =
                record < 1 || record > cursor.recordCount() || !isVisible(cursor, quint32(record));
            return;
        }
        const LookUp* lookUp = access >= readLookUp ? &table.lookUps[size_t(access - readLookUp)] : nullptr;
        if (lookUp) prepareLookUp(reading, *lookUp, count, arguments);
        bool isLookUp = !reading.columns.empty();
        cursor.setTag(isLookUp ? lookUp->tag : QString());
        reading.isAtEnd = !(isLookUp ? cursor.seek(reading.values) : cursor.first());
    });
}

int nextRecord(sqlite3_vtab_cursor* base) {
    QueryCursor& reading = cursorOf(base);
    return guarded(*tableOf(base->pVtab).owner, [&] {
        reading.read.clear();
        reading.isAtEnd = reading.isSingle || !reading.cursor->next() || !isWithinLookUp(reading);
    });
}

int isAtEnd(sqlite3_vtab_cursor* base) {
    return cursorOf(base).isAtEnd;
}

void giveResult(sqlite3_context* context, const QVariant& value) {
    auto giveText = [&](const QByteArray& text) {
        sqlite3_result_text(context, text.constData(), int(text.size()), SQLITE_TRANSIENT);
    };
    switch (value.typeId()) {
        case QMetaType::Bool:
        case QMetaType::Int:
            return sqlite3_result_int(context, value.toInt());
        case QMetaType::Double: {
            double number = value.toDouble();
            bool isWhole = number == std::floor(number) && std::abs(number) < 1e15;
            return isWhole ? sqlite3_result_int64(context, sqlite3_int64(number))
                           : sqlite3_result_double(context, number);
        }
        case QMetaType::QDate:
            if (value.toDate().isValid()) giveText(value.toDate().toString(Qt::ISODate).toLatin1());
            return;
        case QMetaType::QDateTime:
            if (value.toDateTime().isValid()) giveText(value.toDateTime().toString(Qt::ISODate).toLatin1());
            return;
        default:
            giveText(value.toString().toUtf8());
    }
}

int readColumn(sqlite3_vtab_cursor* base, sqlite3_context* context, int column) {
    if (sqlite3_vtab_nochange(context)) return SQLITE_OK;
    QueryCursor& reading = cursorOf(base);
    QueryTable& table = tableOf(base->pVtab);
    return guarded(*table.owner, [&] {
        QVariant value = reading.cursor->value(column);
        giveResult(context, value);
        if (table.owner->isChanging) reading.read.emplace_back(column, value);
    });
}

int readRecordNumber(sqlite3_vtab_cursor* base, sqlite3_int64* number) {
    QueryCursor& reading = cursorOf(base);
    QueryTable& table = tableOf(base->pVtab);
    return guarded(*table.owner, [&] {
        quint32 record = reading.cursor->recordNumber();
        *number = record;
        if (table.owner->isChanging) table.read[record] = reading.read;
    });
}

void setColumn(Table& table, int column, sqlite3_value* value) {
    if (sqlite3_value_nochange(value)) return;
    ColumnType type = table.columns()[column].type;
    bool isNull = sqlite3_value_type(value) == SQLITE_NULL;
    bool isText = sqlite3_value_type(value) == SQLITE_TEXT;
    QString text = isText ? textOf(value) : QString();
    if (isNull)
        table.clear(column);
    else if (!isText)
        table.set(column, sqlite3_value_double(value));
    else if (QDate date = sqlDate(text); type == ColumnType::Date && date.isValid())
        table.set(column, date);
    else if (type == ColumnType::DateTime)
        table.set(column, QDateTime::fromString(text, Qt::ISODate));
    else
        table.set(column, text);
}

[[noreturn]] void failInUse(const Table& table) {
    throw TableError(TableError::InUse,
                     QStringLiteral("O registro %1 da tabela %2 está em uso por outra estação")
                         .arg(table.recordNumber())
                         .arg(table.path()),
                     table.path());
}

// Other stations hold a record for moments while they write, and for minutes while someone edits it.
template <class Attempt>
void withPatience(const Table& table, Attempt attempt) {
    constexpr int attempts = 20, pause = 100;
    for (int i = 0; i < attempts; ++i) {
        if (attempt()) return;
        QThread::msleep(pause);
    }
    failInUse(table);
}

// What the statement decides and computes by must still be true when the record is locked.
void checkUnchanged(QueryTable& changed) {
    for (const auto& [column, value] : changed.read[changed.table.recordNumber()])
        if (changed.table.value(column) != value) failInUse(changed.table);
}

// Arguments: the record's number (none: a new one), its new number, then its columns.
int changeRecord(sqlite3_vtab* base, int count, sqlite3_value** arguments, sqlite3_int64* newRecord) {
    QueryTable& changed = tableOf(base);
    return guarded(*changed.owner, [&] {
        Table& table = changed.table;
        bool isNew = sqlite3_value_type(arguments[0]) == SQLITE_NULL;
        if (!isNew && !isVisible(table, quint32(sqlite3_value_int64(arguments[0])))) return;
        if (count == 1) {
            withPatience(table, [&] {
                checkUnchanged(changed);
                return table.remove();
            });
        } else {
            if (isNew)
                table.append();
            else
                withPatience(table, [&] { return table.edit(); });
            if (!isNew) checkUnchanged(changed);
            for (int column = 0; column < count - 2; ++column)
                setColumn(table, column, arguments[column + 2]);
            table.post();
            if (isNew) *newRecord = table.recordNumber();
        }
        ++changed.owner->affected;
    });
}

const sqlite3_module& recordModule() {
    static const sqlite3_module module = [] {
        sqlite3_module made{};
        made.iVersion = 1;
        made.xCreate = connectTable;
        made.xConnect = connectTable;
        made.xBestIndex = chooseAccess;
        made.xDisconnect = disconnectTable;
        made.xDestroy = disconnectTable;
        made.xOpen = openCursor;
        made.xClose = closeCursor;
        made.xFilter = startReading;
        made.xNext = nextRecord;
        made.xEof = isAtEnd;
        made.xColumn = readColumn;
        made.xRowid = readRecordNumber;
        made.xUpdate = changeRecord;
        return made;
    }();
    return module;
}

}  // namespace

QDate sqlDate(const QString& text) {
    QDate date = QDate::fromString(text, QStringLiteral("dd/MM/yyyy"));
    return date.isValid() ? date : QDate::fromString(text, Qt::ISODate);
}

SqlTables::SqlTables(const SqlFolder& folder) : m_folder(folder) {
    if (sqlite3_open(":memory:", &m_connection) != SQLITE_OK) fail();
    sqlite3_limit(m_connection, SQLITE_LIMIT_LENGTH, 10'000'000);
    // A name in double quotes that no column has is a mistake, not a text.
    sqlite3_db_config(m_connection, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_create_collation(m_connection, "TABLES", SQLITE_UTF8, nullptr, compareSqlTexts);
    sqlite3_create_function(m_connection, "CONVERT", 2, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, convert,
                            nullptr, nullptr);
    sqlite3_create_module(m_connection, "records", &recordModule(), this);
}

SqlTables::~SqlTables() {
    sqlite3_close(m_connection);
}

void SqlTables::connect(const QString& name) {
    QString escaped = QString(name).replace('"', "\"\"");
    QByteArray statement = QStringLiteral("CREATE VIRTUAL TABLE \"%1\" USING records").arg(escaped).toUtf8();
    if (sqlite3_exec(m_connection, statement, nullptr, nullptr, nullptr) != SQLITE_OK) fail();
}

void SqlTables::fail() {
    if (m_error) std::rethrow_exception(std::exchange(m_error, nullptr));
    failStatement(QString::fromUtf8(sqlite3_errmsg(m_connection)));
}
