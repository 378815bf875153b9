// The services that the company bills, each with its description, its price, and the municipal service that
// it is invoiced under.
#pragma once

#include "framework/registers/register.h"

extern const Register FATURTSE;

// Of which withholdings the service is a base: "S", or for the ISS anything but "N".
enum class TflgFLAGTSE {
    flgTSECODBASIRF = flagAt(1),
    flgTSECODBASINS = flagAt(2),
    flgTSECODBASPCC = flagAt(3),  // PIS, COFINS and CSLL
    flgTSECODBASISS = flagAt(4),
};
using enum TflgFLAGTSE;
inline FlagColumn columnOfFlags(TflgFLAGTSE) {
    return {DMFATURA.TBFATURTSE, "FLAG_TSE"};
}
