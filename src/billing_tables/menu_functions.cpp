#include "billing_tables/menu_functions.h"

#include "billing_tables/carriers.h"
#include "billing_tables/form_authorisations.h"
#include "billing_tables/job_positions.h"
#include "billing_tables/labels/label_definitions.h"
#include "billing_tables/payment_conditions.h"
#include "billing_tables/projects.h"
#include "billing_tables/services/billing_services.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/contracts.h"
#include "billing_tables/services/municipal_services.h"
#include "billing_tables/services/work_scales.h"
#include "billing_tables/trade_bill_layout.h"

MenuFunctions billingTablesFunctions() {
    return {
        {"arq_conscontacon", [] { CONTACON.CONSULTA(); }}, {"arq_conscontaser", [] { CONTASER.CONSULTA(); }},
        {"arq_contaetcmanut", [] { CONTAETC.MANUT(); }},   {"arq_contaprj", [] { CONTAPRJ.MANUT(); }},
        {"arq_faturcarmanut", [] { FATURCAR.MANUT(); }},   {"arq_faturtra", [] { FATURTRA.MANUT(); }},
        {"arq_faturtse", [] { FATURTSE.MANUT(); }},        {"arq_livroaid", [] { LIVROAID.MANUT(); }},
        {"arq_livrosmu", [] { LIVROSMU.MANUT(); }},        {"arq_malaeti", [] { MALAETI.MANUT(); }},
        {"arq_tabtcp", [] { FATURTCP.MANUT(); }},          {"rel_contaetclista", [] { CONTAETC.LISTA(); }},
        {"rel_contaprjlista", [] { CONTAPRJ.LISTA(); }},   {"rel_faturcarlista", [] { FATURCAR.LISTA(); }},
        {"rel_faturtcp", [] { FATURTCP.LISTA(); }},        {"rel_faturtra", [] { FATURTRA.LISTA(); }},
        {"rel_faturtse", [] { FATURTSE.LISTA(); }},        {"rel_livrosmu", [] { LIVROSMU.LISTA(); }},
        {"var_layoutduplicata", FATURLAY_DUPINCALT},
    };
}
