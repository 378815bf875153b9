// The form of the fiscal operation codes, whose register is LIVROFIS.
#pragma once

#include "framework/state/options.h"

bool openCfopForm(TfmINCALT mode);
