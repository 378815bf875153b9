#include "order_forms/typing/salesman_and_carrier.h"

#include "billing_tables/carriers.h"
#include "orders/saving/order_fields.h"
#include "parties/collaborators.h"

SalesmanTerms::SalesmanTerms(const QString& salesman) : m_salesman(salesman) {
    if (FATURVEN.seek({salesman})) m_commission = Proposal(FATURVEN.table.number("COMISVEN"));
}

bool SalesmanTerms::follow(const QString& salesman, double& commission) {
    double proposed = 0;
    if (!PED_VENNALINHA(salesman, proposed)) return false;
    if (std::exchange(m_salesman, salesman) != salesman) m_commission.offer(commission, proposed);
    return true;
}

CarrierVehicle::CarrierVehicle(const QString& carrier) : m_carrier(carrier) {
    if (!FATURTRA.seek({carrier})) return;
    m_plate = Proposal(FATURTRA.table.text("PLACATRA"));
    m_plateState = Proposal(FATURTRA.table.text("ESTPLACTRA"));
}

bool CarrierVehicle::follow(const QString& carrier, QString& plate, QString& plateState) {
    QString proposedPlate, proposedState;
    if (!PED_FATURTRAnaLINHA(carrier, proposedPlate, proposedState)) return false;
    if (std::exchange(m_carrier, carrier) == carrier) return true;
    m_plate.offer(plate, proposedPlate);
    m_plateState.offer(plateState, proposedState);
    return true;
}
