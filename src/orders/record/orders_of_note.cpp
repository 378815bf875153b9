#include "orders/record/orders_of_note.h"

#include "framework/tables/records.h"
#include "nfe_model/key_reading.h"
#include "orders/record/order_store.h"

std::unique_ptr<Cursor> cursorByNote(TcadARQUIVO table) {
    return cursorByNote(tableOfOrders(table), table);
}

std::unique_ptr<Cursor> cursorByNote(const Table& orders, TcadARQUIVO kind) {
    return cursorBy(orders, kind == cadFATURHPE ? "FATURHPE2" : "FATURPED3");
}

bool seekKey(Cursor& byNote, const QString& key) {
    const int number = TchaveNfeTRATA::NUMEROdaCHAVE(key);
    for (bool found = byNote.seek(number); found && byNote.integer("NUMNFPED") == number;
         found = byNote.next())
        if (byNote.text("IDENFEPED") == key) return true;
    return false;
}

QList<int> ordersOfNote(TcadARQUIVO table, int note, const std::function<bool(const Cursor&)>& isWanted) {
    const auto order = cursorByNote(table);
    QList<int> numbers;
    for (bool found = order->seek(note); found && order->integer("NUMNFPED") == note; found = order->next())
        if (isWanted(*order)) numbers << order->integer("NUMEROPED");
    return numbers;
}

bool isNumberOfAnotherOrder(const StoredOrder& order) {
    return std::ranges::any_of(std::array{cadFATURPED, cadFATURHPE}, [&](TcadARQUIVO table) {
        return tableOfOrders(table).isOpen() &&
               !ordersOfNote(table, order.campNUMNFPED, [&](const Cursor& other) {
                    return other.integer("NUMEROPED") != order.campNUMEROPED &&
                           other.text("SERIEPED") == order.campSERIEPED &&
                           other.text("ESPECIEPED") == order.campESPECIEPED;
                }).isEmpty();
    });
}
