#include "fiscal_files/text_files/run_report.h"

#include "framework/text/numbers.h"

QString counted(const QString& caption, int count) {
    return caption + TRANSF(count, "@E 9999,999");
}

void printClosingLines(TznPRINT& report, const QStringList& lines) {
    int below = 2;
    for (const QString& line : lines) {
        if (line.isEmpty())
            ++below;
        else
            report.TEXTO_COM_CRLF(std::exchange(below, 1), report.COLAUX, line);
    }
}
