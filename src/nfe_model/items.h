// Items of an electronic invoice: the product with the details that some goods need.
#pragma once

#include <QDate>
#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"
#include "nfe_model/item_taxes.h"

struct TNVECollectionItem {
    QString NVE;
};
using TNVECollection = std::vector<TNVECollectionItem>;

struct TveicProd {
    TcnvTipoOperacao tpOP = toVendaConcessionaria;
    QString chassi, cCor, xCor, pot, Cilin, pesoL, pesoB, nSerie, tpComb, nMotor, CMT, dist;
    int anoMod = 0, anoFab = 0;
    QString tpPint;
    int tpVeic = 0, espVeic = 0;
    QString VIN;
    TcnvCondicaoVeiculo condVeic = cvAcabado;
    QString cMod, cCorDENATRAN;
    int lota = 0, tpRest = 0;

    // The fuel in words, "16 - ALCOOL/GASOLINA"; a code that is unknown comes back as it is.
    QString CombDescricao() const;
};

// A lot of a medicine
struct TmedCollectionItem {
    QString nLote;
    double qLote = 0;
    QDate dFab, dVal;
    double vPMC = 0;
};
using TmedCollection = std::vector<TmedCollectionItem>;

struct TarmaCollectionItem {
    TcnvTipoArma tpArma = taUsoPermitido;
    QString nSerie, nCano, descr;
};
using TarmaCollection = std::vector<TarmaCollectionItem>;

struct TCIDE {
    double qBCProd = 0, vAliqProd = 0, vCIDE = 0;
};

struct TICMSComb {
    double vBCICMS = 0, vICMS = 0, vBCICMSST = 0, vICMSST = 0;
};

struct TICMSInter {
    double vBCICMSSTDest = 0, vICMSSTDest = 0;
};

struct TICMSCons {
    double vBCICMSSTCons = 0, vICMSSTCons = 0;
    QString UFcons;
};

// Fuel
struct TComb {
    int cProdANP = 0;
    double pMixGN = 0;
    QString CODIF;
    double qTemp = 0;
    QString UFcons;
    TCIDE CIDE;
    TICMSComb ICMS;
    TICMSInter ICMSInter;
    TICMSCons ICMSCons;
};

// An addition to an import declaration
struct TAdiCollectionItem {
    int nAdicao = 0, nSeqAdi = 0;
    QString cFabricante;
    double vDescDI = 0;
    QString nDraw;
};
using TAdiCollection = std::vector<TAdiCollectionItem>;

// An import declaration
struct TDICollectionItem {
    QString nDi;
    QDate dDi;
    QString xLocDesemb, UFDesemb;
    QDate dDesemb;
    TcnvTipoViaTransp tpViaTransp = tvMaritima;
    double vAFRMM = 0;
    TcnvTipoIntermedio tpIntermedio = tiContaPropria;
    QString CNPJ, UFTerceiro, cExportador;
    TAdiCollection adi;
};
using TDICollection = std::vector<TDICollectionItem>;

struct TdetExportCollectionItem {
    QString nDraw, nRE, chNFe;
    double qExport = 0;
};
using TdetExportCollection = std::vector<TdetExportCollectionItem>;

struct TProd {
    QString cProd;
    int nItem = 0;  // 1 for the first item, whatever number it has in the XML
    QString cEAN, xProd, NCM;
    TNVECollection NVE;
    QString EXTIPI, CFOP, uCom;
    double qCom = 0, vUnCom = 0, vProd = 0;
    QString cEANTrib, uTrib;
    double qTrib = 0, vUnTrib = 0, vFrete = 0, vSeg = 0, vDesc = 0, vOutro = 0;
    TcnvIndicadorTotal IndTot = itSomaTotalNFe;
    TDICollection DI;
    QString xPed;
    int nItemPed = 0;
    TdetExportCollection detExport;
    TveicProd veicProd;
    TmedCollection med;
    TarmaCollection arma;
    TComb comb;
    QString nRECOPI, nFCI;
};

struct TDetCollectionItem {
    TProd Prod;
    TImposto Imposto;
    double pDevol = 0, vIPIDevol = 0;
    QString infAdProd;
};
using TDetCollection = std::vector<TDetCollectionItem>;
