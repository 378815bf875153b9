#include "finance/menu_functions.h"

MenuFunctions financeFunctions() {
    return {};
}
