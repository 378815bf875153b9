// ICMS rates by fiscal classification and state. The row of state "TD" holds for all states without their
// own; places abroad without one have that of the company's state.
#pragma once

#include <optional>

#include "framework/registers/register.h"

extern const Register ESTOQRED;

// Puts ESTOQRED.table on the row for a classification in a state; its callers read the rates there.
bool LOCALIZA_TABELAdeALIQUOTASdoICMS(const QString& classification, const QString& state);

// The margin (IVA) that the tax substitution adds to the value of a product.
struct ProductMargin {
    double vtredSTRPERPEM_IVAdoST = 0;
    QString vtredTIPSTRCPEM = "P";  // "P" percentage, "V" value in reais
};
// Of the product on which DMESTOQUE.TBESTOQmat stands; nothing when none is stored for the state. A margin of
// 0 was stored as such.
std::optional<ProductMargin> IDENTIFICA_IVAdoPRODUTO(const QString& state);

void ESTOQRED_ALIQUOTASporESTADO();  // the listing ordered by state
