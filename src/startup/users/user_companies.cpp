#include "startup/users/user_companies.h"

#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "platform/files/file_operations.h"

bool VERIFICAseAUTORIZADOparaEMPRESA(const QString& company) {
    REGISTRA("VERIFICAseAUTORIZADOparaEMPRESA");
    Table& allowed = DMARQUIVOS.TBZUNOUEMP;
    if (!allowed.seek(znGERAL.CODIGOUSU.toUpper(), company) || allowed.text("LIBERAUEM") != "N") return true;
    KMENS_GERAL = "USUÁRIO NÃO AUTORIZADO A UTILIZAR A EMPRESA SOLICITADA.\r\nUsuário: " + znGERAL.CODIGOUSU +
                  "\r\nEmpresa solicitada: " + company;
    return false;
}

std::optional<QString> companyOfUser() {
    const QString& current = znGERAL.KNOMEdaEMPRESAemUSO;
    if (VERIFICAseAUTORIZADOparaEMPRESA(current)) return current;
    const QString refusal = KMENS_GERAL;
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    if (files::fileExists(companies.path())) {
        const OpenTables opened(companies);
        const auto company = companies.newCursor();
        for (bool found = opened && company->first(); found; found = company->next())
            if (company->text("EMPBLOQUE") != "S" &&
                VERIFICAseAUTORIZADOparaEMPRESA(company->text("EMPNOME")))
                return company->text("EMPNOME");
    }
    KMENS_GERAL = refusal + "\r\nSolicite a autorização ao Supervisor do Sistema.";
    return {};
}
