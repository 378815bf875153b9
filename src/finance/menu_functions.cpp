#include "finance/menu_functions.h"

#include "finance/code_registers.h"
#include "finance/registers/quotations.h"
#include "finance/windows/commitment_query.h"
#include "finance/windows/late_payment_rates.h"
#include "finance/windows/monthly_totals_forms.h"

MenuFunctions financeFunctions() {
    return {
        {"arq_conscontacom", [] { CONTACOM_CONSULTA(DMCONTAS.TBCONTACOM); }},
        {"arq_conscontahco", [] { CONTACOM_CONSULTA(DMCONTAS.TBCONTAHCO); }},
        {"ped_contaATL", CONTAATL_MANUT},
        {"ped_jurosaodiamulta", ZUNO_JUROSAODIA},
        {"arq_contaccc", [] { CONTACCC.MANUT(); }},
        {"arq_contacot", CONTACOT_MANUT},
        {"arq_contamoe", [] { CONTAMOE.MANUT(); }},
        {"arq_contatcc", [] { CONTATCC.MANUT(); }},
        {"Arq_contatco", [] { CONTATCO.MANUT(); }},
        {"arq_tabirf", [] { LIVROIRF.MANUT(); }},
        {"arq_tabnss", [] { LIVRONSS.MANUT(); }},
        {"rel_contacot", [] { CONTACOT.LISTA(); }},
        {"rel_contamoe", [] { CONTAMOE.LISTA(); }},
        {"rel_contatcclista", [] { CONTATCC.LISTA(); }},
        {"rel_contatcolista", [] { CONTATCO.LISTA(); }},
    };
}
