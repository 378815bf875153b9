// The bar codes of bank slips and of the bills for taxes and utilities.
#pragma once

#include <QString>

struct TmanCONTACOM;

// Checks the slip's code as it was typed or read, CODBARBOL, and makes its 44 digits, CODBARCOM. A slip
// without due date and value gets those of the commitment. Returns what is wrong.
QString INT_CONSISTE_CODIGOdeBARRASdosBOLETOS(TmanCONTACOM& commitment);

// The 44 digits as they are printed on the slip for typing.
QString GERACAOdaLINHA_DIGITAVEL(const QString& barCode);

// What is wrong with the four typed blocks of a bill, each of 11 digits and a check digit.
QString INT_CONSISTE_CODIGOdeBARRASdosTRIBUTOS(const QString& typed);

// The typed bill as banks want it in their payment files: its four blocks with their check digits, or
// without.
enum class TcbrtriFUNCAO { cbrtriCODBARDIGtoREMESSAcomDAC, cbrtriCODBARDIGtoREMESSAsemDAC };
using enum TcbrtriFUNCAO;
QString TRATAMENTOdoCODIGOdeBARRAS_TRIBUTO(TcbrtriFUNCAO function, const QString& typed);
