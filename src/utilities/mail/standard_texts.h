// Texts of up to 15 lines that are written once and mailed to many customers.
#pragma once

#include "framework/registers/register.h"

extern const Register ZUNOPTXT;

// Of the text on which the table stands, up to the last line that is not blank.
QStringList linesOfStandardText();
