#include <QSpinBox>

#include "framework/codes/code_tables.h"
#include "framework/codes/registration_numbers.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "orders/usual_ranges.h"
#include "parties/addresses/extra_addresses.h"
#include "parties/customer_prices.h"
#include "products/catalogue/prices.h"
#include "products/catalogue/related_codes.h"
#include "reports_commercial/prices/price_lists.h"

namespace {

constexpr int kLastLineOfBlock = 61, kDividerColumn = 80, kHeadingColumn = 10, kDescriptionColumn = 56;
constexpr CellStyle kBold = CellStyle::Bold;

struct PriceLine {
    QString product, customersCode;
    QStringList description;
    double price;
    QString pieces;  // for how many it is, when not for one: "por Centena"
};

// Of the current product. The price is the one that an order of this customer would get.
PriceLine priceLineFor(const QString& customer) {
    const Table& product = ESTOQMAT.table;
    const QString code = product.text("CODIGOMAT"), more = product.text("DESCRMAT");
    QStringList description{product.text("NOMEMAT")};
    for (const QString& line : {more.left(40), more.mid(40)})
        if (!TznOBRVCL::ISSTRSPACE(line)) description << line;
    return {code, PESQ_CODIGO_RELACIONADO(code, "C", customer, tpinfOPCIONAL, contCOMPLEMENTO_PADRAO),
            description, IDENTIFICA_PRECOdeVENDA({}, customer).value,
            piecesOfPrice(ABREFLAG(flg04UNIVALMAT))};
}

struct TFRMRELTABELAPRECOSCLIENTE : Report {
    TFRMRELTABELAPRECOSCLIENTE()
        : Report(
              {.routine = "REL_TABELAPRECOSCLIENTE",
               .title = "TABELA DE PREÇOS DE VENDA - CLIENTE",
               .caption = "Parâmetros para emissão da Tabela de Preços para o cliente",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Tabela de Preços própria para ser entregue",
                               "ao cliente, com todos os produtos da tabela montada para ele.",
                               "   Os clientes que não têm tabela de preços própria não serão",
                               "considerados."},
               .waitMessage = "Aguarde. Imprimindo as Tabelas de Preços solicitadas...",
               .headings =
                   {"    Nosso Código   Código Cliente             Descrição do Produto                        Preço (R$)",
                    "    ------------   --------------             --------------------                        ----------"},
               .tables = {&DMARQUIVOS.TBARQINS, &CONTACLI.table, &CONTAEND.table, &CONTATPR.table,
                          &ESTOQCRE.table, &ESTOQMAT.table},
               .header = opccabecSEM_CABECALHO}) {
        TXTNUMVIAS.setRange(1, 9);
    }

    TextRange& customers = codes(rangeOfCustomers("CODIGOCLI"), CONTACLI);
    QSpinBox& TXTNUMVIAS =
        remembered(single("TXTNUMVIAS", "No. de Vias", *new QSpinBox), "FAT_REL_DIVERSOS", "CLINUMVIAS");
    RadioGroup& RADSITUATIMAT =
        choice("RADSITUATIMAT", "Situação do Produto", {"Ativo", "Inativo", "Independe"});
    CONTROL(LineEdit, TXTOBSERVACOES, 75);

    void layOutRest(Panel panel) override {
        panel.group("Observações (será emitida na tabela de preços):").add(TXTOBSERVACOES);
    }

    QList<PriceLine> pricesOf(const QString& customer) const {
        QStringList products;
        Table& own = CONTATPR.table;
        for (bool found = own.seek(customer); found && own.text("CODCLITPR") == customer; found = own.next())
            products << own.text("CODMATTPR");
        QList<PriceLine> lines;
        for (const QString& product : products)
            if (ESTOQMAT.seek({product}) && TznADM::ADM_SELECIONA_ATIVOouINATIVO(
                                                RADSITUATIMAT.index(), ESTOQMAT.table.text("SITUATIMAT")))
                lines << priceLineFor(customer);
        return lines;
    }

    void printCustomer() {
        const Table& customer = CONTACLI.table;
        TmanCONTAEND addresses(CONTACLI.table);
        addresses.LEITURAdosENDERECOS();
        const auto row = [this](const QString& left, const QString& right) {
            oPRINT.CHARsemCABEC(1, oPRINT.COLESQ + 1, left, kBold).CHARSAY(kDividerColumn + 2, right, kBold);
        };
        oPRINT.CAIXABOX(1, oPRINT.COLESQ, kDividerColumn, 5);
        oPRINT.CAIXABOX(0, kDividerColumn, oPRINT.QTDCOLUNAS, 5);
        row("    Cliente: " + customer.text("CODIGOCLI") + " / " + customer.text("RAZSOCCLI"),
            "  CNPJ: " + TzncnpjieTRATA::CGC_EDITA(customer.text("CGCCLI")));
        row("   Fantasia: " + customer.text("NOMEFANCLI"), "  Fone: " + customer.text("TELEFOCLI"));
        row("   Endereço: " + addresses.KTBENDERECO(endPRINCIPAL).END_ENDCOMPLETOxx(64),
            "Bairro: " + customer.text("BAIRROCLI"));
        row("  Município: " + customer.text("CIDADECLI"), "    UF: " + customer.text("ESTADOCLI"));
        oPRINT.COLUNA(3, "CEP: " + customer.text("CEPCLI"), 0, kBold);
    }

    void beginPage() {
        oPRINT.KTITULO_PRINCIPAL = "TABELA DE PREÇOS - EMITIDA EM: " + TznOBRVCL::DTOC(znGERAL.DATADIA);
        oPRINT.FAZ_CABECALHO_GRAFICO(false);
        printCustomer();
        oPRINT.EMITE_BLOCOdeDETALHES(kLastLineOfBlock, kHeadingColumn);
    }

    void printLine(int number, const PriceLine& line) {
        if (oPRINT.LINATU + line.description.size() + 1 >= kLastLineOfBlock) {
            oPRINT.LINATU = kLastLineOfBlock;
            oPRINT.CHARSAY(oPRINT.COLESQ + 4, "Continua na página seguinte...");
            beginPage();
        }
        oPRINT.CHARsemCABEC(1, kHeadingColumn - 2, QString("%1)").arg(number, 4), kBold)
            .COLUNA(1, line.product, 14, kBold)
            .COLUNA(1, line.customersCode, 26, kBold)
            .COLUNA(1, line.description.first(), 40, kBold);
        // What only price tables know, or has no quotation today, isn't offered for nothing.
        if (line.price == 0)
            oPRINT.COLUNA(2, "sob consulta", 12, kBold);
        else
            oPRINT.COLUNA(2, line.price, "@E 999,999.9999", kBold).COLUNA(1, line.pieces, 0, kBold);
        for (const QString& more : line.description.mid(1))
            oPRINT.CHARsemCABEC(1, kDescriptionColumn, more, kBold);
    }

    void printCopy(const QList<PriceLine>& lines) {
        oPRINT.KTOTALdePAGINAS = 0;
        beginPage();
        int number = 0;
        for (const PriceLine& line : lines) printLine(++number, line);
        oPRINT.LINATU = kLastLineOfBlock;
        oPRINT.CAIXABOX(1, oPRINT.COLESQ, oPRINT.QTDCOLUNAS, 4);
        oPRINT.CHARsemCABEC(2, 2, "Observações: " + TXTOBSERVACOES.text(), kBold | CellStyle::Cpi12);
    }

    void list() override {
        forEach(CONTACLI.table, [&] {
            const QString customer = CONTACLI.table.text("CODIGOCLI");
            if (!customers.contains(customer)) return;
            const QList<PriceLine> lines = pricesOf(customer);
            for (int copy = 0; copy < TXTNUMVIAS.value() && !lines.isEmpty(); ++copy) printCopy(lines);
        });
        if (!oPRINT.ISJAfezCABECALHO && !wasStopped())
            TznOBRVCL::MENSAGEM("NÃO EXISTEM TABELAS DE PREÇOS DISPONÍVEIS PARA EMISSÃO", somERRO);
    }
};

}  // namespace

void REL_TABELAPRECOSCLIENTE() {
    TFRMRELTABELAPRECOSCLIENTE().run();
}
