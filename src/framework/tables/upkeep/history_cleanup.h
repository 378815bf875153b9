// What the clean-ups have moved from the current tables to the history tables.
#pragma once

#include <QDate>
#include <QString>

class TmanLIMPEZAARQINS {
  public:
    // Reads the 60 characters in which the module's installation record keeps the last clean-ups.
    void LE_DADOSLIMPEZA(const QString& record);
    // Whether records from that day on may stand in the history. The module's installation table must be
    // open; the column is that of the orders' clean-ups or another one of the same form.
    bool ARQ_PRECISA_LER_HISTORICO(const QDate& date, const char* column = "LIMPCOMP");
    // For whoever puts an order of that day into the history without a clean-up: readers look for it there.
    [[nodiscard]] bool extendHistoryTo(const QDate& day);

    QDate KARQ_DATAdaLIMPEZA, KHIS_DATAdaLIMPEZA;
    QString KARQ_USUARIOdaLIMPEZA, KHIS_USUARIOdaLIMPEZA;
    // Records dated before it were moved to the history, or removed from there.
    QDate KARQ_DATAllimiteUTILIZADA, KHIS_DATAllimiteUTILIZADA;
};
