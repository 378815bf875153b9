// TznADM: the table of states and the decoders of the coded columns of registers, orders and company
// settings.
#pragma once

#include "framework/codes/code_decoder.h"
#include "framework/state/options.h"
#include "framework/text/states.h"

enum class TtrsitnfTRADUZ {
    trsitnfCODIGOZUNOtoNUMERICO,
    trsitnfNUMERICOtoCODIGOZUNO,
    trsitnfCODIGOZUNOtoCANCELADOSIMouNAO,
    trsitnfCODIGOZUNOtoCODIGO_SPED,
    trsitnfCODIGOZUNOtoTEXTOCOMPLETO,
    trsitnfCODIGOZUNOtoTEXTOREDUZIDO
};
using enum TtrsitnfTRADUZ;
enum class TtrgrupoTRADUZ {
    trgrupoCODIGOtoNUMERICOCTB,
    trgrupoCODIGOtoNUMERICOTCC,
    trgrupoCODIGOdoGRUPOtoORDENA,
    trgrupoNUMERICOCTBtoCODIGO,
    trgrupoNUMERICOTCCtoCODIGO,
    trgrupoCODIGOZUNOtoSPEDCONTABIL,
    trgrupoCODIGOtoTEXTO,
    trgrupoCODIGOtoCAB_PLANO
};
using enum TtrgrupoTRADUZ;
enum class TtrcodfisTRADUZ {
    trcodfisCODFIStoTEXTO,
    trcodfisCODFIStoORIGEMouDESTINO,
    trcodfisCODFIStoIDENTIFICADORdeDESTINO,
    trcodfisCODFIStoENTRADAouSAIDA
};
using enum TtrcodfisTRADUZ;
enum class TtrtplrecTRADUZ {
    trtplrecCODIGOtoNUMERICO,
    trtplrecNUMERICOtoCODIGO,
    trtplrecCODIGOtoTEXTOREDUZIDO,
    trtplrecCODIGOtoTEXTOCOMPLETO,
    trtplrecCODIGOtoDEBouCRE
};
using enum TtrtplrecTRADUZ;
enum class TtrtiposerTRADUZ {
    trtiposerCODIGOZUNOtoNUMERICO,
    trtiposerNUMERICOtoCODIGOZUNO,
    trtiposerCODIGOZUNOtoTEXTO,
    trtiposerCODIGOZUNOtoRESUMIDO
};
using enum TtrtiposerTRADUZ;
enum class TsaiipiTRADUZ {
    saiipiCODIGOZUNOtoNUMERICO,
    saiipiNUMERICOtoCODIGOZUNO,
    saiipiCODIGOZUNOtoTEXTO,
    saiipiCODIGOZUNOtoSPEDFISCAL
};
using enum TsaiipiTRADUZ;
enum class TsimnacTRADUZ {
    simnacCODIGOZUNOtoNUMERICO,
    simnacNUMERICOtoCODIGOZUNO,
    simnacCODIGOZUNOtoTEXTO,
    simnacCODIGOZUNOtoNFeSERVICO,
    simnacCODIGOZUNOtoRGIMETRIBUTARIO
};
using enum TsimnacTRADUZ;
enum class TtrperpreTRADUZ {
    trperpreCODIGOZUNOtoNUMERICO,
    trperpreNUMERICOtoCODIGOZUNO,
    trperpreCODIGOZUNOtoTEXTO,
    trperpreCODIGOZUNOtoCODIGOSPED,
    trperpreCODIGOZUNOtoPERIODOS
};
using enum TtrperpreTRADUZ;
enum class TtrcargatriTRADUZ {
    trcargatriCODIGOtoNUMERICO,
    trcargatriNUMERICOtoCODIGO,
    trcargatriCODIGOtoTEXTO,
    trcargatriCODIGOtoNOTA_FISCAL
};
using enum TtrcargatriTRADUZ;
enum class TtrtpdocTRADUZ {
    trtpdocCODIGOtoNUMERICO,
    trtpdocNUMERICOtoCODIGO,
    trtpdocCODIGOtoTEXTOCOMPLETO,
    trtpdocCODIGOtoTEXTOREDUZIDO,
    trtpdocNUMERICOtoTEXTO
};
using enum TtrtpdocTRADUZ;
enum class TtrtipntTRADUZ {
    trtipntNUMERICOtoCODIGOZUNO,
    trtipntCODIGOZUNOtoINVERTEOPERACAO,
    trtipntCODIGOZUNOtoTEXTO,
    trtipntCODIGOZUNOtoCODIGOCLIFOR,
    trtipntCODIGOZUNOtoCABECCLIFOR,
    trtipntCODIGOZUNOtoCODIGOREDF
};
using enum TtrtipntTRADUZ;
enum class TtrtipodocTRADUZ { trtipodocCODIGOZUNOtoTEXTOFATURA, trtipodocCODIGOZUNOtoTEXTOLIVROS };
using enum TtrtipodocTRADUZ;
enum class TtrregapuinssTRADUZ { trregapuinssNUMEROtoCODIGO_SPED, trregapuinssCODIGO_SPEDtoTEXTO };
using enum TtrregapuinssTRADUZ;
enum class TtrregapuTRADUZ {
    trregapuNUMEROtoCODIGO_SPED,
    trregapuNUMEROtoCODIGO_DACON,
    trregapuNUMERICOtoTEXTO,
    trregapuCODIGO_SPEDtoTEXTO
};
using enum TtrregapuTRADUZ;
enum class TtipaliqTRADUZ {
    tipaliqCODIGO_ZUNOtoCODIGO_NFEM,
    tipaliqCODIGO_NFEMtoCODIGO_ZUNO,
    tipaliqCODIGO_ZUNOtoTEXTO
};
using enum TtipaliqTRADUZ;
enum class TtrambzunoTRADUZ {
    trambzunoCODIGOZUNOtoNUMERICO,
    trambzunoNUMERICOtoCODIGOZUNO,
    trambzunoCODIGOSEFAZtoTEXTO,
    trambzunoCODIGOZUNOtoTEXTO,
    trambzunoCODIGOZUNOtoCODIGOSEFAZ
};
using enum TtrambzunoTRADUZ;
enum class TtipconTRADUZ {
    tipconCODIGOZUNOtoNUMERICO,
    tipconNUMERICOtoCODIGOZUNO,
    tipconCODIGOZUNOtoTEXTO,
    tipconCODIGOZUNOtoREMESSABRADESCO
};
using enum TtipconTRADUZ;

// For the registers that keep these codes.
enum class TtrcsticmsTRADUZ { trcsticmsCODIGOtoTEXTO };
using enum TtrcsticmsTRADUZ;
enum class TtrsaiBTRADUZ {
    trsaiBCODIGOtoNUMERICO,
    trsaiBNUMERICOtoCODIGO,
    trsaiBCODIGOtoTEXTO,
    trsaiBNUMERICOtoCOMBOBOX
};
using enum TtrsaiBTRADUZ;
enum class TsaimerCONTEUDO { saimerPRODUTOS_OBTIDOS, saimerCOM_CRIACAO_PRODUTO };
using enum TsaimerCONTEUDO;

namespace TznADM {

// Row of kStates that the last look-up has found, from 1; 0 when none.
inline int vtINDTBESTADOS = 0;

[[nodiscard]] bool TBESTADOS_DBSEEK(const QString& initials, TmsgOPCAO option, TtpinfOBRIG mandatory);
// Columns: 1 initials, 2 name, 3 registration code, 4 IBGE code, 5 authoriser. ("SP", 1, 4) is "35"; "99"
// when there is no such state.
QString TRESTADOS(const QString& value, int fromColumn, int toColumn);

// Registers
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRSITUATIxxx;     // active or inactive
extern const CodeDecoder<TtrgrupoTRADUZ> ADM_TRGRUPOxxx;     // group of an account
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRMATBASFxxx;     // how a value enters a base
extern const CodeDecoder<TtrtplrecTRADUZ> ADM_TRTIPOLANxxx;  // debit, credit
extern const CodeDecoder<TtipconTRADUZ> ADM_TRTIPCCCxxx;     // bank account
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRDIASEMTCP;      // weekday of a payment term
extern const CodeDecoder<TtipaliqTRADUZ> ADM_TRTIPxxxCPEM;   // rate in percent or as a value

// Whether a listing of active (0), inactive (1) or all records (2) shows this one.
bool ADM_SELECIONA_ATIVOouINATIVO(int wanted, const QString& situation);

// Orders and documents
QString ADM_TRCODFISxxx(TtrcodfisTRADUZ direction, const QString& cfop);
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRCONTEUDxxx;      // services, products or both
extern const CodeDecoder<TtrsitnfTRADUZ> ADM_TRSITUAxxx;      // issued, cancelled, ...
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRCODTRIBxxx;      // taxation of an item
extern const CodeDecoder<TtrtiposerTRADUZ> ADM_TRTIPOSERxxx;  // kind of service document
extern const CodeDecoder<TtrtpdocTRADUZ> ADM_TRTDOCIMPxxx;    // import declaration
extern const CodeDecoder<TtrtipntTRADUZ> ADM_TRTIPONFxxx;     // entries, exits, both
extern const CodeDecoder<TtrtipodocTRADUZ> ADM_TRTIPODOCxxx;  // sales document
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPHISTOPE;      // text line of an order

// Company settings
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPOEMPSER;       // book of services
extern const CodeDecoder<TtrgerTRADUZ> ADM_TRTIPOEMPICM;       // ICMS period
extern const CodeDecoder<TsaiipiTRADUZ> ADM_TRTIPOEMPIPI;      // IPI period
extern const CodeDecoder<TsimnacTRADUZ> ADM_TRTIPOEMPSIM;      // size in the simplified regime
extern const CodeDecoder<TtrperpreTRADUZ> ADM_TRPERPRESUM;     // period of presumed profit
extern const CodeDecoder<TtrcargatriTRADUZ> ADM_TRORIGALIxxx;  // source of the tax burden
extern const CodeDecoder<TtrregapuinssTRADUZ> ADM_TRCOD_INC_TRIB_INSS;
extern const CodeDecoder<TtrregapuTRADUZ> ADM_TRCOD_INC_TRIB_PISCOFINS;
extern const CodeDecoder<TtrambzunoTRADUZ> NFe_TRAMBNFeXEMP;  // NF-e environment

}  // namespace TznADM
