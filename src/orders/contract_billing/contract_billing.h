// The monthly billing: one order for each customer who has contracted services due in the month.
//
//   ContractBilling billing(run, defaults);
//   for (...each customer...)
//       if (const CustomerBilling result = billing.billCustomer(); result.order) ...
//
// A customer's order, his grouped orders and his last billed month are written together or not at all, so a
// run that was stopped can simply be started again. A preview takes the same way up to the writing.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "framework/tables/opening.h"
#include "orders/integration/monthly_billing.h"

struct ContractRun {
    ServiceSelection services;  // reference month, days, and the kind: "S" or "L"
    QDate issueDate;
    // Both included. With a first one, customers who have been billed for the month can be billed again.
    QString firstCustomer = {}, lastCustomer = "ÿ";
    bool isPreview = true;
};

// Why a customer is not billed.
enum class Exclusion {
    Inactive,
    NoMunicipality,
    ReceiptsOnly,
    NotSelected,
    NoContract,
    AlreadyBilled,
    Overdue,
    NoQuotation,
    NoService,
    Other
};

struct CustomerBilling {
    std::optional<TmanFATURPED> order = {};
    Exclusion exclusion = Exclusion::Other;  // when there is none
    QString note = {};                       // what the user has to put right
};

Tables tablesOfContractBilling();

class ContractBilling {
  public:
    // `defaults` has the receivables codes and accounting events for customers without their own.
    ContractBilling(const ContractRun& run, const TmanFATURPED& defaults);

    // The one on whom the customers' table stands, and stays.
    CustomerBilling billCustomer();

    // The installation remembers month and days of a run that has written an order.
    void finish() const;

  private:
    struct Draft;
    using Refusal = std::optional<CustomerBilling>;

    Refusal PREP_CONTACLIparaEMISSAOdosCONTRATOS(Draft& draft);
    Refusal PREPARA_SERVICOSdoCLIENTE(Draft& draft);
    Refusal addService(Draft& draft);
    Refusal NFeS_PESQUISA_PEDIDOSparaCONTRATOS(Draft& draft) const;
    bool isForOneCustomer() const;
    bool billsAgain();
    bool takesOverdueService();
    QDate firstDueDate(const Draft& draft) const;
    bool write(Draft& draft) const;
    const char* columnOfLastMonth() const;

    const ContractRun m_run;
    TmanFATURPED m_model;  // of all orders
    PreviewedBilling m_previewed;
    // The user's answers, which last for the run.
    enum class Overdue { Unasked, TakeAll, LeaveAll, AskEach } m_overdue = Overdue::Unasked;
    std::optional<bool> m_billsAgain;
    bool m_hasWritten = false;
};
