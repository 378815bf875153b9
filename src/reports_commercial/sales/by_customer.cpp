#include <QMap>

#include "finance/registers/bank_accounts.h"
#include "framework/reports/amount_columns.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/sales/billed_sales.h"
#include "reports_commercial/sales/sales_reports.h"

namespace {

enum Amount { Quantity, Value };
enum ProductListing { NoProducts, OneByOne, Packed };
enum Ranking { ByValue, ByLastPurchase, ByQuantity, ByCode };

constexpr AmountColumn kPurchaseColumns[] = {{1, "@E 99,999"},      {3, kMoneyPicture},
                                             {2, kMoneyPicture},    {2, kMoneyPicture},
                                             {2, "@E 999,999,999"}, {2, "@E 999,999,999,999.99"}};
constexpr AmountColumn kProductColumns[] = {{1, "@E 999,999,999"}, {2, "@E 999,999,999,999.99"}};
// Stands among the products for what the notes have billed besides them.
const QString kServices = "SERVICOS";

// A note that only completes the taxes of another has no total, and is nobody's smallest purchase.
double smallerPurchase(double one, double other) {
    return one == 0 || other == 0 ? one + other : std::min(one, other);
}

struct Purchases {
    QString customer;
    QDate first, last;
    double largest = 0, smallest = 0;
    Totals notes;
    QMap<QString, Totals> products;

    void add(const Table& note, bool withProducts) {
        const QDate day = note.date("DATCONTPED");
        const double total = soldTotalOf(note);
        if (notes.count == 0) {
            customer = note.text("CODCLIPED");
            first = last = day;
        }
        first = std::min(first, day);
        last = std::max(last, day);
        largest = std::max(largest, total);
        smallest = smallerPurchase(smallest, total);

        Totals items;
        forEachItem(note.integer("NUMEROPED"), "M", [&](const Table& item) {
            if (!isSold(item)) return;
            const QList<double> amounts{item.number("QTDITEPEM"), soldValueOf(item)};
            items.add(amounts);
            if (withProducts) products[item.text("CODMATPEM")].add(amounts);
        });
        if (const double rest = FLOAT_ROUND(total - items[Value], 2); withProducts && rest != 0)
            products[kServices].add({0, rest});
        notes.add({items[Quantity], total});
    }

    // The lowest comes first.
    double rank(int ranking) const {
        switch (ranking) {
            case ByValue:
                return -FLOAT_ROUND(notes[Value], 2);
            case ByLastPurchase:
                return double(last.toJulianDay());
            case ByQuantity:
                return -FLOAT_ROUND(notes[Quantity], 4);
            default:
                return 0;
        }
    }
};

struct TFRMVENDASCLIENTE : Report {
    TFRMVENDASCLIENTE()
        : Report(
              {.routine = "REL_VENDASCLIENTE",
               .title = "RELATÓRIO DE VENDAS POR CLIENTE",
               .caption = "Parâmetros para Relatório de Vendas por Cliente",
               .width = 111,
               .explanation =
                   explainSales({"   Esta função irá emitir um Relatório totalizando, por cliente, as",
                                 "notas emitidas no período selecionado."}),
               .waitMessage = "Aguarde. Emitindo o Relatório do Faturamento de Cliente/Produto...",
               .headings =
                   {" ------Dados das compras-----                                      Valor médio   Quantidade         Valor Total",
                    " primeira      última   Notas     Maior compra    Menor compra      da compra   de  produto          do período",
                    " --------      ------   -----     ------------    ------------      ---------   -----------          ----------"},
               .tables = salesTables() << &CONTACLI.table << &ESTOQMAT.table}) {}

    DateRange& period = dates(rangeOfIssueDays("Data emissão da Nota"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    LineEdit& TXTCODCCCPED = code("TXTCODCCCPED", "Conta Corrente", CONTACCC);
    TZNGETINTEGER& TXTTOTCLI =
        single("TXTTOTCLI", "No. de clientes [ 0 para não selecionar ]", *new TZNGETINTEGER(5));
    RadioGroup& RADTIPOPROD =
        choice("RADTIPOPROD", "Produtos", {"Não lista", "Lista individualizado", "Lista agrupados"});
    RadioGroup& RADORDEMEMISSAO = choice("RADORDEMEMISSAO", "Ordem de emissão",
                                         {"Decrescente por volume (R$)", "Crescente - data última compra",
                                          "Decrescente por qtde comprada", "Código do Cliente"});

    QList<Purchases> gather() {
        QMap<QString, Purchases> byCode;
        const bool isRead = forEach(BilledNotes(period), [&](const Table& note) {
            if (salesmen.contains(note.text("CODVENPED")) && isOfAccount(note, TXTCODCCCPED))
                byCode[note.text("CODCLIPED")].add(note, RADTIPOPROD.index() != NoProducts);
        });
        if (!isRead) return {};
        QList<Purchases> customers = byCode.values();
        std::ranges::stable_sort(customers, {},
                                 [this](const Purchases& one) { return one.rank(RADORDEMEMISSAO.index()); });
        return TXTTOTCLI.ASINTEGER() > 0 ? customers.mid(0, TXTTOTCLI.ASINTEGER()) : customers;
    }

    void printAmounts(const Purchases& of) {
        printColumns(oPRINT, kPurchaseColumns,
                     {double(of.notes.count), of.largest, of.smallest,
                      CALCULA_MEDIA(of.notes[Value], of.notes.count), of.notes[Quantity], of.notes[Value]});
    }

    void printProducts(const Purchases& of) {
        for (const auto& [code, sums] : of.products.asKeyValueRange()) {
            oPRINT.LINHA(1)
                .COLUNA(13, "  Produto:")
                .COLUNA(1, code, 14)
                .COLUNA(
                    1,
                    code == kServices ? "VALORES DE SERVICOS/OUTRAS" : ESTOQMAT.PESQNOME(code, sdaSEM_CODIGO),
                    40);
            printColumns(oPRINT, kProductColumns, sums);
        }
    }

    void printPackedProducts(const Purchases& of) {
        constexpr int kEntryWidth = 22;
        bool isFirst = true;
        for (const auto& [code, sums] : of.products.asKeyValueRange()) {
            const bool beginsLine =
                std::exchange(isFirst, false) || oPRINT.QTDCOLUNAS < oPRINT.COLATU + 1 + kEntryWidth;
            if (beginsLine) oPRINT.LINHA(1);
            oPRINT.COLUNA(beginsLine ? 0 : 1, code, 14).COLUNA(0, sums[Quantity], kCountPicture);
        }
    }

    void list() override {
        static constexpr const char* kRankings[] = {
            "Ordem: Descrescente por R$", "Ordem: Crescente Última compra",
            "Ordem: Descrescente por quantidade", "Ordem: Código do cliente"};
        showSelection(kRankings[RADORDEMEMISSAO.index()], period);
        oPRINT.TITESQ_MONTA_GERAL("Conta corrente", TXTCODCCCPED.text());
        showSelection(salesmen);
        Purchases all;
        if (!forEach(gather(), [&](const Purchases& one) {
                oPRINT.LINHA(2).COLUNA(0, CONTACLI.PESQNOME(one.customer));
                oPRINT.LINHA(1).COLUNA(0, one.first).COLUNA(2, one.last);
                printAmounts(one);
                if (RADTIPOPROD.index() == OneByOne) printProducts(one);
                if (RADTIPOPROD.index() == Packed) printPackedProducts(one);
                all.smallest = smallerPurchase(all.smallest, one.smallest);
                all.largest = std::max(all.largest, one.largest);
                all.notes += one.notes;
            }))
            return;
        oPRINT.LINHA(2).COLUNA(4, "Total do período: ");
        printAmounts(all);
    }
};

}  // namespace

void REL_VENDASCLIENTE() {
    TFRMVENDASCLIENTE().run();
}
