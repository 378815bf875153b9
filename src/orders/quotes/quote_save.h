// The one door by which a typed or copied quote reaches the tables, which are open:
// COTACAOdeVENDA_ARQUIVOS().
#pragma once

#include "orders/quotes/quote.h"
#include "orders/record/numbering.h"

// Completes, checks and writes the quote, a new one unless it was loaded. False: the user was told why, which
// refusedSave and KMENS_GERAL have. `numbers` has drawn the number of a new quote; after one that was typed,
// the counter goes on from there.
[[nodiscard]] bool FATURCTV_MANUT_KMENS(TmanFATURCTV& quote, const DocumentNumbers& numbers);

// A new, open quote of today with the same offer, and nothing of what has become of its model. No number yet.
TmanFATURCTV duplicateOf(const StoredQuote& model);
