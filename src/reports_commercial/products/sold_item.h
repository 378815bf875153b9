// What the reports about the buyers of products have in common.
#pragma once

#include <QDate>
#include <QStringList>

class Table;
class TznPRINT;

// A product in a note.
struct SoldItem {
    SoldItem(const Table& note, const Table& item);
    // Another line of the same product in the same note. The unit value becomes their average.
    void add(const SoldItem& other);
    // From the quantity to the end of the line.
    void printFigures(TznPRINT& print, int gapBeforeIpi) const;

    int noteNumber;
    QDate issued;
    QString customer, cfop, product;
    double quantity, unitValue, value, ipi;
    bool movesStock;
};

// Which notes such a report takes, around the sentences that tell what is particular to it.
QStringList explanationOfSoldProducts(const QStringList& particulars);
