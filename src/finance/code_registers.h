// Registers of receivables and payables whose codes customers, suppliers, orders and products refer to: as
// far as others need them, which is looking a code up and choosing one.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTABAN;  // banks
extern const Register CONTACCC;  // the company's current accounts
extern const Register CONTAPRJ;  // projects
extern const Register CONTATCC;  // apportionment codes
extern const Register CONTATCO;  // kinds of bank entries
extern const Register CONTAMOE;  // currencies
extern const Register LIVROIRF;  // federal revenue codes
extern const Register LIVRONSS;  // codes of INSS withholdings
