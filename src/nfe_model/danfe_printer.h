// What all printouts of electronic invoices have in common: their options and the link to the loaded
// invoices.
#pragma once

#include <QObject>
#include <QPointer>
#include <QString>

#include "nfe_model/enumerations.h"

class TNFeComponente;
struct TNFe;

// Decimal places of quantities and unit values; a number out of range counts as 2.
class TCasasDecimais {
  public:
    int qCom() const { return quantity; }
    void setqCom(int places) { quantity = places >= 0 && places <= 4 ? places : 2; }
    int vUnCom() const { return unitValue; }
    void setvUnCom(int places) { unitValue = places >= 0 && places <= 10 ? places : 2; }
    QString Mask_qCom, Mask_vUnCom;

  private:
    int quantity = 2, unitValue = 2;
};

class TNFeDANFEClass : public QObject {
    Q_OBJECT

  public:
    using QObject::QObject;

    QString Logo, Sistema, Usuario, Impressora, Fax, Site, Email, ProtocoloNFe;
    bool MostrarPreview = true, MostrarStatus = true, NFeCancelada = false;
    TcnvTipoImpressao TipoDANFE = tiSemGeracao;
    int NumCopias = 1;
    double MargemInferior = 0.8, MargemSuperior = 0.8, MargemEsquerda = 0.6, MargemDireita = 0.51;
    TCasasDecimais CasasDecimais;
    bool ImprimirDescPorc = false, ImprimirTotalLiquido = true, ImprimirDetalhamentoEspecifico = true;
    bool ExibirResumoCanhoto = false, FormularioContinuo = false, ExpandirLogoMarca = false;
    QString ExibirResumoCanhoto_Texto;
    int TamanhoFonte_DemaisCampos = 10, ProdutosPorPagina = 0, LocalImpCanhoto = 0;
    bool ImprimeItens = true, ViaConsumidor = true;
    double vTroco = 0;

    // The invoices to print; linking one side links the other.
    TNFeComponente* NFeComponente() const;
    void setNFeComponente(TNFeComponente* newDocuments);

    // Where PDF files go, with its closing "\"; created when it is missing. Until it is set it is the folder
    // in which the linked documents are saved.
    QString PathPDF();
    void setPathPDF(const QString& folder) { pdfPath = folder; }

    // Each prints the given invoice, or all that are loaded. Here they throw an ENFeException: the printouts
    // provide what they can print.
    virtual void ImprimirDANFE(const TNFe* note = nullptr);
    virtual void ImprimirDANFEResumido(const TNFe* note = nullptr);
    virtual void ImprimirDANFEPDF(const TNFe* note = nullptr);
    virtual void ImprimirDANFEResumidoPDF(const TNFe* note = nullptr);
    virtual void ImprimirEVENTO(const TNFe* note = nullptr);
    virtual void ImprimirEVENTOPDF(const TNFe* note = nullptr);
    virtual void ImprimirINUTILIZACAO(const TNFe* note = nullptr);
    virtual void ImprimirINUTILIZACAOPDF(const TNFe* note = nullptr);

  private:
    QPointer<TNFeComponente> documents;
    QString pdfPath;
};
