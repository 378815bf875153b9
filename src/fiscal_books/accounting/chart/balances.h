// The balances of the accounts: totals in the chart, debits and credits of each month in CONTBSAL.
#pragma once

#include <QString>

enum class Posting {
    Done,
    AccountMissing,  // the other side was posted all the same
    Failed           // a table or record is in use: the caller's ChangeGroup must not be committed
};
// Moves the two accounts of an entry, of which either may be blank; a negative value takes it back. Opens no
// window; what went wrong is in KMENS_GERAL. Synthetic accounts follow with the cascade.
[[nodiscard]] Posting ATUALIZA_PLANOdeCONTAScomLACTO(int month, const QString& debit, const QString& credit,
                                                     double value);

// Takes the chart's first account for the rest of the ChangeGroup. Whoever posts or counts generated entries
// does so before he takes an account or a counter: two stations that need the same ones in another order
// would wait for each other. The chart is open.
[[nodiscard]] bool holdChart();

// Sums the analytic accounts into all above them.
void CONTBPLA_CASCATA();

struct GroupTotals {
    double assets = 0, liabilities = 0, revenue = 0, expenses = 0;

    // Adds the balance of an account of the first grade.
    void CONTABILIZA_TOTAISdosGRUPOS(const QString& group, double balance);
    bool areBalanced() const;
};

// Whether assets less liabilities equal revenue less expenses, in the former and in the current balances.
// Leaves the totals in the main window's lines.
bool VALIDA_PLANOdeCONTAS();

// The columns of a month in CONTBSAL: "MESDEB03", "MESCRE03".
QString MESDEB(int month);
QString MESCRE(int month);

// A balance after debits and credits, by the nature of the account's group.
double movedBalance(const QString& group, double balance, double debits, double credits);
