#include "einvoice/nfe/notes_left_behind.h"

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/service_addresses.h"
#include "einvoice/events/note_registration.h"
#include "einvoice/nfe/note_outcome.h"
#include "einvoice/nfe/sending_lock.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"
#include "framework/ui/messages.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/note_numbers.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_store.h"

using namespace TznxmlTRATA;

namespace {

// The order, if it is still there, with the note that it had.
struct FormerNote {
    explicit FormerNote(const NoteLeftBehind& note)
        : left(note), hasOrder(!note.isOrderDeleted && loadOrder(order, note.order)) {
        order.campNUMEROPED = note.order;
        order.campIDENFEPED = note.key;
        order.campNUMNFPED = TchaveNfeTRATA::NUMEROdaCHAVE(note.key);
        order.campSERIEPED = QString::number(TchaveNfeTRATA::SERIEdaCHAVE(note.key));
    }

    // With the books, which count every number of the company.
    [[nodiscard]] bool settle(const QString& situation) {
        order.campSITUAPED = situation;
        return allOrNothing([&] {
            return lockNoteNumbers() && (!hasOrder || writeBookDocument(order)) &&
                   forgetNoteLeftBehind(left, NumberIs::Used);
        });
    }

    const NoteLeftBehind left;
    TmanFATURPED order;
    const bool hasOrder;
};

// Its answer came, but nobody has read it before the order was deleted.
bool wasToldOfAnotherNote(const FormerNote& note) {
    const QString order = TznOBRVCL::INTtoSTR_ZEROS(note.left.order, 7);
    return std::ranges::any_of(
        ARQUIVOS_GRAVADOS(TchaveNfeTRATA::MESdaCHAVE(note.left.key), "loteMat-pro", order),
        [&](const QString& file) {
            const QString protocol =
                EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "protNFe", extxmlCOMaTAG);
            return EXTRACAOdeTAGdoXML(protocol, "chNFe") == note.left.key &&
                   STATUSestaNaLISTA(statusOf(protocol), "206, 539");
        });
}

NoteOutcome ask(TznTRATANFeM& invoices, const FormerNote& note) {
    const bool mayBeOnItsWay = NFeM_REMESSAemANDAMENTO();
    const QString answer = invoices.oznNFEMeNFES.NFeM_4_5_CONSULTA_SITUACAO_ATUAL_NFeM(
        note.order.campNUMNFPED, note.left.key, znGERAL.vtSIGLAdaUFdaEMPRESA);
    const QString protocol = EXTRACAOdeTAGdoXML(answer, "protNFe", extxmlCOMaTAG);
    if (!protocol.isEmpty()) return outcomeOfProtocol(note.order, note.left.key, protocol);
    if (statusOf(answer) == "217" && !mayBeOnItsWay)
        return {wasToldOfAnotherNote(note) ? NoteOutcome::NumberTaken : NoteOutcome::NotReceived};
    return {NoteOutcome::Unanswered, "A SEFAZ AINDA NÃO INFORMOU A SITUAÇÃO DELA."};
}

// After some days the authority cancels no more, and the note has to be made up for by another one.
QString afterRefusal(FormerNote& note) {
    const bool triesAgain =
        SIM_NAO(QString("A SEFAZ AUTORIZOU A NOTA FISCAL %1 E NÃO A CANCELOU.\r\n"
                        "Se ela não puder mais ser cancelada, deverá ser estornada por uma nota de entrada.")
                    .arg(note.order.campNUMNFPED),
                "Tenta cancelar novamente no próximo Retorno ?");
    return triesAgain || !note.settle("S") ? "AUTORIZADA PELA SEFAZ E AINDA NÃO CANCELADA."
                                           : "AUTORIZADA PELA SEFAZ. DEVERÁ SER ESTORNADA.";
}

QString cancel(TznTRATANFeM& invoices, FormerNote& note, const NoteOutcome& outcome) {
    TmanFATURPED& order = note.order;
    order.campPROTNFEPED = EXTRACAOdeTAGdoXML(outcome.answer, "nProt");
    order.campDATCONTPED = EXTRAE_DATAdeEMISSAO(outcome.signedNote);
    if (!invoices.GRAVACAO_XML_NOTA_EMITIDA(outcome.answer, outcome.signedNote, order.campNUMNFPED))
        return "O ARQUIVO DELA NÃO PÔDE SER GRAVADO.";
    const auto cancellation = registerCancellation(
        invoices, order, "Nota fiscal sem resposta, substituída por outra", "comhoraatual");
    if (!cancellation) return afterRefusal(note);
    order.campPROTNFECAN = cancellation->protocol;
    order.campDATACANPED = znGERAL.DATADIA;
    order.KTBDESCRCANPED = STRINGtoARRAY_COM_TAMANHOsemDELIMITADOR(cancellation->text);
    if (!note.settle("C")) return "CANCELADA NA SEFAZ, MAS NÃO NOS LIVROS. REPITA O RETORNO.";
    return QString("AUTORIZADA PELA SEFAZ E CANCELADA.") +
           (note.hasOrder || !znGERAL.keepsBooks() ? "" : " LANCE-A NOS LIVROS FISCAIS.");
}

QString settle(TznTRATANFeM& invoices, FormerNote& note, const NoteOutcome& outcome) {
    const auto forget = [&](NumberIs number) {
        return allOrNothing([&] { return lockNoteNumbers() && forgetNoteLeftBehind(note.left, number); });
    };
    switch (outcome.kind) {
        case NoteOutcome::Authorised:
            return cancel(invoices, note, outcome);
        case NoteOutcome::Denied:
            return note.settle("D") ? outcome.message : "DENEGADA. REPITA O RETORNO.";
        case NoteOutcome::NotReceived:
            return forget(NumberIs::Free) ? "NÃO CONSTA NA SEFAZ. O NÚMERO FICOU LIVRE PARA A PRÓXIMA NOTA."
                                          : "NÃO CONSTA NA SEFAZ. REPITA O RETORNO.";
        case NoteOutcome::NumberTaken:
            std::ignore = allOrNothing([&] {
                return lockNoteNumbers() && forgetNoteLeftBehind(note.left, NumberIs::Used) &&
                       leaveBehindAgain(outcome.takenBy);
            });
            return "O NÚMERO É DE OUTRA NOTA FISCAL NA SEFAZ.";
        default:
            return outcome.message;
    }
}

}  // namespace

// As if it had never been sent.
static bool takeNoteAway(TmanFATURPED& order) {
    order.campNUMNFPED = 0;
    order.campIDENFEPED = order.campRECNFEPED = order.campPROTNFEPED = QString();
    return writeOrderColumns(order, {"NUMNFPED", "IDENFEPED", "RECNFEPED", "PROTNFEPED"});
}

bool mayBeSentAnew(TmanFATURPED& order, const NoteOutcome& outcome) {
    if (outcome.kind != NoteOutcome::Unanswered || !EMISSAOemCONTINGENCIA() ||
        TchaveNfeTRATA::ehCHAVEdeCONTINGENCIA(order.campIDENFEPED))
        return false;
    const QString question =
        "A SEFAZ NÃO RESPONDE SOBRE A NOTA FISCAL JÁ ENVIADA DESTE PEDIDO, QUE ELA PODE TER RECEBIDO.\r\n"
        "Se tiver sido autorizada, será cancelada em um próximo Retorno do Processamento.\r\n"
        "Número Pedido: %1\r\nNota fiscal No.: %2";
    return SIM_NAO(question.arg(order.campNUMEROPED).arg(order.campNUMNFPED),
                   "N_Emite outra Nota Fiscal em contingência ?") &&
           allOrNothing([&] {
               return lockNoteNumbers() && lockUnchanged(order) && leaveNoteBehind(order) &&
                      takeNoteAway(order);
           }) &&
           loadOrder(order, order.campNUMEROPED);
}

QStringList settleNotesLeftBehind(TznTRATANFeM& invoices) {
    REGISTRA("settleNotesLeftBehind");
    QStringList report;
    for (const NoteLeftBehind& left : notesLeftBehind()) {
        FormerNote note(left);
        const NoteOutcome outcome = ask(invoices, note);
        report << QString("NOTA FISCAL %1, SEM RESPOSTA, DO PEDIDO %2: ")
                          .arg(note.order.campNUMNFPED)
                          .arg(left.order) +
                      settle(invoices, note, outcome);
        if (outcome.kind == NoteOutcome::Unanswered) break;  // nor will the others be answered now
    }
    return report;
}
