#include "billing_tables/menu_functions.h"

MenuFunctions billingTablesFunctions() {
    return {};
}
