// The kinds of label stock and envelopes that addresses are printed on, each by its name.
#pragma once

#include "framework/registers/register.h"

extern const Register MALAETI;

// Numbers; a value in brackets stands for one that is missing.
enum class TflgFLAGETI {
    flg01a02TAMLINETI = flagAt(1, 2),   // characters in a line of a label (40)
    flg03a04PULAINIETI = flagAt(3, 2),  // lines above the first row of a sheet
    flg05MODOIMPETI = flagAt(5),        // 0 text on continuous forms, 1 graphic on single sheets
    flg06a07NUMLINETI = flagAt(6, 2),   // rows of labels on a sheet (1)
    flg08a09COLINIETI = flagAt(8, 2),   // column of the first label (1)
};
using enum TflgFLAGETI;
inline FlagColumn columnOfFlags(TflgFLAGETI) {
    return {DMMALA.TBMALAETI, "COMPRIME"};
}

constexpr int kUsualLabelWidth = 40;
