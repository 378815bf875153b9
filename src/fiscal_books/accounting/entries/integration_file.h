// Looking after CONTBINT, the entries that the accounting module has not taken yet.
#pragma once

#include "framework/state/state.h"

void CONTBINT_LISTA();

// Deletes them, after a question and the user's password. False: it could not run, or the password was wrong;
// a user who answers "Não" may go on. From the menu it deletes all. Whoever is about to generate billing's
// entries of some days again only deletes those that would stand there twice then.
bool ITC_LIMPAINTEGRACAO(ToriORIGEMdaCHAMADA origin, const QDate& firstDay = {}, const QDate& lastDay = {});
