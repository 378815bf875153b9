// The three tables of commitments, which have one layout, and the flags of commitments and of their module.
#pragma once

#include "framework/registers/register.h"
#include "framework/tables/opening.h"

// For look-ups by party and reference: CONTACOM.seek({party, reference}).
extern const Register CONTACOM;  // open ones, and settled ones that are not moved away yet
extern const Register CONTAHCO;  // the history of settled ones
extern const Register CONTASUS;  // suspended ones

// Puts CONTACOM on the commitment. Failures as of Register::DBSEEK.
[[nodiscard]] bool CONTACOM_DBSEEK(const QString& party, const QString& reference, TmsgOPCAO option,
                                   TtpinfOBRIG mandatory = tpinfOBRIGATORIO);

// Companies may share these tables. One that doesn't say whose it is belongs to each.
bool isOfThisCompany(const Cursor& commitment);
// Whether its reports take it: a company that consolidates others lists theirs, too.
bool isListedHere(const Cursor& commitment);

// All that the writing and the deleting of a commitment read or change.
Tables GRAVACAO_COMPROMISSOS_ARQUIVOS();

enum class TflgFLAGCOM {
    flg01PCOMSEMUSO = flagNotUsed(1),
    flg02ORIGEMCOM = flagAt(2),    // who has made it: see CONTACOM_TRORIGEMCOM
    flg03AVISOCOBCOM = flagAt(3),  // the last notice of collection
    flg04GERDESCOM = flagAt(4),    // the discount was generated
    flg05ORIGEMBAI = flagAt(5),    // who has settled it: see CONTACOM_TRORIGEMBAI
    flg06COMPAGDIR = flagAt(6),    // paid directly
    flg07a08DACNOSNUM = flagAt(7, 2),
    flg09INDNFeSCOM = flagAt(9),  // of a service invoice
    flg10PCOMSEMUSO = flagNotUsed(10),
    flg11BAIXREMCOM = flagAt(11),    // written off at the bank
    flg12BXPARCIALCOM = flagAt(12),  // settled in part
    // Under which reference the order's customer pays in advance; blank when an earlier version has made the
    // title, "*" when it charges other orders.
    flg13a27ADIANTAMENTO = flagAt(13, 15),
    // "S": its order was cancelled after it was paid, and the rebate on it counts for the next one, too.
    flg28ABATIMENTO = flagAt(28),
};
using enum TflgFLAGCOM;
inline FlagColumn columnOfFlags(TflgFLAGCOM) {
    return {DMCONTAS.TBCONTACOM, "FLAG_COM"};
}

// Those without a remark are read by the receivables module only.
enum class TflgFLAGCON {
    flg01ATUVALMOE = flagAt(1),
    flg02PCON_I_CHEQUE = flagAt(2),  // integration with cheques
    flg03BXAPRESINS = flagAt(3),
    flg04HISNOBLOQ = flagAt(4),
    flg05ORICODBARINS = flagAt(5),
    flg06PCONAPUPOSICAO = flagAt(6),
    flg07PCONATUCLIFOR = flagAt(7),
    flg08PCON_I_RECON = flagAt(8),     // with the bank reconciliation
    flg08PCON_I_CONTABIL = flagAt(9),  // with accounting
    flg10a12CODMENINI = flagAt(10, 3),
    flg13a15CODMENFIN = flagAt(13, 3),
    flg16PCON_I_FATURA = flagAt(16),  // with billing
    flg17PCONSEMUSO = flagNotUsed(17),
    flg18EMITEBOLemPDF = flagAt(18),
    flg19PCONGERLANDIG = flagAt(19),  // "N": accounting entries stay in the log
    flg20a21PCONSEMUSO = flagNotUsed(20),
    flg22PCONSEMUSO = flagNotUsed(22),
    flg23EMITEBOLemPDF = flagAt(23),
    flg24EVECTBCOM = flagAt(24),  // the accounting event of the accrual is demanded
    flg25NUMDIACOB = flagAt(25),
    flg26EVECTBBAI = flagAt(26),  // that of the settlement
    flg27EMICODCLIBOL = flagAt(27),
};
using enum TflgFLAGCON;
inline FlagColumn columnOfFlags(TflgFLAGCON) {
    return {DMCONTAS.TBCONTAINS, "FLAG_CON"};
}

// Why something with these dates may not be touched any more; empty when its period is open. Of a settled
// commitment only the day of the settlement counts.
QString VALIDA_DATA_LIMITEdePROCESSAMENTO(const QDate& expected, const QDate& due, const QDate& settled);
