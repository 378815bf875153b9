// Total and net value of the note, the totals of its lines, and the taxes that its price contains.
#include "framework/state/trace.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/calculation/product_lines.h"

namespace {

using Line = TTKTBPEMSERePRO;

double totalOfNote(const TmanFATURPED& order) {
    double total = order.valueOfGoods() + order.VALIPIPED + order.VDEVIPIPED + order.campVALSERPED +
                   order.campDESPACEPED + order.campVALSTRPED - order.campVALDESCPED;
    if (order.KIS_NFdeIMPORTACAO) total += order.campVALIMPIMPP + chargedAtCustoms(order);
    return cents(total);
}

// What the customer will pay, before PIS, COFINS and CSLL, which the instalments take off.
void computeNetValue(TmanFATURPED& order, const ProductLines& lines, const OrderRates& all) {
    order.campMATBASFATP = "N";
    order.campVALLIQPED = 0;
    for (const auto& [line, rates] : lines) line.PEM_ISSEMCOBRANCA = !rates.countsAsBilling;
    if (order.campMEIOPAGPED == "90") return;  // without payment

    double net = order.campDESPACEPED - all.expensesBilledBefore + order.campVALSTRPED + order.campVALSERPED -
                 order.campDESRETPED - order.VRETIRFPED - order.VRETINSPED - order.VRETISSPED;
    bool isBilling = order.campVALSERPED != 0;  // whatever is given beside services
    if (order.campCONTEUDPED == "S") {
        isBilling = true;
        net -= order.campVALDESCPED;
    } else if (lines.empty() && all.mainCfopCountsAsBilling) {  // it completes another note
        isBilling = true;
        net += order.valueOfGoods() + order.VALIPIPED;
    } else {
        for (const auto& [line, rates] : lines) {
            if (!rates.countsAsBilling) continue;
            isBilling = true;
            net += line.PEM_VALITEPEM + line.PEM_VALIPIPEM - line.PEM_VALDESCPEM;
        }
    }
    if (!isBilling) return;  // nobody collects the freight of a gift
    order.campMATBASFATP = "+";
    // An adjustment is between the company and the state.
    order.campVALLIQPED = order.campFINANFEPED == "A" ? 0 : cents(net);
}

double totalOfLine(const TmanFATURPED& order, const Line& line) {
    double total = line.PEM_VALITEPEM + line.PEM_VALIPIPEM + line.PEM_VDEVIPIPEM +
                   line.PEM_TOTALdeACESSORIAS() - line.PEM_VALDESCPEM;
    if (!wasWithheldEarlier(order, line)) total += cents(line.PEM_VALSTRPEM);
    if (order.KIS_NFdeIMPORTACAO) total += line.PEM_VALIMPIMPM + chargedAtCustoms(order, line);
    return cents(total);
}

// The lines add up to the note without its services.
void INT_CALCULA_VALOR_TOTALdoPRODUTO(const TmanFATURPED& order, const ProductLines& lines) {
    REGISTRA("INT_CALCULA_VALOR_TOTALdoPRODUTO");
    double left = order.campVALCONTPED - order.campVALSERPED;
    for (auto& [line, rates] : lines) {
        line.PEM_VALCONTPEM = &line == &lines.back().line ? cents(left) : totalOfLine(order, line);
        left -= line.PEM_VALCONTPEM;
    }
}

// Returns the value if it bears any tax.
double computeBurden(TmanFATURPED& order, Line& line, double value, const BurdenRates& rates) {
    line.PEM_ALIQESTPEM = rates.state;
    line.PEM_ALIQFEDPEM = rates.federal;
    line.PEM_ALIQMUNPEM = rates.municipal;
    line.PEM_ALIQTOTPEM = cents(rates.state + rates.federal + rates.municipal);
    line.PEM_TRIBESTPEM = percentOf(value, rates.state);
    line.PEM_TRIBFEDPEM = percentOf(value, rates.federal);
    line.PEM_TRIBMUNPEM = percentOf(value, rates.municipal);
    line.PEM_TRIBTOTPEM = cents(line.PEM_TRIBESTPEM + line.PEM_TRIBFEDPEM + line.PEM_TRIBMUNPEM);
    if (rates.isCompanysOwn) {
        order.ORIGALIPED = "P";
        order.CHVIBPTPED.clear();
    } else if (!rates.tableKey.isEmpty()) {
        order.CHVIBPTPED = rates.tableKey;
    }
    return line.PEM_ALIQTOTPEM != 0 ? value : 0;
}

void INT_CALCULA_TOTALdaCARGA_TRIBUTARIAdoPEDIDO(TmanFATURPED& order, const ProductLines& lines,
                                                 const BurdenRates& ofServices) {
    REGISTRA("INT_CALCULA_TOTALdaCARGA_TRIBUTARIAdoPEDIDO");
    order.ORIGALIPED = "I";
    order.CHVIBPTPED.clear();
    double taxed = 0;
    for (auto& [line, rates] : lines)
        taxed += computeBurden(order, line, revenueOf({line, rates}), rates.burden);
    for (Line& line : liveLines(order.KTBPEDSERVICOS))
        taxed += computeBurden(order, line, line.PEM_VALITEPEM, ofServices);

    const auto sum = [&](double Line::*field) {
        return cents(sumOf(order.KTBPEDPRODUTOS, field) + sumOf(order.KTBPEDSERVICOS, field));
    };
    order.TRIBESTPED = sum(&Line::PEM_TRIBESTPEM);
    order.TRIBFEDPED = sum(&Line::PEM_TRIBFEDPEM);
    order.TRIBMUNPED = sum(&Line::PEM_TRIBMUNPEM);
    order.TRIBTOTPED = sum(&Line::PEM_TRIBTOTPEM);
    order.ALIQTOTPED = ratio(order.TRIBTOTPED, cents(taxed)) * 100;
}

}  // namespace

double chargedAtCustoms(const TmanFATURPED& order) {
    if (!order.KIS_NFdeIMPORTACAO) return 0;
    return order.VALPISCPED + order.VALFINCPED + order.campVALSISCOMP +
           (order.campISSOMICMTOT ? order.campVALICMPED : 0);
}

double chargedAtCustoms(const TmanFATURPED& order, const Line& line) {
    if (!order.KIS_NFdeIMPORTACAO) return 0;
    return line.PEM_VALPISCPEM + line.PEM_VALFINCPEM + line.PEM_VALSISCOMM +
           (order.campISSOMICMTOT ? line.PEM_VALICMPEM : 0);
}

void CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL(TmanFATURPED& order, const OrderRates& rates) {
    REGISTRA("CALCULA_VALOR_TOTAL_E_VALOR_LIQUIDOdaNOTA_FISCAL");
    const ProductLines lines = productLinesOf(order, rates);
    order.campVALCONTPED = totalOfNote(order);
    computeNetValue(order, lines, rates);
    INT_CALCULA_VALOR_TOTALdoPRODUTO(order, lines);
    INT_CALCULA_TOTALdaCARGA_TRIBUTARIAdoPEDIDO(order, lines, rates.services.burden);
}
