// The situations of the quotes against their orders.
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/tables/upkeep/history_cleanup.h"
#include "framework/tables/upkeep/quote_cancellation.h"
#include "orders/quotes/quote_codes.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "products/stock/stock_changes.h"
#include "upgrades/check_ups/check_report.h"
#include "upgrades/check_ups/checks.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
const Tables allOrders{&DMFATURA.TBFATURPED, &DMFATURA.TBFATURHPE};

enum Fault { None, InvalidSituation, HasLiveOrder, HasCancelledOrder, HasNoOrder, faultCount };

struct Finding {
    Fault fault = None;
    QString line = {};
    int order = 0;
};

struct OrderOfQuote {
    int number;
    bool isMadeOfIt;  // others were typed, and deliver a part of it
    enum Stage { Cancelled, Alive, Pending } stage;
    bool isInHistory;
    bool isCancelled() const { return stage == Cancelled; }
    bool countsMoreThan(const OrderOfQuote& other) const {
        const auto weight = [](const OrderOfQuote& each) {
            return std::tuple(!each.isCancelled(), each.isMadeOfIt, each.stage);
        };
        return weight(*this) > weight(other);
    }
};

OrderOfQuote::Stage stageOf(const Table& order) {
    if (isCancelledOrder(order)) return OrderOfQuote::Cancelled;
    return order.text("SITUAPED") == "N" && order.text("EMITENFPED") == "N" ? OrderOfQuote::Pending
                                                                            : OrderOfQuote::Alive;
}

// Both tables are ordered by quote. Of several orders the one with most ahead of it counts.
std::optional<OrderOfQuote> orderOf(int quote) {
    std::optional<OrderOfQuote> latest;
    for (Table* orders : allOrders) {
        for (bool found = quote != 0 && orders->seek(quote); found && orders->integer("NUMCOTPED") == quote;
             found = orders->next()) {
            const OrderOfQuote order{orders->integer("NUMEROPED"), orders->text("ORIGEMPED") == "C",
                                     stageOf(*orders), orders == allOrders.last()};
            if (!latest || order.countsMoreThan(*latest)) latest = order;
        }
    }
    return latest;
}

// Of the orders' history: what the clean-up has deleted there was older.
QDate beginningOfHistory() {
    TmanLIMPEZAARQINS cleanUps;
    cleanUps.LE_DADOSLIMPEZA(DMARQUIVOS.TBARQINS.rawText("LIMPCOMP"));
    return cleanUps.KHIS_DATAllimiteUTILIZADA;
}

Finding examineQuote() {
    const QString situation = quotes.text("SITUACTV"), text = TRSITUACTV.textOf(situation);
    const QString number = QString::number(quotes.integer("NUMCOTCTV"));
    if (text == "Cód. inválido")
        return {InvalidSituation,
                "Cotação com Situação inválida. Foi corrigida para Não Aprovada: " + number};
    const auto order = orderOf(quotes.integer("NUMCOTCTV"));
    if (!order) {
        const bool isBilled = situation == "F" || situation == "D";
        if (!isBilled || quotes.date("DATAPRCTV") < beginningOfHistory()) return {};
        return {HasNoOrder, "Cotação Em Faturamento sem o Pedido de Venda. Foi Cancelada: " + number};
    }
    if (!order->isMadeOfIt) return {};
    // A pending order is released only while its quote is in production.
    if (order->stage == OrderOfQuote::Pending && situation == "D") return {};
    if (order->isCancelled() ? situation == "N" : !QString("ABPD").contains(situation)) return {};
    return {order->isCancelled() ? HasCancelledOrder : HasLiveOrder,
            "Cotação: " + number + "   Situação: " + text + " - " +
                (order->isInHistory ? "LOCALIZADA NO CADASTRO HISTÓRICO DE PEDIDOS DE VENDAS"
                                    : "LOCALIZADA NO CADASTRO DE PEDIDOS DE VENDAS"),
            order->number};
}

bool correct(const Finding& finding) {
    if (finding.fault == InvalidSituation) return writeColumn(quotes, "SITUACTV", "B");
    // An open quote gives up what it has reserved.
    if (!ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(loadQuote(quotes), fmEXCLUSAO)) return false;
    if (finding.fault == HasLiveOrder)
        return writeColumns(quotes, {{"SITUACTV", "F"}, {"NUMPEDCTV", finding.order}});
    return TznADM::ADM_CANCELAMENTOMESMOdaCOTACAOdeVENDA("N");
}

// What was corrected in the current quote. Only under its lock is it certain that nobody is just billing it.
Finding correctQuote() {
    Finding finding = examineQuote();
    const auto work = [&] {
        if (!holdRecord(quotes)) return false;
        finding = examineQuote();
        return finding.fault != None && correct(finding);
    };
    return finding.fault != None && allOrNothing(work) ? finding : Finding();
}

}  // namespace

void VALIDACAOdasCOTACOESdeVENDAS() {
    REGISTRA("VALIDACAOdasCOTACOESdeVENDAS");
    const OpenTables tables(quotes, FATURPED_ARQUIVOS() + ESTOQMAT_ARQUIVOS() + Tables{&DMARQUIVOS.TBARQINS});
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "VALIDAÇÃO DAS COTAÇÕES DE VENDAS",
        .width = 100,
        .explanation = {"   As Cotações serão comparadas com os seus Pedidos de Vendas e corrigidas:",
                        "   - Pedido cancelado e cotação não: a cotação será cancelada;",
                        "   - Pedido não cancelado e cotação em aberto: passará para \"Em faturamento\";",
                        "   - Cotação em faturamento cujo pedido não for localizado: será cancelada."}};
    report.run(printout, [&] {
        TindauxCRIACAO byQuote;
        for (Table* orders : allOrders) byQuote.CRIACAO_INDICE(*orders, "NUMCOTPED");
        int corrected = 0, counts[faultCount] = {};
        const int read = report.forEach(quotes, "Verificando o", [&] {
            // One whose situation was invalid may have an order too.
            for (Finding finding = correctQuote(); finding.fault != None; finding = correctQuote()) {
                ++corrected;
                ++counts[finding.fault];
                report.CKP_AEXLISTA_MENSAGEM(finding.line);
            }
        });
        report.beginTotals(ideempNAO_IDENTIFICA_EMPRESA, 5);
        report.total(3, "Total de Cotações Pesquisadas...................: ", read);
        report.total(2, "Total de Cotações Corrigidas....................: ", corrected);
        report.total(1, "   - Cotações com a Situação Inválida...........: ", counts[InvalidSituation],
                     " [alterada para Não Aprovada]");
        report.total(1, "   - Cotações em Aberto com Pedido de Venda.....: ", counts[HasLiveOrder],
                     " [alterada para Em Faturamento]");
        report.total(1, "   - Cotações em Aberto com Pedido Cancelado....: ", counts[HasCancelledOrder],
                     " [alterada para Cancelada]");
        report.total(1, "   - Cotações em Faturamento Sem Pedido de Venda: ", counts[HasNoOrder],
                     " [alterada para Cancelada]");
        return true;
    });
}
