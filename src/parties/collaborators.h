// Salesmen, technicians, buyers: everybody who works for the company. The site on which they ask for
// purchases has them as its users.
#pragma once

#include "framework/registers/register.h"

extern const Register FATURVEN;

// Copies the current collaborator to the users of the site, or deletes him there (fmEXCLUSAO). False, after
// the user was told, when that has not arrived.
bool EQUALIZACAOdosCOLABORADORESnaWEB(TfmINCALT mode);
