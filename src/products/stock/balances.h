// The arithmetic behind the stock's operations. For this folder only: the caller is inside a ChangeGroup and
// has the lock of the product, on which ESTOQMAT stands. False: a record is in use.
#pragma once

#include <functional>

#include "products/stock/positions.h"

using ColumnValues = QList<std::pair<QString, QVariant>>;
// Into the current record, under its lock; into that or a new one, with who does it and when.
[[nodiscard]] bool writeColumns(Table& table, const ColumnValues& values);
[[nodiscard]] bool writeStamped(Table& table, bool isStored, const ColumnValues& values);

// Runs the work as one change of the stock, after which ESTOQMAT stands where it stood. False: nothing has
// changed, the reason in KMENS_GERAL unless the user knows it.
[[nodiscard]] bool changeStock(const std::function<bool()>& work);

// Lets the work set columns of the current product and of the position, which is made when it is missing, and
// writes both once. The work must not move their tables.
[[nodiscard]] bool changeBalances(const StockPosition& position, const std::function<void()>& work);
// For that work: adds to a quantity column of both.
void addQuantity(const char* column, double quantity);
// Their current quantities and values, at this average cost, which becomes the product's.
void CALCULA_SALDO_ATUALdoPRODUTO(double averageCost);

// Adds to a quantity column of many products and their positions. Unknown products are passed over.
[[nodiscard]] bool addQuantities(const char* column,
                                 const QList<std::pair<StockPosition, double>>& quantities);

// Whether an entry that has a say in the average cost moves it.
enum class AverageCost { Stays, Follows };
// Bring the stored movement on which the cursor stands into product, position and month, or take it out.
[[nodiscard]] bool applyMovement(const Cursor& movement, AverageCost average);
[[nodiscard]] bool takeBackMovement(const Cursor& movement, AverageCost average);

// Why the stock module's months cannot take a movement of that day; empty when they can.
QString faultOfStockMonths(const QDate& day);
