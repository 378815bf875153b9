// The key fields of an RPS in one line of fixed widths, which DSF and São Paulo make alike.
#pragma once

#include "einvoice/nfse/rps_values.h"

// What the two write differently, each in its final width.
struct KeyFields {
    QString registration, series, taxation, activity, customer;
};
QString keyLine(const Rps& rps, const KeyFields& fields);

// The digits of a code, with zeros in front; its last ones when it is too long.
QString digitsIn(const QString& code, int width);

inline const QString KSITUACAOdoRPS = "N";  // not cancelled
