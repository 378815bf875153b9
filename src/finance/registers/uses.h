// Where the codes of these registers are used, which keeps them from being deleted.
#pragma once

#include "framework/registers/register.h"

// The message names the table.
Register::Use useIn(Table& table, const char* column);
// In that column of open, settled and suspended commitments, and in the other places.
std::vector<Register::Use> usesInCommitmentsAnd(const char* column, const std::vector<Register::Use>& others);
