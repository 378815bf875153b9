#include "order_forms/typing/order_entry.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/default_cfops.h"
#include "company/tax_data.h"
#include "framework/codes/currency_quotation.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/dialogs/option_menu.h"
#include "framework/ui/messages.h"
#include "framework/ui/new_day.h"
#include "order_forms/typing/copied_goods.h"
#include "order_forms/typing/issued_order_forms.h"
#include "order_forms/typing/order_form.h"
#include "order_forms/typing/typed_product.h"
#include "orders/calculation/amounts.h"
#include "orders/calculation/order_rates.h"
#include "orders/contract_billing/billed_months.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/monthly_billing.h"
#include "orders/integration/open_orders.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivable_plan.h"
#include "orders/quotes/quote.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "orders/saving/main_cfop.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/returned_goods.h"
#include "orders/saving/stock_check.h"
#include "orders/texts/text_lines.h"
#include "parties/customers.h"
#include "parties/own_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"
#include "products/fiscal/cfop_parts.h"

namespace {

using Order = TmanFATURPED;
Table& installation = DMARQUIVOS.TBARQINS;
Table& orders = DMFATURA.TBFATURPED;

constexpr std::pair<QString Order::*, const char*> kLastUsed[] = {{&Order::antCODTCPPED, "CODTCPINS"},
                                                                  {&Order::antCODTRANPED, "CODTRANS"},
                                                                  {&Order::antPACESPEPED, "PACESPEC"},
                                                                  {&Order::antPACMARCPED, "PACMARCA"}};

bool typeOrder(Order& order, TfmINCALT mode, const DocumentNumbers& numbers) {
    return (order.campCONTEUDPED == "S" ? typeServiceOrder : typeProductOrder)(order, mode, numbers);
}

// "M" or "S"; empty when the user chooses neither.
QString chooseContent() {
    if (!znGERAL.KISTEMNFdePRODUTO) return "S";
    if (!znGERAL.KISTEMalgumSERVICO) return "M";
    TznOPCOES menu;
    menu.CABEC = "Tipo do Pedido de Venda";
    menu.ADD_OPCAO("Pedido para Nota Fiscal de Produtos|M");
    menu.ADD_OPCAO("Pedido para Nota Fiscal de Serviços|S");
    menu.KOPCAOESCOLHIDA = 1;
    return menu.MOSTRA_MENU() ? menu.vtOPCAOESCOLHIDA : QString();
}

Order newOrderAfter(Order order, const QString& content) {
    // The nature of a sale of goods is none for a service.
    if (order.campCONTEUDPED != "S") order.campNOMENATPED.clear();
    FATURPED_PREPVAR(order, fmINCLUSAO);
    order.campORIGEMPED = "D";
    order.campCONTEUDPED = content;
    order.campCODTCPPED = order.antCODTCPPED;
    if (content == "S") {
        if (TinsFISCAIS taxes; taxes.LE_DADOSFISCAIS()) order.campCODSERPED = taxes.RECISSINS;
        return order;
    }
    order.campCODFISPED1 = order.antCODFISPED1;
    order.campCODTRANPED = order.antCODTRANPED;
    order.campPACESPEPED = order.antPACESPEPED;
    order.campPACMARCPED = order.antPACMARCPED;
    order.campPACQTDEPED = order.antPACQTDEPED;
    order.asOpened = std::make_shared<const Order>(order);
    return order;
}

bool mayAlterOrderOfQuote(const Order& order) {
    if (!APRESENTA_KMENS(objectionOfProduction(order, "NÃO PODERÁ SER ALTERADA."))) return false;
    const auto number = [](int value) { return TRANSF(value, "@T 999,999,999"); };
    return SIM_NAO(
        "Pedido de Venda gerado a partir de uma Cotação de Venda. Verifique se realmente poderá ser alterado."
        "\r\n    Número Pedido: " +
            number(order.campNUMEROPED) + "\r\n       Vencimento: " + TznOBRVCL::DTOC(order.campVECTOPED) +
            "\r\n Valor Pedido(R$): " + moneyText(order.campVALCONTPED) + "\r\nNúmero da Cotação: " +
            number(order.campNUMCOTPED) + "\r\n   Código Cliente: " + order.campCODCLIPED,
        "N_ATENÇÃO: Confirma alteração do Pedido selecionado ?");
}

// Duplicating

// For the copy of a cancelled order: what the customer has paid for that one is paid. A month is kept unless another
// order is owed under it by now.
QString referenceToKeep(const Order& order) {
    const QString advance = referenceOfPayments(order);
    if (takenFromAdvance(order) != 0 || Advance(order.campCODCLIPED, advance).received() != 0) return advance;
    const QString& typed = order.campPREREFEPED;
    const bool isMonth = QDate::fromString(typed, "yyyy/MM").isValid();
    return isMonth && !findTitle(order.campCODCLIPED, PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(order, 1))
               ? typed
               : QString();
}

void forgetIssue(Order& order) {
    order.campSITUAPED = "N";
    order.campGRANFEPED = "A";
    order.campNUMNFPED = order.campNUMNFEPED = order.campNUMLOTEPED = order.campNUMCOTPED = 0;
    order.campTOTPARCPED = 0;
    order.KTBFATURA.clear();
    for (QDate* day : {&order.campDATCONTPED, &order.campDATNFEPED, &order.campDATEMINFE,
                       &order.campDATACANPED, &order.campDTDEMDEV})
        *day = {};
    for (QString* text :
         {&order.campHORNFEPED, &order.campHOREMINFE, &order.campRECNFEPED, &order.campCODVERNFEP,
          &order.campIDENFEPED, &order.campPROTNFEPED, &order.campPROTNFECAN})
        text->clear();
    order.KTBDESCRCANPED.clear();
    // No later note refers to the copy. Without that note's date the number is a coupon's, and stays.
    if (std::exchange(order.campDTFAZREFE, {}).isValid()) order.campNFFAZREFE = 0;
}

bool isContracted(const TTKTBPEMSERePRO& service) {
    return !service.PEM_CODMATVIN.isEmpty();
}

// It is copied for another site or payer: both are for its month.
bool isWaitingContractBill(const Order& order) {
    return !order.isIssuedOrCancelled() && std::ranges::any_of(order.KTBPEDSERVICOS, isContracted);
}

// What was billed for last month is billed for this one.
void moveToThisMonth(Order& order) {
    using TznDATAS::DATA_TO_STRING;
    const QDate today = znGERAL.DATADIA, lastMonth = today.addMonths(-1);
    const bool isMonthly = order.campPREREFEPED == DATA_TO_STRING(dtDATAtoAAAAbMM7, lastMonth);
    order.campPREREFEPED = isMonthly ? DATA_TO_STRING(dtDATAtoAAAAbMM7, today) : QString();
    if (isWaitingContractBill(order)) return;
    const QString billed = DATA_TO_STRING(dtDATAtoMMbAAAA7, lastMonth),
                  current = DATA_TO_STRING(dtDATAtoMMbAAAA7, today);
    if (order.campEMITENFPED != "M") order.campMESREFFAT.replace(billed, current);
    for (TTKTBPEMSERePRO& line : order.KTBPEDSERVICOS) {
        line.PEM_CODMATVIN.replace(lastMonth.toString("yyyyMM"), today.toString("yyyyMM"));
        for (QString& text : line.PEM_TBDESCRMATSER) {
            text = STUFF_COMPLEMENTA(text, current, billed, -1);
            if (line.PEM_CODMATVIN.isEmpty()) break;  // below what was typed may stand any month
        }
    }
}

bool wasReceivedForExport(const Order& order) {
    return !order.campIDEREFEPED.isEmpty() && IDENTIFICAseCFOPdeEXPORTACAO_INDIRETA(order.campCODFISPED1);
}

// What takes the place of a cancelled note is for the month of that one, and is paid from the same day on.
void moveToToday(Order& order, bool takesItsPlace) {
    const QDate today = znGERAL.DATADIA;
    order.campDATAPED = today;
    order.campDBASFATPED = takesItsPlace ? baseOfReplacement(order, order.campDBASFATPED) : today;
    if (order.campDSAIMERPED < today) order.campDSAIMERPED = {};
    if (IDENTIFICAseCFOPdeEXPORTACAO(order.campCODFISPED1)) order.campDATEXTPED = today;
    if (takesItsPlace) return;
    if (wasReceivedForExport(order)) order.campIDEREFEPED.clear();  // the next goods have another one
    moveToThisMonth(order);
    CONTACLI.seekOrNone({order.campCODCLIPED});
    const QString next = contractMonthFor(order.campCONTEUDPED == "S");
    if (order.campEMITENFPED == "M" && firstDayOf(order.campMESREFFAT) < firstDayOf(next))
        order.campMESREFFAT = next;
}

void tellReplacedRate(const char* tax, double& rate, double current) {
    const auto percent = [](double value) { return TRANSF(value, "@T 99.99").trimmed() + "%"; };
    const double former = std::exchange(rate, 0);
    if (former == 0 || former == current) return;
    APRESENTA_KMENS(QString("A CÓPIA TERÁ A ALÍQUOTA DO %1 DA TABELA DE SERVIÇOS: %2. NO PEDIDO COPIADO: %3.")
                        .arg(tax, percent(current), percent(former)));
}

void renewNature(Order& order, const QString& formerCfop) {
    const QString& main = order.campCODFISPED1;
    if (main != formerCfop && order.campNOMENATPED == RECUPERA_NATUREZA_OPERACAO(formerCfop))
        order.campNOMENATPED = RECUPERA_NATUREZA_OPERACAO(main);
}

// What the authority has approved stays.
void followCustomer(Order& order) {
    if (!TznADM::NFe_ISPROTOCOLOEMPTY(order.campPROTNFEPED)) return;
    QString& main = order.campCODFISPED1;
    const QString former = main, formerRegistration = usualSubstituteRegistration(order);
    const bool wasSold = isSold(order);
    renewCfops(main, originsBeforeQuote(order), order.KTBPEDPRODUTOS, order.campCODCLIPED,
               order.campESTCLIPED, order.campCONTICMPED);
    // What was lent to him without payment is sold to him now, and paid by his terms.
    if (!wasSold && isSold(order) && order.campMEIOPAGPED == "90")
        order.campINFORMADOS.replace(int(Proposed::MeansOfPayment), 1, "N");
    renewNature(order, former);
    // A state has one registration as a substitute, so an older one gives way to it. It goes when the
    // customer has left that state, or nothing is withheld there any more.
    const QString own = usualSubstituteRegistration(order);
    const bool hasMoved = CONTACLI.seek({order.campCODCLIPED}) && hasMovedFrom(order.campESTCLIPED);
    if (hasMoved || !own.isEmpty() || order.INSSUBTPED == formerRegistration) order.INSSUBTPED = own;
    if (hasMoved) forgetTypedIcms(order);
    takeCorrectedPurchase(order);
}

// Rates and situations are those of today. Taxes and rates that were typed stay.
void renewTaxes(Order& order) {
    const ServicePlace former(order);
    APRESENTA_KMENS(warningOfOtherUnits(order.KTBPEDPRODUTOS));  // before they get them anew
    renewProposals(order);
    tellOfMovedServices(former, order);
    if (order.campCODSERPED.isEmpty() || !order.campINFORMADOS.isEmpty()) return;
    // Of an order of an earlier version nobody knows whether its rates were typed.
    const ServiceHeader service(order);
    tellReplacedRate("ISS", service.iss, service.proposedIss());
    tellReplacedRate("IRRF", service.irrf, service.proposedIrrf());
}

// Of the current customer. He or the office may have had none before.
void takeSalesman(Order& order) {
    QString& salesman = order.campCODVENPED;
    if (!salesman.isEmpty() || order.campFINANFEPED != "N" || !hasSalesmen()) return;
    salesman = ownCodeOf(CONTACLI.table, "CODVENCLI");
    if (FATURVEN.seek({salesman})) PED_VENNALINHA(salesman, order.campCOMIVENPED);
}

// Contract billing makes orders without what a typed one must have. What takes the place of a cancelled one needs no
// terms: it still falls due on the contract's day, the next one that is to come.
void completeServiceOrder(Order& order, const QDate& formerDueDay) {
    if (order.campCONTEUDPED == "S") order.campDESTMERPED = "S";
    if (formerDueDay.isNull() || !order.campCODTCPPED.isEmpty()) {
        QString& terms = order.campCODTCPPED;
        if (terms.isEmpty()) terms = ownCodeOf(CONTACLI.table, "CODTCPCLI");
        // Those of the last order, as they are proposed for a new one, and not what somebody has looked up
        // since.
        if (!FATURTCP.seek({order.antCODTCPPED})) FATURTCP.table.first();
        if (terms.isEmpty() && !FATURTCP.table.atEnd()) terms = FATURTCP.currentKey().first().toString();
        return;
    }
    order.KTBFATURA.emplace_back().PAR_VECTOPAR = nextPayDayOfContract(order, formerDueDay, znGERAL.DATADIA);
}

// A contract's order has goods of the quotes whose orders it has billed.
QSet<int> quotesOf(const Order& order) {
    QSet<int> quotes{order.campNUMCOTPED};
    for (const Order& grouped : ordersGroupedIn(order))
        if (grouped.campCONTEUDPED != "S") quotes << grouped.campNUMCOTPED;
    quotes.remove(0);
    return quotes;
}

// 0 for none. One that was billed in advance is delivered by the orders that were typed for it since.
int quoteToDeliver(const Order& order) {
    const QSet<int> quotes = quotesOf(order);
    const int quote = quotes.size() == 1 ? *quotes.begin() : 0;
    // The order with which a quote was billed may have been lowered to what the first lorry takes. Where no
    // stock tells what has left, its copy is another sale, unless that order was cancelled.
    const QString& cfop = order.campCODFISPED1;
    const bool staysWithIt =
        order.campNUMCOTPED == quote && (order.campORIGEMPED != "C" || order.isCancelled() ||
                                         isUsualSale(cfop) || IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop));
    // Where its number was voided, or the note denied, the quote was cancelled along, and nobody was asked.
    const bool hasLostQuote = QStringList{"D", "I"}.contains(order.campSITUAPED) && seekQuote(quote);
    const bool takesItsPlace = hasLostQuote || (order.isCancelled() && isCalledOff(quote));
    return isDeliveredByTypedOrders(quote) || (staysWithIt && (isBilledByOwnOrders(quote) || takesItsPlace))
               ? quote
               : 0;
}

// An order delivers one quote at most. What it has of several is still to be delivered by them.
void tellOfSeveralQuotes(const Order& order) {
    QStringList open;
    for (const int quote : quotesOf(order))
        if (isDeliveredByTypedOrders(quote)) open << QString::number(quote);
    open.sort();
    if (open.size() > 1)
        APRESENTA_KMENS("A CÓPIA TEM PRODUTOS DE VÁRIAS COTAÇÕES, ONDE CONTINUAM A ENTREGAR: " +
                        open.join(", ") + "\r\nDiminua lá as quantidades, ou eles serão cobrados novamente.");
}

// Before one of its orders is copied. The next one may take other products.
struct LeftOfQuote {
    bool isAny = false, isOfOrder = false;  // of what that has
    bool isTaken = false;                   // by others, or by the order
    QString products;                       // those first of which something is left: the message may be cut
};
LeftOfQuote leftOfQuote(const Order& order, int quote) {
    if (countLive(order.KTBPEDPRODUTOS) == 0) return {};
    const WaitingProducts waiting = orderedOfQuoted(quote);
    std::optional<WaitingProducts> billed;  // reads all that the quote's orders have: only if it matters
    SentGoods sent(quote);
    const auto asText = [](double quantity) { return TRANSF(quantity, "@T 99,999,999.999").trimmed(); };
    LeftOfQuote all;
    QString delivered;
    forEachItem(*cursorByKey(DMFATURA.TBFATURPEM), quote, "C", [&](const Cursor& item) {
        const QString product = item.text("CODMATPEM");
        const auto* line = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(order.KTBPEDPRODUTOS, product);
        const double quoted = item.number("QTDITEPEM");
        double left = leftToOrder(item, waiting[product]);
        // What the customer has already is left until it is sold to him.
        if (line && sent.include(product, order.cfopOf(*line), line->PEM_CODTDEPEM)) {
            if (!billed) billed = billedForQuote(quote, 0);
            left = qMax(left, FLOAT_ROUND(quoted - billed->value(product), 3));
        }
        all.isAny |= left != 0;
        all.isOfOrder |= line && left != 0;
        if (!line && left == 0) return;
        QString& products = left != 0 ? all.products : delivered;
        products += "\r\n" + product + ": " + asText(left);
        if (!line) return;
        all.isTaken |= left < FLOAT_ROUND(qMin(line->PEM_QTDITEPEM, quoted), 3) &&
                       isDelivered(order.cfopOf(*line), line->PEM_ISMOVESTPEM);  // or it is billed in advance
        if (line->PEM_QTDITEPEM > left) products += " (a cópia leva " + asText(line->PEM_QTDITEPEM) + ")";
    });
    all.products += delivered;
    return all;
}

// The next part of a quote is often a copy of the last one. Without the quote it would be no delivery, and
// what it takes to the customer would be billed again with the rest. The copy of a cancelled one is for the
// quote, unless others have taken its place: then it may as well be another sale.
int quoteOfCopy(const Order& order) {
    const bool takesItsPlace = order.isCancelled();
    const int quote = quoteToDeliver(order), unasked = takesItsPlace ? quote : 0;
    if (quote == 0 || order.campTIPONFPED != "S") return unasked;
    const LeftOfQuote left = leftOfQuote(order, quote);
    if (takesItsPlace ? !left.isTaken : !left.isAny) return unasked;
    // Without anything that is left it is the next delivery only if something else is typed into it.
    const QString proposed = takesItsPlace || left.isOfOrder ? "" : "N_";
    const bool isForIt =
        SIM_NAO(QString(takesItsPlace ? "Outros pedidos já levam produtos da cotação de venda %1. A entregar:"
                                      : "A cotação de venda %1 deste pedido ainda tem produtos a entregar:")
                        .arg(quote) +
                    left.products + "\r\nSe não for da cotação, a cópia será cobrada além dela.",
                proposed + "A cópia é mais uma entrega da cotação ?");
    return isForIt ? quote : 0;
}

// A month's limit counts a note until it is cancelled.
bool changesWithholdingOfCopy(const Order& note) {
    const auto isOfThisMonth = [](const QDate& day) {
        return day.toString("yyyyMM") == znGERAL.DATADIA.toString("yyyyMM");
    };
    auto base = [copy = note](const QList<Order>& cancelled) mutable {
        PreviewedBilling().withhold(copy, cancelled);
        double sum = 0;
        for (const TKTBFATURA& instalment : copy.KTBFATURA) sum += instalment.PAR_VALBASCSO;
        return cents(sum);
    };
    return note.campSITUAPED == "S" && isOfThisMonth(note.campDATCONTPED) && base({}) != base({note});
}

// Who copies it is asked whether that is the next delivery.
bool mayCopyDeliver(const Order& order, int quote) {
    return order.campTIPONFPED == "S" && quoteToDeliver(order) == quote && leftOfQuote(order, quote).isAny;
}

// Many a clerk copies a wrong note first, and cancels it then. What was the note's would be nobody's.
QString tellWhatStaysBehind(const Order& order) {
    QStringList kept;
    Order copy = order;
    moveToThisMonth(copy);
    if (copy.campMESREFFAT != order.campMESREFFAT)
        kept << QString("a cobrança de %1 (a cópia será de %2)").arg(order.campMESREFFAT, copy.campMESREFFAT);
    if (order.campCODTCPPED.isEmpty() || order.campDBASFATPED > znGERAL.DATADIA)
        kept << "o vencimento em " + TznOBRVCL::DTOC(order.campVECTOPED);
    // Too late to cancel it: the sale is repeated.
    const bool isOldSale = order.campCONTEUDPED == "M" && order.campSITUAPED == "S" &&
                           order.campDATCONTPED <= znGERAL.DATADIA.addDays(-7);
    for (const int quote : quotesOf(order)) {
        if (!seekQuote(quote)) continue;
        const bool isForNext = mayCopyDeliver(order, quote);
        const auto staysBehind = [&](auto each) { return expenseOfNextDelivery(order, each) < order.*each; };
        if (!isForNext && !isOldSale) kept << QString("a cotação de venda %1").arg(quote);
        if (isForNext && std::ranges::any_of(kExpenses, staysBehind))
            kept << QString("as despesas da cotação de venda %1").arg(quote);
    }
    if (const QString advance = advanceOf(order); !advance.isEmpty()) kept << "o adiantamento " + advance;
    if (wasReceivedForExport(order)) kept << "a nota com que os produtos vieram para exportação";
    if (changesWithholdingOfCopy(order)) kept << "o que conta no limite mensal das retenções";
    if (kept.isEmpty()) return {};
    const QString text = "\r\n\r\nFicam com o pedido copiado: " + kept.join(", ") + '.';
    if (isOldSale) return text;
    return text + "\r\nPara substituí-lo, responda Não e " +
           (order.campSITUAPED == "S" || order.campNUMNFEPED != 0 ? "cancele-o primeiro." : "altere-o.");
}

QString tellOfSameMonth(const Order& order) {
    if (!isWaitingContractBill(order)) return {};
    return "\r\n\r\nA cópia também cobrará o contrato de " + order.campMESREFFAT +
           ".\r\nPara cobrar outro mês, responda Não e gere os pedidos dele.";
}

// Last month's emergency call is no part of this month's bill, nor is the coffee that went with it.
QString extraWorkOf(const Order& bill) {
    if (std::ranges::none_of(bill.KTBPEDSERVICOS, isContracted)) return {};
    QStringList extra;
    const auto add = [&extra](const TTKTBPEMSERePRO& line) {
        extra << line.PEM_TBDESCRMATSER.value(0) + " (" + moneyText(line.PEM_VALITEPEM) + ")";
    };
    for (const auto& line : liveLines(bill.KTBPEDSERVICOS))
        if (!isContracted(line)) add(line);
    for (const auto& line : liveLines(bill.KTBPEDPRODUTOS)) add(line);
    return extra.join(", ");
}

// The months of a cancelled one are checked when its copy is written.
QString tellWhatIsChargedTwice(const Order& order) {
    if (isWaitingContractBill(order)) return {};
    QStringList remarks;
    if (order.isCancelled()) {
        remarks << remarkOnOtherCopy(order);
    } else {
        Order copy = order;
        moveToThisMonth(copy);
        remarks = remarksOnMonthsOfCopy(copy);
        if (const QString extra = extraWorkOf(order); !extra.isEmpty())
            remarks << "A cópia cobra outra vez o que não é do contrato: " + extra;
    }
    const QString text = remarks.join("\r\n");
    return text.isEmpty() ? text : "\r\n\r\n" + text;
}

// The copy of a bill in advance delivers what has ended since. Left as it is, it would sell that once more.
QString tellWhatIsSoldNoMore(const Order& order) {
    QStringList ended;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(order.cfopOf(line)) && hasEnded(line))
            ended << line.PEM_CODMATPEM;
    if (ended.isEmpty()) return {};
    return "\r\n\r\nInativo ou bloqueado para venda: " + ended.join(", ") +
           ".\r\nA cópia só serve para entregar o que já foi cobrado. Informe nela o CFOP da entrega.";
}

// Prices of a quoted order came from the lists, or were typed, as the quote had them. Returns what the quote
// asked of each list price: 0.93 with a discount of 7 %.
QMap<QString, double> takePricesOfQuote(TKTBPEMSERePRO& products, int quote) {
    QMap<QString, double> shares;
    if (quote == 0) return shares;
    for (auto& line : products) {
        QChar& by = proposerOf(line, ProposedOfProduct::Price);
        if (by != kOfQuote) continue;
        const PriceInQuote quoted = priceInQuote(quote, line);
        by = quoted.isTyped && (quoted.share < 1 || line.PEM_CODPREPEM.isEmpty()) ? kTyped : kUsual;
        if (quoted.share < 1) shares[line.PEM_CODMATPEM] = quoted.share;
    }
    return shares;
}

// What is left of the quote is delivered at its prices. Who copies it for something else is told later.
QString tellOfFormerPrices(const Order& order, bool isAnotherSale = false) {
    if (order.isCancelled() || order.campTIPONFPED != "S") return {};
    const int quote = order.campNUMCOTPED;
    if ((quote != 0 && mayCopyDeliver(order, quote)) != isAnotherSale) return {};
    TKTBPEMSERePRO products = order.KTBPEDPRODUTOS;
    const QMap<QString, double> shares = takePricesOfQuote(products, quote);
    const auto valueToday = [&](TTKTBPEMSERePRO line) {
        const QString cfop = order.cfopOf(line);
        if (!isSoldAnew(cfop) || isFree(cfop)) return 0.0;
        const bool isHisOwn = proposerOf(line, ProposedOfProduct::Price) == kOfCustomer;
        if (isHisOwn) line.PEM_CODPREPEM.clear();  // chosen for a former one
        const double price = listPriceOf(line, order.campCODCLIPED, {}, Quotations::OrTheLast);
        return cents(price * shares.value(line.PEM_CODMATPEM, 1) * line.PEM_QTDITEPEM /
                     unitsOfPrice(line.PEM_UNIVALPEM));
    };
    return remarkOnFormerPrices(products, valueToday);
}

// Beside what is sold. Packaging and a customer's own goods go with each delivery. A discount in reais may
// have been for what was broken the day before.
QString tellWhatIsGivenAgain(const Order& order) {
    // The customer had paid this one elsewhere, or it made up for something.
    if (order.campMEIOPAGPED == "90") return "\r\n\r\nVai outra vez: tudo sem cobrança (90 - Sem Pagamento)";
    // Lent, given, a sample, shown, or replaced.
    const QStringList operations{".908", ".910", ".911", ".912", ".949"};
    const int quote = order.campNUMCOTPED;
    const bool keepsDiscounts = quote == 0 || !mayCopyDeliver(order, quote);  // else it has its prices
    QStringList given;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString cfop = order.cfopOf(line);
        if (operations.contains(operationOf(cfop)))
            given << line.PEM_CODMATPEM + " sem cobrança";
        else if (keepsDiscounts && line.PEM_VALDCOMPEM != 0 && isSoldAnew(cfop))
            given << line.PEM_CODMATPEM + " com desconto de " + moneyText(line.PEM_VALDCOMPEM);
    }
    return given.isEmpty() ? QString() : "\r\n\r\nVai outra vez: " + given.join(", ");
}

// The next customer gets another lot, or another bicycle. What was lent comes back as it was.
QString tellOfSerialNumbers(const Order& order) {
    QStringList numbered;
    for (const auto& line : liveLines(order.KTBPEDPRODUTOS))
        if (countOfLines(line.PEM_TBINFADICPROD) > 0) numbered << line.PEM_CODMATPEM;
    return numbered.isEmpty()
               ? QString()
               : "\r\n\r\nA cópia mantém as informações adicionais, como lotes e números de série: " +
                     numbered.join(", ");
}

// A customer who brings something back each week had bought it under another note, maybe at another price. A
// till's sale has a coupon of its own, too.
QString tellOfOldDocuments(const Order& order) {
    if (order.KIS_NFdeIMPORTACAO)
        return "\r\n\r\nA cópia terá a declaração e os impostos desta importação.\r\nPara outra, digite-os de novo, também em cada produto.";
    const bool refersToNote =
        order.campNFREFEPED != 0 || (!order.campIDEREFEPED.isEmpty() && !wasReceivedForExport(order));
    if (!refersToNote) return {};
    return "\r\n\r\nA cópia terá o mesmo documento referenciado.\r\nPara outro, digite-o na aba Finalidade.";
}

bool wantsCopy(const Order& order, int newNumber) {
    const QString number = QString::number(order.campNUMEROPED);
    QString remarks = tellOfSameMonth(order) + tellWhatIsChargedTwice(order);
    const bool isSale = order.campTIPONFPED == "S" && isSold(order);
    if (isSale)
        remarks += remarkOnFormerCodes(order.campCODCLIPED, order.campORIGENSPED, order.campCODTCPPED,
                                       order.campCODVENPED);
    if (!order.isCancelled()) {  // the copy of which takes its place
        remarks += tellWhatIsSoldNoMore(order) + tellOfFormerPrices(order);
        if (isSale) remarks += tellWhatIsGivenAgain(order) + tellOfSerialNumbers(order);
        remarks += tellOfOldDocuments(order) + tellWhatStaysBehind(order);
    }
    return SIM_NAO(
        "    Pedido selecionado: " + number + "\r\n Condição de pagamento: " + order.campCODTCPPED +
            "\r\n   Valor do Pedido(R$): " + moneyText(order.campVALCONTPED) +
            "\r\n     Código do Cliente: " + order.campCODCLIPED + "\r\nReferência Compromisso: " +
            (order.isCancelled() ? referenceToKeep(order) : order.campPREREFEPED) +
            purchaseOrdersToCopy(order.campNUMPCOPED, order.KTBPEDPRODUTOS, "\r\n      ") +
            "\r\n    Novo No. do Pedido: " + (newNumber ? QString::number(newNumber) : "Sequencial") +
            remarks,
        "N_Confirma Duplicação do Pedido " + number + " ?");
}

void tellOfExpenses(const char* text, double former, const Order& copy) {
    APRESENTA_KMENS(QString(text).arg(copy.campNUMCOTPED) +
                    QString("\r\nNo pedido copiado: %1. Na cópia: %2.")
                        .arg(moneyText(former), moneyText(copy.expenses())));
}

// An order that was typed for the quote since the other one was cancelled has charged them in its place, or
// one that had charged them is gone.
void repeatExpenses(Order& cancelled) {
    const double former = cancelled.expenses();
    for (const auto expense : kExpenses) cancelled.*expense = expenseToRepeat(cancelled, expense);
    if (cancelled.expenses() < former)
        tellOfExpenses("AS DESPESAS ACESSÓRIAS DA COTAÇÃO %1 JÁ ESTÃO EM OUTRO PEDIDO.", former, cancelled);
}

// The copy of a bill in advance, or of a consignment, may take a part only, which has its part of the discount.
void takeDiscountsIntoPrices(Order& order) {
    for (TTKTBPEMSERePRO& line : liveLines(order.KTBPEDPRODUTOS)) {
        const QString& cfop = order.cfopOf(line);
        const bool leavesInParts =
            IDENTIFICAseCFOPdeFATURAMENTO_ANTECIPADO(cfop) || IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(cfop);
        const double price = priceLessDiscount(line);
        if (!leavesInParts || line.PEM_VALDCOMPEM == 0 || price == 0) continue;  // what is free keeps both
        line.PEM_CUSDIGPEM = price;
        line.PEM_VALDCOMPEM = 0;
        if (order.KISINFVALTOT) restateTypedValue(line, true);
    }
}

void INT_INICIALIZA_PEDIDOnaDUPLICACAO(Order& order) {
    REGISTRA("INT_INICIALIZA_PEDIDOnaDUPLICACAO");
    // The copy of a cancelled order takes its place: what that one was to deliver of a quote is delivered.
    const bool takesItsPlace = order.isCancelled();
    order.replaced = takesItsPlace ? std::make_shared<StoredOrder>(order) : nullptr;
    const QDate formerDueDay = takesItsPlace ? order.campVECTOPED : QDate();
    const QString reference = takesItsPlace ? referenceToKeep(order) : QString();
    const int quote = quoteOfCopy(order);
    if (!takesItsPlace && quote == 0) {
        if (hasCommissionOfQuote(order))
            order.campCOMINFORMADA = "S";
        else if (order.campCOMINFORMADA == "N" && isStageOfQuote(order))
            order.campCOMINFORMADA = "A";
        renewCommission(order.campCODVENPED, order.campCOMIVENPED, order.campCOMINFORMADA);
    }
    if (quote == 0 && order.campNUMCOTPED != 0) {
        APRESENTA_KMENS(tellOfFormerPrices(order, true).trimmed());
        keepWhatWasQuoted(order);
    }
    if (takesItsPlace) tellOfSeveralQuotes(order);
    if (takesItsPlace && quote != 0) repeatExpenses(order);
    order.campORIGEMPED = "P";
    if (takesItsPlace || billsAnothersContract(order))  // which may be cancelled next
        order.campPEDIDOARQ = order.markOfCopies();
    else if (order.campPEDIDOARQ.isEmpty() || Order::modelOf(order.campPEDIDOARQ) != 0)
        order.campPEDIDOARQ = Order::kLike + QString::number(order.campNUMEROPED);
    for (TKTBPEMSERePRO* lines : {&order.KTBPEDPRODUTOS, &order.KTBPEDSERVICOS})
        for (TTKTBPEMSERePRO& line : *lines) {
            line.PEM_FLAGALT = fmINCLUSAO;
            if (!takesItsPlace) line.PEM_CUSDIGANT = 0;  // it was meant for that order
        }
    if (!takesItsPlace && order.campTIPONFPED == "S") takeDiscountsIntoPrices(order);
    moveToToday(order, takesItsPlace);
    forgetIssue(order);
    if (takesItsPlace) order.campPREREFEPED = reference;
    order.campNUMCOTPED = quote;
    if (quote != 0) {
        const auto purchaseOrders = [&order] {
            return purchaseOrdersOf(order.campNUMPCOPED, order.KTBPEDPRODUTOS);
        };
        const QString former = purchaseOrders();
        const double formerExpenses = order.expenses();
        const bool hadTransport = order.campCODFRETPED != kNoTransport;
        takeReviewedTerms(order);
        // Who has typed one lorry's share expects the same for the next one, and who needed none that again.
        if ((formerExpenses != 0 || !hadTransport) && order.expenses() > formerExpenses)
            tellOfExpenses("A CÓPIA COBRA TUDO O QUE FALTA DAS DESPESAS ACESSÓRIAS DA COTAÇÃO %1.",
                           formerExpenses, order);
        if (const QString numbers = purchaseOrders(); numbers != former)
            APRESENTA_KMENS("A CÓPIA TEM O PEDIDO DE COMPRA QUE A COTAÇÃO TEM AGORA: " + numbers);
    }
    followCustomer(order);
    renewTaxes(order);
    takePlate(broughtByCarrier(order), order.campCODTRANPED, order.campORIGENSPED);
    if (!CONTACLI.seek({order.campCODCLIPED})) return;
    takeSalesman(order);
    if (order.campCONTEUDPED != "M") completeServiceOrder(order, formerDueDay);
}

}  // namespace

OrderEntry::OrderEntry() {
    for (const auto& [value, column] : kLastUsed) m_order.*value = installation.text(column);
    const QString cfop = LEITURA_CFOPdaINSTALACAO(KCODFISPADR);
    m_order.antCODFISPED1 = TznOBRVCL::ISSTREMPTY(cfop) ? QString() : cfop;
    bool isNumber = false;
    const int packages = ABREFLAG(flg72a73QTDEPACINS).toInt(&isNumber);
    m_order.antPACQTDEPED = isNumber ? packages : 1;
    m_order.campDESTMERPED = proposedDestination();
    m_order.campCODFRETPED = proposedFreightMode();
}

// The office has one account to collect by, and another station may have named a new one since.
void OrderEntry::readReceivablesCodes() {
    if (znGERAL.IS_I_CONTAS) DEFAULTparaCONTASaRECEBERdePEDIDOS(m_order, arqgerLEITURA);
}

// They are only proposals: one that cannot be written is no loss.
void OrderEntry::rememberDefaults() {
    if (!LOCK_REG(installation)) return;
    for (const auto& [value, column] : kLastUsed) installation.set(column, m_order.*value);
    installation.post();
    static_cast<void>(
        GRAVAFLAG(flg07DESTMERULT, m_order.campDESTMERPED) &&
        GRAVAFLAG(flg10CODFRETINS, m_order.campCODFRETPED) &&
        GRAVAFLAG(flg72a73QTDEPACINS, TznOBRVCL::INTtoSTR_ZEROS(qMin(m_order.antPACQTDEPED, 99), 2)) &&
        ATUALIZA_CFOP_ARQUIVO(KCODFISPADR, m_order.antCODFISPED1));
}

// A loan, a free replacement or a return between sales: the next customer buys.
static bool interruptsSales(const QString& cfop, const QString& former) {
    return !isFree(former) && isFree(cfop);
}

bool OrderEntry::keep(const TmanFATURPED& saved) {
    const Order before = std::exchange(m_order, saved);
    // Services say nothing about the next sale of goods.
    if (saved.campCONTEUDPED == "S") {
        for (const auto value :
             {&Order::antCODFISPED1, &Order::antCODTRANPED, &Order::antPACESPEPED, &Order::antPACMARCPED})
            m_order.*value = before.*value;
        m_order.antPACQTDEPED = before.antPACQTDEPED;
        m_order.campDESTMERPED = before.campDESTMERPED;
        m_order.campCODFRETPED = before.campCODFRETPED;
    }
    // Nor does a quote, whose CFOP may have been one for gifts.
    if (saved.campNUMCOTPED != 0) {
        m_order.campCODFRETPED = before.campCODFRETPED;
        // The usual mode may need a carrier, though this delivery had none.
        if (m_order.antCODTRANPED.isEmpty()) m_order.antCODTRANPED = before.antCODTRANPED;
    }
    const Origin cfop = originOf(saved.campORIGENSPED, Brought::Cfop);
    if (cfop == Origin::Quote || cfop == Origin::Register ||
        (cfop == Origin::Typed && hasMainCfopOfQuote(saved)) ||
        interruptsSales(m_order.antCODFISPED1, before.antCODFISPED1))
        m_order.antCODFISPED1 = before.antCODFISPED1;
    // Nor do the terms of what was given away, or of a contract without any: the next customer pays.
    if (saved.campMEIOPAGPED == "90" || saved.campCODTCPPED.isEmpty())
        m_order.antCODTCPPED = before.antCODTCPPED;
    // Nor does a destination that the customer, a quote or an import has decided.
    if (saved.KIS_NFdeIMPORTACAO || !isDestinationChosen(saved.campCODCLIPED) ||
        saved.campDESTMERPED == quotedDestination(saved))
        m_order.campDESTMERPED = before.campDESTMERPED;
    // Where the CFOP or the service has an event, another one was meant for this order alone.
    m_order.defcliCODEVEPED =
        accountingEventFor(saved).isEmpty() ? saved.defcliCODEVEPED : before.defcliCODEVEPED;
    rememberDefaults();
    if (znGERAL.IS_I_CONTAS) rememberReceivablesCodes(m_order, before);
    return seekOrder(orders, saved.campNUMEROPED);
}

bool OrderEntry::FATURPED_INCALT(TfmINCALT mode) {
    REGISTRA("FATURPED_INCALT - " + OBR_TRTfmINCALT(mode));
    readReceivablesCodes();
    return mode == fmINCLUSAO ? include() : !orders.atEnd() && alter();
}

bool OrderEntry::include() {
    offerNewDay();
    const QString content = chooseContent();
    if (content.isEmpty()) return false;
    Order order = newOrderAfter(m_order, content);
    DocumentNumbers numbers(NumberSeries::Orders);
    order.campNUMEROPED = numbers.draw();
    if (order.campNUMEROPED == 0) return false;
    if (typeOrder(order, fmINCLUSAO, numbers)) return keep(order);
    numbers.giveBack();
    return false;
}

bool OrderEntry::alter() {
    Order order = m_order;
    FATURPED_PREPVAR(order, fmALTERACAO);
    if (order.campSITUAPED != "N") return correctIssuedOrder(order);
    if (order.campORIGEMPED == "C" && !mayAlterOrderOfQuote(order)) return false;
    followCustomer(order);
    if (TznADM::NFe_ISPROTOCOLOEMPTY(order.campPROTNFEPED))
        APRESENTA_KMENS(warningOfOtherUnits(order.KTBPEDPRODUTOS));
    renewProposals(order);
    if (TznADM::NFe_ISPROTOCOLOEMPTY(order.campPROTNFEPED)) {
        takeMissingPurchaseOrder(order);
        takeCorrectedRate(order);
    }
    return typeOrder(order, fmALTERACAO, DocumentNumbers(NumberSeries::Orders)) &&
           seekOrder(orders, order.campNUMEROPED);
}

static bool isLent(const QString& cfop) {
    return IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(cfop) ||
           (IDENTIFICAseCFOPcomRETORNO(cfop) && !IDENTIFICAseCFOPdeRETORNOaTERCEIROS(cfop));
}

// A product that can't be sold now is refused, as in a typed order, and not all the others with it. But what
// was lent or given beside goods doesn't go without them.
static bool takeWhatCanBeSold(Order& order) {
    TKTBPEMSERePRO& products = order.KTBPEDPRODUTOS;
    const bool wasSold = isSold(order),
               hadUsualRegistration =
                   !order.INSSUBTPED.isEmpty() && order.INSSUBTPED == usualSubstituteRegistration(order);
    LeftOut left;
    const bool hasTaxesOfToday = order.purposeNumber() == 1 && !returnedNote(order);
    products.removeIf([&](const TTKTBPEMSERePRO& line) {
        const auto leaveOut = [&line](QStringList& why) {
            why << line.PEM_CODMATPEM;
            return true;
        };
        // What takes the place of a cancelled note was sold with that: he may have the last piece already.
        const bool isReleased = order.replaced || !isSoldAnew(order.cfopOf(line)) || isReleasedAgain(line);
        if (!isReleased) return leaveOut(left.ended);
        // Its IPI may have become 0 since, say: that needs another CFOP.
        const QString fault = hasTaxesOfToday && ESTOQMAT.seek({line.PEM_CODMATPEM})
                                  ? faultOfTaxes(order, line, {})
                                  : QString();
        if (!fault.isEmpty()) return leaveOut(left.untaxed[fault]);
        // Shortages are told together, unless the clerk decides about each.
        if (hasStockFor(order, line, msgSEM_MENSAGEM) && hasStockFor(order, line)) return false;
        const QString& cfop = order.cfopOf(line);
        left.areLent |= isLent(cfop);
        left.areSent |= IDENTIFICAseCFOPdeVENDAsemREMESSA(cfop);
        return leaveOut(left.missing);
    });
    if (left.isEmpty()) return true;
    const QString former = order.campCODFISPED1;
    order.campCODFISPED1 = mainCfopOfItems(former, products);
    if (order.campCODFISPED1 != former) left.mainCfop = order.campCODFISPED1;
    renewNature(order, former);
    if (hadUsualRegistration) order.INSSUBTPED = usualSubstituteRegistration(order);
    const bool isAnyLeft = !products.isEmpty() && isSold(order) == wasSold;
    // Whoever copies it may want the machine back that was lent beside them.
    if (!isAnyLeft)
        for (const auto& line : products) left.areLent |= isLent(order.cfopOf(line));
    return left.accept(isAnyLeft);
}

bool OrderEntry::FATURPED_DUPLICACAO(int newNumber) {
    REGISTRA("FATURPED_DUPLICACAO");
    if (orders.atEnd()) return false;
    offerNewDay();
    readReceivablesCodes();
    const TznADM::QuotedRun quotations;  // a missing one is asked for once, not for each product
    Order order = m_order;
    FATURPED_PREPVAR(order, fmDUPLICACAO);
    if (!wantsCopy(order, newNumber) || !CONTACLI.DBSEEK(order.campCODCLIPED) ||
        !CLI_VERIFICAseLIBERADOparaFATURAMENTO())
        return false;
    const bool hadCfopOfQuote = originOf(order.campORIGENSPED, Brought::Cfop) == Origin::Quote;
    INT_INICIALIZA_PEDIDOnaDUPLICACAO(order);
    if (!takeWhatCanBeSold(order)) return false;
    DocumentNumbers numbers(NumberSeries::Orders);
    order.campNUMEROPED = newNumber != 0 ? newNumber : numbers.draw();
    if (order.campNUMEROPED == 0) return false;
    if (FATURPED_MANUT_KMENS(order, fmINCLUSAO, numbers)) {
        // The copy may have left the quote, but what was quoted says nothing about the next sale.
        if (hadCfopOfQuote) order.antCODFISPED1 = m_order.antCODFISPED1;
        return keep(order);
    }
    if (newNumber == 0) numbers.giveBack();
    return false;
}

bool FATURHPE_INCALT() {
    REGISTRA("FATURHPE_INCALT");
    if (DMFATURA.TBFATURHPE.atEnd()) return false;
    Order order;
    FATURHPE_PREPVAR(order);
    return correctOrderOfHistory(order);
}
