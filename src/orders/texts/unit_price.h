// What one unit costs, as quotes and reports print it.
#pragma once

#include "orders/calculation/amounts.h"

// A price by the thousand has seven decimals for one.
inline double unitPriceOf(double price, const QString& priceUnit) {
    return FLOAT_ROUND(price / unitsOfPrice(priceUnit), 7);
}
inline double unitPriceOf(const TTKTBPEMSERePRO& line) {
    return unitPriceOf(line.PEM_CUSUNIPEM, line.PEM_UNIVALPEM);
}

// As wide as an amount, and with as many decimals as it has: who reads it must be able to work the line's
// value out from it, also that of a million labels.
inline const char* pictureOfUnitPrice(double price) {
    return price == cents(price)            ? "@E 999,999,999.99"
           : price == FLOAT_ROUND(price, 4) ? "@E 9,999,999.9999"
           : price == FLOAT_ROUND(price, 6) ? "@E 999,999.999999"
                                            : "@E 99,999.9999999";
}
