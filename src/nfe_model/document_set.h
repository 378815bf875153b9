// Electronic invoices loaded from their files, with their settings and the printout that prints them.
#pragma once

#include <QObject>
#include <QPointer>
#include <QString>
#include <memory>
#include <vector>

#include "nfe_model/danfe_printer.h"
#include "nfe_model/document.h"
#include "nfe_model/settings.h"

struct TNotaFiscal {
    TNFe NFe;
    QString XML;
};

class TNFeComponente : public QObject {
    Q_OBJECT

  public:
    using QObject::QObject;

    TConfiguracoes Configuracoes;

    // Printing throws an ENFeException when no printout is linked or it can't print.
    class TNotasFiscais {
      public:
        void Clear() { notes.clear(); }
        int Count() const { return int(notes.size()); }
        const TNotaFiscal& operator[](int index) const { return *notes.at(size_t(index)); }
        // An invoice, with or without its protocol, or several; throws an ENFeException when the file can't be
        // read as such.
        void LoadFromFile(const QString& path);
        void Imprimir() const;
        void ImprimirPDF() const;

      private:
        friend class TNFeComponente;
        explicit TNotasFiscais(const TNFeComponente& set) : owner(set) {}
        TNFeDANFEClass& printer() const;

        const TNFeComponente& owner;
        std::vector<std::unique_ptr<TNotaFiscal>> notes;
    };
    TNotasFiscais NotasFiscais{*this};

    TNFeDANFEClass* DANFE() const { return printout; }
    void setDANFE(TNFeDANFEClass* newPrintout);

  private:
    QPointer<TNFeDANFEClass> printout;
};
