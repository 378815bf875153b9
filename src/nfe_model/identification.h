// Identification of an electronic invoice and the documents that it refers to.
//
// In all headers of the document model each group of the XML is a structure and each element a member of the
// same name; what the XML does not have stays empty, 0 or no date. Dates with time keep the clock of the
// issuer.
#pragma once

#include <QDateTime>
#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"

// A paper invoice (model 1 or 1A)
struct TRefNF {
    int cUF = 0;
    QString AAMM, CNPJ;
    int modelo = 0, serie = 0, nNF = 0;
};

// An invoice of a rural producer
struct TRefNFP {
    int cUF = 0;
    QString AAMM, CNPJCPF, IE, modelo;
    int serie = 0, nNF = 0;
};

// A coupon of a fiscal printer
struct TRefECF {
    TcnvECFModRef modelo = ECFModRefVazio;
    QString nECF, nCOO;
};

// One referenced document
struct TNFrefCollectionItem {
    QString refNFe, refCTe;
    TRefNF RefNF;
    TRefNFP RefNFP;
    TRefECF RefECF;
};
using TNFrefCollection = std::vector<TNFrefCollectionItem>;

struct TIde {
    int cUF = 0;
    int cNF = 0;  // -2 when the code in the XML is 0
    QString natOp;
    TcnvIndicadorPagamento indPag = ipVista;
    int modelo = 0, serie = 0, nNF = 0;
    QDateTime dEmi, dSaiEnt;
    QTime hSaiEnt;  // only before version 3.00; later the time stands in dSaiEnt
    TcnvTipoNFe tpNF = tnEntrada;
    TcnvDestinoOperacao idDest = doInterna;
    int cMunFG = 0;
    TNFrefCollection NFref;
    TcnvTipoImpressao tpImp = tiSemGeracao;
    TcnvTipoEmissao tpEmis = teNormal;
    int cDV = 0;
    TcnvTipoAmbiente tpAmb = taProducao;
    TcnvFinalidadeNFe finNFe = fnNormal;
    TcnvConsumidorFinal indFinal = cfNao;
    TcnvPresencaComprador indPres = pcNao;
    TcnvProcessoEmissao procEmi = peAplicativoContribuinte;
    QString verProc;
    QDateTime dhCont;
    QString xJust;
};
