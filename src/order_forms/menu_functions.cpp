#include "order_forms/menu_functions.h"

#include "order_forms/contract_billing/billing_run.h"
#include "order_forms/finding/order_grids.h"
#include "order_forms/quotes/quote_grid.h"
#include "order_forms/quotes/quote_query.h"
#include "order_forms/work_orders/equipment.h"
#include "order_forms/work_orders/maintenance_contracts.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/integration/regeneration.h"
#include "orders/quotes/quote_mark.h"

MenuFunctions orderFormsFunctions() {
    return {
        {"ped_geracao_pedidos_NFeS", GERACAOdasNFeS},
        {"ped_lactoscontabeis", PFAT_GERALACTOCONTABIL},
        {"ord_faturORS", FATURORS_MANUT},
        {"ord_faturequ", [] { FATUREQU.MANUT(); }},
        {"rel_listagemoss", REL_ORDEMSERVICO},
        {"ped_faturped", FATURPED_MANUT},
        {"his_faturhpe", FATURHPE_MANUT},
        {"ord_faturccm", [] { FATURCCM.MANUT(); }},
        {"ctv_manutcotacoesdevendas", FATURCTV_MANUT},
        {"cot_solicita_liberacao_cotacao", CTV_MANUTENCAOdaCOTACAO_SOLICITA_LIBERACAO},
        {"ctv_consulta_historico", [] { FATURCTV_CONSULTA(cadFATURHCT); }},
    };
}
