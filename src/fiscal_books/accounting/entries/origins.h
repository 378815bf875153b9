// What tells the entries of one kind of document from those of the others.
#pragma once

#include "fiscal_books/accounting/entries/entries.h"

class Table;

struct EntryOrigin {
    const char* system;  // CODSISTEMA of the log
    const char* letter;  // ORIGEMLAN of its entries
    const char* text;
    // The installation record in which the keys of its entries are counted.
    struct Counter {
        Table& table;
        const char *batch, *line;
    } counter;
};
const EntryOrigin& originOf(TlanORIGEM origin);

// Whether an entry with this ORIGEMLAN was generated for another kind of document. The kinds count apart, so
// two entries may have been given the same key.
bool isOfAnotherOrigin(const QString& letter, TlanORIGEM origin);

// With which the key of an order begins; the company's code follows.
constexpr int KTAMANHOdoNUMEROPED = 7;

// Batch 12, line 27 is "  12 27".
QString CHAVEdoLACTO(int batch, int line);
