// Totals of an electronic invoice.
#pragma once

#include <QDate>

#include "nfe_model/enumerations.h"

struct TICMSTot {
    double vBC = 0, vICMS = 0, vICMSDeson = 0, vBCST = 0, vST = 0, vProd = 0, vFrete = 0, vSeg = 0, vDesc = 0;
    double vII = 0, vIPI = 0, vPIS = 0, vCOFINS = 0, vOutro = 0, vNF = 0, vTotTrib = 0;
};

struct TISSQNtot {
    double vServ = 0, vBC = 0, vISS = 0, vPIS = 0, vCOFINS = 0;
    QDate dCompet;
    double vDeducao = 0, vOutro = 0, vDescIncond = 0, vDescCond = 0, vISSRet = 0;
    TcnvRegTribISSQN cRegTrib = RTISSMicroempresaMunicipal;
};

// Taxes that the recipient retains
struct TretTrib {
    double vRetPIS = 0, vRetCOFINS = 0, vRetCSLL = 0, vBCIRRF = 0, vIRRF = 0, vBCRetPrev = 0, vRetPrev = 0;
};

struct TTotal {
    TICMSTot ICMSTot;
    TISSQNtot ISSQNtot;
    TretTrib retTrib;
};
