// Where texts have a place for what changes from one document to the next, such as the month or a number.
#pragma once

#include <QString>

// The first from there on, or -1. The sign of "2,5%" is none.
qsizetype placeOfComplement(const QString& text, const QString& symbol, qsizetype from = 0);
