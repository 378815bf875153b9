// The walk of reports and files over all orders: the current ones, then those in the history when the period
// reaches back that far.
//
//   TarqPEDHPESKIP orders;
//   if (!orders.ABREARQeDATAINICIAL(firstDay)) return;
//   while (orders.ARQNEXT())
//       if (!orders.NAOeBASEFATURAMENTO()) total += orders.oARQparaSKIPGERAL->number("VALCONTPED");
#pragma once

#include "framework/tables/opening.h"
#include "framework/tables/sequential_reader.h"
#include "platform/tables/range_walk.h"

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

// A walk that the user can stop, for a caller who keeps the orders, their history and the installation table
// open.
struct OrdersSince : TarqPEDHPESKIP {
    explicit OrdersSince(const QDate& firstDay, const QList<ColumnRange>& wanted = {});
};

// The same for a file of the notes issued in a period. False: the user has stopped it and was told; the file
// must not be written.
[[nodiscard]] bool forEachOrder(const QDate& firstDay, const ColumnRange& period,
                                const std::function<void(Table& order)>& use);
