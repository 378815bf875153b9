#include "products/fiscal/cfop_totals.h"

#include <algorithm>

#include "framework/codes/code_tables.h"
#include "framework/reports/text_report.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "products/fiscal/cfop.h"

int TmanTBCFOP::LOCALIZA_CFOPnaMATRIZ(const QString& code) {
    if (TznOBRVCL::ISSTREMPTY(code)) return -1;
    const auto found = std::ranges::find(KTBCFOPS, code, &TTKTBCFOPS::CFOP_CODIGOFISouCODSERSMU);
    if (found != KTBCFOPS.end()) return int(found - KTBCFOPS.begin());
    KTBCFOPS.push_back(
        {.CFOP_CODIGOFISouCODSERSMU = code, .CFOP_MATBASFFIS = RECUPERA_BASEdeFATURAMENTOdoPRODUTO(code)});
    return int(KTBCFOPS.size()) - 1;
}

static void add(CfopValues& totals, const CfopValues& values) {
    std::ranges::transform(totals, values, totals.begin(), std::plus());
}

void TmanTBCFOP::TOTALIZACAOdosVALORES(const QString& code) {
    const int row = LOCALIZA_CFOPnaMATRIZ(code);
    if (row < 0) return;
    add(KTBCFOPS[row].CFOP_KTBTOTVALOR, KTBVALORparaTOTALIZAR);
    KTBVALORparaTOTALIZAR = {};
}

bool TmanTBCFOP::VERIFICAseTEMcfopTOTALIZADO(TmsgOPCAO option) const {
    return !KTBCFOPS.empty() ||
           MENS_DBSEEK("NENHUM CFOP FOI SELECIONADO PARA A SOLICITAÇÃO EFETUADA.", option);
}

void TmanTBCFOP::CLASSIFICA_TABELAdeCFOPS() {
    std::ranges::stable_sort(KTBCFOPS, {}, &TTKTBCFOPS::CFOP_CODIGOFISouCODSERSMU);
}

// Printing

namespace {

constexpr const char* kBase = "@E 999,999,999.99";
constexpr const char* kTax = "@E 9,999,999.99";

// The lines of a code or of a total, from the accounting value on. Taxes without any value have none.
void printValues(TznPRINT& print, const CfopValues& all) {
    // Sums of binary fractions are not always 0 where their cents are.
    const auto cents = [&](int value) { return FLOAT_ROUND(all[value], 2); };
    struct Tax {
        const char* name;
        int base, tax, exempt = 0, other = 0;
    };
    print.COLUNA(1, cents(totCONTABIL), kBase);
    print.COLAUX = print.COLATU + 2;
    for (const Tax& tax :
         {Tax{"I.C.M.S.  ", totBASE_ICMS, totVALOR_ICMS, totISENTO_ICMS, totOUTRAS_ICMS},
          Tax{"IPI       ", totBASE_IPI, totVALOR_IPI, totISENTO_IPI, totOUTRAS_IPI},
          Tax{"ICMS S.T. ", totBASE_ICMS_ST, totVALOR_ICMS_ST}, Tax{"PIS Operac", totBASE_PIS, totVALOR_PIS},
          Tax{"COFINS Ope", totBASE_COFINS, totVALOR_COFINS}}) {
        const bool isFirst = tax.base == totBASE_ICMS;
        const bool isZero = cents(tax.base) == 0 && cents(tax.tax) == 0 &&
                            (!tax.exempt || (cents(tax.exempt) == 0 && cents(tax.other) == 0));
        if (!isFirst && isZero) continue;
        if (!isFirst) print.INCLINHAcomCABEC(1);
        print.CHARSAY(print.COLAUX, tax.name)
            .COLUNA(1, cents(tax.base), kBase)
            .COLUNA(1, cents(tax.tax), kTax);
        if (tax.exempt) print.COLUNA(1, cents(tax.exempt), kBase).COLUNA(1, cents(tax.other), kBase);
    }
}

void printTotal(TznPRINT& print, const char* label, const CfopValues& total) {
    if (std::ranges::all_of(total, [](double value) { return FLOAT_ROUND(value, 2) == 0; })) return;
    print.LINHA(2).COLUNA(7, label);
    printValues(print, total);
}

}  // namespace

void TmanTBCFOP::IMPRIME_TOTAISporCFOP(TznPRINT& print) {
    REGISTRA("IMPRIME_TOTAISporCFOP");
    if (KTBCFOPS.empty()) return;
    CLASSIFICA_TABELAdeCFOPS();
    print.TEXTO_CENTRALIZADO_SUBLINHADO(2, "Totais obtidos por C.F.O.P.");
    print.LINHA(2).COLUNA(
        0,
        "CFOP            Faturamento?  V. Contábil               Base cálculo   V. Imposto         Isento         Outras");
    print.LINHA(1).COLUNA(
        0,
        "----            ------------  -----------               ------------   ----------         ------         ------");
    CfopValues entries{}, exits{};
    for (const TTKTBCFOPS& row : KTBCFOPS) {
        const QString base = TznADM::ADM_TRMATBASFxxx.textOf(row.CFOP_MATBASFFIS);
        print.LINHA(2).COLUNA(0, row.CFOP_CODIGOFISouCODSERSMU, 15).COLUNA(1, base, 10);
        printValues(print, row.CFOP_KTBTOTVALOR);
        const QString direction =
            TznADM::ADM_TRCODFISxxx(trcodfisCODFIStoENTRADAouSAIDA, row.CFOP_CODIGOFISouCODSERSMU);
        add(direction == "E" ? entries : exits, row.CFOP_KTBTOTVALOR);
    }
    if (KTBCFOPS.size() == 1) return;
    printTotal(print, "Total das Entradas:", entries);
    printTotal(print, "  Total das Saidas:", exits);
}
