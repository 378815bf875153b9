#include "fiscal_books/menu_functions.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/chart/structure_change.h"
#include "fiscal_books/accounting/entries/integration_file.h"
#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/registers/histories.h"

MenuFunctions fiscalBooksFunctions() {
    return {
        {"arq_contbhis", [] { CONTBHIS.MANUT(); }},
        {"arq_contbpla", [] { CONTBPLA_MANUT(); }},
        {"arq_contbtec", [] { CONTBTEC_MANUT(); }},
        {"arq_limpcontbint", [] { ITC_LIMPAINTEGRACAO(oriMENU_PRINCIPAL); }},
        {"arq_alteraestrutura", CONTBPLA_DEFPLANO},
        {"rel_contbint", CONTBINT_LISTA},
        {"rel_contbhis", [] { CONTBHIS.LISTA(); }},
        {"rel_contbtec", CONTBTEC_LISTA},
    };
}
