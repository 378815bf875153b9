// The situation of an order or of a document of the books.
#pragma once

#include <QString>

// Cancelled, denied, or its number voided: to every total they are the same.
inline bool isCancelledSituation(const QString& situation) {
    return situation == u"C" || situation == u"D" || situation == u"I";
}
