#include "finance/windows/apportionment_ranges.h"

#include <QLineEdit>

#include "finance/registers/apportionment_codes.h"
#include "framework/text/conversions.h"
#include "framework/ui/ranges.h"

static bool isSelected(const QString& code, const QString& start, const QString& end) {
    return start.isEmpty() || (!code.isEmpty() && SELECIONA_STRINGnoINTERVALO(code, start, end));
}

static bool closeRange(QString& start, QString& end, QLineEdit& endField, int width) {
    if (end.isEmpty()) endField.setText(start);
    const bool isReversed = ALINHA_INTERVALO_STRING(start, end);
    AJUSTA_STRING_LIMITE(end, width);
    return !isReversed;
}

bool ApportionmentRanges::ALINHA_INTERVALO_CODTCC_EDITADO(QLineEdit& start, QLineEdit& end) {
    vtCODTCCxxx_EDITADOINI = STRINGtoCODTCCEDITADO(start.text());
    vtCODTCCxxx_EDITADOFIN = STRINGtoCODTCCEDITADO(end.text());
    return closeRange(vtCODTCCxxx_EDITADOINI, vtCODTCCxxx_EDITADOFIN, end, TznOBRVCL::KAPROP_TAMdoCODIGO);
}

bool ApportionmentRanges::ALINHA_INTERVALO_CODPRJ_EDITADO(QLineEdit& start, QLineEdit& end) {
    vtCODPRJxxxSELINI = start.text().trimmed();
    vtCODPRJxxxSELFIN = end.text().trimmed();
    return closeRange(vtCODPRJxxxSELINI, vtCODPRJxxxSELFIN, end, 10);
}

bool ApportionmentRanges::SELECIONA_CODTCCnoINTERVALO(const QString& code) const {
    return isSelected(STRINGtoCODTCCEDITADO(code), vtCODTCCxxx_EDITADOINI, vtCODTCCxxx_EDITADOFIN);
}

bool ApportionmentRanges::SELECIONA_CODPRJnoINTERVALO(const QString& code) const {
    return isSelected(code, vtCODPRJxxxSELINI, vtCODPRJxxxSELFIN);
}
