// The weekdays of a contract or a class, each with its hour.
#pragma once

#include <QDate>
#include <QString>
#include <array>

#include "framework/state/options.h"

class TTRATAdiadaSEMANA {
  public:
    struct DIA {
        bool marked = false;
        int hour = 0;
    };

    // Sunday first. Change it freely; the texts follow with the next call.
    std::array<DIA, 7> KTBDIASdaSEMANA;

    int vtTOTALdeDIASdaSEMANA = 0;
    QString vtDIASdaSEMANA7;        // "S" or "N" for each day
    QString vtDIASdaSEMANAemTEXTO;  // "Segunda: 19:00hs, Quarta: 19:00hs"
    QString vtHORARIOSdosDIAS;      // two digits for each day

    // Reads the days from the two texts of a record, or writes vtDIASdaSEMANA7 and vtHORARIOSdosDIAS for it.
    void PREPARA_MATRIZdeDIAS(TcmpsFUNCOES function, const QString& days = {}, const QString& hours = {});
    // The same into the texts themselves, which stay as they are when they mean these days already.
    void packInto(QString& days, QString& hours);
    bool VERIFICAseTEMdiaINDICADO();
    // The day of the n-th class after the due date; the same date when there are no classes or no days.
    QDate APURAnovaDATAdeVENCIMENTO(const QDate& dueDate, int classes) const;
    static QString TRTOTALdeDIASdaSEMANA(int days);
};
