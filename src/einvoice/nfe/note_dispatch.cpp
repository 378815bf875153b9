#include "einvoice/nfe/note_dispatch.h"

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/nfe/note_outcome.h"
#include "einvoice/nfe/note_xml.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "nfe_model/xml_store.h"
#include "orders/calculation/order_rates.h"
#include "orders/integration/issue_dates.h"
#include "orders/integration/note_numbers.h"
#include "orders/record/order_store.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "platform/tables/change_group.h"

using TznxmlTRATA::EXTRACAOdeTAGdoXML;

static const char* noteCounter() {
    return EMISSAOemCONTINGENCIA() ? "NUMCONEMP" : "NUMNFNEMP";
}

// An order keeps the numbers that it has, but not that of a note in another environment. A new number brings the
// series of its counter along, whatever the mode of emission was when the order was saved. It is the next one, or one
// that a deleted order has left.
static void proposeNumbers(TmanFATURPED& order, bool isNumbered) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    if (!order.campNUMLOTEPED) order.campNUMLOTEPED = company.integer("NUMLOTNFEI") + 1;
    if (isNumbered) return;
    const QString series = company.text(EMISSAOemCONTINGENCIA() ? "SERCONEMP" : "SERNFNEMP");
    order.campSERIEPED = series == "U" ? "0" : series;
    const int left = freeNoteNumber(order.campSERIEPED);
    order.campNUMNFPED = left ? left : company.integer(noteCounter()) + 1;
}

// False: another station has the record, or has set the counter since the number was proposed.
static bool moveCounter(const char* counter, int number) {
    Table& company = DMARQUIVOS.TBEMPREINS;
    if (!LOCK_REG(company)) return false;
    const bool isNext = company.integer(counter) + 1 == number;
    if (isNext) company.set(counter, number);
    company.post();
    return isNext;
}

static bool drawNoteNumber(const TmanFATURPED& order, const QString& formerEnvironment) {
    const StoredOrder& before = *order.asLoaded;
    return lockNoteNumbers() && (before.campNUMNFPED == 0 || releaseNoteNumber(before, formerEnvironment)) &&
           (takeFreeNoteNumber(order.campSERIEPED, order.campNUMNFPED) ||
            moveCounter(noteCounter(), order.campNUMNFPED));
}

// The note was made from the order as it was loaded, so nothing of it may have changed.
static bool GRAVA_PEDIDOcomDADOSdaREMESSA(TmanFATURPED& order, const QString& note, bool isNumbered,
                                          const QString& formerEnvironment) {
    const StoredOrder& before = *order.asLoaded;
    order.campRECNFEPED = RECIBO_SEM_RESPOSTA(order.campNUMEROPED);
    order.campPROTNFEPED.clear();
    order.campDATNFEPED = znGERAL.DATADIA;
    order.campHORNFEPED = TznDATAS::HORA_TO_STRING(dtHORA_MICROtoHH2pMM2pSS8);

    ChangeGroup group;
    TmanFATURPED stored;
    const bool isWritten =
        (isNumbered || drawNoteNumber(order, formerEnvironment)) &&
        (before.campNUMLOTEPED || moveCounter("NUMLOTNFEI", order.campNUMLOTEPED)) &&
        lockAndReload(order, stored) && *stored.asLoaded == before &&
        writeOrderColumns(order, {"NUMNFPED", "SERIEPED", "DATCONTPED", "IDENFEPED", "NUMLOTEPED",
                                  "RECNFEPED", "PROTNFEPED", "DATNFEPED", "HORNFEPED"}) &&
        writeWhatNoteHas(order) && noteAttempt(order, EXTRACAOdeTAGdoXML(note, "DigestValue")) &&
        writeAmountsOfIssue(order);
    if (isWritten) group.commit();
    return isWritten;
}

// When this is not written the order stays "sent, without an answer", and is asked for by its key.
static void noteAnswer(TmanFATURPED& order, const QString& answer, const QString& receipt,
                       const QString& protocol = {}) {
    ChangeGroup group;
    TmanFATURPED stored;
    if (!lockAndReload(order, stored) || stored.campRECNFEPED != order.campRECNFEPED)
        return;  // collected meanwhile
    if (const QString received = EXTRACAOdeTAGdoXML(answer, "dhRecbto"); !received.isEmpty()) {
        order.campDATNFEPED = TznDATAS::UTC_TRADUCAOdeDATAeHORA(received);
        order.campHORNFEPED = TznDATAS::vtHORA_UTC8;
    }
    order.campRECNFEPED = receipt;
    order.campPROTNFEPED = protocol;
    if (ATUALIZA_PEDIDO_COM_REMESSAdeNFeSeNFeM(order) && writeOrderColumns(order, {"PROTNFEPED"}))
        group.commit();
}

static QString takeAnswer(TznTRATANFeM& invoices, TmanFATURPED& order, const QString& answer) {
    const QString origin = "Remessa - Envio de Lote - Erro", status = statusOf(answer);
    const QString mayHaveArrived = "\r\nA nota pode ter sido recebida: faça o Retorno do Processamento.";
    if (answer.isEmpty() && !invoices.oznNFEMeNFES.mayHaveArrived()) {
        noteAnswer(order, {}, {});
        return "SEM CONEXÃO COM A SEFAZ. A NOTA NÃO FOI ENVIADA. REPITA A REMESSA.\r\nEm contingência ela também sairá com o mesmo número.";
    }
    if (status.isEmpty()) {
        invoices.EMAILdoXML_COM_ERRO(origin, "Não tem Status.", "Erro na transmissão do lote para a Sefaz.");
        return "ERRO NA TENTATIVA DE TRANSMISSÃO DO LOTE PARA A SEFAZ." + mayHaveArrived;
    }
    const QString protocol = EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG);
    const QString receipt = RECIBOdaRESPOSTA(answer, order.campNUMEROPED, order.campNUMLOTEPED);
    if (status == "103" || !protocol.isEmpty()) {
        const bool isRefused = ehREJEICAO(statusOf(protocol));
        noteAnswer(order, answer, receipt, isRefused ? KLOTE_PENDENTE : QString());
        return isRefused ? MENSAGEMdeREJEICAO(protocol) : QString();
    }
    // After a plain "no" the next run sends it again; a failure at the authority says nothing about the note.
    const bool isOutOfService = status == "108" || status == "109";
    const bool isRefused = isOutOfService || ehREJEICAO(status);
    noteAnswer(order, answer, isRefused ? QString() : receipt);
    invoices.EMAILdoXML_COM_ERRO(origin, status, EXTRACAOdeTAGdoXML(answer, "xMotivo"));
    return (isOutOfService ? "SEFAZ NÃO ESTÁ ATENDENDO NESTE INSTANTE. STATUS: "
                           : "LOTE NÃO PROCESSADO. STATUS: ") +
           STATUSeMOTIVO(answer) + (isRefused ? QString() : mayHaveArrived);
}

void prepareToLeaveToday(TmanFATURPED& order) {
    dateNote(order, znGERAL.DATADIA);
    takeCodesOfToday(order);
    if (CONTACLI.seek({order.campCODCLIPED})) takeSimplesCredit(order, simplesCreditRate(order));
}

DispatchResult EFETUA_REMESSAdoXML(TznTRATANFeM& invoices, TmanFATURPED order, bool copiesSupport) {
    REGISTRA(QString("EFETUA_REMESSAdoXML - Pedido: %1").arg(order.campNUMEROPED));
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    prepareToLeaveToday(order);
    const QString formerEnvironment = environmentOfNumber(order);
    const bool isNumbered = order.campNUMNFPED != 0 && formerEnvironment == znGERAL.KNFEmAMBIENTE;
    proposeNumbers(order, isNumbered);
    if (!FORMATACAOdoXMLdaNFdePRODUTOS(order, services, NotePurpose::Sending))
        return {"ERRO NA FORMATAÇÃO DO XML PARA TRANSMISSÃO DO LOTE PARA A SEFAZ."};
    const QString note = services.XML_ASSINADO;
    if (!services.NFeM_4_1_GRAVACAOdoLOTE(order.campNUMEROPED, order.campNUMLOTEPED, note))
        return {"O XML NÃO PÔDE SER PREPARADO PARA A REMESSA. A NOTA NÃO FOI ENVIADA."};
    if (!GRAVA_PEDIDOcomDADOSdaREMESSA(order, note, isNumbered, formerEnvironment))
        return {
            "PEDIDO OU NUMERAÇÃO EM USO OU ALTERADOS POR OUTRA ESTAÇÃO. A NOTA NÃO FOI ENVIADA. REPITA A REMESSA."};

    const QString answer =
        services.NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(order.campNUMEROPED, order.campNUMLOTEPED, note);
    const QString fault = takeAnswer(invoices, order, answer);
    if (copiesSupport && STATUSestaNaLISTA(statusOf(answer), "103, 104"))
        invoices.EMAILdoXML_COM_ERRO("Remessa - Envio de Lote - Para análise", statusOf(answer),
                                     EXTRACAOdeTAGdoXML(answer, "xMotivo"));
    const QString protocol = EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG);
    const bool isAuthorised = STATUSestaNaLISTA(statusOf(protocol), KCODIGOSdosSTATUSdeAUTORIZACAO);
    return {fault, isAuthorised ? EXTRACAOdeTAGdoXML(protocol, "nProt") : QString()};
}
