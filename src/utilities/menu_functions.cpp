#include "utilities/menu_functions.h"

#include "utilities/browse/book_documents.h"
#include "utilities/browse/table_browses.h"
#include "utilities/services/service_tools.h"

MenuFunctions utilitiesFunctions() {
    return {
        {"arq_atualizaservico", CONTACLI_ATUALIZA_SERVICOS},
        {"ord_leitura", FATUREQU_LECADASTRO},
        {"ped_consultaCONTAEND", CONTAEND_CONSULTA},
        {"ped_consfaturpar", FATURPAR_CONSULTA},
        {"ped_consuFaturope", FATUROPE_CONSULTA},
        {"pedconsfaturpem", FATURPEM_CONSULTA},
        {"arq_conscontblog", CONTBLOG_CONSULTA},
        {"arq_conscontbint", CONTBLXX_CONSULTA},
        {"arq_conslivronxx", LIVRODOC_CONSULTA},
    };
}
