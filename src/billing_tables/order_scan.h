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

class TarqPEDHPESKIP : public TarqSKIPGERAL {
  public:
    // Opens the tables until the reader ends, and begins anew. The date selects no orders: it only tells
    // whether the history is needed. False: a table is in use, which was shown.
    [[nodiscard]] bool ABREARQeDATAINICIAL(const QDate& firstDay);
    // Puts oARQparaSKIPGERAL on the next order, at first on the first one; false after the last.
    bool ARQNEXT();
    // False for an issued note that adds to what the company has billed.
    bool NAOeBASEFATURAMENTO() const;

    enum Reading { Nothing, Orders, History };
    Reading KQUALARQLENDOSKIP = Nothing;

  private:
    bool begin(Table& table);

    std::optional<OpenTables> m_tables;
};

// The whole walk, for a caller who keeps the orders, their history and the installation table open.
void forEachOrder(const QDate& firstDay, const std::function<void(Table& order)>& use);
