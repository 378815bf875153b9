// A form on a copy of an order, with the fields that can be typed both before and after its issue.
#pragma once

#include "order_forms/typing/salesman_and_carrier.h"
#include "orders/record/order.h"

class OrderDataForm : public TypingForm {
  public:
    // After OK: as it was written.
    const TmanFATURPED& order() const { return m_order; }

  protected:
    explicit OrderDataForm(const TmanFATURPED& order, TfmINCALT mode = fmALTERACAO);

    LineEdit& addSalesman(Panel page);
    void addCarrier(Panel page);  // with his vehicle
    void addFreightMode(Panel page);
    void addPackages(Panel page);
    void addCompanyRemarks(Panel page);

    // They propose commission and vehicle. False, and shown: there is no such code.
    bool followSalesman();
    bool followCarrier();
    void agreeCommission(double agreed) { m_salesman.agree(m_order.campCOMIVENPED, agreed); }

    // Before the order is saved.
    void noteOrigins();

    TmanFATURPED m_order;
    BroughtValues m_withCustomer, m_withCarrier;

  private:
    SalesmanTerms m_salesman;
};
