#include "reports_commercial/menu_functions.h"

#include "reports_commercial/orders/order_listings.h"

MenuFunctions commercialReportsFunctions() {
    return {
        {"rel_listagempedidos", REL_LISTAPEDIDOS},
        {"rel_cotacoesbaixadas", REL_COTBAIXADAS},
        {"rel_cotacoesemaberto", REL_POSICAOdasCOTACOESVENDAS},
    };
}
