// How a contracted service becomes an item of a contract order. The tables stand on the customer, on his
// service and on its billing service. Months are "mm/yyyy".
#pragma once

#include <optional>

#include "orders/record/order.h"

// In place of the first complement, which the sign of "10%" is not.
QString withMonth(const QString& text, const QString& month);

struct ServicePrice {
    std::optional<double> unitCost;  // in reais, for one month; nothing without the quotation
    QString quotation = {};          // "DOLA - 03/2026"
};
// In a bill of that month. The user may add a missing quotation, unless there is to be no message.
ServicePrice priceOfService(const QString& month, TmsgOPCAO option = msgCOM_MENSAGEM);

void addServiceItem(TmanFATURPED& order, double unitCost, double days, int months);

// A city taxes a note as a whole: its services have all of this in common.
struct TaxOfCity {
    QString service, municipality;
    double rate = 0;
    bool isWithheld = false;
    QString activity = {};  // the city's own code, which may differ between the company's services
    double irrf = 0;        // of which a note has one rate, too
    bool operator==(const TaxOfCity&) const = default;
};
// ISS code and municipality of the service, where it has its own or is rendered only in the company's city.
void takeServicePlace(TmanFATURPED& order);
// Of the service within that order, and of an order that was typed.
TaxOfCity taxOfService(TmanFATURPED order);
TaxOfCity taxOfOrder(const StoredOrder& order);
