#include "orders/saving/waiting_orders.h"

#include "framework/state/state.h"
#include "orders/saving/order_fields.h"
#include "parties/customers.h"
#include "products/fiscal/cfop_destination.h"

// The state that the order was taxed for; empty while the customer is still there. Where it isn't known, its CFOP
// still tells the company's own state from all others.
static QString formerState(const StoredOrder& order, const QString& state) {
    const QString own = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
    if (!order.campESTCLIPED.isEmpty()) return order.campESTCLIPED == state ? QString() : order.campESTCLIPED;
    const QString destination = destinationOfCfop(order.campCODFISPED1);
    if (destination == "1" && state != own) return own;
    return destination == "2" && state == own ? "outro estado" : QString();
}

void followCustomersState(TmanFATURPED& order, const StoredOrder& former) {
    if (!CONTACLI.seek({order.campCODCLIPED})) return;
    const QString state = CONTACLI.table.text("ESTADOCLI");
    if (!formerState(former, state).isEmpty())
        for (auto& line : order.KTBPEDPRODUTOS) takeIcmsRates(order, line.PEM_CLASFISPEM, line);
    order.campESTCLIPED = state;
}

QString faultOfWaitingOrder(const StoredOrder& order) {
    const QString cure = "\r\nAltere o pedido, confira o CFOP e os impostos e faça uma nova remessa.";
    if ((order.campREGITRIPED == "1") != znGERAL.isInSimples())
        return "A EMPRESA MUDOU DE REGIME TRIBUTÁRIO DEPOIS QUE O PEDIDO FOI GRAVADO." + cure;
    if (!CONTACLI.seek({order.campCODCLIPED})) return KMENS_GERAL;
    const QString state = CONTACLI.table.text("ESTADOCLI"), former = formerState(order, state);
    if (former.isEmpty()) return {};
    return QString("O CLIENTE MUDOU DE ESTADO DEPOIS QUE O PEDIDO FOI GRAVADO: DE %1 PARA %2.")
               .arg(former, state) +
           cure;
}
