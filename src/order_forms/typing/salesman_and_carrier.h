// What a document has from its salesman and its carrier goes with them, unless the user has typed it over.
#pragma once

#include "order_forms/typing/typing_form.h"

class SalesmanTerms {
  public:
    SalesmanTerms() = default;
    explicit SalesmanTerms(const QString& salesman);  // whom a stored document has

    // False, and shown: there is no such code.
    bool follow(const QString& salesman, double& commission);

  private:
    QString m_salesman;
    Proposal<double> m_commission;
};

class CarrierVehicle {
  public:
    CarrierVehicle() = default;
    explicit CarrierVehicle(const QString& carrier);

    bool follow(const QString& carrier, QString& plate, QString& plateState);

  private:
    QString m_carrier;
    Proposal<QString> m_plate, m_plateState;
};
