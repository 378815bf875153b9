// What a document has from its salesman, its carrier, its terms and its service goes with them, unless the user
// has typed it over.
#pragma once

#include "order_forms/typing/typing_form.h"
#include "orders/saving/proposals.h"
#include "platform/tables/table.h"

// What a stored document has with its customer: after a wrong one it is there for him again.
struct ValuesWithCustomer {
    QString customer;  // empty for a new document
    struct Value {
        QString withHim, last;
    };
    std::map<const QString*, Value> values = {};

    // What was agreed on with him for this document alone. What was typed since the last proposal stays.
    void agree(QString& value, const QString& agreed);
};

// What customers have of their own comes with them, and goes with them when another one takes their place.
class CustomersOwn {
  public:
    // A stored document only gives up what it had from the former one.
    CustomersOwn(const QString& former, ValuesWithCustomer& kept);

    // The customers stand on the new one. Who has nothing of his own gets the other value. What he has goes before
    // what was typed into a new document.
    void offer(QString& value, const char* column, const QString& otherwise) const;
    void offerCarrier(QString& value, const QString& otherwise) const;
    void offerCfop(QString& value, const QString& otherwise) const;

  private:
    void offer(QString& value, const QString& own, const QString& formers, const QString& otherwise) const;

    std::unique_ptr<Cursor> m_former;
    ValuesWithCustomer& m_kept;
};

// The order with the receivables codes that are proposed for that customer.
TmanFATURPED withReceivablesCodesOf(const QString& customer, TmanFATURPED order);

class SalesmanTerms {
  public:
    SalesmanTerms() = default;
    // Of a stored document, which has noted whether its commission was typed.
    SalesmanTerms(const QString& salesman, double commission, const QString& wasTyped);

    // False, and shown: there is no such code.
    bool follow(const QString& salesman, double& commission);
    // Another one was agreed on for him.
    void agree(double& commission, double agreed) { m_commission.offer(commission, agreed); }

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

class MeansOfPayment {
  public:
    // For the document's terms and means as it is opened; a new one has no terms yet.
    MeansOfPayment(const QString& terms, const QString& means);

    void follow(const QString& terms, QString& means);
    // Others were agreed on beside these terms; empty: none were.
    void agree(QString& means, const QString& agreed);

  private:
    QString m_terms;
    Proposal<QString> m_means;
};

// Place and rates of the services.
class ServiceTerms {
  public:
    explicit ServiceTerms(const ServiceHeader& header) : m_header(header) {}
    void start();  // for a stored document

    void followCustomer();
    bool followService();  // false, and shown: there is no such service
    void followMunicipality();

  private:
    ServiceHeader m_header;
    Proposal<QString> m_municipality;
    Proposal<double> m_iss, m_irrf;
};
