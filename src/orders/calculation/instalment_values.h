// How the values of an order are spread over its instalments, without window or table. The steps in their
// order; between the first two the user may change dates and gross values. Whatever rounding leaves goes to
// the last instalment.
#pragma once

#include <QMap>

#include "orders/calculation/due_dates.h"
#include "orders/record/order.h"

// What the gross values add up to: goods and services that are charged.
double amountToSpread(const StoredOrder& order);

// New instalments, with due dates and gross values. Where the user may change them, what was typed for an
// altered order stays, while its terms and their base date do: the same days, and the same shares of another
// amount.
void planInstalments(TmanFATURPED& order, const PaymentCondition& terms);

// What is wrong with dates and gross values that were typed; empty when nothing is.
QString PEDFATURA_MANUT_KMENS(const QList<TKTBFATURA>& instalments, double amount);
double grossValueOf(const QList<TKTBFATURA>& instalments);

// Net values and the withholdings of IRRF, INSS and ISS, in proportion to the gross values.
void spreadOverInstalments(TmanFATURPED& order);

// A customer withholds PIS, COFINS and CSLL only once his billing of a month has passed a limit, and then for
// all of it.
struct WithholdingLimit {
    struct Month {
        double billed = 0, withheldFrom = 0;
    };
    double limit = 0;                // 0: he withholds from everything
    QList<QDate> monthOf = {};       // each instalment, by its first day
    QMap<QDate, Month> before = {};  // without this order
    QList<double> agreed = {};  // from which each instalment has it withheld, whatever the months say now
};

// PIS, COFINS and CSLL, which come off the net values; commission; retained discount. May run again, when the
// months have changed.
void completeInstalments(TmanFATURPED& order, WithholdingLimit limit, bool commissionIsOnNetValue);
// The commission alone, from the salesman's rate.
void INT_CALCULA_COMISSAO_VENDEDOR(TmanFATURPED& order, bool isOnNetValue);
