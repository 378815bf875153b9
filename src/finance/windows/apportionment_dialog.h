// Splitting the value of a commitment.
#pragma once

class QLineEdit;
struct TmanCONTARFI;

// Lets the user split the value by "A" apportionment codes or "P" projects. The field with the commitment's
// code then reads "RATEIO", or nothing when no line is left. False: the field holds another code, there is no
// value, or he has given up.
bool F2_DETALHA_RATEIO_COMPROMISSO(TmanCONTARFI& apportionment, const char* kind, QLineEdit& field,
                                   double value);
