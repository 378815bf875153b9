#include "fiscal_books/accounting/chart/chart.h"
#include "framework/codes/code_tables.h"
#include "framework/codes/suite_codes.h"
#include "framework/tables/table_groups.h"
#include "framework/text/conversions.h"
#include "orders/usual_ranges.h"
#include "products/catalogue/product_codes.h"
#include "products/catalogue/products.h"
#include "products/fiscal/ncm.h"
#include "utilities/listings/listings.h"
#include "utilities/listings/master_listing.h"

using namespace TznOBRVCL;
using TznADM::ADM_TRSITUATIxxx;

namespace {

constexpr const char *kSection = "LISTAGEMPRODUTOS", *kSituationKey = "PROSITUAMAT";

struct TFRMESTOQMATLISTA : MasterListing {
    TFRMESTOQMATLISTA()
        : MasterListing(
              ESTOQMAT.table,
              {.routine = "ESTOQMAT_LISTA",
               .title = "CADASTRO DE PRODUTOS",
               .caption = "Parâmetros para listagem do Cadastro de Produtos ",
               .width = 130,
               .explanation = {"   Esta função irá efetuar uma listagem dos produtos cadastrados",
                               "até o presente momento. Poderão ser selecionados grupos de produtos,",
                               "de acordo com o tipo informado (Produto acabado, Matéria Prima, etc.",
                               "Poderá haver seleção também pelo código do produto, através de um",
                               "intervalo a ser solicitado pelo sistema.",
                               "   O relatório poderá também ser emitido em ordem de código do",
                               "produto ou em ordem alfabética do seu nome, conforme opções a serem",
                               "informadas em seguida."},
               .waitMessage =
                   "Aguarde. Imprimindo a listagem do " + OBTENCAOdoNOMEdoARQUIVO(ESTOQMAT.table) + "...",
               .headings =
                   {"Código         Descrição do Produto                     Grupo         Unidade  Tipo    Qtde Atual    Saldo Atual Situação",
                    "------         --------------------                     -----         -------  ----    ----------    ----------- --------"},
               .tables = Tables{&ESTOQCLF.table, &ESTOQMAT.table, &ESTOQTMA.table} + CONTBPLA_ARQUIVOS()}) {}

    TextRange& products = codes(rangeOfProducts("CODIGOMAT"), ESTOQMAT);
    TextRange& types =
        codes({"CODTMAMAT", "Tipo do Produto", "TIPO DO PRODUTO INICIAL MAIOR QUE CÓDIGO FINAL.", "Tipo"},
              ESTOQTMA);
    TextRange& groups = codes(rangeOfProductGroups(), ESTOQGRU);
    DateRange& changed = dates({"DATAALT", "Data da Última Alteração",
                                "DATA DA ÚLTIMA ALTERAÇÃO INICIAL MAIOR QUE DATA FINAL.", "Alteração"});
    AmountRange& prices = amounts({"PVENREAMAT", "Preço de Venda (em R$)",
                                   "PREÇO DE VENDA (EM R$) INICIAL MAIOR QUE PREÇO FINAL.", "Preço Venda"},
                                  9, 4);
    LineEdit& TXTQUEMINC = single("TXTQUEMINC", "Usuário da Inclusão", *new LineEdit(10));
    LineEdit& TXTQUEMALT = single("TXTQUEMALT", "Usuário da Última Alteração", *new LineEdit(10));

    RadioGroup& RADORDEMEMISSAO =
        choice("RADORDEMEMISSAO", "Ordem de emissão", {"pelo Código do produto", "Alfabética do Nome"});
    RadioGroup& RADTPdeESPACAMENTO = spacing();
    RadioGroup& RADSITUATIMAT = choice("RADSITUATIMAT", "Situação do Produto", kSituations);
    RadioGroup& RADBLOQFATMAT =
        choice("RADBLOQFATMAT", "Bloqueio para faturamento ?", kBlockings, kAnyBlocking);

    QCheckBox& CHKLISTAdadosFATURAMENTO = content("CHKLISTAdadosFATURAMENTO", "dados do faturamento ?");
    QCheckBox& CHKLISTAdadosFISCAIS = content("CHKLISTAdadosFISCAIS", "dados fiscais ?");
    QCheckBox& CHKLISTAdadosESTOQUE = content("CHKLISTAdadosESTOQUE", "dados do estoque/Compras ?");
    QCheckBox& CHKLISTASALDOS = content("CHKLISTASALDOS", "Saldos e movimentação ?");
    QCheckBox& CHKLISTAdadosCONTABEIS = content("CHKLISTAdadosCONTABEIS", "dados contábeis ?");
    QCheckBox& CHKLISTAdadosADICIONAIS = content("CHKLISTAdadosADICIONAIS", "dados adicionais ?");

    bool prepare() override {
        const QString situation = TiniTRATA(iniESTOQUEINI).LEITURA_INI(kSection, kSituationKey, "A");
        RADSITUATIMAT.setIndex(ADM_TRSITUATIxxx(trgerCODIGOtoNUMERICO, situation).toInt());
        return true;
    }

    // What the products were selected by is printed too.
    bool checkSelection() override {
        if (CHKTODASasACIMA.isChecked()) tickAllContents();
        if (!changed.isOpen() || !ISSTREMPTY(TXTQUEMINC.text() + TXTQUEMALT.text()))
            CHKLISTAdadosADICIONAIS.setChecked(true);
        if (prices.from != 0) CHKLISTAdadosFATURAMENTO.setChecked(true);
        const QString situation =
            ADM_TRSITUATIxxx(trgerNUMERICOtoCODIGO, {}, RADSITUATIMAT.index()).toString();
        TiniTRATA(iniESTOQUEINI).GRAVACAO_INI(kSection, kSituationKey, situation);
        return true;
    }

    void list() override {
        const bool isByName = RADORDEMEMISSAO.index() == 1;
        if (isByName) oPRINT.oindauxCRIACAO.CRIACAO_INDICE(table, "NOMEMAT");
        showSelection(isByName ? "Ordem de emissão: Alfabética" : "Ordem de emissão: Código de Produto");
        showSituation(RADSITUATIMAT);
        showSelection(types, groups, products, changed, prices);
        oPRINT.TITESQ_MONTA_GERAL("Inclusão", TXTQUEMINC.text());
        oPRINT.TITESQ_MONTA_GERAL("Alteração", TXTQUEMALT.text());

        int listed = 0;
        double before = 0, now = 0;
        forEach(table, [&] {
            if (!isSelected()) return;
            printProduct();
            ++listed;
            before += table.number("VALESTANT");
            now += table.number("VALESTATU");
        });
        if (listed == 0) return;
        oPRINT.LINHA(2).COLUNA(52, "Total Produtos listados       Saldo Anterior     Saldo atual");
        oPRINT.LINHA(1)
            .COLUNA(61, listed, "@E 999,999")
            .COLUNA(14, before, "@E 999,999,999.99")
            .COLUNA(2, now, "@E 999,999,999.99");
    }

    bool isSelected() const {
        return products.contains(text("CODIGOMAT")) && types.contains(text("CODTMAMAT")) &&
               groups.contains(text("GRUPOMAT")) && prices.contains(table.number("PRECOVEN")) &&
               TznADM::ADM_SELECIONA_ATIVOouINATIVO(RADSITUATIMAT.index(), text("SITUATIMAT")) &&
               equals("QUEMINC", TXTQUEMINC) && equals("QUEMALT", TXTQUEMALT) &&
               changed.contains(table.date("DATAALT")) &&
               OBR_SELECIONA_ITEM_BLOQUEADO(RADBLOQFATMAT.index(), ABREFLAG(flg12BLOQFATMAT));
    }

    void printProduct() {
        if (RADTPdeESPACAMENTO.index() == 1) oPRINT.INCLINHAsemCABEC(1);
        oPRINT.LINHA(1)
            .COLUNA(0, text("CODIGOMAT"), 14)
            .COLUNA(1, text("NOMEMAT"), 40)
            .COLUNA(1, text("GRUPOMAT"), 10)
            .COLUNA(4, text("CODUNIMAT"), 6)
            .COLUNA(4, text("CODTMAMAT"), 2)
            .COLUNA(4, table.number("QTDEATU"), "@E 999,999.999")
            .COLUNA(1, table.number("VALESTATU"), "@E 999,999,999.99")
            .COLUNA(1, ADM_TRSITUATIxxx.textOf(text("SITUATIMAT")));
        if (CHKLISTAdadosFATURAMENTO.isChecked()) printBilling();
        if (CHKLISTAdadosFISCAIS.isChecked()) printTaxes();
        if (CHKLISTAdadosESTOQUE.isChecked()) printStock();
        if (CHKLISTASALDOS.isChecked()) printBalances();
        if (CHKLISTAdadosCONTABEIS.isChecked() && CONTABILIDADEehLOCAL())
            printLine("Classificação contábil - Conta do Produto: " + CONTBPLA_PESQNOME(text("CONTAMAT")) +
                      " - Conta de Débito: " + CONTBPLA_PESQNOME(text("CTBMATDEB")));
        if (CHKLISTAdadosADICIONAIS.isChecked()) printLine(stamps());
    }

    void printBilling() {
        print({{"Faturamento - Preço venda (R$)",
                ABREFLAG(flg04UNIVALMAT) + " - " + edited("PRECOVEN", "@T 9,999,999.9999")},
               {"em Moeda/%", amount("PREVENMOE", 4)},
               {"% máximo desconto", amount("DESMAXMAT", 2)},
               {"Obs Padrão", text("OBSPADMAT")},
               {"Peso - Bruto", amount("PESOBRUMAT", 5)},
               {"Líquido", amount("PESOLIQMAT", 5)},
               {"Bloqueado para faturamento", OBR_TRBLOQxxx.textOf(ABREFLAG(flg12BLOQFATMAT))}});
    }

    // Two amounts of a tax; the first one is shown even when only the second has a value.
    Details taxPair(const char* caption, const char* column, const char* picture, const char* secondCaption,
                    const char* second, int decimals) const {
        if (table.number(column) == 0 && table.number(second) == 0) return {};
        return {{caption, edited(column, picture)}, {secondCaption, amount(second, decimals)}};
    }

    void printTaxes() {
        const QString classification = text("CLASFISMAT");
        Details details{{"Dados Fiscais - Clas.fiscal",
                         classification + "/" + PESQUISA_CLASFIStoNCM(classification, clfncmCOM_EDICAO)},
                        {"CEST", text("CODCESTMAT")},
                        {"CST do ICMS", text("SITTRI1MAT")}};
        details +=
            taxPair("Alíquotas em R$ - PIS", "ALIPISVMAT", "@T 99,999.9999", "COFINS", "ALIFINVMAT", 4);
        details += taxPair("Alíq.IPI em %", "ALIQIPIMAT", "@T 99.99", "% redução", "PERREDIPI", 2);
        details += taxPair("IVA ST em %", "STRPERMAT", "@T 999.999", "em R$", "STRVALMAT", 2);
        if (!text("NUMFCIMAT").isEmpty())
            details += Details{{"FCI - Ficha de conteúdo de importação", text("NUMFCIMAT")},
                               {"% CI", amount("MATVALOR1", 2)},
                               {"Origem", ESTOQMAT_TRORIGFCIMAT.textOf(ABREFLAG(flg16ORIGFCIMAT))}};
        print(details);
    }

    void printStock() {
        print({{"", "Dados do Estoque"},
               {"Mínimo", amount("ESTMINMAT", 3)},
               {"Máximo", amount("ESTMAXMAT", 3)},
               {"Ponto pedido", amount("PONTOPED", 3)},
               {"Lote compra", amount("LOTECOMP", 3)},
               {"Custo de Tabela - R$", amount("CUSTABMAT", 4)},
               {"Fator de conversão", amount("FATCORMAT", 3)},
               {"Apropriação", text("CODTCCMAT")},
               {"Projeto", text("CODPRJMAT")}});
    }

    void printBalances() {
        constexpr const char* picture = "@T 99,999,999.999";
        print({{"Qtde - Anterior", edited("QTDEANT", picture)},
               {"Entradas", amount("QTDEENT", 3)},
               {"Saídas", amount("QTDESAI", 3)},
               {"Atual", edited("QTDEATU", picture)},
               {"Em Vendas(-)", amount("QTDEPED", 3)},
               {"Em cotações(-)", amount("QTDEJACOT", 3)},
               {"Em Compras(+)", amount("QTDEJACOM", 3)},
               {"Qtde Total", numberInColumn(APURA_SALDO_TOTAL_QTDE_GERAL(), picture)}});
    }
};

}  // namespace

void ESTOQMAT_LISTA() {
    TFRMESTOQMATLISTA().run();
}
