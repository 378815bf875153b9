#include "framework/codes/dates.h"
#include "framework/state/trace.h"
#include "framework/tables/catalogue.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "startup/installation/status_pages.h"

// Tables of which there is a file for each month of the year, with the column of their dates.
struct MonthlyTable {
    int number;
    const char *dateColumn, *mark;
};
static constexpr MonthlyTable monthlyTables[] = {{98, "DATALAN", "-"}, {4, "DATCONTDOC", ":"}};

// Looks into the file on its own, so that the table that the program works with stays as it is.
static QString contentOf(const QString& path, const char* dateColumn = nullptr) {
    Table table(path);
    if (!files::fileExists(path)) return ": Não localizado";
    if (!table.open(OpenMode::Shared, IndexUse::Ignore)) return ": Em uso no momento";
    QString month;
    if (dateColumn && table.first()) {
        const QDate date = table.date(dateColumn);  // or a text, in accounting
        const QDate day =
            date.isValid() ? date : TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, table.text(dateColumn));
        month = day.toString(" MM/yyyy");
    }
    const bool isAdt = table.kind() == TableKind::Adt;
    return month + (isAdt ? " ( Adt / Ansi ): " : " ( Dbf / Oem ): ") + QString::number(table.count());
}

static QStringList monthsOf(const MonthlyTable& monthly, const Table& table) {
    QStringList lines;
    int month = 0;
    for (const QString& path : ARQUIVOSdaTABELA(table)) {
        lines << monthly.mark + TznOBRVCL::INTtoSTR_ZEROS(++month, 2) + ") " +
                     TBNOMEARQ(monthly.number).description + contentOf(path, monthly.dateColumn);
    }
    return lines;
}

// All modules have the installation tables under one number; only this one's is its own.
static bool isUsed(const Table& table) {
    const Table& own = DMARQUIVOS.TBARQINS;
    if (table.number() == own.number()) return &table == &own;
    return table.number() && TBZNTABELAS(table.number()).ISTBEXISTE;
}

QStringList PREPARA_NUMEROdeREGISTROS() {
    REGISTRA("PREPARA_NUMEROdeREGISTROS");
    CURSORESPERA wait;
    QStringList lines;
    for (const DataModule* module : DataModule::all()) {
        for (const Table* table : module->tables()) {
            if (!isUsed(*table)) continue;
            const auto* monthly = std::ranges::find(monthlyTables, table->number(), &MonthlyTable::number);
            if (monthly != std::end(monthlyTables))
                lines << monthsOf(*monthly, *table);
            else
                lines << TBNOMEARQ(table->number()).description + contentOf(table->path());
        }
    }
    lines.sort();
    return lines;
}

QStringList PREPARA_DIRETORIOSdosARQUIVOS() {
    REGISTRA("PREPARA_DIRETORIOSdosARQUIVOS");
    CURSORESPERA wait;
    const QList<const Table*> always = {
        &DMARQUIVOS.TBARQINS,   &DMARQUIVOS.TBZUNOEMPR, &DMARQUIVOS.TBZUNOPINS, &DMARQUIVOS.TBZUNOPLAY,
        &DMARQUIVOS.TBZUNOPLOG, &DMARQUIVOS.TBZUNOPTXT, &DMARQUIVOS.TBZUNOPUSU, &DMARQUIVOS.TBZUNOUEMP,
        &DMARQUIVOS.TBZUNOULOG, &DMARQUIVOS.TBEMPREINS};
    QStringList lines;
    for (const DataModule* module : DataModule::all()) {
        for (const Table* table : module->tables()) {
            if (!isUsed(*table) && !always.contains(table)) continue;
            lines << QString("%1: %2 (tag: %3)")
                         .arg(TBNOMEARQ(table->number()).description, files::absolutePath(table->path()))
                         .arg(table->number());
        }
    }
    lines.sort();
    return lines;
}
