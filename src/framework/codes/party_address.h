// Name, numbers and address of a customer or supplier, whichever a code belongs to.
#pragma once

#include <QString>

namespace TznADM {

struct CLIFOR {
    QString RAZSOCCLIFOR;  // name
    QString CNPJCPFCLIFOR;
    QString INSCRCLIFOR;    // state registration
    QString INSCSUFCLIFOR;  // SUFRAMA registration
    QString ENDERECLIFOR;   // street
    QString NUMENDCLIFOR;
    QString COMPENDCLIFOR;
    QString BAIRROCLIFOR;
    QString CIDADECLIFOR;
    QString ESTADOCLIFOR;
};

// The tables of customers and suppliers are open; the one in which the code was found stands on its record.

// "C" customer, "F" supplier, "N" neither.
QString CLIFOR_IDENTIFICA_TIPOdoPOSSUIDOR(const QString& code);
// `kind` "P", "E" or "F" is a supplier, "N" nobody, anything else a customer. `party` stays as it was when
// the code is not found.
bool CLIFOR_PREPVAR(const QString& kind, const QString& code, CLIFOR& party);

}  // namespace TznADM
