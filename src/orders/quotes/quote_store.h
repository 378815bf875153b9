// Quotes between memory and their tables, which are open. Whatever writes finds the quote by its number and
// leaves the table on it. False: nothing was written, and the user was told why.
#pragma once

#include "framework/tables/opening.h"
#include "orders/quotes/quote.h"
#include "orders/record/numbering.h"

// All that the maintenance of quotes works with, down to the orders that they become.
Tables COTACAOdeVENDA_ARQUIVOS();

// The current record of the quotes or of their history, whole. Needs FATURPEM and FATUROPE.
TmanFATURCTV loadQuote(const Cursor& record);
StoredQuote loadHeader(const Cursor& record);  // alone, without lines and texts
// Of the working day and this minute, without a number.
TmanFATURCTV newQuote();

// Whether a quote with this main CFOP is for goods that come in.
bool buys(const QString& cfop);
// Only an open quote of goods that leave does, if it is to reserve them.
bool holdsProducts(const StoredQuote& quote);
bool holdsProducts(const Cursor& quote);

// Why a new quote can't have this number; empty when it can.
QString objectionToNewQuoteNumber(int number);

// Writes the quote as it is, with its reservations and its customer's statistics: FATURCTV_MANUT_KMENS checks
// it first. A new one is only ever appended; one that has changed since it was loaded is refused.
[[nodiscard]] bool ATUALIZA_COTACAOdeVENDA(TmanFATURCTV& quote, const DocumentNumbers& numbers);
[[nodiscard]] bool writeQuoteComment(TmanFATURCTV& quote, const QString& comment);
// With its lines, texts and reservations.
[[nodiscard]] bool deleteQuote(const TmanFATURCTV& quote);

// Day, time and user of something that happens to a quote.
enum class QuoteEvent { Approval, Production, Printing, ProductionOrder };
[[nodiscard]] bool stampQuote(int number, QuoteEvent event);

// These belong inside a ChangeGroup; the reason of a refusal is in KMENS_GERAL unless the user knows it.
//
// Locks a quote that was loaded, and refuses one that another station has changed since.
[[nodiscard]] bool lockUnchanged(const TmanFATURCTV& quote);
// Its customer, and then the products of both.
[[nodiscard]] bool lockCustomerAndProducts(const StoredQuote& quote, const StoredQuote* former = nullptr);
// fmINCLUSAO reserves what the quote holds of its products, fmEXCLUSAO releases it. Only with the integration with
// the stock.
[[nodiscard]] bool ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(const StoredQuote& quote, TfmINCALT mode);
