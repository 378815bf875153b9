// What the settlement of a commitment has left in the modules of cheques and of the bank reconciliation.
#pragma once

class Cursor;

enum class Deletion { CheckOnly, Execute };

// Of the commitment on which a table of commitments stands: its cheque goes if it is only prepared, its bank
// entry unless it is reconciled. Open ones have neither. False: they must stay, for the reason in
// KMENS_GERAL, which is empty when the user knows it already.
[[nodiscard]] bool undoSettlement(const Cursor& commitment, Deletion deletion);
