#include "reports_fiscal/menu_functions.h"

MenuFunctions fiscalReportsFunctions() {
    return {};
}
