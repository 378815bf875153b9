// What the main window says about work that is pending.
#pragma once

#include <QString>

namespace TznADM {

// The 13 lines about pending work on the main window, from 1. Start-up routines fill them in.
QString& KTBMENSPRINCIPAL(int line);
void INICIALIZA_TBMENSPRINCIPAL();

}  // namespace TznADM
