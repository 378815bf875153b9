#include "reports_commercial/menu_functions.h"

MenuFunctions commercialReportsFunctions() {
    return {};
}
