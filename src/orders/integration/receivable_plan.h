// Which receivables an order is to have, and where those that it has are. Only reads.
//
// A customer may have paid something before, under the reference that is typed for the order: his first
// instalments are paid by it, and the rest is owed. The titles of all orders under that reference begin with
// it, so that what was paid of them is found, also by stations with earlier versions, when they are
// corrected. Companies may share the customers and their titles: those of another one are never this order's.
#pragma once

#include "orders/integration/advances.h"

// Whether receivables charge several instalments with one title: some are gone, and others were raised for
// them. Who pays them at once may have got a discount.
bool areJoined(const StoredOrder& order);
// What receivables have moved between its titles and those of others.
struct MovedDebts {
    QMap<QString, double> ofOthers;  // by the title that charges them beside the order
    double elsewhere = 0;            // is charged for the order, unless it was let off
    bool areJoined = false;
};
MovedDebts movedDebtsOf(const StoredOrder& order);
// Nothing of it when they are not joined.
std::shared_ptr<const MovedDebts> joinedDebtsOf(const StoredOrder& order);
// The part of it that had not been paid before the order's issue either, less its rebate in receivables.
struct OwedAtIssue {
    double value = 0, rebate = 0;
};
OwedAtIssue owedAtIssue(const StoredOrder& order, const TKTBFATURA& instalment);

// When it has to be paid, also if receivables postponed it before the issue.
QDate agreedDueDate(const StoredOrder& order, const TKTBFATURA& instalment);

// Those under which the order's receivables were filed.
QStringList receivablesOf(const StoredOrder& order);
// Whether the customer has paid some of it already, or has a bank slip: what he owes for it stays then.
bool isBeingPaid(const StoredOrder& order);
// Whether an advance was paid only after the order was saved, or one agreed on for its quote, and altering
// the order would deduct it. What a bank collects, say, stays as the customer knows it.
bool lacksAdvance(const StoredOrder& order);
// Whether receivables have deleted what paid a part of it in advance, such as a deposit that was another
// customer's. Nobody would owe that part.
bool hasLostAdvance(const StoredOrder& order);

// Notes references and advance payments in the instalments. `own` are the references that the order has
// already.
void planReceivables(TmanFATURPED& order, const QStringList& own);

// What was paid of an order's own titles since it was written. One that was paid in part counts once the
// order is deleted: until then the rest, which has another title, would be owed twice.
struct PaidSince {
    QStringList unpaid;           // the others
    double paid = 0, rebate = 0;  // in all
};
PaidSince paidSince(const StoredOrder& stored, const QStringList& own, bool isDeleted = false);

// The same for one that is altered. What was paid of it is an advance for the corrected one, if that still
// costs as much; otherwise all is unpaid.
struct ChangedPlan : PaidSince {
    TmanFATURPED order;
};
ChangedPlan planAgain(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own);

// Something was paid or suspended, and the same is owed: an advance that has become free since changes
// nothing, unless it pays what is left.
bool keepsPlan(const TmanFATURPED& order, const StoredOrder& stored, const QStringList& own);

// Where the receivable of a note that was issued some time ago belongs. One that somebody has typed under its
// reference is this note's; one that billing has made for another kind or series is not.
QString lateReferenceOf(const TmanFATURPED& order, int instalment);
