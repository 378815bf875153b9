#include "orders/calculation/due_dates.h"

#include <span>

#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "orders/calculation/amounts.h"

namespace {

QDate endOfWeek(const QDate& base, const QString& weekdayCode) {
    const int code = weekdayCode.toInt();  // counts from Sunday
    const int weekday = code >= 3 && code <= 6 ? code - 1 : Qt::Monday;
    return base.addDays((weekday - base.dayOfWeek() + 7) % 7);
}

// Terms with a pay day for what is bought in each half of the month.
QDate payDayOfFortnight(const QDate& base, const InstalmentDays& days) {
    if (base.day() > 15) return dayInMonth(base.addMonths(1), days[1]);
    return dayInMonth(days[0] < 16 ? base.addMonths(1) : base, days[0]);
}

QDate nextFixedDay(const QDate& after, int day) {
    const QDate nextMonth = after.addMonths(1);
    for (const QDate& month : {after, nextMonth})
        if (const QDate due(month.year(), month.month(), day); due > after) return due;
    return dayInMonth(nextMonth, 1);
}

}  // namespace

QList<QDate> CALCULA_VENCIMENTOS(const PaymentCondition& terms, const QDate& base, const QDate& reference) {
    REGISTRA("CALCULA_VENCIMENTOS");
    const int count = qBound(1, terms.TOTPARCTCP, kMostInstalments);
    const InstalmentDays& days = terms.KTBCONDTCP;
    const QString& kind = terms.TIPOTCP;
    if (kind == "Q" && count == 1 && days[1] != 0) return {payDayOfFortnight(base, days)};

    QDate start;
    if (kind == "D") start = base;
    if (kind == "S") start = endOfWeek(base, terms.DIASEMTCP);
    if (kind == "Q") start = dayInMonth(base, base.day() <= 15 ? 15 : 31);
    if (kind == "M") start = dayInMonth(base, 31);

    QList<QDate> dates;
    QDate previous = reference.isNull() ? qMax(znGERAL.DATADIA, base.addDays(-1)) : reference;
    for (const int day : std::span(days).first(size_t(count))) {
        if (kind != "F")
            dates << start.addDays(day);
        else if (day == 0)
            dates << TznOBRVCL::CTOD(terms.LIT_NFTCP);
        else
            dates << (previous = nextFixedDay(previous, day));
    }
    return dates;
}

double partOfInstalment(const PaymentCondition& terms, int place, int count, double amount) {
    const double percent = terms.KTBPERCONTCP[size_t(place)];
    return percent != 0 ? percentOf(amount, percent) : cents(amount / count);
}
