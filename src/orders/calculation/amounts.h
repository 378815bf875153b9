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
// A price that is for the units of another code, for those of this one.
inline double priceFor(const QString& priceUnit, double price, const QString& formerUnit) {
    const double units = unitsOfPrice(priceUnit), former = unitsOfPrice(formerUnit);
    return units == former ? price : FLOAT_ROUND(price * units / former, 6);
}
// Of a line that is priced by the hundred, say: what one piece costs. Stock, books and authorities count pieces.
inline double priceOfOne(const TTKTBPEMSERePRO& line) {
    return FLOAT_ROUND(line.PEM_CUSUNIPEM / unitsOfPrice(line.PEM_UNIVALPEM), 6);
}
// Of a stored line: what its customer has paid, as a price. A discount that was typed is off it.
inline double priceLessDiscount(const TTKTBPEMSERePRO& line) {
    const double paid = line.PEM_VALITEPEM - line.PEM_VALDCOMPEM;
    return line.PEM_VALDCOMPEM == 0
               ? line.PEM_CUSUNIPEM
               : FLOAT_ROUND(paid * unitsOfPrice(line.PEM_UNIVALPEM) / line.PEM_QTDITEPEM, 6);
}
// A part of nothing is nothing.
inline double ratio(double part, double whole) {
    return whole == 0 ? 0 : part / whole;
}

// What a line is worth by what was typed for it: its total, or its price.
inline double typedValueOf(const TTKTBPEMSERePRO& line, bool isTotal) {
    const double units = unitsOfPrice(line.PEM_UNIVALPEM);
    return cents(isTotal ? line.PEM_CUSDIGPEM : line.PEM_CUSDIGPEM * line.PEM_QTDITEPEM / units);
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
