// Deleting commitments with all that hangs on them: history, apportionment, accounting entries, a prepared
// cheque, the bank entry, and their share in the party's balance and monthly totals.
//
// A document that goes asks first, with one of the two checks, and deletes inside its own ChangeGroup:
//
//   if (!VALIDA_EXCLUSAOdeCOMPROMISSOS(customer, references)) return APRESENTA_KMENS(KMENS_GERAL);
//   ChangeGroup changes;
//   if (!EXCLUSAO_PARCELASdoCONTAS(customer, references)) return false;
//
// The reason of a refusal is in KMENS_GERAL, which is empty when the user knows it already (a record or table
// in use). References without a commitment are passed over.
#pragma once

#include <QStringList>

#include "framework/state/options.h"

class Cursor;
class Table;

// Before an invoice is cancelled: none of its titles is settled or in a closed period. Asks about those that
// were sent to the bank.
[[nodiscard]] bool VALIDA_EXCLUSAOdeCOMPROMISSOS(const QString& party, const QStringList& references);
// The same without a question, for once more just before the authority is told: why it can't be cancelled.
QString objectionToCancellingTitles(const QString& party, const QStringList& references);
// What to do about a title that was sent to the bank; empty when it wasn't.
QString warningOfCollection(const Cursor& title);
// For other documents, whose settled titles go too: whether the deletion will be allowed. Asks nothing.
[[nodiscard]] bool CONSISTE_EXCLUSAO_PARCELASdoCONTAS(const QString& party, const QStringList& references);

// Deletes them, open, suspended or in the history: all or none, without a question. Without the integration
// with receivables there is nothing to do.
[[nodiscard]] bool EXCLUSAO_PARCELASdoCONTAS(const QString& party, const QStringList& references);

// Deletes one of DMCONTAS.TBCONTACOM, without a key the current one, and shows a refusal. With confirmation
// the user needs his rights and is asked.
bool CONTACOM_EXCLUSAO(const QString& party, const QString& reference, TopcCONFIRMA confirmation);

// The same for the current one of the history, DMCONTAS.TBCONTAHCO.
bool CONTAHCO_EXCLUSAO(TopcCONFIRMA confirmation);

// The current record of one of the three tables: with fmEXCLUSAO its lines and accounting entries go too;
// with fmTRANSFERENCIA it moves to another table, where it finds them again. The sums are the caller's. False:
// a record is in use.
[[nodiscard]] bool CONTACOM_EXCMESMO(Table& record, TfmINCALT mode);

// Before a customer or supplier is deleted: warns of his commitments, "R" receivables or "P" payables, of
// which `open` are not settled. False: the user may not delete them, or does not want to.
[[nodiscard]] bool CONFIRMA_EXCCLIFOR(int open, const QString& party, const QString& type);
// Deletes them all, without a question. False: a record is in use; everything stays.
[[nodiscard]] bool COM_EXCCLIFOR(const QString& party, const QString& type);
