#include "nfe_model/document_set.h"

#include "nfe_model/errors.h"
#include "nfe_model/note_reader.h"

void TNFeComponente::TNotasFiscais::LoadFromFile(const QString& path) {
    auto note = std::make_unique<TNotaFiscal>();
    TNFeR reader(note->NFe);
    if (!reader.Leitor.CarregarArquivo(path)) throw ENFeException("Não foi possível ler o arquivo " + path);
    reader.LerXml();
    note->XML = reader.Leitor.Arquivo();
    notes.push_back(std::move(note));
}

TNFeDANFEClass& TNFeComponente::TNotasFiscais::printer() const {
    if (!owner.DANFE()) throw ENFeException("Não há impressão de DANFE escolhida.");
    return *owner.DANFE();
}

void TNFeComponente::TNotasFiscais::Imprimir() const {
    printer().ImprimirDANFE();
}

void TNFeComponente::TNotasFiscais::ImprimirPDF() const {
    printer().ImprimirDANFEPDF();
}

void TNFeComponente::setDANFE(TNFeDANFEClass* newPrintout) {
    if (printout == newPrintout) return;
    TNFeDANFEClass* const former = printout;
    printout = newPrintout;
    if (former && former->NFeComponente() == this) former->setNFeComponente(nullptr);
    if (printout) printout->setNFeComponente(this);
}
