// Orders whose note hasn't left keep what was agreed on when a register changes. It may have been a mistake.
#pragma once

#include <QString>
#include <functional>

class Cursor;
class Table;

// Names those that still have the former value, also in other companies with the corrected table; `remark`
// says what it is, and how they are corrected.
void tellOfWaitingOrders(const Table& corrected, const QString& remark,
                         const std::function<bool(const Cursor& order, const QString& company)>& hasFormer);
