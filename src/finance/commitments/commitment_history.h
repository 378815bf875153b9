// The texts of a commitment. Their kinds: its own type, "P" or "R", says what it is for; "B" tells of its
// settlement and "N" of its collection. DMCONTAS.TBCONTAACO is open.
#pragma once

#include <QStringList>

class Cursor;
class TznPRINT;

// Of the commitment on which a table of commitments stands.
QStringList CONTAACO_LEITEM_GERAL(const Cursor& commitment, const QString& kind);

// Puts these lines in place of those in CONTAACO. The first one that says what the commitment is for is not
// among them: it stands in its own record. False: a line is in use.
[[nodiscard]] bool CONTAACO_GRAVAITEM_GERAL(const Cursor& commitment, const QString& kind,
                                            const QStringList& lines);

enum class PrintedHistory { OfCommitment, AndCollection, AndSettlement, All };
// Prints the texts of that commitment below its line, which has the first one, at the report's COLAUX.
// Returns how many lines these are.
int IMPRIME_HISTORICO_COMPROMISSO(TznPRINT& print, const Cursor& commitment, PrintedHistory which);
