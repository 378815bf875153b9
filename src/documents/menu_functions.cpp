#include "documents/menu_functions.h"

#include "documents/nfe/danfe_printing.h"
#include "documents/nfe/issued_notes.h"
#include "documents/papers/papers.h"
#include "documents/quotes/quote_printout.h"
#include "documents/services/service_printing.h"

MenuFunctions documentsFunctions() {
    return {
        {"rel_CCe_Avulsas", REL_CCELETRONICA},
        {"nfes_consulta_nf_emitida", CONSULTA_NFES_EMITIDA},
        {"ped_envianfeavulsa", REENVIA_NFeM_AVULSA},
        {"ped_recriacaodexml", RECRIACAOdoXML_EMITIDO},
        {"rel_emite_danfe_avulso", REL_DANFEAVULSO},
        {"rel_NFePRODUTO", REL_rvEMISSAOdeNFePRODUTO},
        {"rel_cotacao_venda", REL_rvCOTACAOVENDA},
        {"rel_cotacao_do_PedidoVenda", REL_rvCOTACAOdoPEDIDOVENDA},
        {"rel_notadepedido", [] { REL_EMISSAODASNOTAS(nfEMITE_RPSdePEDIDO); }},
        {"rel_notadecontrato", [] { REL_EMISSAODASNOTAS(nfEMITE_RPSdeCONTRATO); }},
        {"rel_nota_fiscal_servico", REL_rvEMISSAOdeNFeSERVICO},
        {"rel_recibolocacao", REL_rvEMISSAOdoRECIBOLOCACAO},
        {"rel_duplicatas", REL_EMISSAODUPLICATAS},
        {"rel_cartacorrecaoantiga", REL_CARTACORRECAOANTIGA},
        {"rel_complemnf", REL_COMPLEMENTONF},
        {"rel_emicodigodebarras", REL_CODIGOBARRASPRODUTO},
    };
}
