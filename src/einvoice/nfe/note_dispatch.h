// Sends the note of one order. The station has the right to send (sending_lock.h).
//
// Number, key and signed text are on the disk, and the company's counters have moved, before the note leaves;
// from then on the order counts as sent until the authority says otherwise. So no failure, here or there,
// gives a number to two orders or an order two numbers.
#pragma once

#include <QString>

class TznTRATANFeM;
struct TmanFATURPED;

struct DispatchResult {
    QString fault;          // for the report; empty when the authority has taken the note
    QString protocol = {};  // when it has also authorised it at once
};

// Due dates that have passed, and the credit that a company in the Simples Nacional gives, are those of the day on which
// a note leaves.
void prepareToLeaveToday(TmanFATURPED& order);

// The order is as it was loaded. `copiesSupport`: the maker's support gets the files of an accepted batch too.
DispatchResult EFETUA_REMESSAdoXML(TznTRATANFeM& invoices, TmanFATURPED order, bool copiesSupport);
