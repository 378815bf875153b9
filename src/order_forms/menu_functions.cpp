#include "order_forms/menu_functions.h"

MenuFunctions orderFormsFunctions() {
    return {};
}
