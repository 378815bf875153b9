// Local accounting for a test's company.
#pragma once

#include "support/installation.h"

// Makes accounting's tables, and ZUNOPINS, CONTAINS and EMPREINS where the company lacks them, and switches
// the integration on. Codes have the digits 1, 2, 2, 3, the fiscal year is 2026, and the chart has these
// analytic accounts with all above them. The event "VENDA" posts the total (valOPERA) from the customer's
// account ("CLIE") to sales, with the history "VENDA NF %".
struct Accounting {
    static constexpr const char *customers = "1.01.02.001", *taxesDue = "2.01.01.001", *sales = "3.01.01.001",
                                *taxes = "4.01.01.001";  // reduced codes 11, 21, 31, 41
    explicit Accounting(Installation& company);
    ~Accounting();

    // One more line of an event, which is made when it is new.
    static void addEventLine(const QString& event, const char* kind, const QString& debit,
                             const QString& credit, const QString& history, bool isConfirmed = false);
    // What the accounting module does: moves all of CONTBINT into the months' files and the balances.
    static void takeEntries();
    // The columns of all records of a table, "CONTBINT" or "CONTBL03": {"1.01|10.5", ...}.
    static QStringList rows(const QString& table, const QStringList& columns);
};
