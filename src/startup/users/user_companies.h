// In which companies a user may work: in all that he was not refused. The routines work on
// DMARQUIVOS.TBZUNOUEMP, which is open with its index.
#pragma once

#include <optional>

#include "framework/tables/packed_flags.h"

enum class TflgFLAGUEM { flg01PUEMSEMUSO = flagAt(1) };
using enum TflgFLAGUEM;
inline FlagColumn columnOfFlags(TflgFLAGUEM) {
    return {DMARQUIVOS.TBZUNOUEMP, "FLAG_UEM"};
}

// Of the logged user; a refusal is left in KMENS_GERAL.
bool VERIFICAseAUTORIZADOparaEMPRESA(const QString& company);

// Where he begins to work: in the company in use, else in the first one that he may enter. Nothing, the refusal in
// KMENS_GERAL: there is none.
std::optional<QString> companyOfUser();
