// What the settlement of a commitment has left in the modules of cheques and of the bank reconciliation.
#pragma once

class Cursor;

enum class Deletion { CheckOnly, Execute };

// Both are about the commitment on which a table of commitments stands. False: it must stay, for the reason
// in KMENS_GERAL, which is empty when the user knows it already.

// A cheque that is prepared goes; one that is issued or grouped is in the way.
[[nodiscard]] bool EXCLUSAO_CHEQUEdoCONTAS(const Cursor& commitment, Deletion deletion);
// The bank entry goes unless it is reconciled.
[[nodiscard]] bool EXCLUSAO_LACTOdoRECON(const Cursor& commitment, Deletion deletion);
