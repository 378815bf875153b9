#include "reports_commercial/menu_functions.h"

#include "reports_commercial/orders/order_listings.h"
#include "reports_commercial/services/service_listings.h"

MenuFunctions commercialReportsFunctions() {
    return {
        {"RelServicosClientes", REL_SERVICOSCLIENTES},
        {"rel_contrpendentes", REL_CONTRATOSPENDENTES},
        {"rel_contratsdosclientes", REL_CONTRATOSCLIENTES},
        {"rel_osspendentes", REL_POSICAOdasORDENSSERVICOS},
        {"rel_ossbaixadas", REL_OSBAIXADAS},
        {"rel_listagempedidos", REL_LISTAPEDIDOS},
        {"rel_cotacoesbaixadas", REL_COTBAIXADAS},
        {"rel_cotacoesemaberto", REL_POSICAOdasCOTACOESVENDAS},
    };
}
