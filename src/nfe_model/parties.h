// Who sends, receives and may see an electronic invoice.
#pragma once

#include <QDate>
#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"

// Address of the issuer or the recipient
struct TEndereco {
    QString xLgr, nro = "SEM NUMERO", xCpl, xBairro;
    int cMun = 0;
    QString xMun, UF;
    int CEP = 0, cPais = 1058;
    QString xPais = "BRASIL", fone;
};
using TenderEmit = TEndereco;
using TenderDest = TEndereco;

struct TEmit {
    QString CNPJCPF, xNome, xFant;
    TenderEmit EnderEmit;
    QString IE, IEST, IM, CNAE;
    TcnvCRT CRT = crtRegimeNormal;
};

// The tax office that issued a loose invoice
struct TAvulsa {
    QString CNPJ, xOrgao, matr, xAgente, fone, UF, nDAR;
    QDate dEmi;
    double vDAR = 0;
    QString repEmi;
    QDate dPag;
};

struct TDest {
    QString CNPJCPF, idEstrangeiro, xNome;
    TenderDest EnderDest;
    TcnvindIEDest indIEDest = inContribuinte;
    QString IE, ISUF, IM, Email;
};

// Where the goods are picked up or delivered
struct TLocal {
    QString CNPJCPF, xLgr, nro, xCpl, xBairro;
    int cMun = 0;
    QString xMun, UF;
};
using TRetirada = TLocal;
using TEntrega = TLocal;

// Somebody who may obtain the XML
struct TautXMLCollectionItem {
    QString CNPJCPF;
};
using TautXMLCollection = std::vector<TautXMLCollectionItem>;
