#include "einvoice/nfse/rps_dispatch.h"

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/nfse/provider_operations.h"
#include "einvoice/nfse/requests.h"
#include "einvoice/nfse/rps_numbers.h"
#include "framework/codes/dates.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/waiting_orders.h"
#include "orders/texts/service_note_texts.h"
#include "parties/customers.h"
#include "platform/certificates/key_operations.h"

namespace {

QString PREPARA_DESCRICAOdosSERVICOS(TmanFATURPED order, const TznNFEMeNFES& services) {
    const TcodprvNFeS provider = services.KCODIGOdoPROVEDORdaNFeS;
    using namespace TnfIMPRESSAO;
    LE_HISTORICOS_GERAIS(order);
    return descriptionOfRps(order, R04_PREPARA_SERVICOSdaDESCRICAO_PEDIDO(order), rotoriNAO_DEFINIDO,
                            {.delimiter = services.KDELIMITADORdaDESCRICAOdoSERVICO,
                             .longest = provider == codprvDSFdeCAMPINAS ? kLongestDescriptionOfDsf : 2000,
                             .hasBlankLines = provider != codprvFIORILLIdeMORUNGABA});
}

// --- Each provider's batch, signed into XML_ASSINADO ---

bool signForGinfes(TznNFEMeNFES& services, const Rps& rps) {
    return services.ASSINAR_ZUNO(MONTA_LOTE_GINFES(rps), "ns3:EnviarLoteRpsEnvio");
}

bool signForRio(TznNFEMeNFES& services, const Rps& rps) {
    return services.ASSINAR_ZUNO(MONTA_LOTE_RIOdeJANEIRO(rps), "EnviarLoteRpsEnvio");
}

bool signForFiorilli(TznNFEMeNFES& services, const Rps& rps) {
    return services.ASSINAR_FIORILLI(MONTA_LOTE_FIORILLI(rps), "Rps", "InfDeclaracaoPrestacaoServico") &&
           services.ASSINAR_FIORILLI(services.XML_ASSINADO, "EnviarLoteRpsSincronoEnvio", "LoteRps");
}

bool signForDsf(TznNFEMeNFES& services, const Rps& rps) {
    const QString sender = LEITURA_PARAMETRO("NFSE", "REMETENTEDSF");
    return services.ASSINAR_ZUNO(MONTA_LOTE_DSF(rps, sender.isEmpty() ? rps.issuer.CGCINS : sender),
                                 "ns1:ReqEnvioLoteRPS");
}

bool signForSaoPaulo(TznNFEMeNFES& services, const Rps& rps) {
    const std::optional<Certificate> certificate = services.oznCERTIFICADO.CERTIFICADOparaUSO();
    const QByteArray signature =
        certificate ? signWithSha1(MONTA_ASSINATURA_SAO_PAULO(rps).toLatin1(), *certificate) : QByteArray();
    return !signature.isEmpty() &&
           services.ASSINAR_ZUNO(MONTA_RPS_SAO_PAULO(rps, signature), "PedidoEnvioRPS");
}

// --- Their answers ---

struct Reception {
    bool isTaken;
    QString receipt;
    std::pair<QDate, QString> moment;
    std::optional<IssuedNfse> nfse;  // from those who issue it at once
};

// A note may come with warnings, which have codes as errors do.
Reception nationalReception(const ProviderAnswer& answer) {
    const QString protocol = answer.value("Protocolo");
    const std::optional<IssuedNfse> nfse = answer.nfse("Numero", "DataEmissao");
    return {nfse || (!protocol.isEmpty() && answer.value("Codigo").isEmpty()), protocol,
            answer.moment("DataRecebimento"), nfse};
}

Reception dsfReception(const ProviderAnswer& answer) {
    const QString batch = answer.value("NumeroLote");
    return {answer.value("Sucesso") != "false" && !batch.isEmpty(), batch, answer.moment("DataEnvioLote"),
            answer.nfse("NumeroNFe", "DataEmissaoRPS")};
}

// The answer to a single RPS names no batch.
Reception saoPauloReception(const ProviderAnswer& answer) {
    Reception reception = dsfReception(answer);
    reception.isTaken = answer.value("Sucesso") == "true";
    return reception;
}

struct Provider {
    bool (*sign)(TznNFEMeNFES&, const Rps&);
    const ProviderOperation& send;
    Reception (*read)(const ProviderAnswer&);
};

Provider providerOf(TcodprvNFeS code) {
    switch (code) {
        case codprvDSFdeCAMPINAS:
            return {signForDsf, NFeS_4_8_TRANSMISSAO_LOTE_SERVICO_DSF, dsfReception};
        case codprvFIORILLIdeMORUNGABA:
            return {signForFiorilli, NFeS_4_5_1_TRANSMISSAO_LOTE_SERVICO_FIORILLI, nationalReception};
        case codprvRIOdeJANEIRO:
            return {signForRio, NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_RIOdeJANEIRO, nationalReception};
        case codprvSAO_PAULO:
            return {signForSaoPaulo, NFeS_4_3_2_TRANSMISSAO_RPS_SAO_PAULO, saoPauloReception};
        default:
            return {signForGinfes, NFeS_3_5_1_TRANSMISSAO_LOTE_SERVICO_GINFES, nationalReception};
    }
}

// --- The order ---

enum class RpsDay { AsSentBefore, Todays };

// What identifies the RPS is on the disk before anything is made of it. One that was issued here keeps its
// date, and so does one that the city may have.
bool numberRps(TmanFATURPED& order, RpsDay day) {
    TmanFATURPED numbered = order;
    const bool isNumbered = allOrNothing([&] {
        const int batch = drawNumber(ServiceCounter::Batch);
        if (batch == 0 || !takeNoteNumber(numbered, ServiceCounter::Rps)) return false;
        numbered.campNUMLOTEPED = batch;
        if (numbered.campSITUAPED != "S" && (day == RpsDay::Todays || !isUnanswered(numbered))) {
            dateNote(numbered, znGERAL.DATADIA);
            // The city may have the amounts of an unanswered one.
            if (!isUnanswered(numbered)) {
                takeIssOfSimples(numbered);
                if (!renewWithholding(numbered)) return false;
            }
            numbered.campREGITRIPED = currentRegime();
        }
        return writeOrderColumns(numbered,
                                 {"DATCONTPED", "REGITRIPED", "NUMLOTEPED", "ALIQISSPED", "VALISSCPED"}) &&
               writeAmountsOfIssue(numbered) && lockAndReload(order, numbered);
    });
    if (isNumbered) order = numbered;
    return isNumbered;
}

bool writeSending(const TmanFATURPED& order) {
    return writeOrderColumns(order, {"GRANFEPED"}) &&
           writeColumn(tableOfOrders(order.KQUALARQLENDO), "DATGRANFE", znGERAL.DATADIA) &&
           ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM(order);
}

// The city may get the RPS although no answer comes, and this station may not live to see one.
bool noteDeparture(TmanFATURPED& order) {
    TmanFATURPED sent = order;
    sent.campGRANFEPED = "S";
    sent.campRECNFEPED = RECIBO_SEM_RESPOSTA(order.campNUMEROPED);
    sent.campDATNFEPED = znGERAL.DATADIA;
    sent.campHORNFEPED = TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);
    if (!allOrNothing([&] { return lockUnchanged(order) && writeSending(sent); })) return false;
    order = sent;
    return true;
}

// The order stands where it stood before it was sent. An earlier attempt may still have reached the city.
void takeBackDeparture(TmanFATURPED& order, const StoredOrder& before, bool isAnswered) {
    if (!isAnswered) order.campGRANFEPED = before.campGRANFEPED;
    order.campRECNFEPED = before.campRECNFEPED;
    order.campDATNFEPED = before.campDATNFEPED;
    order.campHORNFEPED = before.campHORNFEPED;
    const bool mayBeOfFormerDay = isUnanswered(before);
    if (mayBeOfFormerDay) {
        order.campDATCONTPED = before.campDATCONTPED;
        order.campREGITRIPED = before.campREGITRIPED;
        order.campVECTOPED = before.campVECTOPED;
        order.KTBFATURA = before.KTBFATURA;
    }
    (void)allOrNothing([&] {
        return writeSending(order) &&
               (!mayBeOfFormerDay ||
                (writeOrderColumns(order, {"DATCONTPED", "REGITRIPED"}) && writeAmountsOfIssue(order)));
    });
}

bool GRAVA_REMESSAnoPEDIDO(TmanFATURPED& order, const Reception& reception) {
    order.campRECNFEPED =
        reception.receipt.isEmpty() ? QString::number(order.campNUMLOTEPED) : reception.receipt;
    std::tie(order.campDATNFEPED, order.campHORNFEPED) = reception.moment;
    return allOrNothing([&] { return writeSending(order); });
}

// Another station's clerk may have altered the order, who was asked whether he wants that.
QStringList adviceOnAltered(const StoredOrder& sent) {
    TmanFATURPED stored;
    if (!loadOrder(stored, sent.campNUMEROPED) ||
        (stored.campCODCLIPED == sent.campCODCLIPED && stored.campVALSERPED == sent.campVALSERPED))
        return {};
    return adviceOnFormerNote(sent.campVALSERPED);
}

// The note is stored first. Until it is there the order counts as unanswered, also when this station dies:
// the next sending tells that the city has the note.
QStringList record(TmanFATURPED& order, const Reception& reception, const QString& answerFile) {
    if (CONTACLI.seek({order.campCODCLIPED})) noteCorrectionAsTold();
    const StoredOrder sent = order;
    const bool hasItsNote = !reception.nfse || storeNfse(order, *reception.nfse) != NfseStorage::Failed;
    if (hasItsNote && GRAVA_REMESSAnoPEDIDO(order, reception))
        return adviceOnAltered(sent) + (reception.nfse ? adviceOnValidNote(order) : QStringList());
    return {"A PREFEITURA ACEITOU O RPS, MAS O PEDIDO DE VENDA NÃO FOI ATUALIZADO.",
            "Resposta da Prefeitura: " + answerFile};
}

// An earlier attempt without an answer, or the file of a remittance, may have made the note.
bool mayBeKnownByItself(const StoredOrder& before) {
    return !before.campRECNFEPED.isEmpty() || (seekOrder(DMFATURA.TBFATURPED, before.campNUMEROPED) &&
                                               DMFATURA.TBFATURPED.integer("ARQRPSPED") != 0);
}

struct Attempt : RpsSending {
    bool isRefused = false;  // for what it says, and not because the city knows it
};

Attempt attemptToSend(TznTRATANFeM& invoices, TmanFATURPED& order, Rps rps, const CityLogin& login,
                      RpsDay day) {
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    const Provider provider = providerOf(services.KCODIGOdoPROVEDORdaNFeS);
    const QString inUse = "PEDIDO EM USO OU ALTERADO POR OUTRA ESTAÇÃO. NÃO FOI ENVIADO.";
    const StoredOrder before = order;
    if (!numberRps(order, day)) return {{{inUse}}};
    rps.KDESCRICAOdosSERVICOS = PREPARA_DESCRICAOdosSERVICOS(order, services);  // names the due dates
    rps.order = order;
    if (!provider.sign(services, rps)) return {{{"NÃO CONSEGUIU ASSINAR A NFeS PREPARADA PELO PEDIDO."}}};
    if (!noteDeparture(order)) return {{{inUse}}};

    const ProviderAnswer answer = provider.send(services, order.campNUMEROPED, login);
    const Reception reception = provider.read(answer);
    if (reception.isTaken) return {{record(order, reception, services.KNOMEdoULTIMOarquivoGRAVADO)}};
    QStringList faults{"NÃO CONSEGUIU TRANSMITIR A NFeS PREPARADA PELO PEDIDO."};
    if (!answer.isEmpty()) {
        const ProviderError first = answer.errors().first();
        invoices.EMAILdoXML_COM_ERRO("Remessa de NFeS - Erro", first.code, first.message);
        faults = answer.LISTA_ERROS_doRETORNO("ERRO: ");
    }
    if (!answer.leavesOpen())
        takeBackDeparture(order, before, !answer.isEmpty() && !isGinfes(services.KCODIGOdoPROVEDORdaNFeS));
    if (answer.knowsRps() && !mayBeKnownByItself(before)) return {{faults + giveUpRpsNumber(order)}};
    if (isUnanswered(order)) faults += adviceOnUnanswered();
    const bool isSilent = answer.isEmpty() || answer.leavesOpen();
    return {{faults, isSilent}, !isSilent && !answer.knowsRps()};
}

}  // namespace

// A city may take no RPS that is so old. One that never arrived is new to it, and if it has arrived all the
// same, its number keeps it from becoming a second note. It has the amounts of its first day's regime.
RpsSending sendRps(TznTRATANFeM& invoices, TmanFATURPED& order, const CityLogin& login) {
    const bool mayLeaveToday = isUnanswered(order) && order.campSITUAPED != "S" &&
                               order.campDATCONTPED < znGERAL.DATADIA && !isOfFormerRegime(order);
    const Rps rps = PREPARA_DADOS_COMUNSdaRPS(order);
    const Attempt first = attemptToSend(invoices, order, rps, login, RpsDay::AsSentBefore);
    if (!first.isRefused) return first;
    if (mayLeaveToday && loadOrder(order, order.campNUMEROPED))
        return attemptToSend(invoices, order, rps, login, RpsDay::Todays);
    return {order.campSITUAPED == "S" ? first.faults + adviceOnRefused(order) : first.faults};
}
