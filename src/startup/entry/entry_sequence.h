// Taking a company into work: at the start of the program, and with each change of company.
#pragma once

#include "framework/state/state.h"

// The current folder is the company's. Ends the program when nobody can work there, or nobody logs in.
void PRO_ENTRADA(ToriORIGEMdaCHAMADA origin);

// See hooks.followSettings.
void followSettings();

class TableError;
// Names a table that can't be read; empty for any other error.
QString descriptionOfDamage(const TableError& error);
