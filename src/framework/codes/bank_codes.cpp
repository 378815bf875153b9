#include "framework/codes/bank_codes.h"

namespace TznADM {

bool CONSISTE_CODIGOdoBANCO(const QString& code, TtpinfOBRIG mandatory) {
    const QString text = code.trimmed();
    if (text.isEmpty() && mandatory == tpinfOPCIONAL) return true;
    KMENS_GERAL.clear();
    if (text.isEmpty()) {
        KMENS_GERAL = "CÓDIGO DO BANCO NÃO FOI INFORMADO.";
    } else if (text.size() != 3) {
        KMENS_GERAL = "CÓDIGO DO BANCO DEVERÁ SER INFORMADO COM 3 DÍGITOS.";
    } else if (text < u"001" || text > u"999") {
        KMENS_GERAL = "CÓDIGO DO BANCO DEVERÁ SER INFORMADO COM 3 DÍGITOS ENTRE 001 E 999.";
    }
    return KMENS_GERAL.isEmpty();
}

}  // namespace TznADM
