#include "documents/services/service_issue.h"

#include "documents/services/service_sheets.h"
#include "einvoice/nfse/rps_numbers.h"
#include "framework/state/documents_to_mail.h"
#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "orders/contract_billing/grouped_orders.h"
#include "orders/integration/hand_over.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"
#include "orders/saving/waiting_orders.h"
#include "parties/customers.h"
#include "platform/files/file_operations.h"

namespace {

ServiceCounter counterOf(ServiceDocument document) {
    if (document == ServiceDocument::RentalReceipt) return ServiceCounter::RentalReceipt;
    return document == ServiceDocument::Receipt ? ServiceCounter::CustomerReceipt : ServiceCounter::Rps;
}

// The model begins the references of the receivables: under that of another counter they would replace those
// of the note with the same number.
void takeModel(StoredOrder& note, ServiceDocument document) {
    const Table& company = DMARQUIVOS.TBEMPREINS;
    const bool isRental = document == ServiceDocument::RentalReceipt;
    if (document == ServiceDocument::Receipt) {
        note.campESPECIEPED = "R";
        note.campSERIEPED.clear();
    } else if (note.campCONTEUDPED != "S") {
        note.campESPECIEPED = company.text(isRental ? "MODLOCEMP" : "MODRPSEMP");
        note.campSERIEPED = company.text(isRental ? "SERLOCEMP" : "SERRPSEMP");
    }
}

bool writeIssue(TmanFATURPED& note, ServiceDocument document) {
    note.campDATCONTPED = issueDayOf(note);
    note.campSITUAPED = "S";
    if (!note.mayBeWithCity()) {
        note.campGRANFEPED = document == ServiceDocument::Rps ? "N" : "A";
        takeIssOfSimples(note);
        note.campREGITRIPED = currentRegime();
    }
    takeModel(note, document);
    return ATUALIZA_PEDIDO_COM_DADOSdaEMISSAO(note) &&
           writeOrderColumns(
               note, {"GRANFEPED", "REGITRIPED", "ESPECIEPED", "SERIEPED", "ALIQISSPED", "VALISSCPED"});
}

}  // namespace

ServiceDocument documentOf(const StoredOrder& order) {
    const bool needsNoNote = CONTACLI.seek({order.campCODCLIPED}) && getsReceipt(order.campVALCONTPED);
    if (order.campTIPOSERPED == "L") return ServiceDocument::RentalReceipt;
    // A number that an open order has is that of an RPS.
    const bool isReceipt =
        order.isIssuedOrCancelled() ? order.campGRANFEPED == "A" : needsNoNote && order.campNUMNFPED == 0;
    return isReceipt ? ServiceDocument::Receipt : ServiceDocument::Rps;
}

QDate issueDayOf(const StoredOrder& order) {
    const QDate &sent = order.campDATCONTPED, &atCity = order.campDATEMINFE;
    if (order.isIssuedOrCancelled() && sent.isValid()) return sent;
    if (!order.mayBeWithCity() || !sent.isValid()) return znGERAL.DATADIA;
    // The city has the day of an RPS that was sent. Of several attempts it may have taken an earlier one than
    // the last: the clerk tells by typing its note, which has no time.
    const bool isTyped = atCity.isValid() && order.campHOREMINFE.isEmpty();
    return isTyped ? qMin(sent, atCity) : sent;
}

QString objectionToIssuing(const TmanFATURPED& order) {
    if (order.isIssuedOrCancelled()) return "JÁ FOI EMITIDO OU CANCELADO.";
    if (order.campEMITENFPED != "S") return "NÃO ESTÁ LIBERADO PARA EMISSÃO.";
    if (!order.isForServiceNote() || (order.campCONTEUDPED == "A" && leavesOutGoods(order)))
        return QString("CONTÉM PRODUTOS, QUE PRECISAM DE NOTA FISCAL PRÓPRIA. ") +
               (order.campORIGEMPED == "T" ? "EXCLUA-O E FATURE O CONTRATO NOVAMENTE."
                                           : "PASSE-OS PARA OUTRO PEDIDO.");
    if (order.campCODDESPED == "F") return "DESCONTO FORA DO LIMITE PERMITIDO. DEPENDE DE APROVAÇÃO.";
    const QString fault = faultOfWaitingContent(order);
    return fault.isEmpty() ? objectionToPrinting(order) : fault;
}

QString objectionToPrinting(const StoredOrder& order) {
    return CONTACLI.seek({order.campCODCLIPED}) ? QString()
                                                : "CLIENTE INEXISTENTE NO CADASTRO: " + order.campCODCLIPED;
}

bool issueServiceOrder(TmanFATURPED& order) {
    const ServiceDocument document = documentOf(order);
    TmanFATURPED note = order;
    const auto takeNumber = [&] {
        takeModel(note, document);  // its number is free when no other document of this model has it
        const QString objection = objectionToIssuing(note);
        return objection.isEmpty() ? takeNoteNumber(note, counterOf(document))
                                   : refuse(QString("Pedido %1: ").arg(note.campNUMEROPED) + objection);
    };
    if (!handOverIssuedOrder(
            order, [&] { return writeIssue(note, document); }, takeNumber))
        return false;
    // Under a typed reference, what waits there to be mailed is the paper of a cancelled note.
    if (!order.campPREREFEPED.isEmpty())
        files::removeFile(prDIR_REMESSA() + "\\" + pdfNameOf(order, document));
    return true;
}
