// The counts at the end of a report on a run.
#pragma once

#include "framework/reports/text_report.h"
#include "framework/text/numbers.h"

struct CountLine {
    int linesDown;
    QString caption;
    int count;
    QString remark = {};
};

// Below CABEC_TOTAISdoPROCESSAMENTO, in its column.
inline void printCounts(TznPRINT& print, std::initializer_list<CountLine> lines) {
    for (const CountLine& line : lines)
        print.CHARcomCABEC(line.linesDown, print.COLAUX,
                           line.caption + TRANSF(line.count, "@E 9999,999") + line.remark);
}
