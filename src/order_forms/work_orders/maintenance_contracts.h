// The terms of warranty and maintenance under which the equipment of customers is serviced.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/registers/register.h"

extern const Register FATURCCM;

// Where a warranty is given: "O" on site, "B" at the counter, "N" not defined.
extern const CodeDecoder<TtrgerTRADUZ> CCM_TRTIPGRTCCM;
