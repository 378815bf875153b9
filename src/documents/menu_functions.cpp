#include "documents/menu_functions.h"

#include "documents/nfe/danfe_printing.h"
#include "documents/quotes/quote_printout.h"

MenuFunctions documentsFunctions() {
    return {
        {"rel_CCe_Avulsas", REL_CCELETRONICA},
        {"rel_emite_danfe_avulso", REL_DANFEAVULSO},
        {"rel_NFePRODUTO", REL_rvEMISSAOdeNFePRODUTO},
        {"rel_cotacao_venda", REL_rvCOTACAOVENDA},
        {"rel_cotacao_do_PedidoVenda", REL_rvCOTACAOdoPEDIDOVENDA},
    };
}
