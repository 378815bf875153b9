// Notes that an outage has swallowed: sent, never answered, and no order's note any more. See
// orders/integration/note_numbers.h.
#pragma once

#include <QStringList>

class TznTRATANFeM;
struct NoteOutcome;
struct TmanFATURPED;

// For an order whose note was sent: in contingency, when the authority is silent about that note, the user may
// have another one issued. True: the former one is left behind, and the order can be sent.
[[nodiscard]] bool mayBeSentAnew(TmanFATURPED& order, const NoteOutcome& outcome);

// Finds out what has become of them. One that was authorised is cancelled; the number of one that never arrived
// is free again. Returns a sentence for the report about each.
QStringList settleNotesLeftBehind(TznTRATANFeM& invoices);
