// The registers whose codes the settings name, as far as these forms need them: looking a code up and
// choosing one. Each belongs to the folder that maintains it.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROIRF;  // federal revenue codes
extern const Register LIVRONSS;  // codes of INSS withholdings
extern const Register LIVROSMU;  // municipal services
extern const Register CONTAMOE;  // currencies
extern const Register CONTBHIS;  // standard histories

// A text for documents: free text, or codes of standard histories separated by commas, which must exist. The
// reason is in KMENS_GERAL.
bool HISTORICO_CONSISTE_TEXTO(const QString& text);
