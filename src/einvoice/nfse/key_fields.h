// The key fields of an RPS in one line of fixed widths, which DSF and São Paulo make alike, and its digest.
#pragma once

#include "einvoice/nfse/rps_values.h"

class QIODevice;

// What the two write differently, each in its final width.
struct KeyFields {
    QString registration, series, taxation, activity, customer;
};
QString keyLine(const Rps& rps, const KeyFields& fields);

// The digest of a text's bytes in the ANSI code page, or of a stream, in lowercase hexadecimal digits: by
// SHA-1, or else by MD5.
QString CALCULA_HASHdoTEXTO(const QString& text, bool isSha1);
QString CALCULA_HASHdoFLUXO(QIODevice& stream, bool isSha1);

// The digits of a code, with zeros in front; its last ones when it is too long.
QString digitsIn(const QString& code, int width);

inline const QString KSITUACAOdoRPS = "N";  // not cancelled
