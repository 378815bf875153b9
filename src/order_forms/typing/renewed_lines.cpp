#include "order_forms/typing/renewed_lines.h"

#include "framework/codes/currency_quotation.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "orders/saving/stock_check.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;

// With whose price the products were typed. What was copied from its note has that already, and keeps it.
std::optional<ReferencedNote> namedNote(const Order& order) {
    return order.purposeNumber() == 4 ? returnedNote(order) : std::nullopt;
}

struct Correction {
    // What was typed stays. What was quoted stays agreed, whoever pays, as long as the order is for that
    // quote, also when that has other prices by now. And what is usual is so for everybody, but for a product
    // that only the next quote has.
    bool renews(const Line& line, const Line& proposed, ProposedOfProduct value) const {
        const QChar by = line.PEM_INFORMADOS[int(value)];
        const bool keeps =
            value == ProposedOfProduct::Price ? keepsPriceOf(line) : keepsTermsOf(line) && !hasOtherQuote;
        const QChar proposer = proposed.PEM_INFORMADOS[int(value)];
        const bool followsQuote = (leavesQuote && by == kOfQuote) || (hasOtherQuote && proposer == kOfQuote &&
                                                                      by != kOfTable && !isQuoted(typed));
        if (by == kTyped || (keeps && !followsQuote)) return false;
        if (isOfItsQuote(line, value)) return value != ProposedOfProduct::Price && proposer == kOfQuote;
        return proposer != kUsual || by == kOfCustomer || by == kOfQuote ||
               (by == kOfTable && isPricedForCustomer(typed.campCODCLIPED));  // less his discount
    }
    // That may have the product no more: what orders have taken is left out before its rest is billed.
    bool isOfItsQuote(const Line& line, ProposedOfProduct value) const {
        return line.PEM_INFORMADOS[int(value)] == kOfQuote && order.campNUMCOTPED != 0 && !hasOtherQuote;
    }
    // With the one for whom it was stored, a product has what it was stored with.
    bool keepsTermsOf(const Line& line) const {
        return !isForAnother && line.PEM_FLAGALT != fmINCLUSAO && order.asLoaded &&
               order.asLoaded->campCODCLIPED == order.campCODCLIPED;
    }
    // Unless a quote or a returned note that was named since has brought another one.
    bool keepsPriceOf(const Line& line) const {
        return keepsTermsOf(line) &&
               std::ranges::any_of(order.asLoaded->KTBPEDPRODUTOS, [&](const Line& stored) {
                   return stored.PEM_CODMATPEM == line.PEM_CODMATPEM &&
                          stored.PEM_CUSUNIPEM == line.PEM_CUSDIGPEM;
               });
    }

    const Order &order, &typed;
    const std::optional<TypedCfop>& typedMain;
    const std::optional<ReferencedNote> note = namedNote(order), former = namedNote(typed);
    const bool isForAnother = order.campCODCLIPED != typed.campCODCLIPED,
               hasOtherQuote = order.campNUMCOTPED != typed.campNUMCOTPED,
               leavesQuote = hasOtherQuote && recordOfQuote(typed.campNUMCOTPED),
               mayHaveOtherBill = hasOtherQuote || order.campCODFISPED1 != typed.campCODFISPED1;
    // What was lent or given away beside a sale isn't taken for sold when that comes back.
    const bool isSaleBack = takesSaleBack(order.campCODFISPED1) && !isDeliveredLater(typed.campCODFISPED1);
    const ChangedMain change =
        changedMain(order.campCODCLIPED, order.campCODFISPED1, typedMain, typed.campCODCLIPED,
                    isSaleBack ? billedCfop(typed) : typed.campCODFISPED1, order.KTBPEDPRODUTOS);
};

double asShown(double price) {
    return FLOAT_ROUND(price, 4);
}

// A copied sale has the price of that, and its discount: the whole one, or what the clerk has left of it for
// the part that comes back. Its return has the price less the discount.
bool hasTermsOfSale(const Line& line, const Line& sale) {
    return sale.PEM_VALDCOMPEM != 0 && line.PEM_VALDCOMPEM != 0 &&
           asShown(line.PEM_CUSDIGPEM) ==
               asShown(priceFor(line.PEM_UNIVALPEM, sale.PEM_CUSUNIPEM, sale.PEM_UNIVALPEM));
}

// As the product was sold, or as the copy of its consignment or bill was stored.
Line lineBefore(const Correction& correction, const QString& product) {
    const auto& stored = correction.order.asLoaded;
    if (correction.note) return lineOf(correction.note, product);
    if (!stored || !followsAnotherNote(correction.order.campCODFISPED1) ||
        followsAnotherNote(stored->campCODFISPED1))
        return {};
    const Line* line = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(stored->KTBPEDPRODUTOS, product);
    return line ? *line : Line();
}

// Where totals are typed: that of all goods before, also when only a part of them is left, or of this part.
bool hasTotalOf(const Line& before, const Line& line) {
    Line part = before;
    part.PEM_QTDITEPEM = line.PEM_QTDITEPEM;
    part.PEM_CUSDIGPEM = before.PEM_CUSUNIPEM;
    return before.PEM_QTDITEPEM != 0 &&
           (line.PEM_CUSDIGPEM == before.PEM_VALITEPEM || line.PEM_CUSDIGPEM == typedValueOf(part, false));
}

void restateAsPrice(Line& line, const Line& before) {
    if (hasTotalOf(before, line))
        line.PEM_CUSDIGPEM = priceFor(line.PEM_UNIVALPEM, before.PEM_CUSUNIPEM, before.PEM_UNIVALPEM);
    else
        restateTypedValue(line, false);
}

// Goods that are bought, moved, lost or put into kits have costs. Sellers and branches may have own prices.
auto kindOfPrice(const Order& order) {
    const bool hasCosts = hasPricesOfPurchase(order);
    return std::tuple(hasCosts, hasCosts && (order.campTIPONFPED == "E" || order.KOPERAFISAUX == "T"),
                      IDENTIFICAseCFOPdeKIT(order.campCODFISPED1));
}

// Of an order of an earlier version, or from a file, nobody has noted it.
bool hasTypedPrice(const Line& line, const Correction& correction) {
    const QChar by = line.PEM_INFORMADOS[int(ProposedOfProduct::Price)];
    if (by != kUnknown) return by == kTyped;
    const SalePrice proposed = proposedPriceOfItem(correction.typed, correction.former, line.PEM_CODPREPEM);
    return asShown(line.PEM_CUSDIGPEM) !=
           asShown(priceFor(line.PEM_UNIVALPEM, proposed.value, ABREFLAG(flg04UNIVALMAT)));
}

void renewPrice(Line& line, const Line& proposed, const Correction& correction) {
    const Order& order = correction.order;
    const Line sale = lineOf(correction.note, line.PEM_CODMATPEM);
    const bool isSale = !hasPricesOfAnotherNote(order), isCopied = hasTermsOfSale(line, sale);
    // Goods of a stored entry that were never delivered keep the price of their sale, and those that weren't
    // returned but sold by whoever has them that with which they were left there.
    const bool hasOtherNote = sale != lineOf(correction.former, line.PEM_CODMATPEM) &&
                              (isSale ? !followsAnotherNote(order.campCODFISPED1)
                                      : correction.note || !correction.keepsPriceOf(line));
    QChar& by = proposerOf(line, ProposedOfProduct::Price);
    // A discount that was given for the delivery itself stays in place of its bill's price, as does one that was
    // chosen from a table.
    const bool hasOtherBill = correction.mayHaveOtherBill && line.PEM_VALDCOMPEM == 0 && by != kOfTable &&
                              priceOfBills(order) != priceOfBills(correction.typed);
    // Nobody could tell any more once the quote proposes another one.
    if (correction.hasOtherQuote && by == kUnknown && hasTypedPrice(line, correction)) by = kTyped;
    // Who has given a discount before the quote was named has said what the product costs.
    const bool isReduced =
        correction.hasOtherQuote && !correction.isForAnother && by != kOfQuote && line.PEM_VALDCOMPEM != 0;
    const bool isOther =
        isCopied || ((hasOtherNote || hasOtherBill || kindOfPrice(order) != kindOfPrice(correction.typed) ||
                      (!isReduced && correction.renews(line, proposed, ProposedOfProduct::Price))) &&
                     !hasTypedPrice(line, correction));
    if (!isOther && !correction.isForAnother) return;

    // A customer's own price holds for him whatever was typed for another: he can't have one typed. But what
    // was typed in place of a quoted one is for that quote.
    const QChar proposer = proposed.PEM_INFORMADOS[int(ProposedOfProduct::Price)];
    const bool isForSameQuote = proposer == kOfQuote && !correction.hasOtherQuote;
    const SalePrice usual = proposedPriceOfItem(order, correction.note, {});
    const bool isFixed = isSale && correction.isForAnother && usual.vtISPRECOdoCLIENTE && usual.value != 0 &&
                         !isForSameQuote && !correction.isOfItsQuote(line, ProposedOfProduct::Price);
    if (!isOther && !isFixed) return;
    // What was typed is there again for the next one who has none of his own.
    if (isFixed && by != kOfCustomer)
        line.PEM_CUSDIGANT = hasTypedPrice(line, correction) ? line.PEM_CUSDIGPEM : 0;
    if (!isFixed && correction.isForAnother && by == kOfCustomer && line.PEM_CUSDIGANT != 0) {
        line.PEM_CUSDIGPEM = std::exchange(line.PEM_CUSDIGANT, 0);
        by = kTyped;
        return;
    }
    // Who copies a quoted order for another customer sells by the same table, such as that of whole boxes.
    const bool isOfQuotedTable = by == kOfQuote && proposer != kOfQuote && correction.isForAnother &&
                                 !line.PEM_CODPREPEM.isEmpty(),
               isOfTable =
                   by == kOfTable || isOfQuotedTable || (by == kOfCustomer && !line.PEM_CODPREPEM.isEmpty());
    by = isOfTable && !isFixed ? kOfTable : proposer;
    // What was quoted from a table may have no price but there, and isn't sold at its cost then. One that
    // nobody knows for the new customer is 0, and has to be typed before the order is saved. A table stays
    // noted beside a customer's own price, for the next one.
    double price = usual.value;
    if ((isOfTable && !isFixed) || (by != kOfQuote && IDENTIFICA_PRECOdeVENDA({}, {}).value == 0))
        price = proposedPriceOfItem(order, correction.note, line.PEM_CODPREPEM).value;
    else if (!isOfTable)
        line.PEM_CODPREPEM = usual.ofTable;
    const bool isFree =
        price != 0 && line.PEM_VALDCOMPEM != 0 && line.PEM_VALDCOMPEM == typedValueOf(line, false);
    line.PEM_CUSDIGPEM = priceFor(line.PEM_UNIVALPEM, price, ABREFLAG(flg04UNIVALMAT));
    if (isCopied)
        line.PEM_VALDCOMPEM = 0;  // the price is less the discount
    else if (isFree)
        line.PEM_VALDCOMPEM = typedValueOf(line, false);
}

// A product has the main CFOP, unless its quote has another one for it or the clerk has typed one. That only
// goes to the same destination as the main one.
void renewCfop(Line& line, const Line& proposed, const Correction& correction) {
    QChar& by = proposerOf(line, ProposedOfProduct::Cfop);
    const QChar proposer = proposed.PEM_INFORMADOS[int(ProposedOfProduct::Cfop)];
    const QString &main = correction.order.campCODFISPED1, &former = correction.typed.campCODFISPED1;
    const QString typed = line.PEM_CODFISPEM, had = correction.typed.cfopOf(line);
    // A main one that nobody has typed may be that of the products.
    const bool isForAnother = correction.isForAnother,
               isTypedMain = correction.typedMain && correction.typedMain->main == main,
               isOther = isForAnother || (main != former && (isTypedMain || had != main)),
               hasOtherQuote = correction.hasOtherQuote, isNoteNew = correction.note && !correction.former,
               isOnlyQuoted = hasOtherQuote && !isForAnother && !correction.typedMain;
    // What the next quote doesn't have is still imported, or bought with substitution, as it was before.
    // Without a next one, the main CFOP of the former one goes with it.
    const bool isBesideQuote = hasOtherQuote && proposer != kOfQuote && had != main && isUsualSale(had) &&
                               isUsualSale(main) && (by == kOfQuote || (by == kUsual && isOnlyQuoted)),
               stays = isBesideQuote && correction.order.campNUMCOTPED != 0 && had.left(1) == main.left(1);
    // The former quote and the customer's own CFOP tell what is withheld, the usual one doesn't.
    const bool isTold =
        by == kOfQuote || originOf(correction.typed.campORIGENSPED, Brought::Cfop) == Origin::Register;
    if (stays) line.PEM_CFODIGPEM.own = line.PEM_CODFISPEM = had;
    if (isBesideQuote && isTold && !line.PEM_CFODIGPEM.own.isEmpty()) by = kTyped;
    if (((isForAnother || hasOtherQuote) && correction.renews(line, proposed, ProposedOfProduct::Cfop)) ||
        ((isOther || isNoteNew) && by == kOfQuote && proposer == kOfQuote)) {
        line.PEM_CODFISPEM = proposed.PEM_CODFISPEM;
        line.PEM_CFODIGPEM = proposed.PEM_CFODIGPEM;
        by = proposer;
    } else if (isOther && !(stays && isTold && isOnlyQuoted)) {
        followMainCfop(line, correction.change);
    }
    // It may have been typed before its note was named, or for another one.
    const QString ofNote = cfopOfReturn(main, correction.note),
                  ofFormerNote = cfopOfReturn(former, correction.former);
    // What was typed for a copied sale is no return, and is there again when the copy is a sale.
    if (by == kTyped && (line.PEM_CFODIGPEM.own < "5") != (main < "5")) {
        if (!ofNote.isEmpty()) line.PEM_CODFISPEM = ofNote;
        return;
    }
    if (!correction.note || ofNote == ofFormerNote ||
        (ofFormerNote.isEmpty() ? by == kTyped : typed != ofFormerNote))
        return;
    line.PEM_CODFISPEM = ofNote;
    line.PEM_CFODIGPEM = {};
    by = ofNote.isEmpty() ? kUsual : kTyped;
}

void renewCfopAndTexts(Line& line, const Line& proposed, const Correction& correction) {
    const Order& order = correction.order;
    const QString former = correction.typed.cfopOf(line),
                  formerDeposit = depositFor(correction.typed, line, correction.former);
    const bool neverMoved = stockRuleOf(correction.typed, line, correction.former) == "N";
    renewCfop(line, proposed, correction);
    const auto renew = [&](ProposedOfProduct value, auto... fields) {
        if (!correction.renews(line, proposed, value)) return;
        ((line.*fields = proposed.*fields), ...);
        proposerOf(line, value) = proposed.PEM_INFORMADOS[int(value)];
    };
    renew(ProposedOfProduct::Description, &Line::PEM_TBDESCRMATSER);
    // While the order itself names one, each product has to say which item it is there, or in another one.
    if (order.campNUMPCOPED.isEmpty() || !proposed.PEM_NUMPCOPEM.isEmpty())
        renew(ProposedOfProduct::PurchaseOrder, &Line::PEM_NUMPCOPEM, &Line::PEM_ITEMPCOPEM);
    const QString& cfop = order.cfopOf(line);
    if (line.PEM_CODTDEPEM == formerDeposit || (cfop != former && liesElsewhereNow(order, line)))
        line.PEM_CODTDEPEM = depositFor(order, line, correction.note);
    if (cfop == former || !LIVROFIS.seek({cfop})) return;
    takeTaxSituations(order, line);
    // That no stock was to be moved was not told, but the former code's rule.
    const QString rule = stockRuleOf(order, line, correction.note);
    if (neverMoved || rule != "I") line.PEM_ISMOVESTPEM = rule != "N";
}

// A delivery whose quote is gone, or a copy that is for none, has its number in the products alone. Several
// are their own.
QString quotedPurchaseOrder(const Order& order) {
    if (recordOfQuote(order.campNUMCOTPED)) return purchaseOrderOfQuote(order.campNUMCOTPED);
    TKTBPEMSERePRO quoted = order.KTBPEDPRODUTOS;
    quoted.removeIf([](const Line& line) { return !isBy(kOfQuote, line, ProposedOfProduct::PurchaseOrder); });
    return purchaseOrdersOf({}, quoted);
}

void renewProducts(Order& order, const Order& typed, const std::optional<TypedCfop>& typedMain) {
    const Correction correction{order, typed, typedMain};
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    if (correction.isForAnother &&
        (stateOfCustomer(order.campCODCLIPED) != stateOfCustomer(typed.campCODCLIPED) ||
         order.campDESTMERPED != typed.campDESTMERPED))
        forgetTypedIcms(order);
    if (correction.isForAnother ||
        isPurchaseElsewhere(order.campCODFISPED1) != isPurchaseElsewhere(typed.campCODFISPED1))
        for (Line& line : order.KTBPEDPRODUTOS) takeIcmsRates(order, line);
    if (const QString& number = order.campNUMPCOPED, &former = typed.campNUMPCOPED; number != former)
        followPurchaseOrder(order.KTBPEDPRODUTOS, number,
                            former.isEmpty() ? quotedPurchaseOrder(order) : former);
    const bool isTotal = order.KISINFVALTOT, wasTotal = typed.KISINFVALTOT,
               isFirstNumber = typed.campNUMPCOPED.isEmpty() && !order.campNUMPCOPED.isEmpty();
    for (Line& line : order.KTBPEDPRODUTOS) {
        const bool isKnown = line.isLive() && ESTOQMAT.seek({line.PEM_CODMATPEM});
        const Line proposed = isKnown ? proposedProduct(order, correction.note) : Line();
        // The quote's number may have been another one when the order was stored.
        if (isFirstNumber && !proposed.PEM_NUMPCOPEM.isEmpty() &&
            line.PEM_INFORMADOS[int(ProposedOfProduct::PurchaseOrder)] == kOfQuote) {
            line.PEM_NUMPCOPEM = proposed.PEM_NUMPCOPEM;
            line.PEM_ITEMPCOPEM = proposed.PEM_ITEMPCOPEM;
        }
        const Line before = wasTotal ? lineBefore(correction, line.PEM_CODMATPEM) : Line();
        Line priced = line;
        if (wasTotal) restateAsPrice(priced, before);
        // A total stays to the cent, unless it is another customer's now, and nobody has typed it.
        const QChar by = proposerOf(priced, ProposedOfProduct::Price);
        const bool isOfOther = correction.isForAnother && by != kTyped && by != kUnknown,
                   isOfPart = hasTotalOf(before, line) && line.PEM_QTDITEPEM != before.PEM_QTDITEPEM;
        if (!wasTotal || !isTotal || isOfOther || isOfPart ||
            hasTermsOfSale(priced, lineOf(correction.note, line.PEM_CODMATPEM))) {
            line = priced;
            if (isKnown) renewPrice(line, proposed, correction);
            if (isTotal) restateTypedValue(line, true);
        }
        if (isKnown) renewCfopAndTexts(line, proposed, correction);
    }
}

}  // namespace

void renewLines(TmanFATURPED& order, const TmanFATURPED& typed, const std::optional<TypedCfop>& typedMain) {
    order.KTBPEDPRODUTOS = typed.KTBPEDPRODUTOS;
    order.KTBPEDSERVICOS = typed.KTBPEDSERVICOS;
    noteTypedCfops(order.KTBPEDPRODUTOS,
                   typedFor(typed.campCODCLIPED, typed.campCODFISPED1, typed.campORIGENSPED));
    renewProducts(order, typed, typedMain);
    followCustomersState(order, typed);
    renewWithholdings(order.KTBPEDSERVICOS, typed, order);
}
