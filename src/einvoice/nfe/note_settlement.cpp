#include "einvoice/nfe/note_settlement.h"

#include "einvoice/engine/electronic_invoices.h"
#include "framework/codes/dates.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/text_lists.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/cancellation.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/quote_link.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/saving/referenced_note.h"
#include "orders/saving/waiting_orders.h"
#include "products/fiscal/cfop.h"

using TznxmlTRATA::EXTRACAOdeTAGdoXML;

// Inside a ChangeGroup: takes the order's record; whether it still waits for the attempt that was asked
// about.
static bool lockUnsettled(const TmanFATURPED& order) {
    TmanFATURPED stored;
    const auto state = [](const StoredOrder& one) {
        return std::tie(one.campSITUAPED, one.campRECNFEPED, one.campPROTNFEPED, one.campDATNFEPED,
                        one.campHORNFEPED);
    };
    return lockAndReload(order, stored) && state(stored) == state(*order.asLoaded);
}

// Key, date and Simples credit are those of the attempt that the authority has, which need not be the last one.
static bool GRAVA_PEDIDOcomPROTOCOLO(TmanFATURPED& order, const NoteOutcome& outcome) {
    order.campPROTNFEPED = EXTRACAOdeTAGdoXML(outcome.answer, "nProt");
    order.campIDENFEPED = EXTRACAOdeTAGdoXML(outcome.answer, "chNFe");
    order.campDATCONTPED = TznxmlTRATA::EXTRAE_DATAdeEMISSAO(outcome.signedNote);
    order.campDATEMINFE = TznDATAS::UTC_TRADUCAOdeDATAeHORA(EXTRACAOdeTAGdoXML(outcome.answer, "dhRecbto"));
    order.campHOREMINFE = TznDATAS::vtHORA_UTC8;
    if (!order.campRECNFEPED.toLongLong()) order.campRECNFEPED = order.campPROTNFEPED;
    takeSimplesCredit(order, EXTRACAOdeTAGdoXML(outcome.signedNote, "pCredSN").toDouble());
    return writeWhatNoteHas(order) && writeOrderColumns(order, {"PROTNFEPED", "IDENFEPED", "DATCONTPED",
                                                                "DATEMINFE", "HOREMINFE", "RECNFEPED"});
}

static bool cancel(TmanFATURPED& order, const QString& situation, const QString& protocol,
                   const QString& reason) {
    order.campPROTNFECAN = protocol;
    order.KTBDESCRCANPED = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(reason);
    return CANCELAMENTOdoPEDIDOdeVENDA(order, situation);
}

// The number stands in the books all the same, and the quote is free for another order.
static bool endWithoutNote(const TmanFATURPED& order) {
    return (!znGERAL.keepsBooks() || GRAVAFLAG(flg22FALTALIVRO, "S")) && cancelQuoteMadeInto(order);
}

// The note that this one complements or returns learns of it.
static bool INT_ATUALIZA_PEDIDOcomDADOSdaNOTA(const TmanFATURPED& order) {
    const bool refersToNote = order.campNFREFEPED && !IDENTIFICAseCFOPdeCUPOM_FISCAL(order.campCODFISPED1);
    const std::optional<ReferencedNote> note = refersToNote ? PESQUISA_NF_REFERENCIADA(order) : std::nullopt;
    if (!note || !note->orderNumber) return true;
    TmanFATURPED referenced;
    referenced.KQUALARQLENDO = note->table;
    referenced.campNUMEROPED = note->orderNumber;
    referenced.campDTFAZREFE = order.campDATCONTPED;
    referenced.campNFFAZREFE = order.campNUMNFPED;
    return writeOrderColumns(referenced, {"DTFAZREFE", "NFFAZREFE"});
}

static bool write(TmanFATURPED order, const NoteOutcome& outcome) {
    switch (outcome.kind) {
        case NoteOutcome::Unknown:
        case NoteOutcome::Unanswered:
            return true;
        case NoteOutcome::NotReceived:
            order.campRECNFEPED = order.campPROTNFEPED = QString();
            return writeOrderColumns(order, {"RECNFEPED", "PROTNFEPED"});
        case NoteOutcome::Refused:
            order.campPROTNFEPED = KLOTE_PENDENTE;
            return writeOrderColumns(order, {"PROTNFEPED"});
        case NoteOutcome::NumberTaken:
            if (!leaveBehindAgain(outcome.takenBy) || !forgetAttempts(order)) return false;
            order.campNUMNFPED = 0;
            order.campIDENFEPED = order.campRECNFEPED = order.campPROTNFEPED = QString();
            return writeOrderColumns(order, {"NUMNFPED", "IDENFEPED", "RECNFEPED", "PROTNFEPED"});
        case NoteOutcome::Voided:
            order.campPROTNFEPED = "NF Inutilizada";
            return forgetAttempts(order) && writeOrderColumns(order, {"PROTNFEPED"}) &&
                   endWithoutNote(order) &&
                   cancel(order, "I", EXTRACAOdeTAGdoXML(outcome.answer, "nRec"),
                          "Número de Nota Fiscal inutilizado por erro de processamento");
        case NoteOutcome::Denied:
            return forgetAttempts(order) && GRAVA_PEDIDOcomPROTOCOLO(order, outcome) &&
                   endWithoutNote(order) &&
                   cancel(order, "D", order.campPROTNFEPED, "Número de Nota Fiscal Denegado pela SEFAZ");
        case NoteOutcome::Authorised:
            order.campSITUAPED = "S";
            return forgetAttempts(order) && GRAVA_PEDIDOcomPROTOCOLO(order, outcome) &&
                   writeOrderColumns(order, {"SITUAPED"}) && INT_ATUALIZA_PEDIDOcomDADOSdaNOTA(order);
    }
    return false;
}

bool GRAVA_PEDIDOcomRESULTADO(TznTRATANFeM& invoices, TmanFATURPED& order, const NoteOutcome& outcome) {
    REGISTRA("GRAVA_PEDIDOcomRESULTADO");
    if (outcome.kind == NoteOutcome::Unknown || outcome.kind == NoteOutcome::Unanswered) return true;
    // The file comes first: writing it twice does no harm, and an order that is issued is not looked at
    // again.
    if (!outcome.signedNote.isEmpty() &&
        !invoices.GRAVACAO_XML_NOTA_EMITIDA(outcome.answer, outcome.signedNote, order.campNUMNFPED))
        return false;
    const auto settle = [&] {
        return (outcome.kind != NoteOutcome::NumberTaken || lockNoteNumbers()) && lockUnsettled(order) &&
               write(order, outcome);
    };
    if (outcome.kind == NoteOutcome::Authorised) return handOverIssuedOrder(order, settle);
    if (!allOrNothing(settle) || !loadOrder(order, order.campNUMEROPED)) return false;
    if (outcome.kind == NoteOutcome::Denied || outcome.kind == NoteOutcome::Voided) {
        passOnAdvance({}, order);
        GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(order);  // else it stays marked
    }
    return true;
}
