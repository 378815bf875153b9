// Whoever wants the orders of a period, for a report, a file or a total, takes OrdersOfPeriod:
//
//   OrdersOfPeriod orders(first, {"DATCONTPED", first, last});
//   while (orders.ARQNEXT())
//       if (!orders.NAOeBASEFATURAMENTO()) total += orders.oARQparaSKIPGERAL->number("VALCONTPED");
//
// Reports have it as BilledNotes, too (orders/billed_notes.h).
#pragma once

#include <map>

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"
#include "orders/record/order_stages.h"
#include "platform/tables/range_walk.h"

// The walk below it: all current orders, then those in the history when the period reaches back that far.
class TarqPEDHPESKIP : public TarqSKIPGERAL {
  public:
    // Opens the tables until the reader ends, and begins anew. The date selects no orders: it only tells
    // whether the history is needed. False: a table is in use, which was shown.
    [[nodiscard]] bool ABREARQeDATAINICIAL(const QDate& firstDay);
    // Puts oARQparaSKIPGERAL on the next order, at first on the first one; false after the last.
    bool ARQNEXT();
    // False for an issued note that adds to what the company has billed.
    bool NAOeBASEFATURAMENTO() const;

    // Set before the first order. The walk may leave out those beyond one of the ranges: see RangeWalk.
    QList<ColumnRange> ranges;
    bool canStop = false;  // the user may end the walk, which `isStopped` then says
    bool isStopped = false;

    enum Reading { Nothing, Orders, History };
    Reading KQUALARQLENDOSKIP = Nothing;

  private:
    void begin(Table& table);
    bool step();
    bool nextOfTable();

    std::optional<OpenTables> m_tables;
    std::optional<RangeWalk> m_walk;  // along the table being read
};

// The user can stop the walk. The caller keeps the orders, their history and the installation table open.
class OrdersOfPeriod : public TarqPEDHPESKIP {
  public:
    // `firstDay` only tells whether the history is needed; a null one: always. Without a range for its day each
    // order belongs to the period. Further ranges, which the caller tests himself, may shorten the walk.
    explicit OrdersOfPeriod(const QDate& firstDay, const ColumnRange& period = {},
                            const QList<ColumnRange>& further = {});
    bool ARQNEXT();

    // For the totals at the end: how many orders, or those at some stages, there are in the tables that it
    // reads, and how many of them it has passed over, since they are of other days.
    using Stages = std::function<bool(const OrderStage&)>;
    int all(const Stages& isCounted = {}) const;
    int ofOtherDays(const Stages& isCounted = {}) const;

  private:
    const ColumnRange m_period;
    std::map<const Table*, std::vector<quint32>> m_met;
};

// For a file of the period's notes. False: the user has stopped it and was told; the file must not be written.
[[nodiscard]] bool forEachOrder(OrdersOfPeriod& orders, const std::function<void(Table& order)>& use);
