// Values and taxes of the product lines.
#include <map>

#include "framework/state/trace.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"
#include "orders/calculation/product_lines.h"
#include "orders/calculation/rest_of_shares.h"
#include "orders/calculation/typed_taxes.h"
#include "products/fiscal/simples_situations.h"

namespace {

using Line = TTKTBPEMSERePRO;

void valueLine(Line& line, const ProductRates& rates, bool totalWasTyped) {
    line.PEM_PRECOVENPED = rates.listPrice;
    line.PEM_DESMAXPED = rates.maximumDiscount;
    const double units = unitsOfPrice(line.PEM_UNIVALPEM);
    line.PEM_CUSUNIPEM = totalWasTyped ? FLOAT_ROUND(ratio(line.PEM_CUSDIGPEM * units, line.PEM_QTDITEPEM), 6)
                                       : line.PEM_CUSDIGPEM;
    line.PEM_VALITEPEM = typedValueOf(line, totalWasTyped);
    // The price of many that come back may lack the decimals for what was paid.
    const double paid = totalWasTyped ? 0 : rates.paid;
    if (paid != 0 && line.PEM_CUSUNIPEM == FLOAT_ROUND(ratio(paid * units, line.PEM_QTDITEPEM), 6))
        line.PEM_VALITEPEM = cents(paid);
}

// The ICMS that the buyer from a company in the Simples Nacional may take as a credit. The freight of all goods
// that allow one counts with the first of them.
void computeSimplesCredit(TmanFATURPED& order, const ProductLines& lines, double rate) {
    const auto allowsCredit = [&](const ProductRates& rates) {
        return order.campREGITRIPED == "1" && rates.allowsSimplesCredit;
    };
    double freight = 0;
    for (const auto& [line, rates] : lines)
        if (allowsCredit(rates)) freight = cents(freight + line.PEM_VALFRETPEM);
    order.campALISIMCPED = 0;
    for (auto& [line, rates] : lines) {
        line.PEM_VALCREICMM = 0;
        if (!allowsCredit(rates)) continue;
        order.campALISIMCPED = rate;
        line.PEM_VALCREICMM =
            (line.PEM_VALITEPEM - line.PEM_VALDCOMPEM + std::exchange(freight, 0)) * rate / 100;
    }
    order.campVALCREICMP = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALCREICMM);
    // The difference of a price has no line.
    if (order.campREGITRIPED != "1" || order.campFINANFEPED != "U") return;
    order.campALISIMCPED = rate;
    order.campVALCREICMP = percentOf(order.campVALMATPED + order.campVALFREPED, rate);
}

// The customer pays them for what he buys: on his own material that goes back beside the work, or on what he is
// lent, they would bear no tax. What was billed in advance is taxed with them when it is delivered.
ProductLines linesThatBearExpenses(const ProductLines& lines) {
    const auto isBilled = [](const ProductLine& product) {
        return product.rates.countsAsBilling || product.rates.wasBilledBefore;
    };
    if (std::ranges::none_of(lines, isBilled)) return lines;
    ProductLines bearing;
    for (const ProductLine& product : lines)
        if (isBilled(product) || product.rates.icmsTaxation == "Tributado") bearing.push_back(product);
    return bearing;
}

// In proportion to their values; what comes back has the shares of its sale, whose discounts are off the
// prices by now. The last line takes what rounding has left.
void apportion(double expense, double Line::*share, const ProductLines& lines) {
    const bool comeBack =
        std::ranges::any_of(lines, [](const auto& sold) { return sold.rates.expenses != 0; });
    const auto weightOf = [comeBack](const ProductLine& product) {
        const auto& [line, rates] = product;
        return comeBack ? rates.expenses * line.PEM_QTDITEPEM : line.PEM_VALITEPEM;
    };
    double whole = 0;
    for (const ProductLine& product : lines) whole += weightOf(product);
    std::vector<double*> shares;
    for (const ProductLine& product : lines) {
        double& part = product.line.*share;
        part = cents(ratio(expense, FLOAT_ROUND(whole, 6)) * weightOf(product));
        shares.push_back(&part);
    }
    giveRestToLast(shares, expense);
}

void INT_CALCULA_RATEIOdasACESSORIAS(const TmanFATURPED& order, const ProductLines& lines) {
    REGISTRA("INT_CALCULA_RATEIOdasACESSORIAS");
    for (auto& [line, rates] : lines) line.PEM_VALFRETPEM = line.PEM_VALOUTRPEM = line.PEM_VALSEGUPEM = 0;
    const ProductLines bearing = linesThatBearExpenses(lines);
    apportion(order.campVALFREPED, &Line::PEM_VALFRETPEM, bearing);
    apportion(order.campVALOUTPED, &Line::PEM_VALOUTRPEM, bearing);
    apportion(order.campVALSEGPED, &Line::PEM_VALSEGUPEM, bearing);
}

void computeIpi(const TmanFATURPED& order, Line& line, const ProductRates& rates) {
    line.PEM_ALIQIPIPEM = line.PEM_INCIPIPEM = line.PEM_VALIPIPEM = 0;
    line.PEM_PREDIPIPEM = std::max(rates.ipiReduction, 0.0);
    if (!rates.isCfopKnown) return;
    // The Simples Nacional covers the IPI of what is sold, and not that of imports and of earlier sales.
    const bool owesIpi = order.campREGITRIPED != "1" || order.KIS_NFdeIMPORTACAO || rates.hadIpi;
    // One that is stated as returned counts by itself.
    if (rates.ipiTaxation == "Tributado" && owesIpi && line.PEM_VDEVIPIPEM == 0)
        line.PEM_ALIQIPIPEM = rates.ipiRate;

    double base = cents(line.PEM_VALITEPEM - line.PEM_VALDCOMPEM);
    if (rates.expensesEnterIpiBase && line.PEM_ALIQIPIPEM != 0) base += line.PEM_TOTALdeACESSORIAS();
    if (order.KIS_NFdeIMPORTACAO) base += line.PEM_VALIMPIMPM;
    base = reducedBy(base, rates.ipiReduction);

    if (line.PEM_ALIQIPIPEM == 0) {
        (rates.ipiTaxation == "Isento" ? line.PEM_ISEIPIPEM : line.PEM_OUTIPIPEM) = base;
        return;
    }
    line.PEM_INCIPIPEM = base;
    line.PEM_VALIPIPEM = percentOf(base, line.PEM_ALIQIPIPEM);
}

void INT_CALCULA_IPIdoPEDIDO(TmanFATURPED& order, const ProductLines& lines) {
    REGISTRA("INT_CALCULA_IPIdoPEDIDO");
    order.ISEIPIPED = order.OUTIPIPED = order.VDEVIPIPED = 0;
    if (order.campFINANFEPED == "P") return;  // it complements the IPI, which was typed
    for (auto& [line, rates] : lines) {
        line.PEM_ISEIPIPEM = line.PEM_OUTIPIPEM = 0;
        if (!line.PEM_ISIPIINFORMADO) computeIpi(order, line, rates);
    }
    order.INCIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_INCIPIPEM);
    order.ISEIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_ISEIPIPEM);
    order.OUTIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_OUTIPIPEM);
    order.VALIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALIPIPEM);
    order.VDEVIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VDEVIPIPEM);
}

// PIS and COFINS are computed alike, each in its own fields.
struct Contribution {
    const char* routine;
    bool Line::*isTyped;
    QString Line::*kind;
    double Line::*rate, Line::*base, Line::*value;
    double StoredOrder::*onImport, StoredOrder::*totalBase, StoredOrder::*totalValue;
};
constexpr Contribution kPis = {
    "INT_CALCULA_PISdoPEDIDO",    &Line::PEM_ISPISINFORMADO, &Line::PEM_TIPPISCPEM,
    &Line::PEM_ALIPISCPEM,        &Line::PEM_INCPISCPEM,     &Line::PEM_VALPISCPEM,
    &StoredOrder::campVALPISIMPP, &StoredOrder::INCPISCPED,  &StoredOrder::VALPISCPED};
constexpr Contribution kCofins = {
    "INT_CALCULA_COFINSdoPEDIDO", &Line::PEM_ISFININFORMADO, &Line::PEM_TIPFINCPEM,
    &Line::PEM_ALIFINCPEM,        &Line::PEM_INCFINCPEM,     &Line::PEM_VALFINCPEM,
    &StoredOrder::campVALFINIMPP, &StoredOrder::INCFINCPED,  &StoredOrder::VALFINCPED};

void computeContribution(const Contribution& tax, TmanFATURPED& order, const ProductLines& lines) {
    REGISTRA(tax.routine);
    // What was paid at customs is known for the whole note, and perhaps for some of its goods.
    double paid = order.*tax.onImport, valueOfOthers = 0;
    for (const auto& [line, rates] : lines) {
        if (line.*tax.isTyped)
            paid -= line.*tax.value;
        else
            valueOfOthers += line.PEM_VALITEPEM;
    }
    paid = std::max(0.0, cents(paid));
    std::vector<double*> sharesOfPaid;
    for (auto& [line, rates] : lines) {
        double &base = line.*tax.base, &value = line.*tax.value;
        if (line.*tax.isTyped) continue;
        if (order.KIS_NFdeIMPORTACAO) {
            base = line.PEM_VALITEPEM;
            value = cents(ratio(base, cents(valueOfOthers)) * paid);
            sharesOfPaid.push_back(&value);
        } else if (line.*tax.kind == "P") {
            base = revenueOf({line, rates});
            value = percentOf(base, line.*tax.rate);
        } else if (line.*tax.kind == "V") {
            base = line.PEM_QTDITEPEM;
            value = cents(base * line.*tax.rate);
        } else {
            base = value = 0;
        }
    }
    giveRestToLast(sharesOfPaid, paid);
    order.*tax.totalBase = sumOf(order.KTBPEDPRODUTOS, tax.base);
    order.*tax.totalValue = sumOf(order.KTBPEDPRODUTOS, tax.value);
}

// Customers in a free trade zone get the taxes that they are exempt from as a discount: the ICMS that would
// be due on what they pay, unless the note charges it, as it does for imported goods, or an earlier seller
// has paid it; and an IPI that the note charges. The Simples Nacional has no such relief to pass on, nor have
// goods that are lent, come back or are to be exported, nor books, which are immune and would bear none
// anywhere.
void computeDiscounts(TmanFATURPED& order, const ProductLines& lines, const OrderRates& all) {
    const bool isInSimples = order.campREGITRIPED == "1";
    order.campPERZIPIPED = order.campPERZICMPED = 0;
    for (auto& [line, rates] : lines) {
        const bool savesIcms = rates.hadIcmsRelief ||
                               (all.isFreeZoneForIcms && !isInSimples && rates.icmsTaxation != "Tributado" &&
                                !QStringList{"50", "60"}.contains(line.PEM_CSTICM_TAB_B()) &&
                                !rates.bearsNoIcmsAnywhere && rates.ipiTaxation != "Imune");
        const double base = icmsBase(order, line, rates, line.PEM_VALDCOMPEM);
        line.PEM_VALZICMPEM = savesIcms ? percentOf(base, rates.freeZoneIcmsRate) : 0;
        line.PEM_VALZIPIPEM = all.isFreeZoneForIpi ? line.PEM_VALIPIPEM : 0;
        if (line.PEM_VALZICMPEM != 0) order.campPERZICMPED = rates.freeZoneIcmsRate;
        if (line.PEM_VALZIPIPEM != 0) order.campPERZIPIPED = line.PEM_ALIQIPIPEM;
        line.PEM_VALDESCPEM = cents(line.PEM_VALDCOMPEM + line.PEM_VALZICMPEM + line.PEM_VALZIPIPEM);
    }
    order.campVALZIPIPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALZIPIPEM);
    order.campVALZICMPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALZICMPEM);
    order.campVALDESCPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALDESCPEM);
}

void computeIcms(const TmanFATURPED& order, Line& line, const ProductRates& rates) {
    line.PEM_INCICMPEM = line.PEM_VALICMPEM = 0;
    if (!rates.isCfopKnown) return;
    // Before the base, which on an import includes the tax: only one that is due.
    double& rate = line.PEM_ALIQICMPEM_AliquotaPropria;
    // A line that was free of it until now has none of its own, and takes the register's.
    const bool isFree = rates.icmsTaxation == "Isento" || rates.icmsTaxation == "Outras";
    rate = isFree ? 0 : line.PEM_ALIQICMPEM_PropriaOriginal;
    const double whole = icmsBase(order, line, rates, 0),
                 charged = icmsBase(order, line, rates, line.PEM_VALDCOMPEM);
    const double base = rates.icmsReduction != 0 ? reducedBy(charged, rates.icmsReduction) : charged;
    // The books show what reduction and discount have taken off as "other".
    line.PEM_OUTICMPEM = cents(whole - base);

    if (rates.icmsTaxation == "Isento") {
        line.PEM_ISEICMPEM = cents(base);
    } else if (rate == 0) {
        line.PEM_OUTICMPEM = cents(whole);
    } else {
        line.PEM_INCICMPEM = cents(base);
        line.PEM_VALICMPEM = percentOf(base, rate);
    }
}

void INT_CALCULA_ICMSdoPEDIDO(TmanFATURPED& order, const ProductLines& lines) {
    REGISTRA("INT_CALCULA_ICMSdoPEDIDO");
    order.campISEICMPED = order.campOUTICMPED = 0;
    if (order.campFINANFEPED == "A") order.campINCICMPED = 0;  // an adjustment is a mere value
    if (order.campFINANFEPED == "S" || order.campFINANFEPED == "A") return;  // the ICMS was typed
    // For all lines alike, or the next save would add the IPI to the base of those before.
    const auto takesItsOwnIcms = [](const ProductLine& product) {
        return !product.line.PEM_ISICMSINFORMADO && product.rates.isCfopKnown &&
               product.rates.icmsEntersItsOwnBase;
    };
    if (order.KIS_NFdeIMPORTACAO && std::ranges::any_of(lines, takesItsOwnIcms)) order.campDESTMERPED = "S";
    for (auto& [line, rates] : lines) {
        line.PEM_ISEICMPEM = line.PEM_OUTICMPEM = 0;
        // Of a substitution, too, beside an own ICMS that was typed.
        line.PEM_PREDICMPEM = std::max(rates.icmsReduction, 0.0);
        const double own = line.PEM_ALIQICMPEM_AliquotaPropria;
        line.PEM_ALIQICMPEM_PropriaOriginal = own != 0 ? own : rates.icmsRate;
        if (!line.PEM_ISICMSINFORMADO) computeIcms(order, line, rates);
    }
    order.campINCICMPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_INCICMPEM);
    order.campISEICMPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_ISEICMPEM);
    order.campOUTICMPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_OUTICMPEM);
    order.campVALICMPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALICMPEM);
}

// What was typed for an import stays in its lines when the order becomes another one, and counts no more.
void sumImportValues(TmanFATURPED& order) {
    const auto sum = [&order](double Line::*field) {
        return order.KIS_NFdeIMPORTACAO ? sumOf(order.KTBPEDPRODUTOS, field) : 0;
    };
    order.campVALBASIMPP = sum(&Line::PEM_VALBASIMPM);
    order.campVALIMPIMPP = sum(&Line::PEM_VALIMPIMPM);
    order.campVALSISCOMP = sum(&Line::PEM_VALSISCOMM);
    order.campVALIOFIMPP = sum(&Line::PEM_VALIOFIMPM);
}

}  // namespace

double revenueOf(const ProductLine& product) {
    const Line& line = product.line;
    const double price = cents(line.PEM_VALITEPEM - line.PEM_VALDCOMPEM);
    return line.PEM_VALZICMPEM == 0 ? price : reducedBy(price, product.rates.freeZoneIcmsRate);
}

double icmsBase(const TmanFATURPED& order, const Line& line, const ProductRates& rates, double discount) {
    const bool includesItself = order.KIS_NFdeIMPORTACAO && rates.icmsEntersItsOwnBase;
    double base = line.PEM_VALITEPEM - discount + line.PEM_TOTALdeACESSORIAS();
    if (order.campDESTMERPED == "S" && !rates.wasForResale) base += line.PEM_VALIPIPEM + rates.returnedIpi;
    if (order.KIS_NFdeIMPORTACAO)
        base += line.PEM_VALPISCPEM + line.PEM_VALFINCPEM + line.PEM_VALSISCOMM + line.PEM_VALIMPIMPM;
    if (!includesItself) return cents(base);
    const double effectiveRate = reducedBy(line.PEM_ALIQICMPEM_AliquotaPropria, line.PEM_PREDICMPEM);
    return ratio(base, (100 - effectiveRate) / 100);
}

ProductLines productLinesOf(TmanFATURPED& order, const OrderRates& rates) {
    Q_ASSERT(rates.products.size() == order.KTBPEDPRODUTOS.size());
    std::multimap<QString, qsizetype> places;
    for (qsizetype i = 0; i < order.KTBPEDPRODUTOS.size(); ++i)
        if (order.KTBPEDPRODUTOS[i].isLive()) places.emplace(order.KTBPEDPRODUTOS[i].PEM_CODMATPEM, i);
    ProductLines lines;
    for (const auto& [code, i] : places) lines.push_back({order.KTBPEDPRODUTOS[i], rates.products[i]});
    return lines;
}

void KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS(TmanFATURPED& order, const OrderRates& rates) {
    REGISTRA("KMENS_CALCULA_VALORES_E_IMPOSTOSdosPRODUTOS");
    const ProductLines lines = productLinesOf(order, rates);
    const TypedTaxes typed(order, lines);
    for (const ProductLine& product : lines) valueLine(product.line, product.rates, order.KISINFVALTOT);
    // A note that complements a value or a quantity has no lines, and keeps what was typed here.
    if (order.campFINANFEPED != "U" && order.campFINANFEPED != "Q")
        order.campVALMATPED = sumOf(order.KTBPEDPRODUTOS, &Line::PEM_VALITEPEM);
    order.campDESPACEPED = cents(order.expenses());
    sumImportValues(order);

    INT_CALCULA_RATEIOdasACESSORIAS(order, lines);
    computeSimplesCredit(order, lines, rates.simplesCredit);
    typed.followIpi();
    INT_CALCULA_IPIdoPEDIDO(order, lines);
    computeDiscounts(order, lines, rates);
    typed.followIcmsAndContributions();
    computeContribution(kPis, order, lines);
    computeContribution(kCofins, order, lines);
    INT_CALCULA_ICMSdoPEDIDO(order, lines);
    INT_CALCULA_INTERESTADUALdoPEDIDO(order, lines, rates.customerIsNoTaxpayer);
    typed.followSubstitution();
    INT_CALCULA_SUBSTITUICAO_TRIBUTARIA(order, lines, rates.customerIsNoTaxpayer);
}

void renewSimplesCredit(TmanFATURPED& order, double rate) {
    OrderRates rates;
    for (const Line& line : std::as_const(order.KTBPEDPRODUTOS))
        rates.products << ProductRates{.allowsSimplesCredit =
                                           VERIFICAseCSOSN_PERMITE_CREDITO(line.PEM_CSOSNPEM)};
    computeSimplesCredit(order, productLinesOf(order, rates), rate);
}

// What the products cost after the discounts that were typed as amounts, for which the limit holds, too.
static TKTBPEMSERePRO atNetPrices(TKTBPEMSERePRO products) {
    for (Line& line : products) {
        const double units = unitsOfPrice(line.PEM_UNIVALPEM);
        line.PEM_CUSUNIPEM -= FLOAT_ROUND(ratio(line.PEM_VALDCOMPEM * units, line.PEM_QTDITEPEM), 6);
    }
    return products;
}

QString discountCodeOf(const TmanFATURPED& order) {
    if (order.KISPRECO_COMBINADO) return order.campCODDESPED;
    const auto codeOf = [](const TKTBPEMSERePRO& products) {
        return discountCodeOf(products, &Line::PEM_PRECOVENPED, &Line::PEM_DESMAXPED);
    };
    TKTBPEMSERePRO changed = atNetPrices(order.KTBPEDPRODUTOS);
    const QString code = codeOf(changed);
    const auto& saved = order.asLoaded;
    const bool isApproved = saved && saved->campCODDESPED == "A",
               isForAnother = saved && saved->campCODCLIPED != order.campCODCLIPED;
    if (!saved || saved->campCODDESPED == "F" || (isForAnother && isApproved) ||
        saved->campMATBASFATP != order.campMATBASFATP || (code == "S" && !isApproved))
        return code;
    // What was approved for a quote is for nothing else.
    if (isApproved && saved->campNUMCOTPED != 0 && saved->campNUMCOTPED != order.campNUMCOTPED) return code;
    // Prices may have risen since: what was agreed on or approved counts as it did then.
    const TKTBPEMSERePRO agreed = atNetPrices(saved->KTBPEDPRODUTOS);
    const QString formerCustomer = isForAnother ? saved->campCODCLIPED : QString();
    changed.removeIf([&](const Line& line) { return agreedLine(agreed, line, formerCustomer); });
    const QString ofChanged = codeOf(changed);
    if (isApproved) return ofChanged == "F" ? "F" : "A";
    return ofChanged != "S" ? ofChanged : saved->campCODDESPED == "D" ? "D" : "S";
}

QString discountCodeOf(const TKTBPEMSERePRO& products, double Line::*listPrice, double Line::*limit) {
    QString code = "S";
    for (const Line& line : liveLines(products)) {
        const double price = line.PEM_CUSUNIPEM;
        if (line.*listPrice == 0 || price >= line.*listPrice) continue;
        // The limit is a percentage of the price asked, not of the list price.
        const double least = FLOAT_ROUND(line.*listPrice - price * line.*limit / 100, 8);
        if (line.*limit != 0 && price < least) return "F";
        code = "D";
    }
    return code;
}
