// What a customer has been billed in each month: under a limit he withholds no PIS, COFINS and CSLL.
#pragma once

#include <QHash>

#include "orders/record/order.h"

// Completes the instalments by the months as they are now, less what the order has put there itself. Only
// reads. When its note leaves, orders that still wait don't count: they withhold for themselves, if ever.
void withholdByMonthlyBilling(TmanFATURPED& order, bool leavesNow = false);

// These two belong inside the ChangeGroup that writes the order. False: another station has a record.
//
// Locks the months of the instalments, computes their withholding anew from what stands there, and adds them.
// Call it before the order is written, and after its former instalments have been taken out.
[[nodiscard]] bool CONTAATL_SOMA_PARCELASdoPEDIDO(TmanFATURPED& order);
// Takes the instalments of an order out again, as they are stored.
[[nodiscard]] bool CONTAATL_SUBTRAI_PARCELA_ANTERIOR(const StoredOrder& stored);

// Its instalments fall due on other days: they count with the same amounts in the months of these.
[[nodiscard]] bool moveBilledInstalments(const StoredOrder& former, const StoredOrder& order);

// For previews: withholds as if each of the orders given so far had been written.
class PreviewedBilling {
  public:
    // The order takes the place of the `replaced` ones.
    void withhold(TmanFATURPED& order, const QList<TmanFATURPED>& replaced);

  private:
    struct Change {
        TKTBFATURA instalment;
        bool isAdded;
    };
    void note(const StoredOrder& order, bool isAdded);

    QHash<QString, QList<Change>> m_changes;  // by the key under which customers count together
};
