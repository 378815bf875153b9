#include <algorithm>

#include "framework/codes/code_tables.h"
#include "framework/reports/amount_columns.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "parties/customer_prices.h"
#include "products/catalogue/prices.h"
#include "reports_commercial/prices/price_lists.h"

namespace {

constexpr const char* kPrice = "@E 999,999,999.9999";

// Of the current product, in reais.
double priceIn(const QString& priceTable) {
    return IDENTIFICA_PRECOdeVENDA(priceTable, {}).value;
}

struct OwnPrice {
    QString customer;
    double price, discount;
};

// By product, in the order of the customers.
QHash<QString, QList<OwnPrice>> pricesOfCustomers() {
    QHash<QString, QList<OwnPrice>> prices;
    Table& own = CONTATPR.table;
    for (bool found = own.first(); found; found = own.next())
        prices[own.text("CODMATTPR")].append(
            {own.text("CODCLITPR"), own.number("PREVENTPR"), own.number("PERCPRETPR")});
    return prices;
}

struct TFRMRELTABELAPRECOSINTERNA : Report {
    TFRMRELTABELAPRECOSINTERNA()
        : Report({.routine = "REL_TABELAPRECOSINTERNA",
                  .title = "TABELA DE PREÇOS DE VENDA - INTERNA",
                  .caption = "Parâmetros para listagem da Tabela de Preços de Venda - Interna",
                  .explanation = {"   Esta função irá listar a Tabela de Preços de Venda dos produtos",
                                  "cadastrados, ou de um intervalo deles, por código ou em ordem alfabética.",
                                  "   A listagem é de uso interno: os preços de clientes que são um",
                                  "percentual sobre o Cadastro de Produtos são listados assim (em %).",
                                  "   Os preços de venda apresentados são:",
                                  "   - o valor informado no cadastro do produto;",
                                  "   - o preço do produto para o código de preço escolhido;",
                                  "   - todos os preços do arquivo de preços dos produtos;",
                                  "   - todos os preços do arquivo de preços dos clientes."},
                  .waitMessage = "Aguarde. Imprimindo a Tabela de Preços de Venda...",
                  .headings =
                      {"                                                        Unidade",
                       "Código          Descrição do Produto                    Cod. Val. Preço de Venda",
                       "------          --------------------                    ---- ---- --------------"},
                  .tables = Tables{&CONTACLI.table, &CONTATPR.table, &ESTOQMAT.table, &DMESTOQUE.TBESTOQmpr,
                                   &ESTOQPRE.table} +
                            CONTAMOE_ARQUIVOS()}) {}

    TextRange& products = codes(
        {"CODIGOMAT", "Código do Produto", "CÓDIGO DO PRODUTO INICIAL MAIOR QUE O CÓDIGO FINAL.", "Produto"},
        ESTOQMAT);
    AmountRange& prices = amounts({"PVENREAMAT", "Preço de Venda (em R$)",
                                   "PREÇO DE VENDA (EM R$) INICIAL MAIOR QUE PREÇO FINAL.", "Preço Venda"},
                                  9, 4);
    LineEdit& TXTCODIGOPRE = code("TXTCODIGOPRE", "Código do Preço", ESTOQPRE);
    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão", {"Código do Produto", "Alfabética do Nome"});
    RadioGroup& RADTPdeESPACAMENTO =
        choice("RADTPdeESPACAMENTO", "Espaçamento para emissão", {"Simples", "Duplo"}, 1);
    RadioGroup& RADSITUATIMAT =
        choice("RADSITUATIMAT", "Situação do Produto", {"Ativo", "Inativo", "Independe"});

    // Those that are listed below the product: of one table, only its price is listed.
    PriceRows rowsOf(const Table& product) const {
        PriceRows rows;
        if (TXTCODIGOPRE.text().isEmpty()) rows = ESTOQMPR_LEITEM(product.text("CODIGOMAT"));
        rows.removeIf([](const TKTBMATPRECOS& row) { return !row.exists(); });
        return rows;
    }

    bool hasPriceInRange(const Table& product) const {
        if (prices.isOpen()) return true;
        const PriceRows rows = rowsOf(product);
        return rows.isEmpty() ? prices.contains(priceIn(TXTCODIGOPRE.text()))
                              : std::ranges::any_of(rows, [this](const TKTBMATPRECOS& row) {
                                    return prices.contains(priceIn(row.PRE_CODPREMPR));
                                });
    }

    bool isSelected(const Table& product) const {
        const QString code = product.text("CODIGOMAT"), priceTable = TXTCODIGOPRE.text();
        return products.contains(code) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATIMAT.index(), product.text("SITUATIMAT")) &&
               (priceTable.isEmpty() || DMESTOQUE.TBESTOQmpr.seek(code, priceTable)) &&
               hasPriceInRange(product);
    }

    void printProduct(const Table& product) {
        const PriceRows rows = rowsOf(product);
        oPRINT.LINHA(1 + RADTPdeESPACAMENTO.index())
            .COLUNA(0, product.text("CODIGOMAT"), 14)
            .COLUNA(2, product.text("NOMEMAT"), 40)
            .COLUNA(1, product.text("CODUNIMAT"), 4)
            .COLUNA(1, ABREFLAG(flg04UNIVALMAT), 1)
            .COLUNA(1, rows.isEmpty() ? TRANSF(priceIn(TXTCODIGOPRE.text()), kPrice) : "     vide tabela");
        for (const TKTBMATPRECOS& row : rows) {
            oPRINT.LINHA(1)
                .COLUNA(7, row.PRE_CODPREMPR, 15)
                .COLUNA(1, row.PRE_DESCRPRE, 40)
                .COLUNA(1, priceIn(row.PRE_CODPREMPR), kPrice);
            if (!row.PRE_OBSPRE.isEmpty()) oPRINT.LINHA(1).COLUNA(4, "Obs.: " + row.PRE_OBSPRE.left(70));
        }
    }

    void printCustomers(const QList<OwnPrice>& ownPrices) {
        QString caption = "Cliente:";
        for (const auto& [customer, price, discount] : ownPrices)
            oPRINT.LINHA(1)
                .COLUNA(0, std::exchange(caption, {}), 12)
                .COLUNA(0, customer, 10)
                .COLUNA(1, CONTACLI.PESQNOME(customer, sdaSEM_CODIGO), 40)
                .COLUNA(1, price != 0 ? TRANSF(price, kPrice) : "     (%) " + TRANSF(discount, "@E 999.999"));
    }

    void list() override {
        const bool isByName = RADORDEMEMISSAO.index() == 1;
        showSelection(
            isByName ? "Ordem de emissão: Alfabética" : "Ordem de emissão: Código de Produto", products,
            TznADM::ADM_TRSITUATIxxx(trgerNUMERICOtoTEXTO, {}, RADSITUATIMAT.index()).toString(), prices);
        if (!TXTCODIGOPRE.text().isEmpty()) oPRINT.KTITULO_PRINCIPAL += " - " + TXTCODIGOPRE.text();
        SortedRecords selected;
        forEach(ESTOQMAT.table, [&] {
            if (isSelected(ESTOQMAT.table))
                selected.add(ESTOQMAT.table, isByName ? ESTOQMAT.table.text("NOMEMAT") : QString());
        });
        const auto ownPrices = pricesOfCustomers();
        int listed = 0;
        if (forEach(selected, [&](const Table& product) {
                printProduct(product);
                printCustomers(ownPrices.value(product.text("CODIGOMAT")));
                ++listed;
            }))
            oPRINT.LINHA(2).COLUNA(12, "Total de Produtos listados: " + TRANSF(listed, kCountPicture));
    }
};

}  // namespace

void REL_TABELAPRECOSINTERNA() {
    TFRMRELTABELAPRECOSINTERNA().run();
}
