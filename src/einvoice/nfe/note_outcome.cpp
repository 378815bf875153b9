#include "einvoice/nfe/note_outcome.h"

#include <QRegularExpression>

#include "einvoice/engine/electronic_invoices.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/note_numbers.h"
#include "orders/record/order.h"

using namespace TznxmlTRATA;

// The number has a note already: the same one (authorised, denied, cancelled), or one with another key.
static const QString duplicates = "204, 205, 218, 539";
static const QString numberOfOtherKey = "539", numberVoided = "206";
// Still at work, asked too often; out of service, failed: they say nothing about the note.
static const QString passing = "103, 105, 656";
static const QString outOfService = "108, 109, 999";

static const QString kNewNumber =
    "A nota terá outro número na próxima remessa.\r\nSe isso se repetir, corrija a numeração na instalação da empresa.";

QString STATUSeMOTIVO(const QString& answer) {
    const QString reason = EXTRACAOdeTAGdoXML(answer, "xMotivo");
    return statusOf(answer) + " - " + (reason.isEmpty() ? answer.simplified().left(300) : reason);
}

bool ehREJEICAO(const QString& status) {
    return status.toInt() >= 200 && !STATUSestaNaLISTA(status, duplicates + ',' + numberVoided + ",999," +
                                                                   KCODIGOSdosSTATUSdeDENEGACAO);
}

QString MENSAGEMdeREJEICAO(const QString& protocol) {
    return "ERRO NO PROCESSAMENTO DA NOTA FISCAL. STATUS: " + STATUSeMOTIVO(protocol) +
           "\r\nCorrija o pedido e faça uma nova remessa, informando o número dele.";
}

static QStringList withDigest(const QStringList& notes, const QStringList& digests) {
    QStringList found;
    for (const QString& note : notes)
        if (digests.contains(EXTRACAOdeTAGdoXML(note, "DigestValue"))) found << note;
    return found;
}

// All that was sent for the order under that key, the last attempt first. A file may also be that of another
// order which had the number before a restore.
static QStringList attemptsOf(const StoredOrder& order, const QString& key) {
    QStringList notes;
    for (const QString& file : ARQUIVOS_GRAVADOS(TchaveNfeTRATA::MESdaCHAVE(key), "lote-env",
                                                 TznOBRVCL::INTtoSTR_ZEROS(order.campNUMEROPED, 7)))
        notes += EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "NFe", extxmlCOMaTAG);
    notes = notes.filter("Id=\"NFe" + key + '"');
    const QStringList own = attemptsUnder(key, order.campNUMEROPED);
    return own.isEmpty() ? notes : withDigest(notes, own);
}

static NoteOutcome numberTaken(const QString& how) {
    return {NoteOutcome::NumberTaken, "O NÚMERO DESTA NOTA JÁ FOI " + how + "\r\n" + kNewNumber};
}

static NoteOutcome takenBy(const QString& key) {
    NoteOutcome outcome = numberTaken("UTILIZADO NA SEFAZ POR OUTRA NOTA FISCAL." +
                                      (key.isEmpty() ? key : "\r\nChave de acesso: " + key));
    outcome.takenBy = key;
    return outcome;
}

static QString denialMessage(const QString& protocol) {
    return QString("NOTA FISCAL DENEGADA - IRREGULARIDADE NO ") +
           (STATUSestaNaLISTA(statusOf(protocol), "302, 303") ? "DESTINATÁRIO." : "EMITENTE.") +
           " STATUS: " + STATUSeMOTIVO(protocol);
}

// The key holds nothing of the order, but the digest tells whether the note is this order's, and which of its
// attempts.
NoteOutcome outcomeOfProtocol(const StoredOrder& order, const QString& key, const QString& protocol) {
    const QString digest = EXTRACAOdeTAGdoXML(protocol, "digVal");
    const QStringList own = attemptsUnder(key, order.campNUMEROPED);
    if (!digest.isEmpty() && !own.isEmpty() && !own.contains(digest)) return takenBy(key);
    const QStringList attempts = attemptsOf(order, key);
    if (attempts.isEmpty() && key == order.campIDENFEPED)
        return {
            NoteOutcome::Unknown,
            "A NOTA FISCAL CONSTA NA SEFAZ. STATUS: " + STATUSeMOTIVO(protocol) +
                "\r\nO ARQUIVO XML DE RECIBO NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS. Recupere do backup a pasta " +
                DIRETORIOdosGRAVADOS(TchaveNfeTRATA::MESdaCHAVE(key))};
    const QString note = (digest.isEmpty() ? attempts : withDigest(attempts, {digest})).value(0);
    if (note.isEmpty()) return takenBy(key);
    if (STATUSestaNaLISTA(statusOf(protocol), KCODIGOSdosSTATUSdeDENEGACAO))
        return {NoteOutcome::Denied, denialMessage(protocol), protocol, note};
    return {NoteOutcome::Authorised, {}, protocol, note};
}

static bool isRegistered(const QString& status) {
    return STATUSestaNaLISTA(status, KCODIGOSdosSTATUSdeAUTORIZACAO + ',' + KCODIGOSdosSTATUSdeDENEGACAO);
}

// A test says nothing about the real note, and a real one that may have been authorised waits for the test's end.
static std::optional<NoteOutcome> sentElsewhere(const StoredOrder& order) {
    const QString environment = environmentOfNumber(order);
    if (environment == znGERAL.KNFEmAMBIENTE) return std::nullopt;
    const QString sent = "A NOTA FISCAL FOI ENVIADA NO AMBIENTE DE " +
                         QString(environment == "P" ? "PRODUÇÃO" : "HOMOLOGAÇÃO") + ".\r\n";
    if (environment == "P" && order.campPROTNFEPED != KLOTE_PENDENTE)
        return NoteOutcome{NoteOutcome::Unknown, sent + "Volte a ele para consultar o resultado."};
    return NoteOutcome{
        NoteOutcome::Refused,
        sent + "Faça uma nova remessa, informando o número do pedido. A nota terá outro número."};
}

NoteOutcome CONSULTA_CHAVEdoPEDIDO(TznTRATANFeM& invoices, const StoredOrder& order, const QString& key) {
    REGISTRA("CONSULTA_CHAVEdoPEDIDO");
    if (const auto elsewhere = sentElsewhere(order)) return *elsewhere;
    const QString answer = invoices.oznNFEMeNFES.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(
        order.campNUMNFPED, key, znGERAL.vtSIGLAdaUFdaEMPRESA);
    const QString status = statusOf(answer), protocol = EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG);
    if (status.isEmpty())
        return {NoteOutcome::Unanswered, "ERRO NA TENTATIVA DE CONSULTA DA NOTA FISCAL NA SEFAZ."};
    if (status == "217")
        return {NoteOutcome::NotReceived,
                "A NOTA FISCAL NÃO CONSTA NA SEFAZ. SERÁ ENVIADA NA PRÓXIMA REMESSA, COM O MESMO NÚMERO."};
    // Cancelled before a restore brought the order back: it is issued here first, for its books have it.
    const bool isCancelled = STATUSestaNaLISTA(status, KCODIGOSdosSTATUSdeCANCELAMENTO);
    if ((isRegistered(status) || isCancelled) && !protocol.isEmpty()) {
        NoteOutcome outcome = outcomeOfProtocol(order, key, protocol);
        if (isCancelled && outcome.kind == NoteOutcome::Authorised)
            outcome.message =
                "ATENÇÃO: ESTA NOTA FISCAL JÁ FOI CANCELADA NA SEFAZ. CANCELE-A TAMBÉM AQUI, NA MANUTENÇÃO DE PEDIDOS DE VENDAS.";
        return outcome;
    }
    return {STATUSestaNaLISTA(status, outOfService) ? NoteOutcome::Unanswered : NoteOutcome::Unknown,
            "SITUAÇÃO DA NOTA FISCAL NA SEFAZ. STATUS: " + STATUSeMOTIVO(answer)};
}

// What the authority has said about the note of a batch.
static NoteOutcome verdict(TznTRATANFeM& invoices, const StoredOrder& order, const QString& answer) {
    static const QRegularExpression otherKey(R"(chNFe:\s*([0-9A-Z]{44}))");
    const QString protocol = EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG);
    const QString result = protocol.isEmpty() ? answer : protocol, status = statusOf(result);
    if (isRegistered(status) && !protocol.isEmpty())
        return outcomeOfProtocol(order, EXTRACAOdeTAGdoXML(protocol, "chNFe"), protocol);
    if (status == numberVoided)
        return isBeingVoided(order.campNUMEROPED)
                   ? NoteOutcome{NoteOutcome::Voided, "PEDIDO JÁ ESTAVA INUTILIZADO NA SEFAZ. CORRIGIDO.",
                                 answer}
                   : numberTaken("INUTILIZADO NA SEFAZ.");
    if (ehREJEICAO(status)) return {NoteOutcome::Refused, MENSAGEMdeREJEICAO(result)};

    // The number is that key's, though the authority tells nothing about old ones.
    const QString named = otherKey.match(result).captured(1);
    const bool isOfOtherKey = status == numberOfOtherKey;
    if (isOfOtherKey && !named.isEmpty() && attemptsOf(order, named).isEmpty()) return takenBy(named);
    const NoteOutcome found =
        CONSULTA_CHAVEdoPEDIDO(invoices, order, named.isEmpty() ? order.campIDENFEPED : named);
    if (found.kind != NoteOutcome::NotReceived || !STATUSestaNaLISTA(status, duplicates)) return found;
    // It has a note under one of the order's earlier keys, which it will tell about later.
    if (isOfOtherKey && !named.isEmpty()) return {NoteOutcome::Unknown, MENSAGEMdeREJEICAO(result)};
    return isOfOtherKey ? takenBy(named) : NoteOutcome{NoteOutcome::Refused, MENSAGEMdeREJEICAO(result)};
}

static NoteOutcome askByReceipt(TznTRATANFeM& invoices, const StoredOrder& order) {
    const QString origin = "Retorno - Consulta Recibo - Erro";
    const QString answer = invoices.oznNFEMeNFES.NFeM_4_2_CONSULTA_PROCESSAMENTO_LOTE(
        order.campRECNFEPED, order.campNUMEROPED, order.campIDENFEPED);
    const QString status = statusOf(answer);
    if (status.isEmpty()) {
        invoices.EMAILdoXML_COM_ERRO(origin, "Não tem Status.", "Erro na Consulta do lote na Sefaz.");
        return {NoteOutcome::Unanswered, "ERRO NA TENTATIVA DE CONSULTA DO LOTE NA SEFAZ."};
    }
    if (answer.contains("<protNFe")) return verdict(invoices, order, answer);

    const QString message = "ERRO NO PROCESSAMENTO DO LOTE. STATUS: " + STATUSeMOTIVO(answer);
    if (status != "105") {
        invoices.oznNFEMeNFES.KNOMEdoULTIMOarquivoENVIADO = LOCALIZA_XMLnoDIRETORIOdeGRAVADOSporRECIBO(
            order.campDATCONTPED, order.campRECNFEPED, msgSEM_MENSAGEM);
        invoices.EMAILdoXML_COM_ERRO(origin, status, EXTRACAOdeTAGdoXML(answer, "xMotivo"));
    }
    if (STATUSestaNaLISTA(status, outOfService)) return {NoteOutcome::Unanswered, message};
    if (STATUSestaNaLISTA(status, passing)) return {NoteOutcome::Unknown, message};
    // The batch was refused as a whole, or the authority has forgotten its receipt.
    const NoteOutcome found = CONSULTA_CHAVEdoPEDIDO(invoices, order, order.campIDENFEPED);
    return found.kind == NoteOutcome::NotReceived ? NoteOutcome{NoteOutcome::Refused, message} : found;
}

NoteOutcome CONSULTA_RECIBOdoPEDIDO(TznTRATANFeM& invoices, const StoredOrder& order) {
    REGISTRA("CONSULTA_RECIBOdoPEDIDO");
    if (order.campNUMNFPED == 0) return {NoteOutcome::NumberTaken, kNewNumber};
    if (const auto elsewhere = sentElsewhere(order)) return *elsewhere;
    const QString& receipt = order.campRECNFEPED;
    if (receipt != RECIBO_SEM_RESPOSTA(order.campNUMEROPED)) {
        const QString file = ARQUIVOS_GRAVADOS(order.campDATCONTPED, "loteMat-pro", receipt).value(0);
        const QString stored = file.isEmpty() ? QString() : LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
        if (!stored.isEmpty() && statusOf(stored) != "103") return verdict(invoices, order, stored);
        if (receipt.toLongLong()) return askByReceipt(invoices, order);
    }
    return CONSULTA_CHAVEdoPEDIDO(invoices, order, order.campIDENFEPED);
}
