// Where the suite keeps the codes of customers and products, and the names of municipalities.
#pragma once

#include <QStringList>

struct CodeUse {
    const char* table;
    const char* column;
    // Of a column that holds the codes of others too: the column that tells, and its letters for ours.
    // Of a municipality: the column of its state, without letters.
    const char* qualifier = nullptr;
    const char* letters = nullptr;
    // Of a key that has the code in 10 characters: what stands before it there, and in the qualifier.
    const char* keyPrefix = nullptr;
    bool isOwnCode = false;  // the column has our own code of a municipality, and not its name
    int placeInList = -1;    // of a column with several texts, parted by semicolons
    // Others that no two records have alike: what the new code has already stands, and the record stays as it
    // is.
    QStringList uniqueWith = {};
};

// Those of sister modules too, whose tables this module may never open otherwise.
struct CodeUses {
    const char* mainTable;
    QList<CodeUse> uses;
};

CodeUses customerCodeUses();
CodeUses productCodeUses();
CodeUses municipalityNameUses();
