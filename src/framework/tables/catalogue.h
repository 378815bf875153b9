// Every table of the suite by its number, 1 to 176: what the user is told it is, and how it is ordered. Read
// from schema/.
#pragma once

#include <QString>
#include <array>

constexpr int KTOTALdeARQUIVOS = 176;

struct CatalogueEntry {
    QString description;  // for messages, progress titles and error reports; empty: a number without table
    QString key1;         // key expression of the first index tag; empty when there is none
    QString file;         // without extension; empty for number 64, the module's own installation table
    QString extension;    // ".DBF" or ".ADT"
};

// A number outside 1 to 176 is a programming error: std::out_of_range.
const CatalogueEntry& TBNOMEARQ(int number);

// The number of a table by its file name, extension or not; the monthly files have their family's. 0: not one
// of ours.
int ARQUIVO_IDENTIFICAseuNUMEROdeTAG(const QString& fileName);

// Whether the number stands for twelve files, one for each month.
bool temARQUIVOSmensais(int number);

// What this run of the program knows about each table, by the same number.
struct TTBZNTABELAS {
    bool ISTBEXISTE = false;      // this module uses the table
    bool ISTEVEEXCLUSAO = false;  // records were deleted since its last rebuild
};
TTBZNTABELAS& TBZNTABELAS(int number);

// Whether records were deleted from the monthly files of the month, 1 to 12.
inline std::array<bool, 13> TBDELEMESES{};
