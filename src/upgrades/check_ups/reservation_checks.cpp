// What products and their deposits hold for quotes and orders. Either check is one group of changes, during
// which no station adds a document: half of it would be worse than none.
#include "framework/state/trace.h"
#include "framework/tables/records.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/integration/shared_stock.h"
#include "orders/quotes/quote_store.h"
#include "orders/record/all_or_nothing.h"
#include "upgrades/check_ups/check_report.h"
#include "upgrades/check_ups/checks.h"

namespace {

Table& products = DMESTOQUE.TBESTOQmat;
Table& deposits = DMESTOQUE.TBESTOQdep;
Table& quotes = DMFATURA.TBFATURCTV;

// Shows progress, and can't be stopped. False as soon as the work is.
bool forAll(Table& table, const std::function<bool()>& work) {
    return visitRecords(table, "Aguarde. Verificando o " + OBTENCAOdoNOMEdoARQUIVO(table) + "...", work);
}

// The quantities that are not zero, by what the report calls their records.
using Quantities = QMap<QString, double>;

QString nameOfRecord(const Table& table) {
    if (&table == &products) return "Produto: " + table.text("CODIGOMAT");
    const QString name = "Produto: " + table.text("CODMATDEP") + " - Depósito: " + table.text("CODTDEDEP");
    return table.isEmpty("CLIFORDEP") ? name : name + "/" + table.text("CLIFORDEP");
}

bool setToZero(Table& table, const char* column, Quantities& former) {
    return forAll(table, [&] {
        if (table.number(column) == 0) return true;
        if (!LOCK_REG(table)) return false;
        former[nameOfRecord(table)] += table.number(column);
        table.set(column, 0);
        table.post();
        return true;
    });
}

bool readQuantities(Table& table, const char* column, Quantities& quantities) {
    return forAll(table, [&] {
        if (table.number(column) != 0) quantities[nameOfRecord(table)] += table.number(column);
        return true;
    });
}

void listChanges(CheckReport& report, const Quantities& before, const Quantities& after) {
    Quantities all = before;
    all.insert(after);
    const auto shown = [](double quantity) { return TRANSF(quantity, "@E 99,999,999.999").trimmed(); };
    for (const QString& name : all.keys()) {
        const QString from = shown(before.value(name)), to = shown(after.value(name));
        if (from != to) report.CKP_AEXLISTA_MENSAGEM(name + " - de " + from + " para " + to);
    }
}

void printUnchanged(CheckReport& report) {
    report.oPRINT.TEXTO_CENTRALIZADO_COM_BORDA(2, "VERIFICAÇÃO NÃO CONCLUÍDA. NENHUM REGISTRO FOI ALTERADO.");
}

}  // namespace

void VERIFICA_JAEMCOTACOES() {
    REGISTRA("VERIFICA_JAEMCOTACOES");
    const OpenTables tables(DMARQUIVOS.TBARQINS,
                            ESTOQMAT_ARQUIVOS() + Tables{&quotes, &DMFATURA.TBFATURPED, &DMFATURA.TBFATUROPE,
                                                         &DMFATURA.TBFATURPEM});
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "VERIFICAÇÃO DO \"JÁ EM COTAÇÕES\" NO PEDIDO DE VENDAS",
        .width = 100,
        .explanation = {"   A quantidade \"Já em Cotações\" dos produtos e dos depósitos será recalculada a",
                        "partir das cotações ainda em aberto cuja reserva foi confirmada pelo usuário."}};
    report.run(printout, [&] {
        int open = 0, settled = 0;
        Quantities before, after;
        const auto isOpen = [] { return quotes.text("SITUACTV") == "A"; };
        const auto reserve = [&] {
            ++(isOpen() ? open : settled);
            return !isOpen() || ATUALIZA_POSICAO_JA_EM_COTACAOdeVENDA(loadQuote(quotes), fmINCLUSAO);
        };
        auto others = otherStockSharers();
        if (!others) return false;
        const auto reserveForOther = [](StockSharer& other) {
            return ESTOQMOV_ATUALIZA_JAEMCOTACAOdeVENDA(fmINCLUSAO, other.ofOpenQuotes());
        };
        const bool isDone = allOrNothing([&] {
            return lockCounters() && std::ranges::all_of(*others, &StockSharer::hold) &&
                   forAll(quotes, [&] { return !isOpen() || holdRecord(quotes); }) &&
                   setToZero(products, "QTDEJACOT", before) && setToZero(deposits, "QTDEJACOT", before) &&
                   forAll(quotes, reserve) && std::ranges::all_of(*others, reserveForOther) &&
                   readQuantities(products, "QTDEJACOT", after) &&
                   readQuantities(deposits, "QTDEJACOT", after);
        });
        if (isDone) {
            listChanges(report, before, after);
            report.beginTotals();
            report.total(3, "Total de Cotações Pesquisadas..........: ", open + settled);
            report.total(1, "   - Total de Cotações em Aberto.......: ", open, " [foram totalizadas]");
            report.total(1, "   - Total de Cotações já baixadas.....: ", settled);
        } else {
            printUnchanged(report);
        }
        return true;
    });
}

void ZERAMENTO_JAEMPEDIDOS() {
    REGISTRA("ZERAMENTO_JAEMPEDIDOS");
    Table& orders = DMFATURA.TBFATURPED;
    const OpenTables tables(DMARQUIVOS.TBARQINS, ESTOQMAT_ARQUIVOS() + Tables{&orders});
    CheckReport report;
    if (!tables) return;
    const Printout printout{
        .title = "ZERAMENTO DO \"JÁ EM PEDIDOS DE VENDAS\" NO CADASTRO DE PRODUTOS",
        .width = 100,
        .explanation = {
            "   A quantidade \"Já em Pedidos de Vendas\" dos produtos e dos depósitos será zerada.",
            "Por isso, esta opção só pode ser usada quando nenhum pedido aguarda a emissão."}};
    report.run(printout, [&] {
        int waiting = 0;
        Quantities ofProducts, ofDeposits;
        const auto countWaiting = [&] {
            waiting += orders.text("SITUAPED") == "N";
            return true;
        };
        auto others = otherStockSharers();
        if (!others) return false;
        const auto countOthers = [&](StockSharer& other) {
            if (!other.hold()) return false;
            waiting += other.waitingOrders();
            return true;
        };
        const bool isDone = allOrNothing([&] {
            return lockCounters() && forAll(orders, countWaiting) &&
                   std::ranges::all_of(*others, countOthers) && waiting == 0 &&
                   setToZero(products, "QTDEPED", ofProducts) && setToZero(deposits, "QTDEPED", ofDeposits);
        });
        if (isDone) {
            listChanges(report, ofProducts, {});
            listChanges(report, ofDeposits, {});
            report.beginTotals();
            report.total(3, "Total de Produtos pesquisados..........: ", int(products.count()));
            report.total(1, "   - Total de Produtos zerados.........: ", int(ofProducts.size()));
            report.total(2, "Total de Depósitos pesquisados.........: ", int(deposits.count()));
            report.total(1, "   - Total de Depósitos zerados........: ", int(ofDeposits.size()));
        } else if (waiting > 0) {
            report.beginTotals();
            report.oPRINT.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(
                2, "EXISTEM PEDIDOS NÃO EMITIDOS NO CADASTRO DE PEDIDOS: " + TRANSF(waiting, "@E 9999,999"));
            report.oPRINT.TEXTO_CENTRALIZADO_COM_BORDA(
                2, "NÃO PODERÁ ZERAR O CAMPO \"JÁ EM PEDIDOS\" NESTA SITUAÇÃO.");
        } else {
            printUnchanged(report);
        }
        return true;
    });
}
