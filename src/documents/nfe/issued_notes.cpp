#include "documents/nfe/issued_notes.h"

#include <QUrl>

#include "documents/nfe/danfe_printing.h"
#include "einvoice/nfe/note_outcome.h"
#include "einvoice/tools/note_search.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/text/conversions.h"
#include "framework/ui/messages.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "platform/pages/page_document.h"

using namespace TznOBRVCL;
using namespace TznxmlTRATA;

static void forEachNoteAskedFor(TtpntTRATADA kind, void (*work)(const TmanFATURPED&)) {
    const OpenTables tables(noteSearchTables());
    for (TmanFATURPED order; tables && IDENTIFICA_NUMEROdaNOTA_FISCAL(order, kind);) work(order);
}

// The protocol came with the answer to the batch, to its receipt or to its key; for a note of a month's last
// day perhaps in the next month.
static QString storedProtocol(const StoredOrder& order) {
    const QString ofOrder = INTtoSTR_ZEROS(order.campNUMEROPED, 7);
    const QDate issued = TchaveNfeTRATA::MESdaCHAVE(order.campIDENFEPED);
    for (const QDate& month : {issued, issued.addMonths(1)})
        for (const QString& file : ARQUIVOS_GRAVADOS(month, "recibo-pro", ofOrder) +
                                       ARQUIVOS_GRAVADOS(month, "loteMat-pro", ofOrder) +
                                       ARQUIVOSdaNOTA(month, "consSitNFe-pro", order.campNUMNFPED)) {
            const QString protocol =
                EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "protNFe", extxmlCOMaTAG);
            const bool isFinal =
                STATUSestaNaLISTA(EXTRACAOdeTAGdoXML(protocol, "cStat"),
                                  KCODIGOSdosSTATUSdeAUTORIZACAO + ',' + KCODIGOSdosSTATUSdeDENEGACAO);
            if (isFinal && EXTRACAOdeTAGdoXML(protocol, "chNFe") == order.campIDENFEPED) return protocol;
        }
    return {};
}

static void recreateFile(const TmanFATURPED& order) {
    const QString noteLine = "\r\nNota fiscal solicitada: " + QString::number(order.campNUMNFPED);
    const QString protocol = storedProtocol(order);
    if (protocol.isEmpty())
        return MENSAGEM(
            "O ARQUIVO XML COM O PROTOCOLO DA NOTA FISCAL NÃO FOI LOCALIZADO NO DIRETÓRIO DE XML GRAVADOS.\r\n"
            "Consulte a nota em \"Outras opções para NFeM\" e repita a recriação." +
                noteLine,
            somERRO);
    const NoteOutcome outcome = outcomeOfProtocol(order, order.campIDENFEPED, protocol);
    if (outcome.signedNote.isEmpty()) return MENSAGEM(outcome.message + noteLine, somERRO);
    if (TznTRATANFeM().GRAVACAO_XML_NOTA_EMITIDA(protocol, outcome.signedNote, order.campNUMNFPED))
        MENSAGEM("RECRIAÇÃO DO XML SOLICITADO CONCLUIDA COM SUCESSO." + noteLine, somSUCESSO);
}

void RECRIACAOdoXML_EMITIDO() {
    REGISTRA("=1=>RECRIACAOdoXML_EMITIDO");
    forEachNoteAskedFor(tpnfDEMERCADORIA, recreateFile);
}

// The DANFE is written anew: this station may never have printed it, or the note been cancelled since.
static void mailAgain(const TmanFATURPED& order) {
    if (order.campSITUAPED == "D")
        return MENSAGEM("NOTA FISCAL DENEGADA PELA SEFAZ. NÃO PODE SER ENVIADA AO CLIENTE.", somERRO);
    const QString file = LOCALIZA_NOTA_AUTORIZADA(order.campIDENFEPED, msgCOM_MENSAGEM);
    TznTRATANFeM invoices;
    PageDocument unseen;
    if (!file.isEmpty() &&
        printDanfe(unseen, invoices, {.file = file, .writesPdf = true}, cancelledNoteOf(order)) &&
        mailNote(order, file, "Re-envio de Nota Fiscal Eletrônica"))
        MENSAGEM("A NOTA FISCAL SOLICITADA FOI ENVIADA COM SUCESSO.", somSUCESSO);
}

void REENVIA_NFeM_AVULSA() {
    REGISTRA("=1=>REENVIA_NFeM_AVULSA");
    forEachNoteAskedFor(tpnfDEMERCADORIA, mailAgain);
}

QString ENDERECOdaNFeSnaPREFEITURA(int number, const QString& verificationCode) {
    const auto encoded = [](const QString& text) {
        return QString::fromLatin1(QUrl::toPercentEncoding(text));
    };
    return "https://nfe.prefeitura.sp.gov.br/contribuinte/notaprint.aspx?ccm=" +
           encoded(DMARQUIVOS.TBEMPREINS.text("CCMINS")) + "&nf=" + QString::number(number) +
           "&cod=" + encoded(verificationCode);
}

void CONSULTA_NFES_EMITIDA() {
    REGISTRA("=1=>CONSULTA_NFES_EMITIDA");
    forEachNoteAskedFor(tpnfDESERVICO, [](const TmanFATURPED& order) {
        INTERNET_EXPLORER(ENDERECOdaNFeSnaPREFEITURA(order.campNUMNFEPED, order.campCODVERNFEP));
    });
}
