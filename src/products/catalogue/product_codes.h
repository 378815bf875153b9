// The small registers that describe a product.
#pragma once

#include "framework/registers/register.h"

extern const Register ESTOQUNI;  // units of measure
extern const Register ESTOQGRU;  // groups
extern const Register ESTOQTMA;  // the company's product types, each with its item type for the tax files
extern const Register ESTOQLOC;  // places inside a deposit

// The item type of a product type: "00" goods for resale, "04" finished goods... "99" for an unknown one.
QString IDENTIFICA_TIPOdoITEM(const QString& productType);

enum class TflgFLAGUNI { flgUNESTATUNI = flagAt(1) };  // the statistical unit: "L", "K", "U", "M", "G"
using enum TflgFLAGUNI;
inline FlagColumn columnOfFlags(TflgFLAGUNI) {
    return {DMESTOQUE.TBESTOQuni, "FLAG_UNI"};
}
