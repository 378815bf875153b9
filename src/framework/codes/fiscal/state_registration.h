// State registrations (inscrição estadual): check digits and layouts of every state.
// Registers and electronic documents share the digit rules; documents also take punctuation,
// missing leading zeros and some old forms, but insist on the first digits.
#pragma once

#include <QString>

struct StateRegistrationResult {
    bool valid = false;
    // As shown on screens and listings; also set for a refused number, as far as its characters go.
    // Null when the number has no layout at all.
    QString layout;
    // Why the number is refused; empty when only its check digits are wrong.
    QString message;
};

// For the registers: digits only, or "P" and digits for a rural producer of SP.
StateRegistrationResult checkStateRegistration(const QString& registration, const QString& state);

// For electronic documents. "ISENTO" and "EM ANDAMENTO" are valid everywhere, an empty text abroad ("EX").
bool isDocumentStateRegistration(const QString& registration, const QString& state,
                                 bool anyFirstDigits = false);

// The registration as printed on electronic documents, filled with zeros on the left.
QString printedStateRegistration(const QString& registration, const QString& state);
