// The lines of the files for the costing system HiperCusto. Its layouts have many fields that billing knows
// nothing of; those get constants. Each line is of the record on which the table stands.
#pragma once

#include <QStringList>

#include "orders/record/order.h"

class Table;

QStringList costingLineOfCustomer(const Table& customer);
QStringList costingLineOfRawMaterial(const Table& product);
QStringList costingLineOfSemiFinished(const Table& product);
QStringList costingLineOfFinished(const Table& product);

// What the user says about all sales.
struct CostingTerms {
    int averageDays = 0;
    double contributions = 0, tradeBillDiscount = 0;  // percent
};
// One line for each product.
QList<QStringList> costingLinesOfSale(const TmanFATURPED& order, const Table& customer,
                                      const CostingTerms& terms);

// The file knows no quotes: a comma inside a field becomes a blank.
QString commaSeparated(QStringList fields);
