#include "fiscal_books/menu_functions.h"

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/registers/events.h"
#include "fiscal_books/accounting/registers/histories.h"

MenuFunctions fiscalBooksFunctions() {
    return {
        {"arq_contbhis", [] { CONTBHIS.MANUT(); }}, {"arq_contbpla", [] { CONTBPLA_MANUT(); }},
        {"arq_contbtec", [] { CONTBTEC_MANUT(); }}, {"rel_contbhis", [] { CONTBHIS.LISTA(); }},
        {"rel_contbtec", CONTBTEC_LISTA},
    };
}
