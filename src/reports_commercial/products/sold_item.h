// What the reports about the buyers of products have in common.
#pragma once

#include <QDate>
#include <QStringList>

#include "reports_commercial/products/shared_text.h"

class Table;
class TznPRINT;

// A product in a note.
struct SoldItem {
    struct Texts {
        SharedTexts customers{10}, cfops, products{14};
    };

    SoldItem(const Table& note, const QString& billedAs, const Table& item, Texts& texts);
    // Another line of the same product in the same note. The unit value becomes their average.
    void add(const SoldItem& other);
    // From the quantity to the end of the line.
    void printFigures(TznPRINT& print, int gapBeforeIpi) const;

    int noteNumber;
    bool movesStock;
    QDate issued;
    SharedText customer, cfop, product;
    double quantity, unitValue, value, ipi;
};

// Which notes such a report takes, around the sentences that tell what is particular to it.
QStringList explanationOfSoldProducts(const QStringList& particulars);
