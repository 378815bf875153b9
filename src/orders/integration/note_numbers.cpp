#include "orders/integration/note_numbers.h"

#include "framework/state/state.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"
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

// What stands in an access key before, at and behind its series and number.
constexpr int kBefore = 22, kNumber = 12, kBehind = 10;

QString placeOf(const QString& key) {
    return znGERAL.KNFEmAMBIENTE + key.mid(kBefore, kNumber);
}

QString placeOf(const QString& series, int number) {
    return znGERAL.KNFEmAMBIENTE + INTtoSTR_ZEROS(series.toInt(), 3) + INTtoSTR_ZEROS(number, 9);
}

bool write(const QString& place, const QString& text) {
    if (!(records.seek(kDocument, kType, place) ? LOCK_REG(records) : APPEND_REG(records))) return false;
    records.set("NUMPEDOPE", kDocument);
    records.set("TIPHISTOPE", kType);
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

// After a counter that was set back two orders can have the same one.
bool isAlsoOfAnotherOrder(const StoredOrder& order) {
    return std::ranges::any_of(std::array{cadFATURPED, cadFATURHPE}, [&](TcadARQUIVO table) {
        return tableOfOrders(table).isOpen() &&
               !ordersOfNote(table, order.campNUMNFPED, [&](const Cursor& other) {
                    return other.integer("NUMEROPED") != order.campNUMEROPED &&
                           other.text("SERIEPED") == order.campSERIEPED &&
                           other.text("ESPECIEPED") == order.campESPECIEPED;
                }).isEmpty();
    });
}

}  // namespace

bool lockNoteNumbers() {
    return holdRecord(DMARQUIVOS.TBEMPREINS);
}

int freeNoteNumber(const QString& series) {
    int lowest = 0;
    forEachOfThisEnvironment([&](const QString& place, const QString& text) {
        const int number = place.mid(4).toInt();
        if (lowest == 0 && text.isEmpty() && place == placeOf(series, number)) lowest = number;
    });
    return lowest;
}

bool takeFreeNoteNumber(const QString& series, int number) {
    return records.seek(kDocument, kType, placeOf(series, number)) && records.isEmpty("HISTOPE") &&
           removeRecord(records);
}

bool holdsNoteNumber(const StoredOrder& order) {
    return znGERAL.KNFEmAMBIENTE != "N" && order.campNUMNFPED != 0 && order.campCONTEUDPED == "M" &&
           order.campESPECIEPED == "M55" && !order.isIssuedOrCancelled();
}

bool giveUpNoteNumber(const StoredOrder& order) {
    if (!holdsNoteNumber(order)) return true;
    if (!seekOrder(DMFATURA.TBFATURPED, order.campNUMEROPED)) return false;
    if (ABREFLAG(flg30INUTILIZANDO) == "S")
        return refuse(
            QString(
                "O NÚMERO DA NOTA FISCAL DO PEDIDO ESTÁ SENDO INUTILIZADO. O PEDIDO AINDA NÃO PODE SER EXCLUÍDO.\r\nConclua primeiro a inutilização.\r\nNúmero Pedido: %1\r\nNota fiscal No.: %2")
                .arg(order.campNUMEROPED)
                .arg(order.campNUMNFPED));
    if (order.awaitsAuthority())
        return order.campIDENFEPED.isEmpty() || leaveNoteBehind(order, OrderOfNote::IsDeleted);
    return isAlsoOfAnotherOrder(order) || write(placeOf(order.campSERIEPED, order.campNUMNFPED), {});
}

QList<NoteLeftBehind> notesLeftBehind() {
    QList<NoteLeftBehind> notes;
    forEachOfThisEnvironment([&](const QString& place, const QString& text) {
        if (!text.isEmpty())
            notes.append({text.mid(kBefore + kBehind, kOrderWidth).toInt(),
                          text.left(kBefore) + place.mid(1) + text.mid(kBefore, kBehind),
                          text.endsWith(kDeletedMark)});
    });
    return notes;
}

bool leaveNoteBehind(const StoredOrder& order, OrderOfNote which) {
    const QString& key = order.campIDENFEPED;
    const QString mark = which == OrderOfNote::IsDeleted ? kDeletedMark : QString();
    return write(placeOf(key), key.left(kBefore) + key.right(kBehind) +
                                   INTtoSTR_ZEROS(order.campNUMEROPED, kOrderWidth) + mark);
}

bool forgetNoteLeftBehind(const NoteLeftBehind& note, NumberIs number) {
    const QString place = placeOf(note.key);
    if (!records.seek(kDocument, kType, place)) return true;
    return number == NumberIs::Free ? write(place, {}) : removeRecord(records);
}

bool markVoiding(const TmanFATURPED& order, bool isUnderWay) {
    return allOrNothing(
        [&] { return lockUnchanged(order) && GRAVAFLAG(flg30INUTILIZANDO, isUnderWay ? "S" : " "); });
}
