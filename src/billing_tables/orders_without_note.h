// Orders whose note hasn't left keep what was agreed on when a register changes. It may have been a mistake.
#pragma once

#include <QString>
#include <functional>

class Cursor;

// Names those that still have the former value; `remark` says what it is, and how they are corrected.
void tellOfWaitingOrders(const QString& remark, const std::function<bool(const Cursor& order)>& hasFormer);
