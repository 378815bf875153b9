// How much tax is due, and when.
#pragma once

#include <QString>

#include "framework/state/options.h"

namespace TznADM {

// The tax on `base`, or the value that was typed when an existing record is changed.
double CALCULA_VALOR_IMPOSTO(TfmINCALT mode, double base, double rate, double typedValue);

// Whether the company pays on presumed profit by quarters and the month ("mm/yyyy") ends one.
bool IDENTIFICA_FIMdoTRIMESTRE_PRESUMIDO(const QString& month);

}  // namespace TznADM
