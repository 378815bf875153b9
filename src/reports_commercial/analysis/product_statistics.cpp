#include <map>

#include "framework/state/state.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "products/fiscal/ncm.h"
#include "reports_commercial/analysis/analysis_reports.h"
#include "reports_commercial/sales/billed_sales.h"

namespace {

enum Breakdown { ByState, BySalesman, None };
constexpr struct {
    const char *title, *heading, *dashes;
} kBreakdowns[] = {{" PRODUTO x ESTADO", "Estado  ", "------  "},
                   {" PRODUTO x VENDEDOR", "Vendedor", "--------"},
                   {" PRODUTO x PERÍODO", "        ", "        "}};

constexpr int kMonths = 12;

QDate startOfYearEndingIn(QDate last) {
    return QDate(last.year(), last.month(), 1).addMonths(1 - kMonths);
}

struct TFRMRELMATESTATISTICA : Report {
    TFRMRELMATESTATISTICA()
        : Report({.routine = "MAT_ESTATISTICA",
                  .title = "ESTATÍSTICA DE PRODUTOS POR:",
                  .caption = "Estatísticas de Produtos por... ",
                  .width = 131,
                  .explanation = {"   Esta função irá emitir uma Estatística totalizando todas as Notas",
                                  "fiscais já emitidas pelo sistema, por período e por estado ou vendedor",
                                  "considerando cada um dos produtos envolvidos. ",
                                  "   As Notas que eventualmente foram canceladas, não serão aqui",
                                  "consideradas. Pedidos cadastrados com codificação fiscal que não",
                                  "seja Base de Faturamento, também não serão consideradas.",
                                  "   Será apresentado a quantidade de produtos vendidos, bem como a",
                                  "variação percentual em relação ao mês anterior.",
                                  "   Dependendo do período solicitado será utilizado também o Cadastro",
                                  "Histórico, além do Cadastro principal."},
                  .waitMessage = "Aguarde. Emitindo o Relatório de Vendas por Produto...",
                  .tables = salesTables() << &CONTACLI.table << &ESTOQCLF.table << &ESTOQMAT.table}) {}

    DateRange& period = dates({"DATCONTPED", "Data Emissão da Nota [ intervalo máximo de 12 meses ]",
                               rangeOfIssueDays({}).reversed, "Data emissão da Nota"});
    TextRange& products = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    RadioGroup& RADORDEMEMISSAO = choice("RADORDEMEMISSAO", "Ordem de emissão",
                                         {"Produto / Estado", "Produto / Vendedor", "Somente por Produto"});
    RadioGroup& RADTOTALIZAPOR =
        choice("RADTOTALIZAPOR", "Totalização por...", {"Código do Produto", "NCM do Produto"});
    QCheckBox& CHKLISTAIDENTIFICACAO = option("CHKLISTAIDENTIFICACAO", "Lista identificação do Produto ?");

    // By product or NCM, and state or salesman: the quantities of January to December.
    std::map<std::pair<QString, QString>, QList<double>> sold;
    double KTOTVALITEPEM = 0;

    bool isByNcm() const { return RADTOTALIZAPOR.index() == 1; }

    // The columns are months of the calendar, so none may come twice.
    bool checkSelection() override {
        if (period.isOpen()) period.to = znGERAL.DATADIA;
        const QDate earliest = startOfYearEndingIn(period.to);
        if (static_cast<TZNGETDATA&>(period.first).ASDATETIME().isNull()) period.from = earliest;
        return period.from >= earliest ||
               refuse(period.first, "INTERVALO DA DATA DA EMISSÃO NÃO PODE SER MAIOR DO QUE 12 MESES.");
    }

    QString secondKey(const Table& note) const {
        if (RADORDEMEMISSAO.index() == ByState && CONTACLI.seek({note.text("CODCLIPED")}))
            return CONTACLI.table.text("ESTADOCLI");
        if (RADORDEMEMISSAO.index() == BySalesman && !note.isEmpty("CODVENPED"))
            return note.text("CODVENPED");
        return "--";
    }

    void addItems(const Table& note) {
        const QString second = secondKey(note);
        forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
            if (!isSold(item) || !products.contains(item.text("CODMATPEM"))) return;
            QList<double>& quantities = sold[{item.text(isByNcm() ? "CODNCMPEM" : "CODMATPEM"), second}];
            quantities.resize(kMonths);
            quantities[note.date("DATCONTPED").month() - 1] += item.number("QTDITEPEM");
            KTOTVALITEPEM += soldValueOf(item);
        });
    }

    QString nameOf(const QString& key) const {
        if (isByNcm()) return ESTOQCLF_PESQNOME(key, sdaSEM_CODIGO);
        if (!ESTOQMAT.seek({key})) return "NÃO IDENTIFICADO....";
        const Table& product = ESTOQMAT.table;
        return product.text("NOMEMAT") +
               (product.isEmpty("DESCRMAT") ? "" : " - " + product.text("DESCRMAT"));
    }

    // Behind what the line has so far; below, each month's change against the one before.
    void printMonths(const auto& quantities) {
        const int margin = oPRINT.COLATU - oPRINT.COLESQ;
        double sum = 0;
        for (int month = 0; month < kMonths; ++month) {
            oPRINT.COLUNA(1, quantities[month], "@E 999,999");
            sum += quantities[month];
        }
        oPRINT.COLUNA(1, numberInColumn(sum, "@E 999,999").rightJustified(8)).LINHA(1);
        for (int month = 0; month < kMonths; ++month) {
            // The column before the period's first month is its last one.
            const double before =
                month + 1 == period.from.month() ? 0 : quantities[(month + kMonths - 1) % kMonths];
            oPRINT.COLUNA(
                month == 0 ? margin + 1 : 1,
                TRANSF(CALCULA_PERCENTUAL(quantities[month], before, perVARIACAO), "@E 9999.9") + "%");
        }
    }

    void addTitles() {
        const auto& breakdown = kBreakdowns[RADORDEMEMISSAO.index()];
        oPRINT.KTITULO_PRINCIPAL += breakdown.title;
        showSelection(isByNcm() ? "Totalização por: NCM do produto" : "Totalização por: Código do Produto",
                      period, products);
        oPRINT.ADDCAB(
            "                               Jan     Fev     Mar     Abr     Mai     Jun     Jul     Ago     Set     Out     Nov     Dez Total do");
        oPRINT.ADDCAB(
            QString("Produto        ") + breakdown.heading +
            "        ------------------------ % de Variação sobre o mês Anterior -------------------------------  Período");
        oPRINT.ADDCAB(
            QString("-------        ") + breakdown.dashes +
            "        -------------------------------------------------------------------------------------------  -------");
    }

    void list() override {
        addTitles();
        if (!forEach(BilledNotes(period), [this](const Table& note) { addItems(note); })) return;
        GroupBreaks byProduct({[this](const QString& product, const Totals& totals) {
            if (totals.count < 2) return;
            oPRINT.LINHA(2).COLUNA(0, product, 14).COLUNA(1, "Total......");
            printMonths(totals);
        }});
        if (!forEach(sold, [&](const auto& row) {
                const auto& [product, second] = row.first;
                const bool isNamed = byProduct.enter({product}) && CHKLISTAIDENTIFICACAO.isChecked();
                oPRINT.MANTEM_JUNTAS(3 + isNamed);
                if (isNamed) oPRINT.LINHA(2).COLUNA(0, nameOf(product).left(oPRINT.QTDCOLUNAS));
                oPRINT.LINHA(isNamed ? 1 : 2).COLUNA(0, product, 14).COLUNA(1, second, 11);
                printMonths(row.second);
                byProduct.add(row.second);
            }))
            return;
        end(byProduct);
        oPRINT.LINHA(2).COLUNA(3, "Total Geral do período:");
        printMonths(byProduct.total());
        oPRINT.LINHA(2).COLUNA(
            0, "Valor Total dos Produtos (R$): " + numberInColumn(KTOTVALITEPEM, "@T 999,999,999.99"));
    }
};

}  // namespace

void MAT_ESTATISTICA() {
    TFRMRELMATESTATISTICA().run();
}
