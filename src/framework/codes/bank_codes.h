// The numbers by which banks are known.
#pragma once

#include <QString>

#include "framework/state/options.h"

namespace TznADM {

// Three digits, "001" to "999"; the reason of a failure is in KMENS_GERAL.
bool CONSISTE_CODIGOdoBANCO(const QString& code, TtpinfOBRIG mandatory);

}  // namespace TznADM
