#include "order_forms/quotes/quote_query.h"

#include "billing_tables/carriers.h"
#include "framework/state/trace.h"
#include "framework/text/numbers.h"
#include "orders/order_codes.h"
#include "orders/quotes/quote_codes.h"
#include "parties/customers.h"
#include "products/fiscal/cfop.h"

GridColumn totalColumn(const QString& title, const Table& quotes) {
    return {title, "TOTALCTV", 125, [&quotes](GridCell& cell) {
                cell.text = moneyInColumn(quotes.number("TOTALCTV"));
                cell.color = SITUACTV_QUALCOLOR(quotes.text("SITUACTV"));
                cell.alignment = Qt::AlignRight;
            }};
}

GridColumn situationColumn(const Table& quotes) {
    return {"Situação", {}, 150, [&quotes](GridCell& cell) {
                cell.text = TRSITUACTV.textOf(quotes.text("SITUACTV"));
            }};
}

void FATURCTV_CONSULTA(TcadARQUIVO which) {
    REGISTRA("=1=>FATURCTV_CONSULTA");
    Table& quotes = which == cadFATURCTV ? DMFATURA.TBFATURCTV : DMFATURA.TBFATURHCT;
    CSEXECUTA({.table = quotes,
               .criteria = {{"Código do Cliente", "CODCLICTV"},
                            {"Código do Vendedor", "CODVENCTV"},
                            {"Cotação de: [S,M,A]", "CONTEUDCTV"},
                            {"Data da Cotação", "DATSOLCTV"},
                            {"Data da Inclusão", "DATAINC"},
                            {"Hora da Cotação", "HORSOLCTV"},
                            {"Número da Cotação", "NUMCOTCTV", csINTEIRO},
                            {"Nome do Solicitante", "NOMSOLCTV"},
                            {"Prazo de Entrega", "DATPRACTV"},
                            {"Situação [A,P,B,F,N]", "SITUACTV"}},
               .columns = {{"No. Cotação", "NUMCOTCTV", 100},
                           {"Cliente", "CODCLICTV", 100},
                           {"Data Cotação", "DATSOLCTV", 100},
                           totalColumn("Total da Cotação", quotes)},
               .PROC_ONCLICK = [&quotes] { FATURCTV_MOSTRA(quotes); },
               .relatedTables = {&CONTACLI.table, &DMFATURA.TBFATUROPE, &DMFATURA.TBFATURPEM, &FATURTCP.table,
                                 &FATURTRA.table, &FATURVEN.table, &LIVROFIS.table}});
}
