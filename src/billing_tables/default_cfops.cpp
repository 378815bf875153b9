#include "billing_tables/default_cfops.h"

#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"

QString LEITURA_CFOPdaINSTALACAO(TflgCODFISINS which) {
    return ABREFLAG(which);
}

bool ATUALIZA_CFOP_ARQUIVO(TflgCODFISINS which, const QString& cfop) {
    return GRAVAFLAG(which, cfop);
}

QString IDENTIFICACAOdoCFOPdoCLIENTE(const QString& otherwise) {
    const Table& customer = DMCONTAS.TBCONTACLI;
    const QString own = customer.text("CODFISCLI");
    if (!own.trimmed().isEmpty()) return own;
    const bool isInState = customer.text("ESTADOCLI") == DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    const QString usual = LEITURA_CFOPdaINSTALACAO(isInState ? KCODFISPEDD : KCODFISPEDF);
    return TznOBRVCL::ISSTREMPTY(usual) ? otherwise : usual;
}
