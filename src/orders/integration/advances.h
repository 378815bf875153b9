// What customers have paid in advance, or are to, is known by its reference alone, which the clerk types for
// their orders. It pays all of these until it is used up, and is owed by itself as long as it is open.
#pragma once

#include "orders/integration/titles.h"

// Under which the order's customer pays it in advance.
QString referenceOfAdvance(const StoredOrder& order);
// Under which the next order is paid with what he has paid of a cancelled one. Without a typed reference that
// is the name of its titles.
QString referenceOfPayments(const StoredOrder& cancelled);
// The same for the quote for which it was typed. Empty when the quote has another customer's code, under
// which its advance was paid, and for what is billed with a contract: that has a title of its own.
QString referenceOfQuote(const StoredOrder& order);
// What of a stored order was paid in advance.
double takenFromAdvance(const StoredOrder& order);
// Under which it was; empty: nothing was.
QString advanceOf(const StoredOrder& order);
// Whether the order is owed, or paid, already.
bool isCharged(const StoredOrder& order);
// Whether it names its reference since it was `former`, null for a new one. An open title that somebody has
// typed under it is then what the order is owed for, and later another debt.
bool isNewlyNamed(const StoredOrder& order, const StoredOrder* former);

// All titles of the order's customer that have its name, also those of orders.
QStringList titlesUnder(const QString& reference, const StoredOrder& order);

// What there was under one reference when this was made.
class Advance {
  public:
    // As the order finds it that names it. `former` is the order as it was; null for a new one.
    explicit Advance(const TmanFATURPED& order);
    Advance(const StoredOrder& order, const StoredOrder* former);
    // As the next order will.
    Advance(const QString& customer, const QString& reference);

    // Whether it is nobody's debt yet: what the order that names it is owed for.
    bool isFree(const QString& title) const;
    // Whether the customer has paid something, or is to, in however many titles.
    bool exists() const;

    // What of the order is not charged with it, for others have not used it up. The order's `own` titles pay
    // nothing.
    double covered(const QStringList& own) const { return left(own, m_isAgreedOn); }
    // As far as the customer has paid it.
    double received() const { return left({}, false); }

    // What he owes, when that is more than his orders are charged less for it, and how much more.
    struct BesideOrders {
        QStringList titles = {};
        double value = 0;
    };
    BesideOrders openBesideOrders() const;
    // What he still owes, also for his orders.
    QStringList openTitles() const;

  private:
    struct Others;
    Advance(const StoredOrder& order, const StoredOrder* former, const QString& reference);
    friend QStringList reopenedTitlesOf(const StoredOrder& order);
    double left(const QStringList& own, bool isWithOpenOnes) const;

    QString m_customer;
    double m_cost = 0;                 // of the order
    QStringList m_all;                 // also of other orders
    std::vector<FoundTitle> m_titles;  // neither an issued note's nor another order's
    double m_usedByOthers = 0;
    bool m_isAgreedOn = false;         // open titles are owed beside the orders
    std::unique_ptr<Advance> m_whole;  // of which a title was named that others have used, too
};

// The customer's other orders under the same advance that nobody has sent yet.
QList<int> ordersBesideUnderAdvance(const StoredOrder& order);
// With which an order was paid before it was corrected, until the payment was taken back: they are the
// order's again.
QStringList reopenedTitlesOf(const StoredOrder& order);

// What the customer has paid for a quote pays the orders that are typed for parts of it, too, unless they
// have another reference.
void takeAdvanceOfQuote(TmanFATURPED& order);

// What the customer has paid under a reference, and no order has used up.
double leftOfAdvance(const QString& payer, const QString& reference);

// Tells the user what is left of an advance when an order or quote for which it was paid is gone, or costs
// less. Outside any ChangeGroup.
void tellOfFreeAdvance(const QString& payer, const QString& reference);
// The same with the issue of a note, while it or another order under the reference is owed all the same: the
// customer pays what his slip says, though he has paid it beside that.
void tellOfAdvanceBesideDebt(const StoredOrder& note);

// Tells the user that an advance stays with the customer who has paid it, when the order or quote for which
// he did is another one's now. Outside any ChangeGroup.
void tellWhoseAdvanceItIs(const QString& payer, const QString& reference, const QString& customer);
