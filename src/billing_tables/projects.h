// Projects, on which receivables, payables and stock movements are booked.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAPRJ;

// As CONTAPRJ.DBSEEK, for documents: they may say "RATEIO", split among several, or "BRANCO", none.
bool CONTAPRJ_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);

// The suite's budgeting keeps projects of its own, in DMORCAM.TBORCAMPRO. The one being budgeted, if any:
inline QString CODPROJPRO;
// Takes it to a phase, "1" activities to "5" issued. False: another station has it.
[[nodiscard]] bool PRJ_ATUFASEPRJ(const QString& phase);
