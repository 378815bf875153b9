// The register of the price tables.
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "products/catalogue/prices.h"

namespace {

Table& priceTables = DMESTOQUE.TBESTOQpre;

struct TmanESTOQPRE : RegisterRecord {
    TmanESTOQPRE() : RegisterRecord(ESTOQPRE) {}
    QString& campCODIGOPRE = text("CODIGOPRE");
    QString& campDESCRPRE = text("DESCRPRE", {.mandatory = "DESCRIÇÃO DO PREÇO NÃO FOI INFORMADA."});
    QString& campOBSPRE = text("OBSPRE");
};

struct TFRMESTOQPREINCALT : RegisterForm {
    TFRMESTOQPREINCALT(TmanESTOQPRE& priceTable, TfmINCALT mode) : RegisterForm(priceTable, mode) {
        setWindowTitle(isDisplay() ? "Consulta da Tabela de Preços de Venda"
                                   : "Manutenção da Tabela de Preços por Produto");
        Panel page = body();
        page.row("Código do Preço", field(priceTable.campCODIGOPRE));
        page.row("Descrição do Preço", field(priceTable.campDESCRPRE));
        page.row("Observações", memo(priceTable.campOBSPRE, 2, "MEMOBSPRE"));
    }
};

void printPriceTable(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, priceTables.text("CODIGOPRE"), 15)
        .COLUNA(5, priceTables.text("DESCRPRE"), 40)
        .COLUNA(5, priceTables.date("DATAINC"))
        .COLUNA(1, priceTables.text("QUEMINC"));
    if (!priceTables.isEmpty("OBSPRE"))
        print.LINHA(1).COLUNA(6, "Observações: " + SIS_TIRA_CRLF(priceTables.text("OBSPRE")));
}

}  // namespace

const Register ESTOQPRE{
    .table = priceTables,
    .nameColumn = "DESCRPRE",
    .notInformed = "CÓDIGO DO PREÇO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PREÇO INEXISTENTE NA TABELA DE PREÇOS POR PRODUTO: %1",
    .alreadyExists = "INCLUSÃO DE PREÇO JÁ EXISTENTE NA TABELA DE PREÇOS POR PRODUTO.",
    .right = 140,
    .form = openRegisterForm<TmanESTOQPRE, TFRMESTOQPREINCALT>,
    .columns = {{"Código", "CODIGOPRE", 125}, {"Descrição do Preço", "DESCRPRE", 350}},
    .criteria = {{"Código do Preço", "CODIGOPRE"},
                 {"Descrição do Preço", "DESCRPRE"},
                 {"Obs. do Preço", "OBSPRE"}},
    .usedBy =
        {{DMESTOQUE.TBESTOQmpr,
          {"CODPREMPR"},
          "ARQUIVO DE PREÇOS DOS PRODUTOS COM O PREÇO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nCódigo do Produto: {CODMATMPR}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Preço ? ",
    .deletionLog = "Preço: {CODIGOPRE}",
    .listing =
        {.title = "LISTAGEM DA TABELA DE PREÇOS POR PRODUTO",
         .width = 100,
         .explanation = {"   Esta função irá emitir uma listagem contendo a definição",
                         "da Tabela de preços da empresa, apresentando todos os códigos de",
                         "preços que já foram informados até o momento ao sistema, com as",
                         "informações de código, descrição, observação, etc..."},
         .headings = {"Código              Descrição do Preço                           Incluído em - Por",
                      "------              ------------------                           -----------------"},
         .record = printPriceTable,
         .totalColumn = 20,
         .total = "Total de Preços: "},
};
