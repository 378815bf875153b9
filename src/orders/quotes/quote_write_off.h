// A quote that is written off becomes no order: its goods leave the stock, and its total is owed, at once.
// Each does nothing where its module is not integrated. Inside a ChangeGroup that has locked customer and
// products; the reason of a refusal is in KMENS_GERAL unless the user knows it.
#pragma once

#include "orders/quotes/quote.h"

[[nodiscard]] bool COTACAO_GERACAO_MOVIMENTACAOdoESTOQUE(const StoredQuote& quote);
[[nodiscard]] bool INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE(const StoredQuote& quote);

// Notes their number in TOTPARCCTV.
[[nodiscard]] bool COTACAO_GERACAO_CONTASaRECEBER(StoredQuote& quote);
// Their references.
QStringList receivablesOf(const StoredQuote& quote);
