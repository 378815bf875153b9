// Another structure for the chart of accounts: other groups, other digits in its grades.
#pragma once

#include "fiscal_books/accounting/chart/chart.h"

void CONTBPLA_DEFPLANO();

// What its form works with. The chart is open, for this station alone.

struct ChartStructure {
    AccountLayout layout;
    QString groups;  // of the first digits 1 to 9
};

// Why the accounts that exist don't fit into the layout; empty when they do.
QString refuseRecutting(const AccountLayout& layout);

// Gives the structure to the chart, and the new codes to all records that name an account: all of it or,
// after a message, nothing.
[[nodiscard]] bool VERIFICA_ATUALIZACAOdoPLANOdeCONTAS(const ChartStructure& structure);
