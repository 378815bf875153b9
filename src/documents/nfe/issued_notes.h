// What is done again for a note that was issued. Each asks for numbers until the user leaves.
#pragma once

#include <QString>

void RECRIACAOdoXML_EMITIDO();  // its file
void REENVIA_NFeM_AVULSA();     // its mail to the customer
void CONSULTA_NFES_EMITIDA();   // its page at the municipality

// Where the city of São Paulo shows one of the company's service notes. The company's record is open.
QString ENDERECOdaNFeSnaPREFEITURA(int number, const QString& verificationCode);
