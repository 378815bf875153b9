// The items and the texts of a document, in their tables, which are open. For document_store.
#pragma once

#include "fiscal_books/books/document.h"

void LIVROMER_LEITEM(TmanLIVRODOC& document);
// Makes the document's items the stored ones. Without any it leaves those that were typed into the books.
// False, here and below: another station has a record.
[[nodiscard]] bool LIVROMER_GRAVAITEM(const TmanLIVRODOC& document);

struct BookText {
    const char* TIPREGOBS;
    QStringList TmanLIVRODOC::*lines;
    bool isRunningText;  // cut into lines anywhere: the blanks at their ends count
};
constexpr BookText obsFISCO{"DF", &TmanLIVRODOC::KTBOBSDOCFISCO, false},
    obsEMPRESA{"DE", &TmanLIVRODOC::KTBOBSDOCEMPRESA, false},
    obsCANCELAMENTO{"CN", &TmanLIVRODOC::KTBDESCRCANDOC, true},
    obsCARTAdeCORRECAO{"CC", &TmanLIVRODOC::KTBDESCRCCEDOC, true};

void LIVROOBS_LEITEM(TmanLIVRODOC& document, const BookText& text);
// Blank lines are left out.
[[nodiscard]] bool LIVROOBS_GRAVAITEM(const TmanLIVRODOC& document, const BookText& text);

// Items and texts of every kind.
[[nodiscard]] bool removeLinesOf(const TmanLIVRODOC& document);
