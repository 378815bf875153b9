// Reading, writing and deleting the documents of the fiscal books.
//
//   const TabrfecLIVRODOC book(document.DATCONTDOC.month());  // may tell the user that it is not available
//   if (!book) return false;
//   ChangeGroup changes;
//   ...
//   if (!LIVRODOC_ATUALIZA_MANUT(document, "F")) return false;
//
// Whatever writes does all or nothing, alone or inside its caller's ChangeGroup, asks nothing, and opens the
// document's month by itself where the caller has not. False: the reason is in KMENS_GERAL, which is empty
// when the user knows it already (a record in use).
#pragma once

#include "fiscal_books/books/document.h"
#include "fiscal_books/books/month_book.h"
#include "framework/codes/code_tables.h"

// The document on which DMLIVROS.TBLIVRODOC stands, whole. Its month is open. With
// saimerCOM_CRIACAO_PRODUTO one without items gets one that is made of its totals.
TmanLIVRODOC LIVRODOC_PREPVAR(TsaimerCONTEUDO content = saimerPRODUTOS_OBTIDOS);

// Puts the table on the stored document with this one's number, day, direction, species, series, party and company.
// A number is also found without its leading zeros and filled to 6, 7, 8 or 9 digits. Its month is open.
// Without a number or a day there is none to find, which will do unless it is mandatory.
[[nodiscard]] bool LIVRODOC_DBSEEK(const TmanLIVRODOC& document, TmsgOPCAO option,
                                   TtpinfOBRIG mandatory = tpinfOBRIGATORIO);

// Writes the document, in place of the stored one when that is the same; another one with its key is never
// overwritten: a note of billing (origin "F") gets more zeros before its number, what else is refused. The
// origin counts for a new one. A document without a correction letter leaves the stored one.
[[nodiscard]] bool LIVRODOC_ATUALIZA_MANUT(const TmanLIVRODOC& document, const QString& origin);

// The numbers under which a note of billing may stand: the first that no other note has on that day. An RPS with six
// digits and an NFS-e with eight never have the same.
QStringList placesOfNote(const QString& number);

// These change the stored document that LIVRODOC_DBSEEK finds, and fail when there is none.
//
// SITUADOC, DATACANDOC, PROTNFECAN and KTBDESCRCANDOC.
[[nodiscard]] bool LIVRODOC_GRAVA_CANCELAMENTO(const TmanLIVRODOC& document);
// DATCCEDOC, NUMEVECCED, PROTNFECCE and KTBDESCRCCEDOC.
[[nodiscard]] bool LIVRODOC_GRAVA_CARTAdeCORRECAO(const TmanLIVRODOC& document);
// With its items and texts, and what it has brought to accounting, stock and payables.
[[nodiscard]] bool LIVRODOC_FINALIZAEXCLUSAO(const TmanLIVRODOC& document);
