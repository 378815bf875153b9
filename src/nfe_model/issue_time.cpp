#include "nfe_model/issue_time.h"

#include <QStringList>

#include "framework/text/states.h"

QString DataHoraXML(const QDateTime& moment) {
    return moment.toString("yyyy-MM-ddTHH:mm:ss");
}

QString FusoHorarioUTC(const QString& state, const QDateTime& moment) {
    const QString initials = state.isEmpty() || state == "90" || state == "91" ? "DF" : state;
    const State* const row = stateOf(initials);
    return row ? QString("-0%1:00").arg(row->hoursBehindUtc - EmHorarioDeVerao(initials, moment)) : QString();
}

bool EmHorarioDeVerao(const QString& state, const QDateTime& moment) {
    static const QStringList states = {"MT", "MS", "GO", "MG", "ES", "RJ", "SP", "PR", "SC", "RS", "DF"};
    const QDate date = moment.date();
    const int firstYear = date.month() < 10 ? date.year() - 1 : date.year();
    if (firstYear >= 2019 || !states.contains(state)) return false;
    const QDate end = FimHorarioDeVerao(firstYear + 1);
    return date >= InicioHorarioDeVerao(firstYear) &&
           (date < end || (date == end && moment.time() == QTime(0, 0)));
}

QDate InicioHorarioDeVerao(int year) {
    return TerceiroDomingo(year, 10);
}

// One week later when carnival would fall on the change.
QDate FimHorarioDeVerao(int year) {
    const QDate sunday = TerceiroDomingo(year, 2);
    return sunday == DataDoCarnaval(year).addDays(-2) ? sunday.addDays(7) : sunday;
}

QDate TerceiroDomingo(int year, int month) {
    const QDate first(year, month, 1);
    return first.addDays(7 - first.dayOfWeek() + 14);
}
