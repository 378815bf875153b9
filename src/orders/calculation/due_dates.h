// When the instalments of payment terms fall due.
#pragma once

#include <QDate>
#include <QList>

struct InstalmentTerms {
    QString kind = {};  // "D" days, "S" weekly, "Q" fortnightly, "M" monthly, "F" a fixed day of the month
    int count = 1;
    QList<int> days = {};            // missing ones are 0
    QList<double> percentages = {};  // 0: an equal share
    int weekday = Qt::Monday;
    QDate fixedDate = {};      // of "F" without a day
    bool opensDialog = false;  // the user may change dates and values
};

// Of the current payment terms.
InstalmentTerms currentInstalmentTerms();

// One date for each instalment; null ones for terms of an unknown kind. Fixed days of the month are counted
// from `reference`, which is the working day unless it is given.
QList<QDate> CALCULA_VENCIMENTOS(const InstalmentTerms& terms, const QDate& base, const QDate& reference = {});
