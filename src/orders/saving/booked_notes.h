// Notes as the fiscal books have them: purchases, and the company's own that no order has.
#pragma once

#include <functional>

#include "orders/saving/referenced_note.h"

bool isOfSupplier(const Cursor& document);
// The CNPJ or CPF of its customer or supplier. Books know those who have issued a note by the codes of the
// suppliers.
QString partyOfDocument(const Cursor& document);
// The document's month is open. Items without any tax were typed for the stock alone.
ReferencedNote bookedNote(const Cursor& document);

// Of the open month. Numbers are stored with and without leading zeros. Visits until told to stop.
void forEachDocument(int number, const std::function<bool(const Cursor&)>& goesOn);
// Opens the month of that day and those after it, up to today's, until told to stop.
void forEachBookSince(const QDate& day, const std::function<bool()>& goesOn);
