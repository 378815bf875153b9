#include "platform/files/spreadsheet.h"

#include <xlsxwriter.h>

#include <QFile>
#include <QTemporaryFile>

#include "platform/files/file_operations.h"

namespace files {
namespace {

bool fill(lxw_worksheet* cells, const Spreadsheet& sheet) {
    QStringList titles;
    for (const Spreadsheet::Heading& heading : sheet.columns) {
        const auto column = lxw_col_t(titles.size());
        worksheet_set_column(cells, column, column, heading.width, nullptr);
        titles << heading.title;
    }
    lxw_row_t row = 0;
    for (const QStringList& texts : QList<QStringList>{titles} + sheet.rows) {
        for (lxw_col_t column = 0; column < texts.size(); ++column)
            if (worksheet_write_string(cells, row, column, texts[column].toUtf8().constData(), nullptr) !=
                LXW_NO_ERROR)
                return false;
        ++row;
    }
    return true;
}

}  // namespace

bool writeSpreadsheet(const QString& path, const Spreadsheet& sheet) {
    QTemporaryFile draft;
    if (!draft.open()) return false;
    lxw_workbook* book = workbook_new(QFile::encodeName(draft.fileName()).constData());
    if (!book) return false;
    lxw_worksheet* cells = workbook_add_worksheet(book, sheet.name.toUtf8().constData());
    const bool isFilled = cells && fill(cells, sheet);
    return workbook_close(book) == LXW_NO_ERROR && isFilled && writeFile(path, draft.readAll());
}

}  // namespace files
