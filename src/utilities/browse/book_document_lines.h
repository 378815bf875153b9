// The items and the instalments of a document of the books, as lines of text in columns.
#pragma once

#include "fiscal_books/books/document.h"

QStringList PREPARA_DADOSdosPRODUTOS(const TmanLIVRODOC& document, bool isImport);
QStringList PREPARA_DADOSdasPARCELAS(TmanTBPARCELAS instalments);
