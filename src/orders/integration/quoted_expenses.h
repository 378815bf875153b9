// Freight, insurance and other expenses are quoted for the whole. The first orders that are typed for a quote
// charge them; what is paid back with returned goods is charged again.
#pragma once

#include <optional>

#include "orders/record/order.h"

class Cursor;

constexpr double StoredOrder::*kExpenses[] = {&StoredOrder::campVALFREPED, &StoredOrder::campVALSEGPED,
                                              &StoredOrder::campVALOUTPED};

// What other orders have left of one. Nothing where there was none in the quote. `rate`: of its currency,
// which an order may have noted.
std::optional<double> quotedExpense(const StoredOrder& order, double StoredOrder::*expense,
                                    int exceptOrder = 0, double rate = 0);
// What was billed in advance, and only stands on the note of a delivery because its ICMS is due now.
double expensesBilledBefore(const StoredOrder& order);
// What an order charges of one that nobody has typed over.
double expenseToCharge(const TmanFATURPED& order, double StoredOrder::*expense);
// All that it charges, but for what others have charged already.
double quotedExpensesOf(const TmanFATURPED& order);
// Of a waiting order that would charge less if somebody altered it today, as after a cancelled return, or
// more where no other delivery could. Empty: there is none.
QString faultOfExpenses(const TmanFATURPED& order);
// What the copy of a delivery charges of one as the next of its quote, which may have been lowered to its rest
// since. What was typed for one lorry is proposed for the next.
double expenseOfNextDelivery(const StoredOrder& former, double StoredOrder::*expense);
// What the copy of a cancelled order charges of one, which an order typed since may have in its place.
double expenseToRepeat(const StoredOrder& cancelled, double StoredOrder::*expense);
// All of them, which no order has charged yet.
double expensesLeft(int quote);
// Once a return is gone: a later delivery may have left with what that had paid back.
void tellOfExpensesChargedTwice(const StoredOrder& back);

// A quoted price, and the rate of the quote's currency that an order notes with it: 1 in reais, 0 for no
// quote.
double quotedInReais(double price, const Cursor& quote);
double rateOfItsQuote(const TmanFATURPED& order);
// Of that rate, since the order was saved.
bool hasCorrectedRate(const TmanFATURPED& order);
