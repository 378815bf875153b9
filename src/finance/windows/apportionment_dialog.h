// Splitting the value of a commitment.
#pragma once

#include "finance/commitments/apportionment.h"

class LineGrid;
class QLineEdit;

// Lets the user split the value by "A" apportionment codes or "P" projects. The field with the commitment's
// code then reads "RATEIO", or nothing when no line is left. False: the field holds another code, there is no
// value, or he has given up.
bool F2_DETALHA_RATEIO_COMPROMISSO(TmanCONTARFI& apportionment, const char* kind, QLineEdit& field,
                                   double value);

// Gives a grid the columns of such lines, which must live as long as it does, and shows them.
void showApportionment(LineGrid& grid, const QString& codeTitle, const TKTBRATEIOS& lines);
// "Total: 100,00 %   R$ 1.500,00"
QString describeTotal(const TKTBRATEIOS& lines);
