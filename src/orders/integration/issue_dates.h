// An order may wait for its issue longer than until its first due date. The authority refuses such a note,
// and the customer would owe interest from the start: it is due on the day of its issue then. Where its terms
// have fixed days of the month, or put the notes of a week, a fortnight or a month together, it is due on the
// next of their days.
#pragma once

#include "orders/record/order.h"

// What a contract without terms of payment has agreed on, or the same day of a later month.
QDate nextPayDayOfContract(const StoredOrder& order, const QDate& agreed, const QDate& from);

// From which day the terms count where the order takes the place of a cancelled one, which had `former`. Work
// that is paid after the end of its week or month stays in that until the first of its days is over. Other
// terms begin anew, and goods are delivered once more.
QDate baseOfReplacement(const StoredOrder& order, const QDate& former);

// In memory, with the day of the note.
void dateNote(StoredOrder& order, const QDate& issued);

// These belong inside a ChangeGroup that takes no documents any more.
//
// Under a monthly limit a customer withholds by the sum of his notes. Other orders that counted when this one
// was saved may have been deleted, corrected or postponed since. In memory, before its note leaves. What he
// is paying already stays.
[[nodiscard]] bool renewWithholding(TmanFATURPED& order);
// Writes when a loaded order is due now, and what its customer withholds. What counts in his monthly billing
// goes to the months of that.
[[nodiscard]] bool writeInstalments(const TmanFATURPED& order);
// All that its issue has changed, with the PIS and COFINS that the company owes for it. Titles that he has
// already follow.
[[nodiscard]] bool writeAmountsOfIssue(TmanFATURPED& order);
