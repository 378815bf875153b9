#include "documents/menu_functions.h"

MenuFunctions documentsFunctions() {
    return {};
}
