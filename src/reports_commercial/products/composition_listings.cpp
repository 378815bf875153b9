// The compositions from both sides: what a product is made of, and what a component goes into.

#include "framework/codes/code_tables.h"
#include "framework/reports/report.h"
#include "framework/text/numbers.h"
#include "orders/usual_ranges.h"
#include "reports_commercial/products/product_reports.h"

namespace {

Table& compositions = DMESTOQUE.TBESTOQexp;
Table& products = DMESTOQUE.TBESTOQmat;

QString quantityText(double quantity) {
    return numberInColumn(quantity, "@E 99,999.999");
}

// Of the current product.
bool isCompositionActive() {
    return ABREFLAG(flg15SITCOMPMAT) != "N";
}

enum class Role { FinishedProduct, Component };

struct CompositionListing : Report {
    CompositionListing(const ReportDescription& description, const QString& captionOfCodes,
                       const QString& titleOfCodes)
        : Report(description),
          selected(
              codes({"CODMATEXP", captionOfCodes, rangeOfProducts("").reversed, titleOfCodes}, ESTOQMAT)) {}

    TextRange& selected;
    RadioGroup& RADSITCOMPMAT =
        choice("RADSITCOMPMAT", "Situação da Composição", {"Ativa", "Inativa", "Independe"}, 2);

    // By the finished product of the current composition.
    bool takesSituation() const {
        return RADSITCOMPMAT.index() == 2 || (ESTOQMAT.seek({compositions.text("CODMATEXP")}) &&
                                              isCompositionActive() == (RADSITCOMPMAT.index() == 0));
    }

    void showOrderAndSelection(const QString& order) {
        const QStringList situations = {"Situação: somente ATIVAS", "Situação: somente INATIVAS"};
        showSelection(order, selected, situations.value(RADSITCOMPMAT.index()));
    }

    // The end of a line about the current product.
    void printUnitAndSituations(int gap, Role role) {
        oPRINT.COLUNA(gap, products.text("CODUNIMAT"), 2)
            .COLUNA(5,
                    role == Role::Component ? "---" : ESTOQMAT_TRSITCOMPMAT.textOf(ABREFLAG(flg15SITCOMPMAT)),
                    7)
            .COLUNA(4, TznADM::ADM_TRSITUATIxxx.textOf(products.text("SITUATIMAT")));
    }
};

struct TFRMRELPRODUTOeCOMPONENTES : CompositionListing {
    TFRMRELPRODUTOeCOMPONENTES()
        : CompositionListing(
              {.routine = "REL_PRODUTOeCOMPONENTES",
               .title = "ARQUIVO DE COMPOSIÇÃO - PRODUTO E COMPONENTES",
               .caption = "Parâmetros para o Relatório de Produto e seus componentes",
               .width = 121,
               .explanation = {"   Esta função emitirá uma listagem do Arquivo de Composição dos",
                               "produtos, composição esta utilizada quando da movimentação de",
                               "entrada no estoque de produto acabado, para o lançamento automático",
                               "das saídas de componentes, quando for o caso.",
                               "   Esta listagem irá mostrar a composição por Produto com a",
                               "apresentação de seus componentes. Além desta opção, poderá haver",
                               "seleção de um determinado produto."},
               .waitMessage = "Aguarde. Imprimindo o Relatório de composição...",
               .headings =
                   {"                                                                       ---- Quantidade ----            ---- Situação ----",
                    "Componente      Descrição                                Grupo         Unitária  Totalizada   Unidade  Composição Produto",
                    "----------      ---------                                -----         --------  ----------   -------  ---------- -------"},
               .tables = {&compositions, &products}},
              "Código do Produto", "Produto") {
        TXTQTDEMAT.SetASFLOAT(1);
    }

    TZNGETFLOAT& TXTQTDEMAT = single("TXTQTDEMAT", "Qtde para totalização", *new TZNGETFLOAT(5, 3));
    RadioGroup& RADORDEMEMISSAO = remembered(
        choice("RADORDEMEMISSAO", "Ordem de emissão do componente",
               {"Código do componente ", "Código do Grupo do componente", "Alfabética do componente"}),
        "LISTAGEMPRODUTOS", "PROeCOMPORD", iniESTOQUEINI);
    QCheckBox& CHKIMPRIMECONCEITOS =
        option("CHKIMPRIMECONCEITOS", "Imprime conceitos utilizados no relatório ?", true);

    bool checkSelection() override {
        return TXTQTDEMAT.ASFLOAT() >= 1 ||
               refuse(TXTQTDEMAT, "QUANTIDADE PARA TOTALIZAÇÃO NÃO PODERÁ SER MENOR QUE 1 (UMA) UNIDADE.");
    }

    SortedRecords componentsBy(const char* column) {
        SortedRecords components;
        forEach(compositions, [&] {
            const QString product = compositions.text("CODMATEXP"), component = compositions.text("COMPMAT");
            if (selected.contains(product) && ESTOQMAT.seek({product}) && takesSituation() &&
                ESTOQMAT.seek({component}))
                components.add(compositions,
                               SIS_LEFTF(product, 14) + SIS_LEFTF(products.text(column), 40) + component);
        });
        return components;
    }

    void printComponent(GroupBreaks& byProduct) {
        const QString product = compositions.text("CODMATEXP"), component = compositions.text("COMPMAT");
        if (byProduct.enter({product})) {
            oPRINT.LINHA(byProduct.total().count > 0 ? 2 : 1)
                .COLUNA(0, "Produto: " + ESTOQMAT.PESQNOME(product), 96);
            printUnitAndSituations(0, Role::FinishedProduct);
            oPRINT.LINHA(1);
        }
        const double each = compositions.number("QTDECOMP"), all = each * TXTQTDEMAT.ASFLOAT();
        const QString name = ESTOQMAT.PESQNOME(component, sdaSEM_CODIGO);
        oPRINT.LINHA(1)
            .COLUNA(0, component, 14)
            .COLUNA(2, name, 40)
            .COLUNA(1, products.text("GRUPOMAT"), 10)
            .COLUNA(2, quantityText(each))
            .COLUNA(2, quantityText(all));
        printUnitAndSituations(5, Role::Component);
        byProduct.add({each, all});
    }

    void printConcepts() {
        oPRINT.EMITE_TB_SEM_AJUSTE(
            2, oPRINT.COLESQ,
            {"- Principais conceitos utilizados na emissão deste relatório: ", "",
             "   - Este relatório irá apresentar todos os componentes utilizados em um determinado produto acabado contendo",
             "        as quantidades definidas para cada componente e sua situação.", "",
             "   - Quantidade para totalização: poderá ser informada quando da solicitação do relatório para indicar quantos",
             "        produtos estão sendo referenciados neste relatório (para produção ou simples consulta)",
             "   - Quantidade Unitária: é a quantidade necessária para cada produto informada na definição da composição",
             "   - Quantidade Totalizada: é o produto da Quantidade Unitária com a Quantidade para totalização"});
    }

    void list() override {
        constexpr std::pair<const char*, const char*> kOrders[] = {
            {"CODIGOMAT", "Ordem emissão: Produto e Código do Componente"},
            {"GRUPOMAT", "Ordem emissão: Produto e Código do Grupo"},
            {"NOMEMAT", "Ordem emissão: Produto e Alfabética do componente"}};
        const auto [column, title] = kOrders[std::clamp(RADORDEMEMISSAO.index(), 0, 2)];
        showOrderAndSelection(title);
        SortedRecords components = componentsBy(column);
        GroupBreaks byProduct({[this](const QString&, const Totals& totals) {
            oPRINT.LINHA(1)
                .COLUNA(31, "Total de componentes: " + TRANSF(totals.count, "99999") +
                                "  -  Qtde: " + quantityText(totals[0]))
                .COLUNA(2, quantityText(totals[1]));
        }});
        if (!forEach(components, [&](const Table&) { printComponent(byProduct); })) return;
        end(byProduct);
        oPRINT.LINHA(2).COLUNA(
            0, "- Quantidade para Totalização informada: " + TRANSF(TXTQTDEMAT.ASFLOAT(), "@T 99,999.999"));
        if (CHKIMPRIMECONCEITOS.isChecked()) printConcepts();
    }
};

struct TFRMRELCOMPONENTEePRODUTOS : CompositionListing {
    TFRMRELCOMPONENTEePRODUTOS()
        : CompositionListing(
              {.routine = "REL_COMPONENTEePRODUTOS",
               .title = "ARQUIVO DE COMPOSIÇÃO - COMPONENTE E PRODUTOS",
               .caption = "Parâmetros para o Relatorio de Componente e os produtos ",
               .width = 96,
               .explanation = {"   Esta função emitirá uma listagem do Arquivo de Composição dos",
                               "produtos, composição esta utilizada quando da movimentação de",
                               "entrada no estoque de produto acabado, para o lançamento automático",
                               "das saidas de matéria prima e produto de embalagem, quando for o caso.",
                               "   Esta listagem irá mostrar a composição por Componente com os",
                               "produtos nos quais ele faz parte. Além desta opção, poderá haver",
                               "seleção de um determinado componente."},
               .waitMessage = "Aguarde. Imprimindo o Arquivo de Composição dos Produtos...",
               .headings =
                   {"                                                                              ---- Situação ----",
                    "Produto         Descrição                                Quantidade  Unidade  Composição Produto",
                    "-------         ---------                                ----------  -------  ---------- -------"},
               .tables = {&compositions, &products}},
              "Código do Componente", "Código") {}

    // Its sums are the quantity and the number of active compositions.
    void printTotal(const Totals& totals) {
        const auto share = [&](double part) {
            return TRANSF(CALCULA_PERCENTUAL(part, totals.count, perNORMAL), "@E 999.9") + "%";
        };
        oPRINT.LINHA(1)
            .COLUNA(19, "Total de composições: " + TRANSF(totals.count, "99999") +
                            "  -  Qtde: " + quantityText(totals[0]))
            .COLUNA(2, "Ati:" + share(totals[1]))
            .COLUNA(1, "Ina:" + share(totals.count - totals[1]));
    }

    void printProduct(GroupBreaks& byComponent) {
        const QString product = compositions.text("CODMATEXP"), component = compositions.text("COMPMAT");
        if (byComponent.enter({component})) {
            oPRINT.LINHA(byComponent.total().count > 0 ? 2 : 1)
                .COLUNA(0, "Componente: " + ESTOQMAT.PESQNOME(component), 69);
            printUnitAndSituations(2, Role::Component);
            oPRINT.LINHA(1);
        }
        const double quantity = compositions.number("QTDECOMP");
        oPRINT.LINHA(1)
            .COLUNA(0, product, 14)
            .COLUNA(2, ESTOQMAT.PESQNOME(product, sdaSEM_CODIGO), 40)
            .COLUNA(1, quantityText(quantity));
        const bool exists = ESTOQMAT.seek({product});
        if (exists) printUnitAndSituations(4, Role::FinishedProduct);
        byComponent.add({quantity, !exists || isCompositionActive() ? 1.0 : 0.0});
    }

    void list() override {
        showOrderAndSelection("Ordem: Componente e Código do Produto");
        const Position position(compositions);
        compositions.setTag("ESTOQEXP2");
        GroupBreaks byComponent({[this](const QString&, const Totals& totals) { printTotal(totals); }});
        forEach(compositions, [&] {
            const QString component = compositions.text("COMPMAT");
            if (selected.contains(component) && ESTOQMAT.seek({component}) && takesSituation())
                printProduct(byComponent);
        });
        end(byComponent);
        if (byComponent.total().count == 0 && !wasStopped()) printTotal({});
    }
};

}  // namespace

void REL_PRODUTOeCOMPONENTES() {
    TFRMRELPRODUTOeCOMPONENTES().run();
}

void REL_COMPONENTEePRODUTOS() {
    TFRMRELCOMPONENTEePRODUTOS().run();
}
