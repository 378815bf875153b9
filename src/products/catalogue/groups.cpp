// The register of the product groups.
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "products/catalogue/product_codes.h"

namespace {

Table& groups = DMESTOQUE.TBESTOQgru;

struct TmanESTOQGRU : RegisterRecord {
    TmanESTOQGRU() : RegisterRecord(ESTOQGRU) {}
    QString& campCODMATGRU = text("CODMATGRU");
    QString& campNOMEGRU = text("NOMEGRU", {.mandatory = "NOME DO GRUPO NÃO FOI INFORMADO."});
    QString& campDESCRGRU = text("DESCRGRU");
};

struct TFRMESTOQGRUINCALT : RegisterForm {
    TFRMESTOQGRUINCALT(TmanESTOQGRU& group, TfmINCALT mode) : RegisterForm(group, mode) {
        setWindowTitle(isDisplay() ? "Consulta da Tabela de Grupos de Materiais"
                                   : "Manutenção da Tabela de Grupos de Materiais");
        Panel page = body();
        page.row("Código do Grupo", field(group.campCODMATGRU));
        page.row("Nome do Grupo", field(group.campNOMEGRU));
        page.row("Descrição do Grupo", memo(group.campDESCRGRU, 2));
    }
};

void printGroup(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(0, groups.text("CODMATGRU"), 10)
        .COLUNA(7, groups.text("NOMEGRU"), 40)
        .COLUNA(9, groups.date("DATAINC"))
        .COLUNA(1, groups.text("QUEMINC"));
    if (!groups.isEmpty("DESCRGRU"))
        print.LINHA(1).COLUNA(5, "Descrição: " + SIS_TIRA_CRLF(groups.text("DESCRGRU")));
}

}  // namespace

const Register ESTOQGRU{
    .table = groups,
    .nameColumn = "NOMEGRU",
    .notInformed = "CÓDIGO DO GRUPO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO GRUPO INEXISTENTE NA TABELA DE GRUPOS DE PRODUTOS: %1",
    .alreadyExists = "INCLUSÃO DE GRUPO JÁ EXISTENTE NA TABELA DE GRUPOS DE PRODUTOS.",
    .form = openRegisterForm<TmanESTOQGRU, TFRMESTOQGRUINCALT>,
    .columns = {{"Código", "CODMATGRU", 100}, {"Nome do Grupo", "NOMEGRU", 350}},
    .criteria = {{"Código do Grupo", "CODMATGRU"},
                 {"Descrição do Grupo", "DESCRGRU"},
                 {"Nome do Grupo", "NOMEGRU"}},
    .usedBy = {{DMESTOQUE.TBESTOQmat,
                {"GRUPOMAT"},
                "PRODUTO COM O GRUPO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Código do Produto: {CODIGOMAT}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Grupo ? ",
    .deletionLog = "Grupo: {CODMATGRU}",
    .listing =
        {.title = "TABELA DE GRUPOS DE PRODUTOS",
         .width = 100,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os Grupos",
                         "que já foram informados até o momento ao sistema, contendo as",
                         "informações de código, nome e descrição."},
         .headings = {"Código           Nome                                             Incluído em - Por",
                      "------           ----                                             -----------------"},
         .record = printGroup,
         .total = "Total de Grupos: "},
};
