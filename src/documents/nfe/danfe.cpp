#include "documents/nfe/danfe.h"

#include "documents/nfe/danfe_sheets.h"
#include "nfe_model/document_set.h"
#include "nfe_model/errors.h"
#include "platform/pages/page_document.h"
#include "platform/pages/page_output.h"

QList<const TNFe*> TNFeDANFERaveCB::notesToPrint(const TNFe* note) const {
    QList<const TNFe*> notes;
    if (note) notes << note;
    for (int index = 0; !note && NFeComponente() && index < NFeComponente()->NotasFiscais.Count(); ++index)
        notes << &NFeComponente()->NotasFiscais[index].NFe;
    // The reader takes any XML, and the key becomes a file's name.
    for (const TNFe* one : notes)
        if (one->infNFe.ID.size() != 44 ||
            !std::ranges::all_of(one->infNFe.ID, [](QChar sign) { return sign.isLetterOrNumber(); }))
            throw ENFeException("O arquivo não contém uma NF-e.");
    return notes;
}

void TNFeDANFERaveCB::ImprimirDANFE(const TNFe* note) {
    for (const TNFe* one : notesToPrint(note))
        for (int copy = 0; copy < (MostrarPreview ? 1 : NumCopias); ++copy) drawDanfe(m_pages, *one, *this);
}

void TNFeDANFERaveCB::ImprimirDANFEPDF(const TNFe* note) {
    for (const TNFe* one : notesToPrint(note)) {
        PageDocument document("DANFE " + one->infNFe.ID);
        drawDanfe(document, *one, *this);
        const QString file = PathPDF() + one->infNFe.ID + "-nfe.PDF";
        if (!writePdf(document, file)) throw ENFeException("Não foi possível gravar o arquivo " + file);
    }
}
