#include "orders/quotes/quote_situation.h"

#include "billing_tables/services/municipal_services.h"
#include "framework/codes/currency_quotation.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/quoted_expenses.h"
#include "orders/integration/quoted_terms.h"
#include "orders/integration/receivables.h"
#include "orders/quotes/quote_codes.h"
#include "orders/quotes/quote_orders.h"
#include "orders/quotes/quote_store.h"
#include "orders/quotes/quote_write_off.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_store.h"
#include "orders/saving/order_checks.h"
#include "orders/saving/order_save.h"
#include "orders/saving/proposals.h"
#include "orders/saving/stock_check.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"
#include "products/stock/movements.h"
#include "products/stock/positions.h"

namespace {

using Quote = TmanFATURCTV;
using Orders = QList<TmanFATURPED>;
constexpr int kRightToCancel = 89;

// Situations that do not lead to every later one.
constexpr struct {
    const char *from, *to, *otherwise;
} kNarrowMoves[] = {
    {"P", "FC",
     R"(COTAÇÃO DE VENDA "EM PRODUÇÃO" SOMENTE PODERÁ SER ATUALIZADA PARA "EM FATURAMENTO" OU "BAIXADA".)"},
    {"D", "FN",
     R"(COTAÇÃO DE VENDA JÁ ESTÁ "EM PRODUÇÃO E FATURAMENTO". SOMENTE PODERÁ SER "EM FATURAMENTO" OU "CANCELADA".)"},
    {"F", "N", "COTAÇÃO DE VENDA JÁ ESTÁ EM FATURAMENTO. SOMENTE PODERÁ SER CANCELADA."},
    {"C", "N", "COTAÇÃO DE VENDA JÁ ESTÁ BAIXADA. SOMENTE PODERÁ SER CANCELADA."},
};

bool isBilling(const QString& situation) {
    return situation == "D" || situation == "F";
}

// Checking. From here on the quote has its new situation, and asLoaded the former one.

// For which the user may be asked.
QString takeRateOfCurrency(Quote& quote) {
    if (quote.CODMOECTV.isEmpty()) return {};
    const QString day = TznOBRVCL::DTOC(quote.DATCOTCTV);
    if (!TznADM::ACHA_COTACAO(quote.CODMOECTV, day, msgCOM_MENSAGEM))
        return "NÃO EXISTE COTAÇÃO DE VENDA PARA A MOEDA E/OU DATA INFORMADA.\r\nMoeda: " + quote.CODMOECTV +
               "\r\nData: " + day;
    quote.VALCOTCTV = TznADM::znVALORdaCOTACAO;
    return {};
}

// Services have none.
bool lacksCfop(const Quote& quote) {
    return quote.CODFISCTV.isEmpty() && quote.CONTEUDCTV != "S";
}

QString objectionToBilling(Quote& quote) {
    if (const QString fault = takeRateOfCurrency(quote); !fault.isEmpty()) return fault;
    if (lacksCfop(quote))
        return "NÃO FOI INFORMADO O CÓDIGO FISCAL DE OPERAÇÃO PARA A COTAÇÃO DE VENDA. OBRIGATÓRIO PARA GERAR FATURAMENTO.";
    if (quote.CONTEUDCTV == "M") return {};
    const bool areGoodsFree = std::ranges::all_of(liveLines(quote.KTBCTVPRODUTOS),
                                                  [&](const auto& line) { return isFree(quote, line); });
    // One that has its orders can't be altered any more.
    if (areGoodsFree && billingBaseOf(quote) == "+" && !isBilling(quote.asLoaded->SITUACTV) &&
        expensesLeft(quote.NUMCOTCTV) != 0)
        return "SÓ OS SERVIÇOS DA COTAÇÃO SÃO COBRADOS: A NOTA FISCAL DELES NÃO COBRARIA O FRETE, O SEGURO E AS OUTRAS DESPESAS.\r\n"
               "Inclua-os na cotação como um serviço.\r\nValor: " +
               moneyText(quote.expenses());
    const QString why = " OBRIGATÓRIO PARA FATURAMENTO DE SERVIÇO.";
    const ServiceHeader service(quote);  // its register may have none
    StoredOrder order;
    order.campTIPOSERPED = quote.TIPOSERCTV;
    order.campCODSERPED = quote.CODSERCTV;
    order.campMUNPREPED = quote.MUNPRECTV;
    CONTACLI.seekOrNone({quote.CODCLICTV});
    if (quote.ALIQISSCTV == 0 && owesIss(order) && service.proposedIss() != 0)
        return "NÃO FOI INFORMADA A ALIQUOTA DO ISS." + why;
    const bool hasIrrf = quote.TIPOSERCTV != "L" && withholdsFederalTaxes();
    if (quote.ALIQIRFCTV == 0 && hasIrrf && service.proposedIrrf() != 0)
        return "NÃO FOI INFORMADA A ALIQUOTA DO IRRF." + why;
    if (quote.CODSERCTV.isEmpty()) return "NÃO FOI INFORMADO O CÓDIGO DO SERVIÇO MUNICIPAL DO ISS." + why;
    return CONSISTE_MUNICIPIOdaPRESTACAO(quote.CODSERCTV, quote.MUNPRECTV) ? QString() : KMENS_GERAL;
}

QString objectionToWritingOff(Quote& quote) {
    if (!znGERAL.IS_I_CONTAS) return {};
    if (!lacksCfop(quote)) return takeRateOfCurrency(quote);
    return "NÃO FOI INFORMADO O CÓDIGO FISCAL DE OPERAÇÃO PARA A COTAÇÃO DE VENDA. OBRIGATÓRIO PARA EFETUAR A BAIXA.";
}

QString objectionToCancelling(const Orders& made) {
    const auto issued = std::ranges::find(made, QString("S"), &TmanFATURPED::campSITUAPED);
    if (issued == made.end()) return {};
    return QString(
               "COTAÇÃO JÁ FOI ENVIADA PARA FATURAMENTO E NOTA FISCAL JÁ FOI EMITIDA. DEVERÁ SER CANCELADA NA OPÇÃO PRÓPRIA DO PEDIDO DE VENDA.\r\nPedido de Venda No.:%1\r\nNota Fiscal No.:%2")
        .arg(issued->campNUMEROPED)
        .arg(issued->campNUMNFPED);
}

QString objectionToConsequences(Quote& quote, const Orders& made) {
    if (isBilling(quote.SITUACTV)) return objectionToBilling(quote);
    if (quote.SITUACTV == "C") return objectionToWritingOff(quote);
    return quote.SITUACTV == "N" ? objectionToCancelling(made) : QString();
}

// Asking

bool isNewDebt(const Quote& quote) {
    return (isBilling(quote.SITUACTV) || quote.SITUACTV == "C") && !isBilling(quote.asLoaded->SITUACTV);
}

// The customer or a product may have been blocked since the quote was made.
bool isReleased(const Quote& quote) {
    return !isNewDebt(quote) ||
           (CONTACLI.DBSEEK(quote.CODCLICTV) && CLI_VERIFICAseLIBERADOparaFATURAMENTO() &&
            areReleasedForBilling(quote.KTBCTVPRODUTOS));
}

bool isPartlyDelivered(const StoredQuote& quote) {
    return std::ranges::any_of(liveLines(quote.KTBCTVPRODUTOS),
                               [](const auto& line) { return line.CTV_VITEENTPEM > 0; });
}

// What went with orders that were typed for the quote, or waits in them, would be charged and leave the stock once
// more.
bool isLeftToDeliver(const Quote& quote) {
    const bool isDelivered = isPartlyDelivered(quote), hasOnlyServices = quote.CONTEUDCTV == "S";
    return !isNewDebt(quote) || (hasOnlyServices && quote.expenses() == 0) ||
           !(isDelivered || hasOrders(quote.NUMCOTCTV)) ||
           SIM_NAO(QString("Produtos desta cotação já %1 outros pedidos, e ela é cobrada por inteiro.\r\n"
                           "Se as quantidades ainda incluem o que %2, altere-as antes para o que falta.")
                           .arg(isDelivered ? "foram entregues com" : "estão em",
                                isDelivered ? "foi entregue" : "está neles") +
                       (quote.expenses() == 0 ? QString()
                                              : "\r\nO mesmo vale para o frete e as outras despesas: " +
                                                    moneyText(quote.expenses())),
                   "N_Confirma as quantidades da cotação ?");
}

bool INT_CONFIRMACAOdaSITUACAO_SOLICITADA(const Quote& quote) {
    REGISTRA("INT_CONFIRMACAOdaSITUACAO_SOLICITADA");
    static const QHash<QString, QString> questions = {
        {"B", "Confirma a NÃO Aprovação da Cotação de Venda pelo Cliente ?"},
        {"P", "Confirma a liberação para a Produção ?"},
        {"D", "Confirma a liberação para a Produção e para o Faturamento ?"},
        {"F", "Confirma o faturamento da Cotação de Venda ?"},
        {"C", "Confirma a Baixa da Cotação de Venda ? "},
        {"N", "Confirma o Cancelamento da Cotação de Venda ?"}};
    return (quote.SITUACTV != "N" || USUACESSO(kRightToCancel)) &&
           SIM_NAO(questions[quote.SITUACTV], QString("N_%1 - ").arg(quote.NUMCOTCTV) + quote.CODCLICTV);
}

// Writing

// An open quote gives up its reservation with whatever move it makes.
bool writeSituation(const Quote& quote) {
    Table& quotes = DMFATURA.TBFATURCTV;
    const QString& situation = quote.SITUACTV;
    if (!lockCustomerAndProducts(quote) ||
        !ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(*quote.asLoaded, fmEXCLUSAO) || !seekQuote(quote.NUMCOTCTV) ||
        !LOCK_REG(quotes))
        return false;
    quotes.set("SITUACTV", situation);
    if (isBilling(situation) || situation == "C") {
        quotes.set("TOTPARCCTV", quote.TOTPARCCTV);
        quotes.set("VALCOTCTV", quote.VALCOTCTV);
        quotes.set("NUMPEDCTV", quote.NUMPEDCTV);
        quotes.set("MATBASFATC", quote.MATBASFATC);
        setFlags(quotes, "FLAG_CTV",
                 withFlag(quotes.text("FLAG_CTV"), flg01GERPEDCTV, situation == "C" ? "B" : "S"));
    }
    quotes.post();
    return ((situation != "P" && situation != "D") || stampQuote(quote.NUMCOTCTV, QuoteEvent::Production)) &&
           (situation == "P" || stampQuote(quote.NUMCOTCTV, QuoteEvent::Approval));
}

// What is produced is for the quote. What it has reserved may be lost or broken since.
bool isProduced(const Quote& quote) {
    const QString& former = quote.asLoaded->SITUACTV;
    return quote.SITUACTV == "D" || former == "D" || former == "P";
}

bool areInStock(const Orders& orders) {
    return std::ranges::all_of(orders, [](const TmanFATURPED& order) {
        return std::ranges::all_of(liveLines(order.KTBPEDPRODUTOS),
                                   [&](const auto& line) { return hasStockFor(order, line); });
    });
}

// Under their locks: another station may have sold them while the user was asked something.
bool areStillInStock(const Orders& orders) {
    return std::ranges::all_of(
        orders, [](const TmanFATURPED& order) { return isStillInStock(order, msgSEM_MENSAGEM); });
}

// Under some CFOPs, such as those of work on a customer's material, each order decides whether its goods leave the
// stock. Those of a quote do, as far as they are there.
void decideWhatLeaves(TKTBPEMSERePRO& lines, const QString& mainCfop, const QString& customer) {
    if (!znGERAL.IS_I_ESTOQUE) return;
    QList<TTKTBPEMSERePRO*> missing;
    QStringList products;
    for (auto& line : liveLines(lines)) {
        const QString& cfop = line.PEM_CODFISPEM.isEmpty() ? mainCfop : line.PEM_CODFISPEM;
        const bool isThere = ESTOQDEP_LESALDOS(positionFor(line, customer)) &&
                             ESTOQDEP.table.number("QTDEATU") >= FLOAT_ROUND(line.PEM_QTDITEPEM, 3);
        if (isThere || !LIVROFIS.seek({cfop}) || ABREFLAG(flg11MOVESTFIS) != "I") continue;
        missing << &line;
        products << line.PEM_CODMATPEM;
    }
    if (missing.isEmpty() ||
        SIM_NAO("O estoque não tem estes produtos, e o código fiscal deixa decidir se saem dele:\r\n" +
                    products.join("\r\n"),
                "N_Efetua movimentação do estoque ?"))
        return;
    for (auto* line : missing) line->PEM_ISMOVESTPEM = false;
}

bool bill(Quote& quote, const Orders& made) {
    auto orders = GRAVACAOdoPEDIDOdeVENDA_GERAL(quote, made);
    if (!orders) return false;
    for (TmanFATURPED& order : *orders)
        if (!order.asLoaded)
            decideWhatLeaves(order.KTBPEDPRODUTOS, order.campCODFISPED1, order.campCODCLIPED);
    const bool needsStock = !isProduced(quote);
    if (needsStock && !areInStock(*orders)) return false;
    for (const TmanFATURPED& order : std::as_const(*orders))
        if (!order.asLoaded) quote.NUMPEDCTV = order.campNUMEROPED;
    return saveOrdersTogether(*orders, [&] {
        return lockUnchanged(quote) && (!needsStock || areStillInStock(*orders)) && writeSituation(quote);
    });
}

bool INT_BAIXAdeCOTACAO(Quote& quote) {
    REGISTRA("INT_BAIXAdeCOTACAO");
    if (!CONTACLI.DBSEEK(quote.CODCLICTV) || !TEM_CREDITOparaFATURAMENTO(inReais(valueToPay(quote), quote)))
        return false;
    if (znGERAL.IS_I_ESTOQUE && quote.CONTEUDCTV != "S" && !ESTOQMOV_PREPARA_GRAVACAO(znGERAL.DATADIA))
        return false;
    for (auto& line : liveLines(quote.KTBCTVPRODUTOS))
        line.PEM_CODTDEPEM = depositFor(line.PEM_CODMATPEM, quote.cfopOf(line), quote.CODCLICTV);
    decideWhatLeaves(quote.KTBCTVPRODUTOS, quote.CODFISCTV, quote.CODCLICTV);
    quote.NUMPEDCTV = 0;
    quote.MATBASFATC = billingBaseOf(quote);  // earlier versions left the services out
    return allOrNothing([&] {
        return lockUnchanged(quote) && lockCustomerAndProducts(quote) &&
               COTACAO_GERACAO_CONTASaRECEBER(quote) && writeSituation(quote) &&
               COTACAO_GERACAO_MOVIMENTACAOdoESTOQUE(quote);
    });
}

bool cancelWriteOff(const Quote& quote) {
    const QStringList receivables = receivablesToDelete(quote.CODCLICTV, receivablesOf(quote));
    return allOrNothing([&] {
        return lockUnchanged(quote) && lockCustomerAndProducts(quote) &&
               deleteReceivables(quote.CODCLICTV, receivables) &&
               INT_CANCELAMENTO_EXCLUSAO_MOVIMENTACAOdoESTOQUE(quote) &&
               CANCELAMENTOdaCOTACAOdeVENDA(quote.NUMCOTCTV);
    });
}

// An order goes with all its receivables, or stays: and then so does the quote.
bool cancelBilling(const Quote& quote, Orders orders) {
    orders.removeIf([](const TmanFATURPED& order) { return order.isCancelled(); });
    if (!std::ranges::all_of(orders, mayDeleteOpenOrder)) return false;
    if (!allOrNothing([&] {
            return lockForDeletion(orders) && lockUnchanged(quote) &&
                   std::ranges::all_of(orders, deleteOpenOrder) &&
                   CANCELAMENTOdaCOTACAOdeVENDA(quote.NUMCOTCTV);
        }))
        return false;
    QStringList advances;  // goods and services have one
    for (const TmanFATURPED& order : std::as_const(orders)) {
        const QString advance = referenceOfAdvance(order);
        if (!advances.contains(advance) && passOnAdvance({}, order)) advances << advance;
    }
    return true;
}

// Where one was cancelled, its copy is the quote's order by now.
void addCopies(Orders& made) {
    const auto cancelled = std::ranges::find_if(made, &TmanFATURPED::isCancelled);
    if (cancelled == made.end()) return;
    const int replaced = cancelled->campNUMEROPED;
    forEachOrderOf(cancelled->campNUMCOTPED, 0, [&](const Cursor& order) {
        const int number = order.integer("NUMEROPED");
        if (order.text("ORIGEMPED") != "P" || number < replaced) return;
        TmanFATURPED copy;
        if (loadOrder(copy, number) || loadOrder(copy, number, cadFATURHPE)) made << copy;
    });
}

// The order of a quote in production can't be altered. It charges what was typed for that quote meanwhile.
void tellOfDeliveriesDuringProduction(const Quote& quote, const Orders& made) {
    const auto own = std::ranges::find_if(made, [](const TmanFATURPED& order) {
        return order.campCONTEUDPED != "S" && !order.isIssuedOrCancelled();
    });
    if (own == made.end()) return;
    const int number = own->campNUMEROPED;
    const auto isInIt = [&](const Cursor& item) {
        const QString product = item.text("CODMATPEM");
        return std::ranges::any_of(liveLines(own->KTBPEDPRODUTOS),
                                   [&](const auto& line) { return line.PEM_CODMATPEM == product; });
    };
    const auto items = cursorByKey(DMFATURA.TBFATURPEM);
    QStringList others;
    forEachOrderOf(quote.NUMCOTCTV, number, [&](const Cursor& order) {
        const int other = order.integer("NUMEROPED");
        bool isCharged = false;
        if (other > number)
            forEachItem(*items, other, "M", [&](const Cursor& item) { isCharged |= isInIt(item); });
        if (isCharged) others << QString::number(other);
    });
    if (!others.isEmpty())
        APRESENTA_KMENS(
            QString("O PEDIDO %1 COBRA A COTAÇÃO INTEIRA, TAMBÉM O QUE JÁ ESTÁ EM OUTROS PEDIDOS DELA.\r\n"
                    "Altere nele as quantidades para o que falta, antes de emitir a nota.\r\n"
                    "Outros pedidos: %2")
                .arg(number)
                .arg(others.join(", ")));
}

bool carryOut(Quote& quote, const Orders& made) {
    if (isBilling(quote.SITUACTV)) return bill(quote, made);
    if (quote.SITUACTV == "C") return INT_BAIXAdeCOTACAO(quote);
    if (quote.SITUACTV == "N")
        return quote.asLoaded->SITUACTV == "C" ? cancelWriteOff(quote) : cancelBilling(quote, made);
    return allOrNothing([&] { return lockUnchanged(quote) && writeSituation(quote); });
}

}  // namespace

QString objectionToMove(const StoredQuote& quote, const QString& situation) {
    const QString& current = quote.SITUACTV;
    const auto placeOf = [](const QString& code) { return TRSITUACTV(trgerCODIGOtoNUMERICO, code).toInt(); };
    const auto textOf = [](const QString& code) { return TRSITUACTV.textOf(code); };
    if (placeOf(situation) < placeOf(current))
        return "NÃO É POSSÍVEL RETROCEDER UMA SITUAÇÃO DA COTAÇÃO DE VENDA.\r\nSituação atual: " +
               textOf(current) + "\r\nNova Situação: " + textOf(situation);
    if (situation != "B" && quote.campCODDESCTV == "F")
        return "COTAÇÃO DE VENDA COM DESCONTO FORA DOS LIMITES AINDA NÃO APROVADA.\r\nNÃO PODE TER SUA SITUAÇÃO ALTERADA.";
    for (const auto& [from, to, otherwise] : kNarrowMoves)
        if (current == from) return QString(to).contains(situation) ? QString() : otherwise;
    if (situation != "N") return {};
    return "COTAÇÃO DE VENDA AINDA NÃO FOI PARA FATURAMENTO OU BAIXADA. NÃO PODE SER CANCELADA.";
}

bool CTV_ATUALIZA_MANUT_KMENS(TmanFATURCTV& quote, const QString& situation, const QString& comment) {
    REGISTRA("CTV_ATUALIZA_MANUT_KMENS");
    // Nothing leads to "A": only a quote with an unknown code, which is shown as open, gets here with it.
    const bool isShownAsOpen = situation == "A" && TRSITUACTV(trgerCODIGOtoNUMERICO, quote.SITUACTV) == 0;
    if (situation == quote.SITUACTV || isShownAsOpen) return writeQuoteComment(quote, comment);
    if (!APRESENTA_KMENS(objectionToMove(quote, situation))) return false;

    Orders made = isBilling(quote.SITUACTV) ? ordersOf(quote) : Orders();
    if (situation == "N") addCopies(made);
    Quote moved = quote;
    moved.SITUACTV = situation;
    moved.VALCOTCTV = 0;
    if (!APRESENTA_KMENS(objectionToConsequences(moved, made)) || !isReleased(moved) ||
        !INT_CONFIRMACAOdaSITUACAO_SOLICITADA(moved) || !isLeftToDeliver(moved) ||
        !writeQuoteComment(quote, comment) || !carryOut(moved, made))
        return false;
    if (situation == "B") tellOfFreeAdvance(quote.CODCLICTV, quote.PREREFECTV);
    if (situation == "F" && quote.SITUACTV == "D") tellOfDeliveriesDuringProduction(quote, made);
    if (seekQuote(quote.NUMCOTCTV)) quote = loadQuote(DMFATURA.TBFATURCTV);
    return true;
}
