// What has been issued about an earlier note since: returns of its goods, and complements.
#pragma once

#include "orders/saving/referenced_note.h"

// The order with which goods of this note have come back, or went back to their seller; 0: there is none. One
// that the authority may still authorise counts, a refused one doesn't.
int orderReturning(const TmanFATURPED& note);
// The numbers of those that complete its values or taxes, and stand without it.
QStringList ordersCompleting(const TmanFATURPED& note);
// The number of a note of the customer's own that the books have, or of a branch, with which goods of this
// one have come back; empty: there is none.
QString otherNoteReturning(const TmanFATURPED& note);
// How much of each product of the note has come back, or went back to its seller, beside the order: with
// others, waiting ones too, and with notes of the customer's own or of a branch.
QMap<QString, double> returnedBeside(const TmanFATURPED& order, const ReferencedNote& note);
