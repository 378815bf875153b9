// The pending work that the main window shows at the beginning of a day.
#pragma once

// Counts the orders and RPS that wait, into the lines 2 to 4 about pending work. Opens the tables that it
// needs; the lines stay as they are when it can't.
void VERIFICACAO_INICIALnoLOGIN();
