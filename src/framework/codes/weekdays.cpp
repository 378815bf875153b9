#include "framework/codes/weekdays.h"

#include "framework/codes/dates.h"
#include "framework/text/conversions.h"

void TTRATAdiadaSEMANA::PREPARA_MATRIZdeDIAS(TcmpsFUNCOES function, const QString& days,
                                             const QString& hours) {
    if (function == cmpsCAMPOtoMATRIZ) {
        for (int i = 0; i < 7; ++i) KTBDIASdaSEMANA[i] = {days.mid(i, 1) == "S", hours.mid(2 * i, 2).toInt()};
    } else if (function == cmpsMATRIZtoCAMPO) {
        vtDIASdaSEMANA7.clear();
        vtHORARIOSdosDIAS.clear();
        for (const DIA& day : KTBDIASdaSEMANA) {
            vtDIASdaSEMANA7 += day.marked ? 'S' : 'N';
            vtHORARIOSdosDIAS += TznOBRVCL::INTtoSTR_ZEROS(day.hour, 2);
        }
    }
}

void TTRATAdiadaSEMANA::packInto(QString& days, QString& hours) {
    TTRATAdiadaSEMANA stored;
    stored.PREPARA_MATRIZdeDIAS(cmpsCAMPOtoMATRIZ, days, hours);
    for (TTRATAdiadaSEMANA* week : {&stored, this}) week->PREPARA_MATRIZdeDIAS(cmpsMATRIZtoCAMPO);
    if (vtDIASdaSEMANA7 != stored.vtDIASdaSEMANA7) days = vtDIASdaSEMANA7;
    if (vtHORARIOSdosDIAS != stored.vtHORARIOSdosDIAS) hours = vtHORARIOSdosDIAS;
}

bool TTRATAdiadaSEMANA::VERIFICAseTEMdiaINDICADO() {
    PREPARA_MATRIZdeDIAS(cmpsMATRIZtoCAMPO);
    QStringList marked;
    for (int i = 0; i < 7; ++i)
        if (KTBDIASdaSEMANA[i].marked)
            marked << TznDATAS::TRDIAdaSEMANA(i + 1) + ": " + vtHORARIOSdosDIAS.mid(2 * i, 2) + ":00hs";
    vtDIASdaSEMANAemTEXTO = marked.join(", ");
    vtTOTALdeDIASdaSEMANA = static_cast<int>(marked.size());
    return vtTOTALdeDIASdaSEMANA > 0;
}

QDate TTRATAdiadaSEMANA::APURAnovaDATAdeVENCIMENTO(const QDate& dueDate, int classes) const {
    const bool hasDays =
        std::any_of(KTBDIASdaSEMANA.begin(), KTBDIASdaSEMANA.end(), [](const DIA& d) { return d.marked; });
    if (dueDate.isNull() || !hasDays) return dueDate;
    QDate date = dueDate;
    while (classes > 0) {
        date = date.addDays(1);
        if (KTBDIASdaSEMANA[date.dayOfWeek() % 7].marked) --classes;
    }
    return date;
}

QString TTRATAdiadaSEMANA::TRTOTALdeDIASdaSEMANA(int days) {
    static const char* const words[] = {"Nenhuma",      "uma vez",     "duas vezes", "tres vezes",
                                        "quatro vezes", "cinco vezes", "seis vezes", "sete vezes"};
    return QString("%1 (%2)").arg(days).arg(days >= 0 && days <= 7 ? words[days] : "vezes");
}
