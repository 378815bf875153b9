#include "upgrades/menu_functions.h"

#include "upgrades/check_ups/check_up_menu.h"
#include "upgrades/versions/pending_conversions.h"

MenuFunctions upgradesFunctions() {
    return {
        {"seg_checkup", CKP_SISTEMA},
        {"var_pendentes", TtrcverPENDENTES::CONVERSOES_PENDENTES},
    };
}
