// Transport of the goods of an electronic invoice.
#pragma once

#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"

struct TTransporta {
    QString CNPJCPF, xNome, IE, xEnder, xMun, UF;
};

// ICMS retained on the transport
struct TretTransp {
    double vServ = 0, vBCRet = 0, pICMSRet = 0, vICMSRet = 0;
    QString CFOP;
    int cMunFG = 0;
};

// The towing vehicle or a trailer
struct TveicTransp {
    QString placa, UF, RNTC;
};
using TreboqueCollectionItem = TveicTransp;
using TreboqueCollection = std::vector<TreboqueCollectionItem>;

struct TLacresCollectionItem {
    QString nLacre;
};
using TLacresCollection = std::vector<TLacresCollectionItem>;

struct TVolCollectionItem {
    qint64 qVol = 0;
    QString esp, marca, nVol;
    double pesoL = 0, pesoB = 0;
    TLacresCollection Lacres;
};
using TVolCollection = std::vector<TVolCollectionItem>;

struct TTransp {
    TcnvModalidadeFrete modFrete = mfContaEmitente;
    TTransporta Transporta;
    TretTransp retTransp;
    TveicTransp veicTransp;
    TVolCollection Vol;
    TreboqueCollection Reboque;
    QString vagao, balsa;
};
