#include "upgrades/menu_functions.h"

MenuFunctions upgradesFunctions() {
    return {};
}
