#include "framework/codes/note_situation.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/folders.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_items.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/shipping/shipped_products.h"
#include "reports_commercial/shipping/shipping_reports.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;
constexpr int kProductsOnAPage = 31;

struct TFRMRELMINUTADESPACHO : Report {
    TFRMRELMINUTADESPACHO()
        : Report(
              {.routine = "REL_MINUTADESPACHO",
               .title = "MINUTA PARA DESPACHO",
               .caption = "Parâmetros para Minuta para Despacho",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Minuta para Despacho, documento",
                               "este que servirá para acompanhamento dos produtos/nota fiscal,",
                               "junto a transportadora. Deverá ser emitido após a emissão da nota",
                               "fiscal para completa identificação da mesma."},
               .waitMessage = "Aguarde. Emitindo a Minuta para Despacho..",
               .tables = FATURPED_ARQUIVOS() << &DMARQUIVOS.TBEMPREINS << &CONTACLI.table << &FATURTRA.table,
               .header = opccabecSEM_CABECALHO}) {}

    NumberRange& notes = numbers(
        {"NUMNFPED", "No. da NFeM - RPS", "NÚMERO DA NOTA FISCAL INICIAL MAIOR QUE NÚMERO FINAL."}, 9);
    NumberRange& orderNumbers = numbers(rangeOfOrders("NUMEROPED"));
    DateRange& period = dates(rangeOfIssueDays({}));

    void box(int lines, int height) { oPRINT.CAIXABOX(lines, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, height); }
    TznPRINT& line(const QString& text, int lines = 1) { return oPRINT.CHARsemCABEC(lines, 2, text); }

    void banner(const QString& text) {
        box(2, 2);
        oPRINT.INCLINHAsemCABEC(1);
        oPRINT.TEXTO_CENTRALIZADO_SEM_SUBLINHADO(0, text, CellStyle::Bold);
    }

    void printHeading() {
        using namespace TzncnpjieTRATA;
        const Table& customer = CONTACLI.table;
        oPRINT.KTITULOdaDATA = "Data da Emissão: " + TznOBRVCL::DTOC(orders.date("DATCONTPED"));
        oPRINT.KSUBTITULOdoEMITENTE =
            QString("Nota Fiscal No.: %1").arg(orders.integer("NUMNFPED"), 6, 10, QChar('0'));
        oPRINT.FAZ_CABECALHO_GRAFICO(false);
        box(1, 5);
        line("Destinatário: " + customer.text("RAZSOCCLI"));
        line("    Endereço: " + PREP_ENDERECO_EMPRESA(prependCLIENTE));
        line("   Município: " + customer.text("CIDADECLI") + "   UF: " + customer.text("ESTADOCLI"));
        line("    CNPJ/CPF: " + CGC_EDITA(customer.text("CGCCLI")))
            .COLUNA(5, "Inscr.Est.: " + IE_EDITA(customer.text("INSCRCLI"), customer.text("ESTADOCLI"),
                                                 deftamTAMANHO_VARIAVEL));
    }

    void printProducts(const TKTBPEMSERePRO& items, const QString& lastLine) {
        banner("MERCADORIAS A TRANSPORTAR");
        box(1, kProductsOnAPage + 3);
        line("Código")
            .CHARSAY(18, "Descrição do Produto")
            .CHARSAY(61, "UN")
            .CHARSAY(71, "  Quantidade")
            .CHARSAY(91, "Valor Total");
        for (const auto& item : items)
            line(item.PEM_CODMATPEM)
                .CHARSAY(18, item.PEM_TBDESCRMATSER.value(0))
                .CHARSAY(61, item.PEM_CODUNIPEM)
                .CHARSAY(71, numberInColumn(item.PEM_QTDITEPEM, "@E 999,999.9999"))
                .CHARSAY(91, numberInColumn(item.PEM_VALITEPEM, "@E 9999,999.99"));
        oPRINT.LINATU = oPRINT.KULTIMA_LINHAdoBOX - 1;
        oPRINT.CHARSAY(7, lastLine);
    }

    void printTransport() {
        box(2, 2);
        line("Transportadora:").CHARSAY(18, orders.text("CODTRANPED"));
        if (!orders.isEmpty("CODTRANPED") && FATURTRA.seek({orders.text("CODTRANPED")}))
            oPRINT.COLUNA(0, " - " + FATURTRA.table.text("NOMETRANS"));
        box(1, 3);
        line("Quantidade")
            .CHARSAY(20, "Espécie")
            .CHARSAY(37, "Marca")
            .CHARSAY(50, "Peso Bruto")
            .CHARSAY(70, "Peso Líquido");
        line(numberInColumn(orders.number("PACQTDEPED"), "@E 9999,999"))
            .CHARSAY(20, orders.text("PACESPEPED"))
            .CHARSAY(37, orders.text("PACMARCPED"))
            .CHARSAY(50, numberInColumn(orders.number("PESOBRUPED"), "@E 99,999.999"))
            .CHARSAY(70, numberInColumn(orders.number("PESOLIQPED"), "@E 9999,999.999"));
        banner("EM NENHUMA HIPÓTESE A PRESENTE TEM VALOR COMO RECIBO");
        box(1, 7);
        line("Recebemos a mercadoria supra para despacho: ");
        line("______/_____/______", 4).CHARSAY(31, QString(41, '_'));
        line("Data do recebimento").CHARSAY(31, " Identificação e assinatura do recebedor");
    }

    // Totals, volumes and the receipt stand on the last page only.
    void printNote(TKTBPEMSERePRO items) {
        for (; items.size() > kProductsOnAPage; items.remove(0, kProductsOnAPage)) {
            printHeading();
            printProducts(items.first(kProductsOnAPage), "Continua na página seguinte...");
        }
        const auto total = [](const char* column) {
            return numberInColumn(orders.number(column), "@T 999999,999.99");
        };
        printHeading();
        printProducts(items, "Valor total dos produtos: R$ " + total("VALMATPED") +
                                 "     Valor total da nota: R$ " + total("VALCONTPED"));
        printTransport();
    }

    void list() override {
        forEach(orders,
                {within("NUMEROPED", orderNumbers), within("NUMNFPED", notes), within("DATCONTPED", period)},
                [this] {
                    const int number = orders.integer("NUMEROPED");
                    // The company's own carrier may fetch what comes back; who wants that names it.
                    const bool isNamed = notes.from != 0 || orderNumbers.from != 0;
                    if (!orderNumbers.contains(number) || !notes.contains(orders.integer("NUMNFPED")) ||
                        !period.contains(orders.date("DATCONTPED")) ||
                        isCancelledSituation(orders.text("SITUAPED")) ||
                        (!isNamed && ABREFLAG(flg07TIPONFPED) == "E") ||
                        !CONTACLI.seek({orders.text("CODCLIPED")}))
                        return;
                    if (const auto items = productsToShip(number, isNamed); !items.isEmpty())
                        printNote(items);
                });
    }
};

}  // namespace

void REL_MINUTADESPACHO() {
    TFRMRELMINUTADESPACHO().run();
}
