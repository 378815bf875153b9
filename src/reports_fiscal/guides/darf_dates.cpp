#include "reports_fiscal/guides/darf_dates.h"

#include "framework/codes/dates.h"

using namespace TznDATAS;

// Due on a day of the next month, or on the working day before it.
static DarfDates monthly(const QDate& day, int dueDay) {
    const QDate period = lastDayOfMonth(day);
    return {period,
            VALIDA_APURA_DIA_UTIL(dtDATA_ANTERIOR, DATA_TO_DATA(dtNOVODIAdoMES_SEGUINTE, period, dueDay))};
}

DarfDates datesOfIncomeTax(const QDate& day, DayOfDarf kind) {
    const QDate base = kind == DayOfDarf::Issue ? day : VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, day);
    if (base.year() != 2007 || base.month() != 12) return monthly(base, 20);
    // That month was assessed by thirds.
    if (base.day() <= 10) return {{2007, 12, 10}, {2007, 12, 13}};
    return {{2007, 12, base.day() <= 20 ? 20 : 31}, {2008, 1, 10}};
}

DarfDates datesOfContributions(const QDate& day, int dueDay) {
    return monthly(VALIDA_APURA_DIA_UTIL(dtDATA_SEGUINTE, day), dueDay);
}
