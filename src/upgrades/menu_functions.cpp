#include "upgrades/menu_functions.h"

#include "upgrades/versions/pending_conversions.h"

MenuFunctions upgradesFunctions() {
    return {
        {"var_pendentes", TtrcverPENDENTES::CONVERSOES_PENDENTES},
    };
}
