// Telephones, postal codes, street addresses and the accountant's registration, as people type them.
#pragma once

#include <QString>

#include "framework/state/options.h"

class Table;

enum class TcepFUNCAO { cepTRCEP9toCEP8, cepTRCEP8toCEP9 };
using enum TcepFUNCAO;
enum class TtiptelDONUMMERO { tiptelTELEFONE, tiptelFAX, tiptelCELULAR };
using enum TtiptelDONUMMERO;

// The accountant's registration (1SP123456/O-3) without its separators goes to `crc11`. The checks of this
// header leave their reason in KMENS_GERAL.
bool VALIDA_CRC_GERAL(const QString& registration, TtpinfOBRIG mandatory, QString* crc11 = nullptr);

// A telephone taken apart; the area code is "00" when none was given.
struct TELEFONE {
    QString vtDDDdoTELEFONE;
    QString vtNUMEROdoTELEFONE;
    QString vtDDDcomTELEFONE_COMPLETO;
};
bool CONSISTENCIAePADRONIZACAO_TELEFONE(const QString& text, TtpinfOBRIG mandatory, TtiptelDONUMMERO kind,
                                        TELEFONE* parts = nullptr);

// Between "99999-999" and eight digits; `state` "EX" is abroad.
QString TRATAMENTOdeCEP(TcepFUNCAO function, const QString& cep, const QString& state);

// "RUA DAS FLORES" is of the type "RUA" and has the name "DAS FLORES"; a single word is all name.
struct LOGRADOURO {
    QString vtTIPOdeLOGRADOURO;
    QString vtNOMEdoLOGRADOURO;
};
bool EXTRAE_TIPOdeLOGRADOUROdoENDERECO(const QString& street, LOGRADOURO& parts);

// Takes an address apart at its last comma: "RUA DAS FLORES, 1.250". One without any digit has the number
// "S/N"; false when the number can't be told from the street ("AV. BRASIL 1500").
bool EXTRAE_NUMEROdoENDERECO(const QString& address, QString& street, QString& number);
// Does so in the current record of customers, suppliers or extra addresses; false when nothing was written.
bool EXTRAE_NUMEROdoENDERECO(Table& addresses);

// Whether two names of municipalities are the same but for accents, blanks and case; `second` is the
// company's.
bool VERIFICAseMESMO_MUNICIPIO(const QString& first, const QString& second, TmsgOPCAO message);
