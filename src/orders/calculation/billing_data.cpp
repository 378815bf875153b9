#include "orders/calculation/billing_data.h"

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/calculation/instalment_values.h"
#include "orders/calculation/instalments_form.h"
#include "orders/integration/monthly_billing.h"
#include "orders/record/all_or_nothing.h"

using TznOBRVCL::DTOC;

static bool acceptsFirstDueDate(const TmanFATURPED& order) {
    const QDate due = order.KTBFATURA.first().PAR_VECTOPAR;
    if (due >= order.campDATAPED) return true;
    const QString doubt =
        "VENCIMENTO DA 1a. PARCELA MENOR QUE A DATA DO PEDIDO DE VENDA.\r\nCliente: " + order.campCODCLIPED +
        "\r\nData do Pedido: " + DTOC(order.campDATAPED) + " - Data Base: " + DTOC(order.campDBASFATPED) +
        "\r\nCondição Pagto: " + order.campCODTCPPED + "\r\nVecto da 1a. parcela: " + DTOC(due);
    return SIM_NAO(doubt, "Confirma a Data informada ?") || refuse(doubt);
}

bool PED_CALCULA_FATURAMENTO(TftFUNCOES function, TmanFATURPED& order) {
    REGISTRA("PED_CALCULA_FATURAMENTO");
    const PaymentCondition terms =
        readPaymentCondition(order.campCODTCPPED).value_or(PaymentCondition{.TIPOTCP = {}});
    planInstalments(order, terms);
    const bool mayChange = terms.ISABREFATUTCP && order.campTOTPARCPED > 1 && function != ftEMISSAO &&
                           !order.isBeingRead() && amountToSpread(order) != 0;
    if ((mayChange && !editInstalments(order)) || !acceptsFirstDueDate(order)) return false;
    spreadOverInstalments(order);
    withholdByMonthlyBilling(order);
    return true;
}
