#include "order_forms/finding/order_query.h"

#include "framework/codes/suite_codes.h"
#include "framework/state/trace.h"
#include "framework/ui/number_cell.h"
#include "framework/ui/query_form.h"
#include "order_forms/finding/document_grid.h"
#include "order_forms/finding/order_view.h"
#include "orders/record/order_store.h"

GridColumn noteNumberColumn(const QString& title, const Table& orders, const char* column) {
    return {title, column, 100, inPicture(orders, column, "@T 9,999,999,999")};
}

GridColumn dueDateColumn(const Table& orders) {
    return {"Vencimento", "VECTOPED", 125, [&orders](GridCell& cell) {
                if (orders.text("EMITENFPED") == "M") cell.text = orders.text("MESREFFAT");
                showSituation(cell, SITUAxxx_QUALCOLOR(orders.text("SITUAPED")));
            }};
}

void FATURPED_CONSULTA(TcadARQUIVO table) {
    REGISTRA("=1=>FATURPED_CONSULTA");
    Table& orders = tableOfOrders(table);
    CSEXECUTA({.table = orders,
               .criteria = {{"CFOP Principal", "CODFISPED1"},
                            {"Código da Apropriação", "CODTCCPED"},
                            {"Código do Cliente", "CODCLIPED"},
                            {"Código do Vendedor", "CODVENPED"},
                            {"Data da Inclusão", "DATAINC"},
                            {"Data da emissão (contábil)", "DATCONTPED"},
                            {"Data do Pedido", "DATAPED"},
                            {"Gravou RPS ? [A,S,N]", "GRANFEPED"},
                            {"Número da Cotação de Venda", "NUMCOTPED"},
                            {"Número da NFeM ou R.P.S.", "NUMNFPED"},
                            {"Número da NFeS", "NUMNFEPED"},
                            {"Número do Pedido", "NUMEROPED"},
                            {"Pedido de: [S,M,A]", "CONTEUDPED"},
                            {"Situação da NF [S,N,C)cancelada,D)]", "SITUAPED"},
                            {"Tipo do Pedido [N,S,M]", "EMITENFPED"},
                            {"Total do Pedido(R$)", "VALCONTPED"}},
               .columns = {{"No. Pedido", "NUMEROPED", 85},
                           {"Cliente", "CODCLIPED", 100},
                           {"Total do Pedido", "VALCONTPED", 125},
                           noteNumberColumn("No.NFeM/RPS", orders, "NUMNFPED"),
                           noteNumberColumn("No. da NFeS", orders, "NUMNFEPED"),
                           dueDateColumn(orders)},
               .PROC_ONCLICK = [&orders] { FATURPED_MOSTRA(orders); }});
}
