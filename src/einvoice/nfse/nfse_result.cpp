#include "einvoice/nfse/nfse_result.h"

#include <QRegularExpression>

#include "einvoice/engine/web_services.h"
#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/numbers.h"
#include "orders/integration/fiscal_book.h"
#include "orders/integration/hand_over.h"
#include "orders/integration/order_locks.h"
#include "orders/integration/receivables.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"

void IssuedNfse::takeNumber(const QString& text) {
    bool isHeld = false;
    number = text.toInt(&isHeld);
    static const QRegularExpression tooLong(R"(^\d{10,15}$)");
    if (isHeld || !tooLong.match(text).hasMatch()) return;
    number = text.right(9).toInt();
    longNumber = text;
}

// A service note has no protocol of the treasury; that column keeps its long number.
static IssuedNfse nfseOf(const StoredOrder& order) {
    return {order.campNUMNFEPED, order.campCODVERNFEP, order.campDATEMINFE, order.campHOREMINFE,
            order.campPROTNFEPED};
}

// Until the visitor returns false.
static bool forEachWithNfse(const IssuedNfse& nfse,
                            const std::function<bool(TcadARQUIVO table, const Cursor& order)>& visit) {
    for (const auto& [table, tag] : {std::pair(cadFATURPED, "FATURPED6"), {cadFATURHPE, "FATURHPE4"}}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const auto order = cursorBy(tableOfOrders(table), tag);
        for (bool found = order->seek(nfse.number); found && order->integer("NUMNFEPED") == nfse.number;
             found = order->next())
            if (order->text("PROTNFEPED") == nfse.longNumber && !visit(table, *order)) return false;
    }
    return true;
}

// A city that has no codes may begin at 1 again each year. Who has to type one types "0" there.
static bool isSameNote(const IssuedNfse& nfse, const Cursor& order) {
    constexpr int kShortestCode = 4;
    const QString code = order.text("CODVERNFEP");
    const QDate issued = order.date("DATEMINFE");
    return code == nfse.verificationCode &&
           (code.size() >= kShortestCode || issued.isNull() || issued.year() == nfse.date.year());
}

NfseHolder otherHolderOfNfse(const IssuedNfse& nfse, int number) {
    NfseHolder holder;
    forEachWithNfse(nfse, [&](TcadARQUIVO, const Cursor& order) {
        if (order.integer("NUMEROPED") == number) return true;
        holder = {order.integer("NUMEROPED"), order.date("DATEMINFE"), isSameNote(nfse, order)};
        holder.isGivenUp = holder.isSameNote && isCancelledOrder(order) && order.isEmpty("HOREMINFE");
        return !holder.isSameNote;
    });
    return holder;
}

QString numberAtCity(const StoredOrder& order) {
    return order.campPROTNFEPED.isEmpty() ? QString::number(order.campNUMNFEPED) : order.campPROTNFEPED;
}

QStringList adviceOnValidNote(const StoredOrder& order) {
    QStringList lines;
    if (order.isCancelled())
        lines
            << "O PEDIDO ESTÁ CANCELADO, MAS A NOTA É VÁLIDA. CANCELE-A NO SITE DA PREFEITURA. No. da NFeS: " +
                   numberAtCity(order);
    if (const NfseHolder other = otherHolderOfNfse(nfseOf(order), order.campNUMEROPED); other.isSameNote)
        lines
            << QString(
                   "O PEDIDO %1 TAMBÉM TEM A NFeS %2. INFORME A DELE NA MANUTENÇÃO DE PEDIDOS, BOTÃO \"NFS-e\".")
                   .arg(QString::number(other.order), numberAtCity(order));
    return lines;
}

QStringList adviceOnFormerNote(double valueOfNote) {
    return {"O PEDIDO FOI ALTERADO DEPOIS DE ENVIADO. A NOTA TEM OS DADOS ANTERIORES: R$ " +
                moneyText(valueOfNote),
            "Cancele-a e duplique o pedido."};
}

bool isUnanswered(const StoredOrder& order) {
    return order.campRECNFEPED == RECIBO_SEM_RESPOSTA(order.campNUMEROPED);
}

QStringList adviceOnUnanswered() {
    return {"A PREFEITURA PODE TER RECEBIDO O RPS E EMITIDO A NOTA. VERIFIQUE NO SITE DA PREFEITURA:",
            "- se a nota existe, informe o número dela na Manutenção de Pedidos de Vendas, botão \"NFS-e\";",
            "- se não existe, o RPS será enviado novamente na próxima remessa, com o mesmo número."};
}

QStringList adviceOnRefused(const StoredOrder& order) {
    if (order.campSITUAPED != "S")
        return {"Se o RPS foi recusado, corrija o pedido e envie-o novamente, informando o número dele."};
    return {"O RPS já foi emitido:",
            "- se a falha é do cadastro, corrija-a e envie-o novamente, informando o número do pedido;",
            "- se é da data ou dos valores, cancele o pedido e duplique-o."};
}

static bool ATUALIZA_COMPROMISSOScomNFeS(const StoredOrder& order) {
    if (!znGERAL.IS_I_CONTAS) return true;
    return lockCustomersAndProducts({order.campCODCLIPED}, {}) && forEachReceivable(order, [&](Table& title) {
               return writeColumn(title, "NUMNFECOM", order.campNUMNFEPED);
           });
}

// An order that is not issued yet gets there with its issue.
static bool isForBooks(const StoredOrder& order) {
    return znGERAL.keepsBooks() && order.isIssuedOrCancelled();
}

// It stands there under its number: one that was mistyped would be taxed beside the right one. Two notes that a customer
// got on one day may have been typed as each other, and had one place: it is the other one's now.
static bool removeFromBooks(const TmanFATURPED& note) {
    if (note.campNUMNFEPED == 0 || !isForBooks(note)) return true;
    return EXCLUSAOouCANCELAMENTOdeDOCUMENTOnoFISCAL(note, ftEXCLUSAO) &&
           forEachWithNfse(nfseOf(note), [&](TcadARQUIVO table, const Cursor& order) {
               TmanFATURPED other;
               return order.integer("NUMEROPED") == note.campNUMEROPED ||
                      order.text("CODCLIPED") != note.campCODCLIPED ||
                      order.date("DATCONTPED") != note.campDATCONTPED ||
                      (loadOrder(other, order.integer("NUMEROPED"), table) &&
                       (!isForBooks(other) || writeBookDocument(other)));
           });
}

// The cancelled order is as if its note had never been typed there.
static bool takeFromCancelled(const IssuedNfse& nfse, int number) {
    const NfseHolder holder = otherHolderOfNfse(nfse, number);
    if (!holder.isGivenUp) return true;
    TmanFATURPED cancelled;
    if (!loadOrder(cancelled, holder.order) && !loadOrder(cancelled, holder.order, cadFATURHPE)) return false;
    if (!removeFromBooks(cancelled)) return false;
    cancelled.campNUMNFEPED = 0;
    cancelled.campDATEMINFE = {};
    cancelled.campCODVERNFEP = cancelled.campPROTNFEPED = "";
    cancelled.campGRANFEPED = "N";
    return writeOrderColumns(cancelled, {"NUMNFEPED", "DATEMINFE", "CODVERNFEP", "PROTNFEPED", "GRANFEPED"});
}

// The mark stands until the books have the note, also when this station dies before.
static bool write(TmanFATURPED& note, const IssuedNfse& nfse) {
    const TmanFATURPED former = note;
    note.campNUMNFEPED = nfse.number;
    note.campCODVERNFEP = nfse.verificationCode;
    note.campDATEMINFE = nfse.date;
    note.campHOREMINFE = nfse.time;
    note.campPROTNFEPED = nfse.longNumber;
    note.campGRANFEPED = "S";  // one whose note was made elsewhere need not be sent any more
    return ATUALIZA_PEDIDO_COM_RETORNOdaNFeS(note) && writeOrderColumns(note, {"GRANFEPED"}) &&
           (!isForBooks(note) || GRAVAFLAG(tableOfOrders(note.KQUALARQLENDO), flg22FALTALIVRO, "S")) &&
           ATUALIZA_COMPROMISSOScomNFeS(note) && removeFromBooks(former);
}

NfseStorage storeNfse(TmanFATURPED& order, const IssuedNfse& answer) {
    const OpenTables tables(tablesOfOrderChanges());
    TmanFATURPED note = order;
    bool isKnown = false;
    const auto store = [&] {
        if (!lockAndReload(order, note)) return false;
        IssuedNfse nfse = answer;
        // Some cities send no codes: one that was typed stays with its note.
        if (nfse.verificationCode.isEmpty() && nfse.number == note.campNUMNFEPED)
            nfse.verificationCode = note.campCODVERNFEP;
        isKnown = nfseOf(note) == nfse;
        return isKnown || (takeFromCancelled(nfse, note.campNUMEROPED) && write(note, nfse) &&
                           lockAndReload(order, note));
    };
    if (!tables || !allOrNothing(store)) return NfseStorage::Failed;
    order = note;
    if (isKnown) return NfseStorage::KnownAlready;
    if (isForBooks(order)) GRAVA_ESCRITA_FISCAL_EMISSAOdaNOTA(order);
    return NfseStorage::Stored;
}

QStringList giveUpRpsNumber(TmanFATURPED& order) {
    const QString taken = "O NÚMERO DESTE RPS JÁ FOI UTILIZADO NA PREFEITURA POR OUTRO.";
    if (order.campSITUAPED == "S")
        return {taken, "O RPS já foi emitido com ele: cancele o pedido e faça outro."};
    TmanFATURPED unsent = order;
    const bool isFree = allOrNothing([&] {
        if (!lockAndReload(order, unsent)) return false;
        unsent.campNUMNFPED = 0;
        unsent.campGRANFEPED = "A";
        unsent.campRECNFEPED.clear();
        return writeOrderColumns(unsent, {"NUMNFPED", "GRANFEPED", "RECNFEPED"}) &&
               lockAndReload(order, unsent);
    });
    if (!isFree) return {taken, "PEDIDO EM USO POR OUTRA ESTAÇÃO. REPITA A OPERAÇÃO."};
    order = unsent;
    return {taken, "O pedido terá outro número na próxima remessa.",
            "Se isso se repetir, corrija a numeração na instalação da empresa."};
}
