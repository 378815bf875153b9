#include <map>
#include <set>

#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "framework/ui/ranges.h"
#include "platform/files/ansi_text.h"
#include "products/catalogue/products.h"
#include "reports_commercial/production/order_engine.h"
#include "reports_commercial/production/production_orders.h"

using TznOBRVCL::DTOC;

namespace {

struct TFRMRELORDEMPRODUCAOPERIODO : TemiORDEMdePRODUCAO {
    TFRMRELORDEMPRODUCAOPERIODO()
        : TemiORDEMdePRODUCAO(
              {.routine = "REL_ORDEMPRODUCAOPERIODO",
               .title = "EMISSÃO DA ORDEM DE PRODUÇÃO CONSOLIDADA",
               .caption = "Parâmetros para emissão da Ordem de Produção Consolidada",
               .explanation = {"   Esta função irá emitir uma Ordem de Produção das Cotações de",
                               "Vendas cuja situação tenha sido alterada para \"Em Produção\" e que",
                               "portanto foram transformadas em Pedidos de Vendas.",
                               "   Para a emissão poderá haver seleção pelo número de cadastramento",
                               "da Cotação de Venda.",
                               "   Será emitida uma única ordem de produção para o período",
                               "selecionado considerando todas as cotações de vendas que se", "enquadrarem."},
               .waitMessage = "Aguarde. Imprimindo a Ordem de Produção consolidada...",
               .headings =
                   {"                                                                       Quantidade    Total de",
                    "    Código           Descrição do Produto                    Unidade   a produzir    cotações",
                    "    ------           --------------------                    -------   ----------    --------"}}) {
    }

    QList<int> selectedQuotes;
    std::set<QDate> deliveryDays;
    std::map<QByteArray, Totals> byProduct;

    void collect(const TmanFATURCTV& quote) {
        bool isLeftToProduce = false;
        for (const auto& line : quote.KTBCTVPRODUTOS) {
            const double left = leftToProduce(quote, line);
            if (left <= 0 || !ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
            byProduct[files::toAnsi(line.PEM_CODMATPEM)].add({left});
            isLeftToProduce = true;
        }
        if (!isLeftToProduce) return;
        selectedQuotes << quote.NUMCOTCTV;
        if (!quote.DATPRACTV.isNull()) deliveryDays.insert(quote.DATPRACTV);
    }

    void printTitle() override {
        printCentred(2,
                     "ORDEM DE PRODUÇÃO CONSOLIDADA DA ENTREGA: " +
                         (deliveryDays.empty()
                              ? "Data Não informada"
                              : rangeInWords(DTOC(*deliveryDays.begin()), DTOC(*deliveryDays.rbegin()))),
                     CellStyle::Bold);
        printCentred(1, MONTA_TEXTO("Turno selecionado", shifts.from, shifts.to), CellStyle::Bold);
    }

    // Stands on every page, and so has to leave room for the products.
    QStringList listOfQuotes(const QString& caption, const QStringList& numbers) const {
        constexpr int kMostLines = 18;
        QStringList lines = oPRINT.PREPARA_MATRIZparaIMPRESSAO(caption + QString("(%1)").arg(numbers.size()),
                                                               numbers.join(','));
        if (lines.size() > kMostLines) {
            lines.resize(kMostLines);
            lines.last() += "...";
        }
        return lines;
    }

    void IMPRIME_CABECALHO() override {
        QStringList numbers;
        for (const int number : std::as_const(selectedQuotes)) numbers << QString::number(number);
        QStringList lines = oPRINT.PREPARA_MATRIZparaIMPRESSAO({}, oPRINT.KTITULOdaESQUERDA) +
                            listOfQuotes("Cotações consolidadas", numbers);
        if (hasSelection())
            lines += KQUAIS_COTACOESemABERTO.isEmpty()
                         ? QStringList{"Todas as Cotações selecionadas foram consideradas."}
                         : listOfQuotes("Cotações EM ABERTO dentro dos parâmetros - não consideradas",
                                        KQUAIS_COTACOESemABERTO);
        oPRINT.CAIXABOX(2, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, int(lines.size()) + 1);
        for (const QString& line : lines) oPRINT.CHARsemCABEC(1, 2, line);
    }

    static Product productLine(qsizetype number, const QString& code, const Totals& totals) {
        const QString name = ESTOQMAT.PESQNOME(code, sdaSEM_CODIGO);
        return {QString("%1)").arg(number, 2).leftJustified(4) + SIS_LEFTF(code, 17) +
                SIS_LEFTF(name.left(40), 42) + SIS_LEFTF(ESTOQMAT.table.text("CODUNIMAT"), 6) +
                numberInColumn(totals[0], "@E 999,999.9999") + numberInColumn(totals.count, "@E 999999999")};
    }

    void list() override {
        forEach(DMFATURA.TBFATURCTV, [this] {
            if (const auto quote = SELECIONA_COTACAOdeVENDA()) collect(*quote);
        });
        if (KISTEMCOTACAOemMANUTENCAO) {
            APRESENTA_KMENS(
                "EXISTEM COTAÇÕES DE COMPRA EM MANUTENÇÃO. NÃO PODERÁ SER GERADA A ORDEM DE PRODUÇÃO DO PERÍODO.\r\n"
                "Verifigue com o Usuário informado na mensagem para a liberação da cotação para emissão da Ordem de produção.",
                "Cotação em manutenção. Precisa ser exclusivo");
            return;
        }
        QList<Product> products;
        const bool hasProducts = forEach(byProduct, [&](const auto& row) {
            products << productLine(products.size() + 1, files::fromAnsi(row.first), row.second);
        });
        // An order that lacks some of the products would pass for a whole one.
        if (!hasProducts || std::cmp_less(products.size(), byProduct.size())) return;
        if (hasSelection())
            showSelection("Seleção por", quoteNumbers, customers, delivery);
        else
            showSelection("Não houve seleção de cotação.");
        IMPRIME_ORDEMdePRODUCAO(products, 2, selectedQuotes);
    }
};

}  // namespace

void REL_ORDEMPRODUCAOPERIODO() {
    TFRMRELORDEMPRODUCAOPERIODO().run();
}
