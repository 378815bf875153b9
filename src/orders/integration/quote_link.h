// What an order does to the quote that it came from. A quote that does not exist is passed over. Inside a
// ChangeGroup; false: another station has a record.
#pragma once

#include "orders/record/order.h"

class Cursor;

// For whatever writes, posts, cancels or deletes an order: its quote then counts as delivered what has left
// with its note, and holds what neither has left nor waits in an order. All that hangs on it is locked.
[[nodiscard]] bool changeWithQuote(const TmanFATURPED& order, const std::function<bool()>& change);
// What a quote has delivered of a product that it gets only now, or again, as far as the notes are still
// there.
void takeDeliveredBefore(int quote, TTKTBPEMSERePRO& product);
// Once a quote is billed, it has only what these had left, if it was altered after the last of them, as
// whoever bills it is told. The copy of one that was cancelled since then stands in its place.
class EarlierDeliveries {
  public:
    EarlierDeliveries() = default;
    explicit EarlierDeliveries(int quote);
    bool include(const Cursor& order) const;
    bool wasTypedBefore(const Cursor& order) const;  // also if it was cancelled before

  private:
    int m_billedWith = 0;
    QSet<QString> m_cancelledSince;  // marks of their copies
};
// What orders are to deliver of its products, beside what it counts as delivered, less those. What is typed
// as coming back is to be delivered again.
QMap<QString, double> orderedOfQuoted(int quote, int exceptOrder = 0);
// Whether the customer has yet to fetch something that was billed in advance.
bool hasGoodsToFetch(int quote);
// Whether something would stay delivered without being billed once that order's note is cancelled: it was
// billed in advance, and lorries have left since.
bool billsWhatOthersDeliver(const TmanFATURPED& order);
// Earlier versions counted in other ways what came in for a quote, or had left before the product was quoted.
// Outside any group.
[[nodiscard]] bool correctFormerDeliveries();

[[nodiscard]] bool CANCELAMENTOdaCOTACAOdeVENDA(int quote);
// The same for a quote whose order goes: it stays as long as another one stands.
[[nodiscard]] bool cancelQuoteWithLastOrder(const StoredOrder& order);
// The same where the user has not said so: an order that was only typed for a quote leaves it open for the next one.
[[nodiscard]] bool cancelQuoteMadeInto(const StoredOrder& order);
bool isLastOrderOfQuote(const StoredOrder& order);
// What the company buys from its customer, or as scrap from anybody.
bool isToBuy(int quote);
// Those that stand beside that one, whoever pays. What the customer sends is none, unless the quote is to buy
// it.
void forEachOrderOf(int quote, int exceptOrder, const std::function<void(const Cursor& order)>& work);
// What came back names its sale by the key of that, or by number and day.
struct ReturnedSale {
    explicit ReturnedSale(const Cursor& back);
    bool is(const Cursor& sale) const;
    QString key;
    int note;
    QDate day;
};
// Goods that came back and are to be delivered again, as a refused load may be before its note has left.
void forEachReturnOf(int quote, const std::function<void(const Cursor& order)>& work);
// The same for what is delivered, or comes back, whatever has become of it.
void forEachDeliveryOf(int quote, bool isReturned, const std::function<void(const Cursor& order)>& work);
bool hasOrders(int quote, int exceptOrder = 0);

// An order that was made of a quote is left alone until its production is over. Why it has to wait, with what
// follows from that ("NÃO PODERÁ SER ALTERADA."); empty when it can be changed.
QString objectionOfProduction(const StoredOrder& order, const QString& consequence);

// Puts the table of the quotes on it.
[[nodiscard]] bool seekQuote(int quote);
// One that is open or in production, on which it puts that table too. Later its own orders deliver it.
bool isDeliveredByTypedOrders(int quote);
bool isBilledByOwnOrders(int quote);
// What it has delivered before stays, and is put in order like any delivery.
bool isCalledOff(int quote);
// The same with the reason of a failure, which is left in KMENS_GERAL.
[[nodiscard]] bool FATURCTV_DBSEEK(int quote, TmsgOPCAO option = msgCOM_MENSAGEM,
                                   TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
// Leaves the table where it is; null when there is no such quote.
std::unique_ptr<Cursor> recordOfQuote(int quote);
// The quote that a typed order delivers; null where it is another customer's.
std::unique_ptr<Cursor> quoteOfCustomer(const StoredOrder& order);
