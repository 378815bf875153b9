// The installation record of a company: who it is, which documents it issues, and its switches. All routines
// work on DMARQUIVOS.TBEMPREINS, which is open.
#pragma once

#include <QStringList>

#include "framework/codes/code_decoder.h"
#include "framework/tables/packed_flags.h"

// "S" or "N" where nothing else is said.
enum class TflgFLAGEMP {
    flg01VALICNPJCLI = flagAt(1),  // no two customers with the same CNPJ
    flg02VALICNPJFOR = flagAt(2),  // no two suppliers with the same CNPJ
    flg03RESPECDTIT1 = flagAt(3),  // who signs the digital accounting: first representative,
    flg04RESPECDTIT2 = flagAt(4),  // second representative,
    flg05RESPECDCONT = flagAt(5),  // accountant
    flg06PEMPSEMUSO = flagNotUsed(6),
    flg07TIPCEREMP = flagAt(7),
    flg08NFEmAMBIENTE = flagAt(8),  // NF-e: "N" none, "H" tests, "P" production
    flg09TPIMPDANFE = flagAt(9),    // "R" portrait, "P" landscape
    flg10CODTCCOBR = flagAt(10),    // appropriation codes are mandatory
    flg11QUALPJEMP = flagAt(11),    // see EMP_TRQUALPJEMP
    flg12BACKUPZUNO = flagAt(12),   // uses the maker's backup service
    flg13TIPOREGEMP = flagAt(13),   // see EMP_TRTIPOREGEMP
    flg14NFEmVERSAO = flagAt(14),   // "3" or "4"
    flg15DATCONTOBR = flagAt(15),   // dates of documents are mandatory
    flg16PEMPSEMUSO = flagNotUsed(16),
    flg17NUMVIASDANFE = flagAt(17),  // copies
    flg18SUBICMENTR = flagAt(18),    // the cost of what comes into stock is without ICMS
    flg19NFEsAMBIENTE = flagAt(19),  // NFS-e, as for NF-e
    flg20CODPRJOBR = flagAt(20),     // project codes are mandatory
    flg21SOMIPIENTR = flagAt(21),    // the cost of what comes into stock is with IPI
    flg22NFEsVERSAO = flagAt(22),    // "1" or "2"
    flg23NOMEdeFANINS = flagAt(23),  // reports show the trade name
    flg24CESTehOBRIG = flagAt(24),   // products need a CEST
    flg25EMPESCRELEV = flagAt(25),   // see EMP_TREMPESCRELEV
};
using enum TflgFLAGEMP;
inline FlagColumn columnOfFlags(TflgFLAGEMP) {
    return {DMARQUIVOS.TBEMPREINS, "FLAG_EMP"};
}

// A blank NF-e or NFS-e environment is "N".
QString ABREFLAG(TflgFLAGEMP flag);

// Brings the company into znGERAL and onto the main window.
void PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
// What this takes from the company's record, to see whether another station has changed it since.
QStringList settingsOfCompany();

// Of the company in this folder, which ends in "\". Common tables tell by it whose a record is.
QString codeOfCompany(const QString& folder);
QString stateOfCompany(const QString& folder);

// Whether the record has all that fiscal files need; shows what is missing.
bool VALIDA_INSTALACAOdaEMPRESA();

// The five CNPJ or CPF that may obtain the XML of the company's NF-e, always five texts.
QStringList EMPREINS_OBTERXML();

enum class TtrentrespTRADUZ {
    trentrespNUMERICOtoCODIGOZUNO,
    trentrespCODIGOZUNOtoNUMERICO,
    trentrespCODIGOZUNOtoTEXTO,
    trentrespCODIGOZUNOtoFCONT,
    trentrespCODIGOZUNOtoECD,
    trentrespCODIGOZUNOtoDACON
};
using enum TtrentrespTRADUZ;
enum class TtrtpdanfeTRADUZ {
    trtpdanfeCODIGOtoNUMERICO,
    trtpdanfeNUMERICOtoCODIGO,
    trtpdanfeCODIGOtoTEXTO,
    trtpdanfeCODIGOtoXML
};
using enum TtrtpdanfeTRADUZ;
enum class TtrtiporegTRADUZ {
    trtiporegCODIGOZUNOtoNUMERICO,
    trtiporegNUMERICOtoCODIGOZUNO,
    trtiporegCODIGOZUNOtoSPEDCONTABIL,
    trtiporegSPEDCONTABILtoTEXTO,
    trtiporegCODIGOZUNOtoTEXTO
};
using enum TtrtiporegTRADUZ;

extern const CodeDecoder<TtrentrespTRADUZ> EMP_TRQUALPJEMP;   // kind of company for the chart of accounts
extern const CodeDecoder<TtrtpdanfeTRADUZ> EMP_TRTPIMPDANFE;  // orientation of the DANFE
extern const CodeDecoder<TtrtiporegTRADUZ> EMP_TRTIPOREGEMP;  // where the company is registered
extern const CodeDecoder<TtrgerTRADUZ> EMP_TREMPESCRELEV;     // production in relevant scale
