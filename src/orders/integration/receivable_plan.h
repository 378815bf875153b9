// Which receivables an order is to have, and where those that it has are. Only reads.
//
// A customer may have paid something before, under the reference that is typed for the order: his first
// instalments are paid by it, and the rest is owed. The titles of all orders under that reference begin with it, so
// that what was paid of them is found, also by stations with earlier versions, when they are corrected. Companies may
// share the customers and their titles: those of another one are never this order's.
#pragma once

#include <memory>

#include "orders/record/order.h"

class Cursor;
class Table;

// Of the instalment, counted from 1: "DUP000123-03/01", or the typed reference.
QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const TmanFATURPED& order, int instalment);

// Under the one that was typed for a quote its services would take the place of its goods.
QString referenceOfServices(const QString& typed);

// Nothing is for goods that come in, or were only lent.
bool isOwed(const StoredOrder& order);
// Of what is to be paid with the instalment, the part that has not been paid in advance.
double owedOf(const TKTBFATURA& instalment);
// Whether receivables charge several instalments with one title: some are gone, and others were raised for
// them. Who pays them at once may have got a discount.
bool areJoined(const StoredOrder& order);
// The part of it that had not been paid before the order's issue either, less its rebate in receivables.
struct OwedAtIssue {
    double value = 0, rebate = 0;
};
OwedAtIssue owedAtIssue(const StoredOrder& order, const TKTBFATURA& instalment);

// When it has to be paid, also if receivables postponed it before the issue.
QDate agreedDueDate(const StoredOrder& order, const TKTBFATURA& instalment);

// Those under which the order's receivables were filed.
QStringList receivablesOf(const StoredOrder& order);
// Whether it is owed, or paid, already.
bool isCharged(const StoredOrder& order);
// Whether the customer has paid some of it already, or has a bank slip: what he owes for it stays then.
bool isBeingPaid(const StoredOrder& order);
// Whether it names its reference since it was `former`, null for a new one. An open title that somebody has typed under
// it is then what the order is owed for, and later another debt.
bool isNewlyNamed(const StoredOrder& order, const StoredOrder* former);

// A title on a cursor of its own, wherever it stands now.
struct FoundTitle {
    std::unique_ptr<Cursor> record;  // null: there is none
    bool isSuspended = false;
    Table* table = nullptr;

    explicit operator bool() const { return bool(record); }
    QString reference() const;
    bool isOpen() const;
    bool isSettled() const;
    bool wasTakenBack() const;  // its payment, such as a cheque without funds
};
FoundTitle findTitle(const QString& customer, const QString& reference);
// Or his bank collects it: he pays what it says.
bool hasSlip(const Cursor& title);

// Whether the customer has paid something in advance under the order's reference, or is to, in however many
// titles.
bool hasAdvance(const TmanFATURPED& order);
// Whether he has an open title of this company under the reference that no other order is owed under: it is
// what the order that names it is owed for.
bool isNobodysDebt(const TmanFATURPED& order, const QString& reference);

// What of the order is not charged with it: the customer has paid it under the typed reference, or owes it
// there by itself, and other orders have not used it up.
double coveredByAdvance(const TmanFATURPED& order, const QStringList& own);

// What he has paid of it, for an order that is still to be typed.
double leftOfAdvance(const QString& customer, const QString& reference);

// What the customer has paid for a quote pays the orders that are typed for parts of it, too, unless they have
// another reference.
void takeAdvanceOfQuote(TmanFATURPED& order);
// Whether an advance was paid only after the order was saved, or one agreed on for its quote, and altering
// the order would deduct it. What a bank collects, say, stays as the customer knows it.
bool lacksAdvance(const StoredOrder& order);
// Whether receivables have deleted what paid a part of it in advance, such as a deposit that was another
// customer's. Nobody would owe that part.
bool hasLostAdvance(const StoredOrder& order);

// Under which the order's customer pays it in advance.
QString referenceOfAdvance(const StoredOrder& order);
// What of a stored order was paid in advance.
double takenFromAdvance(const StoredOrder& order);
// The title with which it was; empty: there was none.
QString advanceOf(const StoredOrder& order);
// The customer's other orders under the same advance that nobody has sent yet.
QList<int> ordersBesideUnderAdvance(const StoredOrder& order);
// What he owes in advance, when that is more than his orders are charged less for it, and how much more.
struct AdvanceBesideOrders {
    QStringList titles = {};
    double value = 0;
};
AdvanceBesideOrders openAdvanceBesideOrders(const QString& customer, const QString& advance);
// What the customer still owes under an advance.
QStringList openTitlesUnder(const QString& customer, const QString& advance);

// Notes references and advance payments in the instalments. `own` are the references that the order has
// already.
void planReceivables(TmanFATURPED& order, const QStringList& own);

// The same for one that is altered. What was paid of it since it was written is an advance for the corrected
// one, if that still costs as much.
struct ChangedPlan {
    TmanFATURPED order;
    QStringList unpaid;           // of its own titles; all, if nothing counts so
    double paid = 0, rebate = 0;  // of the others
};
ChangedPlan planAgain(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own);

// Something was paid or suspended, and the same is owed: an advance that has become free since changes
// nothing, unless it pays what is left.
bool keepsPlan(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own);

// Where the receivable of a note that was issued some time ago belongs. One that somebody has typed under its
// reference is this note's; one that billing has made for another kind or series is not.
QString lateReferenceOf(const TmanFATURPED& order, int instalment);

// Whether another order of the customer is owed under the reference. What somebody has typed in receivables is
// nobody's until an order takes it.
bool isOfAnotherOrder(const TmanFATURPED& order, const QString& reference);
// A typed one is free again once its order is cancelled, and may be typed for the next: whether it was.
bool isNamedByAnotherOrder(const StoredOrder& order, const QString& reference);
