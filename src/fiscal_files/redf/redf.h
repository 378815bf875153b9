#pragma once

#include "framework/state/modules.h"

// Writes the REDF file of some days of a month: from the orders, or for znLIVROS from the fiscal books.
void AEX_GRAVAREDF(TznSISTEMAS module);
