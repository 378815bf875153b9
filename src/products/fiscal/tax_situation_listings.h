// Listings of the tax situation codes that are fixed in the program.
#pragma once

void TBCSTIPI_LISTA();
void TBCSTPISCOFINS_LISTA();
void TBBCPISCOFINS_LISTA();  // codes of the base of the PIS/COFINS credit
void TBCSOSN_LISTA();
