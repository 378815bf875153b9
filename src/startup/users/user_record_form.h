// One user's record for the supervisor: who he is and what he may do. The routines work on the current record
// of DMARQUIVOS.TBZUNOPUSU, which is open.
#pragma once

#include "framework/state/options.h"

// Includes a user (fmINCLUSAO), who may do everything at first, or alters the current one.
void ZUNOPUSU_INCALT(TfmINCALT mode);

// Which modules of the suite he may use.
void ZUNOPUSU_AUTORIZASISTEMA();

// Takes his password away, and gives him another one for his next access if the supervisor wants to. Without
// one he gets in by his code alone, and is asked for a password there.
[[nodiscard]] bool ZUNOPUSU_SENHAINICIAL();

// All that is known of him but his password.
void ZUNOPUSU_MOSTRA();
