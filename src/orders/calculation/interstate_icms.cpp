// ICMS that goes to other states. The lines keep these values unrounded until they are stored.
#include "framework/state/trace.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/calculation/product_lines.h"
#include "products/fiscal/cfop_destination.h"

namespace {

using Line = TTKTBPEMSERePRO;

bool isInterstate(const QString& cfop) {
    return destinationOfCfop(cfop) == "2";
}

// The difference moved from the state of origin to that of the destination over four years.
double destinationShare(int year) {
    return year == 2016 ? 40 : year == 2017 ? 60 : year == 2018 ? 80 : 100;
}

void computeDifference(Line& line, int year, double base) {
    line.PEM_PICMPRVPEM = destinationShare(year);
    // A destination whose own rate is the lower one gets nothing, and gives nothing back.
    const double rate = line.PEM_AICMUFDPEM_AliquotaInterna - line.PEM_ALIQICMPEM_PropriaOriginal;
    const double difference = std::max(rate, 0.0) / 100 * base;
    line.PEM_VICMUFDPEM = line.PEM_PICMPRVPEM / 100 * difference;
    line.PEM_VICMUFRPEM = difference - line.PEM_VICMUFDPEM;
    line.PEM_VICMFCPPEM = line.PEM_PICMFCPPEM / 100 * base;
    if (line.PEM_VICMFCPPEM != 0)
        line.PEM_BICMUFDPEM = base;
    else
        line.PEM_PICMFCPPEM = 0;
}

void computeSubstitution(const TmanFATURPED& order, Line& line, const ProductRates& rates,
                         bool customerIsNoTaxpayer) {
    const double own = line.PEM_ALIQICMPEM_PropriaOriginal,
                 ofDestination = line.PEM_AICMUFDPEM_AliquotaInterna;
    const double internal = FLOAT_ROUND(ofDestination + line.PEM_PICMFCPPEM, 4);
    // Each import is marked as for a consumer, for the sake of its ICMS.
    const bool isForUse = order.campDESTMERPED == "S" && !order.KIS_NFdeIMPORTACAO;
    const bool hasMargin = rates.margin != 0 && !isForUse, isPercent = hasMargin && rates.marginKind == "P";
    // Goods for the customer's own use, or without a margin, are not sold on: what is withheld is the difference
    // between the states' rates, and nothing within one state, whatever its rate for the product. For who is no
    // taxpayer the seller pays that difference himself.
    const bool owesDifference = isInterstate(order.campCODFISPED1) && !(isForUse && customerIsNoTaxpayer);
    const double difference = owesDifference ? std::max(0.0, FLOAT_ROUND(ofDestination - own, 4)) : 0;
    const double rate = !hasMargin ? difference : internal != 0 ? internal : own;

    // Between states with an agreement the margin makes up for a lower interstate rate, except where the Simples
    // Nacional sells.
    double margin = rates.margin;
    const bool isAdjusted =
        order.campREGITRIPED != "1" && !order.INSSUBTPED.isEmpty() && own < internal && internal < 100;
    if (isPercent && isAdjusted && isInterstate(order.campCODFISPED1))
        margin = 100 * ((1 + margin / 100) * (1 - own / 100) / (1 - internal / 100) - 1);

    double base = line.PEM_VALITEPEM + line.PEM_VALIPIPEM + line.PEM_TOTALdeACESSORIAS();
    if (!hasMargin)
        base -= line.PEM_VALDCOMPEM;
    else if (isPercent)
        base = cents((1 + margin / 100) * base);
    else  // what consumers pay in the end, IPI and freight included
        base = cents(rates.margin * line.PEM_QTDITEPEM);
    if (line.PEM_PREDICMPEM != 0) base = reducedBy(base, line.PEM_PREDICMPEM);

    double value = base * rate / 100;
    if (hasMargin) {
        // The Simples Nacional shows no own ICMS, but deducts what it would be for what the customer pays.
        const double charged = line.PEM_VALITEPEM + line.PEM_TOTALdeACESSORIAS() - line.PEM_VALDCOMPEM;
        if (order.campREGITRIPED == "1") line.PEM_VDEDSTRPEM = charged * own / 100;
        value -= line.PEM_VDEDSTRPEM + line.PEM_VALICMPEM;
    }
    line.PEM_TIPSTRCPEM = hasMargin ? rates.marginKind : "P";
    line.PEM_STRPERPEM_IVAdoST = hasMargin ? margin : rate;
    if (cents(value) <= 0) return;
    line.PEM_INCSTRPEM = base;
    line.PEM_VALSTRPEM = FLOAT_ROUND(value, 8);  // without the noise of the subtractions
}

void giveBackSubstitution(Line& line, const ProductRates& rates) {
    line.PEM_TIPSTRCPEM = rates.marginKind;
    line.PEM_STRPERPEM_IVAdoST = rates.margin;
    line.PEM_INCSTRPEM = cents(rates.withheldBase * line.PEM_QTDITEPEM);
    line.PEM_VALSTRPEM = cents(rates.withheld * line.PEM_QTDITEPEM);
}

}  // namespace

bool owesIcmsToDestination(const TmanFATURPED& order, bool customerIsNoTaxpayer, double ownRate) {
    const bool isInterstateRate = ownRate == 0 || ownRate == 4 || ownRate == 7 || ownRate == 12;
    return order.campDESTMERPED == "S" && customerIsNoTaxpayer && isInterstate(order.campCODFISPED1) &&
           isInterstateRate;
}

bool wasWithheldEarlier(const StoredOrder& order, const Line& line) {
    return wasWithheldEarlier(order.campREGITRIPED, line.PEM_CSTICMPEM, line.PEM_CSOSNPEM);
}

bool wasWithheldEarlier(const QString& regime, const QString& icmsSituation,
                        const QString& simplesSituation) {
    return regime == "1" ? simplesSituation == "500" : icmsSituation.mid(1, 2) == "60";
}

void INT_CALCULA_INTERESTADUALdoPEDIDO(TmanFATURPED& order, const ProductLines& lines,
                                       bool customerIsNoTaxpayer) {
    REGISTRA("INT_CALCULA_INTERESTADUALdoPEDIDO");
    order.campVICMFCPPED = order.campVICMUFDPED = order.campVICMUFRPED = 0;
    if (order.campFINANFEPED == "S" || order.campFINANFEPED == "A") return;
    const bool isInSimples = order.campREGITRIPED == "1";
    for (auto& [line, rates] : lines) {
        const bool wasDue = line.PEM_VICMUFDPEM != 0;
        line.PEM_PICMPRVPEM = line.PEM_VICMUFDPEM = line.PEM_VICMUFRPEM = 0;
        line.PEM_BICMUFDPEM = line.PEM_VICMFCPPEM = 0;
        // Who owes the destination nothing needs no rate of it, also where his note charges ICMS, and neither
        // do goods that bear none. But the note has to tell whose the difference is.
        const bool sharesNothing = isInSimples || rates.sharedNoIcms || line.PEM_INCICMPEM == 0;
        if ((line.PEM_AICMUFDPEM_AliquotaInterna == 0 && !sharesNothing) ||
            !owesIcmsToDestination(order, customerIsNoTaxpayer, line.PEM_ALIQICMPEM_PropriaOriginal)) {
            line.PEM_PICMFCPPEM = 0;  // or a substitution would include it
            continue;
        }
        // A line that has owed nothing before has lost it.
        if (!wasDue && line.PEM_PICMFCPPEM == 0) line.PEM_PICMFCPPEM = rates.fcpRate;
        computeDifference(line, order.campDATAPED.year(), sharesNothing ? 0 : line.PEM_INCICMPEM);
    }
    order.campVICMFCPPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VICMFCPPEM);
    order.campVICMUFDPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VICMUFDPEM);
    order.campVICMUFRPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VICMUFRPEM);
}

void INT_CALCULA_SUBSTITUICAO_TRIBUTARIA(TmanFATURPED& order, const ProductLines& lines,
                                         bool customerIsNoTaxpayer) {
    REGISTRA("INT_CALCULA_SUBSTITUICAO_TRIBUTARIA");
    if (order.campFINANFEPED == "T") return;  // it complements the substitution, which was typed
    for (auto& [line, rates] : lines) {
        line.PEM_TIPSTRCPEM = line.PEM_ISSTRINFORMADO ? "P" : "N";
        if (line.PEM_ISSTRINFORMADO) continue;
        line.PEM_INCSTRPEM = line.PEM_STRPERPEM_IVAdoST = line.PEM_VALSTRPEM = line.PEM_VDEDSTRPEM = 0;
        if (!rates.hasSubstitution) continue;
        if (rates.withheld == 0)
            computeSubstitution(order, line, rates, customerIsNoTaxpayer);
        else
            giveBackSubstitution(line, rates);
    }
    TKTBPEMSERePRO charged;
    for (const auto& [line, rates] : lines)
        if (!wasWithheldEarlier(order, line)) charged << line;
    order.campINCSTRPED = sumOf(charged, &Line::PEM_INCSTRPEM);
    order.campVALSTRPED = sumOf(charged, &Line::PEM_VALSTRPEM);
}
