#include "fiscal_files/menu_functions.h"

MenuFunctions fiscalFilesFunctions() {
    return {};
}
