// The manuals of the system, shown with the program that the computer has for them.
#pragma once

enum class ThelpQUALTEXTO { helpMANUALdoSISTEMA, helpMANUALdoWINDOWS };
using enum ThelpQUALTEXTO;

void OBR_ABRHLPWIN(ThelpQUALTEXTO manual);
