// Which fields of an order stand where in its record.
#pragma once

#include "orders/record/order.h"

class Cursor;
class Table;

// Every field that the record has; items, instalments and texts stand elsewhere.
void readOrderRecord(const Cursor& record, StoredOrder& order);

// Into the record that is being edited.
enum class OrderPart { Fiscal, Correctable };
void setOrderPart(Table& record, const StoredOrder& order, OrderPart part);
// The columns that tell who and when take the user and the working day.
void setOrderColumn(Table& record, const StoredOrder& order, const QString& column);
