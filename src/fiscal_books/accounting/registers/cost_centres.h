// The cost centres of accounting.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTBCEN;

// As CONTBCEN.PESQNOME; only the code unless accounting is local.
QString CONTBCEN_PESQNOME(const QString& code, TsdaGERAL output = sdaCOM_CODIGO);
