// The DANFE of the company's notes, and the mail that takes a note to its customer. The company's record is
// open.
#pragma once

#include "einvoice/engine/electronic_invoices.h"

class PageDocument;
struct StoredOrder;
struct TmanFATURPED;

// Adds the sheets of the file's notes to the pages, marked as cancelled where the key is among those given. A
// failure is shown.
bool printDanfe(PageDocument& pages, TznTRATANFeM& invoices, const TznTRATANFeM::DanfeRequest& request,
                const QStringList& cancelled = {});
// For that: the order's note, when it was cancelled.
QStringList cancelledNoteOf(const StoredOrder& order);

// With the stored note and the PDF file that printDanfe has written. Whether it was sent; a failure is shown.
bool mailNote(const TmanFATURPED& order, const QString& file, const QString& subject);

// From the menu.
void REL_rvEMISSAOdeNFePRODUTO();
void REL_DANFEAVULSO();
void REL_CCELETRONICA();
