// Between the fields of a document or an item and the columns of its record. The writers fill the record that
// is being edited, and leave its key alone.
#pragma once

#include "fiscal_books/books/document.h"

void readDocumentColumns(const Cursor& record, TmanLIVRODOC& document);
// All but those of the correction letter, and the origin.
void writeDocumentColumns(Table& record, const TmanLIVRODOC& document);
void writeCancellationColumns(Table& record, const TmanLIVRODOC& document);
void writeLetterColumns(Table& record, const TmanLIVRODOC& document);

TKTBMERSERePRO readItemColumns(const Cursor& record);
void writeItemColumns(Table& record, const TKTBMERSERePRO& item);
