#include "reports_fiscal/menu_functions.h"

#include "reports_fiscal/billing/billing_reports.h"

MenuFunctions fiscalReportsFunctions() {
    return {
        {"relnotasemitidas", REL_NOTASEMITIDAS},
    };
}
