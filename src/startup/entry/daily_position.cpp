#include "startup/entry/daily_position.h"

#include "billing_tables/billing_parameters.h"
#include "framework/state/pending_work.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/ui/progress.h"

void VERIFICACAO_INICIALnoLOGIN() {
    REGISTRA("=1=>VERIFICACAO_INICIALnoLOGIN");
    Table& orders = DMFATURA.TBFATURPED;
    const OpenTables installation(DMARQUIVOS.TBARQINS);
    const OpenTables opened(orders);
    if (!installation || !opened) return;

    const int daysAhead = ABREFLAG(flg57a58NUMDIASPEN).toInt();
    const QDate limit = znGERAL.DATADIA.addDays(daysAhead);
    int pending = 0, toWrite = 0, toReturn = 0;
    TznBARRA bar;
    bar.INICIALIZA(int(orders.recordCount()), "Aguarde. Pesquisando Pedidos / Notas Fiscais...");
    const auto order = orders.newCursor();
    for (bool found = order->first(); found; found = order->next()) {
        bar.SO_CONTA();
        const QString situation = order->text("SITUAPED");
        if (situation == "N") {
            pending += daysAhead && order->text("EMITENFPED") == "N" && order->date("VECTOPED") < limit;
        } else if (situation == "S" && znGERAL.KISTEMNFdeSERVICO) {
            const QString written = order->text("GRANFEPED");
            toWrite += written == "N" && order->text("CONTEUDPED") == "S";
            toReturn += written == "S" && order->date("DATEMINFE").isNull();
        }
    }
    TznADM::KTBMENSPRINCIPAL(2) = QString("Pedidos pendentes de emissão: %1").arg(pending);
    TznADM::KTBMENSPRINCIPAL(3) = QString("RPSs pendentes de Gravação..: %1").arg(toWrite);
    TznADM::KTBMENSPRINCIPAL(4) = QString("RPSs pendentes de Retorno...: %1").arg(toReturn);
}
