// What stands before and after the check of the tables' version, each time that a company is taken into work.
#pragma once

#include "framework/state/state.h"

// Opens the module's installation table, which stays open. Ends the program when there is none.
void ENTRADA_PREPARACAO_INICIAL();

// Folders, indexes and settings; at the start of the program also the login. Ends the program when a table is
// missing that nobody can work without, or when nobody logs in. False: whoever has logged in may not work in this
// company, and another one was taken, which is to be entered from the beginning.
[[nodiscard]] bool ENTRADA_PREPARACAO_FINAL(ToriORIGEMdaCHAMADA origin);

// For a station that has been open since the day before.
void beginDay(const QDate& day);
