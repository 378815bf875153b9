// The end of an order: an issued note is cancelled; an order that was never issued, or a cancelled one, may
// be deleted. Each is one group of changes. False: nothing has changed, and the user knows why.
#pragma once

#include "orders/record/order.h"

// Loads the current order of the table; whether its note may be cancelled, and the user wants to.
[[nodiscard]] bool VALIDACAOdoCANCELAMENTO(TmanFATURPED& order, TcadARQUIVO table);

// Once more, right before the authority or the city is told: they take nothing back. The note's receivables may
// have been paid since, or its goods returned with another one.
[[nodiscard]] bool mayStillBeCancelled(const StoredOrder& order);

// Cancels the issued note, once the authority has agreed where it must: marks it with campPROTNFECAN and
// KTBDESCRCANPED, and takes back what it has delivered of its quote, its stock movements, receivables,
// accounting entries, fiscal document and monthly billing; the orders grouped in it are cancelled too. One
// that is cancelled already stays as it is. Call it outside any ChangeGroup.
[[nodiscard]] bool cancelIssuedOrder(TmanFATURPED& order, bool cancelsQuote = false);

// A note that never came to be, "D" denied or "I" voided: marks the order as above, and gives back the
// reservations and the monthly billing that it held while it was open. May be inside a group.
[[nodiscard]] bool CANCELAMENTOdoPEDIDOdeVENDA(TmanFATURPED& order, const QString& situation);

// Checks, asks and deletes the current order of the table, with all that hangs on it.
bool FATURPED_EXCLUSAO(TcadARQUIVO table);

// The same for a loaded order that was never issued, when it goes as a part of something else. Its quote
// stays. First, outside any group, whether it may go: asks what the deletion above asks about the authority's
// part in it and about receivables that have been paid.
[[nodiscard]] bool mayDeleteOpenOrder(const TmanFATURPED& order);
// Then, as the first locks of the caller's group, those of all that will go, unless one has changed.
[[nodiscard]] bool lockForDeletion(const QList<TmanFATURPED>& orders);
[[nodiscard]] bool deleteOpenOrder(const TmanFATURPED& order);
