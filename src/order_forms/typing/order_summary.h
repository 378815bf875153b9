// The products or the services of an order that is being typed, with its totals as they would be saved.
#pragma once

#include "orders/record/order.h"
#include "platform/ui/line_grid.h"

class QLabel;

enum class ItemKind { Products, Services };

class OrderSummary : public QWidget {
  public:
    OrderSummary(ItemKind kind, int shownLines);
    void showOrder(const TmanFATURPED& order);

    LineGrid& grid;  // a row for each line, removed ones too

  private:
    const TKTBPEMSERePRO& lines() const;
    QList<LineColumn> columns() const;

    const ItemKind m_kind;
    TmanFATURPED m_computed;
    QLabel& m_count;
    QList<QLabel*> m_totals;
};
