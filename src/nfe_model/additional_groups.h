// The closing groups of an electronic invoice: remarks, export, purchase, supply of sugar cane.
#pragma once

#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"

// A free field of the issuer or the tax office
struct TobsContCollectionItem {
    QString xCampo, xTexto;
};
using TobsContCollection = std::vector<TobsContCollectionItem>;
using TobsFiscoCollectionItem = TobsContCollectionItem;
using TobsFiscoCollection = TobsContCollection;

// A legal process that the invoice refers to
struct TprocRefCollectionItem {
    QString nProc;
    TcnvIndicadorProcesso indProc = ipSEFAZ;
};
using TprocRefCollection = std::vector<TprocRefCollectionItem>;

struct TInfAdic {
    QString infAdFisco, infCpl;
    TobsContCollection obsCont;
    TobsFiscoCollection obsFisco;
    TprocRefCollection procRef;
};

struct TExporta {
    QString UFembarq, xLocEmbarq, UFSaidaPais, xLocExporta, xLocDespacho;
};

struct TCompra {
    QString xNEmp, xPed, xCont;
};

struct TForDiaCollectionItem {
    int dia = 0;
    double qtde = 0;
};
using TForDiaCollection = std::vector<TForDiaCollectionItem>;

struct TDeducCollectionItem {
    QString xDed;
    double vDed = 0;
};
using TDeducCollection = std::vector<TDeducCollectionItem>;

struct TCana {
    QString safra, ref;
    TForDiaCollection fordia;
    double qTotMes = 0, qTotAnt = 0, qTotGer = 0;
    TDeducCollection deduc;
    double vFor = 0, vTotDed = 0, vLiqFor = 0;
};
