#include "utilities/menu_functions.h"

#include "orders/record/order.h"
#include "utilities/backup/backup.h"
#include "utilities/backup/version_update.h"
#include "utilities/browse/book_documents.h"
#include "utilities/browse/table_browses.h"
#include "utilities/cleanup/cleanups.h"
#include "utilities/cleanup/code_change_forms.h"
#include "utilities/corrections/corrections.h"
#include "utilities/listings/listings.h"
#include "utilities/mail/mailings.h"
#include "utilities/mail/standard_texts.h"
#include "utilities/orders/order_tools.h"
#include "utilities/services/service_tools.h"
#include "utilities/support/support_menu.h"

MenuFunctions utilitiesFunctions() {
    return {
        {"seg_backup", [] { ZNBACREC_BACKUP(true); }},
        {"seg_recuperacao", [] { ZNBACREC_RESTORE(opcCOM_CONFIRMACAO); }},
        {"aju_atualiza", ZN_ATUALIZAVERSAO},
        {"var_exclusivo", ESP_EXCLUSIVO_ZUNO},
        {"ped_acessoasitesificiais", ACESSA_SITESdeINTERESSE},
        {"ped_limpfaturped", [] { LIMPEZA_PEDIDOS(cadFATURPED); }},
        {"his_limpfaturhpe", [] { LIMPEZA_PEDIDOS(cadFATURHPE); }},
        {"ctv_limpeza_cotacoes", [] { LIMPEZA_COTACOESdeVENDAS(cadFATURCTV); }},
        {"ctv_limpez_hist_cotacoes", [] { LIMPEZA_COTACOESdeVENDAS(cadFATURHCT); }},
        {"var_altera_cod_cliente", CONTACLI_ALTERACODIGO},
        {"var_alteraCod_Produto", ESTOQMAT_ALTERACODIGO},
        {"var_alteraNomeMunicipio", CONTAMUN_ALTERACODIGO},
        {"arq_atualizaservico", CONTACLI_ATUALIZA_SERVICOS},
        {"arq_precovenda", ESTOQMAT_CORRIGEPRECO},
        {"arq_corrigeSaldoAtual", ESTOQMAT_CORRIGESALDOATUAL},
        {"arq_ZunoPTxt", [] { ZUNOPTXT.MANUT(); }},
        {"rel_ZunopTxt_lista", [] { ZUNOPTXT.LISTA(); }},
        {"arq_zunoPTxt_Remessa", ZUNOPtxt_GERACAOdeEMAIL},
        {"ped_remessarecibosporemail", REMETE_EMAILS},
        {"ped_formularios", CTR_FORMULARIO},
        {"ped_aprovapedidos", FATURPED_APROVACAO},
        {"ctv_aprovacaocotacao", FATURCTV_APROVACAO},
        {"ord_leitura", FATUREQU_LECADASTRO},
        {"rel_contacli", CONTACLI_LISTA},
        {"rel_contafor", CONTAFOR_LISTA},
        {"rel_estoqmat", ESTOQMAT_LISTA},
        {"rel_zunopusu", ZUNOPUSU_LISTA},
        {"rel_contbpla", CONTBPLA_LISTARESUMO},
        {"rel_etiquetacliente", CONTACLI_ETIQUETAS},
        {"rel_etiquetafornecedor", CONTAFOR_ETIQUETAS},
        {"rel_etiquetavendedor", FATURVEN_ETIQUETAS},
        {"ped_consultaCONTAEND", CONTAEND_CONSULTA},
        {"ped_consfaturpar", FATURPAR_CONSULTA},
        {"ped_consuFaturope", FATUROPE_CONSULTA},
        {"pedconsfaturpem", FATURPEM_CONSULTA},
        {"arq_conscontblog", CONTBLOG_CONSULTA},
        {"arq_conscontbint", CONTBLXX_CONSULTA},
        {"arq_conslivronxx", LIVRODOC_CONSULTA},
    };
}
