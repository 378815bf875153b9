// Billing and payment of an electronic invoice.
#pragma once

#include <QDate>
#include <QString>
#include <vector>

#include "nfe_model/enumerations.h"

struct TFat {
    QString nFat;
    double vOrig = 0, vDesc = 0, vLiq = 0;
};

// An instalment
struct TDupCollectionItem {
    QString nDup;
    QDate dVenc;
    double vDup = 0;
};
using TDupCollection = std::vector<TDupCollectionItem>;

struct TCobr {
    TFat Fat;
    TDupCollection Dup;
};

// A payment; the last three are of its card
struct TpagCollectionItem {
    TcnvFormaPagamento tPag = fpDinheiro;
    double vPag = 0;
    QString CNPJ;
    TcnvBandeiraCartao tBand = bcVisa;
    QString cAut;
};
using TpagCollection = std::vector<TpagCollectionItem>;
