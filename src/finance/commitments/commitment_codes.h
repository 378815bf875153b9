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
    trsitcomNUMERICOtoTEXTO          // of a selection: "Só Liquidados"
};
using enum TtrsitcomTRADUZ;
QString CONTACOM_TRSITUACOM(TtrsitcomTRADUZ form, const QString& situation, int selection = 0);
// Whether a listing that was asked for these takes the commitment: 1 settled, 2 open, any other all; the type,
// or "A" for both.
bool SELECIONA_STATUSdoCOMPROMISSO(int selection, const QString& situation);
bool SELECIONA_TIPOdoCOMPROMISSO(const QString& selection, const QString& type);

enum class TtratrcomTRADUZ {
    tratrcomCODIGOto4CARACTERES,  // "  12", "Hoje", "  --"
    tratrcomNUMERICOtoTEXTO,      // "12 dias", "--"
    tratrcomCODIGOtoTEXTO         // "Atraso de  12 dias", "VENCE HOJE", nothing for one that is not late
};
using enum TtratrcomTRADUZ;
QString CONTACOM_TRATRFLAGCO(const QString& lateFlag, int days, TtratrcomTRADUZ form = tratrcomCODIGOtoTEXTO);

QString TREMIBLOQCOM(const QString& code);           // "J - Já emitiu", of a slip
QString CONTACOM_TREMIFICHCOM(const QString& code);  // the same of a payment authorisation

// The number by which customer and bank know a commitment: "NFe:001234-01/03" for an instalment of a service
// invoice, or else its reference; and how such a number fits into the ten characters of a bank's file.
QString APURA_NUMERO_DOCUMENTO_COMPROMISSO(int serviceInvoice, const QString& reference);
QString AJUSTA_NUMERO_DOCUMENTO10(const QString& number);

// A line about the slip or the payment authorisation of the commitment on which a table stands.
QString PREPARA_TEXTOdoCOMPROMISSO(const Cursor& commitment);
