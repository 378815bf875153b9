// Numbers as people write them: every amount is rounded and cut in its decimal digits, never in binary.
#pragma once

#include <cstdint>
#include <string>

enum class Places { Round, Cut };

// The number with exactly that many decimals after a point, without exponent: (1.005, 2, Round) gives "1.01".
// Only the 15 digits that a double is sure of count; halves round away from zero, and zero has no sign.
std::string decimalText(double value, int decimals, Places places);
// The number that this text stands for.
double decimalValue(double value, int decimals, Places places);
// The rounded number in units of its last decimal: (1.005, 2) gives 101. The highest one for what has no
// room.
int64_t decimalUnits(double value, int decimals);
