// The 46 models of fiscal documents, by the code ("M55", "NFS") that documents and installation records
// carry.
#pragma once

#include <QString>

class QLineEdit;

struct DocumentModel {
    QStringView especie;  // the code; matters in its case
    QStringView descricao;
    QStringView modeloArquivo;   // in fiscal files; "--" for models that they don't have
    QStringView modeloReduzido;  // empty or "-" for some
    QStringView modeloCompleto;
    bool exigeSerie = false;
};

// Looks for a value in one column and gives another one of the first model that has it:
//   TRMODELOS("M55", &DocumentModel::especie, &DocumentModel::modeloArquivo)   "55"
QString TRMODELOS(const QString& value, QStringView DocumentModel::*from, QStringView DocumentModel::*to,
                  const QString& missing = "01");

// Offers the models below the field that takes the code.
void SELECIONA_MODELOdoDOCUMENTO(QLineEdit& field);

// Whether documents of that model and series can exist, the reason in KMENS_GERAL; an empty model will do
// unless it is mandatory.
bool VALIDA_MODELOeSERIE(const QString& model, const QString& series, bool isMandatory);

// Transport documents, which have a register of their own in the digital bookkeeping.
bool VERIFICAseNOTAparaREGISTRO_D100(const QString& model);
// Notes and coupons for consumers, by their code in fiscal files.
bool VERIFICAseNOTAdeCONSUMIDOR_GERAL(const QString& fileModel);
