#include "order_forms/finding/order_actions.h"

#include "einvoice/events/note_registration.h"
#include "einvoice/nfse/nfse_cancellation.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/rights.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/ui/messages.h"
#include "order_forms/events/note_events.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/quote_link.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "parties/customers.h"

using TznOBRVCL::DTOC;

namespace {

constexpr int kRightToVoid = 76;

QString objectionToRelease(const StoredOrder& order) {
    if (order.campSITUAPED != "N") return "PEDIDO JÁ FOI EMITIDO. NÃO PODE SER LIBERADO NOVAMENTE.";
    if (order.campEMITENFPED == "S") return "PEDIDO JÁ ESTA LIBERADO PARA EMISSÃO. PODE SER EMITIDO.";
    if (order.campEMITENFPED == "M")
        return "PEDIDO PARA EMISSÃO DE CONTRATO. PRECISA PASSAR PELA ALTERAÇÃO DE PEDIDOS.";
    return objectionOfProduction(order, "SERÁ LIBERADA AUTOMATICAMENTE QUANDO FOR PASSADA PARA FATURAMENTO.");
}

bool confirmsRelease(const StoredOrder& order) {
    return SIM_NAO(
        QString("   Número Pedido: %1\r\nVencimento: %2\r\nValor Pedido(R$): %3\r\n  Código Cliente: %4")
            .arg(QString::number(order.campNUMEROPED), DTOC(order.campVECTOPED),
                 moneyText(order.campVALCONTPED), order.campCODCLIPED),
        "N_Confirma Liberação do Pedido selecionado ?");
}

QString objectionToVoiding(const StoredOrder& order) {
    if (order.isCancelled())
        return "NOTA FISCAL JÁ ESTÁ CANCELADA/DENEGADA/INUTILIZADA NO CADASTRO DE PEDIDOS DE VENDAS. NÃO PODE MAIS SER INUTILIZADA.";
    if (order.campSITUAPED != "N")
        return "NOTA FISCAL JÁ FOI EMITIDA. NÃO PODE MAIS SER INUTILIZADA. DEVERÁ SER CANCELADA.";
    if (order.campEMITENFPED == "M")
        return "NOTA FISCAL EMITIDA COM CONTRATO. NÃO PODE SER INUTILIZADA.\r\nDEVERÁ SER EXCLUÍDA.";
    if (order.campNUMNFPED == 0)
        return "O PEDIDO DE VENDA SELECIONADO NÃO TEM UM NÚMERO DE NOTA FISCAL ASSOCIADO. NÃO PODE SER INUTILIZADO.";
    const bool wasSent = !order.campRECNFEPED.isEmpty();
    if (wasSent && order.campPROTNFEPED.isEmpty())
        return "PEDIDO DE VENDA JÁ ENVIADO A SEFAZ PARA APROVAÇÃO. PRECISA ANTES PEGAR O RETORNO DO PROCESSAMENTO.";
    if (wasSent && !TznADM::NFe_ISPROTOCOLOEMPTY(order.campPROTNFEPED))
        return "PEDIDO DE VENDA JÁ TEM PROTOCOLO DE APROVAÇÃO DA SEFAZ. PRECISA SER CANCELADO E NÃO INUTILIZADO.";
    if (environmentOfNumber(order) != znGERAL.KNFEmAMBIENTE)
        return "O NÚMERO DA NOTA FISCAL É DE OUTRO AMBIENTE DA SEFAZ. NÃO PODE SER INUTILIZADO NESTE.";
    if (!CONTACLI.DBSEEK(order.campCODCLIPED, msgSEM_MENSAGEM)) return KMENS_GERAL;
    return objectionToVoidingNumbers();
}

bool confirmsVoiding(const StoredOrder& order) {
    return SIM_NAO(
        "ATENÇÃO: ESSE PROCEDIMENTO É IRREVERSIVEL.\r\n"
        "VERIFIQUE SE O DOCUMENTO SELECIONADO ESTÁ CORRETO E SE DEVE MESMO SER INUTILIZADO.",
        QString("N_Confirma Inutilização do Número da Nota fiscal: %1 de %2 ?")
            .arg(order.campNUMNFPED)
            .arg(DTOC(order.campDATCONTPED)));
}

}  // namespace

bool FATURPED_LIBERACAO() {
    REGISTRA("FATURPED_LIBERACAO");
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmALTERACAO);
    if (!APRESENTA_KMENS(objectionToRelease(order)) || !confirmsRelease(order)) return false;
    order.campEMITENFPED = "S";
    return allOrNothing([&] { return lockUnchanged(order) && writeOrderColumns(order, {"EMITENFPED"}); });
}

bool FATURPED_CANCELAMENTO(TcadARQUIVO table) {
    TmanFATURPED order;
    if (!VALIDACAOdoCANCELAMENTO(order, table)) return false;
    return wasSentToCity(order) ? FATURPED_CANCELANFeS(order) : FATURPED_CANCELANFeM(order);
}

bool FATURPED_INUTILIZACAO() {
    REGISTRA("INT_VALIDACAOdaINUTILIZACAO");
    if (!USUACESSO(kRightToVoid)) return false;
    TmanFATURPED order;
    FATURPED_PREPVAR(order, fmCANCELAMENTO);
    return APRESENTA_KMENS(objectionToVoiding(order),
                           QString("Número Pedido: %1").arg(order.campNUMEROPED)) &&
           confirmsVoiding(order) && FATURPED_INUTILIZANFeM();
}
