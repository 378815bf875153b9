// The manuals that are installed, shown with the program that the computer has for them. Without one for the system,
// its window with the first steps opens.
#pragma once

enum class ThelpQUALTEXTO { helpMANUALdoSISTEMA, helpMANUALdoWINDOWS };
using enum ThelpQUALTEXTO;

void OBR_ABRHLPWIN(ThelpQUALTEXTO manual);
