#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "products/catalogue/product_codes.h"
#include "products/stock/deposits.h"
#include "products/stock/positions.h"
#include "reports_commercial/products/product_reports.h"

namespace {

struct TFRMRELJAEMPEDIDOS : Report {
    TFRMRELJAEMPEDIDOS()
        : Report(
              {.routine = "REL_JARESERVADOS",
               .title = "CADASTRO DE PRODUTOS - POSIÇÃO DE PRODUTOS JÁ RESERVADOS",
               .caption = "Parâmetros para Posição de Já Reservados (Pedidos/Cotações)",
               .width = 136,
               .explanation = {"   Esta função irá emitir uma listagem dos itens existentes no",
                               "Cadastro de Produtos, que estejam apresentando saldo na sua Posição",
                               "de \"Já em Pedidos de Vendas\" ou de \"Já em Cotações de Vendas\" o que",
                               "significa dizer que são produtos que já foram reservados em pedidos",
                               "porém as notas fiscais correspondentes ainda não foram emitidas ou",
                               "que já foram cotados para venda porém, opcionalmente, continuam em",
                               "aberto.", "   Para efeito dessa listagem poderá haver seleção por código de",
                               "produto ou por grupo de produtos."},
               .waitMessage = "Aguarde. Imprimindo a Posição Produtos Já reservados...",
               .headings =
                   {"                                                                  Saldo          Saldo    Pedidos     Cotações    Pedidos          Saldo",
                    "Código         Descrição do Produto                  Unidade    Anterior         Atual   de Vendas   de Vendas  de Compras         Total",
                    "------         --------------------                  -------    --------         -----   ---------   ---------  ----------         -----"},
               .tables = ESTOQMAT_ARQUIVOS() << &ESTOQGRU.table}) {}

    TextRange& productCodes = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    TextRange& groups = codes(rangeOfProductGroups(), ESTOQGRU);
    QCheckBox& CHKSALDOPORDEPOSITO =
        option("CHKSALDOPORDEPOSITO", "Apresenta o Saldo analítico por Depósito ?");

    // A product and its positions have the same columns.
    void printQuantities(const Table& record, double total) {
        const char* const balance = "@E 9,999,999.999";
        for (const char* column : {"QTDEANT", "QTDEATU"}) oPRINT.COLUNA(1, record.number(column), balance);
        for (const char* column : {"QTDEPED", "QTDEJACOT", "QTDEJACOM"})
            oPRINT.COLUNA(1, record.number(column), "@E 999,999.999");
        oPRINT.COLUNA(1, total, balance);
    }

    void printDeposits(const QString& product) {
        Table& positions = ESTOQDEP.table;
        for (bool found = positions.seek(product); found && positions.text("CODMATDEP") == product;
             found = positions.next()) {
            oPRINT.LINHA(1).COLUNA(13, ESTOQTDE.PESQNOME(positions.text("CODTDEDEP")), 45);
            printQuantities(positions, APURA_SALDO_TOTALdaQTDEdoDEPOSITO());
        }
    }

    void list() override {
        oPRINT.TITESQ_HORA();
        showSelection(productCodes, groups);
        Table& products = ESTOQMAT.table;
        forEach(products, [&] {
            if (products.number("QTDEPED") == 0 && products.number("QTDEJACOT") == 0) return;
            const QString code = products.text("CODIGOMAT");
            if (!productCodes.contains(code) || !groups.contains(products.text("GRUPOMAT"))) return;
            oPRINT.LINHA(1)
                .COLUNA(0, code, 14)
                .COLUNA(1, products.text("NOMEMAT"), 40)
                .COLUNA(1, products.text("CODUNIMAT"), 2);
            printQuantities(products, APURA_SALDO_TOTAL_QTDE_GERAL());
            if (CHKSALDOPORDEPOSITO.isChecked()) printDeposits(code);
            ++oPRINT.KREGLISTADOS;
        });
        oPRINT.LINHA(2).COLUNA(
            12, "Total de Produtos Já Reservados: " + TRANSF(oPRINT.KREGLISTADOS, "@E 9999,999"));
    }
};

}  // namespace

void REL_JARESERVADOS() {
    TFRMRELJAEMPEDIDOS().run();
}
