// The company of the orders, making quotes.
#pragma once

#include "orders/quotes/quote.h"
#include "support/order_company.h"

struct QuoteCompany : OrderCompany {
    QuoteCompany();

    // A new quote for "C1" under the next number, with all that billing needs, and without lines.
    static TmanFATURCTV emptyQuote();
    static TTKTBPEMSERePRO& quoteProduct(TmanFATURCTV& quote, const QString& code, double quantity,
                                         double price = 100);
    static void quoteService(StoredQuote& quote, int number, double value,
                             const QStringList& description = {"REVISÃO"});
    // Saves it, which is expected to pass.
    static TmanFATURCTV stored(TmanFATURCTV quote);
    // Three of "A7" at 100, and a service of 200.
    static TmanFATURCTV mixedQuote();
};
