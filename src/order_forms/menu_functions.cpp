#include "order_forms/menu_functions.h"

#include "order_forms/finding/maintenance_contracts.h"

MenuFunctions orderFormsFunctions() {
    return {
        {"ord_faturccm", [] { FATURCCM.MANUT(); }},
    };
}
