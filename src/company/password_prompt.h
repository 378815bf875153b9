// The password that guards restricted options.
#pragma once

#include <QString>

// The option whose password is the one that the user himself has logged in with.
inline const QString KSENHAdoPROPRIO_USUARIO = "CAD_USUARIO";

// Asks for the password of an option and tells whether it was right; a wrong one is shown. Every other option
// has a password of its own, which stands under its name in the installation's settings, section "SENHAS".
// Without one there nobody gets in.
bool SOLICITAaSENHAdoUSUARIO(const QString& option, const QString& title = {});
