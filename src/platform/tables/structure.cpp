#include "platform/tables/structure.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>

#include "platform/tables/table_error.h"

int fixedLength(ColumnType type, TableKind kind) {
    switch (type) {
        case ColumnType::Text:
        case ColumnType::Numeric:
            return 0;
        case ColumnType::Float:
            return kind == TableKind::Adt ? 8 : 0;
        case ColumnType::Date:
            return kind == TableKind::Adt ? 4 : 8;
        case ColumnType::Logical:
            return 1;
        case ColumnType::Memo:
            return 10;
        case ColumnType::Short:
            return 2;
        case ColumnType::Integer:
        case ColumnType::AutoNumber:
            return 4;
        case ColumnType::Double:
        case ColumnType::DateTime:
            return 8;
    }
    return 0;
}

namespace {

// "CONTACLI.DBF Cadastro de Clientes"
bool readTitle(const QString& line, Structure& structure) {
    static const QRegularExpression pattern(QStringLiteral("^(\\w+)\\.(DBF|ADT)(?: (.*))?$"));
    auto match = pattern.match(line);
    structure.name = match.captured(1);
    structure.kind = match.captured(2) == QLatin1String("ADT") ? TableKind::Adt : TableKind::Dbf;
    structure.description = match.captured(3);
    return match.hasMatch();
}

// "tag CONTACLI CODIGOCLI", "tag FATURPED5 NUMEROPED for SITUAPED = 'N'"
bool readTag(const QString& line, Structure& structure) {
    static const QRegularExpression pattern(QStringLiteral("^tag (\\w+) (.+?)(?: for (.+))?$"));
    auto match = pattern.match(line);
    if (match.hasMatch())
        structure.tags.append({match.captured(1), match.captured(2), match.captured(3), false});
    return match.hasMatch();
}

// "number 3"
bool readFact(const QString& line, Structure& structure) {
    static const QStringList words = {QStringLiteral("number"), QStringLiteral("module"),
                                      QStringLiteral("folder"), QStringLiteral("beside"),
                                      QStringLiteral("rebuild")};
    const QString word = line.section(' ', 0, 0), fact = line.section(' ', 1);
    if (!words.contains(word) || fact.isEmpty() || structure.facts.contains(word)) return false;
    structure.facts.insert(word, fact);
    return true;
}

// "columns of FATURPED"
bool takeColumns(const QString& line, Structure& structure) {
    const Structure* twin = Structure::expected(line.section(' ', 2));
    if (twin) structure.columns += twin->columns;
    return twin;
}

// "LIMCRECLI  N12.2  credit limit"
bool readColumn(const QString& line, Structure& structure) {
    static const QRegularExpression pattern(
        QStringLiteral("^(\\w{1,128}) +([CNFDLMIBSTA])(\\d{1,5})?(?:\\.(\\d{1,2}))?(?: .*)?$"));
    auto match = pattern.match(line);
    if (!match.hasMatch() || structure.indexOf(match.captured(1)) >= 0) return false;
    auto type = ColumnType(match.captured(2)[0].toLatin1());
    int fixed = fixedLength(type, structure.kind);
    Column column{match.captured(1), type, fixed ? fixed : match.captured(3).toInt(),
                  match.captured(4).toInt()};
    structure.columns.append(column);
    return column.length > 0 && (fixed == 0) == match.hasCaptured(3);
}

enum class Part { Head, Whole };

// The title, facts and tags stand before the columns.
Structure read(const QString& text, Part part) {
    Structure structure;
    int number = 0;
    for (const QString& line : text.split('\n')) {
        ++number;
        if (line.trimmed().isEmpty() || line.startsWith('#')) continue;
        const bool isOfHead = line[0].isLower() && !line.startsWith("columns of ");
        if (part == Part::Head && !isOfHead && !structure.name.isEmpty()) break;
        const bool isGood = structure.name.isEmpty()         ? readTitle(line, structure)
                            : line.startsWith("tag ")        ? readTag(line, structure)
                            : line.startsWith("columns of ") ? takeColumns(line, structure)
                            : isOfHead                       ? readFact(line, structure)
                                                             : readColumn(line, structure);
        if (!isGood)
            throw TableError(TableError::CorruptFile,
                             QStringLiteral("Estrutura inválida na linha %1: %2").arg(number).arg(line),
                             structure.name);
    }
    return structure;
}

QString textOf(const QString& table) {
    QFile file(":/schema/" + table + ".txt");
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

}  // namespace

int Structure::indexOf(const QString& column) const {
    for (int i = 0; i < columns.size(); ++i)
        if (columns[i].name.compare(column, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

Structure Structure::parse(const QString& text) {
    const Structure structure = read(text, Part::Whole);
    if (structure.columns.isEmpty())
        throw TableError(TableError::CorruptFile, QStringLiteral("Estrutura sem colunas"), structure.name);
    return structure;
}

QString Structure::toText() const {
    auto extension = kind == TableKind::Adt ? QStringLiteral("ADT") : QStringLiteral("DBF");
    QString text = QStringLiteral("%1.%2 %3").arg(name, extension, description).trimmed() + '\n';
    for (const Tag& tag : tags)
        text += "tag " + tag.name + ' ' + tag.key + (tag.condition.isEmpty() ? "" : " for " + tag.condition) +
                '\n';
    for (const Column& column : columns) {
        text += QStringLiteral("%1 %2").arg(column.name, -10).arg(QLatin1Char(char(column.type)));
        if (!fixedLength(column.type, kind)) text += QString::number(column.length);
        if (column.decimals) text += QStringLiteral(".%1").arg(column.decimals);
        text += '\n';
    }
    return text;
}

const Structure* Structure::expected(const QString& tableName) {
    static QHash<QString, std::shared_ptr<const Structure>> known;
    QString name = tableName.section('.', 0, 0).toUpper();
    auto found = known.constFind(name);
    if (found != known.constEnd()) return found->get();

    // The twelve files of a monthly table are alike but for the name of their tag.
    static const QRegularExpression monthly(QStringLiteral("^(LIVRON|CONTBL)(0[1-9]|1[0-2])$"));
    auto month = monthly.match(name);
    QString source = !month.hasMatch() ? name : month.captured(1) == "LIVRON" ? "LIVRODOC" : "CONTBLXX";
    const QString text = name.contains('/') ? QString() : textOf(source);
    std::shared_ptr<Structure> structure;
    if (!text.isEmpty()) {
        structure = std::make_shared<Structure>(parse(text));
        structure->name = name;
        if (month.hasMatch()) structure->tags[0].name = name;
    }
    return known.insert(name, structure)->get();
}

// Called while the program's own tables come into being, when the data may not have registered itself yet.
static void registerData() {
    Q_INIT_RESOURCE(suite_data);
}

const QList<Structure>& Structure::all() {
    static const QList<Structure> tables = [] {
        registerData();
        QList<Structure> list;
        for (const QString& file : QDir(":/schema").entryList({"*.txt"}, QDir::Files, QDir::Name))
            list << read(textOf(file.section('.', 0, 0)), Part::Head);
        return list;
    }();
    return tables;
}
