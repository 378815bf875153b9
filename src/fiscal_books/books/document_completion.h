// What completes a document that is typed, or read from somebody else's file, before it is written.
#pragma once

#include "fiscal_books/books/document.h"

// " 42 " is "000042"; what is no number is zeros, and a longer one is not cut.
QString PREPARA_NUMEROdoDOCUMENTO(const QString& number, int width = 6);

struct ItemTotals {
    TKTBMERSERePRO sums;   // of the items' values, bases and taxes
    double TOTMATRED = 0;  // the goods, less the reductions of their ICMS base
};
// Also gives the document what follows from its items alone: the import's totals, and ISFLGNOTDNF.
ItemTotals DOCUMENTO_TOTALIZA_PRODUTOS(TmanLIVRODOC& document);

// Units of the stock in one of the item: as noted for the supplier's own code of the product, else for the
// product, else for the unit; 0 when none is. The three tables are open.
double PESQUISA_FATOR_CONVERSAO(const TKTBMERSERePRO& item, const QString& supplier,
                                const QString& suppliersCode);

// A service note says nothing of PIS and COFINS: the base of its ISS is theirs, at the company's rates. A tax
// whose situation is empty stays as it is. The company's record is open.
void CALCULOdoPIS_COFINSnaLEITURAdeNFeS(TmanLIVRODOC& document, const QString& pisSituation,
                                        const QString& cofinsSituation);
