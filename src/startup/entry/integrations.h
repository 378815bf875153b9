// Which other modules of the suite the billing module works together with.
#pragma once

#include "framework/state/modules.h"

// Switches the integration with accounting, fiscal books, receivables or stock on or off, for users who may
// and know the password. Switched on, it takes effect at the next start: the program ends.
void POSICIONA_INTEGRACAO(TznSISTEMAS other);
