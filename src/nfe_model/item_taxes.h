// Taxes of an item of an electronic invoice.
#pragma once

#include <QString>

#include "nfe_model/enumerations.h"

// The ICMS, whatever group of the XML it came in: cstPart10, cstPart90 and cstRep41 tell the groups apart
// that share a code with others.
struct TICMS {
    // Origin and situation as the note has them, "060" or "0102": the lists may not know a code yet.
    QString origCSTouCSOSN;
    TcnvOrigemMercadoria orig = oeNacional;
    TcnvCSTIcms CST = cst00;
    TcnvCSOSNIcms CSOSN = csosnVazio;
    TcnvDeterminacaoBaseIcms modBC = dbiMargemValorAgregado;
    double pRedBC = 0, vBC = 0, pICMS = 0, vICMS = 0;
    TcnvDeterminacaoBaseIcmsST modBCST = dbisPrecoTabelado;
    double pMVAST = 0, pRedBCST = 0, vBCST = 0, pICMSST = 0, vICMSST = 0;
    QString UFST;
    double pBCOp = 0, vBCSTRet = 0, vICMSSTRet = 0;
    TcnvMotivoDesoneracaoICMS motDesICMS = mdiTaxi;
    double pCredSN = 0, vCredICMSSN = 0, vBCSTDest = 0, vICMSSTDest = 0;
    double vICMSDeson = 0, vICMSOp = 0, pDif = 0, vICMSDif = 0;
};

struct TIPI {
    QString clEnq, CNPJProd, cSelo;
    qint64 qSelo = 0;
    QString cEnq;
    TcnvCstIpi CST = ipi00;
    double vBC = 0, qUnid = 0, vUnid = 0, pIPI = 0, vIPI = 0;
};

struct TII {
    double vBc = 0, vDespAdu = 0, vII = 0, vIOF = 0;
};

struct TPIS {
    TcnvCstPis CST = pis01;
    double vBC = 0, pPIS = 0, vPIS = 0, qBCProd = 0, vAliqProd = 0;
};

struct TPISST {
    double vBc = 0, pPis = 0, qBCProd = 0, vAliqProd = 0, vPIS = 0;
};

struct TCOFINS {
    TcnvCstCofins CST = cof01;
    double vBC = 0, pCOFINS = 0, vCOFINS = 0, vBCProd = 0, vAliqProd = 0, qBCProd = 0;
};

struct TCOFINSST {
    double vBC = 0, pCOFINS = 0, qBCProd = 0, vAliqProd = 0, vCOFINS = 0;
};

struct TISSQN {
    double vBC = 0, vAliq = 0, vISSQN = 0;
    int cMunFG = 0;
    QString cListServ;
    TcnvISSQNcSitTrib cSitTrib = ISSQNcSitTribVazio;
    double vDeducao = 0, vOutro = 0, vDescIncond = 0, vDescCond = 0;
    TcnvindISSRet indISSRet = iirSim;
    double vISSRet = 0;
    TcnvindISS indISS = iiExigivel;
    QString cServico;
    int cMun = 0, cPais = 0;
    QString nProcesso;
    TcnvindIncentivo indIncentivo = iiSim;
};

struct TImposto {
    double vTotTrib = 0;
    TICMS ICMS;
    TIPI IPI;
    TII II;
    TPIS PIS;
    TPISST PISST;
    TCOFINS COFINS;
    TCOFINSST COFINSST;
    TISSQN ISSQN;
};
