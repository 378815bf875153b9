#include "framework/codes/note_situation.h"
#include "framework/reports/report.h"
#include "framework/state/folders.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/texts/text_lines.h"
#include "orders/usual_ranges.h"
#include "products/stock/compositions.h"
#include "reports_commercial/shipping/shipped_products.h"
#include "reports_commercial/shipping/shipping_reports.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;
const QString KTRACO(80, '=');
constexpr int kLastLine = 64, kLastLineAboveFooter = 56;

struct TFRMRELFICHAEMBALAGEM : Report {
    TFRMRELFICHAEMBALAGEM()
        : Report({.routine = "REL_FICHAEMBALAGEM",
                  .title = "FICHA DE EMBALAGEM",
                  .caption = "Parâmetros para Emissão da Ficha de Embalagem",
                  .explanation = {"   Esta função irá emitir uma Ficha para embalagem dos produtos",
                                  "referentes a uma determinada Nota Fiscal. Além dos produtos contidos",
                                  "na nota, listará também as informações de identificação do cliente.",
                                  "   Se o produto da nota, estiver no Arquivo de composição, serão",
                                  "listados também os itens lá especificados como componentes.",
                                  "   Para seleção, será solicitada o Número do pedido, que poderá",
                                  "ser informado por intervalo. Com isso poderão ser selecionados também",
                                  "pedidos que ainda não tiveram sua nota fiscal emitida.",
                                  "   Se não houver nenhuma seleção serão emitidas as fichas que ainda",
                                  "não foram emitidas, desde a emissão anterior, para as novas notas",
                                  "fiscais que foram emitidas."},
                  .waitMessage = "Aguarde. Imprimindo a Ficha de Embalagem...",
                  .tables = FATURPED_ARQUIVOS() + Tables{&CONTACLI.table, &FATURVEN.table, &FATURTRA.table,
                                                         &ESTOQMAT.table, &ESTOQEXP.table},
                  .ending = krREGISTRO_DISPONIVEL,
                  .header = opccabecSEM_CABECALHO}) {}

    NumberRange& orderNumbers =
        numbers({"NUMEROPED", "No. do Pedido",
                 "NÚMERO DO PEDIDO DE VENDA INICIAL MAIOR QUE NÚMERO DO PEDIDO DE VENDA FINAL."});
    QList<int> printedOrders;
    bool ISEMITIU_COMPONENTE = false;

    bool isSelected() const {
        // The goods of a cancelled note don't leave the house, nor do those that come back to it.
        const bool isNew = ABREFLAG(flg14JAEMIFICEMB) != "S" && orders.number("NUMNFPED") != 0 &&
                           !isCancelledSituation(orders.text("SITUAPED")) && ABREFLAG(flg07TIPONFPED) != "E";
        return orderNumbers.contains(orders.integer("NUMEROPED")) && (orderNumbers.from != 0 || isNew) &&
               CONTACLI.seek({orders.text("CODCLIPED")});
    }

    void beginPage() {
        oPRINT.FAZ_CABECALHO_TEXTO();
        oPRINT.CHARSAY(30, " FICHA DE EMBALAGEM").CHARsemCABEC(1, 30, "====================");
    }

    void turnPage() {
        oPRINT.CHARsemCABEC(2, oPRINT.COLESQ, "Continua na página seguinte...");
        beginPage();
        oPRINT.CHARsemCABEC(1, oPRINT.COLESQ, "Continuação da página anterior...");
    }

    TznPRINT& line(int lines, const QString& text, int column = 1) {
        if (oPRINT.LINATU + lines > kLastLine) turnPage();
        return oPRINT.CHARsemCABEC(lines, column, text);
    }

    // Names and addresses may be longer than the sheet is wide.
    void indented(int lines, const QString& text) {
        constexpr int kColumn = 10;
        const int room = oPRINT.QTDCOLUNAS - kColumn + 1;
        for (qsizetype at = 0; at < text.size(); at += room)
            line(at == 0 ? lines : 1, text.mid(at, room), kColumn);
    }

    void IMPRIME_CABECALHO() {
        const Table& customer = CONTACLI.table;
        const int number = orders.integer("NUMEROPED"), note = orders.integer("NUMNFPED");
        beginPage();
        indented(2, "Cliente: " + CONTACLI.PESQNOME(orders.text("CODCLIPED")));
        indented(1, "Endereço: " + PREP_ENDERECO_EMPRESA(prependCLIENTE));
        indented(1, "Bairro: " + customer.text("BAIRROCLI"));
        indented(1, "Município: " + customer.text("CIDADECLI") + "  UF: " + customer.text("ESTADOCLI") +
                        "  Cep: " + customer.text("CEPCLI"));
        indented(2, "Vendedor: " + FATURVEN.PESQNOME(orders.text("CODVENPED")));
        indented(1, "Transportadora: " + FATURTRA.PESQNOME(orders.text("CODTRANPED")));
        line(2, QString("Pedido No.: %1").arg(number, 7));
        if (note != 0)
            oPRINT.COLUNA(10, QString("Nota Fiscal No.: %1   Data emissão: ").arg(note, 7, 10, QChar('0')) +
                                  TznOBRVCL::DTOC(orders.date("DATCONTPED")));
        else
            oPRINT.COLUNA(8, "Nota Fiscal No.: ________   Data emissão: ___/___/___");
        const QString remarks = FATUROPE_LEITEM({number, opeOBSERVACAOdaEMPRESA}).join("").simplified();
        if (!remarks.isEmpty())
            for (const QString& text : oPRINT.PREPARA_MATRIZparaIMPRESSAO("Obs.", remarks)) line(1, text);
        line(1, KTRACO);
        line(1, "Produto      Unidade     Qtde  Nome do produto                       Localização");
        line(1, "-------         --       ----  ---------------                       -----------");
    }

    void printDescription(const QStringList& description) {
        const int column = oPRINT.COLATU + 2;
        oPRINT.CHARSAY(column, description.value(0).left(40));
        for (const QString& text : description.mid(1)) line(1, text, column);
    }

    void printProduct(const TTKTBPEMSERePRO& item) {
        line(2, SIS_LEFTF(item.PEM_CODMATPEM, 14))
            .COLUNA(2, item.PEM_CODUNIPEM, 2)
            .COLUNA(1, item.PEM_QTDITEPEM, "@E 99999.9999");
        printDescription(item.PEM_TBDESCRMATSER);
        for (const auto& [code, quantity] : ESTOQEXP_LEITEM(item.PEM_CODMATPEM)) {
            ISEMITIU_COMPONENTE = true;
            line(1, "(+) " + SIS_LEFTF(code, 14)).COLUNA(2, quantity * item.PEM_QTDITEPEM, "@E 99999.999");
            printDescription(DESCRICAOdoPRODUTO_PREPARA_MATRIZ(code, "S"));
        }
    }

    void RODAPEdaFICHA() {
        if (std::exchange(ISEMITIU_COMPONENTE, false)) line(2, "(+) Componentes utilizados no produto");
        if (oPRINT.LINATU > kLastLineAboveFooter) turnPage();
        oPRINT.LINATU = kLastLineAboveFooter;
        oPRINT.CHARsemCABEC(1, 1, KTRACO)
            .CHARsemCABEC(1, 1, "USO DA EXPEDIÇÃO")
            .CHARsemCABEC(1, 1, "----------------")
            .CHARsemCABEC(1, 1,
                          "Data da embalagem___/___/___      Peso liq.:_______Kg     Peso Total :________Kg")
            .CHARsemCABEC(2, 1, "No. de Volumes______     Espécie: Cx.Mad. |_|    Cx.Pap. |_|")
            .CHARsemCABEC(2, 1, QString("Outros").leftJustified(80, '_'))
            .CHARsemCABEC(2, 1,
                          "Embalado por_________________________   Obs.:___________________________________");
    }

    void list() override {
        forEach(orders, {within("NUMEROPED", orderNumbers)}, [this] {
            if (!isSelected()) return;
            const int number = orders.integer("NUMEROPED");
            const auto products = productsToShip(number, orderNumbers.from != 0);
            if (products.isEmpty()) return;
            issue(number);
            IMPRIME_CABECALHO();
            for (const auto& item : products) printProduct(item);
            RODAPEdaFICHA();
        });
    }

    void markAsIssued(int number) override {
        // One that can't be marked was told to the user, and is printed again next time.
        if (seekOrder(orders, number)) (void)GRAVAFLAG(flg14JAEMIFICEMB, "S");
    }
};

}  // namespace

void REL_FICHAEMBALAGEM() {
    TFRMRELFICHAEMBALAGEM().run();
}
