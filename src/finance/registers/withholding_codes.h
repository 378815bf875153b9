// The codes under which withheld taxes are paid.
#pragma once

#include "framework/registers/register.h"

extern const Register LIVROIRF;  // federal revenue
extern const Register LIVRONSS;  // INSS

enum class TflgFLAGIRF {
    flg01GERDIRFIRF = flagAt(1),  // "N": stays out of the annual withholding statement
};
using enum TflgFLAGIRF;
inline FlagColumn columnOfFlags(TflgFLAGIRF) {
    return {DMLIVROS.TBLIVROIRF, "FLAG_IRF"};
}
