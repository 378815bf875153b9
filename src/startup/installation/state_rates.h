// The ICMS rates of the states, as the company's own state sees them.
#pragma once

#include <QString>

// Gives the states the rates that a company in that state has to apply: its own internal rate for sales inside,
// the interstate rates for the others. Rates that somebody has entered stay; those that the company had by its
// former state don't. The table of states is open; false when another station has one of its records.
[[nodiscard]] bool PREPARA_ALIQUOTASdosESTADOS(const QString& companyState, const QString& formerState = {});
