// Movements that a user types: checked, completed with his answers, and only then written. Refusals are
// shown.
#pragma once

#include <optional>

#include "framework/codes/instalments.h"
#include "products/stock/movements.h"

// The stored movement on which ESTOQMOV stands, to be altered: it goes on doing to components what it did.
TmanESTOQMOV ESTOQMOV_PREPVAR();

// Whether the month is open for maintenance.
bool isStockMonthOpen(const QDate& day);
// Whether the user may alter or delete it: those of billing and of the fiscal books need a right.
bool MOV_AUTORIZADO_CADASTRAMENTO_EXTERNO(const TmanESTOQMOV& movement);

// Not empty when the supplier has a commitment of this reference that is settled.
QString whyPayableMustStay(const QString& supplier, const QString& reference);
// Under which the instalments of a purchase stand, whichever product they were typed with. Empty without any.
QString referenceOfInstalments(const TmanESTOQMOV& purchase);
// A new entry or exit; a purchase with the instalments that are owed for it.
[[nodiscard]] bool includeMovement(TmanESTOQMOV& movement,
                                   const std::optional<TmanTBPARCELAS>& payables = {});
// The instalments of a purchase, as it is stored.
[[nodiscard]] bool includeInstalments(const TmanESTOQMOV& purchase, const TmanTBPARCELAS& instalments);
// Refused when another station has changed the movement since it was loaded. The other side of a transfer
// follows, when the user agrees.
[[nodiscard]] bool alterMovement(TmanESTOQMOV& movement, const TmanESTOQMOV& loaded);

// The company's own goods go from the deposit CODTDEMOV to SGCODTDEMV: two movements, or none.
[[nodiscard]] bool GERA_MOVIMENTACAOdeTRANSFERENCIA(const TmanESTOQMOV& transfer);

// What the components of one unit have cost last. Asks about doubtful ones; 0 when the user gives up.
double costOfComponents(const QString& product);
