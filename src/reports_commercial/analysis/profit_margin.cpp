#include <map>

#include "framework/reports/amount_columns.h"
#include "framework/state/state.h"
#include "framework/tables/module_periods.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "products/catalogue/product_codes.h"
#include "products/stock/movements.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/billed_sales.h"

namespace {

enum Grouping { ByProduct, ByCustomer, BySalesman, ByNote, ByMonth };
constexpr const char* kOrders[] = {"Ordem: Código do produto", "Ordem: Código do cliente",
                                   "Ordem: Código do vendedor", "Ordem: No. da nota fiscal",
                                   "Ordem: por período (mensal)"};

constexpr const char* kMargin = "@E 99999.99";
// Value, share, cost, profit; then the margin of the whole, the smallest, the largest, their mean.
constexpr AmountColumn kColumns[] = {{1, kMoneyPicture},   {1, "@E 999.99"}, {1, kMoneyPicture},
                                     {1, "@E 999,999.99"}, {2, kMargin},     {1, kMargin},
                                     {1, kMargin},         {1, kMargin}};

constexpr std::pair<int, const char*> kConcepts[] = {
    {2, "- Principais conceitos utilizados na emissão deste relatório: "},
    {2,
     "   - Este relatório irá apurar a margem de lucro entre o preço de venda de cada produto selecionado com sua respectiva"},
    {1,
     "     quantidade confrontando com o custo de tabela informado, que em não existindo, considera o último custo de entrada."},
    {2, "   - VTV: Valor total de Venda = Valor de venda de cada um dos produtos considerados"},
    {1, "   - TCT: Total do custo de tabela = Custo de tabela do produto X quantidade vendida"},
    {1, "   - LUC: Lucro da venda: VTV - TCT"},
    {1, "   - MLT: Margem de lucro total = LUC / TVT * 100"},
    {1, "   - Margem de lucro menor, maior, média somente para efeito de avaliação dos valores tratados"}};

constexpr double kLargestMargin = 999;

// Of one item, or of many.
struct Sale {
    double quantity = 0, value = 0, cost = 0;
    double MARGEMMEN = kLargestMargin, MARGEMMAI = 0;

    void add(const Sale& other) {
        quantity += other.quantity;
        value += other.value;
        cost += other.cost;
        MARGEMMEN = std::min(MARGEMMEN, other.MARGEMMEN);
        MARGEMMAI = std::max(MARGEMMAI, other.MARGEMMAI);
    }
    double margin() const { return value == 0 ? 0 : (value - cost) / value * 100; }
};

Sale saleOf(const Table& item, double unitCost) {
    Sale sale{item.number("QTDITEPEM"), soldValueOf(item), item.number("QTDITEPEM") * unitCost};
    // What was given away has the worst margin there is.
    sale.MARGEMMEN = sale.MARGEMMAI =
        sale.value == 0 ? -99 : FLOAT_ROUND(std::clamp(sale.margin(), -99.0, kLargestMargin), 2);
    sale.cost = FLOAT_ROUND(sale.cost, 2);
    return sale;
}

Tables tablesOfMargin() {
    Tables tables = salesTables() << &CONTACLI.table << &ESTOQMAT.table;
    if (znGERAL.IS_I_ESTOQUE) tables << &ESTOQMOV.table;
    return tables;
}

struct TFRMRELMARGEMLUCRO : Report {
    TFRMRELMARGEMLUCRO()
        : Report(
              {.routine = "REL_MARGEMLUCRO",
               .title = "RELATÓRIO DE MARGEM DE LUCRO SOBRE VENDAS",
               .caption = "Parâmetros para Relatório de Margem de lucro sobre as vendas",
               .width = 130,
               .explanation = {"   Esta função irá emitir um Relatório apurando a margem de lucro",
                               "sobre as vendas a partir das notas fiscais emitidas considerando o",
                               "valor de venda do produto em relação ao seu custo de tabela (se",
                               "este não foi informado, considera o último custo de entrada).",
                               "   Poderá haver seleção por vendedor, grupo de produto, cliente,",
                               "etc, situação em que somente serão considerados os pedidos dos códigos",
                               "selecionados.",
                               "   Independente da seleção informada o relatório será totalizado",
                               "de acordo com a opção de totalização escolhida.",
                               "   As Notas que eventualmente foram canceladas, não serão aqui",
                               "consideradas. Pedidos cadastrados com codificação fiscal que não",
                               "seja Base de Faturamento, também não serão consideradas.",
                               "   Dependendo do período solicitado será utilizado também o Cadastro",
                               "Histórico, além do Cadastro principal."},
               .waitMessage = "Aguarde. Emitindo o Relatório de Margem de lucro de Vendas...",
               .headings =
                   {"                                       Qtde      Valor Total   (%)      Total do    Valor  do     ---- Margem de lucro (em %) ----",
                    "Código do ítem                       Produtos     de  Venda   Venda   Custo Tabela    Lucro       Total    Menor    Maior    Média",
                    "--------------                       --------    -----------  -----   ------------  ---------     -----    -----    -----    -----"},
               .tables = tablesOfMargin()}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& products = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    TextRange& groups = codes(rangeOfProductGroups(), ESTOQGRU);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    NumberRange& noteNumbers =
        numbers({"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NFeM - RPS INICIAL MAIOR QUE NÚMERO FINAL.",
                 "No. da NFeM/RPS"},
                9);
    RadioGroup& RADORDEMEMISSAO = choice("RADORDEMEMISSAO", "Ordem de emissão",
                                         {"Código do produto", "Código do Cliente", "Código do Vendedor",
                                          "Por No. da Nota Fiscal", "Por período (Mensal)"});
    QCheckBox& CHKIMPRIMECONCEITOS =
        option("CHKIMPRIMECONCEITOS", "Imprime conceitos utilizados no relatório ?", true);

    std::map<QString, Sale> lines;
    std::map<QString, double> unitCosts;  // of the products that were sold
    double KTOTVALITEPEM = 0;
    double soldWithoutCost = 0, soldAfterLastCost = 0;

    QString keyOf(const Table& note, const Table& item) const {
        switch (RADORDEMEMISSAO.index()) {
            case ByProduct:
                return item.text("CODMATPEM");
            case ByCustomer:
                return note.text("CODCLIPED");
            case BySalesman:
                return note.text("CODVENPED");
            case ByNote:
                return QString::number(note.integer("NUMNFPED")).rightJustified(9);
            default:
                return note.date("DATCONTPED").toString("yyyyMM");
        }
    }

    QString labelOf(const QString& key) const {
        switch (RADORDEMEMISSAO.index()) {
            case ByProduct:
                return ESTOQMAT.PESQNOME(key);
            case ByCustomer:
                return CONTACLI.PESQNOME(key);
            case BySalesman:
                return FATURVEN.PESQNOME(key);
            case ByNote:
                return "Nota fiscal: " + key.trimmed().rightJustified(6);
            default:
                return "Mês: " + key.right(2) + key.left(4);
        }
    }

    // Of the current product. Four decimals are few for a label, of which a million are sold.
    double unitCostOf(const QString& product) {
        const auto [cost, isNew] = unitCosts.try_emplace(product, 0);
        if (isNew) {
            const double ofTable = ESTOQMAT.table.number("CUSTABMAT");
            cost->second = ofTable != 0 ? ofTable : lastEntryCost();
        }
        return cost->second;
    }

    void addItems(const Table& note) {
        if (!salesmen.contains(note.text("CODVENPED")) || !customers.contains(note.text("CODCLIPED")) ||
            !noteNumbers.contains(note.integer("NUMNFPED")))
            return;
        forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
            const QString product = item.text("CODMATPEM");
            if (!isSold(item) || !products.contains(product) || !ESTOQMAT.seek({product}) ||
                !groups.contains(ESTOQMAT.table.text("GRUPOMAT")))
                return;
            const double unitCost = unitCostOf(product), value = soldValueOf(item);
            if (unitCost == 0) {
                soldWithoutCost += value;
                return;
            }
            if (znGERAL.IS_I_ESTOQUE && ESTOQMAT.table.number("CUSTABMAT") == 0 &&
                isAfterStockYear(note.date("DATCONTPED")))
                soldAfterLastCost += value;
            lines[keyOf(note, item)].add(saleOf(item, unitCost));
            KTOTVALITEPEM += value;
        });
    }

    void printAmounts(const Sale& sale) {
        printColumns(oPRINT, kColumns,
                     {sale.value, CALCULA_PERCENTUAL(sale.value, KTOTVALITEPEM, perNORMAL), sale.cost,
                      sale.value - sale.cost, sale.margin(), sale.MARGEMMEN, sale.MARGEMMAI,
                      (sale.MARGEMMEN + sale.MARGEMMAI) / 2});
    }

    void printWhatIsNotKnown() {
        if (soldWithoutCost != 0)
            oPRINT.LINHA(2)
                .COLUNA(0, "Vendas de produtos sem custo, não consideradas: ")
                .COLUNA(0, soldWithoutCost, kMoneyPicture);
        if (soldAfterLastCost != 0)
            oPRINT.LINHA(2)
                .COLUNA(0, "Vendas após o exercício do estoque, com o último custo até " +
                               TznOBRVCL::DTOC(prEST_DIAFINALdoEXERCICIO()) + ": ")
                .COLUNA(0, soldAfterLastCost, kMoneyPicture);
    }

    void list() override {
        showSelection(kOrders[RADORDEMEMISSAO.index()], period, salesmen, groups, products, customers,
                      noteNumbers);
        if (!forEach(BilledNotes(period), [this](const Table& note) { addItems(note); })) return;
        Sale all;
        if (!forEach(lines, [&](const auto& line) {
                const auto& [key, sale] = line;
                oPRINT.LINHA(1).COLUNA(0, labelOf(key), 36).COLUNA(0, sale.quantity, "@E 99999,999");
                printAmounts(sale);
                all.add(sale);
            }))
            return;
        oPRINT.LINHA(2).COLUNA(32, "Total Geral: ");
        printAmounts(all);
        printWhatIsNotKnown();
        if (!CHKIMPRIMECONCEITOS.isChecked()) return;
        for (const auto& [advance, text] : kConcepts) oPRINT.LINHA(advance).COLUNA(0, text);
    }
};

}  // namespace

void REL_MARGEMLUCRO() {
    TFRMRELMARGEMLUCRO().run();
}
