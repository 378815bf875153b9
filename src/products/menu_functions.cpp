#include "products/menu_functions.h"

#include "products/catalogue/manufacturers.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/catalogue/related_codes.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/icms_rates.h"
#include "products/fiscal/icms_situations.h"
#include "products/fiscal/ncm.h"
#include "products/fiscal/tax_situation_listings.h"
#include "products/stock/compositions.h"
#include "products/stock/deposits.h"
#include "products/stock/positions.h"
#include "products/stock/windows/movement_windows.h"

MenuFunctions productsFunctions() {
    return {
        {"arq_cadmat", [] { ESTOQMAT.MANUT(); }},
        {"arq_estoqfab", [] { ESTOQFAB.MANUT(); }},
        {"arq_estoqgru", [] { ESTOQGRU.MANUT(); }},
        {"arq_estoqloc", [] { ESTOQLOC.MANUT(); }},
        {"arq_estoqtma", [] { ESTOQTMA.MANUT(); }},
        {"arq_estoquni", [] { ESTOQUNI.MANUT(); }},
        {"arq_estoqpre", [] { ESTOQPRE.MANUT(); }},
        {"rel_estoqfabLista", [] { ESTOQFAB.LISTA(); }},
        {"rel_estoqgru", [] { ESTOQGRU.LISTA(); }},
        {"rel_estoqloc", [] { ESTOQLOC.LISTA(); }},
        {"rel_estoqtma", [] { ESTOQTMA.LISTA(); }},
        {"rel_estoquni", [] { ESTOQUNI.LISTA(); }},
        {"rel_estoqpre", [] { ESTOQPRE.LISTA(); }},
        {"arq_estoqcremanut", ESTOQCRE_MANUT},
        {"rel_estoqcrelista", ESTOQCRE_LISTA},
        {"arq_estoqtde", [] { ESTOQTDE.MANUT(); }},
        {"rel_estoqtde", [] { ESTOQTDE.LISTA(); }},
        {"arq_estoqexp", ESTOQEXP_MANUT},
        {"arq_estoqmov", ESTOQMOV_MANUT},
        {"ped_consultaESTOQDEP", [] { ESTOQDEP.CONSULTA(); }},
        {"arq_estoqred", [] { ESTOQRED.MANUT(); }},
        {"arq_estoqclf", [] { ESTOQCLF.MANUT(); }},
        {"arq_estoqtri", [] { ESTOQTRI.MANUT(); }},
        {"rel_estoqredPorEstado", ESTOQRED_ALIQUOTASporESTADO},
        {"rel_estoqredPorNCM", [] { ESTOQRED.LISTA(); }},
        {"rel_estoqclf", [] { ESTOQCLF.LISTA(); }},
        {"arq_livrofis", [] { LIVROFIS.MANUT(); }},
        {"rel_livrofis", LIVROFIS_LISTA},
        {"rel_estoqtri", [] { ESTOQTRI.LISTA(); }},
        {"rel_tab_cso_sn", TBCSOSN_LISTA},
        {"rel_tabcstipi", TBCSTIPI_LISTA},
        {"rel_tabcstpiscofins", TBCSTPISCOFINS_LISTA},
    };
}
