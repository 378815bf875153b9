#include "startup/menu_functions.h"

#include <QStandardPaths>

#include "billing_tables/menu_functions.h"
#include "documents/menu_functions.h"
#include "einvoice/menu_functions.h"
#include "finance/menu_functions.h"
#include "fiscal_books/menu_functions.h"
#include "fiscal_files/menu_functions.h"
#include "framework/state/ini.h"
#include "framework/tables/upkeep/index_rebuild.h"
#include "framework/ui/dialogs/calculator.h"
#include "framework/ui/dialogs/manual.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "framework/ui/printer_check.h"
#include "order_forms/menu_functions.h"
#include "parties/menu_functions.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "products/menu_functions.h"
#include "reports_commercial/menu_functions.h"
#include "reports_fiscal/menu_functions.h"
#include "startup/companies/companies_list.h"
#include "startup/companies/company_settings.h"
#include "startup/companies/initialisation.h"
#include "startup/entry/about_box.h"
#include "startup/entry/integrations.h"
#include "startup/installation/module_settings.h"
#include "startup/installation/status_pages.h"
#include "startup/installation/system_settings.h"
#include "startup/installation/tax_data_form.h"
#include "startup/users/password_change.h"
#include "startup/users/user_companies_form.h"
#include "startup/users/users_form.h"
#include "upgrades/menu_functions.h"
#include "utilities/menu_functions.h"

// The user's own notes on this computer, in the editor that it has for texts.
static void openNotes() {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString notes = files::storedPath(documents + "/Bloco de Notas.txt");
    if (files::fileExists(notes) || files::writeFile(notes, {})) {
        SHELL_EXECUTA(notes);
    } else {
        APRESENTA_KMENS("NÃO FOI POSSÍVEL CRIAR O ARQUIVO: " + notes);
    }
}

MenuFunctions startupFunctions() {
    return {
        {"arq_encerra", [] { MDIENTRADA->close(); }},
        {"arq_zunopusu", ZUNOPUSU_MANUT},
        {"emp_zunoempr", ZUNOEMPR_MANUT},
        {"emp_autorizacaoempresa", ZUNOUEMP_MANUT},
        {"emp_limpamovtos", [] { INICIALIZA_SOMENTE_MOVTOS(oriMENU_PRINCIPAL); }},
        {"var_insempresa", INS_daEMPRESA},
        {"var_integracaocontabil", [] { POSICIONA_INTEGRACAO(znCTGERAL); }},
        {"var_integracaolivros", [] { POSICIONA_INTEGRACAO(znLIVROS); }},
        {"var_integracaocontas", [] { POSICIONA_INTEGRACAO(znCONTAS); }},
        {"var_integracaoestoque", [] { POSICIONA_INTEGRACAO(znESTOQUE); }},
        {"var_inssistema", INS_doSISTEMA},
        {"var_insimplanta", INS_doMODULO},
        {"var_dadosfiscais", INS_DADOSFISCAIS},
        {"var_status", INS_STATUS},
        {"var_setupimpressora", SETUPdaIMPRESSORA},
        {"var_calculadora", [] { TFRMCALCULADORA().exec(); }},
        {"var_bloconotas", openNotes},
        {"seg_reorganiza", [] { ARQ_INDEXA_GERAL(opcCOM_CONFIRMACAO, idxREORGANIZA_TODOS); }},
        {"seg_trocasenha", [] { ZUNOPUSU_TROCASENHA(); }},
        {"aju_sobre", INI_ABOUT},
        {"aju_manual", [] { OBR_ABRHLPWIN(helpMANUALdoSISTEMA); }},
        {"aju_usando", [] { OBR_ABRHLPWIN(helpMANUALdoWINDOWS); }},
        {"aju_acesse", [] { INTERNET_EXPLORER(LEITURA_PARAMETRO("SITE", "ENDERECO")); }},
    };
}

MenuFunctions allFunctions() {
    return startupFunctions() + billingTablesFunctions() + financeFunctions() + fiscalBooksFunctions() +
           orderFormsFunctions() + einvoiceFunctions() + documentsFunctions() + fiscalFilesFunctions() +
           upgradesFunctions() + fiscalReportsFunctions() + commercialReportsFunctions() +
           utilitiesFunctions() + partiesFunctions() + productsFunctions();
}
