// Currencies and indexes in which commitments and prices may be kept.
#pragma once

#include "framework/registers/register.h"

extern const Register CONTAMOE;

// Whether the currency on which the table stands has one quotation a month, not one a day.
bool isQuotedMonthly();
