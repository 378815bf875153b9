// The monthly billing: an order for each customer who has contracted services due in the month, and one more
// for those that a city taxes otherwise or that one note has no room for.
//
//   ContractBilling billing(run, defaults);
//   for (...each customer...)
//       for (const TmanFATURPED& order : billing.billCustomer().orders) ...
//
// A customer's orders, his grouped orders and his last billed month are written together or not at all, so a
// run that was stopped can simply be started again. A preview takes the same way up to the writing.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "framework/tables/opening.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/integration/monthly_billing.h"

struct BillDraft;
struct TaxOfCity;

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
    QList<TmanFATURPED> orders = {};
    Exclusion exclusion = Exclusion::Other;  // when there is none
    QStringList notes = {};                  // what the user has to put right, or should know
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
    struct Bill;
    struct Refusal {
        Exclusion reason;
        QString note = {};
    };
    using Result = std::optional<Refusal>;

    Result PREP_CONTACLIparaEMISSAOdosCONTRATOS(TmanFATURPED& header) const;
    Result PREPARA_SERVICOSdoCLIENTE(Bill& bill);
    Result addService(Bill& bill);
    TaxOfCity takeServiceTax(TmanFATURPED& order) const;
    QString payDayOfService(const Bill& bill) const;
    BillDraft& draftForService(Bill& bill) const;
    Result NFeS_PESQUISA_PEDIDOSparaCONTRATOS(Bill& bill);
    Result complete(BillDraft& draft, const Bill& bill) const;
    Result record(Bill& bill);
    bool write(Bill& bill) const;
    CustomerBilling leftOut(const Refusal& refusal, const QStringList& notes = {}) const;
    bool isSelected() const;
    bool isForOneCustomer() const;
    bool billsAgain(bool isMeant);
    bool hasCancelledOrder(const QString& code) const;
    bool hasLostOnlyBill(const Bill& bill) const;
    Due dueOfService(const Bill& bill) const;
    bool takesOverdueService();
    QDate firstDueDate(const BillDraft& draft) const;

    const ContractRun m_run;
    const bool m_wasMonthBeforeRun;
    TmanFATURPED m_model;  // of all orders
    PreviewedBilling m_previewed;
    // The user's answers, which last for the run.
    enum class Overdue { Unasked, TakeAll, LeaveAll, AskEach } m_overdue = Overdue::Unasked;
    std::optional<bool> m_billsAgain;
    bool m_hasWritten = false;
};
