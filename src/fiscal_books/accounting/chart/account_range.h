// The accounts that a listing is asked for.
#pragma once

#include "framework/state/options.h"

#include <QString>

struct AccountRange {
    QString vtCONTACTBINI, vtCONTACTBFIN;

    // Takes the codes as typed: the first alone is a range of one, neither is all. False: see KMENS_GERAL.
    bool CONSISTE_INTERVALO_CONTAS_CONTABEIS(const QString& first, const QString& last,
                                             TtpinfOBRIG mandatory);
};
