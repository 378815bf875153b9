#include "parties/menu_functions.h"

#include "parties/administrators.h"
#include "parties/areas.h"
#include "parties/collaborators.h"
#include "parties/customer_prices.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "parties/suppliers.h"

MenuFunctions partiesFunctions() {
    return {
        {"arq_cadcli", [] { CONTACLI.MANUT(); }},          {"ARQ_FORMANUT", [] { CONTAFOR.MANUT(); }},
        {"arq_conscontatpr", [] { CONTATPR.CONSULTA(); }}, {"arq_contaadm", [] { CONTAADM.MANUT(); }},
        {"arq_contaare", [] { CONTAARE.MANUT(); }},        {"arq_contamun", [] { CONTAMUN.MANUT(); }},
        {"arq_faturven", [] { FATURVEN.MANUT(); }},        {"arq_livroest", [] { LIVROEST.MANUT(); }},
        {"rel_contaadm", [] { CONTAADM.LISTA(); }},        {"rel_contaarelista", [] { CONTAARE.LISTA(); }},
        {"rel_contamun", [] { CONTAMUN.LISTA(); }},        {"rel_faturven", [] { FATURVEN.LISTA(); }},
        {"rel_livroest", [] { LIVROEST.LISTA(); }},
    };
}
