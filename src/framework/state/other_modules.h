// The other modules of the suite, as this one works together with them.
#pragma once

#include <QString>

#include "framework/state/modules.h"

namespace TznADM {

// Whether this installation works together with the module; tells the user when it does not.
bool VERIFICA_INTEGRACAOcomMODULO(TznSISTEMAS module);

// Notes in the module's installation record how far the fiscal books are; nothing to do after 0 changes.
// False when the record could not be written.
[[nodiscard]] bool ATUALIZA_SITUACAO_PROCESSAMENTOdoLIVROS(int changes, const QString& situation);

}  // namespace TznADM
