#include "einvoice/events/event_recording.h"

#include "framework/state/state.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/records.h"
#include "framework/text/text_lists.h"
#include "framework/ui/messages.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/texts/order_mail.h"
#include "orders/texts/text_lines.h"

bool ISNFeMERCADORIA(const StoredOrder& order) {
    return znGERAL.KNFEmAMBIENTE != "N" && order.campCONTEUDPED == "M" && order.campESPECIEPED == "M55";
}

RecordedLetters lettersOf(const TmanFATURPED& order) {
    const auto orders = cursorByKey(tableOfOrders(order.KQUALARQLENDO));
    if (!orders->seek(order.campNUMEROPED)) return {};
    return {orders->integer("NUMEVECCEP"), orders->date("DATCCEPED")};
}

static bool notRecorded(const Registration& registration) {
    return APRESENTA_KMENS(
        "A SEFAZ JÁ REGISTROU A SOLICITAÇÃO, MAS O PEDIDO DE VENDA NÃO FOI ATUALIZADO.\r\n"
        "Repita a operação para concluí-la.\r\nProtocolo: " +
        registration.protocol);
}

static void takeReason(TmanFATURPED& order, const Registration& registration) {
    order.campPROTNFECAN = registration.protocol;
    order.KTBDESCRCANPED = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(registration.text);
}

bool recordCancellation(TmanFATURPED& order, const Registration& event, bool cancelsQuote) {
    const bool wasIssued = order.campSITUAPED == "S";
    takeReason(order, event);
    if (!cancelIssuedOrder(order, cancelsQuote)) return ISNFeMERCADORIA(order) && notRecorded(event);
    if (!wasIssued) GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(order);  // else it stays marked
    takeReason(order, event);  // as it was typed, with the blanks at the ends of its lines
    if (ISNFeMERCADORIA(order))
        ENVIA_EMAIL_SOBRE_NFE(order, ftCANCELAMENTO, "Cancelamento de Nota Fiscal Eletrônica", {event.file});
    return true;
}

static bool writeCorrection(const TmanFATURPED& order, const Registration& event) {
    Table& orders = tableOfOrders(order.KQUALARQLENDO);
    if (!seekOrder(orders, order.campNUMEROPED) || !holdRecord(orders)) return false;
    if (orders.integer("NUMEVECCEP") >= event.sequence) return true;  // another station has been quicker
    if (!LOCK_REG(orders)) return false;
    orders.set("DATCCEPED", znGERAL.DATADIA);
    orders.set("NUMEVECCEP", event.sequence);
    orders.set("PROTNFECCE", event.protocol);
    orders.set("QUEMCCE", znGERAL.CODIGOUSU);
    orders.post();
    return FATUROPE_GRAVAITEM({order.campNUMEROPED, opeCARTAdeCORRECAO}, order.KTBDESCRCCEPED) &&
           writeBookLetter(order, event.sequence, event.protocol);
}

bool recordCorrection(TmanFATURPED& order, const Registration& event) {
    order.KTBDESCRCCEPED = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(event.text);
    if (!allOrNothing([&] { return writeCorrection(order, event); })) return notRecorded(event);
    ENVIA_EMAIL_SOBRE_NFE(order, ftMANUTENCAO, "Carta de Correção Eletrônica", {event.file});
    return true;
}

// The order was never issued, so its quote has no delivery to take back.
bool recordVoiding(TmanFATURPED& order, const Registration& voiding) {
    takeReason(order, voiding);
    const bool hasBooks = znGERAL.keepsBooks();
    const bool isWritten = allOrNothing([&] {
        // Order and quote are locked before customer and products, as everywhere.
        return seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED) && holdRecord(DMFATURA.TBFATURPED) &&
               (!hasBooks || GRAVAFLAG(flg22FALTALIVRO, "S")) && cancelQuoteMadeInto(order) &&
               CANCELAMENTOdoPEDIDOdeVENDA(order, "I");
    });
    if (!isWritten) return notRecorded(voiding);
    passOnAdvance({}, order);
    if (hasBooks) GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(order);  // else it stays marked
    return true;
}
