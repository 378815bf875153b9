#include "order_forms/menu_functions.h"

#include "order_forms/finding/maintenance_contracts.h"
#include "order_forms/finding/order_grids.h"

MenuFunctions orderFormsFunctions() {
    return {
        {"ped_faturped", FATURPED_MANUT},
        {"his_faturhpe", FATURHPE_MANUT},
        {"ord_faturccm", [] { FATURCCM.MANUT(); }},
    };
}
