// The accounting entries of a document of the books: one set for each of its CFOPs that has an accounting
// event, and one for all the rest when its municipal service has one. Billing's notes don't come this way:
// their entries are those of their order.
#pragma once

#include "fiscal_books/accounting/entries/entries.h"
#include "fiscal_books/books/document.h"

// Whether a document that was changed by hand needs its entries built again.
bool changesAccounting(const TmanLIVRODOC& before, const TmanLIVRODOC& now);

class DocumentEntries {
  public:
    // Before the ChangeGroup: may ask, writes nothing. With any mode but fmINCLUSAO the sets take the place
    // of the document's logged entries. False, after a message: a table is not available.
    [[nodiscard]] bool LIVROS_TRATA_INTEGRACAOcomCONTABIL(const TmanLIVRODOC& document, TfmINCALT mode,
                                                          TorilctOPCAO confirmation);
    // All or nothing, without a question; the reason of a failure is in KMENS_GERAL.
    [[nodiscard]] bool write() const;

  private:
    QString m_replacedKey;
    bool m_handsOver = false;  // not only into the log
    std::vector<TznlogCONTABIL> m_sets;
};
