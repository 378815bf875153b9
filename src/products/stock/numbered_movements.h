// Finding the movements that belong to one document, by the index alone. ESTOQMOV stays where it stands.
#pragma once

#include "products/stock/movements.h"

// A cursor on all movements in the order of their keys, whatever a window has done to the table.
std::unique_ptr<Cursor> movementsByKey();

// "DOC-12", without the first characters that do not fit.
QString numberedDocument(const QString& document, QChar separator, int rank);

// Those of a product under this document number, and under any number that numberedDocument() makes of it.
// Also of the history, where that is the table.
QList<TmanESTOQMOV> movementsOf(const QString& product, const QString& document,
                                const Table& table = ESTOQMOV.table);
QList<TmanESTOQMOV> numberedMovementsOf(const QString& product, const QString& document, QChar separator,
                                        const Table& table = ESTOQMOV.table);

// The exits of components that a stored entry by production has brought along, whatever its product is made
// of today.
QList<TmanESTOQMOV> componentExitsOf(const TmanESTOQMOV& entry);

// Whether another production of the product has a document that only differs in characters which its exits lose: nobody
// could tell them apart.
bool hasProductionWithSameExits(const TmanESTOQMOV& entry);
