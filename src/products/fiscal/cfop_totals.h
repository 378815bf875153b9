// Values added up by fiscal operation code, for the blocks of totals at the end of reports; also the list of
// the codes that one document has.
//
//   TmanTBCFOP totals;
//   for (...) {
//       totals.KTBVALORparaTOTALIZAR[totCONTABIL] = item.value;
//       totals.TOTALIZACAOdosVALORES(item.cfop);
//   }
//   totals.IMPRIME_TOTAISporCFOP(print);
#pragma once

#include <QString>
#include <array>
#include <vector>

#include "framework/state/options.h"

class TznPRINT;

// What the values are, by their place. The two unnamed places are free for the report and never printed.
enum CfopValue {
    totCONTABIL = 1,
    totBASE_ICMS = 3,
    totISENTO_ICMS,
    totOUTRAS_ICMS,
    totVALOR_ICMS,
    totBASE_IPI,
    totISENTO_IPI,
    totOUTRAS_IPI,
    totVALOR_IPI,
    totBASE_ICMS_ST,
    totVALOR_ICMS_ST,
    totBASE_COFINS = 14,
    totVALOR_COFINS,
    totBASE_PIS,
    totVALOR_PIS
};
using CfopValues = std::array<double, 18>;  // from 1

struct TTKTBCFOPS {
    QString CFOP_CODIGOFISouCODSERSMU;  // a CFOP, or the municipal code of a service
    int CFOP_CONTADOR_GERAL = 0;        // free for the report, as the three amounts below
    QString CFOP_MATBASFFIS;            // how the code enters the billing: "+", "-", "I", "N"
    CfopValues CFOP_KTBTOTVALOR{};
    double CFOP_IMPRETSTANT = 0, CFOP_IMPRETSTUTO = 0, CFOP_IMPRETSTIDO = 0;
};

class TmanTBCFOP {
  public:
    std::vector<TTKTBCFOPS> KTBCFOPS;
    CfopValues KTBVALORparaTOTALIZAR{};  // of the next item

    void INICIALIZA_TABELA_CFOPS() { KTBCFOPS.clear(); }

    // The row of a code, made when it is new; -1 for an empty code. The register of codes is open.
    int LOCALIZA_CFOPnaMATRIZ(const QString& code);

    // Adds the item's values to its code and clears them. Without a code they stay for the next item.
    void TOTALIZACAOdosVALORES(const QString& code);

    bool VERIFICAseTEMcfopTOTALIZADO(TmsgOPCAO option) const;
    void CLASSIFICA_TABELAdeCFOPS();  // by code

    // Prints the codes, and the totals of entries and exits when there are several.
    void IMPRIME_TOTAISporCFOP(TznPRINT& print);
};
