#include "billing_tables/carriers.h"
#include "company/tax_data.h"
#include "framework/codes/registration_numbers.h"
#include "framework/state/folders.h"
#include "framework/text/conversions.h"
#include "parties/customers.h"
#include "products/catalogue/products.h"
#include "products/catalogue/related_codes.h"
#include "reports_commercial/production/order_engine.h"
#include "reports_commercial/production/production_orders.h"

using TznOBRVCL::DTOC;

namespace {

Table& quotes = DMFATURA.TBFATURCTV;
constexpr CellStyles kBold = CellStyle::Bold;

struct TFRMRELORDEMPRODUCAOINDIVIDUAL : TemiORDEMdePRODUCAO {
    TFRMRELORDEMPRODUCAOINDIVIDUAL()
        : TemiORDEMdePRODUCAO(
              {.routine = "REL_ORDEMPRODUCAOINDIVIDUAL",
               .title = "EMISSÃO DA ORDEM DE PRODUÇÃO INDIVIDUAL",
               .caption = "Parâmetros para emissão da Ordem de Produção Individual",
               .explanation = {"   Esta função irá emitir as Ordens de Produção das Cotações de",
                               "Vendas cuja situação tenha sido alterada para \"Em Produção\" e que",
                               "portanto foram transformadas em Pedidos de Vendas.",
                               "   Para a emissão poderá haver seleção pelo número de cadastramento",
                               "da Cotação de Venda. Se nada for selecionado, serão emitidas as",
                               "Ordens que ainda não tinham sido emitidas anteriormente.",
                               "   Será emitida uma ordem de produção para cada cotação de venda",
                               "selecionada ou enquadrada para emissão."},
               .waitMessage = "Aguarde. Imprimindo as Ordens de Produção das cotações de vendas...",
               .headings =
                   {"    Nosso Código   Código Cliente             Descrição do Produto                    Unidade       Qtde",
                    "    ------------   --------------             --------------------                    -------       ----"},
               .tables = {&CONTACLI.table, &CONTAEND.table, &ESTOQCRE.table, &FATURTCP.table,
                          &FATURTRA.table}}) {}

    TmanFATURCTV quote;

    void printTitle() override {
        printCentred(2,
                     QString("ORDEM DE PRODUÇÃO No.: %1/").arg(quote.NUMCOTCTV, 6, 10, QChar('0')) +
                         DTOC(quote.DATSOLCTV).right(4),
                     kBold);
        printCentred(1, "Liberado para Produção em: " + DTOC(quotes.date("DATPROCTV")) +
                            " - Turno: " + quote.TURNOPRCTV);
    }

    void field(int gap, const char* label, const QString& value) {
        oPRINT.COLUNA(gap, label).COLUNA(1, value, 0, kBold);
    }

    void beginLine(int column = 2) { oPRINT.CHARsemCABEC(1, column, {}); }

    // One half of the customer's box, below its title.
    void printAddress(int column, const QString& name, const char* contactLabel, const QString& street,
                      const TKTBENDERECO& address) {
        using namespace TzncnpjieTRATA;
        const bool exists = address.END_TIPOEND != "N";
        oPRINT.CHARsemCABEC(1, column, name.left(63), kBold);
        beginLine(column);
        field(0, contactLabel, address.END_NOMEdoCONTATO);
        beginLine(column);
        field(0, "Endereço:", street);
        beginLine(column);
        field(0, "Município:", address.END_CIDADE);
        field(2, "UF: ", address.END_ESTADO);
        field(2, "CEP: ", address.END_CEP);
        beginLine(column);
        field(0, "Bairro:", SIS_LEFTF(address.END_BAIRRO, 20));
        field(2, "Fone: ", address.END_TELEFONE);
        beginLine(column);
        field(0, "CNPJ:", exists ? CGC_EDITA(address.END_CGCCPF) : SPACE(18));
        field(5, "I.E.: ",
              exists ? IE_EDITA(address.END_INSCR, address.END_ESTADO, deftamTAMANHO_VARIAVEL) : QString());
    }

    void printCustomer() {
        constexpr int kRoomForStreet = 53;
        TKTBENDERECO billing, destination;
        QString street;
        const QString name = quote.CODCLICTV + " / " + IDENTIFICA_NOMEdeFANTASIAdoCLIENTE(quote.CODCLICTV);
        if (CONTACLI.seek({quote.CODCLICTV})) {
            TmanCONTAEND addresses(CONTACLI.table);
            addresses.LEITURAdosENDERECOS();
            billing = addresses.KTBENDERECO(endPRINCIPAL);
            street = PREP_ENDERECO_EMPRESA(prependCLIENTE);
            if (street.size() > kRoomForStreet) street = billing.END_ENDCOMPLETO40();
            if (addresses.KTBENDERECO(endENTREGA).END_TIPOEND == "E")
                destination = addresses.KTBENDERECO(endENTREGA);
        }
        billing.END_NOMEdoCONTATO = quote.NOMSOLCTV;
        billing.END_TELEFONE = quote.TELEFOCTV;

        const int right = oPRINT.COLESQ + 65;
        oPRINT.CAIXABOX(1, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, 8);
        oPRINT.CAIXABOX(0, oPRINT.COLESQ, right - 1, 8);
        oPRINT.CHARsemCABEC(1, 23, "Dados para Faturamento", kBold)
            .CHARSAY(right + 21, "Dados para Entrega", kBold);
        const int top = oPRINT.LINATU;
        printAddress(2, name, "Solicitante:", street, billing);
        oPRINT.LINATU = top;
        printAddress(right, "O MESMO", "Contato:", destination.END_ENDCOMPLETO40(), destination);
    }

    void beginBox(int lines) {
        oPRINT.CAIXABOX(1, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, lines + 1);
        beginLine();
    }

    void printConditions() {
        const bool hasTerms = !quote.CODTCPCTV.isEmpty(), hasCarrier = !quote.campCODTRANCTV.isEmpty();
        beginBox(1 + hasTerms);
        field(0, "Condições de pagamento: ", quote.OBSPAGCTV);
        if (hasTerms) {
            beginLine();
            field(0, "Condição: ", FATURTCP.PESQNOME(quote.CODTCPCTV));
        }
        beginBox(1);
        field(0, "Prazo de Entrega: ", DTOC(quote.DATPRACTV) + " - " + quote.OBSPRACTV);
        beginBox(1);
        oPRINT
            .CHARSAY(2,
                     "Destino mercadoria: " +
                         INS_TRDESTMERxxx(destmerCODIGOVARIADOtoTEXTO, quote.DESTMERCTV).toString(),
                     kBold)
            .CHARSAY(42, "No. pedido de Compra: " + quote.NUMPCOCTV, kBold);
        field(90 - oPRINT.COLATU, "Moeda:", quote.CODMOECTV.isEmpty() ? "R$" : quote.CODMOECTV);
        if (!quote.CODMOECTV.isEmpty()) oPRINT.COLUNA(0, " cotada em: ").COLUNA(0, quote.DATCOTCTV, kBold);
        beginBox(1 + hasCarrier);
        oPRINT.CHARSAY(2, "Informações sobre frete: " + quote.campOBFRETECTV, kBold);
        if (hasCarrier)
            oPRINT.CHARsemCABEC(1, 2, "Transportadora: " + FATURTRA.PESQNOME(quote.campCODTRANCTV), kBold);
    }

    void printRemarks(const QStringList& runningText, const char* caption) {
        const QString text = runningText.join("").simplified();
        if (!text.isEmpty()) oPRINT.EMITE_TB_EM_BOX_COM_AJUSTE({text}, caption);
    }

    void IMPRIME_CABECALHO() override {
        printCustomer();
        printConditions();
        printRemarks(quote.KTBOBSCTVEMPRESA, "Observações");
        printRemarks(quote.TBCOMENTCTV, "Comentários");
    }

    QList<Product> productsOfQuote() const {
        QList<Product> products;
        int number = 0;
        for (const auto& line : quote.KTBCTVPRODUTOS) {
            ++number;
            const double left = leftToProduce(quote, line);
            if (left <= 0 || !ESTOQMAT.seek({line.PEM_CODMATPEM})) continue;
            const QString unit = ESTOQMAT.table.text("CODUNIMAT");
            const QString theirCode = PESQ_CODIGO_RELACIONADO(line.PEM_CODMATPEM, "C", quote.CODCLICTV,
                                                              tpinfOPCIONAL, contCOMPLEMENTO_PADRAO);
            products << Product{QString("%1)").arg(number, 2).leftJustified(4) +
                                    SIS_LEFTF(line.PEM_CODMATPEM, 15) + SIS_LEFTF(theirCode, 26) + " " +
                                    SIS_LEFTF(line.CTV_TBDESCRMATSER.value(0), 42) + SIS_LEFTF(unit, 4) +
                                    numberInColumn(left, "@E 999,999.9999"),
                                line.CTV_TBDESCRMATSER.mid(1)};
        }
        return products;
    }

    void list() override {
        forEach(quotes, [this] {
            if (const auto selected = SELECIONA_COTACAOdeVENDA()) {
                quote = *selected;
                IMPRIME_ORDEMdePRODUCAO(productsOfQuote(), 1, {quote.NUMCOTCTV});
            }
        });
        if (!oPRINT.ISJAfezCABECALHO)
            TznOBRVCL::MENSAGEM("NÃO EXISTEM COTAÇÕES DE VENDAS DISPONÍVEIS PARA EMISSÃO", somERRO);
    }
};

}  // namespace

void REL_ORDEMPRODUCAOINDIVIDUAL() {
    TFRMRELORDEMPRODUCAOINDIVIDUAL().run();
}
