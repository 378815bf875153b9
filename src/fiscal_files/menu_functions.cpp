#include "fiscal_files/menu_functions.h"

#include "fiscal_files/in86/in86.h"
#include "fiscal_files/redf/redf.h"
#include "fiscal_files/sintegra/sintegra.h"

MenuFunctions fiscalFilesFunctions() {
    return {
        {"ped_gravacaoreceita", AEXIN86_GRAVACAO},
        {"ped_gravacaREDF", [] { AEX_GRAVAREDF(znFATURA); }},
        {"pedgravacaodosintegra", [] { AEX_GRAVASINTEGRA(znFATURA); }},
    };
}
