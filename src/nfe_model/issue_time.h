// Date and time in an electronic document, with the time zone of the issuer's state.
#pragma once

#include <QDateTime>
#include <QString>

#include "framework/codes/holidays.h"

QString DataHoraXML(const QDateTime& moment);  // "2014-12-01T10:00:00"
// "-03:00"; "90", "91" and an empty state stand for DF. Empty when there is no such state.
QString FusoHorarioUTC(const QString& state, const QDateTime& moment);

// Daylight saving time, which was abolished: the last season ended in February 2019.
bool EmHorarioDeVerao(const QString& state, const QDateTime& moment);
QDate InicioHorarioDeVerao(int year);  // the season that begins in that year
QDate FimHorarioDeVerao(int year);     // the season that ends in that year
QDate TerceiroDomingo(int year, int month);
inline QDate DataDaPascoa(int year) {
    return easterSunday(year);
}
inline QDate DataDoCarnaval(int year) {
    return DataDaPascoa(year).addDays(-47);
}
