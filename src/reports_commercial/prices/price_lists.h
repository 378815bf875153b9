// Lists of sale prices: one to hand to a customer, one for the office.
#pragma once

void REL_TABELAPRECOSCLIENTE();
void REL_TABELAPRECOSINTERNA();
