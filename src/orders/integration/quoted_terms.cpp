#include "orders/integration/quoted_terms.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

// What was quoted holds for whoever pays. Terms, salesman and approvals are its customer's.
static std::unique_ptr<Cursor> quoteOf(const StoredOrder& order) {
    return recordOfQuote(order.campNUMCOTPED);
}

bool isForOpenQuote(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    return quote && QStringList{"A", "B", "P"}.contains(quote->text("SITUACTV"));
}
bool followsQuote(const StoredOrder& order, Quoted value) {
    return isFromQuote(order.campORIGENSPED, value) && isForOpenQuote(order);
}

// The current product in a quote; null where there is none.
static std::unique_ptr<Cursor> quotedProduct(const std::unique_ptr<Cursor>& quote) {
    if (!quote) return nullptr;
    auto item = cursorByKey(DMFATURA.TBFATURPEM);
    if (!item->seek({quote->integer("NUMCOTCTV"), "C", ESTOQMAT.table.text("CODIGOMAT")})) item.reset();
    return item;
}

bool isQuoted(const StoredOrder& order) {
    return quotedProduct(quoteOf(order)) != nullptr;
}

bool isBoughtAsQuoted(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    return order.campTIPONFPED == "E" && quotedProduct(quote) && buys(quote->text("CODFISCTV"));
}

// How its main CFOP was typed.
static TypedCfop typedHeader(const Cursor& quote) {
    return typedWhenStored(quote.text("CODCLICTV"), quote.text("CODFISCTV"),
                           ABREFLAG(quote, flg20a25ORIGENS).trimmed(),
                           ABREFLAG(quote, flg26ESTCLICTV).trimmed(), ABREFLAG(quote, flg18CONTICMCTV));
}

// With its CFOP alone.
static TTKTBPEMSERePRO withCfopOf(const Cursor& item) {
    TTKTBPEMSERePRO line;
    line.PEM_CODMATPEM = item.text("CODMATPEM");
    line.PEM_CODFISPEM = item.text("CODFISPEM");
    line.PEM_CFODIGPEM = typedCfopOf(item);
    return line;
}
static TKTBPEMSERePRO productsOf(const Cursor& quote) {
    TKTBPEMSERePRO products;
    forEachItem(*cursorByKey(DMFATURA.TBFATURPEM), quote.integer("NUMCOTCTV"), "C",
                [&](const Cursor& item) { products << withCfopOf(item); });
    noteTypedCfops(products, typedHeader(quote));
    return products;
}
static TTKTBPEMSERePRO withTypedCfop(const Cursor& quote, const Cursor& item) {
    TKTBPEMSERePRO product{withCfopOf(item)};
    noteTypedCfops(product, typedHeader(quote));
    return product[0];
}

namespace {
// What was billed in advance of a product, and what has left of it since.
struct BilledGoods {
    std::map<int, double> bills;  // by order
    double deliveredBefore = 0, left = 0;
};
}  // namespace

// By product, for the order's quote.
static QMap<QString, BilledGoods> billedGoods(const TmanFATURPED& order, const QStringList& products) {
    const int quote = order.campNUMCOTPED, own = order.asLoaded ? order.campNUMEROPED : 0;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    QList<std::pair<ReturnedSale, int>> returned;
    forEachReturnOf(quote, [&](const Cursor& back) {
        returned.append({ReturnedSale(back), back.integer("NUMEROPED")});
    });
    QMap<QString, BilledGoods> billed;
    const auto count = [&](const Cursor& other, const QString& product) {
        const int number = other.integer("NUMEROPED");
        double back = 0;
        for (const auto& [sale, note] : returned)
            if (sale.is(other) && item->seek({note, "M", product})) back += item->number("QTDITEPEM");
        if (!item->seek({number, "M", product})) return;
        const double quantity = item->number("QTDITEPEM") - back;
        const QString cfop = cfopOf(other, *item);
        BilledGoods& goods = billed[product];
        if (IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop)) {
            goods.bills[number] = quantity;
            goods.left += quantity;
        } else if (isDeliveredLater(cfop)) {
            goods.left -= quantity;
            if (own == 0 || number < own) goods.deliveredBefore += quantity;
        }
    };
    forEachOrderOf(quote, own, [&](const Cursor& other) {
        for (const QString& product : products) count(other, product);
    });
    return billed;
}

std::optional<AgreedPrice> priceOfBills(const TmanFATURPED& order) {
    if (order.campNUMCOTPED == 0 || !isDeliveredLater(order.campCODFISPED1)) return {};
    const QString product = ESTOQMAT.table.text("CODIGOMAT");
    const BilledGoods goods = billedGoods(order, {product}).value(product);
    double delivered = goods.deliveredBefore;
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    for (const auto& [number, quantity] : goods.bills) {
        delivered -= quantity;
        const bool isFromThis = FLOAT_ROUND(delivered, 4) < 0;
        if (!isFromThis || !item->seek({number, "M", product})) continue;
        const TTKTBPEMSERePRO bill = productOf(*item);
        return AgreedPrice{priceLessDiscount(bill), bill.PEM_UNIVALPEM, bill.PEM_CODPREPEM};
    }
    return {};
}

QString warningOfUnbilledGoods(const TmanFATURPED& order) {
    if (order.campNUMCOTPED == 0) return {};
    QMap<QString, double> leaving;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (isDeliveredLater(order.cfopOf(line))) leaving[line.PEM_CODMATPEM] = line.PEM_QTDITEPEM;
    if (leaving.isEmpty()) return {};
    const auto billed = billedGoods(order, leaving.keys());
    // Their bill may not name the quote.
    if (std::ranges::all_of(billed, [](const auto& goods) { return goods.bills.empty(); })) return {};
    QString unbilled;
    for (const auto& [product, quantity] : leaving.asKeyValueRange())
        if (const double excess = FLOAT_ROUND(quantity - qMax(billed[product].left, 0.0), 4); excess > 0)
            unbilled += "\r\n" + product + ": " + TRANSF(excess, "@T 99,999,999.9999");
    return unbilled.isEmpty() ? unbilled
                              : "SAI MAIS DO QUE FOI COBRADO ANTES:" + unbilled +
                                    "\r\nSe não repõe o que o cliente devolveu, cobre-o num pedido de venda, "
                                    "e deixe neste só o que falta retirar.";
}

static std::optional<AgreedPrice> agreedPrice(const TmanFATURPED& order) {
    if (const auto billed = priceOfBills(order)) return billed;
    const auto quote = quoteOf(order), item = quotedProduct(quote);
    if (!item) return {};
    return AgreedPrice{FLOAT_ROUND(item->number("CUSUNIPEM") * rateOfItsQuote(order), 6),
                       item->text("UNIVALPEM"), item->text("CODPREPEM")};
}

SalePrice proposedPrice(const TmanFATURPED& order) {
    const auto agreed = agreedPrice(order);
    if (!agreed) return proposedPrice(order.campCODCLIPED);
    return {priceFor(ABREFLAG(flg04UNIVALMAT), agreed->value, agreed->unit),
            isPricedForCustomer(order.campCODCLIPED),  // the same keys as without a quote
            agreed->ofTable};
}

static void takeReviewedCarrier(TmanFATURPED& order) {
    const QString quoted = followsCarrierOfQuote(order) ? quotedCarrier(order) : QString();
    if (!quoted.isEmpty()) order.campCODTRANPED = quoted;
}

// Makes its product the current one.
static bool isStillQuoted(const TmanFATURPED& order, const TTKTBPEMSERePRO& line, ProposedOfProduct value) {
    return isBy(kOfQuote, line, value) && ESTOQMAT.seek({line.PEM_CODMATPEM}) && isQuoted(order);
}

static void takePurchaseOrders(TmanFATURPED& order, bool areReviewed) {
    for (auto& line : liveLines(order.KTBPEDPRODUTOS))
        if ((areReviewed || line.PEM_NUMPCOPEM.isEmpty()) &&
            isStillQuoted(order, line, ProposedOfProduct::PurchaseOrder))
            std::tie(line.PEM_NUMPCOPEM, line.PEM_ITEMPCOPEM) = proposedPurchaseOrder(order);
}

// The customer may have chosen another colour since the last delivery.
static void takeReviewedDescriptions(TmanFATURPED& order) {
    for (auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (isStillQuoted(order, line, ProposedOfProduct::Description))
            line.PEM_TBDESCRMATSER = proposedDescription(order);
}

void takeMissingPurchaseOrder(TmanFATURPED& order) {
    takePurchaseOrders(order, false);
}

static void takeAgreedPrices(TmanFATURPED& order) {
    const bool wasBilled = isDeliveredLater(order.campCODFISPED1);  // maybe without naming the quote
    for (auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        // Typed or chosen for that delivery, whatever was quoted.
        if (line.PEM_INFORMADOS.startsWith(kTyped) || line.PEM_INFORMADOS.startsWith(kOfTable)) continue;
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
        const auto agreed = wasBilled ? priceOfBills(order) : agreedPrice(order);
        if (!agreed) continue;
        const double price = priceFor(line.PEM_UNIVALPEM, agreed->value, agreed->unit);
        const double value = cents(price * line.PEM_QTDITEPEM / unitsOfPrice(line.PEM_UNIVALPEM));
        // The note may show the agreed price as a higher one less a discount.
        if (price == 0 || value == cents(line.PEM_VALITEPEM - line.PEM_VALDCOMPEM)) continue;
        line.PEM_CUSDIGPEM = price;
        line.PEM_VALDCOMPEM = 0;
        line.PEM_CODPREPEM = agreed->ofTable;
        if (!line.PEM_INFORMADOS.isEmpty()) line.PEM_INFORMADOS[int(ProposedOfProduct::Price)] = kOfQuote;
        if (order.KISINFVALTOT) restateTypedValue(line, true);
    }
}

void takeCorrectedRate(TmanFATURPED& order) {
    if (hasCorrectedRate(order)) takeAgreedPrices(order);
}

// What somebody has typed for the last delivery stays, and so does whoever has sold it.
static void takeReviewedPayment(TmanFATURPED& order) {
    const QMap<Brought, QString> quoted = quotedTerms(order);
    const QString formerTerms = order.campCODTCPPED;
    for (const auto& [value, code] : broughtByCustomer(order).asKeyValueRange())
        if (value != Brought::Salesman && originOf(order.campORIGENSPED, value) == Origin::Quote &&
            !quoted[value].isEmpty())
            *code = quoted[value];
    // A means of payment that was typed belongs to its terms. One that comes with them is renewed later.
    const bool hadProposed = wasProposed(order.campINFORMADOS, Proposed::MeansOfPayment);
    if (order.campCODTCPPED == formerTerms && !hadProposed) return;
    const QString means = quotedMeansOfPayment(order);
    order.campINFORMADOS.replace(int(Proposed::MeansOfPayment), 1, means.isEmpty() ? "N" : "S");
    if (!means.isEmpty()) order.campMEIOPAGPED = means;
}

// Empty where the quote says nothing about it.
static QString quotedFreightMode(const std::unique_ptr<Cursor>& quote) {
    const QString mode = quote ? quote->text("CODFRETCTV") : QString();
    return mode == kNoTransport ? QString() : mode;
}

void takeReviewedTerms(TmanFATURPED& order) {
    if (order.replaced) return takeMissingPurchaseOrder(order);
    takeReviewedPayment(order);
    for (const auto expense : kExpenses) order.*expense = expenseOfNextDelivery(order, expense);
    QuotedDelivery(order).follow(order);
    // The next part has the quoted freight also if the customer has fetched the last one.
    if (order.campVALFREPED != 0 && order.campCODFRETPED == kNoTransport)
        order.campCODFRETPED = quotedFreightMode(quoteOf(order));
    takeReviewedCarrier(order);
    takePurchaseOrders(order, true);
    takeReviewedDescriptions(order);
    takeAgreedPrices(order);
}

QStringList proposedDescription(const StoredOrder& order) {
    const auto item = quotedProduct(quoteOf(order));
    if (item && item->integer("TOTHISTPEM") > 0)
        return FATUROPE_LEITEM(
            {order.campNUMCOTPED, opeCTV_DESCRICAOdoITEM, ESTOQMAT.table.text("CODIGOMAT")},
            item->integer("TOTHISTPEM"));
    return DESCRICAOdoPRODUTO_PREPARA_MATRIZ({}, ABREFLAG(flg04DESCRXLIN));
}

QString purchaseOrderOfQuote(int number) {
    const auto quote = recordOfQuote(number);
    return quote ? quote->text("NUMPCOCTV") : QString();
}

std::pair<QString, int> proposedPurchaseOrder(const StoredOrder& order) {
    const auto quote = quoteOf(order), item = quotedProduct(quote);
    if (!item) return {};
    const QString quoted = item->text("NUMPCOPEM");
    const bool hasOther =
        !order.campNUMPCOPED.isEmpty() && !quoted.isEmpty() && quoted == quote->text("NUMPCOCTV");
    return {hasOther ? order.campNUMPCOPED : quoted, item->integer("ITEMPCOPEM")};
}

// Another customer than it was quoted to, or he has moved since, or is a taxpayer no more.
static bool isForAnother(const StoredOrder& order, const Cursor& quote) {
    return CONTACLI.seek({order.campCODCLIPED}) &&
           (quote.text("CODCLICTV") != order.campCODCLIPED || hasMovedFrom(ABREFLAG(quote, flg26ESTCLICTV)) ||
            hasChangedAsTaxpayer(ABREFLAG(quote, flg18CONTICMCTV)));
}

static QString cfopAtPayers(const StoredOrder& order, const QString& quoted) {
    return CONTACLI.seek({order.campCODCLIPED}) ? cfopAtCustomers(quoted, false) : quoted;
}

// A code that its customer has of his own, as who buys free of ICMS may, is for nobody else: another one has
// the `usual` one.
static QString mainCfopForPayer(const StoredOrder& order, const Cursor& quote, const QString& usual) {
    const QString quoted = quote.text("CODFISCTV"), origins = ABREFLAG(quote, flg20a25ORIGENS).trimmed();
    if (!isForAnother(order, quote)) return cfopAtPayers(order, quoted);
    return originOf(origins, Brought::Cfop) == Origin::Register
               ? usual
               : mainCfopFor(typedMain(typedHeader(quote), productsOf(quote)));
}

QString proposedMainCfop(const StoredOrder& order, const QString& usual) {
    const auto quote = quoteOf(order);
    const bool isSale = usual.isEmpty() || isUsualSale(usual);  // an office may name no usual one
    if (!quote || quote->text("CONTEUDCTV") == "S" || quote->isEmpty("CODFISCTV") || !isSale) return usual;
    if (!usual.isEmpty() && isSaleOfBuyer(quote->text("CODFISCTV")) && CONTACLI.seek({order.campCODCLIPED}) &&
        isOfRegister(ABREFLAG(*quote, flg20a25ORIGENS).trimmed()))
        return usual;
    const QString cfop = mainCfopForPayer(order, *quote, usual);
    // What is bought comes in with 1, 2 or 3 from where 5, 6 or 7 goes to.
    const auto placeOf = [](const QString& code) { return code.left(1).toInt() % 4; };
    return usual.isEmpty() || placeOf(cfop) == placeOf(usual) ? cfop : usual;
}

static bool hasProductUnder(const Cursor& quote, const QString& cfop) {
    return std::ranges::any_of(productsOf(quote),
                               [&](const auto& line) { return line.PEM_CODFISPEM == cfop; });
}

bool hasMainCfopOfQuote(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    const QString& main = order.campCODFISPED1;
    return quote && (quote->text("CODFISCTV") == main || hasProductUnder(*quote, main));
}

// Of what was quoted, as the customer's register has it by now.
static bool isWithheldNoMore(const StoredOrder& order, const Cursor& quote) {
    return CONTACLI.seek({order.campCODCLIPED}) && isOfRegister(ABREFLAG(quote, flg20a25ORIGENS).trimmed()) &&
           withholdsNoMore(quote.text("CODFISCTV"), IDENTIFICACAOdoCFOPdoCLIENTE({}));
}

// Where the order has the main CFOP of some of the quoted products, the others keep theirs. Any other one is
// in place of the quote's. But what was billed in advance leaves as what the quote says that it is.
QString proposedCfop(const StoredOrder& order) {
    const auto quote = quoteOf(order), item = quotedProduct(quote);
    if (!item) return {};
    const QString own = item->text("CODFISPEM"), ofQuote = quote->text("CODFISCTV"),
                  &main = order.campCODFISPED1;
    // Who pays for it may usually have another one than the quote, and somebody has typed that.
    const bool hasMainOne = own.isEmpty() && (main == ofQuote || !hasProductUnder(*quote, main) ||
                                              isWithheldNoMore(order, *quote));
    const bool wasBilledBefore = isDeliveredLater(main) && !isDeliveredLater(ofQuote);
    if (hasMainOne && !isForAnother(order, *quote) && !wasBilledBefore) return {};
    const QString quoted = hasMainOne ? ofQuote : own.isEmpty() ? mainCfopForPayer(order, *quote, main) : own;
    // The payer's state may have no margin for what is under the main one.
    if (quoted.isEmpty() || (quoted == main && !isForAnother(order, *quote))) return {};
    if (!isForAnother(order, *quote) && hasMainCfopOfQuote(order)) return cfopAtPayers(order, quoted);
    // Where a code for the customer's state is missing, what is given away isn't sold, nor the other way
    // round: the order is refused.
    TTKTBPEMSERePRO line = withTypedCfop(*quote, *item);
    if (own.isEmpty() && (!hasMainOne || wasBilledBefore)) line.PEM_CFODIGPEM.own = line.PEM_CFODIGPEM.main;
    line.PEM_CODFISPEM = quoted;
    // A load that only had exempt goods has their letter in its main one.
    const QString plain = main.left(5) + ofQuote.mid(5);
    const QString& beside = wasBilledBefore && cursorByKey(LIVROFIS.table)->seek(plain) ? plain : main;
    followMainCfop(line, {beside, ofQuote, typedMain(typedHeader(*quote), productsOf(*quote)), {}});
    const QString& cfop = line.PEM_CODFISPEM;
    const bool becomesMain = cfop.left(1) != main.left(1) && isUsualSale(cfop) && !isFree(main);
    return cfop == main || becomesMain ? QString() : cfop;
}

TypedCfop quotedCfop(const StoredOrder& order) {
    const auto quote = quoteOf(order), item = quotedProduct(quote);
    if (!item) return {};
    TTKTBPEMSERePRO line = withTypedCfop(*quote, *item);
    const TypedCfop& typed = line.PEM_CFODIGPEM;
    // What is given out of a quoted sale isn't sold to the next customer either.
    const QString& main = order.campCODFISPED1;
    if (typed.own.isEmpty() && main != typed.main && CONTACLI.seek({order.campCODCLIPED}))
        noteMainCfop(line, typedFor(order.campCODCLIPED, main));
    return typed;
}

// Of the main CFOP that the quote has, or had: once that is cleaned up, only the registers tell. Where they have
// by now what was typed for one of its products, the others are sold under the quote's.
static Origin originInQuote(const StoredOrder& order, const std::unique_ptr<Cursor>& quote) {
    const QString today = CONTACLI.seek({order.campCODCLIPED}) ? IDENTIFICACAOdoCFOPdoCLIENTE({}) : QString();
    if (!quote) return !today.isEmpty() && order.campCODFISPED1 == today ? Origin::Register : Origin::Typed;
    const bool isForOthers = !today.isEmpty() && today != quote->text("CODFISCTV") &&
                             hasProductUnder(*quote, today) && !isWithheldNoMore(order, *quote);
    return isForOthers ? Origin::Typed : originOf(ABREFLAG(*quote, flg20a25ORIGENS).trimmed(), Brought::Cfop);
}

// None of its products may have the main CFOP of the quote, as where what has no margin was quoted under
// 6.401.
static bool hasMainCfopOf(const Cursor& quote, const StoredOrder& order) {
    const QString quoted = mainCfopForPayer(order, quote, {});
    return QStringList{quoted, mainCfopOfItems(quoted, productsOf(quote))}.contains(order.campCODFISPED1);
}

QString originsBeforeQuote(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    const QString& origins = order.campORIGENSPED;
    return originOf(origins, Brought::Cfop) == Origin::Quote && (!quote || hasMainCfopOf(*quote, order))
               ? withOrigin(origins, Brought::Cfop, originInQuote(order, quote))
               : origins;
}

QString quotedTermsForAll(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    const bool areHisOwn =
        quote && originOf(ABREFLAG(*quote, flg20a25ORIGENS).trimmed(), Brought::Terms) == Origin::Register;
    return quote && !areHisOwn ? quote->text("CODTCPCTV") : QString();
}

PriceInQuote priceInQuote(int quote, const TTKTBPEMSERePRO& line) {
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    if (!item->seek({quote, "C", line.PEM_CODMATPEM}))
        return {.isTyped = !isBy(kUsual, line, ProposedOfProduct::PriceInQuote)};
    const TTKTBPEMSERePRO quoted = productOf(*item);
    return {.isTyped = quoted.PEM_INFORMADOS.startsWith(kTyped),
            .isOwn = quoted.PEM_INFORMADOS.startsWith(kOfCustomer),
            .share = quoted.PEM_CUSUNIPEM < quoted.PEM_CUSDIGPEM ? quoted.PEM_CUSUNIPEM / quoted.PEM_CUSDIGPEM
                                                                 : 1};
}

void keepWhatWasQuoted(TmanFATURPED& order) {
    order.campORIGENSPED = originsBeforeQuote(order);
    // Who has no terms of his own pays by those that are copied, unless they were the former customer's.
    QString& origins = order.campORIGENSPED;
    if (originOf(origins, Brought::Terms) == Origin::Quote && !quotedTermsForAll(order).isEmpty())
        origins = withOrigin(origins, Brought::Terms, Origin::Usual);
    for (auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const auto leave = [&line](ProposedOfProduct value, QChar next) {
            if (QChar& by = proposerOf(line, value); by == kOfQuote) by = next;
        };
        leave(ProposedOfProduct::Cfop, line.PEM_CFODIGPEM.own.isEmpty() ? kUsual : kTyped);
        leave(ProposedOfProduct::Description, kUsual);
        // A list price with a discount is as good as a typed one.
        const PriceInQuote quoted = priceInQuote(order.campNUMCOTPED, line);
        if ((quoted.share < 1 && !quoted.isOwn) || (quoted.isTyped && line.PEM_CODPREPEM.isEmpty()))
            leave(ProposedOfProduct::Price, kUsual);
    }
}

// What a quote has become keeps what was typed there.
static std::unique_ptr<Cursor> quoteThatIsDelivered(const StoredOrder& order) {
    return order.campORIGEMPED == "C" ? nullptr : quoteOfCustomer(order);
}

QMap<Brought, QString> quotedTerms(const StoredOrder& order) {
    const auto named = quoteOf(order), quote = quoteOfCustomer(order);
    StoredQuote agreed = quote ? loadHeader(*quote) : StoredQuote();
    if (named) agreed.CODPRJCTV = named->text("CODPRJCTV");
    QMap<Brought, QString> terms;
    for (const auto& [value, code] : broughtByCustomer(agreed).asKeyValueRange())
        if (value < Brought::Carrier) terms[value] = *code;
    return terms;
}

std::optional<double> quotedCommission(const StoredOrder& order) {
    const auto quote = quoteThatIsDelivered(order);
    if (!quote || quote->text("CODVENCTV") != order.campCODVENPED) return {};
    return quote->number("COMIVENCTV");
}

bool hasCommissionOfQuote(const StoredOrder& order) {
    if (order.campNUMCOTPED == 0) return false;
    const auto quote = quoteOf(order);
    if (!quote) return order.campCOMINFORMADA != "N";
    return quote->text("CODVENCTV") == order.campCODVENPED &&
           quote->number("COMIVENCTV") == order.campCOMIVENPED && ABREFLAG(*quote, flg19COMINFORMADA) != "N";
}

bool isStageOfQuote(const StoredOrder& order) {
    if (order.campCONTEUDPED != "S" || order.campNUMCOTPED == 0) return false;
    const auto record = quoteOf(order);
    if (!record) return true;
    const StoredQuote quote = loadQuote(*record);
    // What was added to a stage, like its expenses, says nothing of the quoted work.
    return std::ranges::any_of(quote.KTBCTVSERVICOS, [&](const auto& quoted) {
        const auto billed =
            std::ranges::find(order.KTBPEDSERVICOS, quoted.PEM_CODMATPEM, &TTKTBPEMSERePRO::PEM_CODMATPEM);
        return billed == order.KTBPEDSERVICOS.end() ||
               billed->PEM_VALITEPEM < cents(inReais(quoted.PEM_CUSUNIPEM, quote) * quoted.PEM_QTDITEPEM);
    });
}

// Those that came with the terms are as their register has them by now, also when the quote itself is billed.
QString quotedMeansOfPayment(const StoredOrder& order) {
    const auto quote = quoteThatIsDelivered(order);
    const bool isAgreed = quote && quote->text("CODTCPCTV") == order.campCODTCPPED &&
                          !wasProposed(ABREFLAG(*quote, flg14a17INFORMADOS), Proposed::MeansOfPayment);
    const QString means = isAgreed ? quote->text("INFPAGCTV") : QString();
    // What was to be given away is paid for once it is sold.
    return means == "90" && isSold(order) && !isSold(loadQuote(*quote)) ? QString() : means;
}

static bool lacksCarrier(const StoredOrder& order) {
    return order.campCODTRANPED.isEmpty() && needsCarrier(order.campCODFRETPED);
}
bool followsCarrierOfQuote(const StoredOrder& order) {
    const Origin origin = originOf(order.campORIGENSPED, Brought::Carrier);
    return lacksCarrier(order) ||
           (isForOpenQuote(order) &&
            (origin == Origin::Quote || (origin != Origin::Typed && !quotedCarrier(order).isEmpty())));
}
QString quotedCarrier(const StoredOrder& order) {
    const auto quote = quoteOf(order);
    const QString origins = quote ? ABREFLAG(*quote, flg20a25ORIGENS).trimmed() : QString();
    const bool isTyped = !origins.isEmpty() && originOf(origins, Brought::Carrier) == Origin::Typed;
    // The company's own lorry stays agreed on when the customer has had a forwarder since.
    const bool isCompanys = quote && quote->text("CODFRETCTV") == kSendersTransport &&
                            order.ownTransport() == StoredOrder::OwnTransport::Companys;
    return isTyped || isCompanys || (quote && lacksCarrier(order)) ? quote->text("CODTRANCTV") : QString();
}

QString quotedDestination(const StoredOrder& order) {
    const auto quote = quoteThatIsDelivered(order);
    return quote ? chosenDestination(ABREFLAG(*quote, flg20a25ORIGENS), ABREFLAG(*quote, flg18CONTICMCTV),
                                     ABREFLAG(*quote, flg03DESTMERCTV).trimmed())
                 : QString();
}

template <class Work>
static void forDelivery(Work work) {
    work(Quoted::FreightMode, &StoredOrder::campCODFRETPED);
    work(Quoted::Freight, &StoredOrder::campVALFREPED);
    work(Quoted::Insurance, &StoredOrder::campVALSEGPED);
    work(Quoted::OtherExpenses, &StoredOrder::campVALOUTPED);
    work(Quoted::Remarks, &StoredOrder::KTBOBSPEDFISCO);
}

// The order with all of these as they are quoted today.
static StoredOrder withQuotedDelivery(const TmanFATURPED& order, const QString& usualFreightMode) {
    const bool isReturned = (order.campTIPONFPED == "S") == isToBuy(order.campNUMCOTPED);
    const auto quote = isReturned ? nullptr : quoteOf(order);
    const QString freightMode = quotedFreightMode(quote);
    StoredOrder quoted = order;
    quoted.campCODFRETPED = freightMode.isEmpty() ? usualFreightMode : freightMode;
    for (const auto expense : kExpenses) quoted.*expense = expenseToCharge(order, expense);
    quoted.KTBOBSPEDFISCO =
        quote ? FATUROPE_LEITEM({order.campNUMCOTPED, opeCTV_OBSERVACAOdoFISCO}) : QStringList();
    return quoted;
}

// That of the order without its quote, or without that of its original.
static QString usualFreightMode(const StoredOrder& order) {
    const QString& mode = order.campCODFRETPED;
    const bool isOfQuote = isFromQuote(order.campORIGENSPED, Quoted::FreightMode) && mode != kNoTransport &&
                           (order.campNUMCOTPED == 0 || !quotedFreightMode(quoteOf(order)).isEmpty());
    return isOfQuote ? proposedFreightMode() : mode;
}

QuotedDelivery::QuotedDelivery(const TmanFATURPED& order)
    : m_usualFreightMode(usualFreightMode(order)),
      m_proposed(withQuotedDelivery(order, m_usualFreightMode)),
      m_asTyped(order) {
    const bool hasQuote = order.campNUMCOTPED != 0, keepsQuoted = !hasQuote || isForOpenQuote(order);
    forDelivery([&](Quoted value, auto term) {
        if (keepsQuoted && isFromQuote(order.campORIGENSPED, value)) m_proposed.*term = order.*term;
        if (hasQuote && isTypedBesideQuote(order.campORIGENSPED, value)) m_typed << value;
    });
    if (!hasQuote) m_withoutQuote = m_proposed;
}

void QuotedDelivery::follow(TmanFATURPED& order) {
    const QString freightMode = order.campCODFRETPED;
    const StoredOrder former = std::exchange(m_proposed, order.campNUMCOTPED == 0 && m_withoutQuote
                                                             ? *m_withoutQuote
                                                             : withQuotedDelivery(order, m_usualFreightMode));
    forDelivery([&](Quoted value, auto term) {
        if (order.*term != former.*term) {
            m_typed << value;
            m_asTyped.*term = order.*term;
        } else if (order.*term != m_asTyped.*term) {
            m_typed.remove(value);  // the quoted one was put back
        }
        if (!m_typed.contains(value)) order.*term = m_proposed.*term;
    });
    // A freight that was typed is still paid by somebody, unless the order is to have no transport now.
    if (order.campVALFREPED != 0 && order.campCODFRETPED == kNoTransport) order.campCODFRETPED = freightMode;
}

void noteDelivery(TmanFATURPED& order) {
    order.campVALCOTPED = rateOfItsQuote(order);
    QString& origins = order.campORIGENSPED;
    QSet<Quoted> values;
    if (order.campCONTEUDPED != "S" && order.campNUMCOTPED != 0) {
        const auto stored = order.asLoaded ? order.asLoaded : order.replaced;
        const bool isForSameQuote = stored && stored->campNUMCOTPED == order.campNUMCOTPED;
        // What is as it was comes from where it came from then, whatever the quote says by now.
        const auto isQuoted = [&](auto term, const auto& quoted, bool wasQuoted) {
            return isForSameQuote && (*stored).*term == order.*term ? wasQuoted : order.*term == quoted;
        };
        const auto note = [&](Quoted value, auto term, const auto& quoted) {
            if (isQuoted(term, quoted, stored && isFromQuote(stored->campORIGENSPED, value))) values << value;
        };
        // Until the quote has a freight mode, the usual one that nobody has typed stands in for it.
        const bool hasUsualMode = order.asOpened ? order.asOpened->campCODFRETPED == order.campCODFRETPED
                                                 : isFromQuote(origins, Quoted::FreightMode);
        const StoredOrder quoted =
            withQuotedDelivery(order, hasUsualMode ? order.campCODFRETPED : kNoTransport);
        forDelivery([&](Quoted value, auto term) { note(value, term, quoted.*term); });
        // The usual one stands for a quote that has none yet, as while its customer was mistyped.
        note(Quoted::Destination, &StoredOrder::campDESTMERPED,
             destinationFor(order.campCODCLIPED, quotedDestination(order)));
        const bool hadQuotedCarrier =
            stored && originOf(stored->campORIGENSPED, Brought::Carrier) == Origin::Quote;
        const bool isAsStored = stored && stored->campCODTRANPED == order.campCODTRANPED;
        const QString carrier = quotedCarrier(order);
        if (isQuoted(&StoredOrder::campCODTRANPED, carrier, hadQuotedCarrier))
            origins = withOrigin(origins, Brought::Carrier, Origin::Quote);
        else if (!isAsStored && !carrier.isEmpty())  // it may be the customer's last one, too
            origins = withOrigin(origins, Brought::Carrier, Origin::Typed);
    } else if (const auto& stored = order.asLoaded; !stored || stored->campNUMCOTPED == 0) {
        // The copy of a delivery may get the next quote, and has all this from there then.
        forDelivery([&](Quoted value, auto term) {
            if (isFromQuote(origins, value) && (!stored || (*stored).*term == order.*term)) values << value;
        });
    }
    origins = withQuoted(origins, values);
}

// Any further copy of that one is another sale.
static bool takesPlaceOfCancelled(const TmanFATURPED& order) {
    if (order.asLoaded || !order.replaced) return false;
    const QString mark = order.replaced->markOfCopies();
    const auto other = cursorBy(DMFATURA.TBFATURPED, "FATURPED8");
    for (bool found = other->seekPrefix(mark); found && ABREFLAG(*other, flg31a40PEDIDOARQ) == mark;
         found = other->next())
        if (!isCancelledOrder(*other)) return false;
    return true;
}

QString discountCodeBesideQuote(TmanFATURPED order) {
    if (takesPlaceOfCancelled(order)) order.asLoaded = order.replaced;  // its prices were agreed on
    const QString code = discountCodeOf(order);
    const Position position(DMFATURA.TBFATURCTV);
    if (code != "F" || !DMFATURA.TBFATURCTV.isOpen() || !seekQuote(order.campNUMCOTPED)) return code;
    StoredQuote quote = loadQuote(DMFATURA.TBFATURCTV);
    const QString& ofQuote = quote.campCODDESCTV;
    if (ofQuote == "F" || (ofQuote == "A" && !quoteOfCustomer(order))) return code;
    // As it is billed, it has only what earlier deliveries have left.
    const bool isBilledNow = order.campORIGEMPED == "C" && !isBilledByOwnOrders(quote.NUMCOTCTV);
    const WaitingProducts taken =
        isBilledNow ? WaitingProducts() : orderedOfQuoted(quote.NUMCOTCTV, order.campNUMEROPED);
    SentGoods sent(quote.NUMCOTCTV);
    for (auto& line : quote.KTBCTVPRODUTOS) {
        line.PEM_ISSEMCOBRANCA = isFree(quote, line);
        const QString& product = line.PEM_CODMATPEM;
        const auto* ordered = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, product);
        if (!ordered) continue;
        const double delivered = isBilledNow ? 0 : qMax(0.0, line.CTV_QTDENTPEM);
        // What was sent before it is sold has been delivered, but not charged.
        const bool wasSent = sent.include(product, order.cfopOf(*ordered), ordered->PEM_CODTDEPEM);
        const double used = wasSent ? billedForQuote(quote.NUMCOTCTV, order.campNUMEROPED)[product]
                                    : delivered + taken[product];
        line.PEM_QTDITEPEM = FLOAT_ROUND(line.PEM_QTDITEPEM - used, 4);
        const QString unit = std::exchange(line.PEM_UNIVALPEM, ordered->PEM_UNIVALPEM);
        const double price =
            priceFor(line.PEM_UNIVALPEM, quotedInReais(line.PEM_CUSUNIPEM, DMFATURA.TBFATURCTV), unit);
        if (price == 0) return code;
        line.PEM_CUSUNIPEM = qMin(price, FLOAT_ROUND(price, 4));  // typed prices have four decimals
    }
    // A price that the order has had from this quote was agreed on, though that has been raised since.
    const auto& stored = order.asLoaded;
    const bool wasAgreed =
        stored && stored->campNUMCOTPED == order.campNUMCOTPED && stored->campCODDESPED != "F";
    order.KTBPEDPRODUTOS.removeIf([&](const auto& line) {
        return line.PEM_VALDCOMPEM == 0 && (agreedLine(quote.KTBCTVPRODUTOS, line) ||
                                            (wasAgreed && line.PEM_INFORMADOS.startsWith(kOfQuote) &&
                                             agreedLine(stored->KTBPEDPRODUTOS, line)));
    });
    return discountCodeOf(order) == "F" ? code : quote.campCODDESCTV;
}
