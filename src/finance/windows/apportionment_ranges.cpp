#include "finance/windows/apportionment_ranges.h"

#include <QLineEdit>

#include "finance/registers/apportionment_codes.h"
#include "framework/text/conversions.h"
#include "framework/ui/ranges.h"

bool ApportionmentRanges::ALINHA_INTERVALO_CODTCC_EDITADO(QLineEdit& start, QLineEdit& end) {
    vtCODTCCxxx_EDITADOINI = STRINGtoCODTCCEDITADO(start.text());
    vtCODTCCxxx_EDITADOFIN = STRINGtoCODTCCEDITADO(end.text());
    if (vtCODTCCxxx_EDITADOFIN.isEmpty()) end.setText(vtCODTCCxxx_EDITADOINI);
    const bool isReversed = ALINHA_INTERVALO_STRING(vtCODTCCxxx_EDITADOINI, vtCODTCCxxx_EDITADOFIN);
    AJUSTA_STRING_LIMITE(vtCODTCCxxx_EDITADOFIN, TznOBRVCL::KAPROP_TAMdoCODIGO);
    return !isReversed;
}

bool ApportionmentRanges::SELECIONA_CODTCCnoINTERVALO(const QString& code) const {
    if (vtCODTCCxxx_EDITADOINI.isEmpty()) return true;
    const QString edited = STRINGtoCODTCCEDITADO(code);
    return !edited.isEmpty() &&
           SELECIONA_STRINGnoINTERVALO(edited, vtCODTCCxxx_EDITADOINI, vtCODTCCxxx_EDITADOFIN);
}
