// Spreadsheets that office programs open.
#pragma once

#include <QStringList>

namespace files {

struct Spreadsheet {
    struct Heading {
        QString title;
        int width;  // in characters
    };
    QString name;
    QList<Heading> columns = {};
    QList<QStringList> rows = {};
};

// A workbook (Office Open XML) of this one sheet, with the titles in its first row. Every cell is text: "007"
// keeps its zeros, and "=A1" is no formula. False: a file of that name stays as it was.
[[nodiscard]] bool writeSpreadsheet(const QString& path, const Spreadsheet& sheet);

}  // namespace files
