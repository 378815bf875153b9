// The changes that a step makes in the columns of a table, written as the files of schema/ write types:
//
//   "add PARVALOR1 N10.2, drop BASEICM, retype NOMETCP C40, rename NUMPED NUMPEDPAR N7"
//
// A column to drop may be missing. "reuse" is a rename that gives the column another meaning: what it held is
// cut to fit.
#pragma once

#include <QMap>

#include "platform/tables/structure.h"

struct Clause {
    enum Verb { Add, Drop, Alter, Reuse } verb;
    QString former;  // the column's name before the step; empty for Add
    Column column;   // as it is afterwards; nothing for Drop
};

QList<Clause> parseClauses(const QString& text, TableKind kind);

struct ChangedStructure {
    Structure structure;
    QMap<QString, QString> renamed;  // from former names to new ones
};
// Throws TableError when the table is not what the clauses expect.
ChangedStructure applyClauses(const Structure& structure, const QList<Clause>& clauses);
