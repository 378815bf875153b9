#include "upgrades/check_ups/check_report.h"

#include "framework/codes/suite_codes.h"
#include "framework/reports/count_lines.h"
#include "framework/tables/opening.h"

void CheckReport::run(const Printout& printout, const std::function<bool()>& check) {
    oPRINT.run(printout, [&] {
        oPRINT.TITESQ_HORA();
        return check();
    });
}

int CheckReport::forEach(Table& table, const QString& doing, const std::function<void()>& work) {
    return forEachTitled(table, QString("Aguarde. %1 %2...").arg(doing, OBTENCAOdoNOMEdoARQUIVO(table)),
                         work);
}

int CheckReport::forEachTitled(Table& table, const QString& progressTitle,
                               const std::function<void()>& work) {
    int count = 0;
    if (oPRINT.wasStopped()) return count;
    bool isRead = false;
    showingTableErrors([&] {
        TznBARRA bar;
        bar.INICIALIZA(int(table.recordCount()), progressTitle);
        const auto record = table.newCursor();
        for (bool found = record->first(); found; found = record->next()) {
            bar.SO_CONTA();
            if (bar.RECUPERA_FLAGINTERROMPE()) break;
            if (!table.goTo(record->recordNumber())) continue;
            ++count;
            work();
        }
        isRead = true;
    });
    if (!isRead) oPRINT.breakOff();
    return count;
}

void CheckReport::beginTotals(TideempNOSTOTAIS company, int column) {
    oPRINT.CABEC_TOTAISdoPROCESSAMENTO(column, company);
}

void CheckReport::total(int lines, const QString& caption, int count, const QString& remark) {
    printCounts(oPRINT, {{lines, caption, count, remark}});
}

void CheckReport::amongTotals(int lines, const QString& text) {
    oPRINT.CHARcomCABEC(lines, oPRINT.COLAUX, text);
}

QString answerWithCode(bool isYes) {
    return TRSIMNAO(isYes ? "S" : "N", sdaCOM_CODIGO, trsnASSUME_NAO);
}
