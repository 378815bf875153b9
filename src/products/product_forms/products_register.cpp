// The register of the products: its list, and how products are duplicated and deleted.
#include "framework/codes/suite_codes.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/tables/bulk_sql.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"
#include "framework/ui/messages.h"
#include "framework/ui/pick_list.h"
#include "platform/files/file_operations.h"
#include "platform/tables/change_group.h"
#include "products/catalogue/product_record.h"
#include "products/product_forms/product_forms.h"
#include "products/stock/compositions.h"
#include "products/stock/numbered_movements.h"
#include "products/stock/positions.h"

namespace {

Table& products = DMESTOQUE.TBESTOQmat;

// The list

void showBalance(GridCell& cell, double quantity) {
    cell.text = TRANSF(quantity, "@T 99,999,999.999");
    cell.color = VERIFICA_SALDO_QUALCOLOR(quantity);
    cell.alignment = Qt::AlignRight;
}
void showCurrentBalance(GridCell& cell) {
    showBalance(cell, products.number("QTDEATU"));
}
void showTotalBalance(GridCell& cell) {
    showBalance(cell, APURA_SALDO_TOTAL_QTDE_GERAL());
}
void showName(GridCell& cell) {
    cell.text = JUNCAOdeSTRINGS(products.text("NOMEMAT"), products.text("DESCRMAT").simplified(), " / ");
}

QString legend() {
    const auto sample = [](const char* text, double balance) {
        return QString("<font color='%1'>%2</font>").arg(VERIFICA_SALDO_QUALCOLOR(balance).name(), text);
    };
    return "Saldo: " + sample("Positivo", 1) + ", " + sample("Zerado", 0) + ", " + sample("Negativo", -1) +
           "<br>Saldo Total = Saldo Atual - Pedidos Vendas - Cotações Vendas + Pedidos Compras";
}

// Duplication

QString faultOfNewCode(const QString& code) {
    if (TznOBRVCL::ISSTREMPTY(code)) return "NOVO CÓDIGO PARA DUPLICAÇÃO DO PRODUTO NÃO FOI INFORMADO.";
    if (code.trimmed() == products.text("CODIGOMAT"))
        return "NOVO CÓDIGO PARA DUPLICAÇÃO DO PRODUTO NÃO PODE SER IGUAL AO PRODUTO SELECIONADO NO GRID.";
    const Position position(products);
    return ESTOQMAT.seek({code}) ? "NOVO CÓDIGO INFORMADO JÁ EXISTE NO CADASTRO DE PRODUTOS." : "";
}

bool writeCopy(TmanESTOQMAT& copy, const QList<TKTBCOMPONENTES>& components) {
    ChangeGroup changes;
    if (!copy.MANUT_KMENS(fmDUPLICACAO, msgSEM_MENSAGEM)) return false;
    if (!components.isEmpty() && !ESTOQEXP_ATUALIZA_MANUT(copy.campCODIGOMAT, components)) return false;
    changes.commit();
    return true;
}

// Copies the current product with its composition; bar code, table prices and stock stay the model's own.
bool DUPLICACAOdoPRODUTO(const QString& typedCode) {
    REGISTRA("DUPLICACAOdoPRODUTO");
    const QString newCode = typedCode.toUpper();
    if (!USUACESSO(ESTOQMAT.right) || !APRESENTA_KMENS(faultOfNewCode(newCode))) return false;
    TmanESTOQMAT copy;
    const OpenTables opened(ESTOQEXP.table, copy.tablesOfCodes());
    if (!opened) return false;
    copy.PREPVAR(fmDUPLICACAO);
    const QString model = std::exchange(copy.campCODIGOMAT, newCode);
    if (!SIM_NAO("DUPLICAÇÃO do Produto: \r\nProduto de modelo: " + model + " - " + copy.campNOMEMAT +
                     "\r\nNovo Produto: " + newCode,
                 "N_Confirma DUPLICAÇÃO do Produto ?"))
        return false;
    if (writeCopy(copy, ESTOQEXP_LEITEM(model))) return ESTOQMAT.seek({newCode});
    if (copy.faultyField()) APRESENTA_KMENS(KMENS_GERAL);
    return false;
}

void adaptList(PickList& list) {
    list.title = "Manutenção do Cadastro de Produtos";
    list.legend = legend();
    list.duplicateAs = {DUPLICACAOdoPRODUTO, "TXTNOVCODIGOMAT", 14, "Informe o NOVO código do Produto"};
}

// Deletion

QString refuseComposed() {
    if (ABREFLAG(flg01TEMCOMPMAT) == "S")
        return "PRODUTO É COMPOSTO POR OUTROS PRODUTOS. NÃO PODE SER EXCLUÍDO.\r\n"
               "DEVERÁ PRIMEIRO SER DESFEITA A COMPOSIÇÃO DO MESMO.";
    if (ABREFLAG(flg02Eh_COMPONE) == "S")
        return "PRODUTO É COMPONENTE DE OUTRO PRODUTO. NÃO PODE SER EXCLUÍDO.\r\n"
               "DEVERÁ PRIMEIRO SER TIRADO DA COMPOSIÇÃO.";
    return {};
}

bool confirmLossOfMovements() {
    Table& movements = DMESTOQUE.TBESTOQmov;
    if (!files::fileExists(movements.path())) return true;
    const OpenTables opened(movements);
    if (!opened) return false;
    const QString code = products.text("CODIGOMAT");
    return !movementsByKey()->seek(code) ||
           SIM_NAO(
               "PRODUTO AINDA TEM MOVIMENTO CADASTRADO.\r\nSE O PRODUTO FOR EXCLUÍDO OS MOVIMENTOS TAMBEM SERÃO EXCLUÍDOS.\r\nConfirma a exclusão do produto e dos dos seus movimentos ?",
               "N_" + code + " - " + products.text("NOMEMAT"));
}

// Also from tables that only the stock module uses here.
bool deleteRowsOfProduct() {
    const std::pair<const Table*, const char*> owned[] = {
        {&DMESTOQUE.TBESTOQhmo, "DELETE FROM ESTOQHMO WHERE CODMATMOV = ?"},
        {&DMESTOQUE.TBESTOQmov, "DELETE FROM ESTOQMOV WHERE CODMATMOV = ?"},
        {&DMESTOQUE.TBESTOQbar, "DELETE FROM ESTOQBAR WHERE CODMATBAR = ?"},
        {&DMESTOQUE.TBESTOQcre, "DELETE FROM ESTOQCRE WHERE CODMATCRE = ?"},
        {&DMESTOQUE.TBESTOQdep, "DELETE FROM ESTOQDEP WHERE CODMATDEP = ?"},
        {&DMESTOQUE.TBESTOQmpr, "DELETE FROM ESTOQMPR WHERE CODMATMPR = ?"},
        {&DMESTOQUE.TBESTOQsal, "DELETE FROM ESTOQSAL WHERE CODMATSAL = ?"}};
    const QString code = products.text("CODIGOMAT");
    return lockProducts({code}) && std::ranges::all_of(owned, [&](const auto& rows) {
               const auto& [table, statement] = rows;
               return !files::fileExists(table->path()) || ARQ_EXECSQLLIBERA(*table, statement, {code});
           });
}

bool openForm(TfmINCALT mode) {
    if (mode != fmSEMALTERACAO) return ESTOQMAT_INCALT(mode);
    ESTOQMAT_MOSTRA();
    return false;
}

}  // namespace

const Register ESTOQMAT{
    .table = products,
    .nameColumn = "NOMEMAT",
    .notInformed = "CÓDIGO DO PRODUTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO PRODUTO INEXISTENTE NO CADASTRO DE PRODUTOS: %1",
    .alreadyExists = "INCLUSÃO DE PRODUTO JÁ EXISTENTE NO CADASTRO: %1",
    .alreadyExistsWhenTyped = "NOVO CÓDIGO INFORMADO JÁ EXISTENTE NO CADASTRO DE PRODUTOS.",
    .right = 14,
    .form = openForm,
    .columns = {{"Código", "CODIGOMAT", 125},
                {"Nome do Produto", "NOMEMAT", 480, showName},
                {"Saldo Atual", "QTDEATU", 110, showCurrentBalance},
                {"Saldo Total", "", 110, showTotalBalance}},
    .queryColumns = {{"Código", "CODIGOMAT", 125},
                     {"Nome do Produto", "NOMEMAT", 350},
                     {"Saldo Atual", "QTDEATU", 100, showCurrentBalance}},
    .criteria = {{"Código do Produto", "CODIGOMAT"},
                 {"Classificação Fiscal", "CLASFISMAT"},
                 {"CST do ICMS", "SITTRI1MAT"},
                 {"Conta Contábil do Produto", "CONTAMAT"},
                 {"Descrição do Produto", "DESCRMAT"},
                 {"FIC - Ficha conteúdo Importação", "NUMFCIMAT"},
                 {"Grupo do Produto", "GRUPOMAT"},
                 {"Nome do Produto", "NOMEMAT"},
                 {"Situação do Produto [A)tivo, iN)ativo]", "SITUATIMAT"},
                 {"Solicitação de cotação [A, E, C]", "SITSOLCMAT"},
                 {"Tipo do Produto", "CODTMAMAT"},
                 {"Unidade do Produto", "CODUNIMAT"},
                 {"Custo Médio Atual (R$)", "CUSMEDENT"},
                 {"Último Custo (R$)", "ULTCUSENT"},
                 {"Último valor unitário (R$)", "ULTVALENT"},
                 {"Saldo Anterior (R$)", "VALESTANT"},
                 {"Saldo Anterior (Qtde)", "QTDEANT"},
                 {"Saldo Atual (R$)", "VALESTATU"},
                 {"Saldo Atual (Qtde)", "QTDEATU"}},
    .adaptList = adaptList,
    .usedBy =
        {{DMCONTAS.TBCONTATPR,
          {"CODMATTPR"},
          "ARQUIVO DE PREÇOS POR CLIENTE COM O CÓDIGO DO PRODUTO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nCliente: {CODCLITPR}"},
         {DMESTOQUE.TBESTOQpsc,
          {"CODMATPSC"},
          "ARQUIVO DE PRODUTOS DE COMPRAS (COTAÇÕES e PEDIDOS) COM O CÓDIGO DO PRODUTO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nNo. da Cotação/Pedido: {NUMCHAPSC}"},
         {DMFATURA.TBFATUREQU,
          {"CODMATEQU"},
          "CADASTRO DE EQUIPAMENTOS COM O CÓDIGO DO PRODUTO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nNo. de Série do equipamento: {NUMSEREQU}"},
         {DMFATURA.TBFATURPEM,
          {"CODMATPEM"},
          "ARQUIVO DE PRODUTOS DAS COTAÇÕES/PEDIDOS DE VENDAS COM O CÓDIGO DO PRODUTO SOLICITADO AINDA CADASTRADO. NÃO PODE SER EXCLUÍDO.\r\nNo. da Cotação/Pedido: {NUMPEDPEM}"}},
    .refuseDeletion = refuseComposed,
    .confirmFirst = confirmLossOfMovements,
    .deletionQuestion =
        "Já verificadas as tabelas:\r\nMovimentos de estoque, Arquivo de Composição, Arquivo de preços por cliente, entre outras.",
    .deletionTitle = "Confirma EXCLUSÃO do Produto ? {CODIGOMAT} - {NOMEMAT}",
    .deletionLog = "Produto: {CODIGOMAT}",
    .deleteRelated = deleteRowsOfProduct,
};

void ESTOQMAT_MANUT(QLineEdit* field, bool KISFILTRABLOQUEADOS) {
    PickList list = ESTOQMAT.pickList();
    if (KISFILTRABLOQUEADOS) list.condition = "SUBSTR( FLAG_MAT, 12, 1 ) <> 'B'";
    MNTEXECUTA(list, field);
}
