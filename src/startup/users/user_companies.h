// In which companies a user may work: in all that he was not refused. The routines work on
// DMARQUIVOS.TBZUNOUEMP, which is open with its index.
#pragma once

#include "framework/tables/packed_flags.h"

enum class TflgFLAGUEM { flg01PUEMSEMUSO = flagAt(1) };
using enum TflgFLAGUEM;
inline FlagColumn columnOfFlags(TflgFLAGUEM) {
    return {DMARQUIVOS.TBZUNOUEMP, "FLAG_UEM"};
}

// Of the logged user; a refusal is left in KMENS_GERAL.
bool VERIFICAseAUTORIZADOparaEMPRESA(const QString& company);
