// The windows of the stock movements.
#pragma once

#include "products/stock/typed_movements.h"

// The list from which all others are opened.
void ESTOQMOV_MANUT();
void ESTOQMOV_CONSULTA();

// What the typing forms propose: it lasts as long as the list is open, the origins even longer.
struct TypingMemory {
    QString KULTIMA_ORIGEMMOVENT, KULTIMA_ORIGEMMOVSAI;
    TmanESTOQMOV last;
};
void typeEntries(TypingMemory& memory);
void typeExits(TypingMemory& memory);
void typeTransfers();
void ESTOQMOV_ALTERACAO(const TmanESTOQMOV& loaded);

// The instalments that are owed to the supplier for a purchase of this total, beginning with those that were
// typed already. Nothing when the user gives up.
std::optional<TmanTBPARCELAS> GRID_INTEGRACAO_CONTASaPAGAR(const QString& supplier, const QString& prefix,
                                                           const QDate& day, double total,
                                                           const TmanTBPARCELAS& typed = {});

// The quantity of movements of this kind, in a grid.
GridColumn movedQuantityColumn(const QString& title, const QString& kind);
