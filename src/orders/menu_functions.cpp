#include "orders/menu_functions.h"

MenuFunctions ordersFunctions() {
    return {};
}
