// A quote only moves forward: A open, B not approved, P in production, D in production with pending orders,
// F billed by orders, C written off, N cancelled.
#pragma once

#include "orders/quotes/quote.h"

// Why the quote can't go to that situation from its own; empty when it can.
QString objectionToMove(const StoredQuote& quote, const QString& situation);

// Checks the move, asks, saves the comment, and then writes the situation with all that follows from it in
// one group of changes. The quote was loaded, and COTACAOdeVENDA_ARQUIVOS() are open. False: it is where it
// was, for the user has given up or was told why.
[[nodiscard]] bool CTV_ATUALIZA_MANUT_KMENS(TmanFATURCTV& quote, const QString& situation,
                                            const QString& comment);
