#include "orders/calculation/typed_taxes.h"

#include "orders/calculation/amounts.h"
#include "orders/calculation/order_values.h"

using Line = TTKTBPEMSERePRO;

static double priceOf(const TmanFATURPED&, const ProductLine& product) {
    return cents(product.line.PEM_VALITEPEM - product.line.PEM_VALDCOMPEM);
}
static double amountOfIpi(const TmanFATURPED& order, const ProductLine& product) {
    const double expenses = product.rates.expensesEnterIpiBase ? product.line.PEM_TOTALdeACESSORIAS() : 0;
    return cents(priceOf(order, product) + expenses);
}
static double amountOfContributions(const TmanFATURPED&, const ProductLine& product) {
    return revenueOf(product);
}
static double amountOfIcms(const TmanFATURPED& order, const ProductLine& product) {
    return icmsBase(order, product.line, product.rates, product.line.PEM_VALDCOMPEM);
}
static double amountOfSubstitution(const TmanFATURPED&, const ProductLine& product) {
    const Line& line = product.line;
    return cents(line.PEM_VALITEPEM + line.PEM_VALIPIPEM + line.PEM_TOTALdeACESSORIAS());
}
// What an earlier seller has withheld was so for each piece, whatever that costs now. The line may have
// another quantity by now: the former one is the roundest that comes to the former value.
static double pieces(const TmanFATURPED&, const ProductLine& product) {
    const double value = product.line.PEM_VALITEPEM, price = priceOfOne(product.line);
    if (const double typed = product.line.PEM_QTDITEPEM; cents(typed * price) == value) return typed;
    for (const int decimals : {0, 1, 2, 3})
        if (const double each = FLOAT_ROUND(ratio(value, price), decimals); cents(each * price) == value)
            return each;
    return FLOAT_ROUND(ratio(value, price), 4);
}

// At the rate, also where a cent more was typed, or at the simplest percentage that it may be: what was
// rounded for one piece is right for a thousand.
static double samePart(double part, double former, double now, double rate = 100) {
    if (std::abs(part - percentOf(former, rate)) < 0.015) return percentOf(now, rate);
    const double percent = 100 * ratio(part, former);
    for (const int decimals : {0, 1, 2})
        if (const double each = FLOAT_ROUND(percent, decimals); percentOf(former, each) == part)
            return percentOf(now, each);
    return cents(part * ratio(now, former));
}

// Those of an import are what customs have charged, and what completes another note is a tax of that.
TypedTaxes::TypedTaxes(const TmanFATURPED& order, const ProductLines& lines)
    : m_order(order), m_lines(lines) {
    if (order.KIS_NFdeIMPORTACAO || order.purposeNumber() == 2 || order.purposeNumber() == 3) return;
    for (const ProductLine& product : lines) {
        Line& line = m_asTyped.emplace_back(product.line);
        // The line may have another discount by now, or a price that is less the discount.
        line.PEM_VALDCOMPEM = cents(line.PEM_VALDESCPEM - line.PEM_VALZICMPEM - line.PEM_VALZIPIPEM);
    }
}

// What was typed since the line was computed is for the expenses and the IPI of today. Goods that go back have
// the taxes of their note, whatever stands beside them: often the substitution, as another expense.
TypedTaxes::Change TypedTaxes::changeOf(size_t i, AmountOf amountOf) const {
    Line asTyped = m_asTyped[i];
    if (asTyped.PEM_VALCONTPEM == 0 || m_order.purposeNumber() == 4) amountOf = priceOf;
    return {amountOf(m_order, {asTyped, m_lines[i].rates}), amountOf(m_order, m_lines[i])};
}

// A state's list has the least that each piece is worth, and counts again once the price is no longer higher.
// Who has typed no more than the price with its IPI means the price.
double TypedTaxes::followList(size_t i, double formerPrice) const {
    Line& line = m_lines[i].line;
    const double base = line.PEM_INCICMPEM;
    double& listed = line.PEM_INCICMANT;
    if (base != formerPrice) listed = base > formerPrice + m_asTyped[i].PEM_VALIPIPEM + 0.015 ? base : 0;
    const auto [former, now] = changeOf(i, pieces);
    return listed = samePart(listed, former, now);
}

void TypedTaxes::follow(const Tax& tax) const {
    for (size_t i = 0; i < m_asTyped.size(); ++i) {
        Line& line = m_lines[i].line;
        if (!(line.*tax.isTyped)) continue;
        const auto [former, now] = changeOf(i, tax.amountOf);
        if (former <= 0 || former == now) continue;
        double& base = line.*tax.base;
        // Whoever had more in mind than there was, a freight or the right price, has typed that only now.
        if (base > former && base == now) continue;
        const double formerBase = base, listed = tax.amountOf == amountOfIcms ? followList(i, former) : 0;
        base = listed != 0 ? std::max(now, listed) : samePart(base, former, now);
        line.*tax.value = samePart(line.*tax.value, formerBase, base, line.*tax.rate);
        line.*tax.isTyped = base != 0;
    }
}

void TypedTaxes::followIpi() const {
    follow({&Line::PEM_ISIPIINFORMADO, &Line::PEM_INCIPIPEM, &Line::PEM_ALIQIPIPEM, &Line::PEM_VALIPIPEM,
            amountOfIpi});
}

void TypedTaxes::followIcmsAndContributions() const {
    follow({&Line::PEM_ISPISINFORMADO, &Line::PEM_INCPISCPEM, &Line::PEM_ALIPISCPEM, &Line::PEM_VALPISCPEM,
            amountOfContributions});
    follow({&Line::PEM_ISFININFORMADO, &Line::PEM_INCFINCPEM, &Line::PEM_ALIFINCPEM, &Line::PEM_VALFINCPEM,
            amountOfContributions});
    follow({&Line::PEM_ISICMSINFORMADO, &Line::PEM_INCICMPEM, &Line::PEM_ALIQICMPEM_AliquotaPropria,
            &Line::PEM_VALICMPEM, amountOfIcms});
}

// The seller's own ICMS is taken off it. A discount lowers that, but not the price of the next sale.
void TypedTaxes::followSubstitution() const {
    for (size_t i = 0; i < m_asTyped.size(); ++i) {
        Line& line = m_lines[i].line;
        if (!line.PEM_ISSTRINFORMADO) continue;
        const bool isOnlyTold = wasWithheldEarlier(m_order, line);
        const auto [formerPrice, price] = changeOf(i, isOnlyTold ? pieces : amountOfSubstitution);
        const auto [formerSale, sale] = changeOf(i, isOnlyTold ? pieces : amountOfIcms);
        if (formerPrice <= 0 || formerSale <= 0 || (formerPrice == price && formerSale == sale)) continue;
        double &base = line.PEM_INCSTRPEM, &value = line.PEM_VALSTRPEM, &own = line.PEM_VDEDSTRPEM;
        const double formerBase = std::exchange(base, samePart(base, formerPrice, price));
        const double formerIcms = m_asTyped[i].PEM_VALCONTPEM != 0
                                      ? m_asTyped[i].PEM_VALICMPEM
                                      : samePart(line.PEM_VALICMPEM, sale, formerSale);
        const double whole =
            samePart(cents(value + own + formerIcms), formerBase, base, line.PEM_STRPERPEM_IVAdoST);
        own = samePart(own, formerSale, sale);
        value = std::max(0.0, cents(whole - own - line.PEM_VALICMPEM));
        line.PEM_ISSTRINFORMADO = base != 0;
    }
}
