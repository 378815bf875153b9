// What receivables and payables keep about a customer or supplier, when he is deleted.
#pragma once

#include <QString>

// Deletes his commitments, "R" receivables or "P" payables, of which `open` are not settled. Warns first when
// there are any. False: the user may not, or does not want to; everything stays.
[[nodiscard]] bool COM_EXCCLIFOR(int open, const QString& party, const QString& kind);

// Deletes his totals by month; "C" for a customer, "F" for a supplier.
[[nodiscard]] bool CONTAATL_EXCLUSAO(const QString& party, const QString& kind);
