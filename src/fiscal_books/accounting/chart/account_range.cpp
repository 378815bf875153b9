#include "fiscal_books/accounting/chart/account_range.h"

#include "fiscal_books/accounting/chart/chart.h"

bool AccountRange::CONSISTE_INTERVALO_CONTAS_CONTABEIS(const QString& first, const QString& last,
                                                       TtpinfOBRIG mandatory) {
    KMENS_GERAL.clear();
    vtCONTACTBINI = LIMPA_CONTA_CONTABIL(first);
    vtCONTACTBFIN = LIMPA_CONTA_CONTABIL(last);
    if (vtCONTACTBFIN.isEmpty()) vtCONTACTBFIN = vtCONTACTBINI;
    if (vtCONTACTBINI.isEmpty() && mandatory == tpinfOBRIGATORIO)
        KMENS_GERAL = "CONTA CONTÁBIL INICIAL PARA SELEÇÃO NÃO FOI INFORMADA.";
    else if (vtCONTACTBINI > vtCONTACTBFIN)
        KMENS_GERAL =
            "CONTA CONTABIL INICIAL MAIOR QUE O CONTA FINAL: " + vtCONTACTBINI + "/" + vtCONTACTBFIN;
    const int width = znintCONTABIL.TBDEFGRAUSCTB.width();
    if (vtCONTACTBINI.isEmpty()) vtCONTACTBINI.fill('0', width);
    if (vtCONTACTBFIN.isEmpty()) vtCONTACTBFIN.fill(u'ÿ', width);
    return KMENS_GERAL.isEmpty();
}
