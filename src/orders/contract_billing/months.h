// Months are stored as "mm/yyyy", which does not sort.
#pragma once

#include <QDate>

// Null for a blank month, which thus comes before all others.
inline QDate firstDayOf(const QString& month) {
    return QDate::fromString(month, "MM/yyyy");
}
