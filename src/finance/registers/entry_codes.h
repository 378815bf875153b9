// Bank entry codes: the ways in which commitments are paid and received.
#pragma once

#include "framework/registers/register.h"

class QLabel;
class TZNEDITGRID;

extern const Register CONTATCO;

enum class TflgFLAGTCO {
    flg03BXSEMREMTCO = flagAt(3),  // card payments are settled without a file for the bank
};
using enum TflgFLAGTCO;
inline FlagColumn columnOfFlags(TflgFLAGTCO) {
    return {DMCONTAS.TBCONTATCO, "FLAG_TCO"};
}

// With tpinfDEPENDE the code is mandatory where receivables are integrated.
[[nodiscard]] bool CONTATCO_DBSEEK(const QString& code, TmsgOPCAO option, TtpinfOBRIG mandatory);

// Whether the code is for one of these uses: "A" payment file, "C" cheque, "D" automatic debit, "P"
// post-dated cheque, "R" bank collection, "T" credit card.
bool VALIDA_CODIGO_UTILIZADO_PARA(const QString& code, const QString& uses);

// When the field is left: whether the code is blank or one for commitments of this type, "P" or "R"; the user
// is told when not. Its name goes into the label, and its standard history into the grid of a new commitment.
bool CONTATCO_NALINHA(const QString& type, const QString& code, QLabel& name, TfmINCALT mode,
                      TZNEDITGRID* history = nullptr);
