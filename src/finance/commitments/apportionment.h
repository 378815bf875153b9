// The value of a commitment split among apportionment codes and among projects.
#pragma once

#include "framework/codes/instalments.h"

class Cursor;

// Stands in place of the code where the value is split.
inline const QString KRATEIO = "RATEIO";

struct TmanCONTARFI {
    TKTBRATEIOS KTBRATEIOdeAPROPRIACAO, KTBRATEIOdePROJETO;

    // Of the commitment on which a table of commitments stands; DMCONTAS.TBCONTARFI is open.
    static TmanCONTARFI CONTARFI_LEITEM(const Cursor& commitment);
    // Puts these lines in place of that commitment's. False: one is in use.
    [[nodiscard]] bool ATUALIZA_RATEIOdeAPROPRIACAOePROJETO(const Cursor& commitment) const;

    // After a change of the value the shares keep their proportion, to the cent.
    void AJUSTA_RATEIOaoVALOR(double value);

    // Why a commitment's code and its lines don't account for the value; empty when they do.
    QString VALIDA_CODIGOdeAPROPRIACAO(const QString& code, double value) const;
    QString VALIDA_CODIGOdePROJETO(const QString& code, double value) const;
};

struct ApportionedTotal {
    double percent = 0, value = 0;
};
ApportionedTotal totalOf(const TKTBRATEIOS& lines);
