#include "orders/saving/returns_of_note.h"

#include <QScopedValueRollback>

#include "fiscal_books/books/book_flags.h"
#include "fiscal_books/books/month_book.h"
#include "framework/codes/fiscal/invoice_numbers.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "nfe_model/key_reading.h"
#include "orders/record/order_flags.h"
#include "orders/record/order_store.h"
#include "orders/record/orders_of_note.h"
#include "orders/saving/booked_notes.h"
#include "orders/saving/notes_of_branches.h"
#include "orders/texts/text_lines.h"

namespace {

using Order = TmanFATURPED;
using Line = TTKTBPEMSERePRO;

ReferencedNote asReferenced(const Order& note) {
    ReferencedNote referenced;
    referenced.vtpedNFR_IDENFEPED = note.campIDENFEPED;
    referenced.orderNumber = note.campNUMEROPED;
    referenced.table = note.KQUALARQLENDO;
    return referenced;
}

bool isSame(const ReferencedNote& one, const ReferencedNote& other) {
    return one.orderNumber != 0
               ? one.orderNumber == other.orderNumber && one.table == other.table
               : other.orderNumber == 0 && one.vtpedNFR_IDENFEPED == other.vtpedNFR_IDENFEPED;
}

// As the order names it. To find out which note that is takes a while where it is a purchase.
bool mayBeAbout(const Order& order, const QString& key) {
    return order.campIDEREFEPED.isEmpty()
               ? key.isEmpty() || order.campNFREFEPED == TchaveNfeTRATA::NUMEROdaCHAVE(key)
               : order.campIDEREFEPED == key;
}

// What was never sent has no day yet.
void forEachOrderSince(const QDate& day, const Table& orders, TcadARQUIVO kind,
                       const std::function<void(const Cursor&)>& visit) {
    const auto order = cursorBy(orders, kind == cadFATURPED ? "FATURPED5" : "FATURHPE3");
    for (order->first(); !order->atEnd() && order->date("DATCONTPED").isNull(); order->next()) visit(*order);
    for (order->seekNearest({day}); !order->atEnd(); order->next()) visit(*order);
}

// Those that refer to a note of that day, but for cancelled ones.
constexpr int kComplement = 2, kReturn = 4;
QList<Order> ordersAbout(const ReferencedNote& note, const QDate& since, int purpose) {
    const QScopedValueRollback message(KMENS_GERAL);
    QList<Order> found;
    for (const TcadARQUIVO table : {cadFATURPED, cadFATURHPE}) {
        if (!tableOfOrders(table).isOpen()) continue;
        const Position place(tableOfOrders(table));
        forEachOrderSince(since, tableOfOrders(table), table, [&](const Cursor& other) {
            const QString code = ABREFLAG(other, flg13FINANFEPED).trimmed();
            Order order;
            if (code.isEmpty() || code == "N" || isCancelledOrder(other) ||
                !loadOrder(order, other.integer("NUMEROPED"), table) || order.purposeNumber() != purpose ||
                !mayBeAbout(order, note.vtpedNFR_IDENFEPED))
                return;
            const auto referenced =
                purpose == kReturn ? returnedNote(order) : PESQUISA_NF_REFERENCIADA(order);
            if (referenced && isSame(note, *referenced)) found << order;
        });
    }
    return found;
}

// Beside those of the company's orders.
struct OtherReturn {
    QString note;  // its number; empty: it hasn't been sent yet
    TKTBPEMSERePRO goods;
    // Whose note of which day it names, where it does so by the number: a company's own one.
    std::pair<QString, QDate> named = {};
};

// Branches may have books of their own. `keys` takes those of their notes.
QList<OtherReturn> returnsToBranches(const QString& key, const QDate& since, QStringList& keys) {
    QList<OtherReturn> found;
    std::pair<QString, QDate> sale;
    const int numberOfSale = TchaveNfeTRATA::NUMEROdaCHAVE(key);
    forEachBranch([&](const QString& folder, const Table& orders, TcadARQUIVO kind) {
        if (const auto note = cursorByNote(orders, kind); seekKey(*note, key))
            sale = {folder, note->date("DATCONTPED")};
        Table texts(folder + DMFATURA.TBFATUROPE.fileName());
        if (!ABRE_COM_INDICE(texts, OpenMode::Shared, msgSEM_MENSAGEM)) return true;
        forEachOrderSince(since, orders, kind, [&](const Cursor& order) {
            const int number = order.integer("NUMEROPED"), named = order.integer("NFREFEPED");
            if (ABREFLAG(order, flg13FINANFEPED) != "D" || isCancelledOrder(order) ||
                (named == 0 ? readOrderReference(number, texts) != key
                            : named != numberOfSale || ABREFLAG(order, flg20NFPROPRPED) == "N"))
                return;
            const bool awaitsAuthority = !order.isEmpty("RECNFEPED") && order.isEmpty("PROTNFEPED"),
                       isSent = order.text("SITUAPED") == "S" || awaitsAuthority;
            if (isSent) keys << order.text("IDENFEPED");
            found.append({isSent ? TznADM::noteNumber(order.integer("NUMNFPED")) : QString(),
                          goodsOfBranch(folder, number)});
            if (named != 0) found.last().named = {folder, order.date("DTREFEPED")};
        });
        return true;
    });
    found.removeIf(
        [&](const OtherReturn& each) { return !each.named.first.isEmpty() && each.named != sale; });
    return found;
}

// And those with the customer's own notes, or with those of a branch that has only its books in common, where
// the books have them.
QList<OtherReturn> otherReturns(const QString& key, const QDate& since) {
    if (key.isEmpty()) return {};
    const QScopedValueRollback message(KMENS_GERAL);
    QStringList known;
    QList<OtherReturn> found = returnsToBranches(key, since, known);
    if (!znGERAL.keepsBooks()) return found;
    DocumentsOfCompany own;
    const auto isOtherReturn = [&](const Cursor& document) {
        return document.text("TIPONFDOC") == "E" && document.text("NFCOMPLDOC") == "D" &&
               document.text("SITUADOC") == "S" && !known.contains(document.text("IDENFEDOC")) &&
               (ABREFLAG(document, flg13NFPROPRDOC) != "S" || !own.has(document));
    };
    forEachBookSince(since, [&] {
        const auto document = DMLIVROS.TBLIVRODOC.newCursor();
        document->setFilter("NFREFEDOC = " + Cursor::quoted(key));
        for (bool more = document->first(); more; more = document->next()) {
            if (!isOtherReturn(*document)) continue;
            found.append({document->text("NUMNOTADOC"), bookedNote(*document).goods});
        }
        return true;
    });
    return found;
}

}  // namespace

int orderReturning(const TmanFATURPED& note) {
    for (const Order& other : ordersAbout(asReferenced(note), note.campDATCONTPED, kReturn))
        if (other.campSITUAPED == "S" || other.awaitsAuthority()) return other.campNUMEROPED;
    return 0;
}

QStringList ordersCompleting(const TmanFATURPED& note) {
    QStringList numbers;
    for (const Order& other : ordersAbout(asReferenced(note), note.campDATCONTPED, kComplement))
        if (other.campSITUAPED == "S" || other.awaitsAuthority())
            numbers << QString::number(other.campNUMEROPED);
    return numbers;
}

QString otherNoteReturning(const TmanFATURPED& note) {
    for (const OtherReturn& other : otherReturns(note.campIDENFEPED, note.campDATCONTPED))
        if (!other.note.isEmpty()) return other.note;
    return {};
}

QMap<QString, double> returnedBeside(const TmanFATURPED& order, const ReferencedNote& note) {
    const QString& key = note.vtpedNFR_IDENFEPED;
    const QDate since = key.isEmpty() ? order.campDTREFEPED : TchaveNfeTRATA::MESdaCHAVE(key);
    QMap<QString, double> quantities;
    const auto add = [&](TKTBPEMSERePRO goods) {
        forgetOtherUnits(goods);
        for (const Line& line : liveLines(goods)) quantities[line.PEM_CODMATPEM] += line.PEM_QTDITEPEM;
    };
    for (const Order& other : ordersAbout(note, since, kReturn))
        if (other.campNUMEROPED != order.campNUMEROPED) add(other.KTBPEDPRODUTOS);
    for (const OtherReturn& other : otherReturns(key, since)) add(other.goods);
    return quantities;
}
