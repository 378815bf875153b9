// Projects, on which receivables, payables and stock movements are booked.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAPRJ;

// As CONTAPRJ.DBSEEK, for documents: they may say "RATEIO", split among several, or "BRANCO", none.
[[nodiscard]] bool CONTAPRJ_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);
