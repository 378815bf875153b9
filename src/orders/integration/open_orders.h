// What orders hold of the stock while their notes are not posted yet.
#pragma once

#include <QMap>
#include <QString>
#include <functional>
#include <optional>
#include <set>

class Cursor;
class Table;

// Not for the supplier to whom it goes back.
bool leavesForCustomer(const Cursor& order);
// Whether its goods still wait to leave: not with its note alone, but with the postings of that.
bool isWaiting(const Cursor& order);

// The records of a company's orders that may have something to deliver.
QList<quint32> ordersThatMayWait(const Table& orders);
// Walks the items that a company's orders are to deliver.
void forEachWaitingItem(const Table& orders, const Table& items,
                        const std::function<void(const Cursor& order, const Cursor& item)>& work);
// Those that they reserve: not what a contract's order has taken over.
void forEachReservedItem(const Table& orders, const Table& items,
                         const std::function<void(const Cursor& order, const Cursor& item)>& work);

// The orders that name a quote, whatever has become of them.
void forEachNoteOf(int quote, const std::function<void(const Cursor& order)>& work);

using WaitingProducts = QMap<QString, double>;
// What orders that were typed for a quote are to deliver of its products, without one of them.
WaitingProducts waitingForQuote(int quote, int exceptOrder = 0);
// The same with what they deliver beside the stock.
WaitingProducts orderedForQuote(int quote, int exceptOrder = 0);
// Returns count, too: what comes back is to be delivered again.
bool hasWaitingOrders(int quote);
// Whether a product reaches its customer with this note. Work on his material does, what a supplier delivers
// to him, and what he has taken at the till, though no stock moves; goods that are billed before they are
// delivered leave with a later one.
bool isDelivered(const QString& cfop, bool leavesStock);
bool leavesStock(const Cursor& item);
// Goods that a quote's notes have sent in consignment, or to where they are sold. What is billed for it from
// there counts with those notes.
class SentGoods {
  public:
    explicit SentGoods(int quote) : m_quote(quote) {}
    bool include(const QString& product, const QString& cfop, const QString& deposit);
    bool include(const Cursor& item);

  private:
    int m_quote;
    std::optional<std::set<std::pair<QString, QString>>> m_places;  // of products, read once they matter
};
// What other orders have charged of a quote's goods, or taken from where those were sent, issued or not.
WaitingProducts billedForQuote(int quote, int exceptOrder);
