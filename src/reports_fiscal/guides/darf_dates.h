// To which period a withheld tax belongs, and when its DARF is due.
#pragma once

#include <QDate>

struct DarfDates {
    QDate period, due;
    bool operator==(const DarfDates&) const = default;
};

// `day` is that on which the customer pays, or the note was issued.
DarfDates datesOfIncomeTax(const QDate& day);
DarfDates datesOfContributions(const QDate& day, int dueDay);  // PIS, COFINS and CSLL
