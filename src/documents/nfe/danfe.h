// The DANFE: the sheets that travel with the goods of an NF-e, in the legal layout for upright A4.
#pragma once

#include "nfe_model/danfe_printer.h"

class PageDocument;

// TznTRATANFeM::IMPRIMIR_DANFE_RAVE gives it its options and a note.
class TNFeDANFERaveCB : public TNFeDANFEClass {
  public:
    // Printing adds to these pages, which the caller shows or prints: all notes of a run are one document.
    explicit TNFeDANFERaveCB(PageDocument& pages) : m_pages(pages) {}

    QString CNPJdoLogo;  // the notes of other issuers go without the logo
    bool ImprimirHoraSaida = false;
    QStringList chavesCanceladas;  // notes that were cancelled since their files were written

    void ImprimirDANFE(const TNFe* note = nullptr) override;  // with its copies, unless it is for the preview
    void ImprimirDANFEPDF(const TNFe* note = nullptr) override;

  private:
    QList<const TNFe*> notesToPrint(const TNFe* note) const;

    PageDocument& m_pages;
};
