// An order beside what the authority says of its note.
#pragma once

#include <QStringList>

#include "einvoice/events/note_registration.h"
#include "einvoice/nfe/note_outcome.h"

struct TmanFATURPED;

struct NoteState {
    NoteOutcome outcome;               // what the order has yet to learn of its sending; Unknown: nothing
    ListedEvent letter, cancellation;  // those that it has not recorded
    QStringList steps;                 // the same in words; empty when nothing can be done
    QString remark;                    // then why not
};

// `situation` is the authority's answer about the order's key.
NoteState compareWithAuthority(const TmanFATURPED& order, const QString& situation);

// Takes those steps as the result of a batch, a correction letter and a cancellation do, with their rights
// and checks. False: one of them was not taken, and the user knows why.
bool bringInto(const NoteState& state, TmanFATURPED& order, TznTRATANFeM& invoices);
