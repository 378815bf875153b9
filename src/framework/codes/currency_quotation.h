// What a currency was worth on a day or in a month.
#pragma once

#include <QString>

#include "framework/state/options.h"

namespace TznADM {

inline double znVALORdaCOTACAO = 0;  // found by the last look-up; 0 when none

// `date` is "dd/mm/yyyy" or "mm/yyyy"; currencies with monthly quotations need only the month, for the others
// a month stands for its last day. With messages the user may add a missing quotation. Both tables are open.
bool ACHA_COTACAO(const QString& currency, const QString& date, TmsgOPCAO option);

}  // namespace TznADM
