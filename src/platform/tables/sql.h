// SQL over the table files of a folder.
#pragma once

#include <QString>
#include <QVariant>
#include <functional>
#include <optional>
#include <vector>

#include "platform/tables/structure.h"

// The outcome of a statement: rows for a query, otherwise how many records it touched.
struct SqlResult {
    QStringList columns;
    std::vector<QVariantList> rows;
    int affected = 0;
};

// Runs one statement on the tables of the folder, names with or without extension. CREATE, ALTER and DROP
// TABLE change files; everything else is a query or a change of records, with the tables' own locks, made
// wholly or not at all. Values go into `values`, one for each "?" of the text, never into the text itself.
// `kind` tells which file a name without extension means; without it the one that exists, for a new table the
// kind that the program expects of it. Whatever is wrong throws TableError with a sentence that can be shown.
//
// `isStopped` is asked some times a second, so that a long statement can show progress and be given up.
//
// Dates are written CONVERT( 'dd/mm/yyyy', SQL_DATE ) or 'yyyy-mm-dd'; empty ones are NULL.
SqlResult runSql(const QString& folder, const QString& statement, const QVariantList& values = {},
                 std::optional<TableKind> kind = {}, const std::function<bool()>& isStopped = {});
