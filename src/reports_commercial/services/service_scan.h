// For reports that cost and describe the contracted services of many customers.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "framework/tables/table_groups.h"

// The customers and their services, with all that costs and descriptions are read from.
inline Tables contractedServiceTables() {
    return Tables{&DMARQUIVOS.TBARQINS, &DMCONTAS.TBCONTACLI, &DMCONTAS.TBCONTACON, &DMCONTAS.TBCONTADSC,
                  &DMCONTAS.TBCONTAETC, &DMCONTAS.TBCONTASER, &DMFATURA.TBFATURTSE} +
           CONTAMOE_ARQUIVOS();
}

// Calls `use` with each service of the customer as the current record.
template <class Use>
void walkServicesOf(const QString& customer, Use use) {
    Table& services = CONTASER.table;
    for (bool found = CONTASER.seek({customer}); found && services.text("CODCLICON") == customer;
         found = services.next())
        use(std::as_const(services));
}
