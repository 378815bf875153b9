#include "orders/integration/note_numbers.h"

#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "orders/integration/order_locks.h"
#include "orders/record/all_or_nothing.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"

using TznOBRVCL::INTtoSTR_ZEROS;

namespace {

Table& records = DMFATURA.TBFATUROPE;

// A record's key is its number, with the series and the environment ("P" or "H") before it. Its text is empty
// for a free one, else what the access key has besides, the order, and a mark when that was deleted.
constexpr int kDocument = 0, kOrderWidth = 7;
const QString kType = "N", kDeletedMark = "X";

// An attempt has the place of its number, and its order before the digest.
const QString kAttempt = "R";

// What a note left behind had as its text, until another one has its number.
const QString kLateNote = "T";

// What stands in an access key before, at and behind its series and number.
constexpr int kBefore = 22, kNumber = 12, kBehind = 10;

QString placeOf(const QString& key) {
    return znGERAL.KNFEmAMBIENTE + key.mid(kBefore, kNumber);
}

QString placeOf(const QString& environment, const QString& series, int number) {
    return environment + INTtoSTR_ZEROS(series.toInt(), 3) + INTtoSTR_ZEROS(number, 9);
}

QStringList attemptsAt(const QString& place, int order) {
    const auto record = cursorByKey(records);
    const QString owner = INTtoSTR_ZEROS(order, kOrderWidth);
    QStringList digests;
    for (bool found = record->seek(kDocument, kAttempt, place);
         found && record->integer("NUMPEDOPE") == kDocument && record->text("TIPHISTOPE") == kAttempt &&
         record->text("CODMATOPE") == place;
         found = record->next())
        if (const QString text = record->text("HISTOPE"); text.startsWith(owner))
            digests << text.mid(kOrderWidth);
    return digests;
}

bool write(const QString& place, const QString& text, const QString& type = kType) {
    if (!(records.seek(kDocument, type, place) ? LOCK_REG(records) : APPEND_REG(records))) return false;
    records.set("NUMPEDOPE", kDocument);
    records.set("TIPHISTOPE", type);
    records.set("CODMATOPE", place);
    records.set("HISTOPE", text);
    records.post();
    return true;
}

void forEachOfThisEnvironment(const std::function<void(const QString& place, const QString& text)>& visit) {
    const auto record = cursorByKey(records);
    for (bool found = record->seek(kDocument, kType);
         found && record->integer("NUMPEDOPE") == kDocument && record->text("TIPHISTOPE") == kType;
         found = record->next())
        if (const QString place = record->text("CODMATOPE"); place.startsWith(znGERAL.KNFEmAMBIENTE))
            visit(place, record->text("HISTOPE"));
}

// Those of one order, or of all that have had the number.
constexpr int kAnyOrder = 0;
bool forgetAttemptsAt(const QString& place, int order) {
    const QString owner = order == kAnyOrder ? QString() : INTtoSTR_ZEROS(order, kOrderWidth);
    for (bool found = records.seek(kDocument, kAttempt, place);
         found && records.integer("NUMPEDOPE") == kDocument && records.text("TIPHISTOPE") == kAttempt &&
         records.text("CODMATOPE") == place;
         found = records.next())
        if (records.text("HISTOPE").startsWith(owner) && !removeRecord(records)) return false;
    return true;
}

bool forgetLateNoteAt(const QString& place) {
    return !records.seek(kDocument, kLateNote, place) || removeRecord(records);
}

QString keyOf(const QString& place, const QString& text) {
    return text.left(kBefore) + place.mid(1) + text.mid(kBefore, kBehind);
}

bool setFree(const QString& place) {
    return forgetAttemptsAt(place, kAnyOrder) && write(place, {});
}

}  // namespace

bool lockNoteNumbers() {
    return holdRecord(DMARQUIVOS.TBEMPREINS);
}

int freeNoteNumber(const QString& series) {
    int lowest = 0;
    forEachOfThisEnvironment([&](const QString& place, const QString& text) {
        const int number = place.mid(4).toInt();
        if (lowest == 0 && text.isEmpty() && place == placeOf(znGERAL.KNFEmAMBIENTE, series, number))
            lowest = number;
    });
    return lowest;
}

bool takeFreeNoteNumber(const QString& series, int number) {
    return records.seek(kDocument, kType, placeOf(znGERAL.KNFEmAMBIENTE, series, number)) &&
           records.isEmpty("HISTOPE") && removeRecord(records);
}

QString environmentOfNumber(const StoredOrder& order) {
    if (order.campNUMNFPED == 0) return znGERAL.KNFEmAMBIENTE;
    for (const char* environment : {"P", "H"})
        if (!attemptsAt(placeOf(environment, order.campSERIEPED, order.campNUMNFPED), order.campNUMEROPED)
                 .isEmpty())
            return environment;
    // Sent by a version that didn't note it.
    using namespace TznxmlTRATA;
    const QString& key = order.campIDENFEPED;
    const QString file = key.isEmpty() ? QString()
                                       : ARQUIVOS_GRAVADOS(TchaveNfeTRATA::MESdaCHAVE(key), "lote-env",
                                                           INTtoSTR_ZEROS(order.campNUMEROPED, kOrderWidth))
                                             .value(0);
    const QString code =
        file.isEmpty() ? file : EXTRACAOdeTAGdoXML(LEITURA_XMLtoTEXTO(file, msgSEM_MENSAGEM), "tpAmb");
    return code == "1" ? "P" : code == "2" ? "H" : znGERAL.KNFEmAMBIENTE;
}

bool releaseNoteNumber(const StoredOrder& order, const QString& environment) {
    return isNumberOfAnotherOrder(order) ||
           setFree(placeOf(environment, order.campSERIEPED, order.campNUMNFPED));
}

bool noteAttempt(const StoredOrder& order, const QString& digest) {
    if (!APPEND_REG(records)) return false;
    records.set("NUMPEDOPE", kDocument);
    records.set("TIPHISTOPE", kAttempt);
    records.set("CODMATOPE", placeOf(znGERAL.KNFEmAMBIENTE, order.campSERIEPED, order.campNUMNFPED));
    records.set("HISTOPE", INTtoSTR_ZEROS(order.campNUMEROPED, kOrderWidth) + digest);
    records.post();
    return true;
}

QStringList attemptsUnder(const QString& key, int order) {
    return attemptsAt(placeOf(key), order);
}

bool forgetAttempts(const StoredOrder& order) {
    const QString place = placeOf(znGERAL.KNFEmAMBIENTE, order.campSERIEPED, order.campNUMNFPED);
    return forgetAttemptsAt(place, order.campNUMEROPED) && forgetLateNoteAt(place);
}

bool isBeingVoided(int order) {
    return seekOrder(DMFATURA.TBFATURPED, order) && ABREFLAG(flg30INUTILIZANDO) == "S";
}

bool holdsNoteNumber(const StoredOrder& order) {
    return znGERAL.KNFEmAMBIENTE != "N" && order.campNUMNFPED != 0 && order.campCONTEUDPED == "M" &&
           order.campESPECIEPED == "M55" && !order.isIssuedOrCancelled();
}

bool giveUpNoteNumber(const StoredOrder& order) {
    if (!holdsNoteNumber(order)) return true;
    if (isBeingVoided(order.campNUMEROPED))
        return refuse(
            QString(
                "O NÚMERO DA NOTA FISCAL DO PEDIDO ESTÁ SENDO INUTILIZADO. O PEDIDO AINDA NÃO PODE SER EXCLUÍDO.\r\nConclua primeiro a inutilização.\r\nNúmero Pedido: %1\r\nNota fiscal No.: %2")
                .arg(order.campNUMEROPED)
                .arg(order.campNUMNFPED));
    if (order.awaitsAuthority())
        return order.campIDENFEPED.isEmpty() || leaveNoteBehind(order, OrderOfNote::IsDeleted);
    return releaseNoteNumber(order, environmentOfNumber(order));
}

QList<NoteLeftBehind> notesLeftBehind() {
    QList<NoteLeftBehind> notes;
    forEachOfThisEnvironment([&](const QString& place, const QString& text) {
        if (!text.isEmpty())
            notes.append({text.mid(kBefore + kBehind, kOrderWidth).toInt(), keyOf(place, text),
                          text.endsWith(kDeletedMark)});
    });
    return notes;
}

bool leaveNoteBehind(const StoredOrder& order, OrderOfNote which) {
    const QString& key = order.campIDENFEPED;
    const QString mark = which == OrderOfNote::IsDeleted ? kDeletedMark : QString();
    const QString place = environmentOfNumber(order) + key.mid(kBefore, kNumber);
    return write(place, key.left(kBefore) + key.right(kBehind) +
                            INTtoSTR_ZEROS(order.campNUMEROPED, kOrderWidth) + mark);
}

bool forgetNoteLeftBehind(const NoteLeftBehind& note, NumberIs number) {
    const QString place = placeOf(note.key);
    if (!records.seek(kDocument, kType, place)) return true;
    const QString text = records.text("HISTOPE");
    return number == NumberIs::Free ? setFree(place) && write(place, text, kLateNote)
                                    : removeRecord(records) && forgetAttemptsAt(place, note.order);
}

bool leaveBehindAgain(const QString& key) {
    const QString place = placeOf(key);
    if (key.isEmpty() || !records.seek(kDocument, kLateNote, place)) return true;
    const QString text = records.text("HISTOPE");
    return keyOf(place, text) != key || (forgetLateNoteAt(place) && write(place, text));
}

bool markVoiding(const TmanFATURPED& order, bool isUnderWay) {
    return allOrNothing(
        [&] { return lockUnchanged(order) && GRAVAFLAG(flg30INUTILIZANDO, isUnderWay ? "S" : " "); });
}
