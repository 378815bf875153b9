#include "orders/quotes/quote_save.h"

#include "billing_tables/billing_parameters.h"
#include "billing_tables/carriers.h"
#include "billing_tables/services/municipal_services.h"
#include "finance/registers/currencies.h"
#include "framework/net/mail_settings.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/contact_data.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/calculation/order_values.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivables.h"
#include "orders/quotes/quote_lines.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_fields.h"
#include "orders/saving/proposals.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/fiscal/cfop.h"

using TznOBRVCL::DTOC;

namespace {

using Quote = TmanFATURCTV;
using Line = TTKTBPEMSERePRO;

// What is lent has no discount: its value is no price.
QString discountCodeOf(const Quote& quote) {
    TKTBPEMSERePRO products = quote.KTBCTVPRODUTOS;
    for (Line& line : products)
        if (isFree(quote, line)) line.CTV_DESMAXCTV = 0;
    return ::discountCodeOf(products, &Line::CTV_PRECOVENCTV, &Line::CTV_DESMAXCTV);
}

bool sellsWhatWasFree(const Quote& quote, const StoredQuote& saved) {
    return std::ranges::any_of(liveLines(quote.KTBCTVPRODUTOS), [&](const Line& line) {
        const Line* former = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(saved.KTBCTVPRODUTOS, line.PEM_CODMATPEM);
        return former && isFree(saved, *former) && !isFree(quote, line);
    });
}

void complete(Quote& quote) {
    const bool hasProducts = quote.CTV_RETORNA_QTDE_PRODUTOS() > 0;
    const bool hasServices = quote.CTV_RETORNA_QTDE_SERVICOS() > 0;
    quote.CONTEUDCTV = hasProducts ? (hasServices ? "A" : "M") : (hasServices ? "S" : "");
    quote.CALCULA_VALOR_TOTALdaCOTACAO();
    const auto terms = readPaymentCondition(quote.CODTCPCTV);
    quote.FORMAPGCTV = terms ? terms->INFOPAGTCP : QString();
    const auto& saved = quote.asLoaded;
    // An approval was for that customer, for prices in that currency, and not for those of gifts.
    const bool isForSame = saved && saved->CODCLICTV == quote.CODCLICTV &&
                           saved->CODMOECTV == quote.CODMOECTV && !sellsWhatWasFree(quote, *saved);
    if (quote.campCODDESCTV != "A" || !isForSame) {
        quote.campCODDESCTV = discountCodeOf(quote);
        // What else is quoted by now needs none as long as it is within the limit itself.
        if (quote.campCODDESCTV == "F" && isForSame && saved->campCODDESCTV == "A") {
            Quote others = quote;
            others.KTBCTVPRODUTOS.removeIf(
                [&](const Line& line) { return agreedLine(saved->KTBCTVPRODUTOS, line); });
            if (discountCodeOf(others) != "F") quote.campCODDESCTV = "A";
        }
    }
    if (saved) followPurchaseOrder(quote.KTBCTVPRODUTOS, quote.NUMPCOCTV, saved->NUMPCOCTV);
    quote.MATBASFATC = billingBaseOf(quote);
    for (Line& line : liveLines(quote.KTBCTVPRODUTOS))
        if (line.PEM_NUMPCOPEM.isEmpty()) line.PEM_NUMPCOPEM = quote.NUMPCOCTV;
}

bool isBlankOrExists(const Register& codes, const QString& code) {
    return codes.DBSEEK(code, msgSEM_MENSAGEM, tpinfOPCIONAL);
}

OrderFault checkNumber(const Quote& quote) {
    if (quote.NUMCOTCTV == 0) return {"NÚMERO DA COTAÇÃO DE VENDA NÃO FOI INFORMADO.", "NUMCOTCTV"};
    return {quote.asLoaded ? QString() : objectionToNewQuoteNumber(quote.NUMCOTCTV), "NUMCOTCTV"};
}

// Leaves the customers on the quote's.
OrderFault INT_CONSISTE_BLOCO_GERAL(const Quote& quote) {
    REGISTRA("INT_CONSISTE_BLOCO_GERAL");
    if (quote.DATSOLCTV.isNull()) return {"DATA DA COTAÇÃO DE VENDA NÃO FOI INFORMADA.", "DATSOLCTV"};
    if (TznOBRVCL::ISSTRSPACE(QString(quote.HORSOLCTV).remove(':')))
        return {"HORA DA COTAÇÃO DE VENDA NÃO FOI INFORMADA.", "HORSOLCTV"};
    if (!CONTACLI.DBSEEK(quote.CODCLICTV, msgSEM_MENSAGEM)) return {KMENS_GERAL, "CODCLICTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.NOMSOLCTV))
        return {"NOME DO SOLICITANTE NÃO FOI INFORMADO.", "NOMSOLCTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.CODVENCTV) && ABREFLAG(flg16EMPTEMVEN) == "S")
        return {"CÓDIGO DO VENDEDOR NÃO FOI INFORMADO.", "CODVENCTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.TURNOPRCTV) && ABREFLAG(flg24TURNOPRINS) == "S")
        return {"TURNO DE PRODUCAO DA COTAÇÃO DE VENDA NÃO FOI INFORMADO.", "TURNOPRCTV"};
    if (!CONSISTENCIAePADRONIZACAO_TELEFONE(quote.TELEFOCTV, tpinfOPCIONAL, tiptelTELEFONE))
        return {KMENS_GERAL, "TELEFOCTV"};
    if (!CONSISTENCIAePADRONIZACAO_TELEFONE(quote.FAXCTV, tpinfOPCIONAL, tiptelFAX))
        return {KMENS_GERAL, "FAXCTV"};
    if (!VALIDA_CAMPOdeEMAIL(quote.EMAILCTV, tpinfOPCIONAL)) return {KMENS_GERAL, "EMAILCTV"};
    if (!quote.CONTEUDCTV.isEmpty()) return {};
    return {"NENHUM PRODUTO OU SERVIÇO FOI INFORMADO PARA A COTAÇÃO DE VENDA. PRECISA PELO MENOS UM DELES.",
            kItemsField};
}

bool isBeforeQuote(const QDate& day, const Quote& quote) {
    return !day.isNull() && day < quote.DATSOLCTV;
}

OrderFault checkValidityAndDeparture(const Quote& quote) {
    if (isBeforeQuote(quote.DATVALCTV, quote))
        return {
            "DATA DA VALIDADE DA COTAÇÃO DE VENDA ANTERIOR A DATA DA COTAÇÃO DE VENDA. NÃO PODE.\r\n"
            "Data da validade: " +
                DTOC(quote.DATVALCTV),
            "DATVALCTV"};
    const QString departure = " NÃO PODE.\r\nData da Saída: " + DTOC(quote.DSAIMERCTV);
    if (isBeforeQuote(quote.DSAIMERCTV, quote))
        return {"DATA DA SAÍDA ANTERIOR A DATA DA COTAÇÃO DE VENDA." + departure, "DSAIMERCTV"};
    if (quote.DSAIMERCTV <= quote.DATSOLCTV.addDays(30)) return {};
    return {"DATA DA SAÍDA PORTERIOR A DATA DA COTAÇÃO DE VENDA MAIS 30 DIAS." + departure, "DSAIMERCTV"};
}

OrderFault checkPayment(const Quote& quote) {
    if (!isBlankOrExists(FATURTCP, quote.CODTCPCTV)) return {KMENS_GERAL, "CODTCPCTV"};
    if (!TznOBRVCL::ISSTRSPACE(quote.CODTCPCTV) && quote.DBASFATCTV.isNull())
        return {"DATA BASE PARA CÁLCULO DO FATURAMENTO NÃO FOI INFORMADA.", "DBASFATCTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.CODTCPCTV) && !quote.DBASFATCTV.isNull())
        return {"DATA BASE PARA CÁLCULO DO FATURAMENTO FOI INFORMADA SEM A RESPECTIVA CONDIÇÃO DE PAGAMENTO.",
                "DBASFATCTV"};
    const QDate due = APURA_VALORESdasPARCELAS(quote).first().due;
    if (!isBeforeQuote(due, quote)) return {};
    return {"VENCIMENTO DA 1a. PARCELA MENOR QUE DATA DA COTAÇÃO DE VENDA.\r\nData da Cotação: " +
                DTOC(quote.DATSOLCTV) + "\r\nData do Vencimento: " + DTOC(due),
            "DBASFATCTV"};
}

OrderFault checkDelivery(const Quote& quote) {
    if (isBeforeQuote(quote.DATPRACTV, quote))
        return {
            "DATA DO PRAZO DE ENTREGA ANTERIOR A DATA DA COTAÇÃO DE VENDA. NÃO PODE.\r\nPrazo de entrega: " +
                DTOC(quote.DATPRACTV),
            "DATPRACTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.OBSPAGCTV))
        return {"OBSERVAÇÃO SOBRE AS CONDIÇÕES DE PAGAMENTO NÃO FOI INFORMADA PARA A COTAÇÃO DE VENDA.",
                "OBSPAGCTV"};
    if (!quote.DATPRACTV.isNull() || !TznOBRVCL::ISSTRSPACE(quote.OBSPRACTV)) return {};
    return {"NÃO FOI INFORMADO O PRAZO DE ENTREGA. PRECISA TER OU A DATA OU UMA OBSERVAÇÃO.", "DATPRACTV"};
}

OrderFault INT_CONSISTE_DADOSdoFATURAMENTO(const Quote& quote) {
    REGISTRA("INT_CONSISTE_DADOSdoFATURAMENTO");
    if (!isBlankOrExists(CONTAMOE, quote.CODMOECTV)) return {KMENS_GERAL, "CODMOECTV"};
    if (!TznOBRVCL::ISSTRSPACE(quote.CODMOECTV) && quote.DATCOTCTV.isNull())
        return {
            "NÃO FOI INFORMADA A DATA DA COTAÇÃO DE VENDA. QUANDO SE INFORMA UMA MOEDA A DATA DA COTAÇÃO É OBRIGATORIA.",
            "DATCOTCTV"};
    if (TznOBRVCL::ISSTRSPACE(quote.CODMOECTV) && !quote.DATCOTCTV.isNull())
        return {"FOI INFORMADA A DATA DA COTAÇÃO SEM A INFORMAÇÃO DE UMA MOEDA. NÃO PODE.", "DATCOTCTV"};
    if (!isBlankOrExists(LIVROFIS, quote.CODFISCTV)) return {KMENS_GERAL, "CODFISCTV"};
    return {faultOfDestination(quote.DESTMERCTV), "DESTMERCTV"};
}

OrderFault checkPlaceOfService(const Quote& quote) {
    if (CONSISTE_MUNICIPIOdaPRESTACAO(quote.CODSERCTV, quote.MUNPRECTV)) return {};
    return {KMENS_GERAL, "MUNPRECTV"};
}

OrderFault INT_CONSISTE_DADOSdosVOLUMES(const Quote& quote) {
    REGISTRA("INT_CONSISTE_DADOSdosVOLUMES");
    if (!FATURTRA_KMENS_FRETE(quote.campCODFRETCTV, quote.campVALFRECTV)) return {KMENS_GERAL, "CODFRETCTV"};
    if (!isBlankOrExists(FATURTRA, quote.campCODTRANCTV)) return {KMENS_GERAL, "CODTRANCTV"};
    if (CONSISTE_PLACAeESTADO(quote.campPLACACTV, quote.campESTPLACCTV)) return {};
    return {KMENS_GERAL, isWholePlate(quote.campPLACACTV) ? "ESTPLACCTV" : "PLACACTV"};
}

OrderFault checkProductLines(const Quote& quote) {
    QStringList unknown;
    QString fault;
    for (const Line& line : liveLines(quote.KTBCTVPRODUTOS)) {
        const QString mismatch = faultOfPurchaseOrder(line);
        if (!ESTOQMAT.seek({line.PEM_CODMATPEM}))
            unknown << line.PEM_CODMATPEM;
        else if (!mismatch.isEmpty())
            fault = mismatch;
        else if (line.PEM_CUSDIGPEM <= 0)
            fault = "VALOR UNITÁRIO DO PRODUTO NÃO FOI INFORMADO.\r\nProduto: " + line.PEM_CODMATPEM;
    }
    if (!unknown.isEmpty())
        fault = "PRODUTO(S) INEXISTENTE(S) NO CADASTRO DE PRODUTOS: " + unknown.join(", ");
    return {fault, kItemsField};
}

// An offer need not know of its shipment yet.
OrderFault checkExport(const Quote& quote) {
    const bool isGiven =
        !quote.LOCEXTCTV.isEmpty() || !quote.ESTEXTCTV.isEmpty() || !quote.DATEXTCTV.isNull();
    if (!isGiven || !IDENTIFICAseCFOPdeEXPORTACAO(quote.CODFISCTV)) return {};
    return faultOfShipment(quote.LOCEXTCTV, quote.ESTEXTCTV, quote.DATEXTCTV,
                           {"LOCEXTCTV", "ESTEXTCTV", "DATEXTCTV"});
}

// The first fault is the one that is told.
constexpr struct {
    int tab;
    OrderFault (*check)(const Quote&);
} kChecks[] = {
    {4, checkPlaceOfService},
    {0, checkNumber},
    {0, INT_CONSISTE_BLOCO_GERAL},
    {1, checkValidityAndDeparture},
    {1, checkPayment},
    {1, checkDelivery},
    {2, INT_CONSISTE_DADOSdoFATURAMENTO},
    {5, INT_CONSISTE_DADOSdosVOLUMES},
    {0, checkProductLines},
    {2, checkExport},
};

// What its production order tells the workshop.
auto toProduce(const StoredQuote& quote) {
    QList<std::tuple<QString, double, QStringList>> products;
    for (const Line& line : liveLines(quote.KTBCTVPRODUTOS))
        products.emplace_back(line.PEM_CODMATPEM, line.PEM_QTDITEPEM, line.CTV_TBDESCRMATSER);
    return std::tuple(products, quote.DATPRACTV, quote.TURNOPRCTV);
}

// A run for all quotes leaves it out, or the consolidated order would have the whole of it made once more.
void tellOfPrintedOrder(const StoredQuote& before, const Quote& quote) {
    const auto record = recordOfQuote(quote.NUMCOTCTV);
    if (!record || record->isEmpty("EMIPROCTV") || toProduce(before) == toProduce(quote)) return;
    APRESENTA_KMENS("A ORDEM DE PRODUÇÃO DESTA COTAÇÃO FOI IMPRESSA ANTES DA ALTERAÇÃO, EM " +
                    DTOC(record->date("EMIPROCTV")) +
                    ".\r\nPara imprimi-la novamente, informe o número da cotação na emissão.");
}

// A load that waits for its note may have to leave with what was agreed on since.
void tellOfWaitingOrders(const Quote& quote, const QString& remark,
                         const std::function<bool(const Cursor& order)>& hasFormer) {
    QStringList orders;
    forEachOrderOf(quote.NUMCOTCTV, 0, [&](const Cursor& order) {
        if (order.text("SITUAPED") == "N" && !isDeliveredLater(order.text("CODFISPED1")) && hasFormer(order))
            orders << order.text("NUMEROPED");
    });
    if (!orders.isEmpty())
        APRESENTA_KMENS("PEDIDOS AINDA SEM NOTA CONTINUAM COM " + remark + ": " + orders.join(", "));
}

void tellOfFormerPrices(const StoredQuote& before, const Quote& quote) {
    TKTBPEMSERePRO former = before.KTBCTVPRODUTOS;
    former.removeIf([&](const Line& line) {
        const Line* now = PEM_PESQUISA_PRODUTOnaTABELAporCODIGO(quote.KTBCTVPRODUTOS, line.PEM_CODMATPEM);
        return !now || now->PEM_CUSUNIPEM == line.PEM_CUSUNIPEM;
    });
    if (former.isEmpty()) return;  // without reading the orders
    const auto item = cursorByKey(DMFATURA.TBFATURPEM);
    tellOfWaitingOrders(
        quote, "O PREÇO ANTERIOR DA COTAÇÃO. SE O NOVO TAMBÉM VALE PARA ELES, INFORME-O NOS PRODUTOS",
        [&](const Cursor& order) {
            return std::ranges::any_of(former, [&](const Line& line) {
                const double price = line.PEM_CUSUNIPEM * quotedRateOf(order);
                return item->seek({order.integer("NUMEROPED"), "M", line.PEM_CODMATPEM}) &&
                       FLOAT_ROUND(item->number("CUSUNIPEM"), 4) == FLOAT_ROUND(price, 4);  // as it is typed
            });
        });
}

void tellOfFormerTerms(const StoredQuote& before, const Quote& quote) {
    const QString &former = before.CODTCPCTV, &now = quote.CODTCPCTV;
    if (now.isEmpty() || former == now || before.CODCLICTV != quote.CODCLICTV) return;
    tellOfWaitingOrders(
        quote,
        "A CONDIÇÃO DE PAGAMENTO ANTERIOR DA COTAÇÃO. SE A NOVA TAMBÉM VALE PARA ELES, INFORME-A NELES",
        [&](const Cursor& order) {
            return order.text("CODTCPPED") == former && order.text("MATBASFATP") == "+";
        });
}

}  // namespace

bool FATURCTV_MANUT_KMENS(TmanFATURCTV& quote, const DocumentNumbers& numbers) {
    REGISTRA("FATURCTV_MANUT_KMENS - " + OBR_TRTfmINCALT(quote.asLoaded ? fmALTERACAO : fmINCLUSAO));
    refusedSave = OrderFault();
    // What was typed stays as it is until all is written.
    Quote completed = quote;
    if (const auto record = recordOfQuote(quote.NUMCOTCTV))
        takeApproval(completed.asLoaded, &StoredQuote::campCODDESCTV, record->text("CODDESCTV"));
    complete(completed);
    for (const auto& [tab, check] : kChecks)
        if (const OrderFault fault = check(completed)) {
            refusedSave = {fault.text, fault.field, tab};
            return APRESENTA_KMENS(fault.text) || refuse(fault.text);
        }
    noteWhatWasTyped(completed);
    const auto before = quote.asLoaded;
    if (!ATUALIZA_COTACAOdeVENDA(completed, numbers)) return false;
    quote = completed;
    if (!before) return true;
    tellWhoseAdvanceItIs(before->CODCLICTV, before->PREREFECTV, quote.CODCLICTV);
    tellOfPrintedOrder(*before, quote);
    tellOfFormerPrices(*before, quote);
    tellOfFormerTerms(*before, quote);
    return true;
}

TmanFATURCTV duplicateOf(const StoredQuote& model) {
    const Quote fresh = newQuote();
    Quote copy{model, {}, {}};
    copy.ORIGEMCTV = "P";
    copy.SITUACTV = fresh.SITUACTV;
    copy.DATSOLCTV = fresh.DATSOLCTV;
    copy.HORSOLCTV = fresh.HORSOLCTV;
    copy.TOTPARCCTV = fresh.TOTPARCCTV;
    copy.VALCOTCTV = copy.NUMCOTCTV = copy.NUMPEDCTV = copy.NUMNFSCTV = 0;
    for (QDate* day : {&copy.DSAIMERCTV, &copy.DBASFATCTV, &copy.DATPRACTV, &copy.DATVALCTV, &copy.DATEXTCTV,
                       &copy.DATCOTCTV})
        if (isBeforeQuote(*day, copy)) *day = copy.DATSOLCTV;
    for (TKTBPEMSERePRO* lines : {&copy.KTBCTVPRODUTOS, &copy.KTBCTVSERVICOS})
        for (Line& line : *lines) {
            line.PEM_FLAGALT = fmINCLUSAO;
            line.PEM_QTDITEPEMANT = line.CTV_QTDENTPEM = line.CTV_VUNIENTPEM = line.CTV_VITEENTPEM = 0;
        }
    // What the customer pays in advance for the model is for the copy only when that takes its place.
    if (model.SITUACTV != "B" && model.SITUACTV != "N") copy.PREREFECTV.clear();
    judgeAnew(copy);
    renewCommission(copy.CODVENCTV, copy.COMIVENCTV, copy.COMINFORMADACTV);
    renewProposals(copy);
    takePlate(broughtByCarrier(copy), copy.campCODTRANCTV, copy.ORIGENSCTV);
    if (copy.CONTEUDCTV != "M") tellOfMovedServices(model, copy);
    return copy;
}
