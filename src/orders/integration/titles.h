// The titles of a customer's orders in receivables: how they are named, where they stand, and whose they are.
// Only reads.
#pragma once

#include <functional>
#include <memory>

#include "framework/tables/opening.h"
#include "orders/record/order.h"

class Cursor;
class Table;

// Nothing is for goods that come in, or were only lent.
bool isOwed(const StoredOrder& order);
// Of the note's total: without what is given or lent beside it, and expenses that were billed in advance.
double soldTotalOf(const StoredOrder& order);
// Of what is to be paid with the instalment, the part that has not been paid in advance.
double owedOf(const TKTBFATURA& instalment);

// Of the instalment, counted from 1: "DUP000123-03/01", or the typed reference.
QString PEDIDO_GERA_REFERENCIAdoCOMPROMISSO(const StoredOrder& order, int instalment);
// For notes that find theirs taken: those of two kinds, series or companies may have the same number.
QString referenceByOrder(const StoredOrder& order, int instalment);
QString referenceByCompany(const StoredOrder& order, int instalment);
// "CONTRATO-ANU-01" is under "CONTRATO-ANUAL".
QString partOfTyped(const QString& typed, int number);
// "DUP000123-03", the name that "DUP000123-03/01" has in common with the note's other titles.
QString nameOfNote(const QString& title);
// All that begin alike: others may be among them.
QString stemOfTyped(const QString& typed);
// Under the one that was typed for a quote its services would take the place of its goods.
QString referenceOfServices(const QString& typed);

Tables tablesOfTitles();

// A title on a cursor of its own, wherever it stands now.
struct FoundTitle {
    std::unique_ptr<Cursor> record;  // null: there is none
    bool isSuspended = false;
    Table* table = nullptr;

    explicit operator bool() const { return bool(record); }
    QString reference() const;
    bool isOpen() const;
    bool isSettled() const;
    bool isPaidInPart() const;  // and settled: receivables have made another one of the rest
    bool wasTakenBack() const;  // its payment, such as a cheque without funds
    bool isOfBilling() const;   // and not typed in receivables
    bool isOfIssuedNote() const;
    bool isOwedHere() const;  // to this company, and not by it
    // That on an order's title is passed on to the others when the order is altered. Nobody alters a
    // cancelled one.
    bool keepsRebate() const;
    double paid() const;  // without interest and the like
    // What one that was settled has stood for; what was paid later or less has a title of its own.
    double value() const;
    // With its rebate, of what was paid in part that part.
    double charged() const;
    bool wasGivenAway() const;  // with a rebate of all that it was worth: nobody has paid anything
};
FoundTitle findTitle(const QString& customer, const QString& reference);
// Null, too, when another company has it.
FoundTitle titleOf(const StoredOrder& order, const TKTBFATURA& instalment);
// Those under which the order's instalments were filed, wherever they are by now.
QStringList titlesOf(const StoredOrder& order);
bool isInstalmentOf(const StoredOrder& order, const QString& reference);
// Of the first instalment that has a title. What was paid in advance has none, nor have those before the last
// where that alone charges the services.
QString firstTitleOf(const StoredOrder& order);
// Or his bank collects it: he pays what it says.
bool hasSlip(const Cursor& title);

// Those of the customer that have a typed reference, with their records.
void forEachOtherOrder(const StoredOrder& order, const std::function<void(const Cursor& other)>& visit);
void forEachInstalmentOfOthers(
    const StoredOrder& order,
    const std::function<void(const Cursor& other, const Cursor& instalment)>& visit);
QStringList titlesOfOthers(const StoredOrder& order);
