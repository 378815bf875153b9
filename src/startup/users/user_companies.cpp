#include "startup/users/user_companies.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"

bool VERIFICAseAUTORIZADOparaEMPRESA(const QString& company) {
    REGISTRA("VERIFICAseAUTORIZADOparaEMPRESA");
    Table& allowed = DMARQUIVOS.TBZUNOUEMP;
    if (!allowed.seek(znGERAL.CODIGOUSU.toUpper(), company) || allowed.text("LIBERAUEM") != "N") return true;
    KMENS_GERAL = "USUÁRIO NÃO AUTORIZADO A UTILIZAR A EMPRESA SOLICITADA.\r\nUsuário: " + znGERAL.CODIGOUSU +
                  "\r\nEmpresa solicitada: " + company;
    return false;
}
