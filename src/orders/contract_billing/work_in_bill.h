// What a customer's monthly bill takes in beside his contracts: his orders of the kind "M" that wait for it,
// and credits. All of this is about the current customer.
#pragma once

#include "billing_tables/services/contracted_services.h"
#include "orders/contract_billing/service_items.h"

// One of the bill's notes while it is put together.
struct BillDraft {
    TmanFATURPED order;
    TaxOfCity tax;
    QMap<quint32, int> services = {};  // how many months it bills, by their records
    QList<TmanFATURPED> grouped = {};
    // Of the last service
    int dueDay = 1;
    bool isDueInMonth = false;
    bool isBilled = false;  // its services have a note that stands: it only tells what needs one beside that
};
// The goods stay as they were computed for their own orders.
void computeBill(TmanFATURPED& order);

bool hasServiceInMonth(const ServiceSelection& selection);

// Those that the bill of the run's month would take in.
QList<TmanFATURPED> waitingOrders(const ServiceSelection& run);

// Puts them into the drafts, or into new ones beside them, which begin with `header`. The notes tell which
// stay out, and why.
void groupWaitingOrders(const ServiceSelection& run, const TmanFATURPED& header, QList<BillDraft>& drafts,
                        QStringList& notes);
