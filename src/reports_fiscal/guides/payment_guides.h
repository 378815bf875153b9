// The forms with which withheld taxes are paid: GPS for the INSS, DARF for federal taxes.
#pragma once

void REL_GPS_EMISSAO();
void REL_EMISSAODARF();  // of the notes issued
void REL_DARFNORMAL();   // one that the user types
