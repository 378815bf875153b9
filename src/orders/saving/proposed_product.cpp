#include "orders/saving/proposed_product.h"

#include "billing_tables/default_cfops.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/quoted_terms.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/stock_check.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_parts.h"
#include "products/stock/deposits.h"
#include "products/stock/movements.h"

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;
static const Table& product = DMESTOQUE.TBESTOQmat;

bool hasPricesOfAnotherNote(const Order& order) {
    return order.campTIPONFPED == "E" || IDENTIFICAseCFOPdeDEVOLUCAO(order.campCODFISPED1);
}

// Or back from there.
static bool movesToBranch(const Order& order) {
    return order.KOPERAFISAUX == "T" ||
           (order.campTIPONFPED == "E" && operationOf(order.campCODFISPED1) == reverseOf(kTransfer));
}

bool hasPricesOfPurchase(const Order& order) {
    return order.KOPERAFISAUX == (order.campTIPONFPED == "E" ? "C" : "D") || movesToBranch(order) ||
           IDENTIFICAseCFOPdePERDA(order.campCODFISPED1) || IDENTIFICAseCFOPdeKIT(order.campCODFISPED1);
}

SalePrice proposedPriceOfItem(const Order& order, const std::optional<ReferencedNote>& returned,
                              const QString& priceTable) {
    const QString priceUnit = ABREFLAG(flg04UNIVALMAT);
    const Line line = lineOf(returned, product.text("CODIGOMAT"));
    // The relief of a free trade zone is taken off anew.
    if (line.PEM_QTDITEPEM != 0) return {priceFor(priceUnit, priceLessDiscount(line), line.PEM_UNIVALPEM)};
    // Collectors and branches may have prices of their own. A supplier's discount is for what he buys as a
    // customer.
    const bool hasOwn = movesToBranch(order)
                            ? isPricedForCustomer(order.campCODCLIPED)
                            : order.campTIPONFPED == "E" && hasFixedPriceFor(order.campCODCLIPED);
    // A kit costs what the stock loses for it, which is less than was paid: that had an ICMS to recover. Of a
    // new one only the clerk knows it.
    if (hasPricesOfPurchase(order) && !hasOwn && !isBoughtAsQuoted(order)) {
        const bool isKit = IDENTIFICAseCFOPdeKIT(order.campCODFISPED1);
        const double units = unitsOfPrice(priceUnit),
                     cost = isKit ? product.number("CUSMEDENT") * units : lastEntryValue(units);
        if (cost != 0 || (isKit && order.campTIPONFPED == "E")) return {FLOAT_ROUND(cost, 6)};
    }
    return priceTable.isEmpty() ? proposedPrice(order)
                                : IDENTIFICA_PRECOdeVENDA(priceTable, order.campCODCLIPED);
}

Line proposedProduct(const Order& order, const std::optional<ReferencedNote>& returned) {
    Line line;
    line.PEM_TIPODOCPEM = "M";
    line.PEM_CODMATPEM = product.text("CODIGOMAT");
    // What was sold beyond the border comes back from there, whatever it was quoted under at home.
    if (!takesSaleBack(order.campCODFISPED1) ||
        lineOf(returned, line.PEM_CODMATPEM).PEM_CODFISPEM.isEmpty()) {
        line.PEM_CODFISPEM = proposedCfop(order);
        line.PEM_CFODIGPEM = quotedCfop(order);
    }
    line.PEM_TBDESCRMATSER = proposedDescription(order);
    std::tie(line.PEM_NUMPCOPEM, line.PEM_ITEMPCOPEM) = proposedPurchaseOrder(order);
    line.PEM_INFORMADOS = proposersOfProduct(order);
    return line;
}

// A sale, also one to a free trade zone, to a member, for export or of a used machine, which have codes of
// their own, as has what was billed before, or leaves by order of the buyer.
static bool isSale(const QString& operation) {
    return QStringList{kSale,         kSaleToZones,      kSaleForExport, kSaleToMembers,
                       kSaleOfAssets, kSaleBilledBefore, kSaleByOrder}
        .contains(operation);
}
static bool takesBack(const QString& cfop) {
    return isSale(reverseOf(operationOf(cfop)));
}

QString cfopOfReturn(const QString& main, const std::optional<ReferencedNote>& returned) {
    if (!returned || !takesBack(main)) return {};
    const Line line = lineOf(returned, product.text("CODIGOMAT"));
    const QString code = ownOperationBeside(main, line.PEM_CODFISPEM);
    if (!takesBack(code)) return {};
    // Books may have a whole purchase under one code. What was under substitution gave no credit.
    const auto isSubstituted = [](const QString& cfop) { return cfop.mid(1, 2) == ".4"; };
    const bool isDoubtful = main >= "5" && isSubstituted(code) == (line.PEM_VALICMPEM != 0);
    if (isDoubtful && isSubstituted(code) != isSubstituted(main)) return {};
    const auto record = cursorByKey(DMLIVROS.TBLIVROFIS);
    const auto isUsed = [&](const QString& cfop) {
        return record->seek(cfop) && !record->isEmpty("CSTICMFIS") &&
               !(znGERAL.isInSimples() && record->isEmpty("CSOSNFIS"));
    };
    // In a sale from a van or after a consignment, only a letter tells that the ICMS was withheld.
    const QString plain = code.left(5), letter = code.mid(5);
    QString withheld = plain;
    if (main < "5" && !letter.isEmpty()) {
        const KindOfGoods goods = goodsOf(code).value_or(KindOfGoods::Bought);
        if (wasWithheldEarlier(returned->taxRegime, line.PEM_CSTICMPEM, line.PEM_CSOSNPEM))
            withheld = cfopOfGoods(plain, KindOfGoods::WithheldHere);
        else if (line.PEM_VALSTRPEM != 0)
            withheld = cfopOfGoods(
                plain, isMade(goods) ? KindOfGoods::MadeSubstituted : KindOfGoods::BoughtSubstituted);
    }
    for (const QString& each : {withheld + letter, withheld, code, plain})
        if (const QString cfop = cfopBeside(main, each); isUsed(cfop))
            return main.startsWith(cfop) ? QString() : cfop;  // or a variant was typed
    return {};
}

QString depositFor(const Order& order, const Line& line, const std::optional<ReferencedNote>& returned) {
    const Line sold = lineOf(returned, line.PEM_CODMATPEM);
    const bool isOwnSale = returned && returned->orderNumber != 0 && order.campTIPONFPED == "E" &&
                           isSale(operationOf(sold.PEM_CODFISPEM));
    return isOwnSale && possessionOfDeposit(sold.PEM_CODTDEPEM) == "E" ? sold.PEM_CODTDEPEM
                                                                       : depositFor(order, line);
}

void completeProduct(const Order& order, Line& line) {
    const auto returned = returnedNote(order);
    COMPLEMENTA_PRODUTOcomCADASTRO(line);
    takeFciAndCest(line);
    if (line.PEM_CODTDEPEM == KDEPOSITO_CENTRAL) line.PEM_CODTDEPEM = depositFor(order, line, returned);
    // One that does not exist is told by the order's own checks.
    if (LIVROFIS.seek({order.cfopOf(line)})) takeTaxSituations(order, line);
    line.PEM_ISMOVESTPEM = stockRuleOf(order, line, returned) != "N";
    takeIcmsRates(order, line);
}
