// The small arithmetic that the computations of an order share.
#pragma once

#include "framework/text/numbers.h"
#include "orders/record/order_items.h"

inline double cents(double value) {
    return FLOAT_ROUND(value, 2);
}
inline double percentOf(double value, double rate) {
    return cents(value * rate / 100);
}
inline double reducedBy(double value, double percent) {
    return cents((100 - percent) / 100 * value);
}
// How many pieces a price is for.
inline double unitsOfPrice(const QString& priceUnit) {
    return priceUnit == "D" ? 10 : priceUnit == "C" ? 100 : priceUnit == "M" ? 1000 : 1;
}
// A part of nothing is nothing.
inline double ratio(double part, double whole) {
    return whole == 0 ? 0 : part / whole;
}

// What was typed for a line was its price, and is to be its total, or the other way round. Its value stays.
inline void restateTypedValue(TTKTBPEMSERePRO& line, bool asTotal) {
    const double units = unitsOfPrice(line.PEM_UNIVALPEM), quantity = line.PEM_QTDITEPEM;
    double& typed = line.PEM_CUSDIGPEM;
    typed = asTotal ? cents(typed * quantity / units) : FLOAT_ROUND(ratio(typed * units, quantity), 6);
}

// Of the live lines, each in whole cents as it will be stored and printed.
inline double sumOf(const TKTBPEMSERePRO& lines, double TTKTBPEMSERePRO::*field) {
    double sum = 0;
    for (const auto& line : liveLines(lines)) sum += cents(line.*field);
    return cents(sum);
}
