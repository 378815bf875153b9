// What an entry document brings to payables and to the stock, as far as each is integrated. An exit brings
// nothing. Failures as in document_store.h.
#pragma once

#include "finance/commitments/document_payables.h"
#include "fiscal_books/books/document.h"

// The document's instalments become commitments, in place of those that its purchase order had foreseen.
class PurchasePayables {
  public:
    // Before the ChangeGroup: may ask. Sets TOTPARDOC. Once an instalment is settled nothing changes any
    // more.
    [[nodiscard]] bool LIVROS_TRATA_INTEGRACAOcomCONTASaPAGAR(TmanLIVRODOC& document);
    [[nodiscard]] bool write() const;

  private:
    bool takeOverFromOrder() const;

    std::optional<DocumentPayables> m_payables;
    int m_order = 0;
    QString m_prefix;
};

// Writes the movements of the items; those of `before`, the document as it was, are removed first. Ask
// ESTOQMOV_PREPARA_GRAVACAO before the ChangeGroup. A cost far from the product's last one is written all the
// same, and `warning` says so.
[[nodiscard]] bool LIVROS_TRATA_INTEGRACAOcomESTOQUE(const TmanLIVRODOC& document, const TmanLIVRODOC* before,
                                                     QString& warning);

// Removes its movements and its payables, inside the caller's ChangeGroup.
[[nodiscard]] bool takeBackPurchase(const TmanLIVRODOC& document);
