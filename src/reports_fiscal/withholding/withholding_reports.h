// Reports of the taxes that customers have withheld from the company's notes.
#pragma once

void REL_RETINSSMENSAL();
void REL_RETINSSPORCNPJ();
void REL_RETENCAOISS();
void REL_RETENCAOIRRF();
void REL_RETENCAOPISFINCSO();
void REL_ARQUIVOTOTAIS();       // what counts towards the monthly limit of PIS, COFINS and CSLL
void REL_DEMODIRFIRRFFATURA();  // the annual statement of income tax
