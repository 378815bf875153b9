// The form of one entry in the supervisor's list of companies: name, description, and where it is consolidated.
// The register is open with its index, as is ZUNOUEMP.
#pragma once

#include "framework/state/options.h"

// Alters the current one, or makes a new company (fmINCLUSAO), in which the user then goes on.
void ZUNOEMPR_INCALT(TfmINCALT mode);
