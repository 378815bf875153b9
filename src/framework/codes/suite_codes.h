// Decoders of the codes that several parts of the suite share, and the colours that grids give to situations.
#pragma once

#include <QColor>

#include "framework/codes/code_decoder.h"
#include "framework/state/options.h"
#include "framework/state/state.h"
#include "platform/tables/structure.h"

enum class TcodposTRADUZ {
    codposCODIGOZUNOtoNUMERICO,
    codposNUMERICOtoCODIGOZUNO,
    codposSPEDtoCODIGOZUNO,
    codposCODIGOZUNOtoSPED,
    codposCODIGOZUNOtoSINTEGRA,
    codposCODIGOZUNOtoTEXTO
};
using enum TcodposTRADUZ;
enum class TtipcodTRADUZ {
    tipcodCODIGOZUNOtoNUMERICO,
    tipcodCODIGOZUNOtoLITERAL,
    tipcodNUMERICOtoCODIGO,
    tipcodCODIGOZUNOtoTEXTO
};
using enum TtipcodTRADUZ;
enum class TnotcmlTRADUZ {
    notcmlCODIGOZUNOtoCODIGOSPED,
    notcmlCODIGOSPEDtoCODIGOZUNO,
    notcmlCODIGOZUNOtoNUMERICO,
    notcmlNUMERICOtoCODIGOZUNO,
    notcmlCODIGOZUNOtoDESCRICAO,
    notcmlCODIGOZUNOtoTEXTO
};
using enum TnotcmlTRADUZ;

extern const CodeDecoder<TtrgerTRADUZ> TRINDPRESxxx;       // presence of the buyer
extern const CodeDecoder<TcodposTRADUZ> OBR_TRCODPOSxxx;   // who owns the stock, and who has it
extern const CodeDecoder<TtipcodTRADUZ> OBR_TRTIPCODxxx;   // customer or supplier
extern const CodeDecoder<TtrgerTRADUZ> TRSITUASOL;         // purchase request
extern const CodeDecoder<TtrgerTRADUZ> OBR_TRBLOQxxx;      // blocked, free, or to be confirmed
extern const CodeDecoder<TnotcmlTRADUZ> OBR_TRFINANFExxx;  // purpose of an NF-e
QString OBR_TRFORMATOARQ(int format);

// The installation's switch for a module of the suite. `used` tells the answer for one that is not switched
// at all.
TdefintSISTEMAS INTEGRACAOfromCODIGO(const QString& code);
QString INTEGRACAOtoCODIGO(TdefintSISTEMAS integration, bool used = false);
QString INTEGRACAOtoTEXTO(TdefintSISTEMAS integration, bool used = false);

enum class TtrsnOPCAO { trsnASSUME_SIM, trsnASSUME_NAO, trsnNAOASSUMENADA };
using enum TtrsnOPCAO;
// "S - Sim", "Não"; "***" for anything else.
QString TRSIMNAO(const QString& code, TsdaGERAL withCode, TtrsnOPCAO whenBlank);

// Whether a listing of blocked (0), free (1), to be confirmed (2) or all records (3) shows this one.
bool OBR_SELECIONA_ITEM_BLOQUEADO(int wanted, const QString& flag);

inline TfmINCALT OBR_IDENTIFICAseINCLUSAOouALTERACAO(bool recordExists) {
    return recordExists ? fmALTERACAO : fmINCLUSAO;
}

// What a routine that is called again and again does this time; its own name, for the trace.
enum class TprgFUNCAO { prgINICIALIZA, prgSO_CONTA, prgENCERRA, prgCOM_MENSAGEM, prgSEM_MENSAGEM };
using enum TprgFUNCAO;
QString OBR_TRTprgFUNCAO(TprgFUNCAO function);

// A password as forms show it: "****".
inline QString APRESENTACAOdeSENHA(const QString& password) {
    return QString(password.size(), '*');
}

// Column types as users choose them: "N" is number 2, "Numérico".
extern const CodeDecoder<TtrgerTRADUZ> ESP_TRTIPOCAM;

// The letter by which lists of columns name a type: C, N, D, L, M, B, I, or X.
QChar IDENTIFICA_TIPOdoCAMPO(ColumnType type);

// Who changed a record, and when: "05/03/2026 - MARIA", "n.d." when it is not known. With the time, where a
// table has one.
QString OBR_DATAALT(const QDate& date, const QString& user, TdeftamSAIDA size);
QString OBR_DATAALT(const QDate& date, const QString& time, const QString& user, TdeftamSAIDA size);

QColor SITUAxxx_QUALCOLOR(const QString& situation);    // orders and documents
QColor SITUACTC_QUALCOLOR(const QString& situation);    // purchase quotes
QColor SITUASOL_QUALCOLOR(const QString& situation);    // purchase requests
QColor SITUATIxxx_QUALCOLOR(const QString& situation);  // active or inactive
QColor SITUACOM_QUALCOLOR(const QString& situation, const QString& lateFlag);
QColor VERIFICA_CONDICAO_QUALCOLOR(bool condition);
QColor VERIFICA_SALDO_QUALCOLOR(double balance);
QColor VALORES_QUALCOLOR(double reference, double compared);
