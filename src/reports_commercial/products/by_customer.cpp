#include <map>

#include "framework/codes/currency_quotation.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/billed_notes.h"
#include "orders/order_history.h"
#include "orders/quotes/quote.h"
#include "orders/record/item_scan.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/products/product_reports.h"
#include "reports_commercial/products/shared_text.h"
#include "reports_commercial/products/sold_item.h"

namespace {

struct Purchases {
    QDate first, last;
    int count = 0;
    double quantity = 0, value = 0;

    void add(const Purchases& more) {
        if (first.isNull() || (!more.first.isNull() && more.first < first)) first = more.first;
        last = std::max(last, more.last);
        count += more.count;
        quantity += more.quantity;
        value += more.value;
    }
};

struct TFRMRELPRODUTOporCLIENTE : Report {
    TFRMRELPRODUTOporCLIENTE()
        : Report(
              {.routine = "REL_PRODUTOporCLIENTE",
               .title = "RELATÓRIO DE PRODUTOS POR CLIENTES",
               .caption = "Parâmetros para Relatório de produtos por Clientes",
               .width = 121,
               .explanation = explanationOfSoldProducts(
                   {"   Serão consideradas também as Cotações de Vendas já Baixadas."}),
               .waitMessage = "Aguarde. Emitindo o Relatório de Produtos por Clientes...",
               .headings =
                   {"                                                      Primeira    Última   Total   Quantidade   Quantidade",
                    "Código/Nome do Cliente                                 Compra     Compra  compras     Total        Média      Valor Total",
                    "----------------------                                --------    ------  -------  ----------   ----------    -----------"},
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBARQINS << &CONTACLI.table << &ESTOQMAT.table
                                             << &LIVROFIS.table << CONTAMOE_ARQUIVOS()}) {}

    DateRange& period = dates(rangeOfIssueDays("Data da emissão"));
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENPED"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLIPED"), CONTACLI);
    TextRange& groups = texts(rangeOfCustomerGroups(), 10);
    TextRange& products = codes(rangeOfProducts("CODMATPEM"), ESTOQMAT);
    RadioGroup& RADTOTALIZAPOR =
        choice("RADTOTALIZAPOR", "Totalização por...", {"Código do Cliente", "Grupo do Cliente"});
    QCheckBox& CHKIMPRIMECONCEITOS =
        option("CHKIMPRIMECONCEITOS", "Imprime conceitos utilizados no relatório ?", true);

    struct Row {
        SharedText firstCustomer;
        Purchases purchases = {};
    };
    SharedTexts productCodes{14}, buyerCodes;
    // By product and buyer: a customer, or his group.
    std::map<std::pair<SharedText, SharedText>, Row> rows;

    bool isByGroup() const { return RADTOTALIZAPOR.index() == 1; }

    // An order, or a quote whose values are worth `rate` reais each.
    void collect(int number, const char* kindOfItems, const QDate& day, const QString& salesman,
                 const QString& customer, const Table* quote = nullptr, double rate = 1) {
        if (!salesmen.contains(salesman) || !customers.contains(customer) || !CONTACLI.seek({customer}))
            return;
        const QString group = CONTACLI.table.text("GRUPOCLI");
        if (!groups.contains(group)) return;
        const SharedText buyer = buyerCodes.of(isByGroup() && !group.isEmpty() ? group : customer);
        const Row empty{buyerCodes.of(customer)};
        forEachItem(number, kindOfItems, [&](const Table& item) {
            const QString product = item.text("CODMATPEM");
            if ((quote ? isFree(*quote, item) : !isSold(item)) || !products.contains(product)) return;
            Row& row = rows.try_emplace({productCodes.of(product), buyer}, empty).first->second;
            row.purchases.add(
                {day, day, 1, item.number("QTDITEPEM"), FLOAT_ROUND(soldValueOf(item) * rate, 2)});
        });
    }

    // That of its write-off, or of its own day. Without any its goods are counted, and it is named.
    double rateOf(const Table& quote) {
        const QString currency = quote.text("CODMOECTV");
        if (currency.isEmpty()) return 1;
        if (const double rate = quote.number("VALCOTCTV"); rate != 0) return rate;
        if (TznADM::ACHA_COTACAO(currency, TznOBRVCL::DTOC(quote.date("DATCOTCTV")), msgSEM_MENSAGEM))
            return TznADM::znVALORdaCOTACAO;
        TznADM::QuotedRun::addWithoutValue("Cotação de Venda " + quote.text("NUMCOTCTV"), currency);
        return 0;
    }

    bool collectAll() {
        const auto collectNote = [this](const Table& note) {
            collect(note.integer("NUMEROPED"), "M", note.date("DATCONTPED"), note.text("CODVENPED"),
                    note.text("CODCLIPED"));
        };
        TarqCTVHCTSKIP quotes;
        if (!forEach(BilledNotes(period), collectNote) || !quotes.ABREARQeDATAINICIAL(period.from))
            return false;
        while (quotes.ARQNEXT()) {
            const Table& quote = *quotes.oARQparaSKIPGERAL;
            if (quote.text("SITUACTV") == "C" && quote.text("MATBASFATC") != "N" &&
                period.contains(quote.date("DATAPRCTV")))
                collect(quote.integer("NUMCOTCTV"), "C", quote.date("DATAPRCTV"), quote.text("CODVENCTV"),
                        quote.text("CODCLICTV"), &quote, rateOf(quote));
        }
        return true;
    }

    void printPurchases(int lines, const QString& label, const Purchases& purchases) {
        oPRINT.LINHA(lines)
            .COLUNA(0, label, 52)
            .COLUNA(1, purchases.first)
            .COLUNA(1, purchases.last)
            .COLUNA(1, purchases.count, "@E 99999")
            .COLUNA(1, purchases.quantity, "@E 999,999.9999")
            .COLUNA(1, CALCULA_MEDIA(purchases.quantity, purchases.count), "@E 999,999.9999")
            .COLUNA(1, purchases.value, "@E 999,999,999.99");
    }

    void printRows() {
        Purchases ofProduct, ofAll;
        GroupBreaks byProduct({[&](const QString& product, const Totals&) {
            printPurchases(2, SPACE(20) + "Total do Produto " + product + ": ", ofProduct);
            ofAll.add(std::exchange(ofProduct, {}));
        }});
        const auto print = [&](const auto& entry) {
            const auto& [product, buyer] = entry.first;
            const Row& row = entry.second;
            if (byProduct.enter({product.text()})) {
                oPRINT.MANTEM_JUNTAS(4);
                oPRINT.LINHA(ofAll.count > 0 ? 2 : 1)
                    .COLUNA(0, "Produto: " + ESTOQMAT.PESQNOME(product.text()))
                    .LINHA(1);
            }
            printPurchases(1,
                           (isByGroup() ? "Grupo: " : "") + buyer.text() + " - " +
                               CONTACLI.PESQNOME(row.firstCustomer.text(), sdaSEM_CODIGO),
                           row.purchases);
            ofProduct.add(row.purchases);
        };
        if (!forEach(rows, print)) return;
        end(byProduct);
        printPurchases(2, SPACE(40) + "Total Geral:", ofAll);
    }

    void list() override {
        showSelection(period, products, customers, groups, salesmen,
                      isByGroup() ? "Totalização por: Grupo do Cliente" : "Totalização por: Código Cliente");
        if (!collectAll()) return;
        if (rows.empty())
            oPRINT.LINHA(2).COLUNA(0, "Nenhum pedido localizado com os parametros informados.");
        else
            printRows();
        if (!CHKIMPRIMECONCEITOS.isChecked()) return;
        oPRINT.LINHA(3).COLUNA(0, "- Principais conceitos utilizados na emissão deste relatório: ");
        oPRINT.EMITE_TB_SEM_AJUSTE(
            2, oPRINT.COLESQ,
            {"   - Todas as datas citadas correspondem a Data da Emissão da nota fiscal.",
             "   - Total de compras equivale ao total de notas emitidas para o cliente, neste caso.",
             "   - Quantidade Média = Quantidade Total / Total de compras.",
             "   - Valor Total = Custo unitário do ítem * Quantidade."});
    }
};

}  // namespace

void REL_PRODUTOporCLIENTE() {
    TFRMRELPRODUTOporCLIENTE().run();
}
