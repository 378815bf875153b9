#include "framework/codes/note_situation.h"
#include "framework/reports/report.h"
#include "framework/state/state.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "orders/record/order_flags.h"
#include "reports_commercial/shipping/shipping_reports.h"

namespace {

Table& orders = DMFATURA.TBFATURPED;

struct TFRMRELDEVOLUCAOMATERIAL : Report {
    TFRMRELDEVOLUCAOMATERIAL()
        : Report(
              {.routine = "REL_DEVOLUCAOMATERIAL",
               .title = "LISTAGEM DE CONTROLE DE DEVOLUÇÃO DE PRODUTO",
               .caption = "Parâmetros para listagem de Controle de Devolução",
               .width = 130,
               .explanation = {"   Esta função irá emitir uma Listagem das Notas fiscais emitidas",
                               "com código fiscal que indique que deve haver controle de devolução",
                               "de produto, com o objetivo de controlar o retorno dos mesmos.",
                               "   Poderão ser listadas todas as Notas pendentes ou selecionar",
                               "somente aquelas cujo o número de dias faltantes para a devolução,",
                               "seja menor ou igual ao número informado em seguida."},
               .waitMessage = "Aguarde. Emitindo a Listagem de Controle de Devolução...",
               .headings =
                   {"No. do  Código      No. da            Código           Valor Total    Data da   Data limite   Dias",
                    "Pedido  Cliente     NF/RPS  CFOP     Vendedor          da Nota(R$)    emissão    devolucao  faltantes   Obs.",
                    "------  -------     ------  ----     --------          -----------    -------    ---------  ---------   ----"},
               .tables = {&DMARQUIVOS.TBARQINS, &orders}}) {}

    TZNGETINTEGER& TXTNUMDIAS = single("TXTNUMDIAS", "No. de dias faltantes", *new TZNGETINTEGER(3));
    int daysToReturn = 0;

    bool prepare() override {
        daysToReturn = DMARQUIVOS.TBARQINS.integer("PERDEVINS");
        if (daysToReturn == 0)
            return APRESENTA_KMENS(
                "PRAZO DE DEVOLUÇÃO INEXISTENTE PARA A EMPRESA. VER INSTALAÇÃO DO FATURAMENTO.");
        oPRINT.AADD(QString("Prazo para devolução de produto: %1").arg(daysToReturn));
        return true;
    }

    void list() override {
        const int mostDays = TXTNUMDIAS.ASINTEGER() == 0 ? 999 : TXTNUMDIAS.ASINTEGER();
        forEach(orders, [&] {
            // A note that has a number and no date yet is still on its way to the tax authority. With a
            // cancelled one nothing has left the house.
            if (orders.number("NUMNFPED") == 0 || orders.isEmpty("DATCONTPED") ||
                ABREFLAG(flg06NFDEMOPED) != "S" || isCancelledSituation(orders.text("SITUAPED")))
                return;
            const QDate deadline = orders.date("DATCONTPED").addDays(daysToReturn);
            const int daysLeft = int(znGERAL.DATADIA.daysTo(deadline));
            if (daysLeft > mostDays) return;
            oPRINT.LINHA(1)
                .COLUNA(0, orders.number("NUMEROPED"), "9999999")
                .COLUNA(1, orders.text("CODCLIPED"), 10)
                .COLUNA(2, orders.number("NUMNFPED"), "999999")
                .COLUNA(2, orders.text("CODFISPED1"), 5)
                .COLUNA(4, orders.text("CODVENPED"), 11)
                .COLUNA(2, orders.number("VALCONTPED"), "@E 9,999,999,999.99")
                .COLUNA(2, orders.date("DATCONTPED"))
                .COLUNA(2, deadline)
                .COLUNA(4, daysLeft, "@E 9999");
            if (daysLeft <= 0) oPRINT.COLUNA(6, daysLeft == 0 ? "Devolução vence hoje" : "Prazo já vencido");
            ++oPRINT.KREGLISTADOS;
        });
        oPRINT.CHARcomCABEC(2, 10,
                            "Notas pendentes de devolução: " + TRANSF(oPRINT.KREGLISTADOS, "@E 9999,999"));
    }
};

}  // namespace

void REL_DEVOLUCAOMATERIAL() {
    TFRMRELDEVOLUCAOMATERIAL().run();
}
