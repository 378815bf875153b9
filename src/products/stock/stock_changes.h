// The arithmetic behind the stock's operations. For this folder only: the caller is inside a ChangeGroup and
// has the lock of the product, on which ESTOQMAT stands. False: a record is in use.
#pragma once

#include <QMap>
#include <QSet>
#include <functional>

#include "platform/tables/record_batch.h"
#include "products/stock/movements.h"

using ColumnValues = QList<std::pair<QString, QVariant>>;
void setColumns(Table& table, const ColumnValues& values);  // of the record in edit mode
// Into the current record, under its lock; into that or a new one, with who does it and when.
[[nodiscard]] bool writeColumns(Table& table, const ColumnValues& values);
[[nodiscard]] bool writeStamped(Table& table, bool isStored, const ColumnValues& values);

// Runs the work as one change of the stock, after which ESTOQMAT stands where it stood. False: nothing has
// changed, the reason in KMENS_GERAL unless the user knows it.
[[nodiscard]] bool changeStock(const std::function<bool()>& work);

// Changes of the stock that are written at once, which on a file server takes little longer than one of them.
// Until then the tables don't show them: who looks at the stock of a product settles it before.
class StockBatch {
  public:
    StockBatch();
    // Lets the work set columns of the current product and of the position, which is made when it is missing.
    // The work must not move their tables.
    [[nodiscard]] bool change(const StockPosition& position, const std::function<bool()>& work);
    // In place of post(): the balance of a month, or the movement, that is being edited.
    void takeMonth();
    void takeMovement();
    void settle(const QString& product);  // writes all when something of this product is waiting
    // Adds to a quantity column of products and positions, with the next change of each or with addRest().
    // Unknown products are passed over.
    void addLater(const QString& column, const StockQuantities& quantities);
    [[nodiscard]] bool addRest();
    void write();

  private:
    struct Addition {
        QString column;
        StockPosition position;
        double quantity;
    };

    RecordBatch m_movements, m_products, m_positions, m_months;
    QSet<QString> m_codes;
    QMap<QString, QList<Addition>> m_later;  // by position
};

// For the work of a change. Adds to a quantity column of both the product and the position.
void addQuantity(const QString& column, double quantity);
// Their current quantities and values, at this average cost, which becomes the product's.
void CALCULA_SALDO_ATUALdoPRODUTO(double averageCost);

// Before many positions are changed: over the network they are then locked with fewer calls.
void lockAhead(const QList<StockPosition>& changed);

// StockBatch::addLater() by itself.
[[nodiscard]] bool addQuantities(const QString& column, const StockQuantities& quantities);

// What a corrected movement was before, if it counted, and the average cost that the correction gives.
struct Correction {
    std::optional<TmanESTOQMOV> before;
    double averageCost = 0;
};
// Bring the movement on which the cursor stands into product, position and month, or take it out.
[[nodiscard]] bool applyMovement(const Cursor& movement, const std::optional<Correction>& correction,
                                 StockBatch& batch);
[[nodiscard]] bool takeBackMovement(const Cursor& movement, double averageCost);
// After the movement of that record has been deleted: when the product has the date or the costs of its last
// entry from it, those of the latest one left take their place, so that a date typed wrong does not hold back
// the costs of the next ones.
[[nodiscard]] bool forgetEntry(const TmanESTOQMOV& deleted, quint32 record);
// ESTOQMOV_ATUALIZA_MOVIMENTACAO as a part of a batch.
[[nodiscard]] bool writeMovement(const TmanESTOQMOV& movement, StockBatch& batch);

// Why the stock module's months cannot take a movement of that day; empty when they can.
QString faultOfStockMonths(const QDate& day);
