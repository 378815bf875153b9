#include "products/fiscal/cfop.h"
#include "reports_commercial/consigned/goods_at_customers.h"
#include "reports_commercial/consigned/goods_reports.h"

namespace {

enum ConsignmentMovement { OtherBusiness = -1, Remitted, Sold, Returned, Movements };

int movementOf(const QString& cfop) {
    // What the company has made itself is sold under codes of its own, and what others have left with it is
    // bought of them under the same ones.
    if (const QString ending = cfop.mid(2, 3); ending >= "111" && ending <= "114") return Sold;
    if (!IDENTIFICAseCFOPdeCONSIGNACAO(cfop)) return OtherBusiness;
    return IDENTIFICAseCFOPdeREMESSAdeCONSIGNACAO(cfop) ? Remitted : Returned;
}

constexpr GoodsTerms kConsignment{.movementOf = movementOf,
                                  .movements = Movements,
                                  .quantityGap = 1,
                                  .valueGap = 1,
                                  .onlyWithBalanceKey = "SOCOMSALDO"};

QStringList explanation(const QString& whatItIs) {
    return {"   Esta função irá emitir um " + whatItIs,
            "de todos os produtos que a empresa movimentou em consignação: para quais",
            "clientes foram destinados, quanto foi remetido, quanto já foi vendido,",
            "quanto foi devolvido e o saldo em consignação de cada cliente.",
            "   Serão consideradas as notas emitidas no período selecionado, exceto",
            "as canceladas, sempre pelos CFOPs de consignação:",
            "   - x.917: Remessa de mercadoria em consignação mercantil;",
            "   - x.111 a x.114: Venda de mercadoria remetida anteriormente em...",
            "   - x.918: Devolução de mercadoria recebida em consignação.",
            "   Mais detalhes estão no manual do sistema, em Check List.",
            "   Dependendo do período selecionado será considerado também o",
            "Cadastro Histórico de Pedidos."};
}

struct TFRMRELCONSIGNACAOEXTRATO : GoodsAtCustomers {
    TFRMRELCONSIGNACAOEXTRATO()
        : GoodsAtCustomers(
              {.routine = "REL_CONSIGNACAOEXTRATO",
               .title = "EXTRATO DE PRODUTOS CONSIGNADOS POR CLIENTE",
               .caption = "Parâmetros para Extrato de Produtos consignados",
               .width = 128,
               .explanation = explanation("Extrato, nota por nota,"),
               .waitMessage = "Aguarde. Emitindo o Extrato de produtos consignados...",
               .headings =
                   {" Data da     No. da   No. do            (R)emetido  (x.917)    (V)endido ( x.114 )    (D)evolvido (x.918)    ----Saldo(R-V-D)---",
                    " Emissão      NFeM    Pedido  CFOP      Qtde          Valor    Qtde          Valor    Qtde          Valor    Qtde          Valor",
                    " -------      ----    ------  ----      ----          -----    ----          -----    ----          -----    ----          -----"}},
              kConsignment, Statement) {}
};

struct TFRMRELCONSIGNACAORESUMO : GoodsAtCustomers {
    TFRMRELCONSIGNACAORESUMO()
        : GoodsAtCustomers(
              {.routine = "REL_CONSIGNACAORESUMO",
               .title = "RESUMO DE PRODUTOS CONSIGNADOS",
               .caption = "Parâmetros para Resumo de Produtos consignados",
               .width = 137,
               .explanation = explanation("Resumo, por cliente e produto,"),
               .waitMessage = "Aguarde. Emitindo o Resumo de produtos consignados...",
               .headings =
                   {"                                                 (R)emetido  (x.917)    (V)endido ( x.114 )    (D)evolvido (x.918)    ----Saldo(R-V-D)---",
                    "Produto                                          Qtde          Valor    Qtde          Valor    Qtde          Valor    Qtde          Valor",
                    "-------                                          ----          -----    ----          -----    ----          -----    ----          -----"}},
              kConsignment, Summary) {}
};

}  // namespace

void REL_CONSIGNACAOEXTRATO() {
    TFRMRELCONSIGNACAOEXTRATO().run();
}

void REL_CONSIGNACAORESUMO() {
    TFRMRELCONSIGNACAORESUMO().run();
}
