// How everything that changes an order ends: all of it is written, or nothing is and the user knows why.
#pragma once

#include <QString>
#include <functional>

// Runs the work in a group of changes, which false puts back. The reason that it leaves in KMENS_GERAL is
// shown once, when no group holds other stations up any more.
[[nodiscard]] bool allOrNothing(const std::function<bool()>& work);

// For the work: false, with this reason.
bool refuse(const QString& reason);
