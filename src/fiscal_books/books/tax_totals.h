// The totals of the books' closings: one record for each month, tax, part of the month and state.
#pragma once

#include <QString>

// The taxes "ICM", "IPI", "PIS", "FIN", "ISS" and "DIF": by their place in this list, and in words.
QString codeOfClosedTax(int place);
QString LIVROTOT_TRTIPOIMPTOT(const QString& tax);
// How often the company assesses "ICM" or "IPI", in nine characters; empty for the others.
QString assessmentPeriodOf(const QString& tax);

struct TmanLIVROTOT {
    QString month;  // "03/2026"
    QString TIPOIMPTOT, QUINZETOT, ESTADOTOT;

    enum WhenMissing { Fail, Create };
    // Puts the table, which is open, on the record.
    [[nodiscard]] bool LIVROTOT_LEITEM(WhenMissing whenMissing) const;
};
