// SQL over the table files of a folder.
#pragma once

#include <QString>
#include <QVariant>
#include <vector>

// The outcome of a statement: rows for a query, otherwise how many records it touched.
struct SqlResult {
    QStringList columns;
    std::vector<QVariantList> rows;
    int affected = 0;
};

// Runs one statement on the tables of the folder, names with or without extension. CREATE, ALTER and DROP
// TABLE change files; everything else is a query or a change of records, with the tables' own locks. Values
// go into `values`, one for each "?" of the text, never into the text itself. Whatever is wrong with the
// statement throws TableError with a sentence that can be shown.
SqlResult runSql(const QString& folder, const QString& statement, const QVariantList& values = {});
