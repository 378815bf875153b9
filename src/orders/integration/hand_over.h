// An issued note goes to the other modules: one routine for NF-e, RPS and receipts.
#pragma once

#include <functional>

#include "orders/record/order.h"

struct HandOver {
    // What the issuer writes himself, such as the situation and the protocol: runs first, in the same group
    // of changes, so that no note is issued and not handed over. False puts everything back.
    std::function<bool()> alongWith = {};
    bool withFiscalBooks = true;  // false for an RPS, whose NFS-e has no number yet
};

// Receivables, fiscal books, accounting entries and stock, as far as each is integrated; all or nothing, and
// only once for an order: a second call runs `alongWith` alone. The order has the note's number and date.
// Call it outside any ChangeGroup. False: nothing was written, and the user was told.
//
// When the books of the month can't be opened the rest is done all the same; the user is told, and the note
// stays marked for postNotesMissingFromBooks().
[[nodiscard]] bool handOverIssuedOrder(TmanFATURPED& order, const HandOver& how = {});

// The fiscal books alone: for an NFS-e that has got its number, and for denied and voided notes. False: the
// note stays marked, as above.
bool GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(const TmanFATURPED& order);

// Tries again for all notes that are marked.
void postNotesMissingFromBooks();
