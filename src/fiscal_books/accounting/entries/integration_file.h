// Looking after CONTBINT, the entries that the accounting module has not taken yet.
#pragma once

#include "framework/state/state.h"

void CONTBINT_LISTA();

// Deletes all of them, after a question and the user's password. False: it could not run, or the password
// was wrong; a user who answers "Não" may go on. Reversed notes stay unless it is called from the menu, for
// whoever makes billing's entries again can't make those.
bool ITC_LIMPAINTEGRACAO(ToriORIGEMdaCHAMADA origin);
