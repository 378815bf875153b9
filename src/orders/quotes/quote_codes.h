// Codes of quotes in words.
#pragma once

#include "framework/codes/code_decoder.h"

extern const CodeDecoder<TtrgerTRADUZ>
    TRSITUACTV;  // the situation; an unknown one has the number of an open one
constexpr int KTOTALdeSITUACOESdaCOTACAO = 7;

// Whether there is a discount, and within the limit.
enum class TtrcoddesTRADUZ { trcoddesTEXTOCOMPLETO, trcoddesTEXTOREDUZIDO };
using enum TtrcoddesTRADUZ;
extern const CodeDecoder<TtrcoddesTRADUZ> FATURCTV_TRCODDESCTV;
