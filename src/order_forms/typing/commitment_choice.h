// Choosing a commitment of a customer or supplier, for whoever needs its reference.
#pragma once

#include <QString>

class QLineEdit;

struct CommitmentSelection {
    QString party = {};      // a customer's or supplier's code; empty: of all
    QString kind = "R";      // "R" receivable, "P" payable
    QString situation = {};  // "A" open, "T" settled; empty: any
};

// True: the table of the commitments stands on the chosen one, and the fields that were given have its reference
// and its party.
bool ESCOLHE_COMPROMISSO(const CommitmentSelection& selection, QLineEdit* reference = nullptr,
                         QLineEdit* party = nullptr);
