#include "einvoice/nfse/nfse_cancellation.h"

#include "einvoice/engine/web_services.h"
#include "einvoice/nfse/provider_operations.h"
#include "einvoice/nfse/requests.h"
#include "framework/state/state.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "orders/record/order_store.h"
#include "platform/tables/table.h"

namespace {

bool tellsOfSuccess(const ProviderAnswer& answer) {
    return answer.value("Sucesso") == "true";
}

bool hasConfirmation(const ProviderAnswer& answer) {
    return tellsOfSuccess(answer) || !answer.value("Confirmacao").isEmpty();
}

struct Provider {
    QString (*request)(const NfseCancellation&);
    const char* signatureIn;
    const ProviderOperation& send;
    bool (*confirms)(const ProviderAnswer&);
};

std::optional<Provider> providerOf(TcodprvNFeS code) {
    if (isGinfes(code))
        return {{ginfesCancellation, "ns1:CancelarNfseEnvio", NFeS_3_5_6_CANCELAMENTOdeNFeS_GINFES,
                 tellsOfSuccess}};
    if (code == codprvDSFdeCAMPINAS)
        return {
            {dsfCancellation, "ns1:ReqCancelamentoNFSe", NFeS_4_6_CANCELAMENTOdeNFeS_DSF, tellsOfSuccess}};
    if (code == codprvFIORILLIdeMORUNGABA)
        return {{fiorilliCancellation, "Pedido", NFeS_4_5_4_CANCELAMENTOdeNFeS_FIORILLI, hasConfirmation}};
    if (code == codprvRIOdeJANEIRO)
        return {{rioCancellation, "Pedido", NFeS_3_5_6_CANCELAMENTOdeNFeS_RIOdeJANEIRO, hasConfirmation}};
    return std::nullopt;
}

bool refused(const QString& why) {
    return APRESENTA_KMENS(why, kCancellationCaption);
}

}  // namespace

bool wasSentToCity(const StoredOrder& order) {
    return znGERAL.KNFEsAMBIENTE != "N" && order.campCONTEUDPED == "S" && !order.campRECNFEPED.isEmpty();
}

bool mayHaveNoteAtCity(const StoredOrder& order) {
    if (order.campNUMNFEPED != 0 || wasSentToCity(order)) return true;
    const Table* const orders = tableWithOrder(order.campNUMEROPED);
    return orders && orders->integer("ARQRPSPED") != 0;
}

bool cancelAtCity(TznNFEMeNFES& services, const StoredOrder& order, const QString& reason) {
    const TcodprvNFeS code = services.KCODIGOdoPROVEDORdaNFeS;
    const std::optional<Provider> provider = providerOf(code);
    if (!provider) return false;
    if (order.campNUMNFEPED == 0)
        return refused(
            "O PEDIDO AINDA NÃO TEM O NÚMERO DA NOTA FISCAL DA PREFEITURA.\r\n"
            "DEVERÁ PRIMEIRO EFETUAR A CONSULTA DA SITUAÇÃO/RETORNO DO PROCESSAMENTO,\r\n"
            "OU INFORMAR O NÚMERO DELA COM O BOTÃO \"NFS-e\" DA MANUTENÇÃO DE PEDIDOS DE VENDAS.");
    const bool needsLogin = code == codprvFIORILLIdeMORUNGABA;
    const CityLogin login = needsLogin ? readCityLogin(services.oznCERTIFICADO) : CityLogin();
    if (needsLogin && login.password.isEmpty())
        return refused(
            "A SENHA DO SITE DA PREFEITURA NÃO ESTÁ DISPONÍVEL.\r\n"
            "Informe-a na opção \"Remessa de RPSs para aprovação - XML\"; basta uma estimativa.");
    const CURSORESPERA wait;
    if (!services.ASSINAR_ZUNO(provider->request({currentIssuer(), order, reason}), provider->signatureIn))
        return refused(
            "NÃO CONSEGUIU ASSINAR A MENSAGEM DE CANCELAMENTO DA NOTA FISCAL ELETRÔNICA DE SERVIÇO.");

    const ProviderAnswer answer = provider->send(services, order.campNUMEROPED, login);
    if (answer.isEmpty()) return false;
    if (answer.knowsCancellation()) {
        TznOBRVCL::MENSAGEM(
            "A NOTA FISCAL JÁ ESTAVA CANCELADA NA PREFEITURA. No. da NFeS: " + numberAtCity(order) +
                "\r\nSe ela foi substituída por outra, cancele também a outra no site da Prefeitura.",
            somFINALIZA, kCancellationCaption);
        return true;
    }
    const bool hasObjection =
        !answer.value("Codigo").isEmpty() || !answer.value("Mensagem|Descricao").isEmpty();
    if (provider->confirms(answer) && !hasObjection) return true;
    return refused("A PREFEITURA NÃO CONFIRMOU O CANCELAMENTO.\r\n" +
                   answer.LISTA_ERROS_doRETORNO({}).join("\r\n"));
}
