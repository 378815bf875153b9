// National holidays, and those of the banks.
#pragma once

#include <QDate>
#include <QString>

// The holiday's name, empty on any other day.
QString IDENTIFICA_FERIADO(const QDate& date);

// Of a year from 1900 to 2099.
QDate easterSunday(int year);
