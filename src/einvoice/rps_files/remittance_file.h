// Puts issued RPS into the file for the company's city. The tables of the orders, customers, municipalities
// and municipal services are open.
#pragma once

#include "orders/record/order.h"

struct RemittanceFile {
    QDate from, to;
    int ARQRPSPED = 0;  // of one that is written again; 0: it gets the next number

    QString path() const;
};

enum class RemittanceResult {
    Written,
    OnlyMarked,  // the disk has refused the file; it can be written again under its number
    Nothing
};

// Number and orders are marked in one group of changes, before the file exists: no file can reach the city
// whose RPS would be sent once more. `orders` are loaded, in the order of their RPS. A failure was shown.
[[nodiscard]] RemittanceResult writeRemittance(RemittanceFile& file, const QList<TmanFATURPED>& orders);

// What the city is told: a cancelled RPS has no value.
double remittedValue(const StoredOrder& order);
