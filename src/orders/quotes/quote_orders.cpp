#include "orders/quotes/quote_orders.h"

#include "framework/codes/code_tables.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivable_plan.h"
#include "orders/record/numbering.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "orders/saving/proposed_product.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

namespace {

using Line = TTKTBPEMSERePRO;
using Order = TmanFATURPED;

QStringList contentsOf(const StoredQuote& quote) {
    return quote.CONTEUDCTV == "M" || quote.CONTEUDCTV == "S" ? QStringList{quote.CONTEUDCTV}
                                                              : QStringList{"M", "S"};
}

QString pendingOrToIssue(const StoredQuote& quote) {
    return quote.SITUACTV == "D" ? "N" : "S";
}

// Earlier versions let an order be corrected while its quote was in production: it counts as it is.
bool wasCorrected(const Order& order) {
    const auto record = cursorByKey(DMFATURA.TBFATURPED);
    return record->seek(order.campNUMEROPED) && record->date("DATAALT").isValid();
}

// A billed quote can't be corrected any more, and a day that has passed would keep it from its order.
QDate notBefore(const QDate& first, const QDate& quoted) {
    return quoted.isNull() ? QDate() : qMax(quoted, first);
}

// For the current customer. The quote's discount is in its prices: in the order's header it would be given a
// second time.
void takeHeader(Order& order, StoredQuote& quote) {
    const auto brought = broughtByCustomer(quote);
    for (const auto& [value, code] : broughtByCustomer(order).asKeyValueRange()) *code = *brought[value];
    order.campEMITENFPED = pendingOrToIssue(quote);
    order.campORIGEMPED = "C";
    order.campNUMCOTPED = quote.NUMCOTCTV;
    order.campCODCLIPED = quote.CODCLICTV;
    order.campCOMIVENPED = quote.COMIVENCTV;
    order.campCOMINFORMADA = quote.COMINFORMADACTV;
    order.campORIGENSPED = withOrigin(quote.ORIGENSCTV, Brought::Cfop, Origin::Quote);
    order.campDESTMERPED = quote.DESTMERCTV;
    order.campNUMPCOPED = quote.NUMPCOCTV;
    order.campPREREFEPED = quote.PREREFECTV;
    order.KTBHISTCOMPED = quote.KTBHISTCOMCTV;
    order.campDBASFATPED = quote.DBASFATCTV;
    order.campMEIOPAGPED = quote.MEIOPAGCTV;
    order.campDSAIMERPED = notBefore(order.campDATAPED, quote.DSAIMERCTV);
    order.KTBPEDPRODUTOS.clear();
    order.KTBPEDSERVICOS.clear();
}

void takeTransport(Order& order, const StoredQuote& quote) {
    order.campDATEXTPED = notBefore(znGERAL.DATADIA, quote.DATEXTCTV);
    order.campESTEXTPED = quote.ESTEXTCTV;
    order.campLOCEXTPED = quote.LOCEXTCTV;
    order.campVALFREPED = cents(inReais(quote.campVALFRECTV, quote));
    order.campVALSEGPED = cents(inReais(quote.campVALSEGCTV, quote));
    order.campVALOUTPED = cents(inReais(quote.campVALOUTCTV, quote));
    order.campCODFRETPED = quote.campCODFRETCTV;
    order.campESTPLACPED = quote.campESTPLACCTV;
    order.campPLACAPED = quote.campPLACACTV;
    order.campTPTRANSPED = quote.campTPTRANSCTV;
    order.campPACESPEPED = quote.campPACESPECTV;
    order.campPACMARCPED = quote.campPACMARCCTV;
    order.campPACNUMEPED = quote.campPACNUMECTV;
    order.campPACQTDEPED = quote.campPACQTDECTV;
}

Line& addLine(TKTBPEMSERePRO& lines, const QString& kind, const Line& quoted, const StoredQuote& quote) {
    Line& line = FATURPEM_PREPITEM(lines, kind);
    line.PEM_CODMATPEM = quoted.PEM_CODMATPEM;
    line.PEM_NUMPCOPEM = quoted.PEM_NUMPCOPEM;
    line.PEM_ITEMPCOPEM = quoted.PEM_ITEMPCOPEM;
    line.PEM_QTDITEPEM = quoted.PEM_QTDITEPEM;
    line.PEM_UNIVALPEM = quoted.PEM_UNIVALPEM;
    line.PEM_CODPREPEM = quoted.PEM_CODPREPEM;
    line.PEM_CUSDIGPEM = inReais(quoted.PEM_CUSUNIPEM, quote);
    line.PEM_TBDESCRMATSER = quoted.CTV_TBDESCRMATSER;
    return line;
}

bool INT_GRAVACAOdoPEDIDOdeVENDA_PRODUTOS(Order& order, const StoredQuote& quote) {
    REGISTRA("INT_GRAVACAOdoPEDIDOdeVENDA_PRODUTOS");
    order.campCODFISPED1 = mainCfopOfItems(quote.CODFISCTV, quote.KTBCTVPRODUTOS);
    order.campNOMENATPED = RECUPERA_NATUREZA_OPERACAO(order.campCODFISPED1);
    order.INDPRESPED = "9";
    order.campCODDESPED = quote.campCODDESCTV;
    order.KISPRECO_COMBINADO = true;
    order.KTBOBSPEDFISCO = quote.KTBOBSCTVFISCO;
    takeMainCfop(order);
    takeTransport(order, quote);
    for (const Line& quoted : liveLines(quote.KTBCTVPRODUTOS)) {
        if (!ESTOQMAT.DBSEEK(quoted.PEM_CODMATPEM)) return false;
        Line& line = addLine(order.KTBPEDPRODUTOS, "M", quoted, quote);
        // Under some CFOPs an order is typed with the totals of its lines.
        if (order.KISINFVALTOT) line.PEM_CUSDIGPEM = cents(inReais(quoted.PEM_VALITEPEM, quote));
        line.PEM_CODFISPEM = quote.cfopOf(quoted);
        line.PEM_CFODIGPEM = quoted.PEM_CFODIGPEM;
        completeProduct(order, line);
    }
    order.INSSUBTPED = usualSubstituteRegistration(order);
    return true;
}

void INT_GRAVACAOdoPEDIDOdeVENDA_SERVICOS(Order& order, const StoredQuote& quote) {
    REGISTRA("INT_GRAVACAOdoPEDIDOdeVENDA_SERVICOS");
    order.campTIPOSERPED = quote.TIPOSERCTV == "L" ? "L" : "S";
    order.campNOMENATPED =
        TznADM::ADM_TRTIPOSERxxx(trtiposerCODIGOZUNOtoTEXTO, order.campTIPOSERPED).toString();
    order.campCODSERPED = quote.CODSERCTV;
    order.campMUNPREPED = quote.MUNPRECTV;
    order.ALIQISSPED = quote.ALIQISSCTV;
    order.ALIQIRFPED = order.ALIQIRFPEDINF = quote.ALIQIRFCTV;
    if (quote.CONTEUDCTV != "S" && !quote.PREREFECTV.isEmpty())
        order.campPREREFEPED = referenceOfServices(quote.PREREFECTV);
    // Beside goods these remarks are about them.
    if (quote.CONTEUDCTV == "S") order.KTBOBSPEDFISCO = quote.KTBOBSCTVFISCO;
    for (const Line& quoted : liveLines(quote.KTBCTVSERVICOS)) {
        Line& line = addLine(order.KTBPEDSERVICOS, "S", quoted, quote);
        line.PEM_ISMOVESTPEM = false;
        line.PEM_VALDCOMPEM = cents(inReais(quoted.PEM_VALDCOMPEM, quote));
        line.PEM_ISCODBASINS = quoted.PEM_ISCODBASINS;
        line.PEM_ISCODBASIRF = quoted.PEM_ISCODBASIRF;
        line.PEM_ISCODBASISS = quoted.PEM_ISCODBASISS;
        line.PEM_ISCODBASPCC = quoted.PEM_ISCODBASPCC;
    }
}

Order newOrder() {
    Order order;
    DEFAULTparaCONTASaRECEBERdePEDIDOS(order, arqgerLEITURA);
    FATURPED_PREPVAR(order, fmINCLUSAO);
    order.campNUMEROPED = DocumentNumbers(NumberSeries::Orders).draw();
    return order;
}

}  // namespace

// No tag leads from a quote to its orders. It knows the last one, and the other stands just before that: the
// search goes back from there, and further only for what it has not found.
QList<TmanFATURPED> ordersOf(const StoredQuote& quote) {
    QList<Order> found;
    const qsizetype expected = quote.NUMPEDCTV == 0 ? 0 : contentsOf(quote).size();
    for (const bool isNearby : {true, false})
        for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
            const auto orders = cursorByKey(tableOfOrders(table));
            for (bool more = isNearby ? orders->seek(quote.NUMPEDCTV) : orders->last();
                 more && found.size() < expected; more = orders->prior()) {
                const int number = orders->integer("NUMEROPED");
                if (orders->integer("NUMCOTPED") != quote.NUMCOTCTV || orders->text("ORIGEMPED") != "C" ||
                    std::ranges::count(found, number, &Order::campNUMEROPED) > 0)
                    continue;
                if (Order order; loadOrder(order, number, table)) found.prepend(order);
            }
        }
    return found;
}

std::optional<QList<TmanFATURPED>> GRAVACAOdoPEDIDOdeVENDA_GERAL(StoredQuote quote,
                                                                 const QList<TmanFATURPED>& made) {
    REGISTRA("GRAVACAOdoPEDIDOdeVENDA_GERAL");
    const ServicePlace quoted(quote);
    renewProposals(quote);
    if (!CONTACLI.DBSEEK(quote.CODCLICTV)) return {};
    if (made.isEmpty() && quote.CONTEUDCTV != "M") tellOfMovedServices(quoted, quote);
    QList<Order> orders;
    for (const QString& content : contentsOf(quote)) {
        const auto former = std::ranges::find_if(
            made, [&](const Order& order) { return (order.campCONTEUDPED == "S") == (content == "S"); });
        if (former != made.end() && former->isIssuedOrCancelled()) continue;
        Order order = former != made.end() ? *former : newOrder();
        if (order.campNUMEROPED == 0) return {};
        if (former != made.end() && wasCorrected(order)) {
            order.campEMITENFPED = pendingOrToIssue(quote);
            renewProposals(order);
            orders << order;
            continue;
        }
        order.campCONTEUDPED = content;
        takeHeader(order, quote);
        if (content == "S")
            INT_GRAVACAOdoPEDIDOdeVENDA_SERVICOS(order, quote);
        else if (!INT_GRAVACAOdoPEDIDOdeVENDA_PRODUTOS(order, quote))
            return {};
        orders << order;
    }
    return orders;
}
