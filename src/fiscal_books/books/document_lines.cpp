#include "fiscal_books/books/document_lines.h"

#include "fiscal_books/books/document_columns.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/texts.h"

namespace {

// Both tables have the same key: the document's, a kind, and the number of the line.
struct LineTable {
    Table& table;
    const char *document, *kind, *line;
};
const LineTable items{DMLIVROS.TBLIVROMER, "NUMNOTAMER", "TIPODOCMER", "NUMMATMER"};
const LineTable texts{DMLIVROS.TBLIVROOBS, "NUMNOTA", "TIPREGOBS", "NUMHISOBS"};

const QString kGoods = "M";  // the other kinds of item belong to the books' own module
constexpr int kMostTextLines = 99;

// An empty kind stands for all.
void forEachLine(const LineTable& lines, const TmanLIVRODOC& document, const QString& kind,
                 const std::function<void(const Cursor&)>& work) {
    const QString day = document.DATACLAS();
    const auto line = cursorByKey(lines.table);
    const auto belongs = [&] {
        return line->text(lines.document) == document.NUMNOTADOC && line->text("DATACLAS") == day &&
               (kind.isEmpty() || line->text(lines.kind) == kind);
    };
    bool found =
        kind.isEmpty() ? line->seek(document.NUMNOTADOC, day) : line->seek(document.NUMNOTADOC, day, kind);
    for (; found && belongs(); found = line->next()) work(*line);
}

bool removeLinesAfter(int kept, const LineTable& lines, const TmanLIVRODOC& document, const QString& kind) {
    QList<quint32> records;
    forEachLine(lines, document, kind, [&](const Cursor& line) {
        if (line.integer(lines.line) > kept) records << line.recordNumber();
    });
    return std::ranges::all_of(
        records, [&](quint32 record) { return lines.table.goTo(record) && removeRecord(lines.table); });
}

// `fill` sets the columns of the line with that index.
bool writeLines(const LineTable& lines, const TmanLIVRODOC& document, const QString& kind, int count,
                const std::function<void(int)>& fill) {
    Table& table = lines.table;
    const QString day = document.DATACLAS();
    for (int number = 1; number <= count; ++number) {
        if (!editStamped(table, seekByKey(table, {document.NUMNOTADOC, day, kind, number}))) return false;
        table.set(lines.document, document.NUMNOTADOC);
        table.set("DATACLAS", day);
        table.set(lines.kind, kind);
        table.set(lines.line, number);
        fill(number - 1);
        table.post();
    }
    return removeLinesAfter(count, lines, document, kind);
}

}  // namespace

void LIVROMER_LEITEM(TmanLIVRODOC& document) {
    document.KTBMERSERePRO.clear();
    forEachLine(items, document, kGoods, [&](const Cursor& record) {
        TKTBMERSERePRO& item = document.KTBMERSERePRO.emplace_back(readItemColumns(record));
        if (item.MER_CODFISMER.isEmpty()) item.MER_CODFISMER = document.CODFISDOC;
    });
}

bool LIVROMER_GRAVAITEM(const TmanLIVRODOC& document) {
    const int count = document.hasSummaryItem ? 0 : int(document.KTBMERSERePRO.size());
    REGISTRA(QString("LIVROMER_GRAVAITEM - Dcto: %1 - Ítens: %2").arg(document.NUMNOTADOC).arg(count));
    return count == 0 || writeLines(items, document, kGoods, count, [&](int index) {
               writeItemColumns(items.table, document.KTBMERSERePRO[index]);
           });
}

void LIVROOBS_LEITEM(TmanLIVRODOC& document, const BookText& text) {
    QStringList& lines = document.*text.lines;
    lines.clear();
    forEachLine(texts, document, text.TIPREGOBS, [&](const Cursor& record) {
        lines << (text.isRunningText ? record.rawText("HISTOBS") : SIS_TIRA_CRLF(record.text("HISTOBS")));
    });
}

bool LIVROOBS_GRAVAITEM(const TmanLIVRODOC& document, const BookText& text) {
    REGISTRA("LIVROOBS_GRAVAITEM: " + document.NUMNOTADOC);
    QStringList lines = document.*text.lines;
    lines.removeIf([](const QString& line) { return line.trimmed().isEmpty(); });
    return writeLines(texts, document, text.TIPREGOBS, std::min(int(lines.size()), kMostTextLines),
                      [&](int index) { texts.table.set("HISTOBS", lines[index]); });
}

bool removeLinesOf(const TmanLIVRODOC& document) {
    return removeLinesAfter(-1, items, document, {}) && removeLinesAfter(-1, texts, document, {});
}
