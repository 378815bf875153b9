#include "nfe_model/danfe_printer.h"

#include "nfe_model/document_set.h"
#include "nfe_model/errors.h"
#include "nfe_model/text_utilities.h"
#include "platform/files/file_operations.h"

TNFeComponente* TNFeDANFEClass::NFeComponente() const {
    return documents;
}

void TNFeDANFEClass::setNFeComponente(TNFeComponente* newDocuments) {
    if (documents == newDocuments) return;
    TNFeComponente* const former = documents;
    documents = newDocuments;
    if (former && former->DANFE() == this) former->setDANFE(nullptr);
    if (documents) documents->setDANFE(this);
}

QString TNFeDANFEClass::PathPDF() {
    if (pdfPath.isEmpty() && documents) pdfPath = documents->Configuracoes.Geral.PathSalvar();
    if (!pdfPath.isEmpty()) files::makeFolder(pdfPath);
    return DiretorioComBarra(pdfPath);
}

void TNFeDANFEClass::ImprimirDANFE(const TNFe*) {
    throw ENFeException("Imprimir");
}

void TNFeDANFEClass::ImprimirDANFEResumido(const TNFe*) {
    throw ENFeException("ImprimirResumido");
}

void TNFeDANFEClass::ImprimirDANFEPDF(const TNFe*) {
    throw ENFeException("ImprimirPDF");
}

void TNFeDANFEClass::ImprimirDANFEResumidoPDF(const TNFe*) {
    throw ENFeException("ImprimirDANFEResumidoPDF");
}

void TNFeDANFEClass::ImprimirEVENTO(const TNFe*) {
    throw ENFeException("Imprimir");
}

void TNFeDANFEClass::ImprimirEVENTOPDF(const TNFe*) {
    throw ENFeException("ImprimirPDF");
}

void TNFeDANFEClass::ImprimirINUTILIZACAO(const TNFe*) {
    throw ENFeException("Imprimir");
}

void TNFeDANFEClass::ImprimirINUTILIZACAOPDF(const TNFe*) {
    throw ENFeException("ImprimirPDF");
}
