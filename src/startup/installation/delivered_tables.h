// Tables that come with the program, since nobody can be asked to type them: municipalities, banks, fiscal
// operation codes, states, tax situations.
#pragma once

#include <QString>

// Fills the empty tables in the folder with the records of resources/tables.
void fillDeliveredTables(const QString& folder);

// Gives the states the ICMS rates that a company in that state has to apply: its own internal rate for sales
// inside, the interstate rates for the others. Does nothing when somebody has entered rates already. The
// table of states is open; false when another station has one of its records.
[[nodiscard]] bool PREPARA_ALIQUOTASdosESTADOS(const QString& companyState);
