// How an RPS, an NFS-e and the receipts look on paper.
#pragma once

#include "documents/services/service_issue.h"

class PageDocument;

// Adds the sheets of an issued order, as many as its lines need for each copy. The tables of the orders are
// open.
void drawServiceDocument(PageDocument& document, const TmanFATURPED& order, ServiceDocument kind,
                         int copies = 1);

// The name, without a folder, by which the mailing of documents knows kind, customer and receivable.
QString pdfNameOf(const StoredOrder& order, ServiceDocument kind);
