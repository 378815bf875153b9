// The coded columns of a commitment, for forms and listings.
#pragma once

#include <QColor>

#include "framework/codes/code_decoder.h"

class Cursor;

enum class TtrtipocomTRADUZ {
    trtipocomCODIGOtoNUMERICO,
    trtipocomNUMERICOtoCODIGO,
    trtipocomCODIGOtoTEXTO,
    trtipocomCODIGOZUNOtoCODIGOdoCLIFOR,   // "F" supplier, "C" customer
    trtipocomCODIGOZUNOtoCODIGOdoRECON,    // "D" debit, "C" credit of the bank account
    trtipocomCODIGOZUNOtoCODIGOdoCONTABIL  // "D" expense, "R" revenue
};
using enum TtrtipocomTRADUZ;
extern const CodeDecoder<TtrtipocomTRADUZ> CONTACOM_TRTIPOCOMxxx;  // payables, receivables; "A" both

enum class TtrtribcomTRADUZ {
    trtribcomCODIGOtoNUMERICO,
    trtribcomNUMERICOtoCODIGO,
    trtribcomCODIGOtoTEXTO,
    trtribcomCODIGOtoCODIGOBANCO  // in the payment files of banks
};
using enum TtrtribcomTRADUZ;
extern const CodeDecoder<TtrtribcomTRADUZ> CONTACOM_TRCODTRIBCOM;  // the form of a tax

extern const CodeDecoder<TtrgerTRADUZ> CONTACOM_TRAVISOCOBCOM;  // the last notice of collection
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

// The number by which customer and bank know a commitment: "NFe:001234-01/03" for an instalment of a service
// invoice, or else its reference; and how such a number fits into the ten characters of a bank's file.
QString APURA_NUMERO_DOCUMENTO_COMPROMISSO(int serviceInvoice, const QString& reference);
QString AJUSTA_NUMERO_DOCUMENTO10(const QString& number);

// A line about the slip or the payment authorisation of the commitment on which a table stands.
QString PREPARA_TEXTOdoCOMPROMISSO(const Cursor& commitment);
