// When the instalments of payment terms fall due, and with how much.
#pragma once

#include <QDate>

#include "billing_tables/payment_conditions.h"

// One date for each instalment; null ones for terms of an unknown kind. Fixed days of the month are those
// after `reference`; where none is given, those after the working day that a later base doesn't leave out.
QList<QDate> CALCULA_VENCIMENTOS(const PaymentCondition& terms, const QDate& base,
                                 const QDate& reference = {});
// The part of the amount that falls to one of them, counted from 0. Rounding is left to the last.
double partOfInstalment(const PaymentCondition& terms, int place, int count, double amount);
