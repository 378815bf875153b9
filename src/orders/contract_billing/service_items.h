// How a contracted service becomes an item of a contract order. The tables stand on the customer, on his
// service and on its billing service. Months are "mm/yyyy".
#pragma once

#include <optional>

#include "orders/record/order.h"

// How many months one order of the customer covers.
int monthsOfBillingPeriod();

// Raises the stored unit cost by its monthly step, once for each month of the agreed period. False: another
// station has the record.
[[nodiscard]] bool CORRECAO_PARCELADAdoSERVICO(const QString& month);

struct ServicePrice {
    std::optional<double> unitCost;  // in reais, for one month; nothing without the quotation
    QString quotation = {};          // "DOLA - 03/2026"
};
// With the step of that month, stored or not. The user may add a missing quotation.
ServicePrice priceOfService(const QString& month);

// Appends the item; the order takes the service's own ISS code and municipality. Whether ISS is withheld is
// known only with the last of them.
void addServiceItem(TmanFATURPED& order, double unitCost, double days);
