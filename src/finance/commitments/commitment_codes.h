// The coded columns of a commitment, for forms and listings.
#pragma once

#include <QColor>

#include "framework/codes/code_decoder.h"

class Cursor;

extern const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRAVISOCOBCOM;  // the last notice of collection
extern const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRCODTRIBCOM;   // the form of a tax
extern const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRORICODBAR;    // a bar code was typed or read
extern const CodeDecoder<TtrgerTRADUZ> TRIPVA_OPCAOPG;          // how a vehicle tax is paid
extern const CodeDecoder<TtrgerTRADUZ> TRSITCOBRCOM;            // how far the collection has come
QColor SITCOBRCOM_QUALCOLOR(const QString& situation);

// Who has made a commitment, and who has settled it.
QString CONTACOM_TRORIGEMCOM(const QString& origin);
QString CONTACOM_TRORIGEMBAI(const QString& origin);

enum class TtrsitcomTRADUZ {
    trsitcomCODIGOtoCONSULTACONTAS,  // "T - Já Liquidado"
    trsitcomCODIGOtoCONSULTALIVROS,  // "Liquidado"
};
using enum TtrsitcomTRADUZ;
QString CONTACOM_TRSITUACOM(TtrsitcomTRADUZ form, const QString& situation);

// "Atraso de  12 dias", "VENCE HOJE", or nothing for one that is not late.
QString CONTACOM_TRATRFLAGCO(const QString& lateFlag, int days);

// A line about the slip or the payment authorisation of the commitment on which a table stands.
QString PREPARA_TEXTOdoCOMPROMISSO(const Cursor& commitment);
