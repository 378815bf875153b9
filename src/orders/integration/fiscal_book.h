// An issued note as a document of the fiscal books.
//
// What writes does all or nothing, alone or inside the caller's ChangeGroup, asks nothing, and has nothing to
// do unless the books are kept here. False: the reason is in KMENS_GERAL, unless the user knows it already.
#pragma once

#include "fiscal_books/books/document.h"
#include "orders/record/order.h"

// Builds the document of a loaded order and writes nothing. The tables of orders are open.
TmanLIVRODOC PREPARACAOdoDOCTO_FISCAL(const TmanFATURPED& order);

// The customer as he was when the note was issued, which its XML or the books tell; else as he is registered today.
TmanCONTAAFI customerOfNote(const StoredOrder& order);
// The same for a walk along many notes, from the records of the note and of its customer: who was not altered since
// is as he was.
TmanCONTAAFI customerOfNote(const Cursor& order, const Cursor& customer, bool isWhole);

// What the company owes for the note itself. Services have no PIS and COFINS by line.
struct ContributionsOfNote {
    double PIS = 0, COFINS = 0;
};
ContributionsOfNote contributionsOf(const StoredOrder& order);
// Notes them in a service order, by the company's rates of today: these may change before the books get the
// note.
void noteContributions(StoredOrder& order);

// Writes the note in whatever situation it is: issued, cancelled, denied or voided. May be repeated.
[[nodiscard]] bool writeBookDocument(const TmanFATURPED& order);

// ftCANCELAMENTO: with the order's protocol and reason. ftEXCLUSAO: the document goes. A note that is not in
// the books is no failure.
[[nodiscard]] bool EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(const TmanFATURPED& order, TftFUNCOES action);

// The note's latest correction letter, of today, with the lines of KTBDESCRCCEPED. As above.
[[nodiscard]] bool writeBookLetter(const TmanFATURPED& order, int sequence, const QString& protocol);
