// How many companies are consolidated into another one. The routines work on DMARQUIVOS.TBZUNOEMPR, which is
// open with its index.
#pragma once

#include "framework/state/options.h"

// The current company's count, kept from 0 to 99.
[[nodiscard]] bool EMP_ATUALIZA_POSICAOdaCONSOLIDADORA(int count);
// One consolidated company more, or after its deletion one less, for each company named in the list ("A, B").
[[nodiscard]] bool EMP_ATUNOMEMPCON(const QString& names, TfmINCALT function);
