// To which period a withheld tax belongs, and when its DARF is due.
#pragma once

#include <QDate>

struct DarfDates {
    QDate period, due;
    bool operator==(const DarfDates&) const = default;
};

// What falls due on a day without banks is paid on the next one; a note is of the day on which it was issued.
enum class DayOfDarf { Payment, Issue };
DarfDates datesOfIncomeTax(const QDate& day, DayOfDarf kind = DayOfDarf::Payment);
DarfDates datesOfContributions(const QDate& day, int dueDay);  // PIS, COFINS and CSLL, when they are paid
