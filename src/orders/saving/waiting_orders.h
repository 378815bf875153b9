// Orders whose note waits while registers change: the customer moves, is registered for ICMS or pays an
// advance, or products, CFOPs, services and the company itself get other rates.
#pragma once

#include "orders/record/order.h"

// The goods of an order whose header was `former` when they were taxed: when its customer has moved since,
// they get the rates of his new state. What was typed stays. Notes for whom they are taxed now.
void followCustomersState(TmanFATURPED& order, const StoredOrder& former);

// A company in the Simples Nacional has another rate each month, and the note gives the buyer the credit of its own.
void takeSimplesCredit(TmanFATURPED& order, double rate);
// A bar code, CEST or FCI that was corrected needs no new taxes: the note has it as it leaves.
void takeCodesOfToday(TmanFATURPED& order);
[[nodiscard]] bool writeWhatNoteHas(const TmanFATURPED& order);  // of these, when it is not as it was loaded

// A stored order with the taxes of its services that it would get if somebody altered it today, before PIS,
// COFINS and CSLL.
TmanFATURPED withServicesOfToday(TmanFATURPED order);

// In the Simples Nacional it has another rate each month, too. What no customer keeps back changes nothing
// for him.
void takeIssOfSimples(TmanFATURPED& order);

// Why the note of a saved order would have wrong taxes today, and what to do; empty when it would not.
QString faultOfWaitingOrder(const TmanFATURPED& order);
// The same for the services of an order: whether their ISS, or what the customer keeps back, would be
// something else if somebody altered it today.
QString faultOfWaitingServices(const TmanFATURPED& order);
// Of whatever it has, where its goods may leave with a service note.
QString faultOfWaitingContent(const TmanFATURPED& order);

QString currentRegime();  // as orders have it: "1" or "3"
bool isOfFormerRegime(const StoredOrder& order);
