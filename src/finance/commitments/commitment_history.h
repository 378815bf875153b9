// The texts of a commitment. Their kinds: its own type, "P" or "R", says what it is for; "B" tells of its
// settlement and "N" of its collection. DMCONTAS.TBCONTAACO is open.
#pragma once

#include <QStringList>

class Cursor;

// Of the commitment on which a table of commitments stands.
QStringList CONTAACO_LEITEM_GERAL(const Cursor& commitment, const QString& kind);

// Puts these lines in place of those in CONTAACO. The first one that says what the commitment is for is not
// among them: it stands in its own record. False: a line is in use.
[[nodiscard]] bool CONTAACO_GRAVAITEM_GERAL(const Cursor& commitment, const QString& kind,
                                            const QStringList& lines);
