#include "order_forms/typing/renewed_lines.h"

#include "framework/codes/currency_quotation.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/waiting_orders.h"
#include "products/catalogue/products.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;

// Whether it delivers a quote, or did when its lines were typed.
bool isForQuote(const Order& order, const Order& typed) {
    return order.campNUMCOTPED != 0 || typed.campNUMCOTPED != 0;
}

// What was quoted stays agreed when the order for it is billed to someone else.
bool staysAgreed(const Order& order, const Order& typed) {
    return order.campNUMCOTPED == typed.campNUMCOTPED && order.campCODCLIPED != typed.campCODCLIPED &&
           quoteOfCustomer(typed);
}

double asShown(double price) {
    return FLOAT_ROUND(price, 4);
}

// A copied sale has the price and the whole discount of that. Nobody has typed them for its return.
bool hasTermsOfSale(const Line& line, const Line& sale) {
    return sale.PEM_VALDCOMPEM != 0 && line.PEM_VALDCOMPEM == sale.PEM_VALDCOMPEM &&
           asShown(line.PEM_CUSDIGPEM) ==
               asShown(priceFor(line.PEM_UNIVALPEM, sale.PEM_CUSUNIPEM, sale.PEM_UNIVALPEM));
}

// What was proposed becomes what is proposed now, and what was typed stays. But a customer's own price is not for others,
// also when his discount is off another list price by now, and holds for him whatever was typed for another: he can't have
// one typed, unless his discount is off no price. A stored order keeps its prices until it is for another customer or
// returns another note, or becomes a sale, or is none any more.
void renewPrices(Order& order, const Order& typed) {
    const auto note = returnedNote(order), former = returnedNote(typed);
    const bool isSale = !hasPricesOfAnotherNote(order);
    const bool isForAnother = order.campCODCLIPED != typed.campCODCLIPED;
    const bool hadOthers =
        order.asLoaded ? (former && isSale) || hasPricesOfPurchase(order) != hasPricesOfPurchase(typed)
                       : former || hasPricesOfPurchase(order) || hasPricesOfPurchase(typed) ||
                             (isSale && order.campNUMCOTPED != typed.campNUMCOTPED);
    if (!isForAnother && !note && !hadOthers) return;
    const bool isQuoted = isForQuote(order, typed), staysQuoted = staysAgreed(order, typed);
    for (Line& line : liveLines(order.KTBPEDPRODUTOS)) {
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
        const bool hasOwn = isPricedForCustomer(order.campCODCLIPED),
                   hadOwn = isPricedForCustomer(typed.campCODCLIPED);
        const bool isSameForBoth = !hasOwn && (isQuoted ? staysQuoted : !hadOwn);
        if (isSameForBoth && !note && !hadOthers) continue;
        const SalePrice usual = proposedPriceOfItem(order, note, {});
        // A table that came with the quoted price goes with it, and nobody could have chosen one for who has
        // a price of his own.
        const bool wasChosen = line.PEM_CODPREPEM != proposedPriceOfItem(typed, former, {}).ofTable;
        const QString chosen = wasChosen ? line.PEM_CODPREPEM : QString(),
                      kept = isSale && isForAnother && hasOwn && usual.value != 0 ? QString() : chosen;
        const auto inItsUnit = [&line](const SalePrice& price) {
            return priceFor(line.PEM_UNIVALPEM, price.value, ABREFLAG(flg04UNIVALMAT));
        };
        // One that nobody knows for the new customer is 0, and has to be typed before the order is saved.
        const double proposed = inItsUnit(proposedPriceOfItem(typed, former, chosen)),
                     renewed = inItsUnit(proposedPriceOfItem(order, note, kept));
        line.PEM_CODPREPEM = kept.isEmpty() ? usual.ofTable : kept;
        const bool isFixed =
            isSale && isForAnother && (hasOwn ? renewed != 0 : hadOwn && !isQuoted && proposed != 0);
        const bool isCopied = hasTermsOfSale(line, lineOf(note, line.PEM_CODMATPEM));
        if (isCopied) line.PEM_VALDCOMPEM = 0;  // the returned price is less the discount
        if (isFixed || isCopied || asShown(line.PEM_CUSDIGPEM) == asShown(proposed))
            line.PEM_CUSDIGPEM = renewed;
    }
}

// Of the current product: nobody has typed another one than his quote's or the order's.
bool hasProposedCfop(const Line& line, const Order& typed) {
    const QString proposed = proposedCfop(typed), &own = line.PEM_CODFISPEM;
    return own == proposed || (proposed.isEmpty() && own == typed.campCODFISPED1);
}

// A stored line keeps its own where nothing else was quoted: whose ICMS was paid before is so for everybody.
void renewCfop(Line& line, const Order& order) {
    if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) return;
    const QString proposed = proposedCfop(order);
    if (order.asLoaded && proposed.isEmpty()) return;
    if (order.cfopOf(line) == (proposed.isEmpty() ? order.campCODFISPED1 : proposed)) return;
    const bool neverMoved = stockRuleOf(order, line) == "N";
    line.PEM_CODFISPEM = proposed;
    const QString rule = stockRuleOf(order, line);
    takeTaxSituations(line);
    if (neverMoved || rule != "I") line.PEM_ISMOVESTPEM = rule != "N";
}

// Of the current product: what its quote says of it.
void renewTexts(Line& line, const Order& order, const Order& typed) {
    if (line.PEM_TBDESCRMATSER == proposedDescription(typed))
        line.PEM_TBDESCRMATSER = proposedDescription(order);
    if (std::pair(line.PEM_NUMPCOPEM, line.PEM_ITEMPCOPEM) == proposedPurchaseOrder(typed))
        std::tie(line.PEM_NUMPCOPEM, line.PEM_ITEMPCOPEM) = proposedPurchaseOrder(order);
}

void renewProducts(Order& order, const Order& typed) {
    const bool isTotal = order.KISINFVALTOT, wasTotal = typed.KISINFVALTOT;
    const bool isForAnother = order.campCODCLIPED != typed.campCODCLIPED;
    const bool hasOtherTerms =
        (isForAnother || !order.asLoaded) && isForQuote(order, typed) && !staysAgreed(order, typed);
    QList<Line*> withProposedCfop;
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    if (!wasTotal) renewPrices(order, typed);
    for (Line& line : order.KTBPEDPRODUTOS) {
        if (isForAnother) takeIcmsRates(order, line.PEM_CLASFISPEM, line);
        if (hasOtherTerms && line.isLive() && ESTOQMAT.seek({line.PEM_CODMATPEM})) {
            if (hasProposedCfop(line, typed)) withProposedCfop << &line;
            renewTexts(line, order, typed);
        }
        if (isTotal != wasTotal) restateTypedValue(line, isTotal);
    }
    followHeader(order, typed, Followers::AllLines);
    for (Line* line : std::as_const(withProposedCfop)) renewCfop(*line, order);
}

}  // namespace

void renewLines(TmanFATURPED& order, const TmanFATURPED& typed) {
    order.KTBPEDPRODUTOS = typed.KTBPEDPRODUTOS;
    order.KTBPEDSERVICOS = typed.KTBPEDSERVICOS;
    renewProducts(order, typed);
    followCustomersState(order, typed);
    renewWithholdings(order.KTBPEDSERVICOS, typed, order);
}
