// Orders by the number of their note, which notes of other kinds and series may have too.
#pragma once

#include <functional>

#include "orders/record/order.h"

class Cursor;
class Table;

// In the order of the notes' numbers: a filter on NUMNFPED reads only the orders that have it.
std::unique_ptr<Cursor> cursorByNote(TcadARQUIVO table);
std::unique_ptr<Cursor> cursorByNote(const Table& orders, TcadARQUIVO kind);  // of another company

// Finds the note with that access key there.
bool seekKey(Cursor& byNote, const QString& key);

// The numbers of those that are wanted, in the orders or in their history. Moves no table.
QList<int> ordersOfNote(TcadARQUIVO table, int note, const std::function<bool(const Cursor&)>& isWanted);

// Whether another order, current or in the history, has the number of this one's note, in the same series. So it is
// after a counter that was set back.
bool isNumberOfAnotherOrder(const StoredOrder& order);
