// The table of municipalities.
#pragma once

#include <QString>

#include "framework/state/options.h"

// Puts DMCONTAS.TBCONTAMUN, which is open, on the municipality. False when there is none, the reason in
// KMENS_GERAL; an empty name will do unless it is mandatory.
[[nodiscard]] bool CONTAMUN_DBSEEK(const QString& name, const QString& state, TmsgOPCAO option,
                                   TtpinfOBRIG mandatory);
