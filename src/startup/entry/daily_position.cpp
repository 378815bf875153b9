#include "startup/entry/daily_position.h"

#include "billing_tables/billing_parameters.h"
#include "framework/state/pending_work.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "orders/record/order_stages.h"

namespace {

enum RpsNeed { ToWrite, ToReturn };

std::optional<RpsNeed> needOfRps(const OrderStage& stage) {
    if (stage.SITUAPED != "S") return {};
    if (stage.GRANFEPED == "N" && stage.CONTEUDPED == "S") return ToWrite;
    if (stage.GRANFEPED == "S" && !stage.hasAuthorisationDate) return ToReturn;
    return {};
}

// Of those that wait to be released.
int ordersFallingDue(int daysAhead) {
    if (daysAhead == 0) return 0;
    const auto isPending = [](const OrderStage& stage) {
        return stage.SITUAPED == "N" && stage.EMITENFPED == "N";
    };
    const auto order = DMFATURA.TBFATURPED.newCursor();
    return int(std::ranges::count_if(ordersAt(isPending), [&](quint32 record) {
        return order->goTo(record) && order->date("VECTOPED") < znGERAL.DATADIA.addDays(daysAhead);
    }));
}

}  // namespace

void VERIFICACAO_INICIALnoLOGIN() {
    REGISTRA("=1=>VERIFICACAO_INICIALnoLOGIN");
    const OpenTables installation(DMARQUIVOS.TBARQINS);
    const OpenTables opened(DMFATURA.TBFATURPED);
    if (!installation || !opened) return;

    const int pending = ordersFallingDue(ABREFLAG(flg57a58NUMDIASPEN).toInt());
    const QMap<int, quint32> rps = znGERAL.KISTEMNFdeSERVICO ? countOrders(needOfRps) : QMap<int, quint32>();
    TznADM::KTBMENSPRINCIPAL(2) = QString("Pedidos pendentes de emissão: %1").arg(pending);
    TznADM::KTBMENSPRINCIPAL(3) = QString("RPSs pendentes de Gravação..: %1").arg(rps[ToWrite]);
    TznADM::KTBMENSPRINCIPAL(4) = QString("RPSs pendentes de Retorno...: %1").arg(rps[ToReturn]);
}
