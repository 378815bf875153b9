#include "einvoice/events/note_registration.h"

#include "einvoice/engine/electronic_invoices.h"
#include "framework/codes/dates.h"
#include "framework/codes/fiscal/state_rules.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "nfe_model/xml_store.h"
#include "nfe_model/xml_text.h"
#include "orders/integration/note_numbers.h"

using namespace TznxmlTRATA;

static std::nullopt_t refused(TznTRATANFeM& invoices, const QString& caption, const StoredOrder& order,
                              const QString& result) {
    invoices.APRESENTA_OCORRENCIA(caption + QString::number(order.campNUMNFPED), result);
    return std::nullopt;
}

// The element retEvento; empty when the batch was not processed.
static QString resultOf(TznTRATANFeM& invoices, const QString& caption, const QString& answer) {
    if (answer.isEmpty() || !invoices.VERIFICA_STATUSdeRETORNO("128", caption, answer)) return {};
    const QString result = EXTRACAOdeTAGdoXML(answer, "retEvento", extxmlCOMaTAG);
    return result.isEmpty() ? answer : result;
}

static Registration store(TznTRATANFeM& invoices, const StoredOrder& order, const ListedEvent& event,
                          const QString& text) {
    const bool isWritten = invoices.GRAVACAO_XML_RETORNOdeEVENTO(event.result, event.request,
                                                                 order.campNUMNFPED, event.sequence);
    return {EXTRACAOdeTAGdoXML(event.result, "nProt"), text,
            isWritten ? invoices.oznNFEMeNFES.KNOMEdoULTIMOarquivoGRAVADO : QString(), event.sequence};
}

static QString situationOf(TznTRATANFeM& invoices, const StoredOrder& order) {
    const QString answer = invoices.oznNFEMeNFES.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(
        order.campNUMNFPED, order.campIDENFEPED, znGERAL.vtSIGLAdaUFdaEMPRESA);
    if (answer.isEmpty())
        APRESENTA_KMENS(
            QString("NÃO CONSEGUIU EFETUAR A CONSULTA DA SITUAÇÃO ATUAL DA NFeM:%1\r\nChave de Acesso: ")
                .arg(order.campNUMNFPED) +
            order.campIDENFEPED);
    return answer;
}

// Carriers and the recipient register events about the note too.
ListedEvent lastEventOf(const QString& situation, const QString& type) {
    ListedEvent last;
    for (const QString& listed : situation.split("</retEvento>")) {
        const QString result = EXTRACAOdeTAGdoXML(listed + "</retEvento>", "retEvento", extxmlCOMaTAG);
        const int sequence = EXTRACAOdeTAGdoXML(result, "nSeqEvento").toInt();
        if (EXTRACAOdeTAGdoXML(result, "tpEvento") == type && sequence > last.sequence)
            last = {EXTRACAOdeTAGdoXML(listed, "evento", extxmlCOMaTAG), result, sequence};
    }
    return last;
}

// The first attempt that was filed in the month of the registration.
static QString storedRequest(const StoredOrder& order, const ListedEvent& event) {
    const bool isLetter = EXTRACAOdeTAGdoXML(event.result, "tpEvento") == KEVENTOdeCORRECAO;
    const QString file = LOCALIZA_XMLnoDIRETORIOdeGRAVADOS_GERAL(
        isLetter ? "CartaCe-env" : "EveCancela-env",
        TznDATAS::UTC_TRADUCAOdeDATAeHORA(EXTRACAOdeTAGdoXML(event.result, "dhRegEvento")),
        order.campNUMEROPED, 0, event.sequence, msgSEM_MENSAGEM);
    return LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM);
}

// Several attempts may have been made, each with a text of its own: the authority's copy tells which one it
// has.
std::optional<Registration> adoptEvent(TznTRATANFeM& invoices, const StoredOrder& order,
                                       const ListedEvent& event) {
    const QString request = event.request.isEmpty() ? storedRequest(order, event) : event.request;
    if (request.isEmpty()) return std::nullopt;
    return store(invoices, order, {request, event.result, event.sequence},
                 DesfazFiltroTextoXML(EXTRACAOdeTAGdoXML(request, "xCorrecao") +
                                      EXTRACAOdeTAGdoXML(request, "xJust")));
}

std::optional<Registration> registerCancellation(TznTRATANFeM& invoices, const StoredOrder& order,
                                                 const QString& reason, const QString& time) {
    const CURSORESPERA wait;
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    const QString result =
        resultOf(invoices, "Evento de Cancelamento",
                 services.NFeM_4_9_EVENTOdeCANCELAMENTO(order.campNUMEROPED, 1, order.campIDENFEPED,
                                                        order.campPROTNFEPED, reason, time));
    if (result.isEmpty()) return std::nullopt;
    if (STATUSestaNaLISTA(statusOf(result), "135, 155"))
        return store(invoices, order, {services.XML_ASSINADO, result, 1}, reason);

    // The ways in which authorities say that the note is cancelled already.
    if (STATUSestaNaLISTA(statusOf(result), "218, 420, 573, 580")) {
        const ListedEvent event = lastEventOf(situationOf(invoices, order), KEVENTOdeCANCELAMENTO);
        if (const auto earlier = event.sequence ? adoptEvent(invoices, order, event) : std::nullopt)
            return earlier;
    }
    return refused(invoices, "Status do Evento de Cancelamento: ", order, result);
}

static std::optional<Registration> recoverCorrection(TznTRATANFeM& invoices, const StoredOrder& order,
                                                     int sequence) {
    const QString situation = situationOf(invoices, order);
    if (situation.isEmpty()) return std::nullopt;
    const ListedEvent event = lastEventOf(situation, KEVENTOdeCORRECAO);
    if (event.sequence == sequence) return adoptEvent(invoices, order, event);
    APRESENTA_KMENS(
        QString(
            "ÚLTIMO EVENTO DA CONSULTA DA SITUAÇÃO ATUAL DA NFeM NÃO CONFERE COM O ESPERADO PELO PEDIDO. Esperado:%1\r\nÚltimo evento da Consulta: %2\r\n"
            "Para acertar o pedido, utilize \"Outras opções para NFeM\".")
            .arg(sequence)
            .arg(event.sequence));
    return std::nullopt;
}

std::optional<Registration> registerCorrection(TznTRATANFeM& invoices, const StoredOrder& order, int sequence,
                                               const QString& correction, const QString& time) {
    const CURSORESPERA wait;
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    const QString result =
        resultOf(invoices, "Carta de Correção",
                 services.NFeM_4_8_EVENTOdeCARTAdeCORRECAO_NFeM(order.campNUMEROPED, sequence,
                                                                order.campIDENFEPED, correction, time));
    if (result.isEmpty()) return std::nullopt;
    if (statusOf(result) == "135")
        return store(invoices, order, {services.XML_ASSINADO, result, sequence}, correction);
    if (const auto earlier =
            statusOf(result) == "573" ? recoverCorrection(invoices, order, sequence) : std::nullopt)
        return earlier;
    return refused(invoices, "Status da Carta de Correção: ", order, result);
}

QString objectionToVoidingNumbers() {
    static const QDate end(2026, 11, 11);
    const bool isOver = hasRule(znGERAL.vtSIGLAdaUFdaEMPRESA, StateRule::NoVoiding) && znGERAL.DATADIA >= end;
    if (!isOver && DMARQUIVOS.TBEMPREINS.text("CGCINS").size() != 11) return {};
    return (isOver ? "A SEFAZ DE " + znGERAL.vtSIGLAdaUFdaEMPRESA +
                         " NÃO INUTILIZA MAIS NÚMEROS DE NOTA FISCAL DESDE " + TznOBRVCL::DTOC(end)
                   : QString("A SEFAZ NÃO INUTILIZA NÚMEROS DE NOTA FISCAL DE QUEM A EMITE COM C.P.F")) +
           ". UM NÚMERO SEM NOTA NÃO PRECISA DE NENHUMA PROVIDÊNCIA.\r\nSe o pedido não for mais emitido, exclua-o: a próxima nota utilizará o número.";
}

std::optional<Registration> registerVoiding(TznTRATANFeM& invoices, const TmanFATURPED& order,
                                            const QString& reason) {
    // From here on nobody deletes the order, or gives its number to another one.
    if (!markVoiding(order, true)) return std::nullopt;
    const CURSORESPERA wait;
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    const QString answer =
        services.NFeM_4_4_INUTILIZACAOdeNUMERACAO(order.campNUMNFPED, reason, order.campSERIEPED);
    // 256 and 563: this number was voided before. A sentence in place of an answer has been shown.
    const bool isAnswered = answer.contains('<');
    if (!isAnswered || !invoices.VERIFICA_STATUSdeRETORNO("102, 256, 563", "Inutilização", answer)) {
        if (isAnswered || !services.mayHaveArrived()) (void)markVoiding(order, false);
        return std::nullopt;
    }

    // The answer to a repeated request never takes the place of the first one.
    const auto isOfThisSeries = [&](const QString& file) {
        return EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "serie") ==
               EXTRACAOdeTAGdoXML(services.XML_ASSINADO, "serie");
    };
    const bool isStored =
        statusOf(answer) != "102" &&
        std::ranges::any_of(ARQUIVOSdaNOTA(znGERAL.DATADIA, "InutilizaProc", order.campNUMNFPED),
                            isOfThisSeries);
    if (!isStored) invoices.GRAVACAO_XML_COM_INUTILIZACAO(answer, services.XML_ASSINADO, order.campNUMNFPED);
    return Registration{EXTRACAOdeTAGdoXML(answer, "nProt"), reason};
}
