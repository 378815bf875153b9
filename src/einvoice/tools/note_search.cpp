#include "einvoice/tools/note_search.h"

#include "framework/state/trace.h"
#include "framework/text/conversions.h"
#include "framework/ui/dialogs/value_dialog.h"
#include "framework/ui/messages.h"
#include "orders/order_tables.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "parties/customers.h"
#include "platform/ui/dialogs.h"

Tables noteSearchTables() {
    return EMISSAOnfePRODUTOS_ARQUIVOS() + Tables{&DMFATURA.TBFATURHPE};
}

QList<FoundNote> findNotes(int number, TtpntTRATADA kind) {
    QList<FoundNote> notes;
    const CURSORESPERA wait;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (number <= 0 || !tableOfOrders(table).isOpen())
            continue;  // orders without a note have the number 0
        const auto orders = cursorByNote(table);
        if (kind == tpnfDESERVICO) orders->setTag(table == cadFATURHPE ? "FATURHPE4" : "FATURPED6");
        orders->setFilter(QString(kind == tpnfDESERVICO ? "NUMNFEPED = %1 AND CONTEUDPED = 'S'"
                                                        : "NUMNFPED = %1 AND ESPECIEPED = 'M55'")
                              .arg(number));
        for (bool found = orders->first(); found; found = orders->next())
            notes.append({table, orders->integer("NUMEROPED"), orders->text("SERIEPED"),
                          orders->text("IDENFEPED"), orders->text("SITUAPED"), orders->date("DATCONTPED")});
    }
    return notes;
}

static int chooseAmong(const QList<FoundNote>& notes) {
    if (notes.size() == 1) return 0;
    QStringList choices;
    for (const FoundNote& note : notes)
        choices << QString("Série %1 de %2 (pedido %3)")
                       .arg(note.series, TznOBRVCL::DTOC(note.issued))
                       .arg(note.order);
    return dialogs::choose("Existe mais de uma Nota Fiscal com esse número. Qual delas ?",
                           "Identificação da Nota Fiscal", choices);
}

// An order has its key from the first attempt to send it, whatever has come of that.
static QString objectionTo(const StoredOrder& order, TtpntTRATADA kind) {
    const bool isKnown =
        !order.campIDENFEPED.isEmpty() && order.isIssuedOrCancelled() && order.campSITUAPED != "I";
    if (kind == tpnfDEMERCADORIA && !isKnown)
        return "CHAVE DE ACESSO DA NFeM NÃO DISPONÍVEL. NOTA SOLICITADA NÃO FOI AUTORIZADA PELA SEFAZ.";
    if (kind == tpnfDESERVICO && order.campCODVERNFEP.isEmpty())
        return "CÓDIGO DE VERIFICAÇÃO NFeS NÃO DISPONÍVEL. NOTA SOLICITADA NÃO FOI EMITIDA OU AINDA NAO FOI LIDO O ARQUIVO RETORNO DA PREFEITURA DE SÃO PAULO.";
    return CONTACLI.DBSEEK(order.campCODCLIPED, msgSEM_MENSAGEM) ? QString() : KMENS_GERAL;
}

bool loadNote(TmanFATURPED& order, int number, TtpntTRATADA kind) {
    QString objection =
        "No. DA NOTA FISCAL INFORMADA NÃO FOI LOCALIZADA NO CADASTRO DE PEDIDOS NEM NO HISTÓRICO DE PEDIDOS.";
    if (const QList<FoundNote> notes = findNotes(number, kind); !notes.isEmpty()) {
        const int chosen = chooseAmong(notes);
        if (chosen < 0) return false;
        if (loadOrder(order, notes[chosen].order, notes[chosen].table)) objection = objectionTo(order, kind);
    }
    return objection.isEmpty() ||
           APRESENTA_KMENS(objection + "\r\nNo. da Nota solicitada: " + QString::number(number));
}

bool IDENTIFICA_NUMEROdaNOTA_FISCAL(TmanFATURPED& order, TtpntTRATADA kind) {
    REGISTRA("IDENTIFICA_NUMEROdaNOTA_FISCAL");
    TgetGERAL dialog;
    dialog.KCABECdaJANELA = "Identificação da Nota Fiscal";
    dialog.KCABEClimiteINI = "No. da Nota Fiscal";
    dialog.KTAMANHOdoCAMPO = 8;
    while (dialog.GET_GERAL(getTIPO_INTEIRO))
        if (loadNote(order, dialog.vtLIMINIINT, kind)) return true;
    return false;
}
