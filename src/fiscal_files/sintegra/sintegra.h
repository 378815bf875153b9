#pragma once

#include "framework/state/modules.h"

// Writes the SINTEGRA file of a period, or one for each other state: from the orders, or for znLIVROS from
// the fiscal books.
void AEX_GRAVASINTEGRA(TznSISTEMAS module);
