#include "utilities/menu_functions.h"

MenuFunctions utilitiesFunctions() {
    return {};
}
