// Orders by how far they have come. Nearly all are done with, and stay in the table for years: a tag tells
// them apart from the few that still want something, so that daily runs read only those.
#pragma once

#include <QMap>
#include <QString>
#include <functional>
#include <optional>
#include <span>

class Cursor;
class QDate;
class Table;
struct ColumnRange;

struct OrderStage {
    static OrderStage of(const Cursor& order);
    bool isIssuedNote() const { return SITUAPED == "S" && EMITENFPED == "S"; }

    QString SITUAPED, EMITENFPED, CONTEUDPED, GRANFEPED, EMITDUPPED;
    bool hasOutstandingPostings;  // or may have: those for accounting wait until it can be reached
    // Whether NUMNFPED, RECNFEPED, NUMNFEPED, CODVERNFEP, DATEMINFE and CODFISPED1 are filled.
    bool hasNoteNumber, hasReceipt, hasNfseNumber, hasVerificationCode, hasAuthorisationDate, hasCfop;
};

// The records of the current orders at the wanted stages, by the orders' numbers. Another station may take
// one further, or delete it, before the caller gets there. No function here moves the table.
QList<quint32> ordersAt(const std::function<bool(const OrderStage&)>& isWanted);
// Of another company.
QList<quint32> ordersAt(const Table& orders, const std::function<bool(const OrderStage&)>& isWanted);

// The same for those within the range, and perhaps more: see RangeWalk.
QList<quint32> ordersWithin(const ColumnRange& range);

// How many current orders there are of each kind; those of no kind are left out.
QMap<int, quint32> countOrders(const std::function<std::optional<int>(const OrderStage&)>& kindOf);

// For a run that accounts for all orders: adds those that their stage rules out to the counts of their
// reasons, and returns the others as ordersAt() does.
QList<quint32> siftOrders(const std::function<std::optional<int>(const OrderStage&)>& reasonToPass,
                          std::span<int> counts);

// How many orders, all or those at some stages, there are in the tables that a period from this day on is
// looked for in. OrdersOfPeriod has it for the totals of a run.
int countOrdersSince(const QDate& firstDay, const std::function<bool(const OrderStage&)>& isCounted = {});
