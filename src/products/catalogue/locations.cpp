// The register of the places where products and fixed assets are kept.
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "products/catalogue/product_codes.h"

namespace {

Table& locations = DMESTOQUE.TBESTOQloc;

struct TmanESTOQLOC : RegisterRecord {
    TmanESTOQLOC() : RegisterRecord(ESTOQLOC) {}
    QString& campCODLOC = text("CODLOC", {.mandatory = "CÓDIGO DA LOCALIZAÇÃO NÃO FOI INFORMADO."});
    QString& campNOMELOC = text("NOMELOC", {.mandatory = "DESCRIÇÃO DA LOCALIZAÇÃO NÃO FOI INFORMADA."});
};

struct TFRMESTOQLOCINCALT : RegisterForm {
    TFRMESTOQLOCINCALT(TmanESTOQLOC& location, TfmINCALT mode) : RegisterForm(location, mode) {
        if (!isDisplay()) setWindowTitle("Manutenção da Tabela de Localização de Produtos");
        Panel page = body();
        page.row("Localização", field(location.campCODLOC));
        page.row("Descrição da Localização", field(location.campNOMELOC));
    }
};

void printLocation(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(3, locations.text("CODLOC"), 5)
        .COLUNA(10, locations.text("NOMELOC"), 35)
        .COLUNA(4, locations.date("DATAINC"))
        .COLUNA(2, locations.text("QUEMINC"));
}

}  // namespace

const Register ESTOQLOC{
    .table = locations,
    .nameColumn = "NOMELOC",
    .notInformed = "CÓDIGO DE LOCALIZAÇÃO NÃO FOI INFORMADO.",
    .notFound = "LOCALIZAÇÃO DO BEM INFORMADO INEXISTENTE NA TABELA DE LOCALIZAÇÃO DE BENS: %1",
    .alreadyExists = "INCLUSÃO DE LOCALIZAÇÃO JÁ EXISTENTE NA TABELA DE LOCALIZAÇÃO DE PRODUTOS.",
    .form = openRegisterForm<TmanESTOQLOC, TFRMESTOQLOCINCALT>,
    .columns = {{"Localização", "CODLOC", 100}, {"Descrição da Localização", "NOMELOC", 350}},
    .usedBy =
        {{DMESTOQUE.TBESTOQdep,
          {"CODLOCDEP"},
          "POSIÇÃO DO ESTOQUE COM A LOCALIZAÇÃO SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\n"
          "Código do Produto: {CODMATDEP}\r\nCódigo do Deposito: {CODTDEDEP}"},
         {DMARQUIVOS.TBATIVOBEM,
          {"CODLOCBEM"},
          "CADASTRO DE BENS DO ATIVO IMOBILIZADO COM A LOCALIZAÇÃO SOLICITADA AINDA CADASTRADA. NÃO PODE SER EXCLUÍDA.\r\nCódigo do Bem: {CODBEM}"}},
    .deletionQuestion = "Confirma EXCLUSÃO da Localização ? ",
    .deletionLog = "Localização: {CODLOC}",
    .listing = {.title = "TABELA DE LOCALIZAÇÃO",
                .explanation = {"   Esta função irá emitir uma listagem contendo todos os elementos",
                                "da tabela de Localização, que já foram informadas até o momento ao",
                                "sistema, contendo as informações de Código, descrição, etc..."},
                .headings = {" Código da",
                             "Localização       Localização                            Incluído em - Por",
                             "-----------       -----------                            -----------------"},
                .record = printLocation,
                .totalColumn = 24,
                .total = "Total de Localizacoes: "},
};
