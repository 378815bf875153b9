#include "platform/tables/engine/sql_definition.h"

#include <QMap>
#include <QRegularExpression>

#include "platform/tables/engine/expressions.h"
#include "platform/tables/table_error.h"
#include "platform/tables/table_files.h"

namespace {

// Reads the tokens of a statement one after another.
class DefinitionParser {
  public:
    DefinitionParser(const QList<SqlToken>& tokens, const SqlFolder& folder)
        : m_tokens(tokens), m_folder(folder) {}

    bool run() {
        if (m_tokens.size() < 2 || !m_tokens[1].isWord("TABLE")) return false;
        m_at = 2;
        if (m_tokens[0].isWord("CREATE")) return create(), true;
        if (m_tokens[0].isWord("ALTER")) return alter(), true;
        if (m_tokens[0].isWord("DROP")) return drop(), true;
        return false;
    }

  private:
    const SqlToken& token() const { return m_tokens[m_at]; }

    bool accept(const char* word) {
        bool found = token().isWord(word);
        m_at += found;
        return found;
    }

    bool accept(char sign) {
        bool found = token().isSign(sign);
        m_at += found;
        return found;
    }

    void expect(char sign) {
        if (!accept(sign)) fail(QStringLiteral("Falta \"%1\"").arg(QLatin1Char(sign)));
    }

    [[noreturn]] void fail(const QString& sentence) {
        failStatement(token().kind == SqlToken::End
                          ? QStringLiteral("%1 no final do comando").arg(sentence)
                          : QStringLiteral("%1 antes de \"%2\"").arg(sentence, token().value));
    }

    void finish() {
        accept(';');
        if (token().kind != SqlToken::End) fail(QStringLiteral("Há algo inesperado"));
    }

    QString name() {
        if (!token().isName() || token().value.isEmpty()) fail(QStringLiteral("Falta um nome"));
        return m_tokens[m_at++].value;
    }

    QString tablePath() {
        QString table = name();
        if (accept('.')) table += '.' + name();
        return m_folder.pathOf(table);
    }

    int number() {
        bool isWhole = false;
        int value = token().value.toInt(&isWhole);
        if (token().kind != SqlToken::Number || !isWhole) fail(QStringLiteral("Falta um número"));
        ++m_at;
        return value;
    }

    // "CHAR(10)", "NUMERIC(12, 2)", "DATE"
    Column column(const QString& columnName, TableKind kind) {
        bool isAdt = kind == TableKind::Adt;
        struct Type {
            const char* word;
            ColumnType type;
            int length;  // 0: stated in the statement
        };
        const Type types[] = {
            {"CHAR", ColumnType::Text, 0},
            {"CHARACTER", ColumnType::Text, 0},
            {"NUMERIC", ColumnType::Numeric, 0},
            {"DATE", ColumnType::Date, isAdt ? 4 : 8},
            {"INTEGER", ColumnType::Integer, 4},
            {"DOUBLE", isAdt ? ColumnType::Float : ColumnType::Double, 8},
            {"LOGICAL", ColumnType::Logical, 1},
        };
        for (const Type& type : types) {
            if (!accept(type.word)) continue;
            Column column{columnName.toUpper(), type.type, type.length, 0};
            if (type.length) return column;
            expect('(');
            column.length = number();
            if (type.type == ColumnType::Numeric && accept(',')) column.decimals = number();
            expect(')');
            if (column.decimals && column.decimals > column.length - 2)
                failStatement(QStringLiteral("A coluna %1 tem decimais demais").arg(column.name));
            return column;
        }
        fail(QStringLiteral("Falta o tipo da coluna (CHAR, NUMERIC, DATE, INTEGER, DOUBLE ou LOGICAL)"));
    }

    void addColumn(Structure& structure, const Column& column, int place) {
        if (structure.indexOf(column.name) >= 0)
            failStatement(QStringLiteral("A coluna %1 já existe").arg(column.name));
        structure.columns.insert(place, column);
    }

    void create() {
        QString path = tablePath();
        Structure structure;
        structure.kind = path.endsWith(".ADT", Qt::CaseInsensitive) ? TableKind::Adt : TableKind::Dbf;
        expect('(');
        do {
            QString columnName = name();
            addColumn(structure, column(columnName, structure.kind), int(structure.columns.size()));
        } while (accept(','));
        expect(')');
        finish();
        createTable(path, structure);
    }

    void alter() {
        QString path = tablePath();
        Structure structure = readStructure(path);
        while (token().kind != SqlToken::End && !token().isSign(';')) {
            if (accept("ADD")) {
                accept("COLUMN");
                QString columnName = name();
                addColumn(structure, column(columnName, structure.kind), int(structure.columns.size()));
            } else if (accept("DROP")) {
                accept("COLUMN");
                int place = existing(structure);
                structure.columns.removeAt(place);
            } else if (accept("ALTER")) {
                accept("COLUMN");
                int place = existing(structure);
                QString former = structure.columns.takeAt(place).name, newName = name();
                addColumn(structure, column(newName, structure.kind), place);
                rename(structure, former, structure.columns[place].name);
            } else {
                fail(QStringLiteral("Falta ADD, DROP ou ALTER"));
            }
            accept(',');
        }
        finish();
        dropBrokenTags(structure);
        if (!changeStructure(path, structure, m_renamed)) failInUse(path);
    }

    int existing(const Structure& structure) {
        QString columnName = name();
        int place = structure.indexOf(columnName);
        if (place < 0)
            throw TableError(TableError::NoSuchColumn,
                             QStringLiteral("A tabela não tem a coluna %1").arg(columnName), structure.name,
                             columnName);
        return place;
    }

    // A column may get several names in one statement; what counts is the one in the file.
    void rename(Structure& structure, const QString& former, const QString& newName) {
        if (former == newName) return;
        m_renamed[m_renamed.key(former, former)] = newName;
        QRegularExpression word("\\b" + former + "\\b", QRegularExpression::CaseInsensitiveOption);
        for (Tag& tag : structure.tags) tag.key.replace(word, newName);
    }

    // Orders by a column that is gone or has become something else.
    void dropBrokenTags(Structure& structure) {
        RecordLayout layout = layoutOf(structure, CharacterSet::Ansi);
        structure.tags.removeIf([&](const Tag& tag) {
            try {
                KeyExpression(tag.key.toStdString(), layout);
                return false;
            } catch (const TableError&) {
                return true;
            }
        });
    }

    void drop() {
        bool mayBeMissing = accept("IF");
        if (mayBeMissing && !accept("EXISTS")) fail(QStringLiteral("Falta EXISTS"));
        QString path = tablePath();
        finish();
        if (!tableExists(path)) {
            if (mayBeMissing) return;
            throw TableError(TableError::NoSuchTable, QStringLiteral("A tabela %1 não existe").arg(path),
                             path);
        }
        if (!deleteTable(path)) failInUse(path);
    }

    [[noreturn]] void failInUse(const QString& path) {
        throw TableError(TableError::InUse, QStringLiteral("A tabela %1 está em uso").arg(path), path);
    }

    const QList<SqlToken>& m_tokens;
    const SqlFolder& m_folder;
    qsizetype m_at = 0;
    QMap<QString, QString> m_renamed;  // from the names in the file to the new ones
};

}  // namespace

QString SqlFolder::pathOf(const QString& name) const {
    static const QRegularExpression plain(QStringLiteral("^[\\w $#&~-]+(\\.(DBF|ADT))?$"),
                                          QRegularExpression::CaseInsensitiveOption);
    auto match = plain.match(name);
    if (!match.hasMatch()) failStatement(QStringLiteral("\"%1\" não é o nome de uma tabela").arg(name));
    QString path = m_folder == "." ? QString() : m_folder;
    if (!path.isEmpty() && !path.endsWith('\\')) path += '\\';
    path += name;
    if (match.hasCaptured(1)) return path;
    const QString dbf = path + ".DBF", adt = path + ".ADT";
    if (m_kind) return *m_kind == TableKind::Adt ? adt : dbf;
    if (tableExists(dbf)) return dbf;
    if (tableExists(adt)) return adt;
    const Structure* expected = Structure::expected(name);
    return expected && expected->kind == TableKind::Adt ? adt : dbf;
}

bool runDefinition(const QList<SqlToken>& tokens, const SqlFolder& folder) {
    return DefinitionParser(tokens, folder).run();
}
