// What quotes are worth together: each currency has a sum of its own, for only billing gives them a rate.
#pragma once

#include <QString>
#include <map>

class Cursor;
class TznPRINT;

struct QuoteValues {
    void add(const Cursor& quote);
    // Below the sum in reais that was printed in this picture and ends in the column `end`, flush with it.
    void printOtherCurrencies(TznPRINT& print, const char* picture, int end) const;

    int count = 0;
    double inReais = 0;
    std::map<QString, double> inOthers = {};
};
