#include "framework/tables/delivered_records.h"

#include <QDir>

#include "platform/tables/table.h"

static const QString delivered = ":/resources/tables/";

// The lines of a data file, its comments left out; the first one names the columns. The last ones may be
// missing in a record.
static QList<QStringList> readLines(const QString& name) {
    QFile file(delivered + name);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error(("missing: " + name).toStdString());
    QList<QStringList> lines;
    for (const QString& line : QString::fromUtf8(file.readAll()).split('\n', Qt::SkipEmptyParts)) {
        if (!line.startsWith('#')) lines << line.split('|');
    }
    return lines;
}

QStringList deliveredTables() {
    return QDir(delivered).entryList({"*.txt"}).replaceInStrings(".txt", "");
}

void appendDeliveredRecords(Table& table, const QString& name) {
    const QList<QStringList> lines = readLines(name + ".txt");
    QList<int> columns;
    for (const QString& column : lines.first()) columns << table.columnIndex(column);
    for (const QStringList& line : lines.mid(1)) {
        table.append();
        for (int i = 0; i < line.size(); ++i) table.set(columns[i], line[i]);
        table.post();
    }
}

static void fillTable(const QString& folder, const QString& name) {
    Table table(folder + name + (Structure::expected(name)->kind == TableKind::Adt ? ".ADT" : ".DBF"));
    if (!table.open(OpenMode::Exclusive)) throw std::runtime_error(("in use: " + name).toStdString());
    appendDeliveredRecords(table, name);
}

void fillDeliveredTables(const QString& folder) {
    for (const QString& name : deliveredTables()) fillTable(folder, name);
}
