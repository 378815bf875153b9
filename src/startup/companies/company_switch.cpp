#include "startup/companies/company_switch.h"

#include "framework/state/folders.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/state/usage_log.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "startup/users/user_companies.h"

static QString makeMissingFolder(const QString& name, const QString& folder) {
    if (files::folderExists(folder)) return {};
    if (!SIM_NAO("EMPRESA DE DESTINO NÃO LOCALIZADA NO DISCO.\r\nPROCURADA: " + name,
                 "Cria um novo diretório ?"))
        return "FOI SOLICITADO PARA NÃO CRIAR UM NOVO DIRETÓRIO.\r\nCONTINUA NA EMPRESA ATUAL.";
    if (CRIACAOdeDIRETORIO(folder, msgSEM_MENSAGEM)) return {};
    return "O SISTEMA NÃO CONSEGUIU CRIAR O DIRETÓRIO INFORMADO PARA CRIAÇÃO DE EMPRESA.\r\nDiretório informado: " +
           folder;
}

// Why the user can't go on in the company on which the register stands.
static QString reasonAgainst(const QString& name, const QString& folder) {
    // The box was filled before somebody else blocked it.
    if (DMARQUIVOS.TBZUNOEMPR.text("EMPBLOQUE") == "S")
        return "EMPRESA SOLICITADA ESTÁ BLOQUEADA PARA PROCESSAMENTO NO CADASTRO DE EMPRESAS.\r\nConsulte o Supervisor do Sistema ZUNO.";
    if (!VERIFICAseAUTORIZADOparaEMPRESA(name)) return KMENS_GERAL;
    return makeMissingFolder(name, folder);
}

static bool changeTo(const QString& chosen) {
    REGISTRA("MESMOMUDANCAdeEMPRESA: " + chosen);
    Table& companies = DMARQUIVOS.TBZUNOEMPR;
    if (!companies.seek(chosen)) {
        TznOBRVCL::MENSAGEM(
            "EMPRESA SOLICITADA PARA MUDANÇA INEXISTENTE NO CADASTRO DE EMPRESAS.\r\nEmpresa solicitada: " +
                chosen,
            somERRO);
        return false;
    }
    const QString folder = znGERAL.KDIR_RAIZCOMDRIVE + "\\" + companies.text("EMPDIRETOR");
    const bool consolidates = companies.text("EMP_DADORA") == "S";
    if (!APRESENTA_KMENS(reasonAgainst(chosen, folder))) return false;
    if (!files::setCurrentFolder(folder))
        return APRESENTA_KMENS("IMPOSSÍVEL MUDAR PARA O DIRETÓRIO: " + folder);
    TznOBRVCL::SIS_BEEP(somFINALIZA);
    DBCLOSEGERAL();
    PREP_EMPRESAATUAL(chosen, consolidates);
    hooks.enterCompany();
    return true;
}

void MUDANCAdeEMPRESA() {
    REGISTRA("=1=>MUDANCAdeEMPRESA: " + QTime::currentTime().toString());
    QComboBox& box = MDIENTRADA->CMBEMPRESAS;
    const QString chosen = box.currentText();
    if (chosen == znGERAL.KNOMEdaEMPRESAemUSO) return;
    Table &companies = DMARQUIVOS.TBZUNOEMPR, &allowed = DMARQUIVOS.TBZUNOUEMP;
    if (ABRE_COM_INDICE(companies, OpenMode::Shared) && ABRE_COM_INDICE(allowed, OpenMode::Shared)) {
        (void)changeTo(chosen);
        GRAVALOG(eventoMUDANCAdeEMPRESA, "Empresa: " + znGERAL.KNOMEdaEMPRESAemUSO);
    }
    box.setCurrentIndex(box.findText(znGERAL.KNOMEdaEMPRESAemUSO));
    if (box.isEnabled() && box.isVisible()) box.setFocus();
    companies.close();
    allowed.close();
}
