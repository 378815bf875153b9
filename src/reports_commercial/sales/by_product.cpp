#include <map>

#include "framework/reports/amount_columns.h"
#include "framework/tables/table_groups.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/calculation/amounts.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/product_codes.h"
#include "reports_commercial/sales/billed_sales.h"
#include "reports_commercial/sales/sales_reports.h"

namespace {

enum Amount { Quantity, Value };

constexpr const char* kPrice = "@E 9999,999.99";
constexpr AmountColumn kSoldColumns[] = {{0, "@E 99999,999"}, {1, kMoneyPicture}};
// The share, the average price, and the four values that it is compared with.
constexpr AmountColumn kPriceColumns[] = {{1, "@E 999.99"}, {1, kPrice}, {1, kPrice},
                                          {1, kPrice},      {1, kPrice}, {1, kPrice}};

const QStringList kConcepts = {"   - PM: Preço Médio unitátio = Valor total do produto / Qtde Total",
                               "   - PT: Preço de Tabela = Valor informado no Cadastro de Produtos",
                               "   - CM: Custo Médio de entrada: Calculado durante a Movtação de entrada",
                               "   - UC: Último custo (UC): Obtido durante a Movtação de entrada",
                               "   - CT: Custo de Tabela = Valor informado no Cadastro de Produtos",
                               "   - % do PM sobre PT = ( PM/PT ) * 100",
                               "   - % do PM sobre CM = ( ( PM/CM )-1 ) * 100",
                               "   - % do PM sobre UC = ( ( PM/UC )-1 ) * 100",
                               "   - % do PM sobre CT = ( ( PM/CT )-1 ) * 100"};

struct TFRMRELVENDASMATERIAL : Report {
    TFRMRELVENDASMATERIAL()
        : Report(
              {.routine = "REL_VENDASMATERIAL",
               .title = "RELATÓRIO DE VENDAS POR PRODUTO",
               .caption = "Parâmetros para Relatório de vendas por Produto",
               .width = 136,
               .explanation =
                   explainSales({"   Esta função irá emitir um Relatório totalizando, por código de",
                                 "produto, as notas emitidas no período selecionado. Em seguida poderão",
                                 "ser selecionados vendedores, produtos, grupos de produtos e clientes."}),
               .waitMessage = "Aguarde. Emitindo o Relatório de Vendas por Produto...",
               .headings =
                   {"Código/Nome       Qntde    Valor Total   (%)  Preço Médio    Preço de       ---- Custos do produto ------   ------ % do (*) sobre ------",
                    "do Produto        Total    do Produto   Venda Unitário(*)     Tabela        Médio      Último   de Tabela   Pr.tab. C.med. Ult.C. C.Tab.",
                    "-----------       -----    -----------  ----- -----------    --------       -----      ------   ---------   ------- ------ ------ ------"},
               .tables = (salesTables() << &ESTOQMAT.table) + CONTAMOE_ARQUIVOS()}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& products = codes(rangeOfProducts("CODMATPEM"), ESTOQMAT);
    TextRange& groups = codes(rangeOfProductGroups(), ESTOQGRU);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    QCheckBox& CHKIMPRIMECONCEITOS =
        option("CHKIMPRIMECONCEITOS", "Imprime conceitos utilizados no relatório ?", true);

    std::map<QString, Totals> sold;
    double KTOTVALITEPEM = 0;  // with the products that are no longer registered
    double totalQuantity = 0;
    Totals percentages;
    int missing = 0;

    bool isSelected(const QString& product) const {
        return products.contains(product) &&
               (groups.isOpen() ||
                (ESTOQMAT.seek({product}) && groups.contains(ESTOQMAT.table.text("GRUPOMAT"))));
    }

    void addItems(const Table& note) {
        forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
            if (!isSold(item) || !isSelected(item.text("CODMATPEM"))) return;
            const double value = soldValueOf(item);
            sold[item.text("CODMATPEM")].add({item.number("QTDITEPEM"), value});
            KTOTVALITEPEM += value;
        });
    }

    void printProduct(const QString& code, const Totals& sums) {
        if (!ESTOQMAT.seek({code})) {
            oPRINT.LINHA(1).COLUNA(0, "Código não localizado no Cadastro de Produtos: " + code);
            ++missing;
            return;
        }
        const Table& product = ESTOQMAT.table;
        const double average = sums[Quantity] == 0 ? 0 : sums[Value] / sums[Quantity];
        const double listPrice =
            IDENTIFICA_PRECOdeVENDA({}, {}).value / unitsOfPrice(ABREFLAG(flg04UNIVALMAT));
        QList<double> prices{CALCULA_PERCENTUAL(sums[Value], KTOTVALITEPEM, perNORMAL), average, listPrice};
        QList<double> compared{CALCULA_PERCENTUAL(average, listPrice, perNORMAL)};
        for (const char* cost : {"CUSMEDENT", "ULTCUSENT", "CUSTABMAT"}) {
            prices << product.number(cost);
            compared << CALCULA_PERCENTUAL(average, product.number(cost), perVARIACAO);
        }
        printColumns(oPRINT.LINHA(1).COLUNA(0, code, 14), kSoldColumns, sums);
        printColumns(oPRINT, kPriceColumns, prices);
        printPercents(3, compared);
        oPRINT.LINHA(1).COLUNA(0, product.text("NOMEMAT") + " - " +
                                      (product.isEmpty("GRUPOMAT") ? "-----" : product.text("GRUPOMAT")));
        totalQuantity += sums[Quantity];
        percentages.add(compared);
    }

    // Nothing parts their columns but the blank that a number leaves: one that is too long has a decimal less.
    void printPercents(int gap, const QList<double>& percents) {
        for (double percent : percents) {
            const QString text = TRANSF(percent, "@E 9999.99");
            oPRINT.COLUNA(std::exchange(gap, 0), text.startsWith(' ') ? text : TRANSF(percent, "@E 99999.9"));
        }
    }

    void printTotals() {
        printColumns(oPRINT.LINHA(2).COLUNA(0, "Total Período:"), kSoldColumns,
                     {totalQuantity, KTOTVALITEPEM});
        QList<double> means;
        for (int i = 0; i < 4; ++i) means << CALCULA_MEDIA(percentages[i], percentages.count);
        printPercents(70, means);
        if (CHKIMPRIMECONCEITOS.isChecked()) {
            oPRINT.LINHA(2)
                .COLUNA(0, "- Principais conceitos utilizados na emissão deste relatório: ")
                .LINHA(1);
            for (const QString& line : kConcepts) oPRINT.LINHA(1).COLUNA(0, line);
        }
        if (missing > 0)
            oPRINT.LINHA(2).COLUNA(0, "Total de Produtos não localizado no Cadastro de Produtos: " +
                                          TRANSF(missing, kCountPicture));
    }

    void list() override {
        showSelection(period, groups, products, customers, salesmen);
        const bool isRead =
            forEach(BilledNotes(period, {within("CODCLIPED", customers)}), [&](const Table& note) {
                if (salesmen.contains(note.text("CODVENPED")) && customers.contains(note.text("CODCLIPED")))
                    addItems(note);
            });
        if (!isRead) return;
        if (forEach(sold, [this](const auto& product) { printProduct(product.first, product.second); }))
            printTotals();
    }
};

}  // namespace

void REL_VENDASMATERIAL() {
    TFRMRELVENDASMATERIAL().run();
}
