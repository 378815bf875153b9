#include "upgrades/versions/clauses.h"

#include <QStringList>

#include "platform/tables/table_error.h"

static Column columnOf(const QString& name, const QString& type, TableKind kind) {
    const QString title = kind == TableKind::Adt ? "TABLE.ADT\n" : "TABLE.DBF\n";
    return Structure::parse(title + name + ' ' + type).columns.first();
}

static Clause parseClause(const QString& text, TableKind kind) {
    const QStringList words = text.split(' ', Qt::SkipEmptyParts);
    const auto is = [&](const char* verb, int count) { return words.size() == count && words[0] == verb; };
    if (is("add", 3)) return {Clause::Add, {}, columnOf(words[1], words[2], kind)};
    if (is("drop", 2)) return {Clause::Drop, words[1], {}};
    if (is("retype", 3)) return {Clause::Alter, words[1], columnOf(words[1], words[2], kind)};
    if (is("rename", 4)) return {Clause::Alter, words[1], columnOf(words[2], words[3], kind)};
    if (is("reuse", 4)) return {Clause::Reuse, words[1], columnOf(words[2], words[3], kind)};
    throw TableError(TableError::BadStatement, "Cláusula inválida: " + text);
}

QList<Clause> parseClauses(const QString& text, TableKind kind) {
    QList<Clause> clauses;
    for (const QString& clause : text.split(',', Qt::SkipEmptyParts)) clauses << parseClause(clause, kind);
    return clauses;
}

static void apply(const Clause& clause, ChangedStructure& changed) {
    Structure& structure = changed.structure;
    const qsizetype place =
        clause.verb == Clause::Add ? structure.columns.size() : structure.indexOf(clause.former);
    if (place < 0 && clause.verb == Clause::Drop) return;
    if (place < 0) {
        throw TableError(TableError::NoSuchColumn, "A tabela não tem a coluna " + clause.former,
                         structure.name, clause.former);
    }
    if (clause.verb != Clause::Add) structure.columns.removeAt(place);
    if (clause.verb == Clause::Drop) return;

    const QString& name = clause.column.name;
    if (structure.indexOf(name) >= 0)
        throw TableError(TableError::BadStatement, "A tabela já tem a coluna " + name, structure.name, name);
    structure.columns.insert(place, clause.column);
    if (clause.verb != Clause::Add && name != clause.former) changed.renamed.insert(clause.former, name);
}

ChangedStructure applyClauses(const Structure& structure, const QList<Clause>& clauses) {
    ChangedStructure changed{structure, {}};
    for (const Clause& clause : clauses) apply(clause, changed);
    return changed;
}
