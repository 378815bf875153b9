#include "framework/codes/note_situation.h"
#include "framework/reports/report.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "orders/record/order_items.h"
#include "orders/texts/unit_price.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/orders/order_listings.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;
const char* const kMoney = "@E 999,999,999.99";

// Whether a choice among these codes, with a last item for all, takes a code.
bool takes(const RadioGroup& choice, QStringView codes, const QString& code) {
    return choice.index() >= codes.size() || code == codes[choice.index()];
}

QString statusOfOrder() {
    const QString situation = orders.text("SITUAPED"), kind = orders.text("EMITENFPED");
    if (situation == "S") return "Já emitido";
    if (isCancelledSituation(situation)) return "CANCELADO ";
    if (kind == "M") return "Emite com MANUTENÇÃO";
    if (orders.text("CODDESPED") == "F") return "FORA limite Desconto";
    return kind == "S" ? "Ainda não emitido" : kind == "N" ? "Pedido Pendente" : "";
}

QString customerHeading(const QString& code) {
    if (!CONTACLI.seek({code})) return "PEDIDO PARA CLIENTE INEXISTENTE NO CADASTRO DE CLIENTES: " + code;
    QStringList pieces;
    for (const char* column : {"CODIGOCLI", "RAZSOCCLI", "ENDERECLI", "CIDADECLI", "ESTADOCLI", "CEPCLI"})
        pieces << CONTACLI.table.text(column);
    return pieces.join(" - ");
}

struct TFRMRELLISTAPEDIDOS : Report {
    TFRMRELLISTAPEDIDOS()
        : Report(
              {.routine = "REL_LISTAPEDIDOS",
               .title = "LISTAGEM DOS PEDIDOS",
               .caption = "Parâmetros para Listagem dos Pedidos",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Listagem dos Pedidos que foram",
                               "cadastrados, mostrando a sua posição quanto a emissão, cancelamento,",
                               "pendência, etc...",
                               "   A ordem de emissão poderá ser escolhida em seguida, pelo código",
                               "do cliente ou Número do pedido. Além da ordem de emissão poderá haver",
                               "seleção pelo Código do cliente, pelo Número do Pedido ou pelo Tipo",
                               "de pedido."},
               .waitMessage = "Aguarde. Emitindo a Listagem dos Pedidos...",
               .headings =
                   {"  No. do --No. da Nota-- Código do  Código do           Data  do   Data da    Vecto da   No. de    Total  do",
                    "  Pedido  R.P.S.    NFeS  Cliente   Vendedor    CFOP     Pedido    Emissão     Fatura   Parcelas  Pedido (R$)  O.B.S.: ",
                    "  ------  ------  ------  -------   --------    ----     ------    -------     ------   --------  -----------  --------"},
               .tables = FATURPED_ARQUIVOS() << &CONTACLI.table,
               .ending = krREGISTRO_DISPONIVEL}) {}

    TextRange& customers = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);
    NumberRange& orderNumbers = numbers(rangeOfOrders("NUMEROPED"));
    TextRange& cfops = codes(rangeOfCfops("CODFIS"), LIVROFIS);
    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão", {"No. do Pedido", "Código Cliente"});
    RadioGroup& RADEMITENFPED =
        choice("RADEMITENFPED", "Tipo do pedido",
               {"Emite Nota Fiscal", "Pedido Pendente", "Emite com Contrato", "Considera Todos"}, 3);
    RadioGroup& RADSITUAPED =
        choice("RADSITUAPED", "Situação do pedido", {"Já emitido", "Não emitido", "Considera Todos"}, 2);
    RadioGroup& RADCODDESPED =
        choice("RADCODDESPED", "Limite de Desconto",
               {"pedido SEM desconto", "pedido COM desconto", "FORA limite - Bloqueado",
                "FORA limite JÁ Aprovado", "Considera Todos"},
               4);
    RadioGroup& RADGRANFEPED = choice("RADGRANFEPED", "N F-e de Serviço",
                                      {"pendente de Remessa", "pendente de Retorno", "Considera Todos"}, 2);
    QCheckBox& CHKLISTAPRODUTOS = option("CHKLISTAPRODUTOS", "Lista Produtos da Nota Fiscal ?");

    bool isServiceNoteSelected() const {
        const QString sent = orders.text("GRANFEPED");
        if (RADGRANFEPED.index() == 0)
            return orders.text("CONTEUDPED") == "S" && orders.text("SITUAPED") == "S" && sent == "N";
        return RADGRANFEPED.index() == 2 || (sent == "S" && orders.number("NUMNFEPED") == 0);
    }

    bool isSelected() const {
        return customers.contains(orders.text("CODCLIPED")) &&
               orderNumbers.contains(orders.integer("NUMEROPED")) &&
               (orders.isEmpty("CODFISPED1") || cfops.contains(orders.text("CODFISPED1"))) &&
               takes(RADEMITENFPED, u"SNM", orders.text("EMITENFPED")) &&
               takes(RADSITUAPED, u"SN", orders.text("SITUAPED") == "N" ? "N" : "S") &&
               takes(RADCODDESPED, u"SDFA", orders.text("CODDESPED")) && isServiceNoteSelected();
    }

    void printOrder() {
        oPRINT.LINHA(1)
            .COLUNA(0, orders.number("NUMEROPED"), "@E 9999,999")
            .COLUNA(1, orders.number("NUMNFPED"), "@E 999,999")
            .COLUNA(1, orders.number("NUMNFEPED"), "@E 999,999")
            .COLUNA(1, orders.text("CODCLIPED"), 10)
            .COLUNA(1, orders.text("CODVENPED"), 11)
            .COLUNA(1, orders.text("CODFISPED1"), 5)
            .COLUNA(2, orders.date("DATAPED"))
            .COLUNA(1, TznOBRVCL::DtoEDICAO(orders.date("DATCONTPED")))
            .COLUNA(1, orders.date("VECTOPED"))
            .COLUNA(3, orders.number("TOTPARCPED"), "@E 999")
            .COLUNA(2, orders.number("VALCONTPED"), kMoney)
            .COLUNA(1, statusOfOrder());
    }

    void printProduct(const TTKTBPEMSERePRO& line) {
        const double price = unitPriceOf(line);
        oPRINT.LINHA(1)
            .COLUNA(0, line.PEM_CODMATPEM, 14)
            .COLUNA(1, line.PEM_CODTDEPEM, 2)
            .COLUNA(2, line.PEM_TBDESCRMATSER.value(0), 40)
            .COLUNA(0, line.PEM_QTDITEPEM, "@E 999,999.9999")
            .COLUNA(2, price, pictureOfUnitPrice(price))
            .COLUNA(2, line.PEM_VALITEPEM, kMoney);
        const int taxes = oPRINT.COLATU + 4;
        oPRINT.COLUNA(9, line.PEM_ALIQIPIPEM, "@E 99.99")
            .COLUNA(8, line.PEM_ALIQICMPEM_AliquotaPropria, "@E 99.99");
        oPRINT.CHARcomCABEC(1, taxes, numberInColumn(line.PEM_VALIPIPEM, "@E 999,999.99"))
            .COLUNA(3, line.PEM_VALICMPEM, "@E 999,999.99");
    }

    void list() override {
        const bool isByCustomer = RADORDEMEMISSAO.index() == 1, withProducts = CHKLISTAPRODUTOS.isChecked();
        showSelection(isByCustomer ? "Ordem: Código do Cliente" : "Ordem: Número do Pedido", customers, cfops,
                      orderNumbers);
        if (withProducts)
            oPRINT.ADDCAB(
                "Produto/Depósito   Descrição do Produto                      Quantidade  Valor unitário     Valor Total  %/Valor IPI  %/Valor ICMS");
        const Position position(orders);
        orders.setTag(isByCustomer ? "FATURPED2" : "FATURPED");
        GroupBreaks byCustomer;
        forEach(orders, {within("NUMEROPED", orderNumbers), within("CODCLIPED", customers)}, [&] {
            if (!isSelected()) return;
            if (withProducts) oPRINT.LINHA(1);
            const QString customer = orders.text("CODCLIPED");
            if (byCustomer.enter({customer}) && isByCustomer) {
                oPRINT.MANTEM_JUNTAS(5);
                oPRINT.TEXTO_COM_CRLF(2, oPRINT.COLESQ, customerHeading(customer));
                oPRINT.LINHA(1);
            }
            printOrder();
            if (withProducts && orders.number("VALMATPED") != 0)
                for (const auto& line : FATURPEM_LEITEMdePEDIDOVENDA(orders.integer("NUMEROPED"), "M"))
                    printProduct(line);
            byCustomer.add({orders.number("VALCONTPED")});
        });
        const Totals& totals = byCustomer.total();
        if (totals.count == 0) return;
        oPRINT.LINHA(2).COLUNA(60, "Total de Pedidos: " + numberInColumn(totals.count, "@E 99,999") +
                                       " - R$: " + TRANSF(totals[0], "@E 999,999,999,999.99"));
    }
};

}  // namespace

void REL_LISTAPEDIDOS() {
    TFRMRELLISTAPEDIDOS().run();
}
