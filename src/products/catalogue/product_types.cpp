// The register of the product types.
#include "framework/registers/register_form.h"
#include "framework/reports/text_report.h"
#include "products/catalogue/product_codes.h"

namespace {

Table& types = DMESTOQUE.TBESTOQtma;

struct TmanESTOQTMA : RegisterRecord {
    TmanESTOQTMA() : RegisterRecord(ESTOQTMA) {}
    QString& campCODIGOTMA = text("CLASMAT", {.mandatory = "CÓDIGO DO TIPO DO PRODUTO NÃO FOI INFORMADO."});
    QString& campNOMETMA = text("NOMETMA", {.mandatory = "DESCRIÇÃO DO TIPO DO PRODUTO NÃO FOI INFORMADA."});
    QString& campTIPITEMTMA = text("TIPITEMTMA", {.whenNew = "99"});
};

struct TFRMESTOQTMAINCALT : RegisterForm {
    TFRMESTOQTMAINCALT(TmanESTOQTMA& type, TfmINCALT mode) : RegisterForm(type, mode) {
        if (isDisplay()) setWindowTitle("Consulta Tabela de Tipos de Produtos");
        const CodeChoice itemTypes = {{"00", "00 - Mercadoria para Revenda"},
                                      {"01", "01 - Matéria-Prima"},
                                      {"02", "02 - Embalagem"},
                                      {"03", "03 - Produto em Processo"},
                                      {"04", "04 - Produto Acabado"},
                                      {"05", "05 - Subproduto"},
                                      {"06", "06 - Produto Intermediário"},
                                      {"07", "07 - Produto de Uso e Consumo"},
                                      {"08", "08 - Ativo Imobilizado"},
                                      {"09", "09 - Serviços"},
                                      {"10", "10 - Outros insumos"},
                                      {"99", "99 - Outras"}};
        Panel page = body();
        page.row("Código", field(type.campCODIGOTMA, "TXTCODIGOTMA"));
        page.row("Descrição do Tipo", field(type.campNOMETMA));
        page.row("Tipo do Item (Sped Fiscal)", list(type.campTIPITEMTMA, itemTypes));
    }
};

void printType(TznPRINT& print) {
    print.LINHA(1)
        .COLUNA(4, types.text("CLASMAT"), 2)
        .COLUNA(12, types.text("NOMETMA"), 35)
        .COLUNA(4, types.date("DATAINC"))
        .COLUNA(2, types.text("QUEMINC"));
}

}  // namespace

const Register ESTOQTMA{
    .table = types,
    .nameColumn = "NOMETMA",
    .notInformed = "TIPO DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "TIPO DO PRODUTO INFORMADO INEXISTENTE NA TABELA DE TIPOS DE PRODUTOS: %1",
    .alreadyExists = "INCLUSÃO DE TIPO DO PRODUTO JÁ EXISTENTE NA TABELA DE TIPOS DE PRODUTOS.",
    .form = openRegisterForm<TmanESTOQTMA, TFRMESTOQTMAINCALT>,
    .columns = {{"Código", "CLASMAT", 55}, {"Descrição do Tipo", "NOMETMA", 350}, {"Tipo", "TIPITEMTMA", 55}},
    .criteria = {{"Código", "CLASMAT"},
                 {"Descrição do Tipo", "NOMETMA"},
                 {"Tipo do Item (SPED)", "TIPITEMTMA"}},
    .usedBy = {{DMESTOQUE.TBESTOQmat,
                {"CODTMAMAT"},
                "PRODUTO COM O TIPO DO PRODUTO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\n"
                "Código do Produto: {CODIGOMAT}"}},
    .deletionQuestion = "Confirma EXCLUSÃO do Tipo do Produto ? ",
    .deletionLog = "Tipo Produto: {CLASMAT}",
    .listing = {.title = "TABELA DE TIPOS DE PRODUTOS",
                .explanation = {"   Esta função irá emitir uma listagem contendo todos os itens",
                                "da Tabela de Tipos de Produtos, que já foram informadas até o",
                                "momento ao sistema, contendo as informações de código, descrição,",
                                "etc..."},
                .headings = {"Tipo Produto      Descrição do Tipo                       Incluído em - Por",
                             "------------      -----------------                       -----------------"},
                .record = printType,
                .totalColumn = 24,
                .total = "Total de Tipos listados: "},
};

QString IDENTIFICA_TIPOdoITEM(const QString& productType) {
    return ESTOQTMA.seek({productType}) ? types.text("TIPITEMTMA") : "99";
}
