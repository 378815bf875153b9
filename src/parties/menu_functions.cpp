#include "parties/menu_functions.h"

#include "parties/areas.h"
#include "parties/municipalities.h"

MenuFunctions partiesFunctions() {
    return {
        {"arq_contaare", [] { CONTAARE.MANUT(); }}, {"arq_livroest", [] { LIVROEST.MANUT(); }},
        {"arq_contamun", [] { CONTAMUN.MANUT(); }}, {"rel_contaarelista", [] { CONTAARE.LISTA(); }},
        {"rel_livroest", [] { LIVROEST.LISTA(); }}, {"rel_contamun", [] { CONTAMUN.LISTA(); }},
    };
}
