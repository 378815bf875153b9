#include "products/menu_functions.h"

#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/tax_situation_listings.h"

MenuFunctions productsFunctions() {
    return {
        {"arq_estoqred", [] { ESTOQRED.MANUT(); }},
        {"arq_estoqclf", [] { ESTOQCLF.MANUT(); }},
        {"arq_estoqtri", [] { ESTOQTRI.MANUT(); }},
        {"rel_estoqredPorEstado", ESTOQRED_ALIQUOTASporESTADO},
        {"rel_estoqredPorNCM", [] { ESTOQRED.LISTA(); }},
        {"rel_estoqclf", [] { ESTOQCLF.LISTA(); }},
        {"rel_livrofis", LIVROFIS_LISTA},
        {"rel_estoqtri", [] { ESTOQTRI.LISTA(); }},
        {"rel_tab_cso_sn", TBCSOSN_LISTA},
        {"rel_tabcstipi", TBCSTIPI_LISTA},
        {"rel_tabcstpiscofins", TBCSTPISCOFINS_LISTA},
    };
}
