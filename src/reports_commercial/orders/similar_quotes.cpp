#include "framework/reports/report.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/quotes/quote_codes.h"
#include "orders/record/item_scan.h"
#include "orders/record/order_items.h"
#include "orders/texts/unit_price.h"
#include "orders/usual_ranges.h"
#include "products/fiscal/ncm.h"
#include "reports_commercial/orders/order_listings.h"

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
const char* const kMoney = "@E 999,999,999.99";

struct TFRMRELCOTPADRAO : Report {
    TFRMRELCOTPADRAO()
        : Report(
              {.routine = "REL_COTPADRAO",
               .title = "LISTAGEM DAS COTAÇÕES DE VENDAS PADRÃO",
               .caption = "Parâmetros para listagem das cotações padrão",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Listagem das Cotações de Vendas que",
                               "tenham os mesmos produtos de uma cotação informada como modelo e,",
                               "se for solicitado, também as mesmas quantidades.",
                               "   Poderá haver seleção pela data da solicitação, por vendedor ou",
                               "por cliente."},
               .waitMessage = "Aguarde. Emitindo a Listagem das Cotações padrão...",
               .headings =
                   {"No. da   Código do        Solicitação      Nome do                                                  Valor da ",
                    "Cotação  Cliente        Data      Hora   Solicitante                              Vendedor           Cotação  Situação da Cotação",
                    "-------  ---------      ----      ----   -----------                              --------          --------  -------------------"},
               .tables = {&CONTACLI.table, &ESTOQCLF.table, &ESTOQMAT.table, &DMFATURA.TBFATUROPE, &quotes,
                          &DMFATURA.TBFATURPEM, &FATURVEN.table}}) {}

    DateRange& request = dates({"DATSOLCTV", "Data da Solicitação",
                                "DATA DA SOLICITAÇÃO INICIAL MAIOR QUE DATA FINAL.", "Solicitação"});
    TextRange& salesmen = codes(rangeOfSalesmen("CODVENCTV"), FATURVEN);
    TextRange& customers = codes(rangeOfCustomers("CODCLICTV"), CONTACLI);
    TZNGETINTEGER& TXTNUMCOTCTV = single("TXTNUMCOTCTV", "Cotação de Venda Modelo", *new TZNGETINTEGER(6));
    QCheckBox& CHKQTDEIGUAL = option("CHKQTDEIGUAL", "Quantidade para cada produto igual ao modelo ?", true);

    // Leaves the quotes on the model.
    bool checkSelection() override {
        const int number = TXTNUMCOTCTV.ASINTEGER();
        if (number == 0)
            return refuse(TXTNUMCOTCTV, "NÚMERO DA COTAÇÃO DE VENDA PARA COMPARAÇÃO NÃO FOI INFORMADO.");
        return seekByKey(quotes, {number}) ||
               refuse(TXTNUMCOTCTV,
                      QString("COTAÇÃO DE VENDA SOLICITADA INEXISTENTE NO CADASTRO DE COTAÇÕES DE VENDAS: %1")
                          .arg(number));
    }

    bool isSelected() const {
        return customers.contains(quotes.text("CODCLICTV")) && salesmen.contains(quotes.text("CODVENCTV")) &&
               request.contains(quotes.date("DATSOLCTV")) &&
               quotes.integer("NUMCOTCTV") != TXTNUMCOTCTV.ASINTEGER();
    }

    // Two lines of the model may be matched by the same one.
    bool isSimilarTo(const TKTBPEMSERePRO& model) const {
        const auto profile = [this](const QString& product, double quantity) {
            return std::pair(product, CHKQTDEIGUAL.isChecked() ? quantity : 0);
        };
        QList<std::pair<QString, double>> lines;
        forEachItem(quotes.integer("NUMCOTCTV"), "C", [&](const Table& item) {
            lines << profile(item.text("CODMATPEM"), item.number("QTDITEPEM"));
        });
        return lines.size() == model.size() && std::ranges::all_of(model, [&](const auto& line) {
                   return lines.contains(profile(line.PEM_CODMATPEM, line.PEM_QTDITEPEM));
               });
    }

    void printQuote() {
        oPRINT.LINHA(1)
            .COLUNA(0, quotes.number("NUMCOTCTV"), "@E 999999")
            .COLUNA(3, quotes.text("CODCLICTV"), 10)
            .COLUNA(2, quotes.date("DATSOLCTV"))
            .COLUNA(2, quotes.text("HORSOLCTV"), 5)
            .COLUNA(3, quotes.text("NOMSOLCTV"), 40)
            .COLUNA(1, quotes.text("CODVENCTV"), 11)
            .COLUNA(1, quotes.number("TOTALCTV"), kMoney)
            .COLUNA(2, TRSITUACTV.textOf(quotes.text("SITUACTV")), 20);
        printQuoteRemarks(oPRINT);
    }

    void IMPRIME_COTACAO_MODELO(const TKTBPEMSERePRO& model) {
        const QString currency = quotes.isEmpty("CODMOECTV") ? "R$" : quotes.text("CODMOECTV");
        printQuote();
        oPRINT.CHARcomCABEC(2, 10, SPACE(79) + "(%)        Valor          Valor")
            .CHARcomCABEC(
                1, 10,
                "    Código         Nome do Produto                         Unidade       Qtde  IPI       Unitário" +
                    QString("Total (%1)").arg(currency).rightJustified(17))
            .CHARcomCABEC(
                1, 10,
                "    ------         ---------------                         -------       ----  ---       --------       ----------")
            .LINHA(1);
        int number = 0;
        for (const auto& line : model) {
            const QString unit =
                ESTOQMAT.seek({line.PEM_CODMATPEM}) ? ESTOQMAT.table.text("CODUNIMAT") : QString();
            oPRINT.CHARcomCABEC(1, 10, QString("%1)").arg(++number, 2)).COLUNA(1, line.PEM_CODMATPEM, 14);
            const int description = oPRINT.COLATU + 1;
            const double price = unitPriceOf(line);
            oPRINT.COLUNA(1, line.CTV_TBDESCRMATSER.value(0), 40)
                .COLUNA(2, unit, 2)
                .COLUNA(2, line.PEM_QTDITEPEM, "@E 999,999.9999")
                .COLUNA(1, IDENTIFICA_ALIQUOTAdoIPI(line.PEM_CODMATPEM), "@E 99.99")
                .COLUNA(0, price, pictureOfUnitPrice(price))
                .COLUNA(3, line.PEM_VALITEPEM, kMoney);
            oPRINT.EMITE_TB_SEM_AJUSTE(1, description, line.CTV_TBDESCRMATSER, imptbhistSEGUNDOemDIANTE);
        }
        oPRINT.LINHA(2).COLUNA(0, "- Cotações de Vendas semelhantes a solicitada: ");
    }

    void list() override {
        showSelection(request, salesmen, customers);
        const TKTBPEMSERePRO model = FATURPEM_LEITEMdeCOTACAOVENDA(TXTNUMCOTCTV.ASINTEGER(), "C");
        IMPRIME_COTACAO_MODELO(model);
        int similar = 0;
        forEach(quotes, [&] {
            if (!isSelected() || !isSimilarTo(model)) return;
            printQuote();
            ++similar;
        });
        oPRINT.LINHA(2).COLUNA(19, similar > 0
                                       ? "Total de Cotações semelhantes: " + TRANSF(similar, "@E 9999,999")
                                       : "Não foi localizada nenhuma outra cotacao semelhante a informada.");
    }
};

}  // namespace

void REL_COTPADRAO() {
    TFRMRELCOTPADRAO().run();
}
