#include "platform/tables/sql.h"

#include "platform/tables/change_group.h"
#include "platform/tables/engine/sql_tables.h"
#include "platform/tables/table_error.h"

namespace {

// What a result takes in memory must end somewhere, whatever was typed.
constexpr size_t maxValues = 10'000'000;

// Other statements than queries and changes of records have no business here: they would reach files that are
// no tables, or leave something behind in SQLite only.
int allowStatement(void*, int action, const char*, const char*, const char*, const char*) {
    switch (action) {
        case SQLITE_SELECT:
        case SQLITE_READ:
        case SQLITE_FUNCTION:
        case SQLITE_INSERT:
        case SQLITE_UPDATE:
        case SQLITE_DELETE:
            return SQLITE_OK;
        default:
            return SQLITE_DENY;
    }
}

// The statement in SQLite's words: SQL_DATE as a text, table names without extension.
QByteArray adapted(const QString& statement, const QList<SqlToken>& tokens) {
    QString text = statement;
    for (auto i = tokens.size() - 1; i >= 0; --i) {
        const SqlToken& token = tokens[i];
        if (token.isWord("SQL_DATE")) text.replace(token.begin, token.end - token.begin, "'SQL_DATE'");
        bool isExtension =
            i >= 2 && tokens[i - 1].isSign('.') && (token.isWord("DBF") || token.isWord("ADT"));
        if (isExtension) {
            const SqlToken& name = tokens[i - 2];
            text.replace(name.begin, token.end - name.begin,
                         QStringLiteral("\"%1.%2\"").arg(name.value, token.value));
        }
    }
    return text.toUtf8();
}

constexpr int stepsBetweenQuestions = 500'000;

int askWhetherStopped(void* isStopped) {
    return (*static_cast<const std::function<bool()>*>(isStopped))();
}

struct StatementEnd {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, StatementEnd>;

// Tables become known when SQLite misses them.
Statement prepare(SqlTables& tables, const QByteArray& text) {
    QString formerlyMissing;
    for (;;) {
        sqlite3_stmt* statement = nullptr;
        sqlite3_set_authorizer(tables.connection(), allowStatement, nullptr);
        int outcome = sqlite3_prepare_v2(tables.connection(), text, int(text.size()), &statement, nullptr);
        QString message = QString::fromUtf8(sqlite3_errmsg(tables.connection()));
        sqlite3_set_authorizer(tables.connection(), nullptr, nullptr);
        if (outcome == SQLITE_OK) return Statement(statement);
        if (outcome == SQLITE_AUTH) failStatement(QStringLiteral("Este comando não é permitido nas tabelas"));
        const QString missing = QStringLiteral("no such table: ");
        if (!message.startsWith(missing) || message == formerlyMissing) tables.fail();
        formerlyMissing = message;
        tables.connect(message.mid(missing.size()));
    }
}

void bind(SqlTables& tables, sqlite3_stmt* statement, const QVariantList& values) {
    if (sqlite3_bind_parameter_count(statement) != values.size())
        failStatement(QStringLiteral("O comando pede %1 valores e recebeu %2")
                          .arg(sqlite3_bind_parameter_count(statement))
                          .arg(values.size()));
    for (int i = 0; i < values.size(); ++i) {
        const QVariant& value = values[i];
        int outcome = SQLITE_OK;
        switch (value.typeId()) {
            case QMetaType::Bool:
            case QMetaType::Int:
            case QMetaType::UInt:
            case QMetaType::LongLong:
                outcome = sqlite3_bind_int64(statement, i + 1, value.toLongLong());
                break;
            case QMetaType::Double:
                outcome = sqlite3_bind_double(statement, i + 1, value.toDouble());
                break;
            case QMetaType::QDate:
                if (!value.toDate().isValid()) break;
                [[fallthrough]];
            default:
                if (!value.isValid()) break;
                QByteArray text = (value.typeId() == QMetaType::QDate ? value.toDate().toString(Qt::ISODate)
                                                                      : value.toString())
                                      .toUtf8();
                outcome = sqlite3_bind_text(statement, i + 1, text, int(text.size()), SQLITE_TRANSIENT);
        }
        if (outcome != SQLITE_OK) tables.fail();
    }
}

QVariant resultValue(sqlite3_stmt* statement, int column) {
    const char* declared = sqlite3_column_decltype(statement, column);
    bool isDate = declared && qstrcmp(declared, sqlDateType) == 0;
    switch (sqlite3_column_type(statement, column)) {
        case SQLITE_INTEGER: {
            qint64 number = sqlite3_column_int64(statement, column);
            if (declared && qstrcmp(declared, sqlLogicalType) == 0) return number != 0;
            return number == int(number) ? QVariant(int(number)) : QVariant(double(number));
        }
        case SQLITE_FLOAT:
            return sqlite3_column_double(statement, column);
        case SQLITE_NULL:
            return isDate ? QVariant(QDate()) : QVariant();
        default: {
            auto text = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
            QString value = QString::fromUtf8(text, sqlite3_column_bytes(statement, column));
            return isDate ? QVariant(QDate::fromString(value, Qt::ISODate)) : QVariant(value);
        }
    }
}

}  // namespace

SqlResult runSql(const QString& folder, const QString& statement, const QVariantList& values,
                 std::optional<TableKind> kind, const std::function<bool()>& isStopped) {
    SqlResult result;
    SqlFolder tableFolder(folder, kind);
    QList<SqlToken> tokens = sqlTokens(statement);
    if (tokens.size() == 1) failStatement(QStringLiteral("O comando está vazio"));
    for (qsizetype i = 0; i + 2 < tokens.size(); ++i)
        if (tokens[i].isSign(';')) failStatement(QStringLiteral("Só é possível executar um comando por vez"));
    if (runDefinition(tokens, tableFolder)) return result;

    SqlTables tables(tableFolder);
    Statement prepared = prepare(tables, adapted(statement, tokens));
    bind(tables, prepared.get(), values);
    if (isStopped)
        sqlite3_progress_handler(tables.connection(), stepsBetweenQuestions, askWhetherStopped,
                                 const_cast<std::function<bool()>*>(&isStopped));
    int columns = sqlite3_column_count(prepared.get());
    for (int i = 0; i < columns; ++i)
        result.columns += QString::fromUtf8(sqlite3_column_name(prepared.get(), i));

    std::optional<ChangeGroup> group;
    tables.isChanging = !sqlite3_stmt_readonly(prepared.get());
    if (tables.isChanging) group.emplace();
    int outcome;
    while ((outcome = sqlite3_step(prepared.get())) == SQLITE_ROW) {
        QVariantList row;
        for (int i = 0; i < columns; ++i) row += resultValue(prepared.get(), i);
        result.rows.push_back(row);
        if (result.rows.size() * size_t(columns) > maxValues)
            failStatement(QStringLiteral("O resultado é grande demais"));
    }
    if (outcome == SQLITE_INTERRUPT) failStatement(QStringLiteral("O comando foi interrompido"));
    if (outcome != SQLITE_DONE) tables.fail();
    if (group) group->commit();
    result.affected = tables.affected;
    return result;
}
