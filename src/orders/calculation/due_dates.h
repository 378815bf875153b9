// When the instalments of payment terms fall due.
#pragma once

#include <QDate>

#include "billing_tables/payment_conditions.h"

// One date for each instalment; null ones for terms of an unknown kind. Fixed days of the month are counted
// from `reference`, which is the working day unless it is given.
QList<QDate> CALCULA_VENCIMENTOS(const PaymentCondition& terms, const QDate& base,
                                 const QDate& reference = {});
