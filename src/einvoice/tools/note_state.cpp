#include "einvoice/tools/note_state.h"

#include <QScopeGuard>

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/events/event_recording.h"
#include "einvoice/nfe/note_settlement.h"
#include "einvoice/nfe/order_run.h"
#include "einvoice/nfe/sending_lock.h"
#include "framework/state/rights.h"
#include "framework/state/trace.h"
#include "framework/ui/messages.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/cancellation.h"
#include "orders/record/order_store.h"
#include "platform/tables/table.h"

using TznxmlTRATA::EXTRACAOdeTAGdoXML;

// Of an order that is not issued yet.
static void compareSending(NoteState& state, const StoredOrder& order, const QString& situation) {
    const QString protocol = EXTRACAOdeTAGdoXML(situation, "protNFe", extxmlCOMaTAG);
    if (!protocol.isEmpty()) {
        const NoteOutcome outcome = outcomeOfProtocol(order, order.campIDENFEPED, protocol);
        if (outcome.signedNote.isEmpty()) {
            state.remark = outcome.message;
            return;
        }
        state.outcome = outcome;
        state.steps << (outcome.kind == NoteOutcome::Denied
                            ? "Marcar o pedido como denegado."
                            : "Marcar o pedido como emitido e efetuar as suas integrações.");
    } else if (statusOf(situation) != "217") {
        state.remark = "A SEFAZ não informou a situação da nota. Consulte novamente mais tarde.";
    } else if (order.campPROTNFEPED.isEmpty() && !order.campRECNFEPED.isEmpty()) {
        // A batch with a receipt may still wait in the authority's queue.
        if (order.campRECNFEPED != RECIBO_SEM_RESPOSTA(order.campNUMEROPED)) {
            state.remark = "O lote foi recebido pela SEFAZ. Efetue o Retorno do Processamento da NFeM.";
            return;
        }
        state.outcome = {NoteOutcome::NotReceived};
        state.steps << "Liberar o pedido para uma nova remessa, com o mesmo número de nota.";
    }
}

static bool agrees(const QString& situationOfOrder, const QString& status) {
    const QString codes = situationOfOrder == "S"   ? KCODIGOSdosSTATUSdeAUTORIZACAO
                          : situationOfOrder == "C" ? KCODIGOSdosSTATUSdeCANCELAMENTO
                          : situationOfOrder == "D" ? KCODIGOSdosSTATUSdeDENEGACAO
                                                    : "217";
    return STATUSestaNaLISTA(status, codes);
}

NoteState compareWithAuthority(const TmanFATURPED& order, const QString& situation) {
    NoteState state;
    if (!order.isIssuedOrCancelled()) compareSending(state, order, situation);
    if (order.campSITUAPED == "S" || state.outcome.kind == NoteOutcome::Authorised) {
        state.cancellation = lastEventOf(situation, KEVENTOdeCANCELAMENTO);
        if (const ListedEvent letter = lastEventOf(situation, KEVENTOdeCORRECAO);
            letter.sequence > lettersOf(order).count) {
            state.letter = letter;
            state.steps << QString("Registrar a Carta de Correção No. %1.").arg(letter.sequence);
        }
        if (state.cancellation.sequence) state.steps << "Cancelar o pedido e desfazer as suas integrações.";
    }
    if (state.steps.isEmpty() && state.remark.isEmpty())
        state.remark =
            agrees(order.campSITUAPED, statusOf(situation))
                ? "O pedido está de acordo com a SEFAZ."
                : "ATENÇÃO: A resposta da SEFAZ não confirma a situação do pedido, que não pode ser acertada por aqui.";
    return state;
}

// What counts is that the authority has the event, even when its text is lost.
static Registration registrationOf(TznTRATANFeM& invoices, const StoredOrder& order,
                                   const ListedEvent& event) {
    return adoptEvent(invoices, order, event)
        .value_or(Registration{
            EXTRACAOdeTAGdoXML(event.result, "nProt"), "Evento registrado na SEFAZ", {}, event.sequence});
}

// The note may have been on its way from another station: the authority is asked again while nobody can send.
static bool freeForSending(TmanFATURPED& order, TznTRATANFeM& invoices) {
    if (!NFeM_VERIFICAseLIBERADOparaREMESSA()) return false;
    const NoteOutcome outcome = [&] {
        const auto release =
            qScopeGuard([] { notingErrors("PFAT_NFEESTADO", NFeM_LIBERACAOparaREMESSAdeNOTAS_FISCAIS); });
        return CONSULTA_CHAVEdoPEDIDO(invoices, order, order.campIDENFEPED);
    }();
    if (outcome.kind == NoteOutcome::NotReceived) return GRAVA_PEDIDOcomRESULTADO(invoices, order, outcome);
    return APRESENTA_KMENS("A SEFAZ NÃO CONFIRMOU A SITUAÇÃO APRESENTADA. CONSULTE A NOTA NOVAMENTE.");
}

bool bringInto(const NoteState& state, TmanFATURPED& order, TznTRATANFeM& invoices) {
    if (!USUACESSO(KFUNCAO_EMISSAOdeNFeM)) return false;
    if (state.outcome.kind == NoteOutcome::NotReceived) return freeForSending(order, invoices);
    if (!GRAVA_PEDIDOcomRESULTADO(invoices, order, state.outcome)) return false;
    if (state.letter.sequence && !recordCorrection(order, registrationOf(invoices, order, state.letter)))
        return false;
    if (!state.cancellation.sequence) return true;
    return seekOrder(tableOfOrders(order.KQUALARQLENDO), order.campNUMEROPED) &&
           VALIDACAOdoCANCELAMENTO(order, order.KQUALARQLENDO) &&
           recordCancellation(order, registrationOf(invoices, order, state.cancellation), false);
}
